/*
 * Turns picture names into loaded surfaces and remembers each size asked for, so a later request
 * opens no file until forget is called.
 */
#include "platform/pictures.h"

#include <SDL_image.h>

#include "platform/files.h"
#include "platform/skin.h"

SDL_Surface* Pictures::load(const std::string& name) const {
  if (!isSafeName(name)) return nullptr;
  for (const char* folder : {"", "pictures/", "ui/"})
    if (const auto path = the<Files>().find(folder + name)) return IMG_Load(path->c_str());
  return nullptr;
}
Pictures::Size Pictures::sizeOf(const std::string& name) {
  if (name.empty()) return {};
  // A missing file's substitute size is stored too, so a file added later needs forget.
  const auto [at, fresh] = sizes.try_emplace(name);
  if (!fresh) return at->second;
  if (SDL_Surface* picture = load(name)) {
    at->second = {float(picture->w), float(picture->h)};
    SDL_FreeSurface(picture);
  } else {
    const auto usual = Skin::guess(name).side;
    at->second = {float(usual), float(usual)};
  }
  return at->second;
}
