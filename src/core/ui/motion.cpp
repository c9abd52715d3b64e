#include "core/ui/motion.h"

#include "base/chance.h"
#include "core/ui/format.h"
#include "platform/draw/pictures.h"

namespace {
/// The place of a widget when nothing moves it.
struct Home {
  explicit Home(Widget& node) : node(node), x(node.x), y(node.y) {}
  void back() { node.setPosition(x, y); }
  Widget& node;
  float x, y;
  Timer shaking;
};
/// Ends all motion of a widget, and puts it back in its place.
Home& bringHome(Widget& node) {
  auto& home = node.own<Home>();
  const bool isMoving = node.isActing() || home.shaking;
  if (isMoving) {
    home.back();
  } else {  // the widget may have got another place since its last motion
    home.x = node.x;
    home.y = node.y;
  }
  node.stopAllActions();
  home.shaking.stop();
  return home;
}
/// Notes which motion a widget is to have. Returns false if it already moves like that, as on a page that is shown anew: then the motion
/// just goes on.
bool noteIfNew(Widget& node, const std::array<double, 4>& motion) {
  struct Last {
    explicit Last(Widget&) {}
    std::array<double, 4> motion{};
  };
  const bool isSame = std::exchange(node.own<Last>().motion, motion) == motion;
  return !isSame || !node.isActing();
}
i64 numberIn(const Widget& label) {
  const std::string& t = *label.text;
  const size_t first = t.find_first_of("0123456789");
  return first == t.npos ? 0 : std::atoll(t.c_str() + first);
}
}  // namespace

void runArrowAction(W node, const Swing& s) {
  if (!noteIfNew(*node, {s.x, s.y, s.time, s.pause})) return;
  bringHome(*node);
  const auto there = Action::moveBy(s.time, s.x, -s.y);
  const auto back = Action::moveBy(s.time, -s.x, s.y);
  const auto rest = Action::delay(s.pause);
  // to one side, through its own place to the other side, and home
  node->runAction(Action::repeatForever(Action::sequence({there, rest, back, back, rest, there})));
}

void addArrow(W node, const ArrowLook& look) {
  Widget& arrow = node->mark("arrow");
  const auto size = pictureSize(look.picture);
  arrow.setPictureName(look.picture);
  arrow.setText(look.text);
  arrow.setSize(size.width, size.height);
  arrow.flipped = look.left;
  arrow.rotation = look.rotation;
  arrow.stopAllActions();
  // On the left, the arrow stands beside the widget. On the right, it begins within the widget, half its own width past the middle.
  const float x = look.left ? -size.width : (node->width + size.width) / 2;
  const float halfwayDown = (node->height - size.height) / 2;
  arrow.setPosition(x + look.x, halfwayDown + look.y);
  const Swing sideways;
  const Swing upAndDown{.x = 0, .y = 10};
  runArrowAction({&arrow}, look.upAndDown ? upAndDown : sideways);
}
void removeArrow(W node) { node->removeMark("arrow"); }

void pulseShow(W node) {
  constexpr double appears = 0.4, grows = 0.5, fades = 0.4;
  if (!noteIfNew(*node, {appears, grows, fades})) return;
  node->stopAllActions();
  const auto growth = Action::sequence({Action::scaleTo(0, 1), Action::scaleTo(grows, 1.1), Action::delay(fades)});
  const auto light =
      Action::sequence({Action::fadeTo(0, 0), Action::fadeIn(appears), Action::delay(grows - appears), Action::fadeOut(fades)});
  node->runAction(Action::repeatForever(Action::together({growth, light})));
}
void runFlash(W node, double time) {
  if (!noteIfNew(*node, {time})) return;
  node->stopAllActions();
  node->runAction(Action::repeatForever(Action::sequence({Action::fadeOut(time / 2), Action::fadeIn(time / 2)})));
}
static void runSteps(W node, std::vector<Action> steps, std::function<void()> done) {
  if (done) steps.push_back(Action::call(std::move(done)));
  node->runAction(Action::sequence(std::move(steps)));
}
void runRotation(W node, double seconds, double degrees, std::function<void()> done) {
  runSteps(node, {Action::rotateBy(seconds, degrees)}, std::move(done));
}
namespace {
/// A motion whose speed changes consists of short steady ones.
constexpr int pieces = 40;
/// The share of the way that piece n covers, from 1, if each goes a little further than the one before.
constexpr double shareOf(int n) { return double(2 * n - 1) / (pieces * pieces); }
}  // namespace
Action turnToStop(double seconds, double degrees) {
  std::vector<Action> steps;
  for (int n = pieces; n > 0; --n) steps.push_back(Action::rotateBy(seconds / pieces, degrees * shareOf(n)));
  return Action::sequence(std::move(steps));
}
Action moveOff(double seconds, double x, double y) {
  std::vector<Action> steps;
  for (int n = 1; n <= pieces; ++n) steps.push_back(Action::moveBy(seconds / pieces, x * shareOf(n), y * shareOf(n)));
  return Action::sequence(std::move(steps));
}
void spinToStop(W node, double seconds, double degrees, std::function<void()> done) {
  runSteps(node, {turnToStop(seconds, degrees)}, std::move(done));
}

void addSelect(W node, const std::string& picture) {
  if (!node->parent) return;
  for (auto& sibling : node->parent->children) sibling->removeMark("select");
  Widget& frame = node->mark("select");
  frame.setPictureName(picture);
  frame.setSize(node->width, node->height);
  constexpr int inFront = 990;
  frame.order = inFront;
}
void removeSelect(W node) { node->removeMark("select"); }

void shakeStart(W node, const Shake& shake) {
  constexpr double step = 0.01;
  Home& home = bringHome(*node);
  home.shaking = Timer(step, [&home, shake, left = shake.seconds, last = gameTime()]() mutable {
    const double now = gameTime();
    left -= now - std::exchange(last, now);
    if (left > 0)
      return home.node.setPosition(home.x + float(between(-shake.most, shake.most)), home.y + float(between(-shake.most, shake.most)));
    const auto done = shake.done;  // a copy: shakeStop() destroys this function with all that it holds
    shakeStop({&home.node});
    if (done) done();
  });
}
void shakeStop(W node) { bringHome(*node); }

/// Changes the number in a label. Before the result appears, the number flickers for a moment a little above the old one, by about a tenth
/// of the way.
void runText(W label, i64 result) {
  constexpr int steps = 10;
  constexpr double pause = 0.03;
  const i64 oldNumber = numberIn(*label);
  const i64 rise = std::max<i64>(1, (result - oldNumber) / steps);
  const i64 most = std::max<i64>(0, result);
  std::vector<Action> flicker;
  for (int i = 1; i <= steps; ++i) {
    const i64 shown = i == steps ? result : std::clamp(oldNumber + i64(double(rise) * between(0.5, 1.5)), i64(0), most);
    flicker.push_back(Action::delay(pause));
    flicker.push_back(Action::call([label, shown] { label->setText(std::to_string(shown)); }));
  }
  label->stopAllActions();
  label->runAction(Action::sequence(std::move(flicker)));
}
void popGain(W label, i64 value, std::function<void()> done) {
  label->setText("+" + getFormatNum2(value));
  label->setVisible(true);
  label->scale = 1;
  label->stopAllActions();
  label->runAction(Action::sequence({Action::scaleTo(0.5, 1.2), Action::scaleTo(0.5, 0.87), Action::delay(1), Action::call([label, done] {
                                       label->setVisible(false);
                                       if (done) done();
                                     })}));
}

namespace {
class Filling {
 public:
  explicit Filling(Widget& bar) : bar(bar) {}
  void start(const FillUp& wanted) {
    fill = wanted;
    now = fill.start;
    show();
    timer = Timer(0.01, [this] { grow(); });
  }

 private:
  void grow() {
    const bool runsFull = fill.times > 0;
    const double end = runsFull ? fill.maximum : std::min(fill.value, fill.maximum);
    now = std::min(end, now + fill.maximum * fill.speed);
    if (now < end) return show();
    if (runsFull) {
      --fill.times;
      now = 0;
      return show();
    }
    show();
    timer.stop();
    if (const auto done = fill.done) done();  // the callback may fill the bar again
  }
  void show() {
    bar.setProgress(now, fill.maximum);
    if (fill.label.widget) fill.label->setText(text("%s/%s", i64(now), i64(fill.maximum)));
  }
  Widget& bar;
  FillUp fill;
  double now = 0;
  Timer timer;
};
}  // namespace
void playProEffect(W bar, const FillUp& fill) { bar->own<Filling>().start(fill); }
void stopProEffect(W bar) { bar->disown<Filling>(); }
void appear(W node, double seconds, float rise) {
  bringHome(*node);
  node->setVisible(true);
  node->opacity = 0;
  node->setPosition(node->x, node->y + rise);
  node->runAction(Action::together({Action::fadeIn(seconds), Action::moveBy(seconds, 0, -rise)}));
}
void flyInto(Widget& node, const Rect& to, std::function<void()> done, const Flight& flight) {
  const Rect around = node.parent ? node.parent->getWorldRect() : Rect{};
  const float scale = node.parent && node.parent->width > 0 ? around.width / node.parent->width : 1;
  const float x = (to.x + to.width / 2 - around.x) / scale - node.width / 2;
  const float y = (to.y + to.height / 2 - around.y) / scale - node.height / 2;
  const auto fly = Action::together({Action::scaleTo(flight.takes, flight.arrivesAt), Action::moveTo(flight.takes, x, y)});
  node.runAction(Action::sequence({Action::delay(flight.wait), fly, Action::call(std::move(done))}));
}
