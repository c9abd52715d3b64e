#include "qngame/dungeons/BossSystem/BossEntry.h"

#include "core/data/gamedata.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/growth/Step.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/shared/world/WorldData.h"

namespace {
struct CfgEtc {
  i64 boss_default_phy_power, boss_phy_power_recover, km_value_max, km_recovery_cd_secs, sl_default_value, boss_default_yj_phy,
      boss_add_yj_phy, reborn_boss_per_day;
};
struct TurnPostData {
  i64 phy_limit, phy_cd_reduce;
};
struct GodPowerData {
  i64 add_sl_limit;
};
constexpr i64 stageUnit = 1000000;  // from this number on, a requirement is a stage of class change
i64 samsaraLevel(const PlayerFacts& who) { return who.numbers(MODULE_TYPE_SAMSARA)[SAMSARA_LEVEL]; }
i64 samsaraStage(i64 level) { return getLunHuiJieAndStar(level).tier; }
i64 godPower(const PlayerFacts& who) { return who.numbers(MODULE_TYPE_GOD_POWER)[GOD_POWER_LEVEL]; }
i64 allLevel(const PlayerFacts& who) { return who.character(OfPlayer).getAllLevel(); }
i64 changedStage(const PlayerFacts& who) { return who.character(OfPlayer).zhuanZhiLevel * stageUnit; }

/// What a map asks of the player: a level or a stage of class change, depending on the number.
BossDemand levelDemand(const PlayerFacts& who, i64 value, std::string_view levelWord, std::string_view stageWord) {
  const bool stage = value >= stageUnit;
  return {stage ? changedStage(who) : allLevel(who), text("%s%s", stage ? stageWord : levelWord, getReqLevelStr(value))};
}
}  // namespace

BossDemand bossLevelDemand(BossType kind, i64 value, const PlayerFacts& who) {
  switch (kind) {
    case HLBOSS: return {samsaraStage(samsaraLevel(who)), text("主角轮回%s重", value)};
    case VIPBOSS: return {vipLevelAtDoors(who), text("VIP%s", value)};
    case HDBOSS: return {godPower(who), text("神力%s阶", (value + 9) / 10)};
    case JJBOSS: return {who.character(OfPlayer).jingJieLevel, text("境界%s重", (value + 2) / 3)};
    default: return levelDemand(who, value, "", "转职");
  }
}
BossDemand check_condition(BossType kind, i64 value, const PlayerFacts& who) {
  switch (kind) {
    case LUNHUIBOSS: return {samsaraLevel(who), text("主角轮回%s重", samsaraStage(value))};
    case HLBOSS: return {samsaraStage(samsaraLevel(who)), text("主角轮回%s重", value)};
    default: return levelDemand(who, value, "主角等级", "主角转职");
  }
}
BossDemand check_req_data(BossType kind, i64 value, const PlayerFacts& who) {
  const auto suit = [&](ItemSort sort) { return suitLevelOf(who.package(*packageOf(sort)), sort); };
  switch (kind) {
    case HJBOSS: return {suit(ITEM_SORT_HJZB), text("合击套装%s阶", value)};
    case SXMJBOSS: return {suit(ITEM_SORT_SXZB), text("生肖套装%s阶", value)};
    case SQMJBOSS: return {suit(ITEM_SORT_ZZZB), text("神器套装%s阶", value)};
    default: return {allLevel(who), getReqLevelStr(value)};
  }
}

bool checkMapIsOpen(const BossMap& map) {
  if (!map) return false;
  const auto& server = the<GameData>();
  const i64 day = server.getServerStartDay();
  if (day < map->req_start_days || (map->max_day_limit && day > map->max_day_limit)) return false;
  if (map->req_merge_days && server.getServerMergetDay() < map->req_merge_days) return false;
  if (map->req_merge_times && server.getServerMergetCnt() < map->req_merge_times) return false;
  if (map->max_open >= day || !map->max_condition) return true;
  return check_condition(map->kind(), map->max_condition).held <= map->max_condition;
}
bool checkMapIsOpen(const BossSystemConst::EliteBoss& elite) {
  BossMapData window{};
  window.req_start_days = elite.req_start_days;
  return checkMapIsOpen(window);
}

namespace {
/// What lets the player into a teleport's maps instead of the level: a VIP level or a sponsorship.
struct Alternative {
  std::string name{};  // "": nothing can replace the level
  bool held = false;
};
Alternative alternativeOf(const BossMapData& map, const PlayerFacts& who) {
  if (map.active_teleport_id <= 0 || BossSystemConst::ONLY_BOSS_MAP_VIP_REQ(map.kind())) return {};
  if (map.kind() == JJBOSS && map.req_data) return {std::string(TQ_NAME_DEFINT(map.req_data)), isSponsor(who, map.req_data)};
  const auto teleport = getActivityTeleport(map.active_teleport_id);
  const i64 vip = teleport ? teleport->vip_req : 0;
  return vip > 0 ? Alternative{text("VIP%s", vip), vipLevelAtDoors(who) >= vip} : Alternative();
}
/// The level that a requirement asks for in addition to a stage of class change; 0: none.
i64 levelBeside(i64 req_level) { return req_level >= stageUnit ? req_level % stageUnit : 0; }
Can levelGate(const BossMapData& map, const PlayerFacts& who) {
  const auto demand = levelDemand(map, who);
  const auto instead = alternativeOf(map, who);
  if (instead.held || demand.met) return {};
  if (!instead.name.empty()) return text("%s或%s", bossLevelDemand(map.kind(), map.req_level, who).need, instead.name);
  return levelBeside(map.req_level) ? demand.text : text("%s可进入", demand.text);
}
Can admits(const BossDemand& demand, i64 value) { return demand.held >= value ? Can() : text("%s可进入", demand.need); }
Can cardGate(i64 card, const PlayerFacts& who) { return hasCard(who, card) ? Can() : text("激活%s可进入", card == 1 ? "周卡" : "月卡"); }

Can costGate(const BossMapData& map) {
  enum Spend { Tokens = 1, Stamina = 4 };
  if (map.spend_type == Tokens && getTzlData().current < map.spend_num) return "挑战令不足";
  if (map.spend_type == Stamina && getTlData().current < map.spend_num) return "体力不足";
  if (!map.req_itemtype || isUsedItemMap(map.mapId) || isUsedItemTime(map.mapId)) return {};
  if (the<BagController>().getItemCount(map.req_itemtype) < map.scrolls())
    return lackOf(map.req_itemtype, getItemName(map.req_itemtype) + "不足");
  return {};
}
}  // namespace

MapDemand levelDemand(const BossMapData& map, const PlayerFacts& who) {
  const i64 level = levelBeside(map.req_level);
  const auto main = bossLevelDemand(map.kind(), map.req_level, who), second = bossLevelDemand(map.kind(), level, who);
  const bool met = main.held >= map.req_level - level && (!level || second.held >= level);
  return {met, level ? text("%s且%s", second.need, main.need) : main.need};
}
Can checkEnterBossMapLevel(const BossMap& map, const PlayerFacts& who) {
  if (!map) return "未找到地图数据";
  const auto kind = map->kind();
  Can can;
  if (map->req_level) can = levelGate(*map, who);
  if (can && map->min_condition) can = admits(check_condition(kind, map->min_condition, who), map->min_condition);
  if (can && map->req_privilege) can = cardGate(map->req_privilege, who);
  if (can && map->req_data) can = admits(check_req_data(kind, map->req_data, who), map->req_data);
  return can;
}
Can checkEnterBossMap(const BossMap& map) {
  if (!map) return "未找到地图数据";
  if (map->kind() == GBBOSS) return check_highBoss_enter(map) ? Can() : "未达到进入条件";
  if (const i64 level = levelBeside(map->req_level); level && !alternativeOf(*map, myself()).held) {
    if (allLevel(myself()) < level) return "等级不足";
    if (changedStage(myself()) < map->req_level - level) return "转职等级不足";
  }
  const Can can = checkEnterBossMapLevel(map);
  return can ? costGate(*map) : can;
}
bool check_highBoss_enter(const BossMap& map, const PlayerFacts& who) {
  return map && check_level(map->req_level, who.character(OfPlayer)) && vipLevelAtDoors(who) >= map->req_vip &&
         (!map->req_privilege || hasCard(who, map->req_privilege)) && getHighBossCount(*map, who).left();
}

bool isCopyForPlayer(i64 mapId, YoungServer until, const PlayerFacts& who) {
  const i64 day = who.openDay();
  if (who.mergeDay()) return false;
  return (day <= 3 && BossSystemConst::NEED_MIRROR_MAP_CONF(mapId)) ||
         (until == YoungServer::FiveDays && day <= 5 && BossSystemConst::NEED_MIRROR_MAP_CONF_FIVE(mapId));
}

// --- what there is to spend

/// By how much the highest tier of sponsorship raises the limits of stamina and the like.
static i64 sponsored(const PlayerFacts& who) {
  constexpr i64 tier = 5;
  return isSponsor(who, tier) ? 20 : 0;
}
static Found<TurnPostData> stageOf(const PlayerFacts& who) { return table<TurnPostData>().find(who.character(OfPlayer).zhuanZhiLevel); }

BossGauge getTlData(const PlayerFacts& who) {
  const auto stage = stageOf(who);
  const i64 limit = stage ? stage->phy_limit : 0;
  return {who.numbers(MODULE_TYPE_BOSS_COMMON)[BOSS_STAMINA],
          (limit ? limit : constants<CfgEtc>().boss_default_phy_power) + sponsored(who)};
}
BossGauge getTzlData(const PlayerFacts& who) {
  return {who.numbers(MODULE_TYPE_BOSS_COMMON)[BOSS_TOKENS], constants<CfgEtc>().km_value_max + 5 * who.character(OfPlayer).metemLevel};
}
BossGauge getSlData(const PlayerFacts& who) {
  const auto power = table<GodPowerData>().find(who.numbers(MODULE_TYPE_GOD_POWER)[GOD_POWER_LEVEL]);
  return {who.numbers(MODULE_TYPE_ANCIENT_BOSS)[ANCIENT_STRENGTH],
          constants<CfgEtc>().sl_default_value + (power ? power->add_sl_limit : 0) + sponsored(who)};
}
BossGauge getYJTLData(const PlayerFacts& who) {
  const auto& etc = constants<CfgEtc>();
  const i64 unlocked =
      (who.numbers(MODULE_TYPE_SAMSARA)[SAMSARA_DREAM_OPEN] > 0) + (who.numbers(MODULE_TYPE_TJ_BOX_DAILY)[DEMON_REALM_OPEN] > 0);
  return {who.numbers(MODULE_TYPE_BOSS_COMMON)[BOSS_OTHERWORLD_STAMINA],
          etc.boss_default_yj_phy + unlocked * etc.boss_add_yj_phy + sponsored(who)};
}
double secondsPerStamina(const PlayerFacts& who) {
  const auto stage = stageOf(who);
  return double(constants<CfgEtc>().boss_phy_power_recover) * 100 / double(100 + (stage ? stage->phy_cd_reduce : 0));
}
double secondsPerToken() { return double(constants<CfgEtc>().km_recovery_cd_secs); }

BossUses getHighBossCount(const BossMapData& map, const PlayerFacts& who) {
  const auto& uses = who.numbers(MODULE_TYPE_HIGH_BOSS);
  if (map.req_vip) return {uses[HIGH_BOSS_VIP_USES], map.total_times};
  if (map.req_privilege) return {uses[HIGH_BOSS_CARD_USES], map.total_times};
  return {uses[HIGH_BOSS_USES], map.total_times + uses[HIGH_BOSS_MORE_USES]};
}

BossUses getTqUseCount(i64 tier, const PlayerFacts& who) {
  constexpr i64 aDay = 1;
  return {who.numbers(MODULE_TYPE_HIGH_BOSS)[PRIVILEGE_BOSS_USES + tier], aDay};
}
BossUses getRevives(const PlayerFacts& who) {
  return {who.numbers(MODULE_TYPE_SCZL)[BOSSES_REVIVED_TODAY], constants<CfgEtc>().reborn_boss_per_day};
}
AncientTasks::AncientTasks(const PlayerFacts& who) {
  const auto& told = who.numbers(MODULE_TYPE_ANCIENT_BOSS);
  done = std::max<i64>(1, told[ANCIENT_TASK]) - (told[ANCIENT_TASK_STATE] == rewarded ? 0 : 1);
  isUnlocked = told[ANCIENT_UNLOCKED] == 1;
}
Can meetTheTqCondition(i64 tier, const PlayerFacts& who) {
  if (tier == 1) return vipLevelAtDoors(who) >= BossSystemConst::X_CFG(1).req_vip ? Can() : "VIP等级不足";
  if (hasCard(who, tier - 1)) return {};
  return tier == 2 ? "未开通周卡" : "未开通月卡";
}

// --- entering without a scroll

i64 getUsedItemTime(i64 mapId) {
  const auto map = getMapDataByMapId(mapId);
  return myself().numbers(map && map->kind() == SHEN_YUAN_BOSS ? MODULE_TYPE_BOSS_DATA : MODULE_TYPE_BOSS_COMMON)[mapId];
}
bool isUsedItemTime(i64 mapId) { return the<GameData>().getServerTime() < double(getUsedItemTime(mapId)); }
bool isUsedItemMap(i64 mapId) { return the<BossSystemController>().needsNoScroll(mapId); }
