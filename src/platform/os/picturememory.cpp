#include <SDL_stdinc.h>
#include <malloc.h>
#include <sys/mman.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <mutex>
#include <utility>

/// Large pictures come and go. Each has pages of its own, which the next one of its size takes over, or the system; on the heap they would
/// leave holes between what stays. All come from malloc nevertheless, as not only SDL frees them: where the display shares no memory with
/// this program, as over a network or from a container, Xlib does so with the window's.
namespace {
constexpr size_t large = 128 << 10;
constexpr size_t huge = 1 << 20;  // nothing waits for another one as large

/// Blocks that pictures have left, for the next ones of the same size: a piece of ground follows the other, and new pages are dear.
struct Spare {
  void* block;
  size_t room;  // up to the end of its last page
};
constinit std::mutex sparing;
constinit std::array<Spare, 16> spares{};
constinit size_t oldest = 0;
void* takeSpare(size_t size) {
  constexpr size_t page = 4 << 10;
  const std::lock_guard lock(sparing);
  const auto spare = std::ranges::find_if(spares, [size](const Spare& s) { return s.room >= size && s.room < size + page; });
  return spare == spares.end() ? nullptr : std::exchange(*spare, {}).block;
}
void* take(size_t size) {
  constexpr size_t head = 16;  // malloc's own, before a block that has its pages
  if (size < large) return std::malloc(size);
  if (void* const spare = takeSpare(size)) return spare;
  void* const block = std::malloc(size);
  // Populated, as all of a picture is drawn on: page by page it would take longer.
  if (block) madvise(static_cast<char*>(block) - head, size + head, MADV_POPULATE_WRITE);
  return block;
}
void giveBack(void* block) {
  Spare last{block, malloc_usable_size(block)};
  if (last.room >= large && last.room < huge) {
    const std::lock_guard lock(sparing);
    std::swap(last, spares[oldest++ % spares.size()]);
  }
  std::free(last.block);
}

constexpr bool heapIsWatched = __has_feature(address_sanitizer);  // then pictures stay there
[[maybe_unused]] const int set = heapIsWatched ? 0 : SDL_SetMemoryFunctions(take, std::calloc, std::realloc, giveBack);
#ifdef __GLIBC__
[[maybe_unused]] const int pages = mallopt(M_MMAP_THRESHOLD, large);  // else it grows with what has gone
[[maybe_unused]] const int heaps = mallopt(M_ARENA_MAX, 2);           // else each thread has one, with holes of its own
#endif
}  // namespace
