/*
 * Draws a tree of widgets, parents before their children. walk() descends with a Pen that
 * accumulates position, scale, opacity, greyness and clip; face() draws the widget itself by its
 * kind, and the scroll bar and effects follow on top of the children. Plates, signs, icons and
 * letters are requested from the canvas by a text key, along with a function that draws them. The
 * key must name whatever that function's result depends on; opacity is applied only when the
 * result is put on the canvas.
 */
#include "platform/painter.h"

#include <SDL.h>
#include <SDL_image.h>

#include "base/run.h"
#include "platform/files.h"

using Skin::Plate;

void Painter::draw(Widget& root) {
  canvas.begin(rgb(0x0c0a09));
  walk(root, {.clip = {0, 0, root.width, root.height}});
  canvas.end();
}

void Painter::walk(Widget& w, const Pen& up) {
  if (!w.visible || w.opacity <= 0) return;
  Pen pen = up;
  const float s = w.scale;
  // Scaling keeps the widget's centre in place. At x 20, 100 wide, with scale 0.8 under a parent's
  // scale of 2, it starts (20 + 10) * 2 = 60 from the parent's origin and is 160 wide.
  pen.x += (w.x + w.width * (1 - s) / 2) * up.scale;
  pen.y += (w.y + w.height * (1 - s) / 2) * up.scale;
  pen.scale *= s;
  pen.alpha *= w.opacity;
  // Greyness is inherited: a disabled parent greys everything below it.
  pen.grey = up.grey || w.grey || !w.enabled;
  const Rect at{pen.x, pen.y, w.width * pen.scale, w.height * pen.scale};
  // Only a widget that clips can be skipped with its children; those of another may lie outside
  // its rectangle and still be visible.
  if (w.width > 0 && w.height > 0 && ((at & up.clip).width <= 0 || (at & up.clip).height <= 0) && w.clips) return;
  face(w, pen, at);
  if (w.clips) {
    pen.clip = at & up.clip;
    canvas.clip(pen.clip);
  }
  // Only the children move with the scroll offset. The bar and the effects use `pen`, which stays
  // where the widget is.
  Pen inner = pen;
  if (w.scrolling) (w.scrolling->across ? inner.x : inner.y) -= w.scrolling->offset * pen.scale;
  for (auto& c : w.children) walk(*c, inner);
  // The parent's clip comes back before the effects, because a glow or red dot reaches beyond the
  // widget's edge.
  if (w.clips) canvas.clip(up.clip);
  if (w.scrolling) scrollBar(w, pen, at);
  effects(w, pen, at);
}

void Painter::face(Widget& w, const Pen& pen, Rect at) {
  using K = Widget::Kind;
  switch (w.kind) {
    case K::View: return view(w, pen, at);
    case K::Button: return button(w, pen, at);
    case K::Progress: return progress(w, pen, at);
    case K::Label: return block(w.getTextBlock(), at.x, at.y, pen);
    case K::Check: {
      const float side = std::min(at.height, 30 * pen.scale);
      const Rect box{at.x, at.y + (at.height - side) / 2, side, side};
      plate(Plate::Inset, box, pen);
      if (w.checked) sign(Skin::Sign::Tick, Skin::gold, box, pen);
      return block(w.getTextBlock(), at.x + side + 6 * pen.scale, at.y + (at.height - w.getTextBlock().height * pen.scale) / 2, pen);
    }
    case K::Edit: {
      plate(Plate::Inset, at, pen);
      const auto& b = w.getTextBlock();
      return block(b, at.x + 8 * pen.scale, at.y + (at.height - b.height * pen.scale) / 2, pen);
    }
    default:
      // From back to front: background, frame, picture, text.
      if (w.background->a) canvas.fill(at, w.background->with(pen.alpha));
      if (w.framed) plate(Plate::Panel, at, pen);
      if (!w.picture->empty()) picture(w.picture, at, pen, {Colour{}.with(pen.alpha), w.rotation, w.flipped});
      if (!w.text->empty()) centred(*w.text, *w.style, at, pen);
  }
}
void Painter::view(Widget& w, const Pen& pen, Rect at) {
  if (!w.framed) return;
  plate(Plate::Window, at, pen);
  if (w.text->empty()) return;
  // The title takes 60% of the window's width, but at most 360 units: at scale 1, a window 500
  // wide gets a title of 300, 100 from its left edge. It sticks out 12 units above the window.
  const float width = std::min(at.width * 0.6f, 360 * pen.scale);
  const Rect title{at.x + (at.width - width) / 2, at.y - 12 * pen.scale, width, 44 * pen.scale};
  plate(Plate::TabOn, title, pen);
  centred(*w.text, {Skin::gold, 24, Align::Center}, title, pen);
}
void Painter::button(Widget& w, const Pen& pen, Rect at) {
  const std::string& name = w.picture;
  const Canvas::Look look{pen.grey ? Skin::dim.with(pen.alpha) : Colour{}.with(pen.alpha), w.rotation, w.flipped};
  const bool tab = w.getIntParam("tab");
  // The button's own picture comes first. Without one, Skin::guess() chooses from the picture's
  // name, or from the widget's name if no picture is set. An icon needs the picture's name,
  // because icon() looks up its emblem by it.
  if (name.empty() || !file(name, at, look)) {
    const auto guess = Skin::guess(name.empty() ? w.name : name, at.width, at.height);
    if (guess.sign)
      plate(Plate::Panel, at, pen),
          sign(*guess.sign, guess.colour, {at.x + at.width * 0.2f, at.y + at.height * 0.2f, at.width * 0.6f, at.height * 0.6f}, pen);
    else if (guess.icon && !name.empty())
      icon(name, at, pen);
    else
      plate(pen.grey ? Plate::ButtonOff : tab ? (w.checked ? Plate::TabOn : Plate::Tab) : Plate::Button, at, pen);
  }
  // The text of a tab is bright only while the tab is checked.
  const bool bright = !pen.grey && (!tab || w.checked);
  if (!w.text->empty()) centred(*w.text, {bright ? rgb(0xfff0cf) : Skin::dim.mix(Skin::paper, 0.4), w.style->size, Align::Center}, at, pen);
}
void Painter::progress(Widget& w, const Pen& pen, Rect at) {
  plate(Plate::Bar, at, pen);
  // A maximum of 0 or less gives an empty bar instead of a division by zero.
  const float share = w.maximum > 0 ? std::clamp(w.value / w.maximum, 0.f, 1.f) : 0;
  if (share > 0) {
    // The filling is always drawn at full size and cut off by the clip, so its shape and its key
    // stay the same while the value changes.
    canvas.clip(Rect{at.x, at.y, at.width * share, at.height} & pen.clip);
    plate(Plate::Fill, {at.x + 2, at.y + 2, at.width - 4, at.height - 4}, pen);
    canvas.clip(pen.clip);
  }
  if (!w.text->empty()) centred(*w.text, {Colour{}, w.style->size, Align::Center}, at, pen);
}
void Painter::scrollBar(const Widget& w, const Pen& pen, Rect at) {
  const auto& s = *w.scrolling;
  const float length = s.across ? w.width : w.height;
  // Content that exceeds the widget by one unit or less gets no bar.
  if (s.content <= length + 1 || length <= 0) return;
  // The bar takes the same share of the widget as the widget does of its content. With a length of
  // 200, content of 800 and an offset of 300, it is 50 long and starts at 75; at the last offset,
  // 600, it ends exactly at 200.
  const float size = length * length / s.content, from = s.offset / s.content * length;
  const Rect bar = s.across ? Rect{from, w.height - 4, size, 4} : Rect{w.width - 4, from, 4, size};
  canvas.fill({at.x + bar.x * pen.scale, at.y + bar.y * pen.scale, bar.width * pen.scale, bar.height * pen.scale},
              Skin::gold.with(0.45 * pen.alpha));
}

static Colour effectColour(int id) {
  static constexpr Colour some[] = {rgb(0xffd060), rgb(0x60d0ff), rgb(0xff8050), rgb(0xc080ff), rgb(0x80ff90)};
  // The remainder keeps the index within the table for every id, even a negative one, and gives an
  // id the same colour each time. Id 7 takes the third.
  return some[size_t(id) % std::size(some)];
}
void Painter::effects(Widget& w, const Pen& pen, Rect at) {
  const auto glow = [&](Colour colour, double strength, float grow) {
    const Rect r{at.x - grow, at.y - grow, at.width + 2 * grow, at.height + 2 * grow};
    const int width = int(r.width), height = int(r.height);
    canvas.draw(canvas.get(text("glow %s %s", width, height), [=] { return Skin::drawGlow(width, height); }), r,
                {colour.with(strength * pen.alpha)});
  };
  // A looping effect keeps its strength and size. Another one grows as it fades: at age 0.4 it has
  // strength 0.5 and reaches 9.6 pixels beyond the widget, and from 0.8 on it is invisible.
  if (at.width >= 4 && at.height >= 4) {
    if (w.flashing) glow(Skin::gold, 0.9, 4);
    for (auto& e : w.getEffects())
      glow(effectColour(e.id), e.loops ? 0.7 : std::max(0.0, 1 - e.age / 0.8), e.loops ? 2 : float(24 * e.age));
  }
  if (!w.redDot) return;
  const float side = 18 * pen.scale;
  // Two discs around one centre: the larger, light one is drawn first and remains visible as a rim
  // around the red one.
  sign(Skin::Sign::Disc, rgb(0xf0d8a0), {at.x + at.width - side * 0.75f, at.y - side * 0.25f, side, side}, pen);
  sign(Skin::Sign::Disc, rgb(0xe02818), {at.x + at.width - side * 0.65f, at.y - side * 0.15f, side * 0.8f, side * 0.8f}, pen);
}

void Painter::plate(Plate p, Rect at, const Pen& pen) {
  // Rounded to whole pixels, which also limits how many different keys arise while a size changes
  // smoothly. A side below half a pixel draws nothing.
  const int width = int(at.width + 0.5f), height = int(at.height + 0.5f);
  if (width <= 0 || height <= 0) return;
  canvas.draw(canvas.get(text("plate %s %s %s", int(p), width, height), [=] { return Skin::draw(p, width, height); }), at,
              {Colour{}.with(pen.alpha)});
}
void Painter::sign(Skin::Sign s, Colour colour, Rect at, const Pen& pen) {
  const int width = int(at.width + 0.5f), height = int(at.height + 0.5f);
  if (width <= 0 || height <= 0) return;
  // The colour isn't part of the key, since it only tints the finished sign: one drawing serves
  // all colours.
  canvas.draw(canvas.get(text("sign %s %s %s", int(s), width, height), [=] { return Skin::draw(s, width, height); }), at,
              {(pen.grey ? Skin::dim : colour).with(pen.alpha)});
}
bool Painter::file(const std::string& name, Rect at, const Canvas::Look& look) {
  const auto& picture = canvas.get("file " + name, [&]() -> SDL_Surface* {
    const auto path = the<Files>().find(name);
    return path ? IMG_Load(path->c_str()) : nullptr;
  });
  // There is no texture if the file wasn't found or couldn't be loaded. The caller then draws
  // something else.
  if (!picture.texture) return false;
  canvas.draw(picture, at, look);
  return true;
}
void Painter::picture(const std::string& name, Rect at, const Pen& pen, const Canvas::Look& look) {
  if (file(name, at, look)) return;
  const auto guess = Skin::guess(name, at.width, at.height);
  if (guess.sign) return sign(*guess.sign, guess.colour, at, pen);
  if (guess.icon) return icon(name, at, pen);
  plate(guess.plate, at, pen);
}
void Painter::icon(const std::string& name, Rect at, const Pen& pen) {
  const auto* known = maybe<Emblems>();
  // Without Emblems, without its `find`, or for an unknown name, the default emblem is used.
  const Emblem e = (known && known->find ? known->find(name) : std::nullopt).value_or(Emblem{});
  const int width = int(at.width + 0.5f), height = int(at.height + 0.5f);
  if (width <= 0 || height <= 0) return;
  const Colour q = pen.grey ? Skin::dim : e.quality;
  // Unlike a sign, an icon has its colour drawn in, so the key must contain it.
  const auto key = text("icon %s %s %s", (q.r << 16) + (q.g << 8) + q.b, width, height);
  canvas.draw(canvas.get(key, [=] { return Skin::drawIcon(q, width, height); }), at, {Colour{}.with(pen.alpha)});
  // The letters' size is measured before scaling, since letters() applies the scale itself. A
  // height of 20 would give 7, which is raised to 10.
  const int size = std::clamp(int(at.height / pen.scale * 0.36f), 10, 40);
  if (!e.letters.empty()) centred(e.letters, {q.mix(Colour{}, 0.35), size, Align::Center}, at, pen);
}

void Painter::letters(const std::string& s, int size, Rect at, Colour colour, const Pen& pen) {
  if (s.find_first_not_of(' ') == s.npos) return;
  // Letters are drawn at their unscaled size and stretched afterwards, so a widget that changes
  // its scale needs no new drawing. Size and text make up the key; the colour is a tint.
  const auto& drawn = canvas.get(text("text %s %s", size, s), [&] { return the<Fonts>().draw(s, size, 0); });
  const float width = float(drawn.width) * pen.scale, height = float(drawn.height) * pen.scale, y = at.y + (at.height - height) / 2;
  canvas.draw(drawn, {at.x + pen.scale, y + pen.scale, width, height}, {rgb(0).with(0.7 * pen.alpha)});  // a shadow keeps it readable
  canvas.draw(drawn, {at.x, y, width, height}, {(pen.grey ? colour.mix(Skin::dim, 0.7) : colour).with(pen.alpha)});
}
void Painter::block(const TextBlock& b, float x, float y, const Pen& pen) {
  for (auto& run : b.runs) {
    const Rect at{x + run.x * pen.scale, y + run.y * pen.scale, run.width * pen.scale, run.height * pen.scale};
    // Runs entirely above or below the clip are skipped, which spares long scrolled texts the work
    // of drawing them.
    if (at.y > pen.clip.y + pen.clip.height || at.y + at.height < pen.clip.y) continue;
    if (!run.picture.empty()) {
      picture(run.picture, at, pen, {run.colour.with(pen.alpha)});
      continue;
    }
    letters(run.letters, run.size, at, run.colour, pen);
    if (run.underline)
      canvas.fill({at.x, at.y + at.height - 3 * pen.scale, at.width, std::max(1.f, pen.scale)}, run.colour.with(pen.alpha));
  }
}
/// In the middle of a place, smaller where it would not fit.
void Painter::centred(std::string_view markup, TextStyle style, Rect at, const Pen& pen) {
  constexpr int smallest = 11;
  style.align = Align::Center;
  // The text is laid out again one size smaller until it fits with 4 pixels to spare, or size 11
  // is reached. What is still too wide then sticks out equally on both sides.
  TextBlock b = layoutText(the<Fonts>(), markup, style);
  while (b.width * pen.scale > at.width - 4 && style.size > smallest) b = layoutText(the<Fonts>(), markup, (--style.size, style));
  block(b, at.x + (at.width - b.width * pen.scale) / 2, at.y + (at.height - b.height * pen.scale) / 2, pen);
}
