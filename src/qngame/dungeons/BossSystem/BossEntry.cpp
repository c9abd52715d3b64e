#include "qngame/dungeons/BossSystem/BossEntry.h"

#include "core/data/gamedata.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/growth/JingJie/Breakthrough.h"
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

struct Prefixes {
  std::string_view ofLevel, ofStage;  // how the requirement's text begins if it is a level, and if it is a stage
};
/// The requirement behind a number that is either a level or a stage of class change.
BossDemand levelOrStage(const PlayerFacts& who, i64 value, const Prefixes& prefix) {
  const bool isStage = value >= stageUnit;
  return {isStage ? changedStage(who) : allLevel(who), text("%s%s", isStage ? prefix.ofStage : prefix.ofLevel, getReqLevelStr(value))};
}
}  // namespace

BossDemand bossLevelDemand(BossType kind, i64 req_level, const PlayerFacts& who) {
  switch (kind) {
    case HLBOSS: return {samsaraStage(samsaraLevel(who)), text("主角轮回%s重", req_level)};
    case VIPBOSS: return {vipLevelAtDoors(who), text("VIP%s", req_level)};
    case HDBOSS: return {godPower(who), text("神力%s阶", getLvstr(req_level).tier)};
    case JJBOSS: return {who.character(OfPlayer).jingJieLevel, text("境界%s重", realmStageOf(req_level))};
    default: return levelOrStage(who, req_level, {.ofLevel = "", .ofStage = "转职"});
  }
}
/// Returns how much the player has of what a map's min_condition or max_condition asks for, and the requirement as text. The caller
/// compares.
BossDemand check_condition(BossType kind, i64 condition, const PlayerFacts& who) {
  switch (kind) {
    case LUNHUIBOSS:  // a level of samsara, of which the player reads the stage
      return {samsaraLevel(who), text("主角轮回%s重", samsaraStage(condition))};
    case HLBOSS:  // a stage of samsara
      return {samsaraStage(samsaraLevel(who)), text("主角轮回%s重", condition)};
    default: return levelOrStage(who, condition, {.ofLevel = "主角等级", .ofStage = "主角转职"});
  }
}
/// What a map asks for by its req_data: the level of a suit or, for most kinds of bosses, of the player.
BossDemand check_req_data(BossType kind, i64 req_data, const PlayerFacts& who) {
  const auto suit = [&](ItemSort sort) { return suitLevelOf(who.package(*packageOf(sort)), sort); };
  switch (kind) {
    case HJBOSS: return {suit(ITEM_SORT_HJZB), text("合击套装%s阶", req_data)};
    case SXMJBOSS: return {suit(ITEM_SORT_SXZB), text("生肖套装%s阶", req_data)};
    case SQMJBOSS: return {suit(ITEM_SORT_ZZZB), text("神器套装%s阶", req_data)};
    default: return {allLevel(who), getReqLevelStr(req_data)};
  }
}

bool checkMapIsOpen(const BossMap& map) {
  if (!map) return false;
  const auto& server = the<GameData>();
  const i64 day = server.getServerStartDay();
  if (day < map->req_start_days || (map->max_day_limit && day > map->max_day_limit)) return false;
  if (map->req_merge_days && server.getServerMergetDay() < map->req_merge_days) return false;
  if (map->req_merge_times && server.getServerMergetCnt() < map->req_merge_times) return false;
  // After day max_open, the map is closed to players who have grown beyond max_condition.
  if (map->max_open >= day || !map->max_condition) return true;
  return check_condition(map->kind(), map->max_condition).held <= map->max_condition;
}
bool checkMapIsOpen(const BossSystemConst::EliteBoss& elite) {
  BossMapData asMap{};  // a map that only asks for the server's age
  asMap.req_start_days = elite.req_start_days;
  return checkMapIsOpen(asMap);
}

namespace {
/// A VIP level or a sponsorship. Players who have it may enter a map even if they are below the level that the map asks for.
struct Membership {
  std::string name{};  // "": no membership replaces the level
  bool held = false;   // whether the player has it
};
Membership membershipInsteadOfLevel(const BossMapData& map, const PlayerFacts& who) {
  const bool onlyLevelCounts = map.active_teleport_id <= 0 || BossSystemConst::ONLY_BOSS_MAP_VIP_REQ(map.kind());
  if (onlyLevelCounts) return {};
  const bool isOpenToSponsors = map.kind() == JJBOSS || map.kind() == YWBOSS;
  const i64 sponsorship = isOpenToSponsors ? map.req_data : 0;
  if (sponsorship) return {std::string(TQ_NAME_DEFINT(sponsorship)), isSponsor(who, sponsorship)};
  const auto teleport = getActivityTeleport(map.active_teleport_id);
  const i64 vip = teleport ? teleport->vip_req : 0;
  return vip > 0 ? Membership{text("VIP%s", vip), vipLevelAtDoors(who) >= vip} : Membership();
}
/// A map's req_level, taken apart. It may ask for a stage of class change and for a level, as one number: 1080000 is stage 1 (1000000) and
/// the level 80000, which means 8 turns.
struct ReqParts {
  i64 main;        // the stage, such as 1000000; or the whole req_level, if that doesn't ask for a stage
  i64 extraLevel;  // the level that is needed in addition to the stage; 0: none
};
ReqParts partsOf(i64 req_level) {
  const bool isStage = req_level >= stageUnit;
  const i64 extraLevel = isStage ? req_level % stageUnit : 0;
  return {.main = req_level - extraLevel, .extraLevel = extraLevel};
}
Can levelGate(const BossMapData& map, const PlayerFacts& who) {
  const auto demand = levelDemand(map, who);
  const auto instead = membershipInsteadOfLevel(map, who);
  if (instead.held || demand.met) return {};
  if (!instead.name.empty()) return text("%s或%s", demand.text, instead.name);
  const bool asksForBoth = partsOf(map.req_level).extraLevel;  // then the text is like 12转且转职4阶, otherwise like 神力3阶可进入
  return asksForBoth ? demand.text : text("%s可进入", demand.text);
}
Can admits(const BossDemand& demand, i64 value) { return demand.held >= value ? Can() : text("%s可进入", demand.need); }
Can cardGate(i64 card, const PlayerFacts& who) { return hasCard(who, card) ? Can() : text("激活%s可进入", card == 1 ? "周卡" : "月卡"); }

/// Whether the player has the scrolls that the map asks for, if any. None is needed while an earlier one is still valid.
Can scrollGate(const BossMapData& map) {
  const i64 scroll = map.req_itemtype;
  const bool needsScroll = scroll && !isUsedItemMap(map.mapId) && !isUsedItemTime(map.mapId);
  if (!needsScroll || the<BagController>().getItemCount(scroll) >= map.scrolls()) return {};
  return lackOf(scroll, getItemName(scroll) + "不足");
}
/// Whether the player can pay for the entry: with challenge tokens or stamina, and with scrolls.
Can costGate(const BossMapData& map) {
  enum Spend { Tokens = 1, Stamina = 4 };
  if (map.spend_type == Tokens && getTzlData().current < map.spend_num) return "挑战令不足";
  if (map.spend_type == Stamina && getTlData().current < map.spend_num) return "体力不足";
  return scrollGate(map);
}
}  // namespace

MapDemand levelDemand(const BossMapData& map, const PlayerFacts& who) {
  const auto [main, extraLevel] = partsOf(map.req_level);  // a stage of class change and a level, or a single requirement
  const auto mainDemand = bossLevelDemand(map.kind(), main, who);
  const bool isMainMet = mainDemand.held >= main;
  if (!extraLevel) return {isMainMet, mainDemand.need};
  const auto level = bossLevelDemand(map.kind(), extraLevel, who);
  return {isMainMet && level.held >= extraLevel, text("%s且%s", level.need, mainDemand.need)};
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
  if (map->kind() == GBBOSS) return check_highBoss_enter(map);
  const auto [stage, extraLevel] = partsOf(map->req_level);
  // if the map asks for a stage and a level, says which of them the player lacks; the text of checkEnterBossMapLevel() doesn't
  const bool mustReachBoth = extraLevel && !membershipInsteadOfLevel(*map, myself()).held;
  if (mustReachBoth) {
    if (allLevel(myself()) < extraLevel) return "等级不足";
    if (changedStage(myself()) < stage) return "转职等级不足";
  }
  const Can can = checkEnterBossMapLevel(map);
  return can ? costGate(*map) : can;
}
bool canEnterAnyMap(BossType kind) {
  return std::ranges::any_of(getBossMapConfig(kind), [](auto& map) { return checkMapIsOpen(*map) && checkEnterBossMapLevel(*map); });
}
Can check_highBoss_enter(const BossMap& map, const PlayerFacts& who) {
  const bool isMet = map && check_level(map->req_level, who.character(OfPlayer)) && vipLevelAtDoors(who) >= map->req_vip &&
                     (!map->req_privilege || hasCard(who, map->req_privilege)) && getHighBossCount(*map, who).left() > 0;
  return isMet ? Can() : "未达到进入条件";
}

bool isCopyForPlayer(i64 mapId, OwnCopies copiedFor, const PlayerFacts& who) {
  if (who.mergeDay()) return false;
  const i64 day = who.openDay();
  if (day <= 3 && BossSystemConst::NEED_MIRROR_MAP_CONF(mapId)) return true;
  const bool countsFiveDayMaps = copiedFor == OwnCopies::FiveDays;
  return countsFiveDayMaps && day <= 5 && BossSystemConst::NEED_MIRROR_MAP_CONF_FIVE(mapId);
}

// --- what there is to spend

/// By how much the highest tier of sponsorship raises the limits of stamina and the like.
static i64 moreForSponsors(const PlayerFacts& who) {
  constexpr i64 tier = 5;
  return isSponsor(who, tier) ? 20 : 0;
}
static Found<TurnPostData> stageOf(const PlayerFacts& who) { return table<TurnPostData>().find(who.character(OfPlayer).zhuanZhiLevel); }

BossGauge getTlData(const PlayerFacts& who) {
  const auto stage = stageOf(who);
  const i64 limit = stage ? stage->phy_limit : 0;
  return {who.numbers(MODULE_TYPE_BOSS_COMMON)[BOSS_STAMINA],
          (limit ? limit : constants<CfgEtc>().boss_default_phy_power) + moreForSponsors(who)};
}
BossGauge getTzlData(const PlayerFacts& who) {
  constexpr i64 moreByTurn = 5;  // each turn of reincarnation raises the limit
  return {who.numbers(MODULE_TYPE_BOSS_COMMON)[BOSS_TOKENS],
          constants<CfgEtc>().km_value_max + moreByTurn * who.character(OfPlayer).metemLevel};
}
/// The strength for the ancient ruins.
BossGauge getSlData(const PlayerFacts& who) {
  const auto power = table<GodPowerData>().find(who.numbers(MODULE_TYPE_GOD_POWER)[GOD_POWER_LEVEL]);
  return {who.numbers(MODULE_TYPE_ANCIENT_BOSS)[ANCIENT_STRENGTH],
          constants<CfgEtc>().sl_default_value + (power ? power->add_sl_limit : 0) + moreForSponsors(who)};
}
/// The stamina for bosses of the otherworlds. Each of the two realms raises its limit once the player has opened it.
BossGauge getYJTLData(const PlayerFacts& who) {
  const auto& etc = constants<CfgEtc>();
  const bool isDreamOpen = who.numbers(MODULE_TYPE_SAMSARA)[SAMSARA_DREAM_OPEN] > 0;
  const bool isDemonRealmOpen = who.numbers(MODULE_TYPE_TJ_BOX_DAILY)[DEMON_REALM_OPEN] > 0;
  const i64 openRealms = i64(isDreamOpen) + i64(isDemonRealmOpen);
  return {who.numbers(MODULE_TYPE_BOSS_COMMON)[BOSS_OTHERWORLD_STAMINA],
          etc.boss_default_yj_phy + openRealms * etc.boss_add_yj_phy + moreForSponsors(who)};
}
double secondsPerStamina(const PlayerFacts& who) {
  const auto stage = stageOf(who);
  const i64 fasterByPercent = stage ? stage->phy_cd_reduce : 0;
  return double(constants<CfgEtc>().boss_phy_power_recover) * 100 / double(100 + fasterByPercent);
}
double secondsPerToken() { return double(constants<CfgEtc>().km_recovery_cd_secs); }

BossUses getHighBossCount(const BossMapData& map, const PlayerFacts& who) {
  const auto& uses = who.numbers(MODULE_TYPE_HIGH_BOSS);
  if (map.req_vip) return {uses[HIGH_BOSS_VIP_USES], map.total_times};
  if (map.req_privilege) return {uses[HIGH_BOSS_CARD_USES], map.total_times};
  return {uses[HIGH_BOSS_USES], map.total_times + uses[HIGH_BOSS_MORE_USES]};
}

Can hasHighBossUse(const BossMapData& map, const PlayerFacts& who) {
  if (getHighBossCount(map, who).left()) return {};
  const bool isForMembers = map.req_vip || map.req_privilege;
  return isForMembers ? "今日次数不足" : "次数不足";
}

BossUses getTqUseCount(i64 tier, const PlayerFacts& who) {
  return {.used = who.numbers(MODULE_TYPE_HIGH_BOSS)[PRIVILEGE_BOSS_USES + tier], .allowed = 1};
}
BossUses getRevives(const PlayerFacts& who) {
  return {who.numbers(MODULE_TYPE_SCZL)[BOSSES_REVIVED_TODAY], constants<CfgEtc>().reborn_boss_per_day};
}
Can mayReviveBosses(const PlayerFacts& who) { return isSponsor(who, BOSS_REVIVER) ? Can() : "赞助98元开启复活BOSS功能"; }
Can canReviveBoss(const PlayerFacts& who) {
  if (const Can can = mayReviveBosses(who); !can) return can;
  return getRevives(who).left() ? Can() : "今日已无复活BOSS次数";
}
bool isWantedToday(i64 series, i64 boss, const PlayerFacts& who) {
  const i64 map = getMapIdByBossId(boss);
  const i64 n = series == WANTED_BY_MOUNTS ? BossSystemConst::x_horse_map_2_index(map) : BossSystemConst::x_wings_map_2_index(map);
  return n && who.numbers(MODULE_TYPE_TJ_BOX_DAILY)[series] == wantedCode(n, boss);
}
AncientTasks::AncientTasks(const PlayerFacts& who) {
  const auto& numbers = who.numbers(MODULE_TYPE_ANCIENT_BOSS);
  const i64 current = std::max<i64>(1, numbers[ANCIENT_TASK]);
  const bool isCurrentDone = numbers[ANCIENT_TASK_STATE] == rewarded;
  done = isCurrentDone ? current : current - 1;
  isUnlocked = numbers[ANCIENT_UNLOCKED] == 1;
}
Can meetTheTqCondition(i64 tier, const PlayerFacts& who) {
  if (tier == 1) return vipLevelAtDoors(who) >= BossSystemConst::X_CFG(1).req_vip ? Can() : "VIP等级不足";
  const i64 card = tier - 1;  // 1: the week card, 2: the month card
  if (hasCard(who, card)) return {};
  return card == 1 ? "未开通周卡" : "未开通月卡";
}
Can canFightTqBoss(i64 tier, const PlayerFacts& who) {
  return getTqUseCount(tier, who).left() ? meetTheTqCondition(tier, who) : "挑战次数不足";
}

// --- entering without a scroll

/// The moment until which the player can enter the map by the scroll they have used; 0: they have used none.
i64 getUsedItemTime(i64 mapId) {
  const auto map = getMapDataByMapId(mapId);
  const bool isInAbyss = map && map->kind() == SHEN_YUAN_BOSS;  // these maps keep their moments elsewhere
  return myself().numbers(isInAbyss ? MODULE_TYPE_BOSS_DATA : MODULE_TYPE_BOSS_COMMON)[mapId];
}
bool isUsedItemTime(i64 mapId) { return the<GameData>().getServerTime() < double(getUsedItemTime(mapId)); }
bool isUsedItemMap(i64 mapId) { return the<BossSystemController>().needsNoScroll(mapId); }
