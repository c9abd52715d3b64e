/*
 * Shows the player's level of god power and lets the player raise it. GrowthPage hands show the
 * current facts and the next step, and show redraws stars, figure, demands, attributes and skill
 * from them. Both buttons are registered with raisesBy, and raise sends the request to the server.
 * The page stores no level of its own, so a new level appears with the next call of show.
 */
#include "core/data/levels.h"
#include "core/ui/format.h"
#include "core/ui/stars.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/growth/PanGu/GodPower.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/InfoPanels.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/FirstLevelGuide.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/TierPicture.h"
#include "qngame/shared/growth/TierStar.h"

namespace {
/// The page of god power.
class PanGuShenLiView : public GrowthPage<GodPower> {
  // The asleep widget gets this effect once, in the constructor; imgAnim gets it anew in each show
  // above level 0.
  static constexpr int figure = 78972;
  struct {
    W btnLevelUp, act_btn, img_getAccess, guide_layer, asleep, imgJie, xxBG, reqStr, fightBG, imgAnim, skill, skillTitle, skill_item;
    AttributeRows attrList_1, attrList_2;
  } ui = bound();

 public:
  PanGuShenLiView() {
    raisesBy(ui.btnLevelUp);
    raisesBy(ui.act_btn);
    addEffect(ui.asleep, figure);
    constexpr i64 sources = 10561;
    ui.img_getAccess->clicked = [this] { showSources(ui.img_getAccess, sources); };
  }
  void onClose() override {
    if (guide.hasGuided()) ask(Ask::markNovice{NoviceConst::guide_PanGuShenLi});  // done even if the player hasn't taken the first step
  }

 private:
  void show(const GodPower& now, const Step& step) override {
    guide.show(NoviceConst::guide_PanGuShenLi, step, ui.guide_layer);
    const auto [tier, star] = getLvstr(step.level);
    showTier(ui.imgJie, tier);
    updataXingXing(ui.xxBG, {.lit = star, .raisedEffect = 79459, .side = 34});
    ui.imgAnim->loop(0);  // removes the figure
    if (step.level) addEffect(ui.imgAnim, figure);
    ui.btnLevelUp->setVisible(step.level > 0);  // the first level has a button of its own
    ui.btnLevelUp->setText(step.top ? "已满级" : "升  级");
    if (step.top) ui.btnLevelUp->setEnabled(false);
    ui.reqStr->setText(step.top ? "" : demandsOf(now, step));
    showGains(step);
  }
  // Call this only below the top level, as show does: back() needs a list that isn't empty, and
  // the samsara demand must be its last entry.
  static std::string demandsOf(const GodPower& now, const Step& step) {
    const Demand& samsara = step.demands.back();
    // The text gives only the tiers, without the stars. Its colour follows met(), not a comparison
    // of the two printed tiers.
    const auto reached = text("%s重/%s重", getLunHuiJieAndStar(now.samsara).tier, getLunHuiJieAndStar(samsara.need).tier);
    return text("<font color='#c8af97'>神力进阶丹:</font>%s     <font color='#c8af97'>轮回等级:</font>%s", step.cost().text(),
                setTextColorExp(reached, samsara.met()));
  }
  void showGains(const Step& step) {
    // Level 0 borrows the row of level 1, so a player who hasn't begun sees what the first level
    // gives. The skill parts below test step.level itself and stay hidden or empty then.
    const auto row = rowOfLevel(table<GodPowerData>(), std::max<i64>(1, step.level));
    const int job = int(the<MainPlayData>().job);
    const int hero = int(the<MainHeroData>().job);
    const i64 mine = row->attributesFor(OfPlayer, job);
    ui.attrList_1.show(mine, job);
    // These are the rows that the call of show above has just built, so the order of the two
    // matters.
    auto words = ui.attrList_1.data();
    words.insert(words.begin(), {.name = "<font color='#cf44e8'>神力上限：</font>", .value = std::to_string(row->add_sl_limit)});
    ui.attrList_1.RowList::show(std::move(words));  // the same rows, with the limit of god power before them
    ui.attrList_2.show(row->attributesFor(OfHero, hero), hero);
    // Only the player's attributes count here; those of the hero are listed but not added.
    ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(mine, job)});
    ui.skill->setVisible(step.level > 0);
    ui.skillTitle->setText(step.level ? text("盘古神力Lv.%s", row->magic_level) : "");
    ui.skill_item->own<widgetSkill>().updateSkill(step.level ? row->magic_type : 0, row->magic_level);
  }
  void raise(const Step&) override { send<c2s::up_god_power_lv>(); }
  FirstLevelGuide guide;
};
const GrowthPages<PanGuShenLiView> pages;
}  // namespace
