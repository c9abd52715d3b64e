#include "core/data/language.h"
#include "core/ui/format.h"
#include "core/ui/stars.h"
#include "core/ui/view.h"
#include "qngame/dungeons/RiChangFuBen/constData/RiChangFuBenConst.h"
#include "qngame/dungeons/RiChangFuBen/view/experience.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/WorldData.h"

/// The page with the first ten floors of the experience dungeon side by side, and the result of the last run.
namespace {
using namespace RiChangFuBenConst;
/// The experience of a floor, rounded down to two digits.
std::string shortExp(i64 floor) {
  constexpr bool withoutDecimals = true;
  return getFormatNum(numbPosCeilOrFloor(expOf(floor), 2), withoutDecimals);
}

class ExpFuben : public BaseView {
  struct Icon {
    W imgIcon, imgPass, imgSelected, labStage, labExp, labReq, line;
  };
  struct Fight {
    W self, desc, times, fightStart, saodangBtn;
  };
  struct Result {
    W self, tag, desc, labRechallengeTips, btnGetExp, btnReChallenge, btnStars;
  };
  struct VipLine {
    W self;
  };
  struct VipPanel {
    W self;
    RowList<VipLine, RunsOfVipLevel> pgvVIP;
  };
  struct {
    W title, rlabVip, btnHelp;
    RowList<Icon, i64> strip;
    Fight fight;
    Result result;
    VipPanel vipPanel;
  } ui = bound();
  static constexpr i64 floorCount = 10;  // on this page
  static constexpr i64 inSight = 6;      // how many of them it shows at once
  static constexpr i64 shownBefore = 2;  // how many of these come before the selected floor
  ExpFloors floors;
  i64 selected = 0;

 public:
  ExpFuben() {
    using Me = ExpFuben;
    listen<&Me::onFacts>();
    onClick<&Me::toggleVip>(ui.rlabVip);
    onClick<&Me::toggleVip>(ui.vipPanel.self);
    onClick<&Me::help>(ui.btnHelp);
    onClick<&Me::challenge>(ui.fight.fightStart);
    onClick<&Me::sweep>(ui.fight.saodangBtn);
    onClick<&Me::openReward>(ui.result.btnGetExp);
    onClick<&Me::challengeAgain>(ui.result.btnReChallenge);
    onClick<&Me::showStars>(ui.result.btnStars);
    ui.strip.onDraw([this](Icon& icon, i64 floor) { draw(icon, floor); });
    ui.vipPanel.pgvVIP.onDraw([](VipLine& line, const RunsOfVipLevel& vip) {
      line.self->setText(text("<font color='%s'>VIP%s：每日挑战次数提升至%s次</font>",
                              the<MainPlayData>().vipLevel >= vip.level ? "#39a82a" : "#a78f6c", vip.level, vip.runs));
    });
    ui.vipPanel.self->setVisible(false);
    the<GlobalController>().queryModuleInfo(MODULE_TYPE_EXP_COPY);  // onFacts() shows the answer
  }
  void updateView() {
    floors = fuben().getExpFloors();
    selected = within(floors.canFight() ? floors.next : floors.cleared, 1, floorCount);
    ui.title->setText(text("第%s层", toChineseNumber(selected)));
    ui.strip.show(floorsInSight(selected - shownBefore, inSight, floorCount));
    const bool hasResult = fuben().getLyfmViewByState();  // whether experience of the last run waits to be claimed
    ui.result.self->setVisible(hasResult);
    ui.fight.self->setVisible(!hasResult);
    if (hasResult)
      showResult();
    else
      showFight();
  }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }
  void draw(Icon& icon, i64 floor) {
    const auto row = table<ExpFuBenData>().find(floor);
    const auto mayEnter = check_level(row ? row->req_zs : 0);
    icon.line->setPictureName(floor <= floors.cleared ? "a_expfb_line_2.png" : "a_expfb_line_1.png");
    icon.line->height = floor <= floors.cleared ? 26.f : 6.f;
    icon.imgPass->setVisible(floor <= floors.cleared);
    icon.imgSelected->setVisible(floor == selected);
    icon.labStage->setText(std::to_string(floor));
    icon.imgIcon->setPictureName(mayEnter ? getMonsterCircleIcon(nth(EXP_FB_MONSTERS, floor)) : "a_expfb_lock.png");
    icon.labExp->setText(text("<font align=center color='%s'>%s</font>", mayEnter ? "#22cc52" : "#959595", shortExp(floor)));
    icon.labReq->setText(mayEnter ? "" : mayEnter.need);
  }
  void showResult() {
    const i64 lastFloor = expCopy(EXP_COPY_FLOOR);
    const i64 floor = lastFloor ? lastFloor : floors.cleared;  // if the floor of the last run is unknown, the highest one counts
    const i64 earned = expCopy(EXP_COPY_EARNED);
    const i64 lost = std::max<i64>(expOf(floor) - earned, 0);
    ui.result.btnReChallenge->setVisible(lost > 0);
    ui.result.labRechallengeTips->setVisible(lost > 0);
    ui.result.tag->setPictureName(lost ? "a_expfb_tag_1.png" : "a_expfb_tag_2.png");
    ui.result.tag->setText(lost ? "尚有遗漏" : "完美通关");
    ui.result.desc->setText(
        text("累计经验：%s<br/>损失经验：%s", Color::getGreenTxt(std::to_string(earned)), Color::getRedTxt(std::to_string(lost))));
  }
  void showFight() {
    const bool sweeps = floors.cleared && !floors.canFight();
    const i64 floor = sweeps ? floors.cleared : floors.cleared + 1;
    const i64 left = fuben().getExpFubenLeft();
    ui.fight.fightStart->setVisible(!sweeps);
    ui.fight.fightStart->setEnabled(floors.canFight());
    ui.fight.saodangBtn->setVisible(sweeps);
    ui.fight.saodangBtn->setEnabled(floors.canSweep());
    ui.fight.desc->setText(
        text("<font color='#eec22a'>【挑战】</font>完美通关<font color='#00aa00'>第%s层</font>可获得<font "
             "color='#00aa00'>%s</font>经验",
             floor, shortExp(floor)));
    ui.fight.times->setText(text("<font align=center>剩余次数:%s次</font>", setTextColorExp(std::to_string(left), left > 0)));
  }

  /// Fights for the next floor. Players who can't do that see the button for sweep() instead.
  void challenge() {
    floors = fuben().getExpFloors();
    const bool needsLevel = !floors.isTop && !floors.hasLevel;
    if (needsLevel) return offerSweep();  // the player has cleared a floor since the button was shown
    if (const Can can = hasExpRun(myself()); !can) return refuse(can);
    if (ask(Ask::isCarrigingCar{})) return the<TipController>().showTip("正在押镖中");
    enterNextFloor();
    closeOnArrival();  // closes the other windows later, but this one closes at once
    close();
  }
  /// Says which level the next floor needs, and offers to sweep the highest cleared one instead.
  void offerSweep() {
    const auto row = table<ExpFuBenData>().find(floors.next);
    const auto level = getReqLevelStr(row ? row->req_zs : 0);
    the<TipController>().showMessage(
        this, {.text = text("<font align=center>%s开启难度%s副本挑战<br/>点击立即扫荡当前副本</font>", level, floors.next),
               .onOk = [this] { sweep(); },
               .okText = "立即扫荡",
               .title = ""});
  }
  void sweep() { request<c2s::user_sao_dang_exp_fb>(ui.fight.saodangBtn, hasExpRun(myself()), highestCleared); }
  void openReward() { the<ViewManager>().open("LyfmRewardView"); }
  void showStars() { the<ViewManager>().open("ExpFubenResultView"); }
  void challengeAgain() {
    the<TipController>().showConfirm(this, {.text = "重新挑战不扣除次数,但将清空当前挑战进度,是否确定重新挑战？",
                                            .onFirst =
                                                [this] {
                                                  close();
                                                  constexpr bool wasAsked = true;
                                                  send<c2s::exp_copy_change>(wasAsked);
                                                },
                                            .title = ""});
  }
  void help() { the<TipController>().showTextTips(lang(384)); }
  void toggleVip() {
    auto levels = runsByVipLevel();
    std::ranges::reverse(levels);  // the highest VIP level comes first
    constexpr float perLine = 24, edges = 88;
    const float lines = perLine * float(levels.size());
    ui.vipPanel.pgvVIP->setSize(ui.vipPanel.pgvVIP->width, lines);
    ui.vipPanel.self->setSize(ui.vipPanel.self->width, lines + edges);
    ui.vipPanel.pgvVIP.show(std::move(levels));
    ui.vipPanel.self->setVisible(!ui.vipPanel.self->visible);
  }
};
const View<ExpFuben> page{{.style = Style::Prop}};

/// The result of the last run. The player claims its experience here, or repeats the run.
class ExpFubenResultView : public BaseView {
  struct {
    W earned, lost, stars, btnClose, btn_reset;
  } ui = bound();

 public:
  ExpFubenResultView() {
    onClick<&ExpFubenResultView::claim>(ui.btnClose);
    onClick<&ExpFubenResultView::giveUpExperience>(ui.btn_reset);
  }
  void updateView() {
    const i64 earned = expCopy(EXP_COPY_EARNED);
    const i64 stars = expCopy(EXP_COPY_STARS);
    ui.earned->setText(std::to_string(earned));
    ui.lost->setText(std::to_string(std::max<i64>(expOf(expCopy(EXP_COPY_FLOOR)) - earned, 0)));
    updataXingXing(ui.stars, {.lit = stars, .count = 5});
    ui.btn_reset->setVisible(stars < 5);
  }

 private:
  void claim() {
    constexpr i64 single = 1;  // the multiple that is free
    send<c2s::take_copy_exp>(single);
    leave();
  }
  /// Gives up what the run has earned. The server then lets the player fight the same run again, which the NPC offers.
  void giveUpExperience() {
    constexpr bool wasAsked = false;  // this window doesn't ask whether the player is sure, as the page ExpFuben does
    send<c2s::exp_copy_change>(wasAsked);
    leave();
  }
  /// Returns to the NPC only after the answer. Before it, the NPC would offer experience that is already being claimed.
  void leave() {
    restUntilAnswer({ui.btnClose, ui.btn_reset}, [this] {
      close();
      dispatch(Event::NPCClicked{expNpc});
    });
  }
};
const View<ExpFubenResultView> lastRun{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
}  // namespace
