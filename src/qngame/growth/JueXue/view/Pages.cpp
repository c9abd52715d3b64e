#include "core/ui/format.h"
#include "core/ui/stars.h"
#include "core/ui/tabs.h"
#include "qngame/growth/JueXue/JueXueController.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/FirstLevelGuide.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// clang-format off
const TabWindow window{{.name = "JueXueBaseView", .sys_id = {SYS_JUEXUE}, .red_dot = 100030000}, Frame::Window, "绝    学", {
        {"血牛", "JueXueView", 100031000, {SYS_JUEXUE, 1}},
        {"金刚", "JueXueView", 100032000, {SYS_JUEXUE, 2}},
        {"强攻", "JueXueView", 100033000, {SYS_JUEXUE, 3}},
        {"圣体", "JueXueView4", 100034000, {SYS_JUEXUE, 4}}}};
// clang-format on

/// The page of a line: its tier and stars, the price of the next level, and what both levels give to the player and the hero. The first
/// three lines share a page. A guide leads new players to the first level.
class JueXueView : public GrowthPage<JueXue> {
  struct {
    W btn_up, act_btn, btn_add, btnSkill, guide_layer, title, tier, art, stars, reqbg, lab_essence, lab_level, lab_max, chatBg, fightBg,
        arrow, heroArrow;
    AttributeRows curAtrrList, curNext, nextAtrrList, heroNext;
  } ui = bound();

 public:
  JueXueView() {
    raisesBy(ui.btn_up);
    raisesBy(ui.act_btn);
    ui.btnSkill->clicked = [this] { open(Open::JueXueSkillView{getStep().place}); };
    tellsToHold(ui.btn_up, ui.chatBg);
    ui.btn_add->clicked = [this] {
      constexpr i64 noUsualWays = 0;  // not needed: each kind of essence has ways of its own
      if (!offerEssence()) showSourcesOf(ui.btn_add, JueXueConst::JH_GET_ID(getStep().place), noUsualWays);
    };
  }
  void changPageIndex(i64 index) override { choose(std::clamp(index, kind.first, kind.last)); }
  void onClose() override {
    guide.end();
    if (guide.hasGuided()) ask(Ask::startToDoTask{});  // the guide made the player pause
  }

 private:
  void show(const JueXue&, const Step& step) override {
    guide.show(NoviceConst::guide_juexue_xn + step.place - 1, step, ui.guide_layer);
    ui.btnSkill->setVisible(JueXueConst::JXSKILL_REQ_ITEM(step.place) != 0);
    ui.btnSkill->redDot = the<JueXueController>().checkJueXueSkillRed(step.place);
    const auto [tier, star] = getLvstr(step.level);
    ui.title->setText(std::string(JueXueConst::JUEXUENAME[step.place - 1]));
    ui.art->setPictureName(text("juexue_%s.png", step.place));
    ui.tier->setText(text("%s阶%s星", tier, star));
    updataXingXing(ui.stars, {.lit = star, .raisedEffect = burstOn(step.place), .side = 34, .of = step.place});
    for (W ofNextLevel : {ui.reqbg, ui.arrow, ui.heroArrow}) ofNextLevel->setVisible(!step.top);
    ui.btn_up->setVisible(!step.top && step.level);  // the first level has a button of its own
    ui.lab_max->setVisible(step.top);
    if (!step.top) showDemands(step);
    showGains(step);
  }
  /// The effect on a star that was just reached. It differs between the page that the first three lines share and that of the last line.
  static int burstOn(i64 line) {
    constexpr int onSharedPage = 79854, onLastPage = 79459;
    return line < JueXueConst::JUEXUE_NUM ? onSharedPage : onLastPage;
  }
  void showDemands(const Step& step) {
    const Demand& essence = step.demands.front();
    const auto held = text("%s/%s", getFormatNum(essence.have), getFormatNum(essence.need));
    ui.lab_essence->setText(essence.need ? text("%s精华：%s", ui.title->text, setTextColorExp(held, essence.met())) : "第一级不需要精华");
    ui.lab_level->setText("需求等级：" + step.levelAsked().text());
  }
  void showGains(const Step& step) {
    const int job = int(the<MainPlayData>().job);
    const int hero = int(the<MainHeroData>().job);
    ui.fightBg->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(step.attrId, job)});
    // Despite their names, the first two lists are about this level, for the player and for the hero. The others are about the next one.
    ui.curAtrrList.showNow(step, job);
    ui.nextAtrrList.showNow(step, hero);
    ui.curNext.show(step.nextAttrId, job);
    ui.heroNext.show(step.nextAttrId, hero);
  }

  /// Offers to use the essence in the bag before the player looks for more. Returns whether there is any.
  bool offerEssence() {
    const auto items = the<BagController>().getItemDataByTypeId(JueXueConst::JH_GET_ID(getStep().place));
    if (items.empty()) return false;
    const Item item = items.front();
    the<TipController>().showConfirm({.text = text("背包中有%s×%s，是否全部使用？", getItemNameTxt(item.item_type), item.item_num),
                                      .onFirst = [item] { the<BagController>().useItem(item, item.item_num); }});
    return true;
  }
  void raise(const Step& step) override { send<c2s::up_god_weapon_level>(step.place); }
  void refused(const Step& step) override {
    const bool lacksEssence = !step.demands.empty() && !step.demands.front().met();
    if (lacksEssence && offerEssence()) return;
    GrowthPage::refused(step);
  }
  FirstLevelGuide guide;
};
const GrowthPages<JueXueView> pages;
}  // namespace
