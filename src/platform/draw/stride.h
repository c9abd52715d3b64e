#pragma once

struct SDL_Surface;

constexpr int strideSteps = 8;  // pictures of a pace
/// A painted beast on its way: its legs swing one after the other.
SDL_Surface* striding(const SDL_Surface& beast, int step);
