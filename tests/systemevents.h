#pragma once
#include <SDL.h>

/// The window receives this event next, as if the system had sent it.
void tellWindow(const SDL_Event& e);
