/*
 * Draws one growth page from a Ride and its step, and sends the kind's advance request when the
 * page raises it. The page rules come from GrowthPage; what differs between kinds, such as
 * pictures, material and request, is read from kind.
 */
#include "core/ui/stars.h"
#include "qngame/Hero/Ride.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemData.h"

namespace {
class wingView : public GrowthPage<Ride> {
  struct {
    W btn_uplevel, act_btn, btn_add, level_lab, mode_name, fight_bg, star_bg, s_jjd_num, s_level_req, item_num_bg, s_full_level, s_showImg;
    AttributeRows curAtrrList, nextAtrrList;
  } ui = bound();

 public:
  wingView() {
    raises(ui.btn_uplevel);
    raises(ui.act_btn);
    ui.btn_add->clicked = [this] { refuse(kind.material); };
  }

 private:
  // A step without a next level has next 0 and step.top decides which widgets give way to the
  // full-level mark.
  void show(const Ride& now, const Step& step) override {
    const int job = int(characterOf(kind.hero).job);
    ui.fight_bg->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(step.now, job), .hideBg = true});
    ui.curAtrrList.show(step.now, job);
    ui.nextAtrrList.show(step.next, job);
    updataXingXing(ui.star_bg,
                   {.lit = now.star, .litPicture = std::string(kind.litStar), .unlitPicture = std::string(kind.star), .side = 40});
    ui.s_jjd_num->setText(text("%s：%s", getItemName(step.cost().itemtype), step.cost().text()));
    ui.s_level_req->setText(text("英雄等级：%s", step.levelAsked().text()));
    for (W only : {ui.s_jjd_num, ui.s_level_req, ui.item_num_bg, ui.btn_uplevel, ui.star_bg}) only->setVisible(!step.top);
    ui.s_full_level->setVisible(step.top);
    // At level 0 act_btn shows and btn_uplevel reads as activation; from level 1 act_btn is hidden
    // and the label turns to upgrading.
    ui.act_btn->setVisible(!step.level);
    ui.btn_uplevel->setText(step.level ? "升 级" : "激 活");
    // Stage, not level, picks the pictures, so they change every ten levels, for example from
    // level 10 to 11.
    ui.level_lab->setPictureName(text("common_jie_%s.png", now.stage));
    ui.mode_name->setPictureName(textOf(kind.name, now.stage));
    ui.s_showImg->loop(int(now.look + 100000000));
  }
  void raise(const Step&) override { kind.advance(); }
};
const GrowthPages<wingView> pages;
}  // namespace
