#include "closeall.h"
#include "core/data/config.h"
#include "core/ui/sample.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/combat.h"
#include "localserver/growth.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "noerrors.h"
#include "platform/draw/richtext.h"
#include "playing.h"
#include "qngame/growth/ZhuanSheng/Turn.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

namespace {
struct MetempsychosisData {
  i64 req_level;
};
struct Hunts : Playing {};
}  // namespace

/// Players who only do the main tasks must not get stuck before a turn of reincarnation: the tasks must give enough experience for its
/// level.
TEST_F(Hunts, giveEnoughLevelsUpToTheNinthTurn) {
  constexpr i64 mainTasks = 1, ninth = 9;
  login(Warrior, 1);
  goToTown();
  for (auto& task : table<TaskData>().all()) {
    if (task.type != mainTasks || turnsOf(session(), OfPlayer) == ninth) continue;
    const auto req = getTaskReqData(task.id);
    const i64 kills = req.type == TASK_KILL ? req.num : 0;
    for (i64 n = 0; n < kills; ++n) {
      for (auto* rule : OnKill::inOrder()) rule->tell(session(), req.id);
      getServer().tick(0.01);  // levels rise between two kills
    }
    if (req.type == TASK_TURN) {
      EXPECT_GE(session().character.level, table<MetempsychosisData>().find(req.num)->req_level) << task.name;
      setTurns(session(), OfPlayer, req.num);
    }
    for (const Value& prize : task.award->list()) Belongings(session()).give(prize["type"].number(0), prize["num"].number(1));
    getServer().tick(0.01);
  }
  EXPECT_EQ(turnsOf(session(), OfPlayer), ninth);
}
/// A night of hunting gives levels for many turns, but not the strength to beat their bosses. So turns must also ask for combat power.
TEST_F(Hunts, giveLevelsButTurnsAlsoAskForPower) {
  login(Warrior, 450);
  closePopups();
  setTurns(session(), OfPlayer, 29);
  Belongings(session()).give(GoldCoin, 100'000'000);
  step(0.5);
  the<ViewManager>().open("RoleMetemView");
  EXPECT_NE(plainText(text("RoleMetemView", "s_power_req")).find("900万"), std::string::npos);
  const auto rise = [&] {
    send<c2s::up_metem_level>(OfPlayer);
    step(0.5);
    return turnsOf(session(), OfPlayer);
  };
  EXPECT_EQ(rise(), 29);
  setAttributes(session(), OfPlayer, {ROLEATTRIB_COMBAT_POWER}, {9'000'000});
  EXPECT_EQ(rise(), 30);
}
/// Players must see monsters as soon as they enter a map.
TEST_F(Hunts, haveMonstersNearTheEntrance) {
  login(Warrior, 80);
  for (auto& land : table<MapData>().all()) {
    if (isActivityMap(land.id) || !isInhabited(land.id)) continue;
    World(session()).enterMap(land.id);
    const auto& beings = session().character.temporary<WorldState>().beings;
    EXPECT_TRUE(std::ranges::any_of(beings, [](auto& b) { return b.isMonster() && b.seen; }))
        << land.id << " has no monsters in sight where players arrive: " << land.name;
  }
}
/// If packs came back at once, auto-battle would never reach the bosses. Only monsters for a beginner's task may come back soon.
TEST_F(Hunts, emptyAFieldForAWhile) {
  struct Case {
    i64 level, map;
    MapCell at{};
    bool comesBackSoon = false;
  };
  for (auto& c : {Case{.level = 90, .map = 108}, {.level = 2, .map = 101, .at = {9, 91}, .comesBackSoon = true}}) {
    restart();
    getServer().character = Character::read("person\t{job=1}\nTasks\t{last=100001}\n");  // the next task asks for snakes
    login(Warrior, c.level);
    auto& beings = session().character.temporary<WorldState>().beings;
    World(session()).enterMap(c.map, c.at);
    std::set<i64> fallen;
    bool hasComeBack = false;
    for (double seconds = 0; seconds < 6; seconds += 0.1) {
      step(0.1);
      for (size_t i = 0; i < beings.size(); ++i) {  // by index, since a fall may change the list
        auto& being = beings[i];
        if (!being.isMonster() || !being.seen || being.isDead()) continue;
        if (fallen.contains(being.info.role_id)) hasComeBack = true;
        fallen.insert(being.info.role_id);
        Combat(session()).hurt(being, 0, deadly, DAMAGE_NORMAL);
      }
    }
    EXPECT_FALSE(fallen.empty());
    EXPECT_EQ(hasComeBack, c.comesBackSoon) << c.map;
  }
}
/// Whatever opens and closes during a hunt, the character must go on afterwards. In the town, where nobody attacks, some guides stop them.
TEST_F(Hunts, continueAfterEachWindow) {
  constexpr i64 field = 104;
  login(Warrior, 300);
  int tried = 0;
  for (const i64 map : {field, mainTown})
    for (auto& [name, row] : the<ViewManager>().all()) {
      if (row->onMain || name == "LoginView") continue;
      if (the<MainPlayData>().mapId != map) {
        World(session()).enterMap(map);
        step(0.3);
      }
      ask(Ask::setAIState{AI_STATA_KILLLMONSTER});
      if (!openSample(name)) continue;
      step(0.3);
      if (auto* view = the<ViewManager>().getOpenedUI(name)) view->onBeside();  // as by the × or Escape
      closeAll();
      step(0.3);
      EXPECT_NE(ask(Ask::getAIState{}), AI_STATA_NONE) << name << " ends the hunt on map " << map;
      ++tried;
    }
  EXPECT_GT(tried, 600);
  expectNoErrors(*this);
}
/// Players who close a window often touch the same place once more. There, they now touch the ground or the button 停止, which usually end
/// auto-battle. It must go on after such a touch.
TEST_F(Hunts, continueWhenAWindowIsClosedByADoubleTouch) {
  constexpr i64 field = 104;
  login();
  World(session()).enterMap(field);
  step(1);
  the<ViewManager>().close("guide_shouchong_view");  // otherwise this offer would be in the way
  ask(Ask::setAIState{AI_STATA_KILLLMONSTER});
  float x = 0, y = 0;
  const auto touch = [&] {
    the<Screen>().touchBegan(x, y);
    step(0.05);
    the<Screen>().touchEnded(x, y);
    step(1);
  };
  for (const auto& [window, button] : {std::pair("SuperKingRaceJJView", "btnSure"), {"follow", "closeBtn"}}) {
    openSample(window);
    step(1);
    const Rect r = widget(window, button).getWorldRect();
    x = r.x + r.width / 2;
    y = r.y + r.height * 0.8f;
    touch();
    ASSERT_FALSE(isOpen(window));
    touch();
    EXPECT_NE(ask(Ask::getAIState{}), AI_STATA_NONE) << window;
  }
  for (int touches = 0; touches < 5 && ask(Ask::getAIState{}) != AI_STATA_NONE; ++touches) touch();  // the first touches may hit a monster
  EXPECT_EQ(ask(Ask::getAIState{}), AI_STATA_NONE);
}
