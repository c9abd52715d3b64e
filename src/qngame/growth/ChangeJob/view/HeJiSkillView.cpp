#include "core/ui/format.h"
#include "qngame/growth/ChangeJob/ChangeJobController.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/world/Scene/SkillShow.h"

namespace {
/// The skill that the player and the hero cast together, and what its next level needs.
class HeJiSkillView : public GrowthPage<ComboSkill> {
  struct {
    W fightContainer, skillName, desbg1, desbg2, desbg3, next, desbg4, desbg5, full, btnUp;
  } ui = bound();

 public:
  HeJiSkillView() {
    raisesBy(ui.btnUp);
    ui.fightContainer->own<SkillShow>().showTogether({.clothes = 1020030, .weapon = 1010030, .monster = 3101});
  }

 private:
  void show(const ComboSkill& now, const Step& step) override {
    const i64 job = the<MainPlayData>().job;
    const i64 other = the<MainHeroData>().job;
    const auto first = getMagicByLv(now.skill, 1);
    const auto current = getMagicByLv(now.skill, std::max<i64>(step.level, 1));
    const auto following = getMagicByLv(now.skill, step.level + 1);
    const auto pair = LegendSkillConst::LEGNED_HJ_DES(job, other);
    ui.skillName->setText(text("%s %s重", first->name, step.level));
    ui.desbg1->setText(text("<font color=#09c300>%s + %s</font>", JOB_NAME(job), JOB_NAME(other)));
    ui.desbg2->setText(text("%s<br/>%s %s", first->desc, pair.name, pair.des));
    ui.desbg3->setText(std::string(current->spc_desc));
    ui.next->setVisible(!step.top && following);
    if (following) ui.desbg4->setText(std::string(following->spc_desc));
    ui.desbg5->setText(step.top ? "" : demandsOf(now, step));
    ui.full->setVisible(step.top);
    ui.btnUp->setVisible(!step.top);
  }
  static std::string demandsOf(const ComboSkill& now, const Step& step) {
    const std::string stage = text("转职%s阶(%s/%s)", toChineseNumber(now.neededStage), now.stage, now.neededStage);
    return text("<font align=center>%s<br/>消耗元宝：%s</font>", setTextColorExp(stage, now.stage >= now.neededStage), step.price().text());
  }
  void raise(const Step& step) override {
    the<ChangeJobController>().raiseComboSkill(step.level + 1);
    getWindow().close();  // otherwise the popup that shows the raised skill would wait behind it
  }
};
const GrowthPages<HeJiSkillView> pages;
}  // namespace
