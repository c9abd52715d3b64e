/*
 * Fills one page from the state of the combined skill, the skill's rows by level, and the jobs of
 * player and hero. Each show() works out all texts anew from the given step, so the page keeps no
 * state of its own. A raise goes through ChangeJobController and closes the window.
 */
#include "core/ui/format.h"
#include "qngame/growth/ChangeJob/ChangeJobController.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/world/Scene/SkillShow.h"

namespace {
// Marks the two jobs, and the demands that are met.
constexpr std::string_view green = "#09c300";
/// What a skill does, in longer words than those of MagicTypeData.
struct MagicGetTipData {
  i64 id;  // of the skill
  std::string_view desc;
};

/// The skill that the player and the hero cast together, and what its next level needs.
class HeJiSkillView : public GrowthPage<ComboSkill> {
  struct {
    W fightContainer, skillName, skillJie, desbg1, desbg2, desbg3, next, desbg4, desbg5, full, btnUp;
  } ui = bound();

 public:
  HeJiSkillView() {
    raisesBy(ui.btnUp);
    ui.fightContainer->own<SkillShow>().showTogether({.clothes = 1020030, .weapon = 1010030, .monster = 3101, .scale = 0.6f});
  }

 private:
  void show(const ComboSkill& now, const Step& step) override {
    const i64 job = the<MainPlayData>().job;
    const i64 other = the<MainHeroData>().job;
    // The row of level 1 gives the name at every level, and the description if MagicGetTipData has
    // none.
    const auto first = getMagicByLv(now.skill, 1);
    const auto current = getShownSkill(now.skill, step.level);
    const auto following = getMagicByLv(now.skill, step.level + 1);
    const auto pair = LegendSkillConst::LEGNED_HJ_DES(job, other);
    ui.skillName->setText(std::string(first->name));
    ui.skillName->lettering = text("hejiSkill_%s.png", now.skill);
    ui.skillJie->setText(text("%s重", toChineseNumber(step.level)));
    ui.desbg1->setText(text("<font color=%s>%s + %s</font>", green, JOB_NAME(job), JOB_NAME(other)));
    const auto described = table<MagicGetTipData>().find(now.skill);
    ui.desbg2->setText(text("%s<br/>%s %s", described ? described->desc : first->desc, pair.name, pair.des));
    ui.desbg3->setText(std::string(current->getSpecial()));
    // The row of the next level may be missing even below the top, so it is checked here and again
    // before its text is read.
    ui.next->setVisible(!step.top && following);
    if (following) ui.desbg4->setText(std::string(following->getSpecial()));
    // At the top there is no next level to pay for, so demandsOf() isn't called.
    ui.desbg5->setText(step.top ? "" : demandsOf(now, step));
    ui.full->setVisible(step.top);
    ui.btnUp->setVisible(!step.top);
  }
  static std::string demandsOf(const ComboSkill& now, const Step& step) {
    const std::string stage = text("转职%s阶(%s/%s)", toChineseNumber(now.neededStage), now.stage, now.neededStage);
    // The needed stage counts as met when it is reached or passed: with 4 needed, stage 3 shows
    // (3/4) without the colour for met demands, and stages 4 and 5 get it.
    return text("<font align=center>%s<br/>%s</font>", setTextColorExp(stage, now.stage >= now.neededStage, green),
                priceText(step.price(), {.enough = green, .number = getFormatNum}));
  }
  void raise(const Step& step) override {
    // The controller expects the level to reach, not the present one: from level 2 it gets 3.
    the<ChangeJobController>().raiseComboSkill(step.level + 1);
    getWindow().close();  // otherwise the popup that shows the raised skill would wait behind it
  }
};
const GrowthPages<HeJiSkillView> pages;
}  // namespace
