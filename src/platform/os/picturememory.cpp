#include <SDL_stdinc.h>
#include <malloc.h>
#include <sys/mman.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <mutex>
#include <utility>

/// The memory of large pictures, which come and go. Each has pages of its own, which then go to the next picture of its size, or back to
/// the system; on the heap, pictures would leave holes between what stays. Even so, all memory comes from malloc, as not only SDL frees it:
/// where the display shares no memory with this program, as over a network or from a container, Xlib frees the window's picture.
namespace {
constexpr size_t large = 128 << 10;  // bytes: smaller blocks come from the heap as usual
constexpr size_t huge = 1 << 20;     // blocks from this size on aren't kept for another picture

/// Blocks that pictures have left, kept for the next ones of the same size: pieces of ground come one after the other, and new pages cost
/// much time.
struct Spare {
  void* block;
  size_t room;  // bytes, up to the end of its last page
};
constinit std::mutex sparing;
constinit std::array<Spare, 16> spares{};
constinit size_t oldest = 0;  // the index in `spares` that was filled longest ago
void* takeSpare(size_t size) {
  constexpr size_t page = 4 << 10;
  const std::lock_guard lock(sparing);
  const auto spare = std::ranges::find_if(spares, [size](const Spare& s) { return s.room >= size && s.room < size + page; });
  return spare == spares.end() ? nullptr : std::exchange(*spare, {}).block;
}
void* take(size_t size) {
  constexpr size_t head = 16;  // bytes that malloc puts before a block with pages of its own
  if (size < large) return std::malloc(size);
  if (void* const spare = takeSpare(size)) return spare;
  void* const block = std::malloc(size);
  // A picture is drawn on everywhere, so all its pages are fetched at once: one by one would take longer.
  if (block) madvise(static_cast<char*>(block) - head, size + head, MADV_POPULATE_WRITE);
  return block;
}
void giveBack(void* block) {
  Spare toFree{block, malloc_usable_size(block)};
  if (toFree.room >= large && toFree.room < huge) {  // keeps this block, and frees the one that was kept longest
    const std::lock_guard lock(sparing);
    std::swap(toFree, spares[oldest]);
    oldest = (oldest + 1) % spares.size();
  }
  std::free(toFree.block);
}

// The constants below are there for what the functions do, not for their results.
constexpr bool heapIsWatched = __has_feature(address_sanitizer);  // if so, pictures stay on the heap, where the sanitizer watches them
[[maybe_unused]] const int set = heapIsWatched ? 0 : SDL_SetMemoryFunctions(take, std::calloc, std::realloc, giveBack);
#ifdef __GLIBC__
[[maybe_unused]] const int pages = mallopt(M_MMAP_THRESHOLD, large);  // otherwise this limit rises whenever a larger block is freed
[[maybe_unused]] const int heaps = mallopt(M_ARENA_MAX, 2);           // otherwise each thread has a heap, with holes of its own
#endif
}  // namespace
