#include "core/ui/reddot.h"

#include "base/log.h"
#include "core/ask/gates.h"
#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/run/process.h"
#include "platform/os/clock.h"
#include "platform/widget/screen.h"

static const Service<RedDotManager> service{Life::Game, 20};

namespace {
/// The tree of badges. A row without a check is lit only by the rows below it.
struct RedDotConfig {
  static constexpr std::string_view mayLack[] = {"parent_id", "checkfunc", "sys_id",   "mergetCnt", "limitLevel",
                                                 "is_left",   "image",     "not_show", "effect",    "redAndEffect"};
  i64 id, parent_id;
  std::string_view checkfunc;  // a row of CheckFunction. Its check lights this badge, even if the column `dots` of that row doesn't name it
  std::span<const i64> sys_id;  // the check runs only while this system is open
  i64 mergetCnt, limitLevel;    // only after mergetCnt merges of the server, and from the player's level limitLevel on

  // How the badge looks, if RedDotLook has no row for it. These columns mean the same as there:
  std::optional<i64> x, y;
  std::string_view image;
  i64 is_left, not_show, redAndEffect;
  // and these mean something else:
  i64 effect;                     // 1: an effect loops on the widget
  std::optional<i64> effectid;    // which effect; without a number, the usual one
  std::optional<i64> offX, offY;  // the effect's lower left corner, seen from that of the widget; without numbers, it is in the middle
};

/// Which method answers a check, and with which number it is called.
struct CheckFunction {
  std::string_view check, asks;
  std::optional<i64> with;
  std::span<const i64> gate, dots;
};
using Gate = RedDotManager::Gate;
/// The badges whose own rows name the check, though the row of the check doesn't name them.
List badgesNaming(const CheckFunction& check) {
  List badges;
  for (auto& row : table<RedDotConfig>().all())
    if (row.checkfunc == check.check && !std::ranges::count(check.dots, row.id)) badges.push_back(row.id);
  return badges;
}
Gate gateOf(std::span<const i64> path) { return {{path.begin(), path.end()}}; }
bool isOpen(const Gate& gate) { return gate.gate.empty() || !ask(gate); }

/// The look of a dot that isn't the usual one. x and y are measured from the lower left corner.
struct RedDotLook {
  i64 id;
  std::optional<i64> x, y;
  i64 is_left;             // 1: in the upper left corner
  std::string_view image;  // its picture; "" is the usual one
  i64 not_show;            // 1: nothing is drawn, unless there is a picture for such dots
  i64 effect;              // an effect that loops on the widget instead of the dot; 0: none
  i64 redAndEffect;        // 1: both show
  i64 offX, offY;          // moves the effect from the middle of the widget; offY counts upwards
};
std::optional<DotPlace> placeOf(const Widget& node, const RedDotLook& look) {
  constexpr float fromCorner = 10, fromLeftCorner = 15;
  if (look.is_left) return DotPlace{.toTheLeft = node.width - fromLeftCorner, .down = fromCorner};
  if (!look.x && !look.y) return {};
  return DotPlace{.toTheLeft = look.x ? node.width - float(*look.x) : fromCorner,
                  .down = look.y ? node.height - float(*look.y) : fromCorner};
}
DotLook lookOf(const Widget& node, const RedDotLook& look) {
  const bool isHidden = look.not_show;
  return {.picture = isHidden ? "n_main_trop_tm.png" : std::string(look.image), .needsFile = isHidden, .place = placeOf(node, look)};
}
constexpr i64 usualEffect = 99905;
/// What the badge's own row says about its look.
RedDotLook lookInOwnRow(const Widget& node, const RedDotConfig& row) {
  constexpr i64 halfEffect = 45;
  const auto fromMiddle = [](std::optional<i64> begin, float side) { return begin ? *begin + halfEffect - i64(side / 2) : 0; };
  return {.id = row.id,
          .x = row.x,
          .y = row.y,
          .is_left = row.is_left,
          .image = row.image,
          .not_show = row.not_show,
          .effect = row.effect ? row.effectid.value_or(usualEffect) : 0,
          .redAndEffect = row.redAndEffect,
          .offX = fromMiddle(row.offX, node.width),
          .offY = fromMiddle(row.offY, node.height)};
}
RedDotLook findLook(const Widget& node, i64 id) {
  if (const auto look = table<RedDotLook>().find(id)) return *look;
  const auto row = table<RedDotConfig>().find(id);
  return row ? lookInOwnRow(node, *row) : RedDotLook{};
}
void showDot(Widget& node, i64 id, bool lit) {
  RedDotLook look{};
  protect("red dots", [&] { look = findLook(node, id); });
  const bool hidesDot = look.effect && !look.redAndEffect;
  node.redDot = lit && !hidesDot;
  node.dotLook = lookOf(node, look);
  if (!look.effect) return;
  if (!lit) return node.removeMark(text("loop%s", look.effect));
  // The effect's age is that of the screen, so that all badges pulse in step.
  const bool isLight = look.effect != usualEffect;
  Widget& effect = node.play({.id = look.effect, .loops = true, .age = the<Screen>().getAge(), .add = isLight});
  effect.setPosition(float(look.offX), -float(look.offY));
}

constexpr double tickLength = 1 / 30.0;
constexpr double budget = 0.001;       // seconds that the checks of one tick may take
constexpr i64 restAfterFailure = 300;  // ticks

bool isOnScreen(const Widget* node) {  // a closed view's widgets live on for a moment
  while (node && node->parent) node = node->parent;
  return node == &the<Screen>().getRoot();
}
}  // namespace

bool RedDotManager::Way::isOpen() const {
  return std::ranges::all_of(gates, ::isOpen) && std::ranges::all_of(refusals, [](auto why) { return why().empty(); });
}
struct RedDotManager::Dot {
  i64 id = 0, mergetCnt = 0, limitLevel = 0;
  std::string name = text("red dot %s", id);
  Gate sys_id{};
  Dot* parent = nullptr;
  bool suspended = false;
  int count = 0;  // how many checks light the dot: its own, and those of all rows below
  Widget* node = nullptr;
  std::map<i64, Child> children{};
  std::vector<Way> ways{};

  bool canBeReached() const {  // whether the player can open a window that shows the dot
    const auto* shown = this;
    while (shown && shown->ways.empty()) shown = shown->parent;
    const bool isOutsideWindows = !shown;  // no view or tab has this dot or one above it, so no gate is known
    return isOutsideWindows || std::ranges::any_of(shown->ways, &Way::isOpen);
  }
  bool isOpen() const {
    if (limitLevel && ask(Ask::getPlayerLevel{}) < limitLevel) return false;
    if (mergetCnt && the<GameData>().getServerMergetCnt() < mergetCnt) return false;
    return ::isOpen(sys_id);
  }
  void show() const {
    if (node) showDot(*node, id, count > 0);
  }
};
struct RedDotManager::Check {
  Dot* dot;
  Gate gate;
  std::function<bool()> isLit;
  bool lit = false;
  i64 restsUntil = 0;  // the check isn't run again before this tick
};
/// Belongs to a widget that shows a dot. When the widget goes, the manager forgets it.
struct RedDotManager::Binding {
  explicit Binding(Widget&) {}
  i64 red_id = 0;
  std::vector<std::pair<i64, i64>> children;
  std::function<void()> whenGone;
  ~Binding() {
    if (whenGone) whenGone();
  }
};
RedDotManager::Binding& RedDotManager::bindingOf(Widget& node) {
  auto& binding = node.own<Binding>();
  if (!binding.whenGone) binding.whenGone = guard([this, &node, &binding] { forget(node, binding); });
  return binding;
}
void RedDotManager::forget(Widget& node, const Binding& binding) {
  if (auto* dot = find(binding.red_id); dot && dot->node == &node) dot->node = nullptr;
  for (auto [parent, child] : binding.children) {
    auto& entries = find(parent)->children;
    if (const auto at = entries.find(child); at != entries.end() && at->second.node == &node) entries.erase(at);
  }
}

/// Whether the badge is its own parent, or that of one of its parents.
template <class Dot> static bool isAboveItself(const Dot& dot) {
  const Dot* above = dot.parent;
  while (above && above != &dot) above = above->parent;
  return above != nullptr;
}
RedDotManager::RedDotManager() {
  listen<&RedDotManager::onGameStart>();
  protect("red dots", [this] {
    const auto rows = table<RedDotConfig>().all();
    for (auto& row : rows)
      dots[row.id] = {.id = row.id, .mergetCnt = row.mergetCnt, .limitLevel = row.limitLevel, .sys_id = gateOf(row.sys_id)};
    for (auto& row : rows) {
      Dot& dot = dots[row.id];
      dot.parent = find(row.parent_id);
      if (!isAboveItself(dot)) continue;
      dot.parent = nullptr;
      report("red dots", TableError(text("%s is its own parent, or that of one of its parents: check parent_id in RedDotConfig", row.id)));
    }
  });
}
RedDotManager::~RedDotManager() = default;

void RedDotManager::addWay(i64 red_id, Way way) {
  if (auto* dot = find(red_id)) dot->ways.push_back(std::move(way));
}

RedDotManager::Dot* RedDotManager::find(i64 red_id) {
  const auto at = dots.find(red_id);
  return at == dots.end() ? nullptr : &at->second;
}
RedDotManager::Dot& RedDotManager::get(i64 red_id) {
  if (auto* dot = find(red_id)) return *dot;
  throw Error(text("RedDotConfig has no row %s", red_id));
}
void RedDotManager::addCheck(i64 red_id, std::function<bool()> isLit) {
  protect("red dots", [&] {
    Gate gate;
    for (auto& row : table<CheckFunction>().all()) {
      if (!std::ranges::count(row.dots, red_id)) continue;
      if (gate.gate.empty()) gate = gateOf(row.gate);
      for (i64 other : badgesNaming(row)) checks.push_back({&get(other), gateOf(row.gate), isLit});
    }
    checks.push_back({&get(red_id), gate, std::move(isLit)});
  });
}
void RedDotManager::answer(std::string_view method, std::function<bool(i64)> isLit) {
  protect("red dots", [&] {
    if (!answers.emplace(method, isLit).second) throw Error(text("two controllers answer the check %s", method));
    bool asked = false;
    for (auto& row : table<CheckFunction>().all()) {
      if (row.asks != method) continue;
      asked = true;
      List lit = badgesNaming(row);
      lit.insert(lit.end(), row.dots.begin(), row.dots.end());
      for (i64 red_id : lit)
        protect("red dots", [&] {  // a badge that is missing mustn't take away the others of this check
          checks.push_back({&get(red_id), gateOf(row.gate), [isLit, with = row.with.value_or(0)] { return isLit(with); }});
        });
    }
    if (!asked) throw Error(text("no row of CheckFunction names %s in its column asks", method));
  });
}
bool RedDotManager::isRedByCheck(std::string_view check) const {
  const auto row = table<CheckFunction>().find(check);
  if (!row) throw Error(text("CheckFunction has no row %s", check));
  const auto known = answers.find(row->asks);
  return known != answers.end() && isOpen(gateOf(row->gate)) && known->second(row->with.value_or(0));
}
bool RedDotManager::hasCheck(i64 red_id) const {
  return std::ranges::any_of(checks, [&](const Check& c) { return c.dot->id == red_id; });
}
std::vector<List> RedDotManager::getLitBadges() const {
  std::vector<List> all;
  for (auto& check : checks) {
    if (!check.lit) continue;
    auto& way = all.emplace_back();
    for (auto* dot = check.dot; dot; dot = dot->parent) way.push_back(dot->id);
  }
  return all;
}
void RedDotManager::collectLit(List& lit, const std::function<bool(i64)>& isMeant) const {
  lit.clear();
  for (auto& check : checks) {
    const Dot* dot = check.lit ? check.dot : nullptr;
    while (dot && !isMeant(dot->id)) dot = dot->parent;
    if (dot) lit.push_back(check.dot->id);
  }
  std::ranges::sort(lit);
  lit.erase(std::ranges::unique(lit).begin(), lit.end());
}
void RedDotManager::start() {
  log_info("======红点管理系统初始化开始======");
  log_info(text("======红点数量:%s", dots.size()));
  log_info(text("======检测数量:%s", checks.size()));
  log_info("======红点管理系统初始化结束======");
  timer = every(tickLength, [this] { update(); });
}

/// Runs the checks whose turn it is, until the budget of this tick is used up. A check that takes longer than that rests for a while: the
/// slower it is, the less often it runs.
void RedDotManager::update() {
  constexpr size_t mostChecks = 50;  // in each tick: each still runs several times a second, and a phone's battery is saved
  constexpr i64 restOfSlow = 10;     // ticks for each budget that the check has used up
  // With a stepped clock, as in tests, no time passes within a tick. So only mostChecks limits the checks, and each run is the same.
  const bool stepped = the<Setup>().clock == Clock::Kind::Stepped;
  const auto timeSpent = [&] { return stepped ? the<Clock>().now() : processorTime(); };
  ++tick;
  double checkBegins = timeSpent();
  const double tickEnds = checkBegins + budget;
  for (size_t left = std::min(mostChecks, checks.size()); left && checkBegins < tickEnds; --left) {
    Check& check = checks[cursor];
    cursor = (cursor + 1) % checks.size();
    const bool isResting = check.restsUntil > tick;
    if (isResting) continue;
    run(check);
    const double checkEnds = timeSpent();
    const double took = checkEnds - checkBegins;
    if (took > budget) check.restsUntil = std::max(check.restsUntil, tick + i64(took / budget) * restOfSlow);
    checkBegins = checkEnds;
  }
}
void RedDotManager::run(Check& check) {
  Dot& dot = *check.dot;
  if (dot.suspended) return;
  bool lit = false;
  const auto look = [&] { lit = dot.isOpen() && isOpen(check.gate) && check.isLit() && dot.canBeReached(); };
  if (!protect(dot.name, look)) check.restsUntil = tick + restAfterFailure;
  if (lit == check.lit) return;
  check.lit = lit;
  countLit(dot, lit);
}
void RedDotManager::countLit(Dot& dot, bool lit) {
  for (auto* each = &dot; each; each = each->parent) {
    each->count += lit ? 1 : -1;
    each->show();
  }
}
bool RedDotManager::isRedById(i64 red_id) const {
  const auto at = dots.find(red_id);
  return at != dots.end() && at->second.count > 0;
}
void RedDotManager::set_no_check(i64 red_id, bool suspended) {
  if (auto* dot = find(red_id)) dot->suspended = suspended;
}

void RedDotManager::bandRedDot(i64 red_id, W node) {
  if (!node.widget) throw Error(text("there is no widget that could show red dot %s", red_id));
  auto* dot = find(red_id);
  if (!dot) return;
  auto& binding = bindingOf(*node);
  if (binding.red_id) return log_info(text("%s号红点欲绑定的控件已被%s号红点绑定", red_id, binding.red_id));
  if (isOnScreen(dot->node)) return log_info(text("%s号红点已经绑定了控件", red_id));
  binding.red_id = red_id;
  dot->node = node.widget;
  dot->show();
}
void RedDotManager::unBandRedDot(i64 red_id) {
  auto* dot = find(red_id);
  if (!dot || !dot->node) return;
  showDot(*dot->node, red_id, false);
  bindingOf(*dot->node).red_id = 0;
  dot->node = nullptr;
}
void RedDotManager::showRedDot(i64 red_id, W node) {
  const i64 shownSoFar = bindingOf(*node).red_id;
  if (shownSoFar == red_id) return;
  unBandRedDot(shownSoFar);
  unBandRedDot(red_id);  // another widget may have shown it
  bandRedDot(red_id, node);
}

void RedDotManager::bandRedDotToParent(i64 parent_id, i64 red_id, W node) {
  auto* parent = find(parent_id);
  if (!parent) return log_info(text("%s号父节点红点配置不存在", parent_id));
  if (!node.widget) return log_info("_node is nil or  parent_date==nill");
  auto& child = parent->children[red_id];
  if (isOnScreen(child.node)) return log_info(text("%s号父节点红点已绑定过%s号红点", parent_id, red_id));
  child.node = node.widget;
  bindingOf(*node).children.emplace_back(parent_id, red_id);
  node->redDot = child.lit;
}
void RedDotManager::unBandRedDotToParent(i64 parent_id, i64 red_id) {
  auto* parent = find(parent_id);
  if (!parent) return log_info(text("%s号父节点红点配置不存在", parent_id));
  if (auto* node = parent->children[red_id].node) {
    node->redDot = false;
    std::erase(bindingOf(*node).children, std::pair(parent_id, red_id));
  }
  parent->children.erase(red_id);
}
void RedDotManager::updateChildState(i64 parent_id, i64 red_id, bool lit) {
  auto* parent = find(parent_id);
  if (!parent) return log_info(text("%s号父节点红点配置不存在", parent_id));
  auto& child = parent->children[red_id];
  child.lit = lit;
  if (child.node) child.node->redDot = lit;
}
