#include "platform/widget/painter.h"

#include <cmath>

#include "platform/draw/font.h"
#include "platform/draw/pictures.h"
#include "platform/widget/brush.h"
#include "platform/widget/handles.h"
#include "platform/widget/screen.h"

using Kind = Widget::Kind;
using Skin::Plate, Skin::Sign;

namespace {
Rect placeOf(const Widget& w) { return {0, 0, w.width, w.height}; }

/// Draws a text in a single line, which moves to and fro if it is wider than its label.
void drawScrollingText(Brush brush, Widget& w, const TextBlock& b, float y) {
  const float spare = w.width - b.width;
  if (spare >= 0) {
    const Align align = w.style->align;
    return brush.block(b, align == Align::Center ? spare / 2 : align == Align::Right ? spare : 0, y);
  }
  constexpr float slack = 10;  // pixels: letters and their edges may be higher than the label
  brush.clipTo({0, -slack, w.width, w.height + 2 * slack});
  brush.block(b, -w.getTextShift(), y);
  the<Screen>().animate(w);
}
/// Draws a widget's text: a label's from the top, that of all others in the middle of their place.
void drawText(Brush& brush, Widget& w, Rect at) {
  if (!w.hasWords()) return;
  const auto& b = w.getTextBlock();
  const bool top = w.kind == Kind::Label && !w.style->middle;
  const float y = top ? at.y : at.y + (at.height - b.height) / 2;
  if (w.scrolls) return drawScrollingText(brush, w, b, y);
  brush.block(b, at.x + w.getTextMargin(), y);
}

size_t moodOf(const Widget& window) { return size_t(window.getIntParam("mood", i64(Skin::moodOf(*window.text)))); }
void drawWindow(Brush& brush, Widget& w) {
  constexpr float small = 730;  // pixels: in a smaller window, texts stand right on the landscape, which is darkened for them
  brush.landscape(moodOf(w), placeOf(w));
  if (w.width < small) brush.fill(placeOf(w), {12, 17, 23, 125});
  brush.plate(Plate::Window, placeOf(w));
}
void drawView(Brush& brush, Widget& w) {
  if (!w.framed) return;
  if (w.getIntParam("glory")) {
    const float side = w.width + w.height;
    brush.rays(Skin::gold.with(0.55), {(w.width - side) / 2, (w.height - side) / 2, side, side});
  }
  drawWindow(brush, w);
  if (const i64 quality = w.getIntParam("quality")) {  // the quality of the item that the window is about
    const float height = std::min<float>(w.height, 170);
    brush.lamp(Color::COLOR_ITEM[quality], {2, 2, w.width - 4, height});
  }
  if (!w.hasWords()) return;
  const float width = std::min(w.width * 0.7f, w.getTextBlock().width + 130);
  const float height = Widget::titleHeight;
  const Rect banner{(w.width - width) / 2, -height * 0.42f, width, height};
  brush.plate(Plate::Title, banner);
  const auto& b = w.getTextBlock();
  brush.block(b, (w.width - b.width) / 2, banner.y + (height - b.height) / 2);
}
/// The picture that a widget shows, and its place.
struct Image {
  const std::string& name;
  Rect at;
  bool standsIn = false;  // whether it is the one of else=, as the file of the widget's own picture is missing
};
/// Nothing while the file is still being read: the place stays empty until then.
std::optional<Image> imageOf(Brush& brush, const Widget& w) {
  const Rect at = placeOf(w);
  const auto& other = *w.elsePicture;
  const bool takesOwnSize = w.getIntParam("ownSize");
  const bool isPlain = w.picture->empty() || (!other && !takesOwnSize);
  if (isPlain) return Image{w.picture, at};
  const auto file = brush.sizeOfFile(w.picture);
  if (!file) return {};
  const bool isMissing = !file->width;
  if (isMissing && other) return Image{.name = *other, .at = at, .standsIn = true};
  if (isMissing || !takesOwnSize) return Image{w.picture, at};
  const float left = w.style->align == Align::Center ? (at.width - file->width) / 2 : 0;
  const float top = w.style->middle ? (at.height - file->height) / 2 : 0;
  return Image{w.picture, {left, top, file->width, file->height}};
}
/// The file of a button's or panel's picture fills the widget as its background. Without a file, a stand-in is drawn.
void drawPicture(Brush& brush, const Widget& w) {
  const auto image = imageOf(brush, w);
  if (!image) return;
  if (w.getIntParam("scene")) return brush.fadingScene(image->name, image->at);
  const PictureLook look{.rotation = w.rotation, .flipped = w.flipped};
  if (w.kind == Kind::Picture) return brush.picture(image->name, image->at, look, image->standsIn ? "" : *w.text, &w);
  const bool isFilled = w.kind != Kind::Holder && brush.drawFile(image->name, image->at, look);
  if (!isFilled) brush.picture(image->name, image->at, look);
}
/// Says that there is nothing to show, below the picture of a scroll where there is room for one.
void drawEmptyList(Brush& brush, const Widget& w, const TextBlock& words) {
  if (w.text->empty()) return;
  const bool isInMiddle = w.kind == Kind::Label && w.style->align == Align::Center;  // a label lays its lines out in its whole width
  const float textX = isInMiddle ? 0 : (w.width - words.width) / 2;
  constexpr float leastDisc = 130, mostDisc = 200, apart = 12;                               // pixels
  const float disc = std::min({float(w.width), w.height - words.height - apart, mostDisc});  // the width of the disc behind the scroll
  const bool hasRoomForScroll = disc >= leastDisc;
  if (!hasRoomForScroll) return brush.block(words, textX, (w.height - words.height) / 2);
  const float scroll = disc * 0.3f;
  const float top = (w.height - disc - apart - words.height) / 2;
  brush.stage({(w.width - disc) / 2, top, disc, disc});
  brush.sign(Sign::Scroll, Skin::gold.with(0.45), {(w.width - scroll) / 2, top + (disc - scroll) / 2, scroll, scroll});
  brush.block(words, textX, top + disc + apart);
}
/// Whether it is known that a list is empty. Rows from the server come a moment after a window has opened: until then, an empty list shows
/// no text. In a saved picture it shows its text at once.
struct Emptiness {
  explicit Emptiness(Widget& list) {
    constexpr double untilRowsCome = 0.25;  // seconds
    list.runAction(Action::sequence({Action::delay(untilRowsCome), Action::call([this] {
                                       isKnown = true;
                                       somethingChanged();
                                     })}));
  }
  bool isKnown = !the<Pictures>().worksInBackground;
};
/// Draws the window's landscape once more at the widget's place, so that it hides what lies behind.
void drawCover(Brush brush, const Widget& w) {
  brush.clipTo(placeOf(w));
  const auto isWindow = [](const Widget& some) { return some.kind == Kind::View && some.framed; };
  const Widget* window = &w;
  while (window->parent && !isWindow(*window)) {
    brush.move(-window->x, -window->y);
    window = window->parent;
  }
  brush.landscape(moodOf(*window), placeOf(*window));
  brush.plate(Plate::Window, placeOf(*window));
}
/// The heading of a framed panel, between two rules where there is room for them.
void drawHeading(Brush& brush, Widget& w) {
  const auto& b = w.getTextBlock();
  const float height = Widget::headingHeight;
  const float left = (w.width - b.width) / 2;
  const float rule = std::min(90.f, left - 24);
  const float y = height / 2 - 5;
  brush.block(b, left, (height - b.height) / 2);
  if (rule < 12) return;
  brush.sign(Sign::Rule, Skin::gold.with(0.7), {left - 12 - rule, y, rule, 10});
  brush.sign(Sign::Rule, Skin::gold.with(0.7), {left + b.width + 12, y, rule, 10}, {.flipped = true});
}
/// The text of a framed panel is its heading; that of a list, row or column is shown while it holds nothing.
void drawPanel(Brush& brush, Widget& w) {
  if (w.background->a) brush.fill(placeOf(w), w.background);
  if (w.getIntParam("window")) drawWindow(brush, w);
  if (w.getIntParam("cover")) drawCover(brush, w);
  if (w.getIntParam("stage")) brush.stage(placeOf(w));
  if (w.framed) brush.plate(Plate::Panel, placeOf(w));
  if (!w.picture->empty()) drawPicture(brush, w);
  if (!w.hasWords()) return;
  if (w.kind == Kind::List || w.kind == Kind::Row || w.kind == Kind::Column) {
    if (w.children.empty() && w.own<Emptiness>().isKnown) drawEmptyList(brush, w, w.getTextBlock());
  } else if (w.framed) {
    drawHeading(brush, w);
  } else {
    drawText(brush, w, placeOf(w));
  }
}
/// A large square button looks like a medal with a sign, below which stands its text. False for all other buttons.
bool drawMedal(Brush& brush, const Widget& w) {
  constexpr float least = 60;  // pixels
  const auto sign = Skin::emblemOf(*w.text);
  if (w.width < least || std::abs(w.width - w.height) > 8 || !sign || w.isLettered()) return false;
  const Rect at = placeOf(w);
  const float side = std::min(w.width, w.height);
  const float part = side * 0.42f;
  const bool fights = *sign == Sign::Sword;
  brush.plate(Plate::Round, at, fights ? rgb(0xb0452a) : Skin::usualColour);
  brush.sign(*sign, Skin::gold.mix(Skin::paper, 0.3), {(w.width - part) / 2, side * 0.14f, part, part});
  const int size = int(side * 0.22f);
  brush.write(*w.text, {.size = size, .align = Align::Center, .middle = true, .edge = rgb(0x140c06)},
              {0, side * 0.58f, w.width, side * 0.28f});
  return true;
}
Plate plateOf(const Widget& button) {
  constexpr float quiet = 42;  // pixels: lower buttons look quiet, so that the important ones stand out
  if (button.getIntParam("tab")) return button.checked ? Plate::TabOn : Plate::Tab;
  if (button.getIntParam("main")) return Plate::Button;
  return button.height < quiet ? Plate::ButtonQuiet : Plate::ButtonPlain;
}
/// Draws what stands behind a button's text: the file of its picture, or else what the name of the picture or of the button suggests.
void drawBehindText(Brush& brush, const Widget& button) {
  const auto image = imageOf(brush, button);
  if (!image) return;
  const auto& [name, at, standsIn] = *image;
  const PictureLook look{.rotation = button.rotation, .flipped = button.flipped};
  const bool hasPicture = !name.empty();
  if (standsIn && !hasPicture) return;
  if (hasPicture && brush.drawFile(name, at, look)) return;
  const auto guess = Skin::guess(hasPicture ? name : button.name);
  if (guess.kind == Skin::Guess::Kind::Sign && button.text->empty()) {
    brush.plate(Plate::Round, at);
    return brush.sign(guess.sign, guess.colour, at.grown(-std::min(button.width, button.height) * 0.22f), look);
  }
  if (guess.kind == Skin::Guess::Kind::Icon && hasPicture) return brush.picture(name, at);
  brush.plate(plateOf(button), at);
}
void drawButton(Brush& brush, Widget& w) {
  if (w.picture->empty() && drawMedal(brush, w)) return;
  drawBehindText(brush, w);
  drawText(brush, w, placeOf(w));
}
void drawCheck(Brush& brush, Widget& w) {
  static const std::string on = "common_gou2_s.png", off = "common_gou2_n.png";
  const float side = std::min<float>(w.height, 30);
  const Rect box{0, (w.height - side) / 2, side, side};
  const bool hasFile = brush.drawFile(w.checked ? on : off, box, {}, Brush::Whole);
  if (!hasFile) brush.plate(Plate::Inset, box);
  if (!hasFile && w.checked) brush.sign(Sign::Tick, Skin::gold, box.grown(-1));
  drawText(brush, w, {side + 8, 0, w.width - side - 8, w.height});
}
/// The colour of a progress bar, by the name of its picture or widget.
Colour barColour(std::string_view name) {
  struct Fill {
    std::string_view word;
    Colour colour;
  };
  static constexpr Fill fills[] = {
      {"hp", rgb(0xd8402c)}, {"sp", rgb(0x3c82e0)}, {"mp", rgb(0x3c82e0)}, {"blue", rgb(0x3c82e0)}, {"green", rgb(0x4fae3a)}};
  for (auto& f : fills)
    if (name.find(f.word) != name.npos) return f.colour;
  return Skin::usualColour;
}
/// The file of a bar's picture is only the bar: its ground is another picture behind it. A bar without a file has a drawn ground.
void drawProgress(Brush& brush, Widget& w) {
  const float share = w.maximum > 0 ? std::clamp(w.value / w.maximum, 0.f, 1.f) : 0;
  const bool isUpright = w.height > w.width;  // such a bar fills from the top
  Brush part = brush;
  part.clipTo(isUpright ? Rect{0, 0, w.width, w.height * share} : Rect{0, 0, w.width * share, w.height});
  const auto image = imageOf(brush, w);
  const bool hasFile = !image || part.drawFile(image->name, placeOf(w));
  if (!hasFile) {
    brush.plate(Plate::Bar, placeOf(w));
    const Rect fill = placeOf(w).grown(-std::min({2.f, w.height / 6, w.width / 6}));
    if (share > 0) part.plate(Plate::Fill, fill, barColour(image->name.empty() ? w.name : image->name));
  }
  drawText(brush, w, placeOf(w));
}
/// Draws the text in an edit box, with the caret. Letters that an input method has composed, and the player hasn't confirmed yet, stand
/// before the caret and are underlined.
void drawTyped(Brush& inner, const Widget& w) {
  const auto& e = *w.editing;
  const auto shown = [&](std::string_view part) { return e.secret ? std::string(countLetters(part), '*') : std::string(part); };
  const std::string before = shown(w.text->substr(0, e.caret));
  const std::string behind = shown(w.text->substr(std::min(e.caret, w.text->size())));
  const std::string composed = e.focused ? the<Screen>().editor.getComposed() : "";
  const std::string all = before + composed + behind;

  TextStyle style = *w.style;
  style.middle = true;
  const auto widthOf = [&](std::string_view letters) { return the<Fonts>().width(letters, style.size); };
  const float widthBefore = widthOf(before);
  const float caret = widthBefore + widthOf(composed);
  const float shift = Editor::pastEdge(w, caret);  // how far the text is moved to the left
  const auto xOf = [shift](float inText) { return Editor::margin + inText - shift; };
  if (e.chosen) inner.fill({xOf(0), w.height * 0.2f, widthOf(all), w.height * 0.6f}, Skin::gold.with(0.35));
  constexpr float anyWidth = 0;  // the text stays in one line
  inner.write(escapeMarkup(all), style, {xOf(0), 0, anyWidth, w.height});
  inner.fill({xOf(widthBefore), w.height * 0.78f, caret - widthBefore, 1}, Skin::gold);
  if (e.focused) inner.fill({xOf(caret), w.height * 0.22f, 2, w.height * 0.56f}, Skin::gold);
}
void drawEdit(Brush& brush, Widget& w) {
  brush.plate(Plate::Inset, placeOf(w));
  Brush inner = brush;
  const Rect room{Editor::margin, 0, w.width - 2 * Editor::margin, w.height};
  inner.clipTo(room);
  const bool showsHint = w.text->empty() && !w.editing->focused;
  if (showsHint)
    inner.write(w.editing->hint, {.colour = Skin::dim, .size = w.style->size, .middle = true}, room);
  else
    drawTyped(inner, w);
}
/// Draws stars in a circle around the widget's middle.
void drawSparks(Brush& brush, const Widget& w, Colour colour, float size, float far) {
  constexpr int count = 8;
  for (int i = 0; i < count; ++i) {
    constexpr float fullCircle = 6.2831853f;
    const float angle = fullCircle * float(i) / count + 0.4f;
    const float x = w.width / 2 + far * std::cos(angle);
    const float y = w.height / 2 + far * std::sin(angle);
    brush.sign(Sign::Star, colour, {x - size / 2, y - size / 2, size, size}, {.glowing = true});
  }
}
constexpr float largeEffect = 120;  // pixels: a smaller effect surrounds something, a larger one stands for a thing of its own
void drawLoopingEffect(Brush& brush, const Widget& w, Colour colour) {
  const float side = std::min(w.width, w.height);
  const float outwards = std::max(3.f, side / 10);  // the light of a glow lies within its rectangle: around an icon, it must not cover it
  if (side < largeEffect) return brush.glow(colour, 0.5, placeOf(w).grown(outwards));
  const float wheel = side * 0.7f;
  const float star = wheel * 0.5f;
  brush.sign(Sign::Wheel, colour.with(0.5), {(w.width - wheel) / 2, (w.height - wheel) / 2, wheel, wheel}, {.glowing = true});
  brush.sign(Sign::Star, colour, {(w.width - star) / 2, (w.height - star) / 2, star, star}, {.glowing = true});
}
/// Draws a ring that grows in the widget's middle. If the effect plays around another widget, that one glows, too.
void drawGrowingRing(Brush& brush, const Widget& w, Colour colour, float age) {
  const float shorter = std::min(w.width, w.height);
  const float longer = std::max(w.width, w.height);
  // Each size needs a picture of its own, so ring and glow grow in steps of 12 pixels.
  const auto inSteps = [](float size) { return 12 * std::round(size / 12); };
  const bool surroundsWidget = w.autoWidth;  // at a mere place, play() gives the effect a fixed size
  if (surroundsWidget) brush.glow(colour, 1 - age, placeOf(w).grown(inSteps(longer * 0.3f * age)));
  const float side = inSteps(shorter * (0.5f + age));
  brush.sign(Sign::Ring, colour.with((1 - age) * 0.8), {(w.width - side) / 2, (w.height - side) / 2, side, side}, {.glowing = true});
}
/// Draws an effect that plays once: stars fly apart, above a spot of light or a ring. `age` runs from 0 to 1.
void drawBurst(Brush& brush, const Widget& w, Colour colour, float age) {
  const float shorter = std::min(w.width, w.height);
  const float longer = std::max(w.width, w.height);
  const float starSize = std::min(shorter * 0.14f, 22.f);
  const float flownSoFar = shorter * (0.25f + 0.55f * std::sqrt(age));
  drawSparks(brush, w, colour.with(1 - age), starSize, flownSoFar);
  const bool liesOnTexts = longer >= largeEffect;  // a ring would make them hard to read
  if (liesOnTexts)
    brush.pool(colour.with((1 - age) * 0.7), placeOf(w).grown(shorter * (age - 0.2f) / 2));
  else
    drawGrowingRing(brush, w, colour, age);
}
/// Draws an effect as code or a picture shows it. If there is neither, it gets one of a few general looks.
void drawEffect(Brush& brush, const Widget& w) {
  static constexpr Colour colours[] = {rgb(0xffd060), rgb(0x6fd8b0), rgb(0xff8850), rgb(0xffe8b0), rgb(0xe8a878)};
  const auto& e = *w.playing;
  if (const auto* known = maybe<Emblems>(); known && known->effect && known->effect(brush, w)) return;
  const auto picture = the<Pictures>().frameOf(text("effect/%s", e.id), e.age, e.loops ? Pictures::OnAndOn : Pictures::Once);
  if (!picture.empty()) return brush.drawFileInItsSize(picture, {w.width / 2, w.height / 2}, {.flipped = w.flipped});
  const Colour colour = colours[size_t(e.id < 0 ? -e.id : e.id) % std::size(colours)];
  if (e.loops) return drawLoopingEffect(brush, w, colour);
  drawBurst(brush, w, colour, float(e.age / Widget::Playing::burst));
}
void drawHandles(Brush& brush, const Widget& w) {
  const Handles shown(w);
  const float turned = w.scrolling->across ? 0 : 90;
  if (!shown.bar.isEmpty()) brush.fill(shown.bar, Skin::gold.with(0.4));
  if (!shown.backArrow.isEmpty()) brush.sign(Sign::Arrow, Skin::gold, shown.backArrow, {.rotation = turned + 180});
  if (!shown.forwardArrow.isEmpty()) brush.sign(Sign::Arrow, Skin::gold, shown.forwardArrow, {.rotation = turned});
}
bool isInList(const Widget& w) {
  const Widget* above = w.parent;
  while (above && !above->scrolling && above->kind != Kind::View) above = above->parent;
  return above && above->scrolling;
}
/// The place of a flashing frame once it has grown.
Rect placeOfGrownFlash(const Widget& w, const Rect& start) {
  constexpr float mostInList = 6;  // pixels, at each side: otherwise it would cover the next row
  const float most = isInList(w) ? mostInList : std::numeric_limits<float>::max();
  const auto growth = [&](std::string_view word, i64 usual, float size) {  // in pixels, at each side
    const i64 stated = w.getIntParam(word);
    const float share = float(stated ? stated : usual) / 100 - 1;
    return stated ? size * share / 2 : std::min(size * share / 2, most);
  };
  const float wide = growth("flashWide", 110, start.width);
  const float high = growth("flashHigh", 130, start.height);
  return {start.x - wide, start.y - high, start.width + 2 * wide, start.height + 2 * high};
}
/// The frame of a widget that flashes. It grows while it appears, stays a little and fades.
void drawFlash(const Brush& brush, const Widget& w) {
  static const std::string usual = "common_select_1.png";
  const float age = float(w.getFlashAge());
  const float grown = std::min(1.f, age / 0.5f);
  const float seen = std::clamp(std::min(age / 0.4f, (0.9f - age) / 0.4f), 0.f, 1.f);
  Rect start = placeOf(w).grown(1.5f);
  start.y -= float(w.getIntParam("flashUp"));
  const Rect end = placeOfGrownFlash(w, start);
  const auto between = [grown](float from, float to) { return from + (to - from) * grown; };
  const Rect now{between(start.x, end.x), between(start.y, end.y), between(start.width, end.width), between(start.height, end.height)};
  Brush pale = brush.faded(seen);
  if (!pale.drawFile(w.flashPicture->empty() ? usual : *w.flashPicture, now)) pale.frame(Skin::gold, now);
}
/// Whether the list around the widget would cut off a badge on its upper right corner.
bool isCutOffAtCorner(const Widget& w) {
  const Widget* row = w.parent;
  const bool isAtRowsEdge = row && row->parent && row->parent->clips && w.x + w.width >= row->width;
  return row && (row->clips || isAtRowsEdge);
}
/// The red dot while its picture is missing. Without a place of its own, it reaches a little beyond the upper right corner.
void drawDisc(Brush& brush, const Widget& w, const std::optional<DotPlace>& place) {
  const bool isCutOff = isCutOffAtCorner(w);
  const float side = isCutOff && w.height < 48 ? 16 : 20;  // on a low tab, a large one would cover the last letter
  const float beyond = isCutOff ? -1 : side * 0.28f;       // how far the dot reaches beyond the corner
  const auto [toTheLeft, down] = place.value_or(DotPlace{side / 2 - beyond, side / 2 - beyond});
  const Rect at{w.width - toTheLeft - side / 2, down - side / 2, side, side};
  brush.sign(Sign::Disc, rgb(0xf5d9a0), at);
  brush.sign(Sign::Disc, rgb(0xe02818), at.grown(-2.5f));
}
void drawRedDot(const Brush& usualBrush, const Widget& w) {
  static const std::string usual = "common_reddot1.png";
  const DotLook& look = w.dotLook;
  Brush brush = usualBrush.faded(look.isPale ? 0.4 : 1);
  const std::string& picture = look.picture.empty() ? usual : look.picture;
  const auto place = look.place ? look.place : w.dotPlace;
  const auto file = brush.sizeOfFile(picture);
  if (!file) return;  // it is still being read
  if (!file->width) return look.needsFile ? void() : drawDisc(brush, w, place);
  auto [toTheLeft, down] = place.value_or(DotPlace{10, 10});
  if (isCutOffAtCorner(w)) {  // moves the picture until all of it can be seen
    toTheLeft = std::max(toTheLeft, file->width / 2);
    down = std::max(down, file->height / 2);
  }
  brush.drawFileInItsSize(picture, {w.width - toTheLeft, down});
}

void drawKind(Brush& brush, Widget& w) {
  switch (w.kind) {
    case Kind::View: return drawView(brush, w);
    case Kind::Label: return w.getIntParam("empty") ? drawEmptyList(brush, w, w.getTextBlock()) : drawText(brush, w, placeOf(w));
    case Kind::Picture: return drawPicture(brush, w);
    case Kind::Button: return drawButton(brush, w);
    case Kind::Check: return drawCheck(brush, w);
    case Kind::Progress: return drawProgress(brush, w);
    case Kind::Edit: return drawEdit(brush, w);
    case Kind::Effect:
      if (!w.paint) drawEffect(brush, w);  // otherwise drawTree() calls its paint
      return;
    default: return drawPanel(brush, w);
  }
}
void drawTree(const Brush& above, Widget& w) {
  if (!w.visible || w.opacity <= 0) return;
  const bool isLight = w.playing && w.playing->add;
  Brush brush = isLight ? above.inside(w).asLight(1) : above.inside(w);
  if (w.clips && !brush.sees(placeOf(w))) return;
  for (auto& m : w.getMarks())
    if (m->order < 0) drawTree(brush, *m);
  drawKind(brush, w);
  if (w.paint) w.paint(brush);
  Brush inner = brush;
  if (w.clips) inner.clipTo(placeOf(w).grown(float(w.getIntParam("around"))));
  if (w.scrolling) inner.move(w.scrolling->across ? -w.scrolling->offset : 0, w.scrolling->across ? 0 : -w.scrolling->offset);
  for (auto& c : w.children) drawTree(inner, *c);
  if (w.scrolling) drawHandles(brush, w);
  for (auto& m : w.getMarks())
    if (m->order >= 0) drawTree(brush, *m);
  if (w.flashing && w.enabled) drawFlash(brush, w);
  if (w.redDot) drawRedDot(brush.unshaded(), w);
}
}  // namespace

void drawWidgets(Canvas& canvas, Widget& root) {
  canvas.begin(Skin::ink);
  drawTree(Brush(canvas, {0, 0, root.width, root.height}), root);
  canvas.end();
}
