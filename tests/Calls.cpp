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

  void returnToTown() {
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
    returnToTown();
    closeAllBut(window);
    if (!views().isOpened(window) && !openSample(window)) return false;
    step(0.1);
    return views().isOpened(window);
  }
  /// Floating tips don't count: a press that only shows one has no effect.
  std::set<std::string_view> namesOfOpenViews() {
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
  /// Returns the next widget in `w` that calls for a press, and counts the press. No widget is returned more than `most` times.
  Call takeNextCall(Widget& w, const std::string& within = "") {
    if (!w.visible || !w.enabled) return {};
    const std::string place = within + w.name;
    if (w.clicked && (w.flashing || w.redDot) && presses[place] < most) {
      const int press = ++presses[place];
      return {.widget = &w, .isLast = press == most};
    }
    for (size_t i = 0; i < w.children.size(); ++i)
      if (const auto call = takeNextCall(*w.children[i], ::text("%s.%s ", place, i)); call.widget) return call;
    return {};
  }
  /// Whether anything flashes or has a badge outside of that list.
  static bool isAnythingElseLit(const Widget& w, const Widget* list) {
    if (!w.visible || &w == list) return false;
    return w.flashing || w.redDot || std::ranges::any_of(w.children, [&](auto& c) { return isAnythingElseLit(*c, list); });
  }
  static std::string textIn(const Widget& w) {
    std::string text = w.text;
    for (size_t i = 0; text.empty() && i < w.children.size(); ++i) text = textIn(*w.children[i]);
    return text;
  }
  /// Whether it made sense to craft this item. A second piece of gear, or a piece that nobody would wear, only uses up the materials for
  /// the others. Artifacts are raised by further copies.
  static bool isOfUse(i64 made) {
    const bool isGear = packageFor(made, OfPlayer) || packageFor(made, OfHero);
    if (!isGear || isArtifact(made)) return true;
    const auto inBag = the<BagController>().getItemCount(made);
    const bool wasPutOnAtOnce = inBag == 0;
    if (wasPutOnAtOnce) return true;
    return inBag == 1 && isBetterNow({.item_type = made, .item_num = 1});
  }
  /// Presses a flashing button, or a tab or row with a badge, and notes in `vain` if that has no effect.
  void press(std::string_view window, const Call& call) {
    Widget& w = *call.widget;
    const bool isButton = w.flashing;
    const Widget* const list = w.parent;
    const std::string label = ::text("%s: %s", window, textIn(w));
    const auto shown = isButton ? linesOf(window) : std::vector<std::string>();
    const auto wealth = wealthOf(session());
    const auto open = namesOfOpenViews();
    dropTips(*this);
    w.clicked();  // from now on, w may be gone
    step(isButton ? 0.3 : 1);
    for (auto& m : sent<c2s::item_formula>())
      if (!isOfUse(m.item_type)) vain.emplace(label, ::text("makes a useless %s", getItemName(m.item_type)));

    const bool hasEffect = !isPlaying() || wealthOf(session()) != wealth || namesOfOpenViews() != open;
    if (hasEffect) return;
    const bool isInVain = isButton ? linesOf(window) == shown : isBadgeInVain(window, call, list);
    if (!isInVain) return;
    std::string tips;
    for (auto& tip : tipsSeen(*this)) tips += tip + "\n";
    vain.emplace(label, tips);
  }
  /// Whether the badge of a tab or row leads the player to nothing. A badge that goes out isn't pressed again. One that is still lit at its
  /// last press must lead to something that flashes or has a badge, outside of the list of tabs or rows.
  bool isBadgeInVain(std::string_view window, const Call& call, const Widget* list) {
    return call.isLast && !isAnythingElseLit(views().getOpenedUI(window)->root(), list);
  }
  /// Opens the window and presses all that flashes or has a badge there.
  void pressAllCallsIn(const ViewRow& window) {
    presses.clear();
    while (openAlone(window.name)) {
      auto& root = views().getOpenedUI(window.name)->root();
      unrollLists(root);
      const auto call = takeNextCall(root);
      if (!call.widget) break;
      press(window.name, call);
    }
    if (presses.empty() && staysLit(window))
      vain.emplace(::text("%s: its badge", window.name), "is lit, but no button in the window flashes");
  }
  /// Whether the window's badge is lit even after the player has looked at the window. Some badges go out by that alone, once they are
  /// checked again.
  static bool staysLit(const ViewRow& window) {
    if (!hasLitBadge(window)) return false;
    constexpr int checks = 100;  // enough for all badges, since each update() checks up to 50
    for (int i = 0; i < checks; ++i) the<RedDotManager>().update();
    return hasLitBadge(window);
  }
  void pressAllCalls() {
    std::vector<const ViewRow*> windows;
    for (auto& [name, row] : views().all())
      if (row->isWindow() && !row->sys_id.empty() && !ask(Ask::isSystemClosed{row->sys_id})) windows.push_back(row);
    for (auto* window : windows) pressAllCallsIn(*window);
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
  const Begin& begin = GetParam();
  auto& calendar = getServer().calendar;
  calendar.openDay = begin.day;
  calendar.mergeCount = calendar.mergeDay = begin.merges;  // with 1, it is the first day after the first merge
  const bool isVeteran = !begin.level;
  if (isVeteran) {
    loginVeteran(*this);
  } else {
    login(Warrior, begin.level);
    step(10);  // until each badge has been checked
  }
  pressAllCalls();
  const char* wanted = std::getenv("DAYS");
  const int days = wanted ? std::atoi(wanted) : begin.days;
  for (int day = 0; day < days; ++day) {
    passDay();
    pressAllCalls();
  }
  vain.erase("BagBaseView: 物品");  // this badge means that the bag has better gear, which an arrow marks
  vain.erase("BagBaseView: 合成");  // this badge means that the player can make items, which the menu names
  EXPECT_EQ(vain, (std::map<std::string, std::string>()));
  EXPECT_EQ(errors(), std::vector<std::string>());
}
