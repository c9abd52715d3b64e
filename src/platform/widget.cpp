/*
 * Holds the tree together and lets each widget place, measure, animate and scroll itself. A parent
 * owns its children; those taken out by removeSelf or destroyChildren pass to the screen, which
 * destroys them at the end of a frame. Changes to the tree, the scroll offset or effects call
 * somethingChanged, and the screen then calls arrange. Starting an action or effect registers the
 * widget with the screen, which calls animate until it answers false.
 */
#include "platform/widget.h"

#include "platform/screen.h"

struct Widget::TextCache {
  std::string text;
  TextStyle style;
  float width;
  TextBlock block;
};

Widget::Widget() = default;
Widget::~Widget() {
  // The screen keeps plain pointers to widgets, which would dangle without this.
  if (auto* screen = maybe<Screen>()) screen->forget(*this);
}

// Direct children come before deeper ones, and the widget itself is not considered.
Widget* Widget::find(std::string_view wanted) {
  for (auto& c : children)
    if (c->name == wanted) return c.get();
  for (auto& c : children)
    if (auto* w = c->find(wanted)) return w;
  return nullptr;
}
Widget& Widget::child(std::string_view wanted) {
  if (auto* w = find(wanted)) return *w;
  throw Error(::text("%s: no widget %s below %s", layout, wanted, name));
}
Widget& Widget::add(std::unique_ptr<Widget> child) {
  somethingChanged();
  child->parent = this;
  return *children.emplace_back(std::move(child));
}
std::unique_ptr<Widget> Widget::removeFromParent() {
  if (!parent) return nullptr;
  const auto at = std::ranges::find(parent->children, this, [](auto& c) { return c.get(); });
  // Taken out before erase, which would otherwise destroy this widget in the middle of its own
  // method. A caller that drops the result destroys it.
  auto self = std::move(*at);
  parent->children.erase(at);
  parent = nullptr;
  somethingChanged();
  return self;
}
void Widget::removeSelf() {
  if (auto self = removeFromParent()) the<Screen>().bury(std::move(self));
}
void Widget::destroyChildren() {
  if (!children.empty()) somethingChanged();
  for (auto& c : children) the<Screen>().bury(std::move(c));
  children.clear();
}
// Copies the whole subtree without callbacks, running actions or effects; a copied list keeps its
// direction but not its offset.
std::unique_ptr<Widget> Widget::clone() const {
  auto w = std::make_unique<Widget>();
  w->kind = kind, w->name = name, w->layout = layout;
  w->text = text, w->picture = picture;
  w->x = x, w->y = y, w->width = width, w->height = height, w->scale = scale, w->opacity = opacity, w->rotation = rotation;
  w->visible = visible, w->enabled = enabled, w->grey = grey, w->flipped = flipped, w->checked = checked;
  w->value = value, w->maximum = maximum, w->style = style;
  w->swallows = swallows, w->clips = clips, w->framed = framed, w->bitmapFont = bitmapFont, w->sizedByText = sizedByText;
  w->gap = gap, w->columns = columns, w->params = params;
  if (scrolling) w->scrolling = std::make_unique<Scrolling>(Scrolling{.across = scrolling->across});
  for (auto& c : children) w->add(c->clone());
  return w;
}
i64 Widget::getIntParam(std::string_view key, i64 otherwise) const {
  const auto at = params.find(key);
  return at == params.end() ? otherwise : at->second;
}

Rect Widget::getWorldRect() const {
  Rect r{0, 0, width, height};
  for (const Widget* w = this; w; w = w->parent) {
    const float s = w->scale, cx = w->width / 2, cy = w->height / 2;  // grows and shrinks around its middle
    // At x 20, width 100 and scale 1.1 the left edge goes to 20 + 50 - 55 = 15 and the width to
    // 110. Rotation plays no part.
    r = {w->x + cx + (r.x - cx) * s, w->y + cy + (r.y - cy) * s, r.width * s, r.height * s};
    if (w->parent && w->parent->scrolling) (w->parent->scrolling->across ? r.x : r.y) -= w->parent->scrolling->offset;
  }
  return r;
}
bool Widget::isShown() const {
  for (const Widget* w = this; w; w = w->parent)
    if (!w->visible) return false;
  return true;
}
const TextBlock& Widget::getTextBlock() {
  // Only a label not sized by its text passes its width; the rest pass 0.
  const float wrap = sizedByText || kind != Kind::Label ? 0 : float(width);
  const TextStyle& s = *style;
  const auto same = [&] { return laidOut->text == *text && laidOut->width == wrap && laidOut->style == s; };
  if (!laidOut || !same()) laidOut = std::make_unique<TextCache>(TextCache{text, s, wrap, layoutText(the<Fonts>(), *text, s, wrap)});
  return laidOut->block;
}

void Widget::runAction(Action action) {
  actions.emplace_back(std::move(action));
  the<Screen>().animate(*this);
}
void Widget::stopAllActions() {
  actions.clear();
  // Tells an animate under way to drop the actions it has moved out of the list.
  stopped = true;
}
void Widget::effect(int id) {
  if (!id) return;
  effects.push_back({id});
  the<Screen>().animate(*this);
}
void Widget::loop(int id) {
  effects.clear();
  somethingChanged();
  if (!id) return;
  effects.push_back({id, 0, true});
  the<Screen>().animate(*this);
}
bool Widget::animate(double delta) {
  constexpr double burst = 0.8;
  auto now = std::exchange(actions, {});  // a call at their end may start others, or stop these
  stopped = false;
  // After a stop the remaining actions go without another step; those started after the stop are
  // in actions and survive.
  std::erase_if(now, [&](RunningAction& a) { return stopped || a.step(*this, delta).has_value(); });
  if (!stopped) actions.insert(actions.begin(), std::make_move_iterator(now.begin()), std::make_move_iterator(now.end()));
  for (auto& e : effects) e.age += delta;
  // Also true in the step that removes the last burst, so that the picture without it gets drawn.
  const bool burning = std::erase_if(effects, [](Effect& e) { return !e.loops && e.age > burst; }) ||
                       std::ranges::any_of(effects, [](Effect& e) { return !e.loops; });
  if (burning) somethingChanged();
  return !actions.empty() || burning;
}
void Widget::scrollTo(float offset) {
  // Content of 900 in a height of 300 allows offsets from 0 to 600; shorter content allows just 0.
  // The widget must have scrolling.
  const float room = std::max(0.f, scrolling->content - (scrolling->across ? width : height));
  offset = std::clamp(offset, 0.f, room);
  if (scrolling->offset == offset) return;
  scrolling->offset = offset;
  somethingChanged();
  if (scrolling->scrolled) scrolling->scrolled();
}

void arrange(Widget& w) {
  if (!w.visible) return;
  if (w.sizedByText) {
    const auto& block = w.getTextBlock();
    w.setSize(block.width, block.height);
  }
  // Children first, since a row or column is measured from their sizes.
  for (auto& c : w.children) arrange(*c);
  if (w.kind != Widget::Kind::Row && w.kind != Widget::Kind::Column) return;
  const bool across = w.kind == Widget::Kind::Row;
  float at = 0, thick = 0;
  for (auto& c : w.children) {
    if (!c->visible) continue;
    (across ? c->x : c->y) = at;
    at += (across ? c->width : c->height) + float(w.gap);
    thick = std::max<float>(thick, across ? c->height : c->width);
  }
  for (auto& c : w.children)
    if (across) c->y = (thick - c->height) / 2;
  // The gap after the last child is taken off: widths 40 and 60 with gap 10 give places 0 and 50,
  // then 120 - 10 = 110. With no visible child the length is 0.
  const float length = std::max(0.f, at - float(w.gap));
  w.setSize(across ? length : thick, across ? thick : length);
}

std::string_view kindName(Widget::Kind kind) {
  static constexpr std::string_view names[] = {"view",  "panel",    "row",  "column", "picture", "label", "button",
                                               "check", "progress", "edit", "list",   "scroll",  "holder"};
  return names[size_t(kind)];
}
