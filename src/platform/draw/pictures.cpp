/*
 * Finds picture files by name on the search path and turns them into surfaces, sizes and the
 * frames of animations. Every lookup goes through find(), and the pixels come from the
 * ResourceLoader. The answers of has(), measure() and countFrames() are kept in maps, even when
 * nothing was found, so a file that arrives later goes unnoticed there until forget() is called;
 * load() searches each time.
 */
#include "platform/draw/pictures.h"

#include <SDL.h>

#include "platform/art/skin.h"
#include "platform/os/files.h"
#include "platform/os/resourceloader.h"

std::optional<std::filesystem::path> Pictures::find(const std::string& name) {
  if (!isSafeName(name)) return {};
  // The first hit wins: the bare name, then pictures/, then ui/.
  for (const char* folder : {"", "pictures/", "ui/"})
    if (auto path = the<Files>().find(folder + name)) return path;
  return {};
}
bool Pictures::readInBackground(const std::string& name) const {
  const auto path = worksInBackground ? find(name) : std::nullopt;
  if (!path) return true;  // there is nothing to wait for
  auto priority = ResourceLoader::PRIORITY_UI;
  if (name.starts_with("map/")) priority = ResourceLoader::PRIORITY_MAP;
  if (name.starts_with("model/") || name.starts_with("effect/")) priority = ResourceLoader::PRIORITY_ROLE;
  return the<ResourceLoader>().readInBackground(name, *path, priority);
}
SDL_Surface* Pictures::load(const std::string& name) const {
  const auto path = find(name);
  return path ? the<ResourceLoader>().takeOrRead(name, *path) : nullptr;
}
std::shared_ptr<const SDL_Surface> Pictures::share(const std::string& name) const { return {load(name), SDL_FreeSurface}; }
bool Pictures::has(const std::string& name) {
  const auto [at, fresh] = known.try_emplace(name, false);
  if (fresh) at->second = find(name).has_value();
  return at->second;
}
const Pictures::Measured& Pictures::measure(const std::string& name) {
  const auto [at, fresh] = sizes.try_emplace(name);
  Measured& found = at->second;
  // An empty name keeps the size 0x0 and isn't a file. The reference stays valid while other names
  // are added, but not after forget().
  if (!fresh || name.empty()) return found;
  if (SDL_Surface* picture = load(name)) {
    found = {.size = {float(picture->w), float(picture->h)}, .isFile = true};
    SDL_FreeSurface(picture);
  } else {
    const auto usual = float(Skin::guess(name).side);
    found.size = {usual, usual};
  }
  return found;
}

/// How many pictures an animation has; 0 if there is no such animation, `still` if it is a single picture without a folder.
int Pictures::countFrames(const std::string& animation) {
  const auto [known, fresh] = frames.try_emplace(animation, 0);
  // Refers to the map's own entry, so counting also stores the result. It ends at the first gap:
  // 1.png, 2.png and 4.png count as 2.
  int& count = known->second;
  if (!fresh) return count;
  while (find(text("%s/%s.png", animation, count + 1))) ++count;
  if (!count && find(animation + ".png")) count = still;
  return count;
}
std::string Pictures::frameOf(const std::string& animation, double age, Plays plays) {
  const int count = countFrames(animation);
  if (count == still) return animation + ".png";
  // Must come before the remainder below, which would divide by zero.
  if (!count) return "";
  // With 4 pictures, age 0.95 gives 9: Once stays at 4.png, OnAndOn shows 9 % 4 + 1, so 2.png.
  const i64 passed = i64(age * rate);
  const i64 frame = plays == Once ? std::min<i64>(passed, count - 1) : passed % count;
  return text("%s/%s.png", animation, frame + 1);
}
