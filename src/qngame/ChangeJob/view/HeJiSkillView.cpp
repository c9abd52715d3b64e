/*
 * Shows the combo skill of the player and the hero with its present and next level, and plays it
 * on a small stage. show fills the texts from the skill and the step, while demonstrate sets up
 * the figures once and casts again on each beat of the timer. Raising sends the request and closes
 * the window.
 */
#include "core/ui/format.h"
#include "qngame/ChangeJob/ChangeJobController.h"
#include "qngame/LegendSkill/LegendSkillConst.h"
#include "qngame/Scene/FightStage.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemData.h"

namespace {
/// What the player and the hero cast together, and what its next level asks.
class HeJiSkillView : public GrowthPage<ComboSkill> {
  struct {
    W fightContainer, skillName, desbg1, desbg2, desbg3, next, desbg4, desbg5, full, btnUp;
  } ui = bound();
  // Figures on the stage. A monster of 0 means that none has been added yet.
  i64 role = 0, hero = 0, monster = 0;
  Timer again;

 public:
  HeJiSkillView() {
    raises(ui.btnUp);
    again = every(2, [this] { demonstrate(); });
  }

 private:
  void show(const ComboSkill& now, const Step& step) override {
    const i64 job = the<MainPlayData>().job, other = the<MainHeroData>().job;
    // At level 0 the present text is that of level 1, because max(0, 1) = 1; the next text is then
    // level 1 as well.
    const auto first = getMagicByLv(now.skill, 1), current = getMagicByLv(now.skill, std::max<i64>(step.level, 1)),
               following = getMagicByLv(now.skill, step.level + 1);
    const auto pair = LegendSkillConst::LEGNED_HJ_DES(job, other);
    ui.skillName->setText(text("%s %s重", first->name, step.level));
    ui.desbg1->setText(text("<font color=#09c300>%s + %s</font>", JOB_NAME(job), JOB_NAME(other)));
    ui.desbg2->setText(text("%s<br/>%s %s", first->desc, pair.name, pair.des));
    ui.desbg3->setText(std::string(current->spc_desc));
    // The next row can be missing even below the top, so both the label and its text depend on it.
    ui.next->setVisible(!step.top && following);
    if (following) ui.desbg4->setText(std::string(following->spc_desc));
    // The class change stage is coloured by whether it reaches the one asked: 2 of 3 fails, 3 of 3
    // passes.
    ui.desbg5->setText(
        step.top ? ""
                 : text("<font align=center>%s<br/>消耗元宝：%s</font>",
                        setTextColorExp(text("转职%s阶(%s/%s)", toChineseNumber(now.asked), now.stage, now.asked), now.stage >= now.asked),
                        step.price().text()));
    ui.full->setVisible(step.top);
    ui.btnUp->setVisible(!step.top);
    // The first show starts the scene at once instead of waiting for the timer; later ones leave
    // the casting to its rhythm.
    if (!monster) demonstrate();
  }
  void raise(const Step& step) override {
    the<ChangeJobController>().raiseComboSkill(step.level + 1);
    getWindow().close();
  }
  /// In the clothes that a first class change brings.
  static StageFigure dressed(i64 job, i64 sex, float x, Direction direction) {
    // Item ids step by 1000 for each job, and clothes add the sex: job 2 and sex 1 give clothes
    // 1022031 and weapon 1012030.
    const auto clothes = getItemData(1020030 + job * 1000 + sex), weapon = getItemData(1010030 + job * 1000);
    return {.body = clothes->animation, .weapon = weapon->animation, .x = x, .y = 90, .direction = direction};
  }
  void demonstrate() {
    auto& stage = ui.fightContainer->own<FightStage>();
    if (!monster) {
      const auto& other = the<MainHeroData>();
      monster = stage.add({.body = 3101, .x = 260, .y = 330});
      role = stage.add(dressed(the<MainPlayData>().job, the<MainPlayData>().sex, 110, DIRECTION_RIGHT_UP));
      hero = stage.add(dressed(other.job, other.sex, 410, DIRECTION_LEFT_UP));
    }
    // Looked up on every round, so the cast follows the player's present facts. Both figures cast
    // the same skill at the same target.
    const i64 skill = ComboSkill({myself()}, kind).skill;
    stage.cast(role, monster, skill);
    stage.cast(hero, monster, skill);
  }
};
const GrowthPages<HeJiSkillView> pages;
}  // namespace
