/*
 * Fills each popup from the message that opens it, in updateView. The map announcement and the tip
 * about a returned boss also keep what they were shown for, because a later touch hands it to
 * gotoBossPanel as a kind of boss and a level, and then closes the popup. The two modal popups
 * come in turn, so what they announce can be older than the moment they appear.
 */
#include "core/ui/sample.h"
#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/growth/JingJie/Breakthrough.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/view/MapPopup.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
struct MapDropShowData {
  std::span<const i64> items;
};
// A list in the table takes precedence over the drops of the map's first boss. An empty list
// counts as no entry, and a map with neither list nor bosses yields no items.
std::vector<Item> dropsOn(i64 mapId) {
  if (const auto map = table<MapDropShowData>().find(mapId); map && !map->items.empty()) return awardsOf(map->items);
  const List bosses = getBossByMapId(mapId);
  return bosses.empty() ? std::vector<Item>() : dropsOf(bosses[0]);
}
// A min_condition of 0 means that req_level applies: with 0 and 80, the text is made from 80. The
// kind of map decides what the number measures.
std::string requirementOf(const BossMapData& map) {
  const i64 level = map.min_condition ? map.min_condition : map.req_level;
  switch (map.kind()) {
    case VIPBOSS: return text("VIP等级%s级", level);
    case HYBOSS: return text("会员等级%s级", level);
    case JJBOSS: return text("主角境界%s重", realmStageOf(level));
    default: return text("角色等级%s", getReqLevelStr(level));
  }
}

/// Announces a boss map whose level the player has just reached.
class MapOpenView : public MapPopup {
  // Stays empty if the table has no such map; go() then only closes the popup.
  Found<BossMapData> map;

 public:
  void updateView(const Open::MapOpenView& how) {
    // While the popup waited, the player may have gone there, or another map may have been announced.
    const bool isOutdated = how.number && how.number < the<BossSystemController>().getNewMapsAnnounced();
    // A message with number 3 is outdated once 4 maps have been announced. Number 0 skips this
    // check.
    if (the<MainPlayData>().mapId == how.mapId || isOutdated) return close();
    map = getMapDataByMapId(how.mapId);
    const auto scene = getScene(how.mapId);
    showMap(how.mapId, scene ? text("map/%s/map.jpg", scene->mapdoc) : "", map ? requirementOf(*map) : "", dropsOn(how.mapId));
  }

 private:
  void go() override {
    // The first boss of the map gives the level at which the panel opens.
    const List bosses = map ? getBossByMapId(map->mapId) : List();
    if (!bosses.empty()) the<BossSystemController>().gotoBossPanel(map->kind(), {getMonster(bosses[0])->level});
    close();
  }
};
const View<MapOpenView> mapOpen{{.order = UI_ORDER_TIP, .style = Style::Modal, .comes = Comes::InTurn, .stays = resultStays}};
const Sample map{Open::MapOpenView{104}};

/// Announces that a high-drop boss is back. A touch leads to its page.
class TipGBBoss : public BaseView {
  struct {
    W tipGBBoss, img28;
  } ui = bound();
  // Kept for go(); 0 if the message names no known monster.
  i64 level = 0;

 public:
  TipGBBoss() { onClick<&TipGBBoss::go>(ui.tipGBBoss); }
  void updateView(const Open::TipGBBoss& how) {
    const auto map = getMapDataByBossId(how.monster_id);
    const auto boss = how.monster_id ? getMonster(how.monster_id) : nullptr;
    level = boss ? boss->level : 0;
    // Later conditions overwrite earlier ones: a map with req_privilege 1 and req_vip set shows
    // VIP, not the weekly card. Without either, the boss's level stands.
    std::string who = text("%s级", level);
    if (map && map->req_privilege) who = map->req_privilege == 1 ? "周卡" : "月卡";
    if (map && map->req_vip) who = "VIP";
    ui.img28->setText(text("<font align=center><font color='#00ff55'>%s</font>钻石BOSS已刷新</font>", who));
  }

 private:
  void go() {
    the<BossSystemController>().gotoBossPanel(GBBOSS, {level});
    close();
  }
};
const View<TipGBBoss> tip{{.order = UI_ORDER_MAIN + 1, .style = Style::None, .comes = Comes::Beside}};
const Sample back{Open::TipGBBoss{3490200}};

/// Shows the prizes of today's wanted boss to a player who comes to its map. It closes by itself.
class WantedTaskPreview : public BaseView {
  struct {
    AwardList awardList;
  } ui = bound();
  Timer end;

 public:
  void updateView(const Open::WantedTaskPreview& how) {
    // The prizes depend on the map alone, so the message needs no boss.
    ui.awardList.show(BossSystemConst::TASK_AWARD(how.mapId));
    constexpr double timeToRead = 8;
    end = after(timeToRead, [this] { close(); });
  }
};
const View<WantedTaskPreview> wanted{{.order = UI_ORDER_MAIN, .style = Style::None, .isSilent = silent}};
const Sample task{Open::WantedTaskPreview{901}};

/// Shows the prizes of a high-drop boss that has fallen.
class TipsGBBossSuc : public BaseView {
  struct {
    W owner, btnOk;
    AwardList awardList;
  } ui = bound();

 public:
  TipsGBBossSuc() { onClick<&TipsGBBossSuc::close>(ui.btnOk); }
  void updateView(const Open::TipsGBBossSuc& how) {
    const auto& prize = how.prize;
    // An id of 0 isn't looked up, and the text then says BOSS in place of a name.
    const auto boss = how.monster_id ? getMonster(how.monster_id) : nullptr;
    const std::string_view name = boss ? boss->name : "BOSS";
    // The owner is addressed directly; everyone else reads the owner's name from the prize
    // message.
    ui.owner->setText(prize.is_owner_prize ? text("<font color=#f0cf7e>你获得了%s归属</font>", name)
                                           : text("%s归属：<font color=#3ce50e>%s</font>", name, prize.belonger_name));
    ui.awardList.show(asListed(prize.item_types, prize.item_nums));
  }
};
const View<TipsGBBossSuc> prize{{.order = UI_ORDER_TIP, .style = Style::Modal, .comes = Comes::InTurn, .stays = resultStays}};
const Sample won{Open::TipsGBBossSuc{{{60016403, 60013002}, {1, 2}, false, "云天", 11}}};
}  // namespace
