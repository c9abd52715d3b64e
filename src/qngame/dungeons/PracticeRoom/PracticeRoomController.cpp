/*
 * Decides who may enter a drill ground, works out what drill points are worth, and keeps the
 * player aware of points left unused. A map change and a change to the stored numbers both run the
 * same two steps: one refreshes the reminder icon, the other compares the points with the count
 * remembered from the previous call and may open the warning. The entry checks, the lookup of
 * grounds and the static award formula also serve the server code, so the forecast and the real
 * gain rest on the same arithmetic.
 */
#include "qngame/dungeons/PracticeRoom/PracticeRoomController.h"

#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "platform/os/userdefaults.h"
#include "qngame/dungeons/PracticeRoom/constData/PracticeRoomConst.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Experience.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/leaving.h"

using namespace PracticeRoomConst;
static const Controller<PracticeRoomController> controller{187};
static const HudNotice unspent{ChatViewTips::drillPoints, "练功房", "PracticeRoomBaseView"};
static constexpr std::string_view reminder = "lgfValue";  // the name of a setting: 1 on, 2 off
enum { On = 1, Off = 2 };

Can DrillGroundData::admits(const PlayerFacts& who) const {
  const auto& player = who.character(OfPlayer);
  // The level comes first, so a player who lacks both level and VIP rank hears about the level.
  if (player.getAllLevel() < req_min_level) return "角色等级不满足进入条件";
  return player.getAttr(ROLEATTRIB_VIP_LEVEL) < req_vip_level ? "VIP1即可进入" : Can();
}

Can DrillGroundData::canEnter(const PlayerFacts& who, i64 pointsBrought) const {
  if (const Can can = admits(who); !can) return can;
  const bool hasPoints = pointsBrought || who.numbers(MODULE_TYPE_VALUE_TYPE)[VALUE_DRILL_POINTS];
  return hasPoints ? Can() : "练功点不足，无法进入";
}

PracticeRoomController::PracticeRoomController() {
  receive<&PracticeRoomController::drill_gorund_consume>();
  listen<&PracticeRoomController::onMap, &PracticeRoomController::onModule>();
  redDots<&PracticeRoomController::isJiaoChangRed>(this);
}
// The server sends this only after a stay that used at least one point.
void PracticeRoomController::drill_gorund_consume(const s2c::drill_gorund_consume& m) { open(Open::JiaoChangResultView{m}); }
void PracticeRoomController::onMap(const Event::MapChange&) {
  checkJiaochangQP();  // shows or hides the reminder of unused points
  warnWhenFull();
}
void PracticeRoomController::onModule(const Event::ModuleInfoChange& e) {
  if (e.type != MODULE_TYPE_VALUE_TYPE) return;
  checkJiaochangQP();
  warnWhenFull();
}
/// Warns the player once when there is hardly room for more drill points. Players in a dungeon or a war are warned afterwards.
void PracticeRoomController::warnWhenFull() {
  constexpr i64 nearlyFull = Max_JingLi * 9 / 10;
  // Returns before `points` is updated, so the count from outside survives: 800 before a dungeon
  // and 950 inside still count as a rise on the way out.
  if (isActivityMap(the<MainPlayData>().mapId)) return;
  const i64 now = the<MainPlayData>().getJingLi();
  // Empty on the first call after a reset, so a player who starts at 950 gets no warning. The new
  // count is stored even if reminders are off, and that rise isn't reported later.
  const auto last = std::exchange(points, now);
  // With a limit of 1000 the mark is 900: going from 899 to 900 warns, from 900 to 950 doesn't.
  const bool hasFilled = last && *last < nearlyFull && now >= nearlyFull;
  const bool wantsReminders = getIsLGFRedTips();
  if (hasFilled && wantsReminders && TransportUtil::is_open_sys(SYS_PRACTICE_ROOM)) the<ViewManager>().open("JingLiFullView");
}

/// Shows or hides the icon on the main screen that reminds of unused points.
void PracticeRoomController::checkJiaochangQP() {
  auto& hud = the<HudController>();
  const bool reminds = getIsLGFRed();
  if (reminds && TransportUtil::is_open_sys(SYS_PRACTICE_ROOM))
    hud.addMainTipIcon(unspent.icon);
  else
    hud.removeMainTipIcon(unspent.icon);
}
bool PracticeRoomController::isJiaoChangRed() const { return the<MainPlayData>().getJingLi() >= Show_HUD_JingLi; }
bool PracticeRoomController::canShowJiaoChangTask() const { return the<MainPlayData>().getJingLi() >= Show_TASK_JINGLI; }
bool PracticeRoomController::isInJiaoChangMap() const { return isDrillMap(the<MainPlayData>().mapId); }
/// Turns the reminders of unused points on or off.
void PracticeRoomController::setIsLGFRedTips(bool on) {
  the<UserDefaults>().setInteger(reminder, on ? On : Off);
  the<UserDefaults>().flush();
  // Neither listener reacts to a changed setting, so the icon is refreshed here.
  checkJiaochangQP();
}
// A player who has never chosen gets reminders.
bool PracticeRoomController::getIsLGFRedTips() const { return the<UserDefaults>().getInteger(reminder, On) != Off; }

i64 PracticeRoomController::getAwardExp(i64 base, i64 turns, i64 expUnit) {
  // nth() counts from 1, hence turns + 1. Turns outside the table add nothing to the base.
  const i64 rate = turns >= 0 && size_t(turns) < x_user_level_rate.size() ? nth(x_user_level_rate, turns + 1) : 0;
  constexpr i64 most = 1'000'000'000'000;
  // Multiplies before dividing to keep small amounts: 12 turns and a unit of 30000 add 1200 *
  // 30000 / 10000 = 3600. The cap on the unit keeps the product within 64 bits.
  return base + rate * within(expUnit, 0, most) / 10000;
}
i64 PracticeRoomController::getAwardExp(i64 base) const {
  return getAwardExp(base, the<MainPlayData>().metemLevel, AWARD_COUNT(TASK_PRIZE_TYPE_EXP));
}
const DrillGroundData& PracticeRoomController::getLgfConfByMap(i64 map) {
  const auto all = table<DrillGroundData>().all();
  const auto own = std::ranges::find(all, map, &DrillGroundData::map_id);
  // Needs a table with at least one row.
  const auto& groundForVips = all.back();  // stands in on all other maps
  return own == all.end() ? groundForVips : *own;
}
PracticeRoomController::Prediction PracticeRoomController::getPreExpAndLevel(i64 map, i64 points) const {
  Prediction ahead{.exp = points * getAwardExp(getLgfConfByMap(map).base_exp)};
  const auto& me = the<MainPlayData>();
  i64 left = ahead.exp + me.exp;
  // A need of 0 marks the end of the level table. Experience that exactly meets the need isn't yet
  // a level: with 1000 needed, 1000 gives none and 1001 gives one.
  for (i64 need = expToNextLevel(me.level); need && left > need; need = expToNextLevel(me.level + ahead.levels)) {
    left -= need;
    ++ahead.levels;
  }
  return ahead;
}

/// Whether there is no gift left to take today.
bool PracticeRoomController::isgetRCAward() const {
  const bool getsNoneYet = the<MainPlayData>().metemLevel < MRJL_OPEN_LEVEL;
  const bool hasTaken = the<MainPlayData>().getModuleData(MODULE_TYPE_DAILY_VIM, DAILY_VIM_TAKEN) > 0;
  // True also before the first turn, so the page checks the turns separately before it shows the
  // gift button.
  return getsNoneYet || hasTaken;
}
void PracticeRoomController::showLgdfullTip() {
  the<TipController>().showConfirm({.text = "<font align=center>当前练功点已超过上限，是否前往练功房练功？</font>",
                                    .onFirst = [] { TransportUtil::goToPlace(entranceOfDrillGrounds); },
                                    .firstText = "确定",
                                    .secondText = "取消"});
}
