#include "core/data/language.h"
#include "core/ui/format.h"
#include "core/ui/sample.h"
#include "core/ui/stars.h"
#include "core/ui/view.h"
#include "qngame/dungeons/RiChangFuBen/constData/RiChangFuBenConst.h"
#include "qngame/dungeons/RiChangFuBen/view/experience.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Guides.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/ExpTask/ExpTask.h"

/// The windows of the experience dungeon: its floors, the result of a run, and the ways to claim its experience.
namespace {
using namespace RiChangFuBenConst;
const std::string toMembership = TransportUtil::wayTo(SYS_VIP, 1);  // the page that shows what each VIP level brings
/// Offers to lead the player to the page where they can buy VIP levels.
void offerVip(BaseView& from, const std::string& why) {
  the<TipController>().showConfirm(&from, {.text = text("<font align = 'center'>%s</font>", why),
                                           .onFirst = [&from] { TransportUtil::leave(from, TransportUtil::toRecharge); },
                                           .firstText = "前往升级"});
}

/// The list of floors, with the button for the next run. The NPC who opens it also leads to the demon-slaying tasks.
class LyfmView : public BaseView {
  struct Floor {
    W lot, exp, req;
  };
  struct {
    RowList<Floor, i64> pgv1;
    W rlab1, rlab2, rlab3, btn_enter, btnFloors, btnSkill, btnVip, btnExpTask;
  } ui = bound();
  static constexpr i64 floorCount = 15;
  static constexpr i64 inSight = 4;  // how many floors the page shows at once
  ExpFloors floors;

 public:
  LyfmView() {
    using Me = LyfmView;
    listen<&Me::onFacts>();
    onClick<&Me::enter>(ui.btn_enter);
    onClick<&Me::goToMembership>(ui.rlab2);
    onClick<&Me::openFloors>(ui.btnFloors);
    onClick<&Me::openSkill>(ui.btnSkill);
    onClick<&Me::showRunsByVip>(ui.btnVip);
    onClick<&Me::huntDemons>(ui.btnExpTask);
    constexpr i64 rules = 481;
    ui.rlab3->setText(lang(rules));
    ui.pgv1.onDraw([this](Floor& row, i64 floor) { draw(row, floor); });
  }
  void updateView() {
    floors = fuben().getExpFloors();
    ui.btn_enter->setText(floors.canSweep() ? "一键扫荡" : "立即挑战");
    ui.btn_enter->setEnabled(floors.canEnter());
    ui.btnExpTask->grey = !ExpTasks(myself()).canHunt;
    const i64 left = fuben().getExpFubenLeft();
    ui.rlab1->setText(text("今日剩余：<font color = '%s'>%s</font>", left > 0 ? "#00ff00" : "#ff0000", left));
    const std::string hint = left ? "" : vipHint();
    ui.rlab2->setText(hint);
    ui.rlab2->setVisible(!hint.empty());
    ui.pgv1.show(floorsInSight(floors.cleared, inSight, floorCount));
  }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }
  void draw(Floor& row, i64 floor) {
    const auto data = table<ExpFuBenData>().find(floor);
    if (!data) return;
    const bool isReached = the<MainPlayData>().getAllLevel() >= data->req_zs;
    const char* colour = isReached ? "#bc991f" : "#646463";
    if (floors.cleared >= floor) colour = "#e0c06b";
    row.lot->setText(text("<font align = 'left' color = '%s'>第%s层</font>", colour, data->lot));
    row.exp->setText(text("<font align = 'left' color = '%s'>满星通关经验：%s</font>", colour, data->total_exp));
    row.req->setText(text("<font align = 'left' color = '%s'>(%s)</font>", colour, getReqLevelStr(data->req_zs)));
  }
  /// Names the next VIP level that gives more runs a day, but none above VIP6.
  std::string vipHint() const {
    constexpr i64 lastNamed = 6;
    const i64 vip = the<MainPlayData>().vipLevel;
    const i64 runs = vipTimes(vip, &VipRuns::exp_fuben_times);
    for (i64 level = vip + 1; level <= lastNamed; ++level)
      if (const i64 more = vipTimes(level, &VipRuns::exp_fuben_times) - runs; more > 0)
        return text("<font align = 'center'> <font color = #ff0000>VIP%s</font>可再%s%s次</font>", level,
                    floors.canSweep() ? "扫荡" : "挑战", more);
    return "";
  }
  void enter() {
    if (const Can can = hasExpRun(myself()); !can) return refuse(can);
    if (floors.canSweep())
      send<c2s::user_sao_dang_exp_fb>(highestCleared);
    else
      fuben().showFubenEnterEffect({.func = enterNextFloor, .level = floors.next});
    close();
  }
  void goToMembership() { TransportUtil::leave(*this, toMembership); }
  void openFloors() {
    close();
    the<ViewManager>().open("ExpFuben");
  }
  void huntDemons() {
    if (ExpTasks(myself()).canHunt) close();
    goOnWithExpTask();
  }
  void openSkill() { the<ViewManager>().open("LyfmSkilActiveView"); }
  void showRunsByVip() {
    std::string lines = "<font align = 'center'>每日历练次数</font>";
    for (auto& vip : runsByVipLevel())
      lines += text("<br/><font align = 'center'><font color = #ff0000>VIP%s</font>：%s次</font>", vip.level, vip.runs);
    open(Open::LyfmTipsView{.dest = lines, .callback = [this] { close(); }}, this);
  }
};
const View<LyfmView> floorsView{{.style = Style::Modal}};

/// Shows how much experience a run has earned and, if the floor had more to give, how much the player has missed.
class LyfmResultView : public BaseView {
  struct {
    W earned, lost, lostLab, stars, full, btnClose, btn_reset;
  } ui = bound();

 public:
  LyfmResultView() {
    onClick<&LyfmResultView::openReward>(ui.btnClose);
    onClick<&LyfmResultView::giveUpExperience>(ui.btn_reset);
  }
  void updateView() {
    const bool guided = expCopy(EXP_COPY_GUIDED) == 1;
    const i64 earned = expCopy(EXP_COPY_EARNED);
    const i64 stars = expCopy(EXP_COPY_STARS);
    // the run with a guide always counts as perfect
    const i64 lost = guided ? 0 : std::max<i64>(expOf(expCopy(EXP_COPY_FLOOR)) - earned, 0);
    const bool isPerfect = !lost;
    if (guided) ask(Ask::startDoEvent{NoviceConst::guide_expRun});
    ui.earned->setText(std::to_string(earned));
    ui.lost->setText(std::to_string(lost));
    for (W w : {ui.lost, ui.lostLab, ui.btn_reset}) w->setVisible(!isPerfect);
    ui.btn_reset->flash(!isPerfect);
    root().setIntParam("glory", isPerfect);  // rays of light behind the window
    ui.btnClose->flash(isPerfect);
    updataXingXing(ui.stars, {.lit = isPerfect ? 5 : stars, .count = 5, .litPicture = "exp_xx_big.png"});
    ui.full->setVisible(isPerfect || stars >= 5);
    if (!isPerfect) return;
    ui.full->opacity = 0;
    ui.full->runAction(Action::sequence(
        {Action::together({Action::fadeIn(0.3), Action::scaleTo(0.3, 1.8)}), Action::delay(0.3), Action::scaleTo(0.3, 1)}));
  }

 private:
  void openReward() {
    the<ViewManager>().open("LyfmRewardView");
    close();
  }
  /// Gives up what the run has earned, and leads to the NPC, who lets the player fight the same run again. Before the server has answered,
  /// the NPC would still offer the experience instead.
  void giveUpExperience() {
    constexpr bool wasAsked = false;  // this window doesn't ask whether the player is sure, as the page ExpFuben does
    send<c2s::exp_copy_change>(wasAsked);
    restUntilAnswer({ui.btn_reset}, [this] {
      close();
      fuben().backToExpNpc();
    });
  }
};
const View<LyfmResultView> resultView{{.style = Style::Modal}};

/// The ways to claim the experience of a run: once for free, or several times as much for a price.
class LyfmRewardView : public BaseView {
  struct Row {
    W title, exp, img7, price, img_btn;
  };
  struct {
    RowList<Row, const Claiming*> rows;
  } ui = bound();
  const i64 vip = the<MainPlayData>().vipLevel;
  const bool guided = expCopy(EXP_COPY_GUIDED) == 1;
  Timer back;  // closes the window a moment after the claim, and leads back to the NPC

 public:
  LyfmRewardView() {
    listen<&LyfmRewardView::onFacts>();
    ui.rows.onDraw([this](Row& row, const Claiming* claim) { draw(row, *claim); });
  }
  void updateView() { ui.rows.show({&claims[0], &claims[1], &claims[2]}); }

 private:
  void onFacts(const Event::FactsChange&) {
    const bool isUnclaimed = fuben().getLyfmViewByState();
    if (isUnclaimed) ui.rows.redraw();  // after the claim, the rows stay as they are until the window closes
  }
  void draw(Row& row, const Claiming& claim) {
    const i64 price = guided ? 0 : claim.price;
    const bool isMember = guided || vip >= claim.vip;
    const bool enough = the<MainPlayData>().has(YuanBao, price);
    const auto coloured = [&](const std::string& words) {
      return text("<font align = 'center' color = %s>%s</font>", enough ? "#00ff00" : "#ff0505", words);
    };
    row.title->setPictureName(text("lyfm_%s_bet.png", claim.multiple));
    row.title->setText(std::string(claim.title));
    row.exp->setText(coloured(text("经验：%s", std::to_string(expCopy(EXP_COPY_EARNED) * claim.multiple))));
    row.price->setText(price ? coloured(std::to_string(price)) : "<font align = 'center'>免费领取</font>");
    row.img7->setVisible(price > 0);
    row.img_btn->setText(isMember ? "领  取" : text("VIP%s领取", claim.vip));
    row.img_btn->setEnabled(!guided || claim.multiple == bestClaim->multiple);
    row.img_btn->clicked = [this, &claim, button = row.img_btn] { take(claim, button); };
  }
  void take(const Claiming& claim, W button) {
    if (guided) {  // only the best claim's button is enabled then
      send<c2s::take_copy_exp>(bestClaim->multiple);
      return close();
    }
    if (vip < claim.vip)
      return offerVip(*this, text("VIP等级达到<font color = '#ff0000'>VIP%s</font>可领取%s倍奖励", claim.vip, claim.multiple));
    if (!the<MainPlayData>().has(YuanBao, claim.price)) return the<TipController>().showTipsGetItem(YuanBao);
    send<c2s::take_copy_exp>(claim.multiple);
    restUntilAnswer({button}, [this, button] {
      const bool isStillUnclaimed = fuben().getLyfmViewByState();
      if (isStillUnclaimed) return;  // the server has refused
      button->rest(1);               // until the window has closed
      back = after(0.5, [this] {
        close();
        fuben().backToExpNpc();
      });
    });
  }
};
const View<LyfmRewardView> rewardView{{.style = Style::Modal}};

/// Sells the fire skill.
class LyfmSkilActiveView : public BaseView {
  struct {
    W price, btn_active, btnClose;
  } ui = bound();
  Call callback;

 public:
  LyfmSkilActiveView() {
    listen<&LyfmSkilActiveView::onFacts>();
    onClick<&LyfmSkilActiveView::leave>(ui.btnClose);
    onClick<&LyfmSkilActiveView::buy>(ui.btn_active);
  }
  void updateView(const Open::LyfmSkilActiveView& how) {
    callback = how.callback;
    show();
  }

 private:
  void onFacts(const Event::FactsChange&) { show(); }
  void show() {
    ui.price->setText(setTextColorExp(std::to_string(LYFM_YV_CONDITION), the<MainPlayData>().has(YuanBao, LYFM_YV_CONDITION)));
    const bool bought = expCopy(EXP_COPY_MAGIC);
    ui.btn_active->setEnabled(!bought);
    ui.btn_active->setText(bought ? "已激活" : "激  活");
  }
  void leave() {
    if (callback) callback();
    close();
  }
  void buy() {
    if (the<MainPlayData>().vipLevel < LYFM_VIP_CONDITION)
      return offerVip(*this, text("等级达到<font color = '#ff0000'>VIP%s</font>可激活炼狱火海技能", LYFM_VIP_CONDITION));
    if (!the<MainPlayData>().has(YuanBao, LYFM_YV_CONDITION)) return the<TipController>().showTip("元宝不足");
    send<c2s::active_exp_copy_magic>();
    restUntilAnswer({ui.btn_active}, ifChanges([] { return expCopy(EXP_COPY_MAGIC); },
                                               [this] {
                                                 close();
                                                 the<TipController>().showTip("炼狱火海已激活");
                                               }));
  }
};
const View<LyfmSkilActiveView> skillView{{.style = Style::Modal}};

/// A text about VIP levels, with a button that leads to them.
class LyfmTipsView : public BaseView {
  struct {
    W dest, btn_qx, btn_goVip;
  } ui = bound();
  Call callback;

 public:
  LyfmTipsView() {
    onClick<&LyfmTipsView::close>(ui.btn_qx);
    onClick<&LyfmTipsView::toVip>(ui.btn_goVip);
  }
  void updateView(const Open::LyfmTipsView& how) {
    callback = how.callback;
    ui.dest->setText(how.dest);
  }

 private:
  void toVip() {
    if (callback) callback();
    TransportUtil::leave(*this, toMembership);
  }
};
const View<LyfmTipsView> notice{{.order = UI_ORDER_TIP, .style = Style::Modal}};
const Sample sample{Open::LyfmTipsView{
    .dest = "<font align = 'center'>每日历练次数</font><br/><font align = 'center'><font color = #ff0000>VIP3</font>：4次</font>"}};
}  // namespace
