#include "platform/os/resourceloader.h"

#include <SDL_image.h>

#include "base/parts.h"
#include "platform/os/worker.h"
#include "platform/widget/shown.h"

static const Service<ResourceLoader> service{Life::Process, 25};

/// In the one form that all drawing here knows.
SDL_Surface* ResourceLoader::read(const std::filesystem::path& file) {
  SDL_Surface* const read = IMG_Load(file.c_str());
  if (!read || read->format->format == SDL_PIXELFORMAT_ARGB8888) return read;
  SDL_Surface* const same = SDL_ConvertSurfaceFormat(read, SDL_PIXELFORMAT_ARGB8888, 0);
  SDL_FreeSurface(read);
  return same;
}
SDL_Surface* ResourceLoader::take(const std::string& name) {
  const auto at = pictures.find(name);
  if (at == pictures.end() || !at->second.done) return nullptr;
  const auto pixels = pictures.extract(at).mapped().pixels;
  if (pixels) ++pixels->refcount;  // SDL counts who holds it
  return pixels.get();
}
SDL_Surface* ResourceLoader::takeOrRead(const std::string& name, const std::filesystem::path& file) {
  SDL_Surface* const made = take(name);
  return made ? made : read(file);
}
void ResourceLoader::clearScene() {
  for (auto& queue : queues) {
    for (auto& wish : queue) pictures.erase(wish.name);
    queue.clear();
  }
  std::erase_if(pictures, [](auto& known) { return known.second.done; });
}
void ResourceLoader::begin(const std::string& name, Priority priority, Make make) {
  pictures.try_emplace(name);
  queues[priority].push_back({name, std::move(make)});
  next();
}
void ResourceLoader::next() {
  const auto queue = std::ranges::find_if(queues, [](auto& q) { return !q.empty(); });
  if (working == atOnce || queue == queues.end()) return;
  ++working;
  const Wish wish = std::move(queue->front());
  queue->pop_front();
  const auto pixels = std::make_shared<std::shared_ptr<SDL_Surface>>();
  the<Worker>().run([make = wish.make, pixels] { pixels->reset(make(), SDL_FreeSurface); },
                    [this, name = wish.name, pixels] {
                      --working;
                      pictures[name] = {true, *pixels};
                      somethingChanged();
                      next();
                    });
}
