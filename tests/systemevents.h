#pragma once
#include <SDL.h>

/// Makes the window receive this event next, as if the system had sent it.
void sendToWindow(const SDL_Event& e);
