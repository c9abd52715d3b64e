/*
 * One page class serves both the player and the hero; `kind` tells them apart. The page base hands
 * show() the current step, from which the two panels, the cost and the buttons are filled. A press
 * on a button ends in raise(), which merely sends a request, so the page shows a new realm after
 * the server has granted it.
 */
#include "core/data/config.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/growth/JingJie/Breakthrough.h"
#include "qngame/growth/JingJie/JingJieController.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/growth/FirstLevelGuide.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// What the current and the next realm give, and what the breakthrough needs.
class JingJieView : public GrowthPage<Breakthrough> {
  struct Panel {
    W self, name, stage, step, next_title, attrBG_1, attrBG_2, fightBG;
  };
  struct {
    W btnUp, act_btn, getPic, btnYL, guide_layer, roleNode, pic_6, req_value, req_item;
    Panel leftBG, rightBG;
  } ui = bound();
  FirstLevelGuide guide;

 public:
  JingJieView() {
    raisesBy(ui.btnUp);
    raisesBy(ui.act_btn);
    celebratesBy(Success::Burst);
    constexpr i64 usualWays = 10217;
    // The step is read at the click, so the window names the item that the breakthrough costs by
    // then.
    ui.getPic->clicked = [this] { showSourcesOf(ui.getPic, getStep().cost().itemtype, usualWays); };
    ui.btnYL->clicked = [this] { open(Open::JingJiePreview{.showType = kind.preview}); };
  }
  void onClose() override {
    guide.end();
    if (guide.hasGuided()) ask(Ask::startToDoTask{});  // the guide made the player pause
  }

 private:
  void show(const Breakthrough&, const Step& step) override {
    guide.show(kind.guide, step, ui.guide_layer);
    ui.btnUp->setEnabled(step.level > 0 && !step.top);  // the first level has a button of its own
    ui.btnUp->setText(step.top ? "已满级" : "突  破");
    showPanel(ui.leftBG, step.level, step.attrId);
    // At the last realm this still fills the right panel for a level that doesn't exist; the loop
    // below hides it.
    showPanel(ui.rightBG, step.level + 1, step.nextAttrId);
    for (W w : {ui.rightBG.self, ui.pic_6, ui.roleNode}) w->setVisible(!step.top);
    showRole(ui.roleNode, characterOf(kind.hero).playerId);
    ui.req_value->setText(step.top ? "" : powerOf(step));
    ui.req_item->setText(step.top ? ""
                                  : text("<font align=center>消耗%s:%s</font>", getItemName(step.cost().itemtype), step.cost().text()));
    if (!step.top) return;
    // The left panel now stands alone and moves to the middle: in a page 900 wide, a panel of 400
    // gets x = 250.
    ui.leftBG.self->x = (root().width - ui.leftBG.self->width) / 2;
    ui.leftBG.next_title->setPictureName("jingjie_text_3.png");
  }
  std::string powerOf(const Step& step) const { return text("<font align=center>%s:%s</font>", kind.power, step.powerAsked().text()); }
  // Fills one side for any level, including 0. The job must be that of the character shown, since
  // attributes and fight value depend on it.
  void showPanel(Panel& p, i64 level, i64 attributes) {
    const int job = int(characterOf(kind.hero).job);
    p.name->setPictureName("");
    p.name->loop(int(JingJieController::getJingJieTitleEffectByType(level)));
    p.stage->setText(numberOfStage(realmStageOf(level)));
    p.step->setText(level > 0 ? text("第%s层", toChineseNumber(layerOf(level))) : "");
    // Used when there is no attribute id. Level 0 then says that no breakthrough was made yet,
    // while a higher level leaves both texts empty.
    const TwoTexts none{level ? "" : "尚未突破", ""};
    const auto lines = attributes ? getTheTwoAttrFormatStr(attributes, {.job = job}) : none;
    p.attrBG_1->setText(lines.first);
    p.attrBG_2->setText(lines.second);
    p.fightBG->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(attributes, job), .hideBg = true});
  }
  void raise(const Step&) override { sendFor<c2s::up_jing_jie_level, c2s::hero_up_jing_jie_level>(kind.hero); }
};
const GrowthPages<JingJieView> pages;
// The tabs refer to the pages by view name, so these names must stay the same as those of the two
// pages.
const TabWindow window{{.name = "JingJieBaseView", .sys_id = {SYS_JINGJIE}, .red_dot = 100160000},
                       Frame::Window,
                       "境    界",
                       {{"主角", "JingJieView", 100161000}, {"英雄", "HeroJingJieView", 100187000, {SYS_HERO}}}};
}  // namespace
