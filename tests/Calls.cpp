#include "core/ask/gates.h"
#include "core/data/time.h"
#include "core/ui/sample.h"
#include "localserver/growth.h"
#include "localserver/world.h"
#include "playing.h"
#include "presses.h"
#include "qngame/screen/Hud/view/namedIcon.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/world/MainTown.h"
#include "seen.h"
#include "veteran.h"

namespace {
struct Begin {
  const char* name;
  i64 level = 0;  // 0: the player is a veteran
  i64 day = 1, merges = 0;
  int days = 0;  // how many days of the server pass
};
/// Presses all that asks for the player's attention, day by day: buttons that flash, and badges from the main screen down to their cause.
struct Calls : testing::TestWithParam<Begin>, TestClient {
  static constexpr int most = 2;            // how often each button is pressed
  std::map<std::string, int> presses;       // by button of the current window
  std::map<std::string, std::string> vain;  // calls without an effect, and the message that the player got instead
  ViewManager& views() { return the<ViewManager>(); }
  bool isPlaying() { return !getServer().getSessions().empty() && session().inGame; }

  void enter() {
    if (!isPlaying()) {
      restart();
      login(getServer().character.job, getServer().character.level);
    }
    if (the<MainPlayData>().mapId != mainTown) {
      World(session()).enterMap(mainTown);
      step(0.3);
    }
  }
  void closeAllBut(std::string_view window) {
    for (auto& [name, row] : views().all()) {
      auto* view = views().getOpenedUI(name);
      if (!view || row->onMain || name == window) continue;
      const bool isPage = view->getParent() && !row->isModal();  // closes together with its window
      if (!isPage) view->close();
    }
  }
  bool openAlone(std::string_view window) {
    enter();
    closeAllBut(window);
    if (!views().isOpened(window) && !openSample(window)) return false;
    step(0.1);
    return views().isOpened(window);
  }
  std::set<std::string_view> openViews() {
    std::set<std::string_view> open;
    for (auto& [name, row] : views().all())
      if (!row->onMain && name != "FloatingTips" && views().isOpened(name)) open.insert(name);
    return open;
  }
  /// A widget that asks for a press: it flashes or has a badge.
  struct Call {
    Widget* widget = nullptr;
    bool isLast = false;  // whether this press of the button is the last one
  };
  Call next(Widget& w, const std::string& within = "") {
    if (!w.visible || !w.enabled) return {};
    const std::string place = within + w.name;
    if (w.clicked && (w.flashing || w.redDot) && presses[place] < most) {
      const int press = ++presses[place];
      return {.widget = &w, .isLast = press == most};
    }
    for (size_t i = 0; i < w.children.size(); ++i)
      if (const auto call = next(*w.children[i], ::text("%s.%s ", place, i)); call.widget) return call;
    return {};
  }
  /// Whether anything flashes or has a badge outside of that list.
  static bool callsBeside(const Widget& w, const Widget* list) {
    if (!w.visible || &w == list) return false;
    return w.flashing || w.redDot || std::ranges::any_of(w.children, [&](auto& c) { return callsBeside(*c, list); });
  }
  static std::string textIn(const Widget& w) {
    std::string text = w.text;
    for (size_t i = 0; text.empty() && i < w.children.size(); ++i) text = textIn(*w.children[i]);
    return text;
  }
  /// Whether it makes sense to craft this item. A second piece of gear, or a piece that nobody would wear, only uses up the materials for
  /// the others. Artifacts are raised by further copies.
  static bool isOfUse(i64 made) {
    const bool isGear = packageFor(made, OfPlayer) || packageFor(made, OfHero);
    if (risesInBag(made) || !isGear) return true;
    const auto waiting = the<BagController>().getItemCount(made);
    return !waiting || (waiting == 1 && isBetterNow({.item_type = made, .item_num = 1}));
  }
  /// A flashing button must have an effect. A badge on a tab or row may also lead to something else with a badge, or go out when the player
  /// has looked.
  void press(std::string_view window, const Call& call) {
    Widget& w = *call.widget;
    const bool isButton = w.flashing;
    const Widget* const list = w.parent;
    const std::string label = ::text("%s: %s", window, textIn(w));
    const auto shown = isButton ? linesOf(window) : std::vector<std::string>();
    const auto wealth = wealthOf(session());
    const auto open = openViews();
    tipsSeen(*this);
    w.clicked();
    step(isButton ? 0.3 : 1);
    for (auto& m : sent<c2s::item_formula>())
      if (!isOfUse(m.item_type)) vain.emplace(label, ::text("makes a useless %s", getItemName(m.item_type)));
    if (!isPlaying() || wealthOf(session()) != wealth || openViews() != open) return;
    if (isButton && linesOf(window) != shown) return;
    if (!isButton && (!call.isLast || callsBeside(views().getOpenedUI(window)->root(), list))) return;
    std::string tips;
    for (auto& tip : tipsSeen(*this)) tips += tip + "\n";
    vain.emplace(label, tips);
  }
  void follow(const ViewRow& window) {
    presses.clear();
    while (openAlone(window.name)) {
      auto& root = views().getOpenedUI(window.name)->root();
      unrollLists(root);
      const auto call = next(root);
      if (!call.widget) break;
      press(window.name, call);
    }
    if (presses.empty() && hasLitBadge(window) && !hasGoneOut(window))
      vain.emplace(::text("%s: its badge", window.name), "is lit, but no button in the window flashes");
  }
  /// Whether a badge has gone out by itself, since the player only had to look at its window.
  static bool hasGoneOut(const ViewRow& window) {
    constexpr int checks = 100;  // enough for all badges, since each update() checks up to 50
    for (int i = 0; i < checks; ++i) the<RedDotManager>().update();
    return !hasLitBadge(window);
  }
  void followAll() {
    std::vector<const ViewRow*> windows;
    for (auto& [name, row] : views().all())
      if (row->isWindow() && !row->sys_id.empty() && !ask(Ask::isSystemClosed{row->sys_id})) windows.push_back(row);
    for (auto* window : windows) follow(*window);
  }
  void passDay() {
    constexpr i64 levelsADay = 60;
    const bool isVeteran = !GetParam().level;
    if (!isVeteran) (void)raiseLevels(session(), OfPlayer, levelsADay);
    emptyBag(session());
    auto& calendar = getServer().calendar;
    calendar.ahead += Time::day;
    ++calendar.openDay;
    if (calendar.mergeCount) ++calendar.mergeDay;
    getServer().sendCalendar();
    step(3);  // until the badges have been checked again
  }
};
}  // namespace
INSTANTIATE_TEST_SUITE_P(Of, Calls,
                         testing::Values(Begin{.name = "aNewcomer", .level = 1, .days = 14}, Begin{.name = "level20", .level = 20},
                                         Begin{.name = "level60", .level = 60}, Begin{.name = "level300", .level = 300},
                                         Begin{.name = "aVeteran", .day = 10, .days = 2},
                                         Begin{.name = "aMerge", .day = 30, .merges = 1, .days = 2}),
                         [](auto& i) { return i.param.name; });

/// Behind each badge and flashing button, the player must find something to do. DAYS=28 in the environment lets four weeks pass.
TEST_P(Calls, haveAnEffect) {
  auto& calendar = getServer().calendar;
  calendar.openDay = GetParam().day;
  calendar.mergeCount = calendar.mergeDay = GetParam().merges;
  if (const i64 level = GetParam().level) {
    login(Warrior, level);
    step(10);  // until each badge has been checked
  } else {
    loginVeteran(*this);
  }
  followAll();
  const char* days = std::getenv("DAYS");
  for (int left = days ? std::atoi(days) : GetParam().days; left > 0; --left) {
    passDay();
    followAll();
  }
  vain.erase("BagBaseView: 物品");  // this badge means that the bag has better gear, which an arrow marks
  vain.erase("BagBaseView: 合成");  // this badge means that the player can make items, which the menu names
  EXPECT_EQ(vain, (std::map<std::string, std::string>()));
  EXPECT_EQ(errors(), std::vector<std::string>());
}
