#include <set>

#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "platform/widget/brush.h"
#include "qngame/growth/ZhuanSheng/Turn.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/NpcView/messages.h"

namespace {
struct SystemOpenData {
  i64 id;
  std::string_view name;
  i64 req_level, open_day;
};
struct BossMapData {
  i64 mapId, req_level, min_condition, req_start_days, req_merge_times;
};
/// Lists what a turn of reincarnation opens: equipment, named after its sword, and for the player also systems and maps.
class Openings {
 public:
  Openings(i64 turns, bool hero) : turns(turns) {
    findPieces(characterOf(hero).job);
    if (!hero) findMapsAndSystems();
  }
  std::string text(std::string_view when) const {
    return line(when, "后开启：", systems) + line(when, "后可挑战：", maps) + line(when, "后可穿戴：", pieces);
  }

 private:
  /// Whether something with this required level opens as soon as the turn is made. If it also needs an ordinary level, it opens later.
  bool opensWithTurn(i64 req_level) const {
    constexpr i64 turn = 10000;  // a required level counts each turn as so many levels
    return req_level == turns * turn;
  }
  void findPieces(i64 job) {  // names only the sword of each grade, not the armour and the rest
    constexpr i64 swords = 1010000, grades = 99;
    for (i64 grade = 1; grade <= grades; ++grade)
      if (const auto sword = getItemData(swords + job * 1000 + grade * 10); sword && opensWithTurn(sword->level_require))
        add(pieces, sword->name);
  }
  void findMapsAndSystems() {
    const i64 day = the<GameData>().getServerStartDay();
    const i64 merges = the<GameData>().getServerMergetCnt();
    std::set<std::string> later;  // maps that the server isn't old enough for
    for (auto& map : table<BossMapData>().all()) {
      const auto scene = getScene(map.mapId);
      if (!scene || !opensWithTurn(std::max(map.req_level, map.min_condition))) continue;
      if (map.req_start_days <= day && map.req_merge_times <= merges)
        add(maps, scene->name);
      else
        later.emplace(scene->name);
    }
    for (auto& system : table<SystemOpenData>().all()) {
      if (!opensWithTurn(system.req_level) || system.open_day > day || !HudController::isOffered(int(system.id))) continue;
      if (!later.contains(std::string(system.name))) add(systems, system.name);  // some systems have a map of the same name
    }
  }
  static void add(std::string& names, std::string_view name) {
    if (names.find(name) == names.npos) names += (names.empty() ? "" : "、") + std::string(name);
  }
  static std::string line(std::string_view when, std::string_view title, const std::string& names) {
    return names.empty() ? "" : ::text("%s%s<font color='#f0cf7e'>%s</font><br/>", when, title, names);
  }
  i64 turns;
  std::string systems, maps, pieces;  // names
};
}  // namespace
/// What the next turn opens. If it opens nothing, says what the nearest later turn opens.
std::string openedByTurns(i64 next, bool hero) {
  constexpr i64 ahead = 10;
  for (i64 turns = next; turns < next + ahead; ++turns)
    if (auto lines = Openings(turns, hero).text(turns == next ? "转生" : text("%s转", turns)); !lines.empty()) return lines;
  return "";
}

namespace {
/// The page where the player or the hero makes the next turn.
class RoleMetemView : public GrowthPage<Turn> {
  struct {
    W light, figure, risen, now, arrow, next, opens, s_level_req, s_power_req, s_cost, btnUp, s_full_level;
  } ui = bound();

 public:
  RoleMetemView() {
    raisesBy(ui.btnUp);
    ui.light->paint = [](Brush& brush) {
      constexpr float side = 560, wide = 200;
      brush.rays(Skin::gold, {0, 0, side, side});
      brush.beam(Skin::gold, {(side - wide) / 2, -100, wide, side + 60});
    };
  }

 private:
  void show(const Turn&, const Step& step) override {
    if (turns && step.level > *turns) celebrate(step.level);
    turns = step.level;
    showRole(ui.figure, characterOf(kind.hero).playerId);
    ui.now->setText(text("%s转", step.level));
    ui.next->setText(text("%s转", step.level + 1));
    ui.opens->setText(openedByTurns(step.level + 1, kind.hero));
    ui.s_level_req->setText(text("%s等级：%s", kind.name, step.levelAsked().text()));
    const auto& power = step.powerAsked();
    ui.s_power_req->setText(power.need ? text("%s战力：%s", kind.name, power.text()) : "");
    const auto& price = step.price();
    const auto coins = text("%s/%s", getFormatNum2(price.have), getFormatNum2(price.need));
    ui.s_cost->setText(text("消耗金币：%s", setTextColorExp(coins, price.met())));
    for (W only : {ui.arrow, ui.next, ui.opens, ui.s_level_req, ui.s_power_req, ui.s_cost, ui.btnUp}) only->setVisible(!step.top);
    ui.s_full_level->setVisible(step.top);
  }
  void raise(const Step&) override { send<c2s::up_metem_level>(kind.hero); }
  /// Plays a light on the figure, and writes the number of the new turn over it.
  void celebrate(i64 now) {
    constexpr double coming = 0.35, staying = 2.6, going = 0.8;
    ui.figure->effect(lightOfNewTurn);
    ui.risen->paint = [words = text("%s转", now), &place = *ui.risen](Brush& brush) {
      brush.write(words, {.colour = Skin::gold, .size = 96, .align = Align::Center, .face = Face::Art}, {0, 0, place.width, place.height});
    };
    ui.risen->scale = 2.5;
    ui.risen->runAction(Action::scaleTo(coming, 1).smooth());
    for (W shown : {ui.light, ui.risen}) {
      shown->opacity = 0;
      shown->setVisible(true);
      shown->runAction(Action::sequence({Action::fadeIn(coming), Action::delay(staying), Action::fadeOut(going), Action::show(false)}));
    }
  }
  std::optional<i64> turns;  // as they were shown last
};
const GrowthPages<RoleMetemView> pages;
/// The pages of the player and the hero in one window. The NPC who grants turns of reincarnation opens it.
const TabWindow window{{.name = "MetemBaseView"},
                       Frame::Window,
                       "转    生",
                       {{"主角", "RoleMetemView", 101013000}, {"英雄", "HeroMetemView", 100183000, {SYS_HERO}}}};
const NpcSpeaker granter{[](i64 npc) {
  constexpr i64 grantsTurns = 10332;
  if (npc != grantsTurns) return false;
  the<ViewManager>().open(window.name);
  return true;
}};
}  // namespace
