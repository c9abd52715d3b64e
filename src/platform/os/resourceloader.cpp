#include "platform/os/resourceloader.h"

#include <SDL_image.h>

#include "base/parts.h"
#include "platform/os/worker.h"
#include "platform/widget/shown.h"

static const Service<ResourceLoader> service{Life::Process, 25};

bool ResourceLoader::isComing(const std::string& name, const std::filesystem::path& file, Priority priority) {
  const auto [at, fresh] = pictures.try_emplace(name);
  if (fresh) {
    queues[priority].push_back({name, file});
    next();
  }
  return !at->second.done;
}
SDL_Surface* ResourceLoader::take(const std::string& name) {
  const auto at = pictures.find(name);
  if (at == pictures.end() || !at->second.done) return nullptr;
  const auto pixels = pictures.extract(at).mapped().pixels;
  if (pixels) ++pixels->refcount;  // SDL counts who holds it
  return pixels.get();
}
void ResourceLoader::clearScene() {
  for (auto& queue : queues) {
    for (auto& wish : queue) pictures.erase(wish.name);
    queue.clear();
  }
}
void ResourceLoader::next() {
  const auto queue = std::ranges::find_if(queues, [](auto& q) { return !q.empty(); });
  if (working == atOnce || queue == queues.end()) return;
  ++working;
  const auto wish = std::make_shared<Wish>(std::move(queue->front()));
  queue->pop_front();
  const auto pixels = std::make_shared<std::shared_ptr<SDL_Surface>>();
  the<Worker>().run([wish, pixels] { pixels->reset(IMG_Load(wish->file.c_str()), SDL_FreeSurface); },
                    [this, wish, pixels] {
                      --working;
                      pictures[wish->name] = {true, *pixels};
                      somethingChanged();
                      next();
                    });
}
