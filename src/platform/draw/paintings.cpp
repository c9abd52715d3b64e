#include "platform/draw/paintings.h"

#include <cmath>

#include "base/parts.h"
#include "base/texts.h"
#include "platform/art/skin.h"
#include "platform/draw/pictures.h"
#include "platform/draw/sampling.h"
#include "platform/os/files.h"
#include "platform/os/resourceloader.h"

using namespace sampling;

static const Service<Paintings> service{Life::Process, 27};

namespace {
constexpr std::string_view smallIcons = "icons/";
constexpr int iconSide = 32, iconsAcross = 8;

/// A part of a painting; it may reach beyond its edges.
struct Part {
  float x, y, width, height;
};
bool isSeen(std::uint32_t pixel) { return pixel >> 24 > 100; }
/// The smallest part that holds all that can be seen.
Part visiblePart(const SDL_Surface& s) {
  int left = s.w;
  int right = 0;
  int top = s.h;
  int bottom = 0;
  for (int y = 0; y < s.h; ++y)
    for (int x = 0; x < s.w; ++x)
      if (isSeen(row(&s, y)[x])) {
        left = std::min(left, x);
        right = std::max(right, x + 1);
        top = std::min(top, y);
        bottom = std::max(bottom, y + 1);
      }
  if (right <= left) return {0, 0, float(s.w), float(s.h)};
  return {float(left), float(top), float(right - left), float(bottom - top)};
}
/// The column that has as much of the picture on its left as on its right.
float middle(const SDL_Surface& s, const Part& of) {
  std::vector<int> seen(size_t(s.w));  // how many pixels of each column are seen
  for (int y = int(of.y); y < std::min(s.h, int(of.y + of.height)); ++y)
    for (int x = 0; x < s.w; ++x) seen[size_t(x)] += isSeen(row(&s, y)[x]);
  int untilHalf = std::accumulate(seen.begin(), seen.end(), 0) / 2;
  size_t column = 0;
  for (; column < seen.size() && seen[column] <= untilHalf; ++column) untilHalf -= seen[column];
  return float(column);
}

/// Whether the painting ends at somebody's waist. If it ended at their feet, these would take less room at the lower edge.
bool endsAtWaist(const SDL_Surface& s, const Part& of) {
  constexpr int rows = 4;
  constexpr float feet = 0.15f;  // share of the width
  int seen = 0;
  for (int y = std::max(0, s.h - rows); y < s.h; ++y)
    for (int x = 0; x < s.w; ++x) seen += isSeen(row(&s, y)[x]);
  return float(seen) > feet * rows * of.width;
}

struct Tone;
/// Which part of a painting is shown, and how. The part is square, but that of a landscape can have any shape.
struct Cut {
  Part part;
  bool onBlack = false;         // whether its black background becomes transparent
  bool fades = false;           // whether its lower edge fades, as it ends at somebody's waist
  float gamma = 0.92f;          // below 1 makes it brighter
  bool fadesLeft = false;       // whether its left side fades, as the painting is cut off there
  bool fadesRight = false;      // whether its right side fades
  bool leafy = false;           // whether a side that fades ends in leaves, not in a straight line: for trees
  const Tone* cloth = nullptr;  // a colour for what somebody wears
  float collar = 0;             // where these clothes begin: 0 is the upper edge, 1 the lower one
};
/// Squares around faces that the rules below don't find, such as one below a banner or beside a wing; trees are shown as a whole. Place and
/// side are shares of the painting's height.
struct Face {
  std::string_view painting;
  float x, y, side;
};
constexpr Face faces[] = {{"portraits/orcs/sovereign", 0.4f, 0.32f, 0.42f},
                          {"portraits/monsters/gryphon", 0.27f, 0.17f, 0.45f},
                          {"portraits/drakes/inferno", 0.19f, 0.21f, 0.46f},
                          {"portraits/woses/ancient-wose", 0, 0, 1},
                          {"portraits/woses/wose", -0.06f, 0, 1}};

/// A square around somebody's face. `all` is the part of the painting that can be seen.
Part faceIn(const Painting& p, const SDL_Surface& s, const Part& all) {
  const float h = float(s.h);
  for (auto& f : faces)
    if (p.name.starts_with(f.painting)) return {f.x * h, f.y * h, f.side * h, f.side * h};
  const bool isHalfFigure = endsAtWaist(s, all) && all.height > 0.9f * all.width;
  if (!isHalfFigure) {  // the face may be anywhere, so nearly the whole being is shown
    const float side = std::max(all.width, all.height) * 0.92f;
    return {all.x + (all.width - side) / 2, all.y + (all.height - side) / 2, side, side};
  }
  const float side = std::min(all.width, all.height) * 0.62f;
  const float x = middle(s, {all.x, all.y, all.width, side}) - side / 2;  // a weapon or a wing may take room beside the face
  return {std::clamp(x, all.x, all.x + all.width - side), all.y, side, side};
}
/// Decides by the painting's folder which part of it is shown. `shape` is the width of the wanted picture divided by its height.
Cut cutOf(const Painting& p, const SDL_Surface& s, float shape) {
  constexpr float bright = 0.85f;  // gamma
  const auto is = [&](std::string_view folder) { return p.name.starts_with(folder); };
  const float w = float(s.w);
  const float h = float(s.h);
  if (is(smallIcons)) {
    const i64 n = toNumber(std::string_view(p.name).substr(smallIcons.size())).value_or(0);
    const i64 column = n % iconsAcross;
    const i64 line = n / iconsAcross;
    return {.part = {float(column * iconSide), float(line * iconSide), iconSide, iconSide}, .onBlack = true, .gamma = bright};
  }
  constexpr float frame = 4;  // pixels at each side of an attack's painting
  if (is("attacks/")) return {.part = {frame, frame, w - 2 * frame, h - 2 * frame}, .onBlack = true, .gamma = bright};
  if (is("story/")) {
    const float tall = std::min(w / shape, h);
    return {.part = {(w - tall * shape) / 2, (h - tall) / 2, tall * shape, tall}, .gamma = 1};
  }
  const Part all = visiblePart(s);
  const bool isBust = is("heads/");
  const bool onlyHead = p.head;
  if (isBust && onlyHead) return {.part = {all.x + all.width / 8, all.y, all.width * 0.75f, all.width * 0.75f}, .fades = true};
  if (onlyHead) return {.part = faceIn(p, s, all)};
  const float side = std::max(all.width, all.height);
  const float left = all.x - (side - all.width) / 2;
  if (is("items/")) return {.part = {left, all.y - (side - all.height) / 2, side, side}, .gamma = bright};
  const Part standing{left, all.y - (side - all.height), side, side};  // its feet are at the lower edge
  if (is("animals/")) return {.part = standing};                       // animals are shown as a whole, and nothing fades
  constexpr float close = 3;                                           // pixels
  const bool reachesLeft = all.x < close;
  const bool reachesRight = all.x + all.width > w - close;
  return {.part = standing,
          .fades = isBust || endsAtWaist(s, all),
          .fadesLeft = reachesLeft,
          .fadesRight = reachesRight,
          .leafy = is("portraits/woses/")};
}
/// A colour that a painting's name can end with, after "@" or "+".
struct Tone {
  std::string_view name;
  float grey;     // how much of the own colour is lost, up to 1
  float r, g, b;  // factors for what is left
};
constexpr Tone tones[] = {{"white", 0.9f, 1.5f, 1.52f, 1.6f}, {"grey", 0.9f, 0.85f, 0.88f, 0.92f}, {"fire", 0, 1.5f, 0.95f, 0.72f},
                          {"gold", 0.5f, 1.6f, 1.2f, 0.6f},   {"dark", 0.6f, 0.62f, 0.6f, 0.8f},   {"jade", 0.7f, 0.7f, 1.35f, 1.1f},
                          {"blue", 0.7f, 0.7f, 1.05f, 1.7f},  {"black", 0.7f, 0.3f, 0.25f, 0.28f}};
/// After "@" stands the colour of the whole painting, after "+" that of somebody's clothes.
const Tone* toneAfter(char sign, std::string_view name) {
  const size_t at = name.find(sign);
  if (at == name.npos) return nullptr;
  const auto tone = std::ranges::find(tones, name.substr(at + 1), &Tone::name);
  return tone == std::end(tones) ? nullptr : tone;
}
Light toned(const Light& c, const Tone& t) {
  const float grey = 0.3f * c.r + 0.59f * c.g + 0.11f * c.b;
  const auto one = [&](float v, float by) { return std::min(c.a, (v + (grey - v) * t.grey) * by); };
  return {one(c.r, t.r), one(c.g, t.g), one(c.b, t.b), c.a};
}
/// Gives cloth and metal another colour, but not skin. They can't be told apart for certain: what may be either takes some of the colour.
/// `belowCollar` is how far below the upper edge of the clothes the pixel is, as a share of the picture's height.
Light dyed(const Light& c, const Tone& t, float belowCollar) {
  constexpr float soft = 0.08f;  // a share of the height: so far below the collar, the colour has its full strength
  // From 0 to 1: how clearly one value is more than that many times the other.
  const auto exceeds = [](float one, float other, float times) { return clamp01((one / (other + 0.001f) - times) * 10); };
  const float red = exceeds(c.r, c.g, 1.02f);
  const float yellow = exceeds(c.g, c.b, 0.98f);
  const float light = exceeds(c.r, c.a, 0.32f);
  const float skin = red * yellow * light;
  const float share = clamp01(belowCollar / soft) * (1 - skin);
  Light all = c * (1 - share);
  all += toned(c, t) * share;
  return all;
}
/// Returns the picture twice as large. New pixels are mixed along edges, not across them, so that slanted edges stay smooth.
std::shared_ptr<SDL_Surface> doubled(const Source& from) {
  const int w = from.width;
  const int h = from.height;
  std::vector<Light> all(size_t(4 * w * h));
  const auto out = [&](int x, int y) -> Light& { return all[size_t(std::clamp(y, 0, 2 * h - 1) * 2 * w + std::clamp(x, 0, 2 * w - 1))]; };
  const auto difference = [](const Light& a, const Light& b) {
    constexpr float least = 0.0004f;  // not 0 for equal colours, as mixAlongEdge() divides by it
    const float red = a.r - b.r;
    const float green = a.g - b.g;
    const float blue = a.b - b.b;
    const float alpha = a.a - b.a;
    return least + red * red + green * green + blue * blue + alpha * alpha;
  };
  // Mixes all four. Of the pairs a, b and c, d, the one whose colours differ less counts more.
  const auto mixAlongEdge = [&](const Light& a, const Light& b, const Light& c, const Light& d) {
    const float ab = difference(a, b);
    const float cd = difference(c, d);
    const float shareOfAB = cd * cd / (ab * ab + cd * cd);
    Light sum = a * (shareOfAB / 2);
    sum += b * (shareOfAB / 2);
    sum += c * ((1 - shareOfAB) / 2);
    sum += d * ((1 - shareOfAB) / 2);
    return sum;
  };
  // First come the pixels of the picture itself, then those in the middle of four of them, and at last those between two.
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x) out(2 * x, 2 * y) = from.at(x, y);
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x)
      out(2 * x + 1, 2 * y + 1) = mixAlongEdge(from.at(x, y), from.at(x + 1, y + 1), from.at(x + 1, y), from.at(x, y + 1));
  for (int y = 0; y < 2 * h; ++y)
    for (int x = (y + 1) % 2; x < 2 * w; x += 2) out(x, y) = mixAlongEdge(out(x - 1, y), out(x + 1, y), out(x, y - 1), out(x, y + 1));
  SDL_Surface* const s = blank(2 * w, 2 * h);
  for (int y = 0; y < s->h; ++y)
    for (int x = 0; x < s->w; ++x) row(s, y)[x] = pack(out(x, y), 1);
  return {s, SDL_FreeSurface};
}
/// A tree that is cut off at the side of its picture ends in an uneven line, like leaves. Returns how far this line is from the side: from
/// 0 to 2 times the width of the soft edge. `down` says at which height: 0 is the picture's upper edge, 1 the lower one.
float endOfLeaves(float down) { return 1 + 0.6f * std::sin(17 * down + 1) + 0.4f * std::sin(41 * down); }
/// Makes a pixel of a black background transparent.
Light withoutBlack(const Light& c) {
  if (c.a <= 0) return c;
  const float seen = clamp01((std::max({c.r, c.g, c.b}) - 0.02f) / 0.16f) * c.a;
  return {c.r * seen / c.a, c.g * seen / c.a, c.b * seen / c.a, seen};
}
/// Cuts a part out of a painting and gives it this size.
SDL_Surface* cutOut(const SDL_Surface& from, const Cut& cut, const Tone* tone, int width, int height) {
  constexpr float fading = 0.14f;                         // the lower edge that fades, as a share of the height
  const float fadingSide = fading / 2 * cut.part.height;  // the width of a side that fades, in pixels of the painting
  const float pixel = cut.part.height / float(height);    // how many pixels of the painting one pixel of the picture shows
  SDL_Surface* const to = blank(width, height);
  const Source source{&from, 0, 0, from.w, from.h};
  const auto fadeAtEdges = [&](Light& c, float x, float y) {
    if (cut.fades) c = c * clamp01((float(height) - y) / (fading * float(height)));
    const float emptyEdge = cut.leafy ? fadingSide * endOfLeaves(y / float(height)) : 0;  // so near to the side, no leaves are left
    const float fromLeft = cut.part.x + x * pixel;  // parts whose sides fade are square, so `pixel` is right for their width, too
    if (cut.fadesLeft) c = c * clamp01((fromLeft - emptyEdge) / fadingSide);
    if (cut.fadesRight) c = c * clamp01((float(from.w) - fromLeft - emptyEdge) / fadingSide);
  };
  for (int y = 0; y < to->h; ++y)
    for (int x = 0; x < to->w; ++x) {
      // the middle of the pixel
      const float middleX = float(x) + 0.5f;
      const float middleY = float(y) + 0.5f;
      Light c = source.mean(cut.part.x + middleX * cut.part.width / float(width), cut.part.y + middleY * pixel, pixel);
      fadeAtEdges(c, middleX, middleY);
      if (cut.onBlack) c = withoutBlack(c);
      if (tone) c = toned(c, *tone);
      if (cut.cloth) c = dyed(c, *cut.cloth, middleY / float(height) - cut.collar);
      row(to, y)[x] = pack(c, cut.gamma);
    }
  return to;
}
/// Like cutOut(), but doubles the part up to two times first if it is small, so that it looks sharp.
SDL_Surface* cutSharp(const SDL_Surface& from, Cut cut, const Tone* tone, int width, int height) {
  constexpr float coarse = 0.8f;  // pixels of the painting for each pixel of the picture
  std::shared_ptr<SDL_Surface> grown;
  for (int times = 0; times < 2 && cut.part.height / float(height) < coarse; ++times) {
    const SDL_Surface& whole = grown ? *grown : from;
    const int left = std::max(0, int(cut.part.x));
    const int top = std::max(0, int(cut.part.y));
    const int right = std::min(whole.w, int(std::ceil(cut.part.x + cut.part.width)));
    const int bottom = std::min(whole.h, int(std::ceil(cut.part.y + cut.part.height)));
    if (right <= left || bottom <= top) break;
    grown = doubled({&whole, left, top, right - left, bottom - top});
    // doubled() puts the pixel of column x into column 2x: its middle moves from x + 0.5 to 2x + 0.5.
    cut.part = {2 * (cut.part.x - float(left)) - 0.5f, 2 * (cut.part.y - float(top)) - 0.5f, 2 * cut.part.width, 2 * cut.part.height};
  }
  return cutOut(grown ? *grown : from, cut, tone, width, height);
}
std::string fileOf(const Painting& p) {
  if (p.name.starts_with(smallIcons)) return "icons.png";
  return p.name.substr(0, p.name.find('@')) + (p.name.starts_with("story/") ? ".jpg" : ".png");
}
/// Makes a landscape a background: dark enough for texts, and fading towards its edges, most of all the lower one. Where the sky is bright,
/// the window's own background can be seen through it.
void melt(SDL_Surface& s) {
  const float w = float(s.w);
  const float h = float(s.h);
  // how far from each edge the picture fades
  const float above = 0.2f * h;
  const float below = 0.34f * h;
  const float side = std::min(w * 0.22f, h * 0.5f);
  const auto soft = [](float share) {  // rises from 0 to 1 without a bend
    const float t = clamp01(share);
    return t * t * (3 - 2 * t);
  };
  for (int y = 0; y < s.h; ++y)
    for (int x = 0; x < s.w; ++x) {
      // the middle of the pixel
      const float right = float(x) + 0.5f;
      const float down = float(y) + 0.5f;
      const float fromMiddle = std::hypot(2 * right / w - 1, 2 * down / h - 1);  // 1 at the middle of each edge
      float seen = soft(down / above) * soft((h - down) / below) * soft(right / side) * soft((w - right) / side);
      seen *= soft((1.35f - fromMiddle) / 0.5f);  // rounds off the corners

      std::uint32_t& c = row(&s, y)[x];
      const std::uint32_t r = c >> 16 & 255;
      const std::uint32_t g = c >> 8 & 255;
      const std::uint32_t b = c & 255;
      const float bright = float(r + 2 * g + b) / 1020;
      seen *= 1 - 0.8f * soft((bright - 0.5f) / 0.35f);     // a bright sky
      const auto light = std::uint32_t(225 - 80 * bright);  // 256 would leave a colour as it is
      const auto alpha = std::uint32_t(float(c >> 24) * seen);
      c = alpha << 24 | (r * light >> 8) << 16 | (g * light >> 8) << 8 | b * light >> 8;
    }
}
/// The head with its hair tied up, if the painting's name asks for that; otherwise null.
std::shared_ptr<SDL_Surface> withHairTied(const Painting& p, const SDL_Surface& head) {
  const bool isMan = p.name.find("@crown") != p.name.npos;
  const bool isWoman = p.name.find("@pins") != p.name.npos;
  if (!isMan && !isWoman) return nullptr;
  return {Skin::bindHair(head, !isMan), SDL_FreeSurface};
}
/// Draws the picture that the painting's name asks for. whole: what is in the painting's file.
SDL_Surface* drawFrom(const SDL_Surface& whole, const Painting& p, int width, int height) {
  const auto hairTied = withHairTied(p, whole);
  const SDL_Surface& from = hairTied ? *hairTied : whole;
  Cut cut = cutOf(p, from, float(width) / float(height));
  constexpr float collar = 0.68f;  // where clothes begin in a bust, as a share of its height
  cut.cloth = toneAfter('+', p.name);
  cut.collar = (collar * float(from.h) - cut.part.y) / cut.part.height;
  const Tone* const toneOfAll = toneAfter('@', p.name);
  SDL_Surface* const drawn = cutSharp(from, cut, toneOfAll, width, height);
  if (p.melts) melt(*drawn);
  return drawn;
}
}  // namespace

Paintings::Paintings() : folder(the<Files>().getWritablePath() / "art") {}
bool Paintings::areHere() {
  if (!any.has_value()) any = std::filesystem::is_directory(folder);
  return *any;
}

bool Paintings::prepare(const Painting& p) {
  if (p.isDrawnByClient()) return true;
  if (!areHere() || !p) return false;
  const auto file = fileOf(p);
  if (missing.contains(file)) return false;
  if (sheetOfIcons && file == "icons.png") return true;  // it has been read already
  if (!std::filesystem::exists(folder / file)) {
    missing.insert(file);
    return false;
  }
  if (!the<Pictures>().worksInBackground) return true;  // drawing() reads the file itself
  return the<ResourceLoader>().readInBackground("art/" + file, folder / file, ResourceLoader::PRIORITY_UI);
}
bool Paintings::isAwaited(const Painting& p) {
  if (!p || !the<Pictures>().worksInBackground) return false;
  return p.isDrawnByClient() || (areHere() && !missing.contains(fileOf(p)));
}
/// Returns null if the file is missing or damaged.
std::shared_ptr<SDL_Surface> Paintings::read(const Painting& p) {
  const bool isIcon = p.name.starts_with(smallIcons);
  if (isIcon && sheetOfIcons) return sheetOfIcons;
  const auto file = fileOf(p);
  const std::shared_ptr<SDL_Surface> whole(the<ResourceLoader>().takeOrRead("art/" + file, folder / file), SDL_FreeSurface);
  if (!whole) missing.insert(file);
  if (isIcon) sheetOfIcons = whole;
  return whole;
}
std::function<SDL_Surface*()> Paintings::drawing(const Painting& p, int width, int height) {
  if (p.isDrawnByClient()) return [=] { return Skin::drawThing(std::string_view(p.name).substr(Painting::drawn.size()), width, height); };
  const auto whole = read(p);
  if (!whole) return [] { return nullptr; };
  return [=] { return drawFrom(*whole, p, width, height); };
}
