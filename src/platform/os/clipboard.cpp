/*
 * Passes clipboard text through SDL; a null result reads as empty, and SDL_free releases SDL's
 * copy.
 */
#include "platform/os/clipboard.h"

#include <SDL.h>

#include <memory>

std::string Clipboard::read() {
  const std::unique_ptr<char, decltype(&SDL_free)> copied(SDL_GetClipboardText(), SDL_free);
  return copied ? copied.get() : "";
}
bool Clipboard::write(const std::string& text) { return SDL_SetClipboardText(text.c_str()) == 0; }
