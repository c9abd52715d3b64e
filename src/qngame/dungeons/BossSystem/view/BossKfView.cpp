#include <ranges>

#include "core/data/gamedata.h"
#include "core/data/language.h"
#include "core/data/time.h"
#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/SystemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/world/Kuafu/messages.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"

namespace {
constexpr i64 villaMap = 2002;
constexpr i64 lord = 1;  // his place among the villa's bosses
using BossSystemConst::VillaBoss;

/// The page of the dragon villa. Its first boss comes at a fixed hour. Whoever kills it wins the villa for their camp, and it leaves a box
/// for every player.
class BossKfView : public BossBase {
  struct Line {
    W self, imgIcon, labBossLevel, labBossName, labTime;
  };
  struct {
    RowList<Line, const VillaBoss*> bossList;
    W modelNode, condition2, kfTips, kill, camp;
    LabelButton btnChallenge;
    AwardList dropList;
  } ui = bound();

 public:
  BossKfView() {
    onClick<&BossKfView::onClickBtnChallenge>(ui.btnChallenge.self);
    the<HudController>().setSeen(BUTTON_KUAFU);
    ask(Ask::closeADView{BUTTON_KUAFU});  // the bubble that invites to the villa
    ui.bossList.onDraw([](Line& line, const VillaBoss* boss) { drawLine(line, *boss); });
    ui.bossList.onSelect([this](const VillaBoss* boss) { showBoss(*boss); });
    constexpr size_t inSight = 3;
    std::vector<const VillaBoss*> all;
    for (auto& boss : BossSystemConst::BOSS_KF_LIST()) all.push_back(&boss);
    const auto red = std::ranges::find_if(all | std::views::take(inSight), [](auto* boss) { return isRed(*boss); });
    const size_t first = size_t(red - all.begin());
    ui.bossList.show(all);
    ui.bossList.selectAt(first < inSight ? first : 0);
  }
  void jump(std::span<const i64> path) override {
    selectByLevel(ui.bossList, path, [](auto* boss) { return getMonster(boss->monster_id)->level; });
  }

 private:
  static bool isOpen() { return ask(Ask::getKuafuActivity{crossServerSeason}); }
  static i64 stateOf(const VillaBoss& boss) { return bosses().getBossRefreshTime(boss.monster_id); }
  static bool waitsForItsHour(i64 state) { return state == BOSS_NOT_OUT || state == BOSS_KILLED; }
  static std::string timeOf(const VillaBoss& boss) {
    const auto back = revivalOf(boss.monster_id);
    if (boss.time_start.empty()) return back.isBack ? back.text : text("<font color='#ff0000'>%s</font>", back.text);
    if (!waitsForItsHour(stateOf(boss))) return "已刷新";
    const double left = Time::getTimeStampByStr(boss.time_start) - Time::now();
    return text("<font color = '#ff0000'>%s</font>", Time::getHMSByTime(left > 0 ? left : left + Time::day));
  }
  static bool isRed(const VillaBoss& boss) {
    if (!isOpen()) return false;
    const bool hasBoxWaiting = boss.isLord() && bosses().getShenLongBoxRed();
    return hasBoxWaiting || bosses().isVillaBossAlive(boss);
  }
  static void drawLine(Line& line, const VillaBoss& boss) {
    line.imgIcon->setPictureName(text("ui/boss_name/boss_head_%s.png", boss.monster_id));
    showBossName(line.labBossName, boss.monster_id);
    line.labBossLevel->setText(text("%s级", getMonster(boss.monster_id)->level));
    line.labTime->setText(text("<font align=right>%s</font>", timeOf(boss)));
    line.self->redDot = isRed(boss);
  }

  void showBoss(const VillaBoss& boss) {
    const auto drops = getDropShowData(boss.monster_id);
    showBossModel(ui.modelNode, boss.monster_id);
    ui.dropList.show(dropsOf(boss.monster_id));
    ui.kfTips->setText(drops ? lang(drops->desc_type) : "");
    tick();
  }
  void tick() override {
    ui.bossList.redraw();
    const auto chosen = ui.bossList.selected();
    if (!chosen) return;
    const auto& boss = **chosen;
    showOwner(boss.isLord() && stateOf(boss) != BOSS_ALIVE);  // the winners of the last fight, until the lord is back
    showButton(boss);
    ui.condition2->setText(hasBox(boss) ? text("<font align=center color = '#00ff00' >神龙宝箱已在神龙山庄(%s,%s)<br/>处刷新</font>",
                                               BossSystemConst::villaBoxX, BossSystemConst::villaBoxY)
                                        : placeOf(boss));
  }
  /// The button leads to the boss, or to the box that the lord has left. Once he is back, it leads to him again.
  void showButton(const VillaBoss& boss) {
    const bool isTaken = isKilledLord(boss) && bosses().isHaveGetShenLongBox(lord);
    const char* const goal = hasBox(boss) ? "前往开启" : "前往挑战";
    ui.btnChallenge.lab->setText(isTaken ? "已开启" : goal);
    ui.btnChallenge.self->setEnabled(!isTaken);
    ui.btnChallenge.self->grey = !isOpen();
    ui.btnChallenge.self->flash(hasBox(boss) && !isTaken);
  }
  static bool isKilledLord(const VillaBoss& boss) { return boss.isLord() && stateOf(boss) == BOSS_KILLED; }
  static bool hasBox(const VillaBoss& boss) { return isKilledLord(boss) && bosses().isHaveShowShenLongBox(lord); }
  /// Where a boss appears. For the lord, unless he has been killed, also what his fall brings.
  static std::string placeOf(const VillaBoss& boss) {
    if (!boss.hasPlace()) return "<font align=center>BOSS在神龙山庄随机位置刷出</font>";
    const auto place = text("<font align=center>BOSS在神龙山庄（%s,%s）刷出</font>", boss.x, boss.y);
    if (!boss.isLord() || isKilledLord(boss)) return place;
    return text("<font align=center>%s<br/>%s</font>", place, boss.tail_str);
  }
  void showOwner(bool shown) {
    const auto& system = the<SystemData>();
    constexpr i64 lastFight = 0;  // the key of the camp that has won the villa, and of the player who killed its lord
    const i64 owner = shown ? system.getSystemData(SYSTEMDATA_TYPE_SLSZ_DATA)[lastFight] : 0;
    ui.kill->setText(!owner ? ""
                            : text("<font align=left>本次击杀：<font color = '#00ff00' >%s</font></font>",
                                   system.getSystemStr(SYSTEMDATA_TYPE_SLSZ_DATA, lastFight)));
    const bool isOwnCamp = owner == ask(Ask::getCamp{the<MainPlayData>().server_id});
    const auto name = Color::getColorTxt(isOwnCamp ? "#00ff00" : "#ff0505", KFCAMP_NAME(owner));
    ui.camp->setText(!owner ? "" : text("<font align=left>占领阵营：%s</font>", name));
  }

  void onClickBtnChallenge() {
    const auto chosen = ui.bossList.selected();
    if (!chosen) return;
    if (!isOpen()) return refuse("神龙山庄合服后开启");
    const auto& boss = **chosen;
    const bool isThere = the<MainPlayData>().mapId == villaMap;
    const bool box = hasBox(boss);
    const auto begin = [box] { ask(Ask::setAIState{box ? AI_STATA_CAIJI : AI_STATA_KILLLMONSTER}); };
    if (!isThere) ask(Ask::enterKuaFuDragonMap{});
    if (!boss.hasPlace()) {
      the<TipController>().showTip("BOSS在神龙山庄随机位置刷出，请前往寻找");
    } else {
      const i64 x = box ? BossSystemConst::villaBoxX : boss.x;
      const i64 y = box ? BossSystemConst::villaBoxY : boss.y;
      const double journey = the<GameData>().isKuaFu() ? 1 : 3;  // seconds until the player has arrived in the villa
      bosses().delayToFindBoss(villaMap, x, y, begin, isThere ? 0 : journey);
    }
    if (isThere) bosses().closeBossPanelView();  // otherwise the page stays open: players may get a warning first, and press again
  }
};
const View<BossKfView> view{{.layout = "BossKFView"}};
}  // namespace
