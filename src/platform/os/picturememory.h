#pragma once

struct SDL_Surface;
struct SDL_Window;

/// What the window shows, as SDL_GetWindowSurface gives it. Where the display shares no memory with this program, as over a network or from
/// a container, Xlib frees the picture itself, and knows only the heap.
SDL_Surface* surfaceOf(SDL_Window* window);
