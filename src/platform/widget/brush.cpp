#include "platform/widget/brush.h"

#include <cmath>
#include <numbers>

#include "platform/art/shapes.h"
#include "platform/draw/font.h"

/// The kinds of pictures that the canvas keeps. Each font made of pictures, each plate and each sign is a kind of its own: PlateOf + its
/// number.
enum Made { File, Letters, Glow, Lamp, Drawn, FontOf, PlateOf = FontOf + 100, SignOf = PlateOf + 100 };

Brush::Brush(Canvas& canvas, Rect place) : canvas(canvas), scale(canvas.getScale()), detail(scale), clip(toScreen(place)) {}
Brush Brush::inside(const Widget& w) const {
  Brush b = *this;
  const float s = w.scale;
  b.x += (w.x + w.width * (1 - s) / 2) * scale;
  b.y += (w.y + w.height * (1 - s) / 2) * scale;
  b.scale *= s;
  b.alpha *= w.opacity;
  if (!w.isActing()) b.detail = detail * s;  // pictures aren't made anew for each step of an animation
  if (w.grey || !w.enabled) b.shade = SHADER_EFFECT_TYPE_GRAY;
  if (*w.shade != SHADER_EFFECT_TYPE_NONE) b.shade = w.shade;
  return b;
}
static Rect inMiddleOf(Rect at, float width, float height) {
  return {at.x + (at.width - width) / 2, at.y + (at.height - height) / 2, width, height};
}
static std::optional<Emblem> emblemOf(const std::string& picture) {
  const auto* known = maybe<Emblems>();
  return known && known->find ? known->find(picture) : std::nullopt;
}
static Painting sceneryOf(const std::string& picture) {
  const auto* known = maybe<Emblems>();
  return known && known->scenery ? known->scenery(picture) : Painting();
}
void Brush::clipTo(Rect at) { clip = clip & toScreen(at); }

void Brush::fill(Rect at, Colour colour) {
  canvas.clip(clip);
  canvas.fill(toScreen(at), shaded(colour, shade).with(alpha));
}
void Brush::line(Place from, Place to, float width, Colour colour) {
  constexpr double degrees = 180 / std::numbers::pi;
  const float dx = to.x - from.x;
  const float dy = to.y - from.y;
  const float length = std::hypot(dx, dy);
  const Rect at{(from.x + to.x - length) / 2, (from.y + to.y - width) / 2, length, width};
  // A line is a white square, stretched and tinted. The square is kept beside the pictures from files, none of which has this name.
  put({.what = "white", .kind = File}, at, {.tint = colour, .rotation = float(std::atan2(dy, dx) * degrees)},
      [] { return shapes::paint(4, 4, [](float, float) { return shapes::Ink(Color::WHITE); }); });
}
/// For put(), if the canvas keeps the picture already.
static SDL_Surface* needsNoMaking() { return nullptr; }
/// Draws a picture, which `make` makes when it isn't kept yet. It is made at the size at which it is shown, and stretched while an
/// animation changes that size.
template <class Make> void Brush::put(const Canvas::Key& wanted, Rect at, const PictureLook& look, Make make) {
  if (!sees(at)) return;
  Canvas::Key key = wanted;
  key.shade = shade;
  canvas.clip(clip);
  canvas.draw(canvas.get(key, make), toScreen(at),
              {.tint = look.tint.with(alpha), .rotation = look.rotation, .flipped = look.flipped, .glowing = look.glowing || glows});
}
/// Of a wide plate, only a narrow picture is kept: its left end, one piece of its middle, and its right end. To fill the plate, this
/// picture is drawn again and again, each time one piece further to the right. Each time only the columns that are still empty are drawn.
void Brush::plate(Skin::Plate p, Rect at, Colour colour) {
  const int width = pixels(at.width);
  const int height = pixels(at.height);
  const int margin = int(std::ceil(float(Skin::shadowOf(p)) * detail));  // the shadow reaches so far beyond the plate
  const Rect withShadow = at.grown(float(margin) / detail);
  if (width <= 0 || height <= 0 || !sees(withShadow)) return;
  const int columns = width + 2 * margin;
  const int end = int(std::ceil(float(Skin::endWidthOf(p, at.width, at.height)) * detail));
  const int period = Skin::periodOf(detail);
  const int piece = 4 * period;
  const int leftOut = std::max(0, columns - 2 * end - piece) / period * period;  // whole periods, so that the pattern has no seam
  const int narrowWidth = width - leftOut;
  const auto& picture = canvas.get(
      {.kind = PlateOf + int(p), .width = narrowWidth, .height = height, .scale = int(detail * 64), .colour = colour, .shade = shade},
      [&] { return Skin::draw(p, narrowWidth, height, colour, detail); });

  const Rect whole = toScreen(withShadow);
  const float pixel = scale / detail;
  const auto xOf = [&](int column) { return std::round(whole.x + float(column) * pixel); };
  const auto drawColumns = [&](int from, int to, int shift) {  // shift: how far the picture is moved to the right
    canvas.clip(clip & Rect{xOf(from), whole.y, xOf(to) - xOf(from), whole.height});
    canvas.draw(picture, {whole.x + float(shift) * pixel, whole.y, float(picture.width) * pixel, whole.height},
                {.tint = Color::WHITE.with(alpha)});
  };
  int filled = 0;  // columns that are drawn already, from the left
  for (int shift = 0; shift < leftOut; shift += piece) {
    const int next = end + shift + piece;
    drawColumns(filled, next, shift);
    filled = next;
  }
  drawColumns(filled, columns, leftOut);
}
void Brush::sign(Skin::Sign s, Colour colour, Rect at, const PictureLook& look) {
  const int width = pixels(at.width);
  const int height = pixels(at.height);
  if (width <= 0 || height <= 0) return;
  const Colour full{colour.r, colour.g, colour.b};
  put({.kind = SignOf + int(s), .width = width, .height = height, .colour = full}, at,
      {.tint = Color::WHITE.with(colour.a / 255.0), .rotation = look.rotation, .flipped = look.flipped, .glowing = look.glowing},
      [=] { return Skin::draw(s, width, height, full); });
}
void Brush::drawing(std::string_view name, Rect at, const std::function<SDL_Surface*()>& make) {
  put({.what = name, .kind = Drawn}, at, {}, make);
}
bool Brush::drawOnceMade(const std::string& name, Rect at, ResourceLoader::Priority priority, const Prepare& prepare,
                         const PictureLook& look) {
  const Canvas::Key key{.what = name, .kind = Drawn, .shade = shade};
  auto& loader = the<ResourceLoader>();
  const bool inBackground = the<Pictures>().worksInBackground;
  const bool isReady = !inBackground || canvas.has(key) || loader.makeInBackground(name, priority, prepare);
  if (!isReady) return false;
  const auto& picture = canvas.get(key, [&] { return inBackground ? loader.take(name) : prepare()(); });
  const bool couldBeMade = picture.width > 0;
  if (couldBeMade) put(key, at, look, needsNoMaking);
  return couldBeMade;
}
bool Brush::drawAgain(const std::string& name, Rect at) {
  const bool isKept = canvas.has({.what = name, .kind = Drawn, .shade = shade});
  const Prepare unneeded;  // a picture that is kept isn't drawn anew
  return isKept && drawOnceMade(name, at, ResourceLoader::PRIORITY_ROLE, unneeded);
}
/// For a function that needs no preparation.
template <std::invocable Make> bool Brush::drawOnceMade(const std::string& name, Rect at, Make make, const PictureLook& look) {
  return drawOnceMade(name, at, ResourceLoader::PRIORITY_UI, [&] { return make; }, look);
}
/// The name under which a figure's picture is kept. It holds all that the picture depends on.
static std::string pictureNameOf(const Figure& f, int side) {
  const std::string pose = text("%s %s %s %s", int(f.kind), int(f.pose), int(f.lookX), f.lookY < 0);
  const std::string carried = text("%s%s%s%s", f.weapon, f.wings, f.shield, f.hat);
  return text("figure %s %s %s %s", pose, carried, hexOf(f.cloth), side);
}
/// Until the picture of a pose is ready, the figure just stands.
void Brush::figure(const Figure& f, Rect at) {
  const int side = pixels(at.width);
  if (side <= 0) return;
  Figure still = f;
  still.pose = Figure::Stand;
  still.lookX = 0;
  still.lookY = 1;
  for (const Figure& shown : {f, still})
    if (drawOnceMade(pictureNameOf(shown, side), at, [shown, side] { return drawFigure(shown, side); })) return;
}
void Brush::wings(Colour colour, Rect at) {
  const int side = pixels(at.width);
  if (side > 0) drawOnceMade(text("wings %s %s", hexOf(colour), side), at, [=] { return drawWings(colour, side); });
}
bool Brush::painting(const Painting& p, Rect at, bool flipped, float rotation) {
  const int width = pixels(at.width);
  const int height = pixels(at.height);
  if (!p || width <= 0 || height <= 0) return false;
  const std::string name = text("painting %s %s %s %s", p.name, int(p.head) + 2 * int(p.melts), width, height);
  if (!canvas.has({.what = name, .kind = Drawn, .shade = shade}) && !the<Paintings>().prepare(p)) return false;
  return drawOnceMade(name, at, ResourceLoader::PRIORITY_UI, [&] { return the<Paintings>().drawing(p, width, height); },
                      {.rotation = rotation, .flipped = flipped});
}
/// Draws a painting. Returns true also while the painting is still being made: its place then stays empty. False: there is no such
/// painting, and something else can be drawn.
bool Brush::drawPaintingOrWait(const Painting& p, Rect at, const PictureLook& look) {
  return painting(p, at, look.flipped, look.rotation) || the<Paintings>().isAwaited(p);
}
void Brush::fadingScene(const std::string& name, Rect at) {
  if (name.empty()) return;
  if (drawFile(name, at)) return;
  Painting land = sceneryOf(name);
  land.melts = true;  // its edges fade into what lies behind it
  painting(land, at);
}
/// The poses that look most like this one: first those just before it, then figures that stand, walk or strike, from the same side or from
/// others. What is made of light, such as fire, would seem to jump: for this, only earlier poses of the same motion will do.
static std::vector<Sprites::Pose> posesLike(Sprites::Pose pose, bool isMadeOfLight) {
  constexpr int usual = 12, directions = 8;  // usual: the most pictures of a motion, except for a few effects, which are played only once
  const bool isRepeated = pose.act == Sprites::Stand || pose.act == Sprites::Walk;  // before its first picture comes its last
  const int earlier = isRepeated ? usual - 1 : pose.number;                         // how many pictures come before this one
  std::vector<Sprites::Pose> like;
  for (int back = 1; back <= earlier; ++back) {
    const int number = pose.number - back;
    like.push_back({pose.act, number < 0 ? number + usual : number, pose.direction});
  }
  if (isMadeOfLight) return like;
  for (auto act : {Sprites::Stand, Sprites::Walk, Sprites::Strike})
    for (int turn : {0, 1, 7, 2, 6, 3, 5, 4}) like.push_back({act, 0, (pose.direction + turn) % directions});
  return like;
}
/// Until the picture of a pose is ready, the most similar one that is ready is shown. If there is none, a standing figure is made first,
/// before the poses of others.
bool Brush::sprite(const Sprite& s, Sprites::Act act, double age, int direction, Place feet, float bigger) {
  auto& all = the<Sprites>();
  const auto wanted = all.poseAt(s, act, age, direction);
  if (!wanted) return false;
  const std::string who = Sprites::nameOf(s);
  const auto placeOf = [&](Sprites::Pose pose) {
    const Rect place = all.placeOf(s, pose);
    return Rect{feet.x + place.x * bigger, feet.y + place.y * bigger, place.width * bigger, place.height * bigger};
  };
  const auto pictureName = [&](Sprites::Pose pose, Rect at) {
    return text("%s %s %s %s %s", who, int(pose.act), pose.number, pose.direction, pixels(at.width));
  };
  // draws the pose if its picture is ready; otherwise begins to make the picture, and returns false
  const auto drawOrMake = [&](Sprites::Pose pose, ResourceLoader::Priority priority) {
    const Rect at = placeOf(pose);
    const int width = pixels(at.width);
    const int height = pixels(at.height);
    if (width <= 0 || height <= 0) return false;
    const std::string name = pictureName(pose, at);
    const bool isReady = canvas.has({.what = name, .kind = Drawn, .shade = shade});
    if (!isReady && !all.readSheets(s, priority)) return false;
    return drawOnceMade(name, at, priority, [&] { return all.drawing(s, pose, width, height); });
  };
  const auto drawIfReady = [&](Sprites::Pose pose) {
    const Rect at = placeOf(pose);
    return drawAgain(pictureName(pose, at), at);
  };
  if (drawOrMake(*wanted, ResourceLoader::PRIORITY_ROLE)) return true;
  if (std::ranges::any_of(posesLike(*wanted, s.light), drawIfReady)) return true;
  return drawOrMake({Sprites::Stand, 0, direction}, ResourceLoader::PRIORITY_UI);
}
/// There is one landscape for each mood, as large as the screen. A window shows the middle of it.
void Brush::landscape(size_t mood, Rect at) {
  constexpr Colour meanwhile = rgb(0x1a2329);
  const Rect screen = canvas.getDesign();
  const int width = pixels(screen.width);
  const int height = pixels(screen.height);
  const Rect whole = inMiddleOf(at, screen.width, screen.height);
  Brush window = *this;
  window.clipTo(at);
  const auto draw = [=] { return Skin::drawLandscape(mood, width, height); };
  if (!window.drawOnceMade(text("ground %s %s", mood, width), whole, draw)) fill(at, meanwhile);
}
void Brush::lamp(Colour colour, Rect at) {
  const int width = pixels(at.width);
  const int height = pixels(at.height);
  if (width > 0 && height > 0)
    put({.kind = Lamp, .width = width, .height = height}, at, {.tint = colour.with(0.5), .glowing = true},
        [=, this] { return Skin::drawLamp(width, height, detail); });
}
void Brush::stage(Rect at) {
  const int side = pixels(at.width);
  if (side > 0) drawOnceMade(text("stage %s", side), at, [=] { return Skin::drawStage(side); });
}
/// The picture of the rays is made in a few sizes and never stretched: stretching something as large as the screen takes longer than a
/// frame has.
void Brush::rays(Colour colour, Rect at) {
  constexpr float step = 300, most = 1200;  // pixels
  const float side = std::clamp(std::round(std::max(at.width, at.height) / step) * step, step, most);
  const int size = pixels(side);
  const Rect place = inMiddleOf(at, side, side);
  drawOnceMade(text("rays %s", size), place, [size] { return Skin::drawRays(size); }, {.tint = colour, .glowing = true});
}
/// Light has no fine lines, so a single picture is stretched to any size.
void Brush::beam(Colour colour, Rect at) {
  constexpr int width = 48, height = 160;
  drawOnceMade("beam", at, [] { return Skin::drawBeam(width, height); }, {.tint = colour, .glowing = true});
}
void Brush::pool(Colour colour, Rect at) {
  drawOnceMade("pool", at, [] { return Skin::drawPool(64); }, {.tint = colour, .glowing = true});
}
void Brush::glow(Colour colour, double strength, Rect at) {
  const int width = int(at.width + 0.5f);
  const int height = int(at.height + 0.5f);
  if (width < 4 || height < 4) return;
  put({.kind = Glow, .width = width, .height = height}, at, {.tint = colour.with(strength), .glowing = true},
      [=] { return Skin::drawGlow(width, height); });
}

/// The frame is drawn as four strips, so that little of the screen changes when it moves.
void Brush::frame(Colour colour, Rect at) {
  constexpr float width = 2;
  for (const Rect side :
       {Rect{at.x + width, at.y, at.width - 2 * width, width}, Rect{at.x + width, at.bottom() - width, at.width - 2 * width, width},
        Rect{at.x, at.y + width, width, at.height - 2 * width}, Rect{at.right() - width, at.y + width, width, at.height - 2 * width}})
    fill(side, colour);
  // Each size needs a picture of its own, so the light of a growing frame grows in steps of some pixels.
  const auto inSteps = [](float size) { return 4 * std::round(size / 4); };
  const Rect light = at.grown(9);  // it is brightest on the frame, not on what stands in it
  glow(colour, 0.6, inMiddleOf(light, inSteps(light.width), inSteps(light.height)));
}

/// Draws the frame that Canvas::keepLastFrame() has kept, such as the last map while the next one is made ready.
void Brush::still() {
  const Rect screen = canvas.getDesign();
  const auto& picture = canvas.getKeptFrame();
  if (!picture.width) return fill(screen, Skin::ink);
  canvas.clip(clip);
  canvas.draw(picture, toScreen(screen), {.tint = Color::WHITE.with(alpha)});
}
std::optional<Pictures::Size> Brush::sizeOfFile(const std::string& name) {
  const Canvas::Key key{.what = name, .kind = File, .shade = shade};
  const bool isReady = canvas.has(key) || the<Pictures>().readInBackground(name);  // begins to read the file, if nobody has yet
  return isReady ? std::optional(readNow(name)) : std::nullopt;
}
/// Draws the picture in that file. Returns false if there is no such file, so that the caller can draw something else. While the file is
/// still being read, the picture's place stays empty, and the result is true.
bool Brush::drawFile(const std::string& name, Rect at, const PictureLook& look, Fit fit) {
  const auto read = sizeOfFile(name);
  if (!read) return true;
  const bool isMissing = !read->width;
  if (isMissing) return false;
  const Colour quality = fit == Framed ? emblemOf(name).value_or(Emblem{}).quality : Colour{0, 0, 0, 0};
  const bool isItem = quality.a != 0;
  if (isItem) {
    plate(Skin::Plate::Icon, at, quality);
    at = at.grown(-0.06f * std::min(at.width, at.height));
  }
  if (fit != Stretched) {
    const float by = std::min(at.width / read->width, at.height / read->height);
    at = inMiddleOf(at, read->width * by, read->height * by);
  }
  put({.what = name, .kind = File, .shade = shade}, at, look, needsNoMaking);
  return true;
}
Pictures::Size Brush::readNow(const std::string& file) {
  const auto& read = canvas.get({.what = file, .kind = File, .shade = shade}, [&] { return the<Pictures>().load(file); });
  return {float(read.width), float(read.height)};
}
void Brush::drawFileInItsSize(const std::string& name, Place middle, const PictureLook& look) {
  const auto size = readNow(name);
  drawFile(name, {middle.x - size.width / 2, middle.y - size.height / 2, size.width, size.height}, look);
}
struct MedalPlaces {
  Rect medal, words;
  int letterSize;
};
static MedalPlaces wordsBelowMedal(Rect at) {
  const float side = std::min(at.width, at.height * 0.78f);
  return {.medal = {at.x + (at.width - side) / 2, at.y, side, side},
          .words = {at.x, at.y + side, at.width, at.height - side},
          .letterSize = std::clamp(int(at.height * 0.15f), 14, 26)};
}
/// The letters are as large as they can be beside a medal of a good size, but never too small to be read.
static MedalPlaces wordsBesideMedal(Rect at, std::string_view words) {
  constexpr float gap = 2;
  constexpr int smallest = 14, largest = 26;
  const float goodSide = 0.7f * at.height;
  const auto widthOfWords = [&](int size) { return the<Fonts>().width(plainText(words), size) + 4; };
  const auto sideOfMedal = [&](int size) { return std::min(at.height, at.width - widthOfWords(size) - gap); };
  int size = std::clamp(int(at.height * 0.46f), smallest, largest);
  while (size > smallest && sideOfMedal(size) < goodSide) --size;
  const float side = sideOfMedal(size);
  const float width = widthOfWords(size);
  const float left = at.x + (at.width - side - gap - width) / 2;
  return {
      .medal = {left, at.y + (at.height - side) / 2, side, side}, .words = {left + side + gap, at.y, width, at.height}, .letterSize = size};
}
/// Shows a segment of the arena, a division of players such as 黄金, by its medal and its name. False: the words name no segment, or there
/// is no room.
bool Brush::medal(const std::optional<Emblem>& e, Rect at, std::string_view words) {
  if (!e || !e->painting.name.starts_with("drawn/segment")) return false;
  constexpr float tall = 90, leastBesideWords = 18;  // pixels
  const bool isTall = at.height >= tall;
  const MedalPlaces places = isTall ? wordsBelowMedal(at) : wordsBesideMedal(at, words);
  const bool isTooSmall = !isTall && places.medal.width < leastBesideWords;
  if (isTooSmall) return false;
  if (!drawPaintingOrWait(e->painting, places.medal)) return false;
  const Align align = isTall ? Align::Center : Align::Left;
  write(words, {.colour = Skin::gold, .size = places.letterSize, .align = align, .middle = true, .edge = rgb(0x140c06)}, places.words);
  return true;
}
/// The person whom the painting shows, drawn by the client itself; nothing for other beings. Fighters are those painted with their hair
/// bound up, as by "@crown".
static std::optional<Figure> personIn(const Painting& p) {
  constexpr std::string_view folders[] = {"heads/", "portraits/humans/", "portraits/dunefolk/"};
  const bool isPerson = std::ranges::any_of(folders, [&](std::string_view folder) { return p.name.starts_with(folder); });
  if (!isPerson) return {};
  const bool isFighter = p.name.find('@') != p.name.npos;
  return Figure{.weapon = isFighter};
}
/// Draws a substitute for a picture without a file: the medal of the segment that `words` name; or else what the client can draw itself for
/// this picture; or else, in a large place, a person or an animal from head to foot. Returns false if there is none of these, or if the
/// picture needs a frame: then icon() draws it.
bool Brush::emblem(const std::string& name, Rect at, const PictureLook& look, std::string_view words, bool isIcon) {
  // Pixels: from `large` on a thing needs no frame, and from `whole` on people are shown from head to foot.
  constexpr float large = 100, whole = 200;
  if (!words.empty() && medal(emblemOf(std::string(words)), at, words)) return true;
  const float side = std::min(at.width, at.height);
  const bool needsFrame = isIcon && side < large && words.empty();
  if (needsFrame) return false;
  const auto e = emblemOf(name);
  if (!e) return false;
  const Rect square = inMiddleOf(at, side, side);
  const bool isItem = e->quality.a != 0;  // the frame of an item has the colour of its quality
  if (e->painting.isDrawnByClient() && isItem) return false;
  if (e->painting.isDrawnByClient()) return drawPaintingOrWait(e->painting, square, look);
  const bool showsWholeFigure = e->painting.isBeing() && side >= whole;
  if (!showsWholeFigure) return false;
  stage(square);  // stays empty until the painting is there
  const auto person = e->face ? e->face : personIn(e->painting);
  const bool canPaintingCome = the<Paintings>().areHere();
  if (!canPaintingCome && person) {
    figure(*person, square);
    return true;
  }
  const Painting fromHeadToFoot{.name = e->painting.name, .head = false};
  painting(fromHeadToFoot, square, look.flipped, look.rotation);
  return true;
}
void Brush::scenery(const std::string& name, Rect at, const PictureLook& look) {
  static const std::string ink = "drawn/ink";
  const Painting scene = sceneryOf(name);
  if (scene.name == "drawn/nothing") return;  // the window's own landscape is enough
  // While the game's tables aren't read yet, no scene is known. So the update, the login and the loading all show this landscape.
  if (!scene || scene.name == ink) return drawMadeUpScenery(ink, at, look);
  if (painting(scene, at)) {
    constexpr float small = 750;  // width and height together
    const bool isBackgroundOfPage = name.starts_with("ui/jpg/") && at.width + at.height > small;
    if (isBackgroundOfPage) fill(at, {16, 18, 24, 165});  // darker, so that the page's texts can be read
    return;
  }
  // Where paintings are installed, this one is only being loaded, and another landscape would just flash up before it.
  const bool isBeingLoaded = the<Paintings>().areHere();
  if (!isBeingLoaded) drawMadeUpScenery(scene.name, at, look);
}
void Brush::drawMadeUpScenery(const std::string& land, Rect at, const PictureLook& look) {
  const int width = int(at.width + 0.5f);
  const int height = int(at.height + 0.5f);
  if (width <= 0 || height <= 0) return;
  const auto seed = unsigned(std::hash<std::string>()(land));
  const auto draw = [=] { return Skin::drawScenery(seed, width, height); };
  drawOnceMade(text("scenery %s %s %s", land, width, height), at, draw, look);
}
/// Draws the picture's file. If there is none, it draws the first of these that there is: a plate in the colour of the widget's quality; an
/// emblem; the words; or else what the picture's name suggests, which is a text, a sign, an icon, a plate or a landscape.
void Brush::picture(const std::string& name, Rect at, const PictureLook& look, std::string_view words, const Widget* of) {
  using K = Skin::Guess::Kind;
  constexpr float widestIcon = 600, widestPlate = 1200;  // pixels: what is wider is shown as a landscape
  if (name.empty()) return;
  const auto guess = Skin::guess(name);
  const bool replacesOther = of && !of->elsePicture->value_or("").empty();  // then it is stretched if that one would be
  const auto role = replacesOther ? Skin::guess(**of->elsePicture).kind : guess.kind;
  const bool isGround = role == K::Plate || role == K::Scenery || at.width >= widestIcon;
  const bool isInCell = of && of->getIntParam("inCell");  // if so, the cell's background is the frame
  const Fit fit = isInCell ? Whole : Framed;
  if (drawFile(name, at, look, isGround ? Stretched : fit)) return;
  if (const i64 quality = of ? of->getIntParam("quality") : 0) return plate(Skin::Plate::Icon, at, Color::COLOR_ITEM[quality]);
  const bool isIcon = guess.kind == K::Icon;
  if (emblem(name, at, look, words, isIcon)) return;
  const auto writeLarge = [&](std::string_view title) {
    const int size = std::clamp(int(at.height * 0.72f), 14, 40);
    write(title, {.colour = Skin::gold, .size = size, .align = Align::Center, .middle = true, .face = Face::Art}, at);
  };
  if (!words.empty()) return writeLarge(words);
  if (guess.kind == K::Text) return writeLarge(emblemOf(name).value_or(Emblem{}).letters);
  if (guess.kind == K::Sign) return sign(guess.sign, guess.colour, at, look);
  if (isIcon && at.width < widestIcon) return icon(name, at, look, of);
  if (guess.kind == K::Plate && at.width < widestPlate)
    return plate(guess.plate, at, guess.plate == Skin::Plate::Icon ? Skin::qualityColourOf(name) : Skin::usualColour);
  scenery(name, at, look);
}
/// The first two letters of the label beside a picture, if they are Chinese.
static std::string initialsBeside(const Widget* picture) {
  if (!picture || !picture->parent) return {};
  for (auto& w : picture->parent->children) {
    if (w->kind != Widget::Kind::Label || w->text->empty()) continue;
    const auto& runs = w->getTextBlock().runs;
    const auto letters = runs.empty() ? std::string() : runs.front().letters;
    constexpr size_t two = 6;  // bytes: a Chinese letter takes three
    if (letters.size() >= two && std::uint8_t(letters[0]) >= 0xe0) return letters.substr(0, two);
  }
  return {};
}
/// Draws an icon that has no file: a painting or a face if one is known, an item's first letters, a sign that fits the name, the first
/// letters of the label beside the icon, or else a gem.
void Brush::icon(const std::string& name, Rect at, const PictureLook& look, const Widget* of) {
  const Emblem e = emblemOf(name).value_or(Emblem{});
  plate(Skin::Plate::Icon, at, e.quality);
  const float side = std::min(at.width, at.height);
  if (drawPaintingOrWait(e.painting, inMiddleOf(at, side, side).grown(-0.05f * side), {.rotation = look.rotation})) return;
  if (e.face) {  // a face is shown from the chest up
    Brush inner = *this;
    inner.clipTo(at.grown(-0.05f * side));
    const float whole = 1.6f * side;
    return inner.figure(*e.face, {at.x + (at.width - whole) / 2, at.y + 0.5f * at.height - downToFace(e.face->kind) * whole, whole, whole});
  }
  const bool isItem = e.quality.a != 0;
  const Colour colour = isItem ? e.quality : Skin::gold;
  const auto drawSign = [&](Skin::Sign s) {
    const float part = side * 0.56f;
    sign(s, colour.mix(Skin::paper, 0.25), inMiddleOf(at, part, part), look);
  };
  const auto drawLetters = [&](const std::string& initials) {
    TextRun run{.letters = initials, .look = {.size = std::clamp(int(side * 0.36f), 10, 40), .colour = colour.mix(Color::WHITE, 0.45)}};
    run.width = the<Fonts>().width(run.letters, run.look.size);
    run.height = float(Fonts::lineHeight(run.look.size));
    letters(run, at.x + (at.width - run.width) / 2, at.y + (at.height - run.height) / 2);
  };
  if (!e.letters.empty()) return drawLetters(e.letters);
  if (const auto fitting = Skin::emblemOf(name)) return drawSign(*fitting);
  if (const auto beside = initialsBeside(of); !beside.empty()) return drawLetters(beside);
  drawSign(Skin::Sign::Gem);
}

/// Makes a colour light enough to be read, since all texts stand on dark ground. The texts of disabled widgets stay darker. A strong colour
/// needs less light than a dull one.
static Colour readable(Colour c, bool isDisabled) {
  const double light = 0.3 * c.r + 0.59 * c.g + 0.11 * c.b;
  const double strong = std::max({c.r, c.g, c.b}) - std::min({c.r, c.g, c.b});
  const double wanted = isDisabled ? 150 : 158 - 0.12 * strong;
  return light >= wanted ? c : c.mix({255, 255, 255, c.a}, (wanted - light) / (255 - light));
}
/// The key under which the canvas keeps a picture of these letters. The letters' size in pixels is known only once they are drawn, so the
/// key's numbers hold everything else that the picture depends on.
static Canvas::Key keyOf(const std::string& letters, const LetterLook& look, Shade shade) {
  const int sizeAndFace = look.size * 2 + int(look.face);  // there are two faces
  constexpr int noEdge = -1;
  return {.what = letters,
          .kind = Letters,
          .width = sizeAndFace,
          .height = look.edge.a ? hexOf(look.edge) : noEdge,
          .scale = look.margin(),
          .colour = look.colour,
          .shade = shade};
}
/// Writes in a font that is made of pictures. These keep their colours.
void Brush::lettersOfPictures(const TextRun& run, float left, float top) {
  const Canvas::Key key{.what = run.letters, .kind = FontOf + int(run.look.font), .shade = shade};
  const auto& drawn = canvas.get(key, [&] { return the<Fonts>().draw(run.letters, run.look); });
  if (!drawn.width) return;
  const float height = run.width * float(drawn.height) / float(drawn.width);
  put(key, {left, top + (run.height - height) / 2, run.width, height}, {}, needsNoMaking);
}
void Brush::letters(const TextRun& run, float left, float top) {
  if (run.look.font != PictureFont::None) return lettersOfPictures(run, left, top);
  constexpr float edge = 4 / 3.f;  // pixels of the design: with a thinner edge, names would be pale on a map
  const Rect place{left, top, run.width, run.height};
  if (!sees(place.grown(4))) return;
  LetterLook look = run.look;
  look.colour = readable(look.colour, isGrey());
  look.size = std::max(1, pixels(float(look.size)));
  look.edgeWidth = std::max(look.edgeWidth, int(edge * detail));
  const Canvas::Key key = keyOf(run.letters, look, shade);
  const auto& drawn = canvas.get(key, [&] { return the<Fonts>().draw(run.letters, look); });
  const float margin = float(look.margin()) / detail;
  const float width = float(drawn.width) / detail;
  const float height = float(drawn.height) / detail;
  put(key, {left - margin, top + (run.height - height) / 2, width, height}, {}, needsNoMaking);
}
/// Letters are drawn in whole pixels, which makes a run wider or narrower than it was laid out: the runs behind it in the same line are
/// moved.
void Brush::block(const TextBlock& b, float left, float top) {
  float line = 0, shift = 0;  // the middle of the line, and how far its runs are moved to the right
  for (auto& run : b.runs) {
    constexpr float rounding = 1;  // the middles of runs in the same line differ by no more than this
    if (const float middle = run.y + run.height / 2; std::abs(middle - line) > rounding) {
      line = middle;
      shift = 0;
    }
    const Rect at{left + run.x + shift, top + run.y, run.width, run.height};
    if (!run.picture.empty())
      picture(run.picture, at, {.tint = run.look.colour});
    else
      letters(run, at.x, at.y);
    constexpr float lineWidth = 1, lineAboveBottom = 3;  // of an underlined text
    if (run.underline) fill({at.x, at.bottom() - lineAboveBottom, at.width, lineWidth}, run.look.colour);
    if (b.runs.size() > 1 && run.picture.empty() && run.look.font == PictureFont::None)
      shift += the<Fonts>().width(run.letters, pixels(float(run.look.size))) / detail - run.width;
  }
}
void Brush::write(std::string_view markup, TextStyle style, Rect at) {
  const TextBlock b = fitText(the<Fonts>(), markup, style, at.width, at.height);
  block(b, at.x, at.y + (style.middle ? (at.height - b.height) / 2 : 0));
}
