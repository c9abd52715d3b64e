#include "platform/draw/pixels.h"

#include <cmath>
#include <cstring>

#include "platform/art/shapes.h"

using shapes::row;

// Functions with this mark are compiled into each version of those that are AS_QUICK_AS_THE_PROCESSOR_CAN.
#define IN_PLACE [[gnu::always_inline]] inline

namespace {
// Eight pixels are worked on at once. Their values lie in two halves, blue with red and green with alpha, so that each has room for a
// product.
constexpr int groupSize = 8;
using Pixels = std::uint32_t __attribute__((vector_size(groupSize * 4)));
using Half = std::uint16_t __attribute__((vector_size(groupSize * 4)));
struct Wide {
  Half even, odd;
};

IN_PLACE void read(Pixels& pixels, const std::uint32_t* from) { std::memcpy(&pixels, from, sizeof pixels); }
IN_PLACE void widen(Wide& values, const Pixels& pixels) { values = {Half(pixels) & 255, Half(pixels) >> 8}; }
IN_PLACE void write(std::uint32_t* to, const Wide& values) {
  const Half bytes = values.even | values.odd << 8;
  std::memcpy(to, &bytes, sizeof bytes);
}
IN_PLACE void divideBy255(Half& product) {
  product += 128;
  product = (product + (product >> 8)) >> 8;
}
IN_PLACE void multiply(Wide& values, const Wide& by) {
  values = {values.even * by.even, values.odd * by.odd};
  divideBy255(values.even);
  divideBy255(values.odd);
}
/// Copies the alpha of each pixel to all four of its values.
IN_PLACE void spreadAlpha(Half& alpha, const Wide& values) { alpha = Half(Pixels(values.odd) >> 16 | (Pixels(values.odd) & 0xffff0000)); }

/// `alpha` is that of the front pixels, by spreadAlpha().
IN_PLACE void blend(Wide& back, Wide& front, const Half& alpha) {
  constexpr std::uint32_t fullAlpha = 0xff0000;  // as it lies in `odd`
  front.odd |= Half(Pixels{} + fullAlpha);       // so the result is opaque wherever the back is
  back = {front.even * alpha + back.even * (255 - alpha), front.odd * alpha + back.odd * (255 - alpha)};
  divideBy255(back.even);
  divideBy255(back.odd);
}
IN_PLACE void glow(Wide& back, Wide& front, const Half& alpha) {
  multiply(front, {alpha, alpha});
  const Half even = back.even + front.even;
  const Half odd = back.odd + front.odd;
  back = {even > 255 ? Half{} + 255 : even, odd > 255 ? Half{} + 255 : odd};
}
using Put = void (*)(Wide& back, Wide& front, const Half& alpha);  // blend() or glow()
/// Puts eight pixels onto others. `tint` is null if they keep their colours.
template <Put put> IN_PLACE void putGroup(std::uint32_t* to, const std::uint32_t* from, const Wide* tint) {
  Pixels below, own;
  Wide front, back;
  Half alpha;
  read(below, to);
  read(own, from);
  widen(back, below);
  widen(front, own);
  if (tint) multiply(front, *tint);
  spreadAlpha(alpha, front);
  put(back, front, alpha);
  write(to, back);
}
template <Put put> IN_PLACE void putGroups(std::uint32_t* to, const std::uint32_t* from, int count, const Wide* tint) {
  for (; count >= groupSize; count -= groupSize, to += groupSize, from += groupSize) putGroup<put>(to, from, tint);
  if (!count) return;
  // The last pixels don't fill a group, and what follows them in memory must stay as it is.
  std::uint32_t lastFrom[groupSize] = {}, lastTo[groupSize] = {};
  std::copy_n(from, count, lastFrom);
  std::copy_n(to, count, lastTo);
  putGroup<put>(lastTo, lastFrom, tint);
  std::copy_n(lastTo, count, to);
}
std::uint32_t packed(Colour c) { return std::uint32_t(c.a) << 24 | std::uint32_t(c.r) << 16 | std::uint32_t(c.g) << 8 | c.b; }
template <Put put> IN_PLACE void putRow(std::uint32_t* to, const std::uint32_t* from, int count, Colour tint) {
  if (tint == Color::WHITE) return putGroups<put>(to, from, count, nullptr);
  Wide by;
  widen(by, Pixels{} + packed(tint));
  putGroups<put>(to, from, count, &by);
}
AS_QUICK_AS_THE_PROCESSOR_CAN void blendRow(std::uint32_t* to, const std::uint32_t* from, int count, Colour tint) {
  putRow<blend>(to, from, count, tint);
}
AS_QUICK_AS_THE_PROCESSOR_CAN void glowRow(std::uint32_t* to, const std::uint32_t* from, int count, Colour tint) {
  putRow<glow>(to, from, count, tint);
}
void putRow(std::uint32_t* to, const std::uint32_t* from, int count, const PictureLook& look, bool covers) {
  if (covers && !look.glowing && look.tint == Color::WHITE)
    std::copy_n(from, count, to);
  else
    (look.glowing ? glowRow : blendRow)(to, from, count, look.tint);
}

/// Mixes the four bytes of two pixels: share is 0 for p alone, 256 for q alone.
std::uint32_t between(std::uint32_t p, std::uint32_t q, std::uint32_t share) {
  constexpr std::uint32_t even = 0xff00ff;
  const std::uint32_t rest = 256 - share;
  return (((p & even) * rest + (q & even) * share) >> 8 & even) | (((p >> 8 & even) * rest + (q >> 8 & even) * share) & ~even);
}
/// Reads a picture that is drawn stretched, turned or mirrored. Its places are counted in 65536ths of a pixel.
class Stretched {
 public:
  Stretched(const SDL_Surface& picture, Rect at, const PictureLook& look) : picture(picture), turned(look.rotation != 0) {
    constexpr float radians = shapes::pi / 180;
    const float cos = std::cos(look.rotation * radians);
    const float sin = std::sin(look.rotation * radians);
    const float scaleX = (look.flipped ? -wholePixel : wholePixel) * float(picture.w) / at.width;
    const float scaleY = wholePixel * float(picture.h) / at.height;
    // One pixel to the right on the screen is the step (rightX, rightY) in the picture, and one pixel down is (downX, downY).
    rightX = cos * scaleX;
    rightY = -sin * scaleY;
    downX = sin * scaleX;
    downY = cos * scaleY;
    // The way from the middle of the picture's place to the middle of the screen's first pixel.
    const float x = 0.5f - at.x - at.width / 2;
    const float y = 0.5f - at.y - at.height / 2;
    firstX = x * rightX + y * downX + wholePixel * (float(picture.w) - 1) / 2;
    firstY = x * rightY + y * downY + wholePixel * (float(picture.h) - 1) / 2;
  }
  void readRow(int left, int y, std::vector<std::uint32_t>& line, int count) const {
    const float fromX = firstX + float(left) * rightX + float(y) * downX;
    const float fromY = firstY + float(left) * rightY + float(y) * downY;
    for (int i = 0; i < count; ++i) {
      const float x = fromX + float(i) * rightX;
      const float y = fromY + float(i) * rightY;
      // Less than a pixel before the picture, at() still mixes its first pixels in.
      const bool touchesPicture =
          x > -wholePixel && y > -wholePixel && x < wholePixel * float(picture.w) && y < wholePixel * float(picture.h);
      line[size_t(i)] = touchesPicture ? at(int(x), int(y)) : 0;
    }
  }

 private:
  static constexpr float wholePixel = 65536;
  /// The colour at a place, mixed from the four pixels around it. x and y count 65536ths of a pixel.
  std::uint32_t at(int x, int y) const {
    const int i = x >> 16;
    const int j = y >> 16;
    const auto u = std::uint32_t(x >> 8 & 255);
    const auto v = std::uint32_t(y >> 8 & 255);
    return between(between(pixel(i, j), pixel(i + 1, j), u), between(pixel(i, j + 1), pixel(i + 1, j + 1), u), v);
  }
  /// The pixel at a place of the picture; beyond the edges, the nearest one. A turned picture fades there, so that its slanted edges are
  /// smooth.
  std::uint32_t pixel(int i, int j) const {
    const int x = std::clamp(i, 0, picture.w - 1);
    const int y = std::clamp(j, 0, picture.h - 1);
    const std::uint32_t p = row(&picture, y)[x];
    return turned && (x != i || y != j) ? p & 0xffffff : p;
  }
  const SDL_Surface& picture;
  const bool turned;
  float rightX, rightY, downX, downY;
  float firstX, firstY;  // where the screen's first pixel lies in the picture
};
/// The place in whole pixels, at least one wide and one high.
SDL_Rect whole(Rect r) { return {int(r.x), int(r.y), std::max(1, int(r.width)), std::max(1, int(r.height))}; }
}  // namespace

void pixels::fill(SDL_Surface& on, const SDL_Rect& clip, Rect at, Colour c) {
  SDL_Rect to = whole(at);
  if (!SDL_IntersectRect(&to, &clip, &to)) return;
  const std::uint32_t colour = packed(c);
  const std::vector<std::uint32_t> line(c.a == 255 ? 0 : size_t(to.w), colour);
  for (int y = to.y; y < to.y + to.h; ++y) {
    if (c.a == 255)
      std::fill_n(row(&on, y) + to.x, to.w, colour);
    else
      blendRow(row(&on, y) + to.x, line.data(), to.w, Color::WHITE);
  }
}
std::vector<pixels::Streak> pixels::findStreaks(const SDL_Surface& picture) {
  constexpr int smallGap = 16;   // pixels: a smaller gap costs less than another streak
  constexpr int longEnough = 8;  // pixels: a shorter opaque part also costs less than another streak
  std::vector<Streak> streaks;
  for (int y = 0; y < picture.h; ++y) {
    const std::span line(row(&picture, y), size_t(picture.w));
    const auto alphaAt = [&](int x) { return line[size_t(x)] >> 24; };
    for (int x = 0; x < picture.w;) {
      int opaqueEnd = x;
      while (opaqueEnd < picture.w && alphaAt(opaqueEnd) == 255) ++opaqueEnd;
      if (opaqueEnd - x >= longEnough) {
        streaks.push_back({y, x, opaqueEnd, true});
        x = opaqueEnd;
        continue;
      }
      if (alphaAt(x) == 0) {
        ++x;
        continue;
      }
      const bool continuesLast = !streaks.empty() && streaks.back().row == y && !streaks.back().opaque && x <= streaks.back().to + smallGap;
      if (!continuesLast) streaks.push_back({y, x, x, false});
      // A streak that is blended consists of whole groups of pixels, even if some of them are opaque or transparent: an incomplete group
      // would take as long as several whole ones.
      Streak& blended = streaks.back();
      const int end = std::max(opaqueEnd, x + 1);  // takes in the short opaque part that begins here, or else one pixel
      const int length = end - blended.from;
      const int groups = (length + groupSize - 1) / groupSize;
      blended.to = std::min(picture.w, blended.from + groups * groupSize);
      x = blended.to;
    }
  }
  return streaks;
}
static const std::uint32_t* mirrored(const std::uint32_t* from, int count, std::vector<std::uint32_t>& line) {
  line.resize(std::max(line.size(), size_t(count)));
  std::reverse_copy(from, from + count, line.begin());
  return line.data();
}
/// Asks the processor to fetch a later row now. In a crowd the pictures are large, and each is drawn only once in a frame: without this,
/// the processor would wait for nearly every row.
static void fetchAhead(const SDL_Surface& picture, const std::uint32_t* from, int count) {
  constexpr int rows = 3;     // how many rows ahead
  constexpr int atOnce = 16;  // how many pixels one fetch brings
  const char* const later = reinterpret_cast<const char*>(from) + rows * picture.pitch;
  for (int i = 0; i < count; i += atOnce) __builtin_prefetch(later + 4 * i);
}
/// Draws a picture that keeps its size, by its streaks. `seen` is the part of its place that is drawn.
static void drawStreaks(SDL_Surface& on, const SDL_Rect& seen, const SDL_Surface& picture, const SDL_Rect& place, const PictureLook& look,
                        std::span<const pixels::Streak> streaks) {
  std::vector<std::uint32_t> line;
  for (auto streak = std::ranges::lower_bound(streaks, seen.y - place.y, {}, &pixels::Streak::row); streak != streaks.end(); ++streak) {
    const int y = place.y + streak->row;
    if (y >= seen.y + seen.h) return;
    // Where the streak lies on the screen, and then the part of it that is seen there.
    const int streakLeft = place.x + (look.flipped ? picture.w - streak->to : streak->from);
    const int length = streak->to - streak->from;
    const int left = std::max(seen.x, streakLeft);
    const int right = std::min(seen.x + seen.w, streakLeft + length);
    const int count = right - left;
    if (count <= 0) continue;
    const int column = look.flipped ? picture.w - (right - place.x) : left - place.x;  // where that part begins in the picture
    const std::uint32_t* source = row(&picture, streak->row) + column;
    fetchAhead(picture, source, count);
    if (look.flipped) source = mirrored(source, count, line);
    putRow(row(&on, y) + left, source, count, look, streak->opaque);
  }
}
/// Draws a picture that keeps its size. `seen` is the part of its place that is drawn.
static void drawRows(SDL_Surface& on, const SDL_Rect& seen, const SDL_Surface& picture, const SDL_Rect& place, const PictureLook& look,
                     bool covers) {
  std::vector<std::uint32_t> line;
  const int column = look.flipped ? place.x + place.w - seen.x - seen.w : seen.x - place.x;
  for (int y = seen.y; y < seen.y + seen.h; ++y) {
    const std::uint32_t* from = row(&picture, y - place.y) + column;
    fetchAhead(picture, from, seen.w);
    if (look.flipped) from = mirrored(from, seen.w, line);
    putRow(row(&on, y) + seen.x, from, seen.w, look, covers);
  }
}
/// Draws a picture that is turned or gets another size.
static void drawStretched(SDL_Surface& on, const SDL_Rect& seen, const SDL_Surface& picture, Rect place, const PictureLook& look,
                          bool covers) {
  const Stretched stretched(picture, place, look);
  std::vector<std::uint32_t> line(size_t(seen.w));
  for (int y = seen.y; y < seen.y + seen.h; ++y) {
    stretched.readRow(seen.x, y, line, seen.w);
    putRow(row(&on, y) + seen.x, line.data(), seen.w, look, covers);
  }
}
void pixels::draw(SDL_Surface& on, const SDL_Rect& clip, const SDL_Surface& picture, Rect at, const PictureLook& look, bool covers,
                  std::span<const Streak> streaks) {
  const SDL_Rect place = whole(at);
  SDL_Rect seen = place;  // what is drawn on
  if (look.rotation != 0) {
    const int beyond = int(std::hypot(at.width, at.height) - std::min(at.width, at.height)) / 2 + 1;  // a turned picture needs more room
    seen = {place.x - beyond, place.y - beyond, place.w + 2 * beyond, place.h + 2 * beyond};
  }
  if (!SDL_IntersectRect(&seen, &clip, &seen)) return;
  if (look.rotation != 0) {  // only a turned picture may lie between whole pixels
    const Rect exact{at.x, at.y, std::max(1.f, at.width), std::max(1.f, at.height)};
    drawStretched(on, seen, picture, exact, look, covers);
  } else if (place.w != picture.w || place.h != picture.h) {
    drawStretched(on, seen, picture, {float(place.x), float(place.y), float(place.w), float(place.h)}, look, covers);
  } else if (streaks.empty()) {
    drawRows(on, seen, picture, place, look, covers);
  } else {
    drawStreaks(on, seen, picture, place, look, streaks);
  }
}
void pixels::drawLand(SDL_Surface& on, const SDL_Surface& picture, Rect at) {
  constexpr bool isOpaque = false;  // the picture has soft edges
  for (const int down : {-1, 1, 0})
    for (const int across : {-1, 1, 0}) {  // the land itself (0, 0) comes last: it covers the soft edges of its mirror images
      const Rect place{at.x + float(across) * (at.width - 1), at.y + float(down) * (at.height - 1), at.width, at.height};
      const bool isUpsideDown = down != 0;
      const bool isMirrored = across != 0;
      // Half a turn puts the picture upside down, but also mirrors it.
      const PictureLook look{.rotation = isUpsideDown ? 180.f : 0, .flipped = isMirrored != isUpsideDown};
      draw(on, {0, 0, on.w, on.h}, picture, place, look, isOpaque);
    }
}
