/*
 * Fills the page on which the player raises the martial soul, and a small view that presents the
 * soul at its stage. The page redraws itself in show() from the current step, while a change of
 * one of the soul's skills redraws just the skill list and the attributes. Skills are addressed by
 * an index from 1, which the list, the tip view and the flying book share. The field
 * skillOfFlyingBook links the flight to the drawing: it keeps a new skill grey until its book has
 * arrived.
 */
#include "core/data/config.h"
#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "core/ui/stars.h"
#include "qngame/growth/HeroEnlivener/HeroEnlivenerController.h"
#include "qngame/growth/HeroEnlivener/MartialSoul.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/FirstLevelGuide.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/TierPicture.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Skill/SkillController.h"

namespace {
using namespace HeroEnlivenerConst;
constexpr i64 linkToPacks = 93000002;  // leads to the soul's gift packs

// A skill that isn't known counts as level 0 here, whereas drawSkill() treats it as level 1.
SoulBonus getSoulBonus() {
  const auto known = the<SkillController>().getHeroSkillInfo(shielding);
  return soulBonusOf(known ? known->level : 0);
}

/// The page of the martial soul: its figure, its three skills, and what the next star costs and gives.
class HeroEnlivenerView : public GrowthPage<MartialSoul> {
  struct Skill {
    W item_bg, skill_icon, name;
  };
  struct {
    W imgAnim, imgName, titlePic, xxBG, imgJie, reqStr, btnLevelUp, act_btn, guide_layer, asleep, ys_des, fightBG, tuisong, icon, iconbg,
        ggClose;
    AttributeRows attrText_1;
    RowList<Skill, i64> skill_act_list;
  } ui = bound();

 public:
  HeroEnlivenerView() {
    using Me = HeroEnlivenerView;
    listen<&Me::onSkill>();
    raisesBy(ui.btnLevelUp);  // a press on this button raises the soul
    raisesBy(ui.act_btn);
    onClick<&Me::hideOffer>(ui.ggClose);
    constexpr i64 firstStage = 1;
    // Filled once, since this picture shows stage 1 whatever step the soul has; show() doesn't
    // touch it.
    showSoul(ui.asleep, firstStage);
    ui.iconbg->clicked = [] { TransportUtil::jump(linkToPacks); };
    ui.skill_act_list.onDraw([this](Skill& slot, i64 index) { drawSkill(slot, index); });
    ui.skill_act_list.onClick([](i64 index) { open(Open::HeroEnlivenerTipView{index}); });
  }
  // The path starts with the index of a skill, from 1; the tip view clamps an index outside its
  // range. An empty path leaves the page as it is.
  void jump(std::span<const i64> path) override {
    if (!path.empty()) open(Open::HeroEnlivenerTipView{path.front()});
  }
  void onShow() override {
    constexpr i64 turns = 3;
    // Hides the offer first, since it may still be visible from an earlier showing whose
    // conditions no longer hold.
    hideOffer();
    // isGetAllWHLB says whether all of these packs are sold out.
    const bool isOffered = the<MainPlayData>().metemLevel >= turns && !ask(Ask::isGetAllWHLB{}) && TransportUtil::isOpenLink(linkToPacks);
    if (!isOffered) return;
    ui.icon->setPictureName(std::string(TransportUtil::linkOf(linkToPacks)->icon));
    constexpr int shine = 79144;
    ui.iconbg->loop(shine);
    constexpr double untilOffer = 3;  // seconds after the page has opened
    offerAppears = after(untilOffer, [this] { appear(ui.tuisong, 0.6, 60); });
  }
  void onClose() override {
    // Closing the page matters only if the guide has run. The player may have closed it without
    // activating the soul; then the guide ends, but no effect is shown.
    if (!guide.hasGuided()) return;
    the<HeroEnlivenerController>().firstActive();  // ends the guide
    const bool isActivated = the<MainHeroData>().npLevel != 0;
    if (isActivated) the<TipController>().showEffect(JIE_TO_MODEL.front());  // shows the new soul
  }

 private:
  void show(const MartialSoul& soul, const Step& step) override {
    // Stage 0 is a soul that isn't activated: the name then says so and the title has no text.
    const auto [stage, star] = getLvstr(step.level);
    guide.show(NoviceConst::guide_WuHun, step, ui.guide_layer);
    ui.skill_act_list.show({1, 2, 3});
    ui.imgName->setPictureName(text("hys_level_%s.png", stage));
    ui.imgName->setText(stage ? "武魂" : "武魂未激活");
    ui.titlePic->setPictureName(HeroEnlivenerController::getHeroYuanShenTitleImgByLevel(step.level));
    ui.titlePic->setText(stage ? text("%s阶", stage) : "");
    showSoul(ui.imgAnim, stage);
    showTier(ui.imgJie, stage);
    updataXingXing(ui.xxBG, {.lit = star, .raisedEffect = 79459, .side = 34});
    ui.btnLevelUp->setVisible(step.level > 0);  // the first level has a button of its own
    ui.btnLevelUp->setText(step.top ? "已满级" : "升  级");
    if (step.top) ui.btnLevelUp->setEnabled(false);
    constexpr std::string_view wordColour = "#c8af97";
    const std::string ofWhat = Color::getColorTxt(wordColour, soul.asksStage ? "转职等级：" : "主角等级：");
    // At the top nothing more is asked, so the text is empty. Otherwise the price stands in the
    // first row and the required level below it.
    ui.reqStr->setText(step.top ? ""
                                : text("%s<br/>%s%s", priceText(step.price(), {.own = true, .number = getFormatNum, .words = wordColour}),
                                       ofWhat, step.levelAsked().text({.own = true})));
    showGains(step);
  }
  /// Shows the soul's attributes; before its first star, those that the first star will give.
  void showGains(const Step& step) {
    const int job = int(the<MainHeroData>().job);
    const i64 id = step.level ? step.attrId : step.nextAttrId;
    const auto bonus = getSoulBonus();
    auto entries = getTheAttrFormatTable(id, {.job = job});
    for (auto& entry : entries) {
      // The skill's bonus goes to the recovery alone, so the other entries stay as they were
      // formatted.
      if (entry.key != Attr::np_recover) continue;
      // this page shows the recovery as the tables have it, not in the unit of other pages
      const double storedRecovery = entry.low / getAttributeShowValue2(entry.key, 1);
      // Rounds down before adding the bonus: a stored 12.7 with a bonus of 5 is shown as 17.
      entry.low = std::floor(storedRecovery) + double(bonus.recovery);
    }
    ui.attrText_1.show(entries, {.job = job});
    // Takes step.attrId, not id: before the first star the rows above preview the next step, but
    // the fight value stays that of the current one.
    ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(step.attrId, job), .hideBg = true});
    // The text below names max_np times the bonus factor, rounded down: 1001 with a factor of 1.1
    // gives 1101. Without attribute data it names 0.
    const auto gains = getAttributeData(id, job);
    ui.ys_des->setText(text("激活武魂后，英雄可吸收<font color='#00ff00'>%s点</font>怪物造成的伤害，武魂等级越高恢复速度越快！",
                            gains ? std::floor((*gains)[Attr::max_np] * bonus.factor) : 0.0));
  }
  void raise(const Step&) override { send<c2s::hero_up_yuanshen_level>(); }

  void drawSkill(Skill& slot, i64 index) const {
    const auto& soul = the<HeroEnlivenerController>();
    const i64 skill = nth(HEROENLIVENER_GOD_SKILL_INDEX, index).skill;
    const auto known = the<SkillController>().getHeroSkillInfo(skill);
    // An unknown skill borrows the row and the pictures of level 1, so that it can be shown in
    // grey: the second one gets hys_skill_name2_1.png.
    const i64 level = known ? known->level : 1;
    const auto row = getShownSkill(skill, level);
    const bool isBookUnderWay = skill == skillOfFlyingBook;
    // A skill that was just learnt is already active, but stays grey while its book is still
    // flying.
    const bool lit = soul.isPassivesActive(index) && !isBookUnderWay;
    slot.item_bg->setPictureName(level == SOUL_SKILL_MAX_LEVEL ? "common_circle_bg_2.png" : "common_circle_bg_1.png");
    slot.skill_icon->setPictureName(std::string(row->icon));
    slot.skill_icon->grey = !lit;
    slot.skill_icon->flash(soul.checkCanActHeroEnlivenerSkill(index));
    slot.name->setText(lit ? text("%s Lv.%s", row->name, level) : std::string(row->name));
    slot.name->lettering = text("hys_skill_name%s_%s.png", index, level);
    slot.name->grey = !lit;
  }
  void onSkill(const Event::SkillInfoChange& e) {
    const auto skill = std::ranges::find(HEROENLIVENER_GOD_SKILL_INDEX, e.magic_type, &SoulSkill::skill);
    // The event comes for other skills too; those that don't belong to the soul change nothing
    // here.
    if (skill == HEROENLIVENER_GOD_SKILL_INDEX.end()) return;
    const auto known = the<SkillController>().getHeroSkillInfo(e.magic_type);
    const bool isNew = known && known->level == 1;
    // Must come before the redraw, which would otherwise light the icon before the book arrives.
    // The position is turned into an index from 1: the third skill gives 2 + 1 = 3.
    if (isNew) UpdateActivityFlyIcon(skill - HEROENLIVENER_GOD_SKILL_INDEX.begin() + 1);
    ui.skill_act_list.redraw();
    showGains(getStep());
  }
  /// Lets the book of a skill that was just learnt fly to its icon, which lights up when the book arrives.
  void UpdateActivityFlyIcon(i64 index) {
    constexpr double time = 2;
    constexpr int burst = 79488;
    Widget* slot = ui.skill_act_list.rowOf(index);
    // Without a row there is nothing to fly to. Returning before skillOfFlyingBook is set lets the
    // skill light up at once.
    if (!slot) return;
    const SoulSkill& skill = nth(HEROENLIVENER_GOD_SKILL_INDEX, index);
    skillOfFlyingBook = skill.skill;
    the<TipController>().showItemScaleAndFly(skill.req_item_type, {slot});
    flight = after(time, [this, index] {
      // Cleared before the redraw, because drawSkill() would otherwise draw the icon grey again.
      skillOfFlyingBook = 0;
      ui.skill_act_list.redraw();
      // Looks the row up again, as the one found at the start of the flight may be gone by now.
      if (Widget* reached = ui.skill_act_list.rowOf(index)) reached->effect(burst);
    });
  }
  void hideOffer() { ui.tuisong->setVisible(false); }
  FirstLevelGuide guide;
  Timer offerAppears, flight;
  i64 skillOfFlyingBook = 0;  // 0: no book is flying
};
const GrowthPages<HeroEnlivenerView> page;

// Takes no data from whoever opens it: the stage is read from the controller at each update.
class HeroEnlivenerUpView : public BaseView {
  struct {
    W s_model, s_name;
  } ui = bound();

 public:
  void updateView() {
    // Tier 0 is shown as stage 1.
    const i64 stage = std::max<i64>(1, the<HeroEnlivenerController>().getTheJieAndStar().tier);
    ui.s_name->setPictureName(text("hys_level_h_%s.png", stage));
    ui.s_name->setText(text("%s阶武魂", stage));
    showSoul(ui.s_model, stage);
  }
};
const View<HeroEnlivenerUpView> risen{{.order = UI_ORDER_TIP, .style = Style::Prop}};
}  // namespace
