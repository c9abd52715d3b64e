#include "platform/os/picturememory.h"

#include <SDL_video.h>
#include <sys/mman.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <string_view>
#include <utility>

/// Large pictures come and go. Each has memory of its own, which the next one of its size takes over, or the system; on the heap they would
/// leave holes between what stays.
namespace {
constexpr size_t large = 128 << 10, head = 16;  // before each block stands its size, so that it stays aligned
constexpr size_t huge = 1 << 20;                // nothing waits for another one as large

size_t sizeOf(void* block) { return *reinterpret_cast<size_t*>(static_cast<char*>(block) - head); }
void* begin(void* memory, size_t size) {
  if (!memory || memory == MAP_FAILED) return nullptr;
  *static_cast<size_t*>(memory) = size;
  return static_cast<char*>(memory) + head;
}
/// Blocks that pictures have left, for the next ones of the same size: a piece of ground follows the other, and new pages are dear.
struct Spare {
  void* memory;
  size_t size;
};
constinit std::mutex sparing;
constinit std::array<Spare, 16> spares{};
constinit size_t oldest = 0;
void* takeSpare(size_t size) {
  const std::lock_guard lock(sparing);
  const auto spare = std::ranges::find(spares, size, &Spare::size);
  return spare == spares.end() ? nullptr : std::exchange(*spare, {}).memory;
}
void spare(void* memory, size_t size) {
  Spare last{memory, size};
  if (size < huge) {
    const std::lock_guard lock(sparing);
    std::swap(last, spares[oldest++ % spares.size()]);
  }
  if (last.memory) munmap(last.memory, last.size + head);
}
thread_local bool goesToXlib = false;
void* take(size_t size) {
  constexpr size_t note = 256;  // of what SDL itself keeps about a window's picture
  if (size > SIZE_MAX - head) return nullptr;
  if (goesToXlib && size > note) return std::malloc(size);
  if (size < large) return begin(std::malloc(size + head), size);
  if (void* const memory = takeSpare(size)) return begin(memory, size);
  // Populated, as all of a picture is drawn on: page by page it would take longer.
  return begin(mmap(nullptr, size + head, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_POPULATE, -1, 0), size);
}
void* takeZeroed(size_t count, size_t each) {
  if (each && count > SIZE_MAX / each) return nullptr;
  void* const block = take(count * each);
  if (block) std::memset(block, 0, count * each);
  return block;
}
void giveBack(void* block) {
  if (!block) return;
  void* const memory = static_cast<char*>(block) - head;
  if (const size_t size = sizeOf(block); size < large)
    std::free(memory);
  else
    spare(memory, size);
}
void* resize(void* block, size_t size) {
  if (block && size >= large && sizeOf(block) >= large)
    return begin(mremap(static_cast<char*>(block) - head, sizeOf(block) + head, size + head, MREMAP_MAYMOVE), size);
  void* const other = take(size);
  if (!block || !other) return other;
  std::memcpy(other, block, std::min(size, sizeOf(block)));
  giveBack(block);
  return other;
}

constexpr bool heapIsWatched = __has_feature(address_sanitizer);  // then pictures stay there
[[maybe_unused]] const int set = heapIsWatched ? 0 : SDL_SetMemoryFunctions(take, takeZeroed, resize, giveBack);
#ifdef __GLIBC__
[[maybe_unused]] const int heaps = mallopt(M_ARENA_MAX, 2);  // else each thread has one, with holes of its own
#endif
}  // namespace

SDL_Surface* surfaceOf(SDL_Window* window) {
  goesToXlib = std::string_view(SDL_GetCurrentVideoDriver()) == "x11";
  SDL_Surface* const surface = SDL_GetWindowSurface(window);
  goesToXlib = false;
  return surface;
}
