#include "platform/draw/pictures.h"

#include <SDL.h>

#include "platform/art/skin.h"
#include "platform/os/files.h"
#include "platform/os/resourceloader.h"

std::optional<std::filesystem::path> Pictures::find(const std::string& name) {
  if (!isSafeName(name)) return {};
  for (const char* folder : {"", "pictures/", "ui/"})
    if (auto path = the<Files>().find(folder + name)) return path;
  return {};
}
bool Pictures::isComing(const std::string& name) const {
  const auto path = readAhead ? find(name) : std::nullopt;
  if (!path) return false;
  const auto priority = name.starts_with("map/")                                    ? ResourceLoader::PRIORITY_MAP
                        : name.starts_with("model/") || name.starts_with("effect/") ? ResourceLoader::PRIORITY_ROLE
                                                                                    : ResourceLoader::PRIORITY_UI;
  return the<ResourceLoader>().isComing(name, *path, priority);
}
SDL_Surface* Pictures::load(const std::string& name) const {
  const auto path = find(name);
  return path ? the<ResourceLoader>().takeOrRead(name, *path) : nullptr;
}
std::shared_ptr<const SDL_Surface> Pictures::share(const std::string& name) const { return {load(name), SDL_FreeSurface}; }
Pictures::Size Pictures::sizeOf(const std::string& name) {
  if (name.empty()) return {};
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

/// How many pictures an animation has. `still` is the answer for a single file without a folder.
int Pictures::countFrames(const std::string& animation) {
  const auto [at, fresh] = frames.try_emplace(animation, 0);
  while (fresh && find(text("%s/%s.png", animation, at->second + 1))) ++at->second;
  if (fresh && !at->second && find(animation + ".png")) at->second = still;
  return at->second;
}
std::string Pictures::frameOf(const std::string& animation, double age, Plays plays) {
  constexpr double rate = 10;  // pictures a second
  const int count = countFrames(animation);
  if (count == still) return animation + ".png";
  const i64 now = i64(age * rate);
  return count ? text("%s/%s.png", animation, 1 + (plays == Once ? std::min<i64>(now, count - 1) : now % count)) : "";
}
