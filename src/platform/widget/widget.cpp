#include "platform/widget/widget.h"

#include <cmath>

#include "platform/art/skin.h"
#include "platform/draw/font.h"
#include "platform/draw/pictures.h"
#include "platform/widget/handles.h"
#include "platform/widget/screen.h"

struct Widget::TextCache {
  std::string text;
  TextStyle style;
  float width, height;
  std::string lettering;  // empty unless a picture replaces the text
  TextBlock block;
};

Widget::Widget() = default;
Widget::Widget(Kind kind, std::string name) {
  this->kind = kind;
  this->name = std::move(name);
}
Widget::~Widget() {
  if (auto* screen = maybe<Screen>()) screen->forget(*this);
}

Widget* Widget::find(std::string_view wanted) {
  fill();
  for (auto& c : children)
    if (c->name == wanted) {
      c->fill();
      return c.get();
    }
  if (auto* m = findMark(wanted)) return m;
  for (auto& c : children)
    if (auto* w = c->find(wanted)) return w;
  return nullptr;
}
Widget& Widget::child(std::string_view wanted) {
  if (auto* w = find(wanted)) return *w;
  throw Error(::text("%s has no widget \"%s\"%s", layout, wanted, name.empty() ? "" : " below " + name));
}
Widget& Widget::add(std::unique_ptr<Widget> child) {
  somethingChanged();
  child->parent = this;
  const auto staysBehind = [&](auto& other) { return other->order <= child->order; };
  const auto at = std::find_if(children.rbegin(), children.rend(), staysBehind).base();  // right after the last of these
  return **children.insert(at, std::move(child));
}
std::unique_ptr<Widget> Widget::removeFromParent() {
  if (!parent) return nullptr;
  for (auto* siblings : {&parent->children, &parent->marks}) {
    const auto at = std::ranges::find(*siblings, this, [](auto& c) { return c.get(); });
    if (at == siblings->end()) continue;
    auto self = std::move(*at);
    siblings->erase(at);
    parent = nullptr;
    somethingChanged();
    return self;
  }
  return nullptr;
}
void Widget::removeSelf() {
  if (auto self = removeFromParent()) the<Screen>().bury(std::move(self));
}
void Widget::destroyChildren() {
  if (!children.empty()) somethingChanged();
  for (auto& c : std::exchange(children, {})) {
    c->parent = nullptr;
    the<Screen>().bury(std::move(c));
  }
}
void Widget::fillLater(std::function<void()> make) {
  if (make) the<Screen>().fillLater(*this);
  makeChildren = std::move(make);
}
/// Makes the children now, if fillLater() has put that off.
void Widget::fill() {
  if (!makeChildren) return;
  const auto make = std::exchange(makeChildren, {});
  make();
}
std::unique_ptr<Widget> Widget::clone() const {
  auto w = std::make_unique<Widget>();
  static_cast<WidgetLook&>(*w) = *this;
  if (scrolling) w->scrolling = Scrolling{.across = scrolling->across, .paged = scrolling->paged, .arrows = scrolling->arrows};
  if (editing) w->editing->focused = w->editing->chosen = false;
  for (auto& c : children) w->add(c->clone());
  return w;
}
void Widget::setOrder(int wanted) {
  if (order == wanted) return;
  order = wanted;
  Widget* const above = parent;
  const bool isMark = above && above->findMark(name) == this;  // marks aren't sorted
  if (above && !isMark) above->add(removeFromParent());
}

Widget* Widget::findMark(std::string_view wanted) {
  for (auto& m : marks)
    if (m->name == wanted) return m.get();
  return nullptr;
}
Widget& Widget::mark(std::string_view wanted, Kind kind) {
  auto* const known = findMark(wanted);
  return known ? *known : addMark(wanted, kind);
}
Widget& Widget::addMark(std::string_view wanted, Kind kind) {
  auto& m = *marks.emplace_back(std::make_unique<Widget>(kind, std::string(wanted)));
  m.parent = this;
  m.layout = layout;
  somethingChanged();
  return m;
}
void Widget::removeMark(std::string_view wanted) {
  if (auto* m = findMark(wanted)) m->removeSelf();
}

i64 Widget::getIntParam(std::string_view key, i64 otherwise) const {
  const auto at = params.find(key);
  return at == params.end() ? otherwise : at->second;
}
Rect Widget::getWorldRect() const {
  Rect r{0, 0, width, height};
  for (const Widget* w = this; w; w = w->parent) {
    // a scaled widget grows or shrinks around its middle
    const float s = w->scale;
    const float cx = w->width / 2;
    const float cy = w->height / 2;
    r = {w->x + cx + (r.x - cx) * s, w->y + cy + (r.y - cy) * s, r.width * s, r.height * s};
    if (!w->parent || !w->parent->scrolling) continue;
    const Scrolling& list = *w->parent->scrolling;
    (list.across ? r.x : r.y) -= list.offset;
  }
  return r;
}
bool Widget::isShown() const {
  for (const Widget* w = this; w; w = w->parent)
    if (!w->visible) return false;
  return true;
}
bool Widget::isUsable() const {
  for (const Widget* w = this; w; w = w->parent)
    if (!w->enabled || w->resting > 0) return false;
  return true;
}
bool Widget::isWithin(const Widget& outer) const {
  const Widget* w = this;
  while (w && w != &outer) w = w->parent;
  return w;
}
/// Whether the widget belongs to the chosen entry of a menu, which a widget `select` marks.
bool Widget::isChosen() const {
  if (!parent) return false;
  const auto& beside = parent->children;
  const auto mark = std::ranges::find(beside, "select", [](auto& w) -> std::string_view { return w->name; });
  return mark != beside.end() && (*mark)->visible;
}
/// The style in which the text is drawn. All windows share one style, and so do all framed panels and all lists.
TextStyle Widget::getShownStyle() const {
  TextStyle s = *style;
  if (chosenColour && isChosen()) s.colour = *chosenColour;
  if (kind == Kind::View) return {.colour = Skin::gold, .size = 29, .face = Face::Art};
  if (kind == Kind::Panel && framed) return {.colour = Skin::gold, .size = 20};
  if (kind == Kind::List || kind == Kind::Row || kind == Kind::Column) return {.colour = Skin::dim, .size = 20};
  if (kind == Kind::Label || kind == Kind::Edit || kind == Kind::Check) return s;
  s.align = Align::Center;
  if (params.contains("tab") && !checked) s.colour = s.colour.mix(Skin::dim, 0.6);
  return s;
}
/// Puts room between two Chinese characters, whether the layout has a blank there or not. Any other text stays as it is.
static std::string spaced(const std::string& words) {
  std::string pair = words;
  std::erase(pair, ' ');
  constexpr size_t character = 3;  // bytes
  const bool isPair = pair.size() == 2 * character && (pair[0] & 0xf0) == 0xe0 && (pair[character] & 0xf0) == 0xe0;
  return isPair ? pair.insert(character, "  ") : words;
}
bool Widget::isLettered() const { return !lettering->empty() && the<Pictures>().fileSizeOf(lettering); }
/// A block that consists of the picture which replaces the text. It has its own size, or a smaller one if it doesn't fit. A width or height
/// of 0 sets no limit, as for texts; but titles and headings have only a certain height for their pictures.
TextBlock Widget::layOutLettering(float mostWidth, float mostHeight) const {
  if (kind == Kind::View) mostHeight = titleHeight;
  if (kind == Kind::Panel && framed) mostHeight = headingHeight;
  if (kind == Kind::Check) mostHeight = height;
  const auto own = pictureSize(lettering);
  const float by = std::min({1.f, mostWidth > 0 ? mostWidth / own.width : 1, mostHeight > 0 ? mostHeight / own.height : 1});
  TextRun run{.width = own.width * by, .height = own.height * by, .picture = lettering, .look = {.colour = Color::WHITE}};
  const float spare = std::max(0.f, mostWidth - run.width);
  const Align align = getShownStyle().align;
  if (align == Align::Center) run.x = spare / 2;
  if (align == Align::Right) run.x = spare;
  return {.runs = {run}, .width = run.width, .height = run.height, .lines = 1};
}
const TextBlock& Widget::getTextBlock() {
  const bool mustFit = kind == Kind::Label || kind == Kind::Button || kind == Kind::Progress || kind == Kind::Picture;
  const float mostWidth = mustFit && !autoWidth && !scrolls ? width - 2 * getTextMargin() : 0;  // 0: any
  const float mostHeight = mustFit && !autoHeight ? float(height) : 0;
  const TextStyle s = getShownStyle();
  const bool lettered = isLettered();
  const std::string_view picture = lettered ? *lettering : std::string_view();
  const auto isSame = [&](const TextCache& c) {
    return c.text == *text && c.width == mostWidth && c.height == mostHeight && c.style == s && c.lettering == picture;
  };
  if (laidOut && isSame(*laidOut)) return laidOut->block;
  const bool isSpaced = kind == Kind::Button || kind == Kind::View;
  const std::string shown = isSpaced ? spaced(*text) : *text;
  laidOut = std::make_unique<TextCache>(
      TextCache{text, s, mostWidth, mostHeight, std::string(picture),
                lettered ? layOutLettering(mostWidth, mostHeight) : fitText(the<Fonts>(), shown, s, mostWidth, mostHeight)});
  return laidOut->block;
}

/// At a place of a text that moves to and fro: it rests at the beginning, moves to its end, rests there, and comes back.
static float textShiftAt(double age, float tooWide) {
  constexpr double rest = 1.5, speed = 30;  // seconds; pixels a second
  const double cycle = 2 * (rest + tooWide / speed);
  const double now = std::fmod(age, cycle);
  return std::clamp(float(std::round(std::min(now - rest, cycle - now) * speed)), 0.f, tooWide);
}
float Widget::getTextShift() {
  const float tooWide = scrolls ? getTextBlock().width - width : 0;
  return tooWide > 0 ? textShiftAt(the<Screen>().getAge(), tooWide) : 0;
}

bool Widget::redrawMovingText(double delta) {
  const float tooWide = scrolls ? getTextBlock().width - width : 0;
  if (tooWide <= 0 || !isShown()) return false;
  const double now = the<Screen>().getAge();
  if (textShiftAt(now, tooWide) != textShiftAt(now - delta, tooWide)) somethingChanged();
  return true;
}

void Widget::runAction(Action action) {
  actions.emplace_back(std::move(action));
  the<Screen>().animate(*this);
}
void Widget::stopAllActions() {
  actions.clear();
  stopped = true;
}
/// How long a button has rested. It becomes grey only after a while: most answers come sooner, and it would flicker at each press.
struct Rest {
  explicit Rest(Widget&) {}
  bool isLong() const { return elapsed > 0.28; }
  double elapsed = 0;  // seconds
};
/// Rounds an age down to a 30th of a second: smaller steps would look the same, but each step draws the screen anew.
static double flashAgeAt(double age) { return std::floor(std::fmod(age, Widget::flashCycle) * 30) / 30; }
double Widget::getFlashAge() const { return flashAgeAt(the<Screen>().getAge()); }
bool Widget::animate(double delta) {
  // An action may call something that starts others, or stops these.
  auto running = std::exchange(actions, {});
  stopped = false;
  const auto hasEnded = [&](RunningAction& a) { return a.step(*this, delta).has_value(); };  // step() then returns the time left over
  std::erase_if(running, [&](RunningAction& a) { return stopped || hasEnded(a); });
  if (!stopped) actions.insert(actions.begin(), std::make_move_iterator(running.begin()), std::make_move_iterator(running.end()));

  if (resting > delta) {
    resting -= delta;
    // During a rest, no press counts. If it is long, the button is also disabled, which makes it grey.
    if (wakesEnabled) own<Rest>().elapsed += delta;
    enabled = wakesEnabled && !own<Rest>().isLong();
  } else {
    wake();  // has no effect on a widget that doesn't rest
  }

  const bool rolls = scrolling && rollOn(delta);
  const bool plays = playing && playOn(delta);
  const bool flashChanges = flashing && getFlashAge() != flashAgeAt(the<Screen>().getAge() - delta);
  if (flashChanges && isShown()) somethingChanged();
  const bool textMoves = redrawMovingText(delta);
  return !actions.empty() || rolls || plays || textMoves || flashing || resting > 0;
}
void Widget::rest(double seconds) {
  if (resting <= 0) {
    wakesEnabled = enabled;  // animate() changes `enabled` while the button rests
    own<Rest>().elapsed = 0;
  }
  resting = seconds;
  the<Screen>().animate(*this);
}
void Widget::wake() {
  if (resting <= 0) return;
  resting = 0;
  enabled = wakesEnabled;
}

// ---- effects ----

void Widget::flash(bool on) {
  flashing = on;
  if (on) the<Screen>().animate(*this);
}
Widget& Widget::play(Playing effect) {
  const std::string number = std::to_string(effect.id);
  auto& m = effect.loops ? mark("loop" + number, Kind::Effect) : addMark("effect" + number, Kind::Effect);
  constexpr float usual = 180;  // pixels, for a widget without a size, which is only a place
  m.autoWidth = m.autoHeight = width >= 4 && height >= 4;
  if (!m.autoWidth) {
    m.setSize(usual, usual);
    m.setPosition((width - usual) / 2, (height - usual) / 2);
  }
  m.playing = std::move(effect);
  somethingChanged();
  the<Screen>().animate(m);
  return m;
}
bool Widget::playOn(double delta) {
  const std::string pictures = ::text("effect/%s", playing->id);
  const bool neverChanges = playing->loops && !the<Pictures>().isMoving(pictures);
  if (neverChanges) return false;
  playing->age += delta;
  somethingChanged();
  if (playing->loops || playing->age < the<Pictures>().durationOf(pictures, Playing::burst)) return true;
  const auto ended = std::move(playing->ended);
  removeSelf();
  if (ended) ended();
  return false;
}
void Widget::effect(int id) {
  if (id) play({.id = id});
}
void Widget::loop(int id) {
  const auto findLoop = [this] { return std::ranges::find_if(marks, [](auto& m) { return m->playing && m->playing->loops; }); };
  for (auto last = findLoop(); last != marks.end(); last = findLoop()) (*last)->removeSelf();
  // The effect's age is that of the screen, so that an effect that is set again goes on where it was.
  if (id) play({.id = id, .loops = true, .age = the<Screen>().getAge()});
}
std::vector<i64> Widget::getEffects() const {
  std::vector<i64> ids;
  for (auto& m : marks)
    if (m->playing) ids.push_back(m->playing->id);
  return ids;
}

// ---- scrolling ----

void Widget::scrollTo(float offset) {
  offset = std::clamp(offset, 0.f, std::max(0.f, scrolling->content - getRoom()));
  if (scrolling->offset == offset) return;
  scrolling->offset = offset;
  somethingChanged();
  if (const auto fn = scrolling->scrolled) callWidget(*this, "Scrolled", fn);
}
i64 Widget::getPageIndex() const { return getRoom() > 0 ? i64(scrolling->offset / getRoom() + 0.5f) : 0; }
void Widget::showPage(i64 page) { scrollTo(float(page) * getRoom()); }
/// The page on which a page grid comes to rest: the nearest one, or after a flick the next one. `at` is where it is now, counted in pages.
static float pageToRestOn(float at, float speed) {
  constexpr float flick = 200;  // pixels a second
  if (speed > flick) return std::ceil(at);
  if (speed < -flick) return std::floor(at);
  return std::round(at);
}
/// Scrolls a page grid towards the page on which it comes to rest. Returns false once it is there.
static bool glideToPage(Widget& grid, double delta) {
  auto& s = *grid.scrolling;
  const float page = pageToRestOn(s.offset / grid.getRoom(), s.speed) * grid.getRoom();
  const float way = page - s.offset;
  if (std::abs(way) < 1) {
    s.speed = 0;
    grid.scrollTo(page);
    return false;
  }
  constexpr float pull = 14;  // this many times the way that is left in a second, so that it slows down
  grid.scrollTo(s.offset + way * std::min(1.f, float(delta) * pull));
  return true;
}
/// A list that is let go while it moves rolls on, slows down, and stops. At its end it stops at once.
bool Widget::rollOn(double delta) {
  auto& s = *scrolling;
  if (s.locked) s.speed = 0;
  if (s.paged) return glideToPage(*this, delta);
  constexpr float slowest = 12;  // pixels a second
  const float lastOffset = s.offset;
  scrollTo(s.offset + s.speed * float(delta));
  const bool rolls = s.offset != lastOffset && std::abs(s.speed) > slowest;
  s.speed = rolls ? s.speed * std::max(0.f, 1 - rollFriction * float(delta)) : 0;
  return rolls;
}

std::string_view kindName(Widget::Kind kind) {
  static constexpr std::string_view names[] = {"view",     "panel", "row",  "column", "picture", "label",  "button", "check",
                                               "progress", "edit",  "list", "scroll", "holder",  "effect", "model"};
  return names[size_t(kind)];
}
