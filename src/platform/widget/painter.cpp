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

/// Draws a widget's text: a label's from the top, that of all others in the middle of their place.
void words(Brush& brush, Widget& w, Rect at) {
  if (w.text->empty()) return;
  const auto& b = w.getTextBlock();
  const bool top = w.kind == Kind::Label && !w.style->middle;
  brush.block(b, at.x + w.getTextMargin(), top ? at.y : at.y + (at.height - b.height) / 2);
}

size_t moodOf(const Widget& window) { return size_t(window.getIntParam("mood", i64(Skin::moodOf(*window.text)))); }
void window(Brush& brush, Widget& w) {
  constexpr float small = 730;  // pixels: in a smaller window, texts stand right on the landscape, which is darkened for them
  brush.landscape(moodOf(w), placeOf(w));
  if (w.width < small) brush.fill(placeOf(w), {12, 17, 23, 125});
  brush.plate(Plate::Window, placeOf(w));
}
void view(Brush& brush, Widget& w) {
  if (!w.framed) return;
  if (w.getIntParam("glory")) {
    const float side = w.width + w.height;
    brush.rays(Skin::gold.with(0.55), {(w.width - side) / 2, (w.height - side) / 2, side, side});
  }
  window(brush, w);
  if (const i64 quality = w.getIntParam("quality")) {  // the quality of the item that the window is about
    const float height = std::min<float>(w.height, 170);
    brush.lamp(Color::COLOR_ITEM[quality], {2, 2, w.width - 4, height});
  }
  if (w.text->empty()) return;
  const float width = std::min(w.width * 0.7f, w.getTextBlock().width + 130), height = 46;
  const Rect banner{(w.width - width) / 2, -height * 0.42f, width, height};
  brush.plate(Plate::Title, banner);
  const auto& b = w.getTextBlock();
  brush.block(b, (w.width - b.width) / 2, banner.y + (height - b.height) / 2);
}
void picture(Brush& brush, const Widget& w) {
  if (w.getIntParam("scene")) return brush.scene(w.picture, placeOf(w));
  const bool shows = w.kind == Kind::Picture;
  const PictureLook look{{}, w.rotation, w.flipped};
  if (shows || !brush.file(w.picture, placeOf(w), look))  // the picture of a button or panel is its background, and fills it
    brush.picture(w.picture, placeOf(w), look, shows ? *w.text : "", shows ? &w : nullptr);
}
/// Says that there is nothing to show, below the picture of a scroll where there is room for one.
void emptyList(Brush& brush, const Widget& w, const TextBlock& says) {
  if (w.text->empty()) return;
  constexpr float least = 130, most = 200, apart = 12;
  const float side = std::min({float(w.width), w.height - says.height - apart, most}), part = side * 0.3f, left = (w.width - side) / 2;
  const float words = w.style->align == Align::Center ? 0 : (w.width - says.width) / 2;
  if (side < least) return brush.block(says, words, (w.height - says.height) / 2);
  const float top = (w.height - side - apart - says.height) / 2;
  brush.stage({left, top, side, side});
  brush.sign(Sign::Scroll, Skin::gold.with(0.45), {(w.width - part) / 2, top + (side - part) / 2, part, part});
  brush.block(says, words, top + side + apart);
}
/// Whether it is known that a list is empty. Rows from the server come a moment after a window has opened: until then, an empty list shows
/// no text. In a saved picture it shows its text at once.
struct Emptiness {
  explicit Emptiness(Widget& list) {
    constexpr double answer = 0.25;
    list.runAction(Action::sequence({Action::delay(answer), Action::call([this] {
                                       isKnown = true;
                                       somethingChanged();
                                     })}));
  }
  bool isKnown = !the<Pictures>().readAhead;
};
/// Draws the window's landscape once more at the widget's place, so that it hides what lies behind.
void cover(Brush brush, const Widget& w) {
  brush.clipTo(placeOf(w));
  const Widget* window = &w;
  for (; window->parent && !(window->kind == Kind::View && window->framed); window = window->parent) brush.move(-window->x, -window->y);
  brush.landscape(moodOf(*window), placeOf(*window));
  brush.plate(Plate::Window, placeOf(*window));
}
/// The text of a framed panel is its heading; that of a list is shown while it has no rows.
void panel(Brush& brush, Widget& w) {
  if (w.background->a) brush.fill(placeOf(w), w.background);
  if (w.getIntParam("window")) window(brush, w);
  if (w.getIntParam("cover")) cover(brush, w);
  if (w.getIntParam("stage")) brush.stage(placeOf(w));
  if (w.framed) brush.plate(Plate::Panel, placeOf(w));
  if (!w.picture->empty()) picture(brush, w);
  if (w.text->empty() || (w.kind == Kind::List && !w.children.empty())) return;
  if (!w.framed && w.kind != Kind::List) return words(brush, w, placeOf(w));
  const auto& b = w.getTextBlock();
  if (w.kind == Kind::List) {
    if (w.own<Emptiness>().isKnown) emptyList(brush, w, b);
    return;
  }
  const float height = 38, left = (w.width - b.width) / 2, rule = std::min(90.f, left - 24), y = height / 2 - 5;
  brush.block(b, left, (height - b.height) / 2);
  if (rule < 12) return;
  brush.sign(Sign::Rule, Skin::gold.with(0.7), {left - 12 - rule, y, rule, 10});
  brush.sign(Sign::Rule, Skin::gold.with(0.7), {left + b.width + 12, y, rule, 10}, {.flipped = true});
}
/// A large square button looks like a medal with a sign, below which stands its text. False for all other buttons.
bool medal(Brush& brush, const Widget& w) {
  constexpr float least = 60;
  const auto sign = Skin::emblemOf(*w.text);
  if (w.width < least || std::abs(w.width - w.height) > 8 || !sign) return false;
  const Rect at = placeOf(w);
  const float side = std::min(w.width, w.height), part = side * 0.42f;
  const bool fights = *sign == Sign::Sword;
  brush.plate(Plate::Round, at, fights ? rgb(0xb0452a) : Colour{0, 0, 0, 0});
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
void button(Brush& brush, Widget& w) {
  const Rect at = placeOf(w);
  if (w.picture->empty() && medal(brush, w)) return;
  if (w.picture->empty() || !brush.file(w.picture, at, {{}, w.rotation, w.flipped})) {
    const std::string& name = w.picture->empty() ? w.name : *w.picture;
    const auto guess = Skin::guess(name);
    if (guess.kind == Skin::Guess::Kind::Sign && w.text->empty()) {
      brush.plate(Plate::Round, at);
      brush.sign(guess.sign, guess.colour, at.grown(-std::min(w.width, w.height) * 0.22f), {.rotation = w.rotation, .flipped = w.flipped});
    } else if (guess.kind == Skin::Guess::Kind::Icon && !w.picture->empty()) {
      brush.picture(w.picture, at);
    } else {
      brush.plate(plateOf(w), at);
    }
  }
  words(brush, w, at);
}
void check(Brush& brush, Widget& w) {
  const float side = std::min<float>(w.height, 30);
  const Rect box{0, (w.height - side) / 2, side, side};
  brush.plate(Plate::Inset, box);
  if (w.checked) brush.sign(Sign::Tick, Skin::gold, box.grown(-1));
  words(brush, w, {side + 8, 0, w.width - side - 8, w.height});
}
Colour fillOf(std::string_view picture) {
  struct Fill {
    std::string_view word;
    Colour colour;
  };
  static constexpr Fill fills[] = {
      {"hp", rgb(0xd8402c)}, {"sp", rgb(0x3c82e0)}, {"mp", rgb(0x3c82e0)}, {"blue", rgb(0x3c82e0)}, {"green", rgb(0x4fae3a)}};
  for (auto& f : fills)
    if (picture.find(f.word) != picture.npos) return f.colour;
  return {0, 0, 0, 0};
}
void progress(Brush& brush, Widget& w) {
  brush.plate(Plate::Bar, placeOf(w));
  const float share = w.maximum > 0 ? std::clamp(w.value / w.maximum, 0.f, 1.f) : 0;
  if (share > 0) {
    Brush part = brush;
    const bool falls = w.height > w.width;
    part.clipTo(falls ? Rect{0, 0, w.width, w.height * share} : Rect{0, 0, w.width * share, w.height});
    part.plate(Plate::Fill, placeOf(w).grown(-std::min({2.f, w.height / 6, w.width / 6})),
               fillOf(w.picture->empty() ? w.name : *w.picture));
  }
  words(brush, w, placeOf(w));
}
void edit(Brush& brush, Widget& w) {
  constexpr float margin = Editor::margin;
  const auto& e = *w.editing;
  brush.plate(Plate::Inset, placeOf(w));
  Brush inner = brush;
  const Rect room{margin, 0, w.width - 2 * margin, w.height};
  inner.clipTo(room);
  TextStyle style = *w.style;
  style.middle = true;
  if (w.text->empty() && !e.focused) return inner.write(e.hint, {.colour = Skin::dim, .size = style.size, .middle = true}, room);
  const auto wide = [&](std::string_view letters) { return the<Fonts>().width(letters, style.size); };
  const auto shown = [&](std::string_view part) { return e.secret ? std::string(countLetters(part), '*') : std::string(part); };
  const std::string before = shown(w.text->substr(0, e.caret)), composed = e.focused ? the<Screen>().editor.getComposed() : "";
  const std::string all = before + composed + shown(w.text->substr(std::min(e.caret, w.text->size())));
  const float from = wide(before), caret = from + wide(composed), shift = Editor::pastEdge(w, caret);
  if (e.chosen) inner.fill({margin - shift, w.height * 0.2f, wide(all), w.height * 0.6f}, Skin::gold.with(0.35));
  inner.write(escapeMarkup(all), style, {margin - shift, 0, 0, w.height});
  inner.fill({margin + from - shift, w.height * 0.78f, caret - from, 1}, Skin::gold);
  if (e.focused) inner.fill({margin + caret - shift, w.height * 0.22f, 2, w.height * 0.56f}, Skin::gold);
}
/// Draws stars in a circle around the widget's middle.
void sparks(Brush& brush, const Widget& w, Colour colour, float size, float far) {
  constexpr int count = 8;
  for (int i = 0; i < count; ++i) {
    constexpr float full = 6.2831853f;
    const float angle = full * float(i) / count + 0.4f;
    const float x = w.width / 2 + far * std::cos(angle), y = w.height / 2 + far * std::sin(angle);
    brush.sign(Sign::Star, colour, {x - size / 2, y - size / 2, size, size}, {.glowing = true});
  }
}
void effect(Brush& brush, const Widget& w) {
  static constexpr Colour colours[] = {rgb(0xffd060), rgb(0x6fd8b0), rgb(0xff8850), rgb(0xffe8b0), rgb(0xe8a878)};
  const auto& e = *w.playing;
  if (const auto* known = maybe<Emblems>(); known && known->effect && known->effect(brush, w)) return;
  if (const auto picture = the<Pictures>().frameOf(text("effect/%s", e.id), e.age, e.loops ? Pictures::OnAndOn : Pictures::Once);
      !picture.empty()) {
    return brush.fileInItsSize(picture, {w.width / 2, w.height / 2}, {.flipped = w.flipped});
  }
  const Colour colour = colours[size_t(e.id < 0 ? -e.id : e.id) % std::size(colours)];
  const Rect at = placeOf(w);
  constexpr float large = 120;  // pixels: a smaller effect surrounds something, a larger one stands for a thing of its own
  if (e.loops && std::min(w.width, w.height) >= large) {
    const float wheel = std::min(w.width, w.height) * 0.7f, star = wheel * 0.5f;
    brush.sign(Sign::Wheel, colour.with(0.5), {(w.width - wheel) / 2, (w.height - wheel) / 2, wheel, wheel}, {.glowing = true});
    return brush.sign(Sign::Star, colour, {(w.width - star) / 2, (w.height - star) / 2, star, star}, {.glowing = true});
  }
  if (e.loops) return brush.glow(colour, 0.5, at.grown(3));
  const float age = float(e.age / Widget::Playing::burst), least = std::min(w.width, w.height);
  sparks(brush, w, colour.with(1 - age), std::min(least * 0.14f, 22.f), least * (0.25f + 0.55f * std::sqrt(age)));
  if (std::max(w.width, w.height) >= large)  // without a ring, so that the texts there can still be read
    return brush.pool(colour.with((1 - age) * 0.7), at.grown(least * (age - 0.2f) / 2));
  const auto stepwise = [](float size) { return 12 * std::round(size / 12); };  // in steps, as each size needs a picture of its own
  const float far = stepwise(std::max(w.width, w.height) * 0.3f * age), side = stepwise(least * (0.5f + age));
  if (w.autoWidth) brush.glow(colour, 1 - age, at.grown(far));  // only if there is a widget to surround
  brush.sign(Sign::Ring, colour.with((1 - age) * 0.8), {(w.width - side) / 2, (w.height - side) / 2, side, side}, {.glowing = true});
}
void scrollHandles(Brush& brush, const Widget& w) {
  const Handles shown(w);
  const float turned = w.scrolling->across ? 0 : 90;
  if (!shown.bar.isEmpty()) brush.fill(shown.bar, Skin::gold.with(0.4));
  if (!shown.back.isEmpty()) brush.sign(Sign::Arrow, Skin::gold, shown.back, {.rotation = turned + 180});
  if (!shown.on.isEmpty()) brush.sign(Sign::Arrow, Skin::gold, shown.on, {.rotation = turned});
}
/// The frame of a widget that flashes. It grows while it appears, stays a little and fades.
void flash(Brush& brush, const Widget& w) {
  const float age = float(w.getFlashAge()), grown = std::min(1.f, age / 0.5f), seen = std::min(age / 0.4f, (0.9f - age) / 0.4f);
  brush.frame(Skin::gold.with(std::clamp(seen, 0.f, 1.f)), placeOf(w).grown(1 + 5 * grown));
}
void redDot(Brush brush, const Widget& w) {
  const Widget* row = w.parent;
  const bool listed = row && (row->clips || (row->parent && row->parent->clips && w.x + w.width >= row->width));
  const float side = listed && w.height < 48 ? 16 : 20;  // on a low tab, a large one would cover the last letter
  const float beyond = listed ? -1 : side * 0.28f;       // how far it reaches beyond the corner; a list would cut that off
  const Rect at{w.width - side + beyond + w.dotX, w.dotY - beyond, side, side};
  brush.sign(Sign::Disc, rgb(0xf5d9a0), at);
  brush.sign(Sign::Disc, rgb(0xe02818), at.grown(-2.5f));
}

void face(Brush& brush, Widget& w) {
  switch (w.kind) {
    case Kind::View: return view(brush, w);
    case Kind::Label: return w.getIntParam("empty") ? emptyList(brush, w, w.getTextBlock()) : words(brush, w, placeOf(w));
    case Kind::Picture: return picture(brush, w);
    case Kind::Button: return button(brush, w);
    case Kind::Check: return check(brush, w);
    case Kind::Progress: return progress(brush, w);
    case Kind::Edit: return edit(brush, w);
    case Kind::Effect: return w.paint ? void() : effect(brush, w);
    default: return panel(brush, w);
  }
}
void walk(const Brush& above, Widget& w) {
  if (!w.visible || w.opacity <= 0) return;
  Brush brush = above.inside(w);
  if (w.clips && !brush.sees(placeOf(w))) return;
  for (auto& m : w.getMarks())
    if (m->order < 0) walk(brush, *m);
  face(brush, w);
  if (w.paint) w.paint(brush);
  Brush inner = brush;
  if (w.clips) inner.clipTo(placeOf(w));
  if (w.scrolling) inner.move(w.scrolling->across ? -w.scrolling->offset : 0, w.scrolling->across ? 0 : -w.scrolling->offset);
  for (auto& c : w.children) walk(inner, *c);
  if (w.scrolling) scrollHandles(brush, w);
  for (auto& m : w.getMarks())
    if (m->order >= 0) walk(brush, *m);
  if (w.flashing && w.enabled) flash(brush, w);
  if (w.redDot) redDot(brush.unshaded(), w);
}
}  // namespace

void drawWidgets(Canvas& canvas, Widget& root) {
  canvas.begin(Skin::ink);
  walk(Brush(canvas, {0, 0, root.width, root.height}), root);
  canvas.end();
}
