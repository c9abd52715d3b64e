/*
 * Tells the client which daily dungeons the player can enter and how many runs are left, and opens
 * the matching windows. Clicks on the two NPCs and the server's result messages lead to window
 * openings. The answers are worked out afresh from the numbers kept for the player and from the
 * config tables, so apart from the selected type no state is held here. Material dungeons are
 * addressed by a type, which mapOf() turns into a map before a table or a count is read. The
 * server also calls gradeOf(), vipTimes() and hasExpRun(), so a change to these changes what it
 * permits.
 */
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"

#include "core/ui/view.h"
#include "qngame/dungeons/RiChangFuBen/constData/RiChangFuBenConst.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/shared/world/ways.h"
#include "qngame/world/NpcView/messages.h"

static const Controller<RiChangFuBenController> controller{113};
static const HudNotice runsLeft{ChatViewTips::materials, "材料副本", "RCFubenBaseView",
                                [] { return the<RiChangFuBenController>().hasRunsLeft(); }};
static const NpcSpeaker npcs{[](i64 npc) {
  using namespace RiChangFuBenConst;
  if (npc == expNpc)
    the<RiChangFuBenController>().talkToExpNpc();
  else if (npc == materialNpc)
    the<RiChangFuBenController>().exitFuben();  // despite its name, opens the window of the material dungeons
  else
    return false;
  return true;
}};
/// While all dungeons of an NPC are closed to the player, says when the first of them opens.
static const Doorkeeper doors{[](i64 npc) -> std::string {
  using namespace RiChangFuBenConst;
  if (npc == expNpc) {
    const auto floors = RiChangFuBenController::getExpFloors();
    // Entry is refused only while no floor is cleared, because a cleared floor could be swept. So
    // `next` is 1 here, and the table must have that row.
    return floors.canEnter() ? "" : text("经验副本%s开启", getReqLevelStr(table<ExpFuBenData>().find(floors.next)->req_zs));
  }
  if (npc != materialNpc) return "";
  // The list is sorted by the level of the first grade, so if its front is closed, the others are,
  // too.
  const auto first = gradeOf(RiChangFuBenController::getStaticData().front().map_id, 1);
  const auto level = check_level(first ? first->req_level : 0);
  return level ? "" : text("材料副本%s", level.opensAt());
}};

Found<MaterialBossData> gradeOf(i64 map, i64 grade) {
  // `grade` is a place among the map's rows, counted from 1, and isn't compared with their
  // `level`. The rows must therefore stand in order of grade, without gaps.
  const auto grades = table<MaterialBossData>().group(map);
  return hasPlace(grades, grade) ? &nth(grades, grade) : nullptr;
}

RiChangFuBenController::RiChangFuBenController() {
  receive<&RiChangFuBenController::exp_copy_end, &RiChangFuBenController::exp_copy_sao_dang_result,
          &RiChangFuBenController::material_fb_result>();
}

bool RiChangFuBenController::refuseToTravel() const {
  constexpr i64 lastOrdinaryTemplate = 10000;
  const auto& me = the<MainPlayData>();
  if (me.map_template_id <= lastOrdinaryTemplate && !isActivityMap(me.mapId)) return false;
  the<TipController>().showTip("<font color='#ff0000'>当前场景无法直接跳转场景，请先退出</font>");
  return true;
}
void RiChangFuBenController::showFubenEnterEffect(FubenEntry entry) {
  // On a refusal the entry is dropped, so its func never sends the request.
  if (refuseToTravel()) return;
  closeOnArrival();
  open(Open::FubenEnterEffect{std::move(entry)});
}
void RiChangFuBenController::exitFuben() { the<ViewManager>().open("RCFubenBaseView"); }
void RiChangFuBenController::showResult() { the<ViewManager>().open("LyfmResultView"); }

i64 vipTimes(i64 vipLevel, std::optional<i64> VipRuns::* key) {
  const VipRuns* own = nullptr;
  // The last row that fits wins, so the rows must rise by vip_level. With rows for levels 1, 3 and
  // 5, level 4 gets the row of 3 alone, not a sum. Below the first row the result is 0, not
  // `ifEmpty`.
  for (auto& row : table<VipRuns>("VipPrivilegeData").all())
    if (row.vip_level <= vipLevel) own = &row;
  constexpr i64 ifEmpty = 1;  // what an empty column stands for
  return own ? (own->*key).value_or(ifEmpty) : 0;
}
i64 RiChangFuBenController::getTheVipAddTimes(std::optional<i64> VipRuns::* key) const {
  return vipTimes(the<MainPlayData>().vipLevel, key);
}

// ---- the experience dungeon

static i64 expCopy(ExpCopy key) { return the<MainPlayData>().getModuleData(MODULE_TYPE_EXP_COPY, key); }
i64 expRunsLeft(const PlayerFacts& who) {
  const i64 vip = who.character(OfPlayer).getAttr(ROLEATTRIB_VIP_LEVEL);
  const i64 runsADay = RiChangFuBenConst::freeExpRuns + vipTimes(vip, &VipRuns::exp_fuben_times);
  return runsADay - who.numbers(MODULE_TYPE_EXP_COPY)[EXP_COPY_USED];
}
Can hasExpRun(const PlayerFacts& who) { return expRunsLeft(who) > 0 ? Can() : "今日次数已用完，提升vip获得更多次数"; }
ExpFloors RiChangFuBenController::getExpFloors() {
  const i64 cleared = expCopy(EXP_COPY_HIGHEST);
  const i64 next = cleared + 1;
  const auto row = table<ExpFuBenData>().find(next);
  // Past the top floor there is no row, so it must be tested first. With 10 floors cleared, an
  // eleventh that asks for 25 and a player at 21, this is false, and the player can only sweep.
  const bool hasLevel = row && the<MainPlayData>().getAllLevel() >= row->req_zs;
  return {.cleared = cleared, .next = next, .hasLevel = hasLevel, .isTop = !row};
}
// Unclaimed experience comes first, since the server refuses another run until it is claimed.
void RiChangFuBenController::talkToExpNpc() { the<ViewManager>().open(getLyfmViewByState() ? "LyfmRewardView" : "LyfmView"); }
void RiChangFuBenController::backToExpNpc() {
  if (getExpFubenLeft() > 0) dispatch(Event::NPCClicked{RiChangFuBenConst::expNpc});
}
// This works even for a run without a kill, because the server then stores 1 instead of 0.
bool RiChangFuBenController::getLyfmViewByState() const { return expCopy(EXP_COPY_EARNED) > 0; }
bool RiChangFuBenController::isMaxStarPass() const {
  const auto floor = table<ExpFuBenData>().find(expCopy(EXP_COPY_FLOOR));
  const bool hasResult = getLyfmViewByState();
  // Without `hasResult`, an unknown floor would pass with 0 >= 0. If 10 of 11 foes fall on a floor
  // worth 72000000, the server stores 6545454 * 10 = 65454540, which isn't enough.
  return hasResult && expCopy(EXP_COPY_EARNED) >= (floor ? floor->total_exp : 0);
}

// ---- the material dungeons

void RiChangFuBenController::material_fb_result(const s2c::material_fb_result& m) {
  open(Open::DungeonResultView{
      {.success = m.is_succ, .awards = asListed(m.item_types, m.item_nums), .title = "材料副本", .exitText = "确  定"}});
}

static std::span<const MaterialBossData> gradesOf(i64 map) { return table<MaterialBossData>().group(map); }
std::vector<RiChangFuBenController::MaterialFuben> RiChangFuBenController::getStaticData() {
  std::vector<MaterialFuben> all;
  // `key` is the place in FB_MAP_ID and survives the sort, while a type is the place after it. If
  // map 403 opened first, it would have type 1 but key 3.
  for (i64 map : RiChangFuBenConst::FB_MAP_ID) all.push_back({i64(all.size()) + 1, map});
  std::ranges::stable_sort(all, {}, [](auto& each) {
    const auto grades = gradesOf(each.map_id);
    return grades.empty() ? 0 : grades[0].req_level;
  });
  return all;
}
/// The map of a material dungeon; 0: there is none of that type.
static i64 mapOf(i64 type) {
  const auto all = RiChangFuBenController::getStaticData();
  return hasPlace(all, type) ? nth(all, type).map_id : 0;
}
static i64 usedToday(i64 type) { return the<MainPlayData>().getModuleData(MODULE_TYPE_MATERIAL_BOSS, mapOf(type)); }

i64 RiChangFuBenController::getAllCount(i64 type) const {
  const auto grades = gradesOf(mapOf(type));
  // An empty `times` adds nothing, unlike an empty VIP column, which adds one run. The server
  // computes the same sum before it lets the player in.
  return grades.empty() ? 0 : getTheMaterialAllTimes(grades[0].times.value_or(0));
}
i64 RiChangFuBenController::getLeft(i64 type) const { return getAllCount(type) - usedToday(type); }
bool RiChangFuBenController::canEnter(i64 type) const {
  const auto first = gradeOf(mapOf(type), 1);
  // Only the first grade's level is tested; for the grade that the player picks, the server
  // decides.
  return first && getLeft(type) > 0 && check_level(first->req_level);
}
/// Whether the player can enter any material dungeon now. As long as they can, an icon on the main screen leads there: these dungeons give
/// most of the materials for mounts and wings, and players easily miss the NPC in the town who lets them in.
bool RiChangFuBenController::hasRunsLeft() const {
  // Types have no gaps, so the first one without a map ends the loop.
  for (i64 type = 1; mapOf(type); ++type)
    if (canEnter(type)) return true;
  return false;
}
i64 RiChangFuBenController::getAllCLFBCount() const {
  i64 runsPerDay = 0;
  for (i64 type = 1; mapOf(type); ++type) runsPerDay += getAllCount(type);
  return runsPerDay;
}
/// How many runs through the material dungeons the player has used up today.
i64 RiChangFuBenController::getAllCLFBCostCount() const {
  i64 runsUsed = 0;
  for (i64 type = 1; mapOf(type); ++type) runsUsed += usedToday(type);
  return runsUsed;
}
/// The highest grade that the player has cleared, or has the level for.
i64 RiChangFuBenController::getCurMaxStage(i64 type) const {
  const i64 map = mapOf(type);
  const auto grades = gradesOf(map);
  if (grades.empty()) return 1;
  // The result is at least 1, even if the player can't enter yet. With grade 3 beaten and the
  // level for grade 5 it is 5; with the level for grade 2 only, it stays 3.
  i64 highest = std::max<i64>(1, the<MainPlayData>().getModuleData(MODULE_TYPE_MATERIAL_BOSS, clearedGradeKey(map)));
  for (auto& grade : grades)
    if (check_level(grade.req_level)) highest = std::max(highest, grade.level);
  return highest;
}
i64 RiChangFuBenController::setGetCLFBSelectIndex(std::optional<i64> type) { return selected = type.value_or(selected); }
