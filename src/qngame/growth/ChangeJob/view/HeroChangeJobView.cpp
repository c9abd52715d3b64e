/*
 * Adapts the common class change page to the hero, with a strip of eleven stages, title pictures
 * by job, and a button for rewards that are claimed apart from the change itself. The base draws
 * first, and show() then sets the hero's title, stage picture and reward button over it. The
 * reward shown, its item and the claim all come from the same ClassChange.
 */
#include "qngame/growth/ChangeJob/ChangeJobController.h"
#include "qngame/growth/ChangeJob/view/ClassChangePage.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The hero's class change: reached tasks count at once, and the player claims the rewards one by one.
class HeroChangeJobView : public ClassChangePage {
  // Separate from the base's private `ui`. Both hold imgCurName, so the one who writes last
  // decides its lettering.
  struct {
    W btnGet, imgCurName, imgCurStage;
  } ui = bound();

 public:
  HeroChangeJobView() {
    // The layout is shared with the player's page, so the hero's own button has to be switched on
    // here.
    ui.btnGet->setVisible(true);
    onClick<&HeroChangeJobView::takeReward>(ui.btnGet);
  }

 private:
  void show(const ClassChange& now, const Step& step) override {
    // Must run first: its showTitle() also sets the lettering of imgCurName, and would undo the
    // hero's picture.
    ClassChangePage::show(now, step);
    const i64 job = the<MainHeroData>().job;
    ui.imgCurName->lettering = ChangeJobController::getViewTitleImgByType(job, now.stage);
    ui.imgCurStage->setPictureName(text("cj_stage_%s.png", now.stage));
    const auto& reward = now.reward;
    ui.btnGet->setText(buttonText(reward));
    ui.btnGet->flash(bool(reward.can));
    ui.btnGet->grey = !reward.can;
  }
  static std::string buttonText(const ClassChange::Reward& reward) {
    if (reward.can) return "立即领取";
    // Compares the reason word for word. If that text changes where it is made, a full hero gets
    // the words for a stage instead.
    if (reward.can.why == "已满级") return reward.can.why;
    return text("%s阶领取", reward.stage);
  }
  StageLook getStageLook(i64 stage) const override {
    const bool isOfJob = stage >= 2 && stage <= 5;  // all jobs share the pictures of other stages
    // For job 3, stage 4 gives cj_title_3_4.png, while stage 7 gives cj_title_0_7.png.
    return {.back = stage == shown().stage ? "cj_pic_5.png" : "cj_pic_6.png",
            .name = text("cj_title_%s_%s.png", isOfJob ? the<MainHeroData>().job : 0, stage)};
  }
  Strip getStrip() const override {
    constexpr i64 count = 11, highestFirst = 5;  // the strip never begins with a higher stage: it would have gaps at its end
    // Stage 8 begins at 3 and shows 3 to 13. Stage 2 would begin at -3 and is moved to 1; stage 12
    // would begin at 7 and is moved to 5.
    const i64 firstWithStageInMiddle = shown().stage - count / 2;
    return {within(firstWithStageInMiddle, 1, highestFirst), count};
  }
  std::string getGains(const Step&) const override { return ""; }
  std::vector<Item> getAwards() const override {
    const auto& who = the<MainHeroData>();
    // An item of 0 means that there is no reward to show, so the list stays empty.
    if (!shown().reward.item) return {};
    return {{.item_type = getMainPlayerEquip(shown().reward.item, {who.job, who.sex})}};
  }
  void takeReward() { request<c2s::hero_take_lw_equip>(ui.btnGet, shown().reward.can); }
  void leadTo(const Task& task, W) override { TransportUtil::leave(getWindow(), task.jump); }
  void raise(const Step&) override { send<c2s::hero_finish_turn_post>(); }
};
const GrowthPages<HeroChangeJobView> page{ClassChange::kinds[1], {.layout = "ChangeJobView"}};
}  // namespace
