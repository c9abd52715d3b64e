#include <deque>
#include <regex>
#include <set>

#include "closeall.h"
#include "core/ask/gates.h"
#include "core/data/gamedata.h"
#include "core/ui/sample.h"
#include "core/ui/tabs.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "presses.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/NpcView/messages.h"
#include "seen.h"

namespace {
struct Stage {
  const char* name;
  i64 level, turns, day;  // day: since the server's opening, from 1
};
constexpr Stage stages[] = {{"level20", 20, 0, 1}, {"level31", 31, 0, 1}, {"level52", 52, 0, 1},
                            {"level72", 72, 0, 2}, {"level80", 80, 0, 3}, {"turns1", 80, 1, 4},
                            {"turns3", 80, 3, 6},  {"turns8", 80, 8, 10}, {"turns15", 80, 15, 30}};

/// Presses everything in the windows that a player has at one stage of their life.
struct Stages : Playing, testing::WithParamInterface<Stage> {
  /// Notes each view that opens.
  struct ViewNotes : Owner {
    Stages& walk;
    explicit ViewNotes(Stages& walk) : walk(walk) { listen<&ViewNotes::onOpened>(); }
    void onOpened(const Event::UIOpenEnd& e) { walk.addFound(e.name); }
  };
  using Open = std::function<BaseView*()>;
  std::set<std::string_view> found;
  std::deque<std::string_view> next;  // found views whose buttons haven't been pressed yet

  void enter() {
    const Stage& now = GetParam();
    login(Warrior, now.level);
    for (bool hero : {false, true}) setTurns(session(), hero, now.turns);
    getServer().calendar.openDay = now.day;
    getServer().sendCalendar();
    step(0.3);
  }
  static bool isClosed(const SysId& system) { return !system.empty() && ask(Ask::isSystemClosed{system}); }
  static bool isPageOfEvent(std::string_view view) {
    return std::ranges::count(the<ActManagerController>().getActs(), view, &Act::view) > 0;
  }
  /// Notes a view and the pages of its tabs, if they are open at this stage.
  void addFound(std::string_view view) {
    const auto* row = the<ViewManager>().rowOf(view);
    if (!row || isClosed(row->sys_id) || isPageOfEvent(row->name) || !found.insert(row->name).second) return;
    next.push_back(row->name);
    if (row->tabs)
      for (auto& tab : row->tabs->pages)
        if (!isClosed(tab.sys_id)) addFound(tab.view);
  }
  void returnHome() {
    if (!the<GameData>().isInScene) {  // a press has left the game
      restart();
      enter();
    }
    if (isActivityMap(the<MainPlayData>().mapId)) World(session()).leave();
  }
  /// What a player reads in that row of a list or, outside of lists, on the button.
  static std::string wordsAt(const Widget& button) {
    const Widget* row = &button;
    while (row->parent && row->parent->kind != Widget::Kind::List) row = row->parent;
    std::string words;
    addWords(row->parent ? *row : button, words);
    return words;
  }
  static void addWords(const Widget& w, std::string& words) {
    if (!w.visible) return;
    if (!w.text->empty()) words += plainText(*w.text) + " ";
    for (auto& c : w.children) addWords(*c, words);
  }
  /// Finds the first button that a player would press, and that isn't among those tried. Rows may change their places after a press, so
  /// buttons are told apart by their words.
  static Widget* findUntried(Widget& w, std::set<std::string>& tried) {
    if (!w.visible || !w.enabled) return nullptr;
    if (w.clicked && !w.grey && tried.insert(w.name + " " + wordsAt(w)).second) return &w;
    for (auto& c : w.children)
      if (auto* button = findUntried(*c, tried)) return button;
    return nullptr;
  }
  void pressAll(std::string_view view, const Open& open) {
    constexpr int most = 300;  // some pages never run out of new words
    std::set<std::string> tried;
    for (int presses = 0; presses < most; ++presses) {
      returnHome();
      closeAllBut(view);
      auto* page = open();
      if (!page) return;
      unrollLists(page->root());
      auto* button = findUntried(page->root(), tried);
      if (!button) return;
      press(view, *button);
    }
  }
  void press(std::string_view view, const Widget& button) {
    const std::string what = ::text("%s, %s: %s", view, button.name, wordsAt(button));
    EXPECT_NE(plainText(*button.text), "未达成") << "a button looks as if the prize could be claimed: " << what;
    dropTips(*this);
    const auto press = button.clicked;  // a copy, since the press may close the window
    press();
    step(0.05);
    for (auto& tip : tipsSeen(*this)) {
      // such as 转职80级开启; a text without a name, such as 10转开启, speaks of the page itself
      static const std::regex closed("^(?!开服)[^0-9]{6,}([0-9]+转|[0-9]+级|开服第[0-9]+天)([0-9]+级)?开启|活动未开启|功能暂未开启");
      EXPECT_FALSE(std::regex_search(plainText(tip), closed)) << "a button that isn't grey leads to a closed door: " << what << tip;
    }
  }
};
}  // namespace
INSTANTIATE_TEST_SUITE_P(At, Stages, testing::ValuesIn(stages), [](auto& of) { return std::string(of.param.name); });

/// Buttons that lead to something closed are grey, at each stage of a player's life.
TEST_P(Stages, buttonsLeadToOpenDoors) {
  enter();
  std::vector<std::string_view> bubbles;  // those that come now: once seen, most don't come again
  for (auto* each : Promotion::inOrder())
    if (each->check() && the<HudController>().getSysIsOpen(each->button)) bubbles.push_back(each->view);
  for (auto bubble : bubbles)
    pressAll(bubble, [bubble] {
      auto* view = openSample(bubble);
      if (view) view->root().setVisible(true);  // although something else may stand in its place now
      return view;
    });
  ViewNotes notes(*this);
  auto& views = the<ViewManager>();
  for (auto& [name, row] : views.all())
    if (row->onMain || (row->isWindow() && !row->sys_id.empty())) addFound(name);
  for (; !next.empty(); next.pop_front())
    pressAll(next.front(), [&, view = next.front()] { return views.isOpened(view) ? views.getOpenedUI(view) : openSample(view); });
  for (auto& npc : table<NpcData>().all()) {
    const auto talk = [&] {
      dispatch(Event::NPCClicked{npc.id});
      return views.getFrontWindow();
    };
    closeAll();
    if (const auto* window = talk()) pressAll(window->getName(), talk);
  }
  for (const Act& act : std::vector(the<ActManagerController>().getActs())) {
    if (!act.open || isClosed({act.festival ? SYS_FESTIVAL_1 : SYS_ACTIVITY})) continue;
    pressAll(act.view, [&act] {
      auto* page = openSample(act.view);
      if (auto* shows = dynamic_cast<ActPageBase*>(page)) shows->showAct(act.badge);
      return page;
    });
  }
  EXPECT_GT(found.size(), 30u);
}
