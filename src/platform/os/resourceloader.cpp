#include "platform/os/resourceloader.h"

#include <SDL_image.h>

#include "base/log.h"
#include "base/parts.h"
#include "platform/os/clock.h"
#include "platform/os/worker.h"
#include "platform/widget/shown.h"

static const Service<ResourceLoader> service{Life::Process, 25};

/// Reads a picture's file, and converts it to the one pixel format that all drawing here uses.
SDL_Surface* ResourceLoader::read(const std::filesystem::path& file) {
  SDL_Surface* const read = IMG_Load(file.c_str());
  if (!read || read->format->format == SDL_PIXELFORMAT_ARGB8888) return read;
  SDL_Surface* const converted = SDL_ConvertSurfaceFormat(read, SDL_PIXELFORMAT_ARGB8888, 0);
  SDL_FreeSurface(read);
  return converted;
}
SDL_Surface* ResourceLoader::take(const std::string& name) {
  const auto at = pictures.find(name);
  if (at == pictures.end() || !at->second.done) return nullptr;
  const auto pixels = pictures.extract(at).mapped().pixels;
  if (pixels) ++pixels->refcount;  // a reference for the caller
  return pixels.get();
}
SDL_Surface* ResourceLoader::takeOrRead(const std::string& name, const std::filesystem::path& file) {
  if (SDL_Surface* const made = take(name)) return made;
  SDL_Surface* const pixels = read(file);
  if (!pixels) log_error(text("%s can't be shown: %s", file.string(), IMG_GetError()));
  return pixels;
}
/// Forgets all pictures that wait to be made or to be shown. Those that are being made right now stay.
void ResourceLoader::clearScene() {
  std::lock_guard lock(queue->mutex);
  for (auto& wishes : queue->wishes) {
    for (auto& wish : wishes) pictures.erase(wish.name);
    wishes.clear();
  }
  std::erase_if(pictures, [](auto& known) { return known.second.done; });
}
void ResourceLoader::begin(const std::string& name, Priority priority, Make make) {
  pictures.try_emplace(name, priority);
  {
    std::lock_guard lock(queue->mutex);
    queue->wishes[priority].push_back({name, std::move(make)});
  }
  makeNext();
}
void ResourceLoader::hurry(const std::string& name, Making& making, Priority priority) {
  std::lock_guard lock(queue->mutex);
  auto& from = queue->wishes[making.priority];
  auto& to = queue->wishes[priority];
  making.priority = priority;
  const auto wish = std::ranges::find(from, name, &Wish::name);
  if (wish == from.end()) return;  // the picture is being made already
  to.push_back(std::move(*wish));
  from.erase(wish);
}
bool ResourceLoader::Queue::isEmpty() {
  std::lock_guard lock(mutex);
  return std::ranges::all_of(wishes, [](auto& ofPriority) { return ofPriority.empty(); });
}
ResourceLoader::Wish ResourceLoader::Queue::take() {
  std::lock_guard lock(mutex);
  const auto mostUrgent = std::ranges::find_if(wishes, [](auto& ofPriority) { return !ofPriority.empty(); });
  if (mostUrgent == wishes.end()) return {};
  Wish wish = std::move(mostUrgent->front());
  mostUrgent->pop_front();
  return wish;
}
/// Gives the worker one more picture to make. Which one, is chosen only when the worker has time.
void ResourceLoader::makeNext() {
  if (working == atOnce || queue->isEmpty()) return;
  ++working;
  struct Made {
    std::string name;
    std::shared_ptr<SDL_Surface> pixels;
  };
  const auto made = std::make_shared<Made>();
  the<Worker>().run(
      [queue = queue, made] {
        const Wish wish = queue->take();
        made->name = wish.name;
        try {
          if (wish.make) made->pixels = {wish.make(), SDL_FreeSurface};
        } catch (const std::exception&) {  // the picture is damaged, and nothing is shown
        }
      },
      [this, made] {
        --working;
        makeNext();
        if (made->name.empty()) return;  // clearScene() has dropped what was to be made
        dropForgotten();
        pictures[made->name] = {.done = true, .doneAt = the<Clock>().now(), .pixels = made->pixels};
        somethingChanged();
      });
}
/// Drops pictures that nobody has taken for some seconds: whoever shows one takes it with the next frame, but its window may be closed.
void ResourceLoader::dropForgotten() {
  constexpr double wait = 3;  // seconds
  std::erase_if(pictures, [now = the<Clock>().now()](auto& known) { return known.second.done && known.second.doneAt < now - wait; });
}
