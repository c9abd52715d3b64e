#pragma once
#include <SDL.h>

/// The window hears this next, as if the system had told it.
void tellWindow(const SDL_Event& e);
