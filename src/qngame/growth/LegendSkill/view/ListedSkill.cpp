#include "qngame/growth/LegendSkill/view/ListedSkill.h"

#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Skill/SkillConsts.h"

void drawSkill(const ListedSkill& row, i64 skill, bool known, std::string name, std::string status) {
  row.skill_icon->setPictureName(std::string(getMagicByLv(skill)->icon));
  row.skill_icon->grey = !known;
  row.skill_name->setText(std::move(name));
  row.labSkillStatus->setText(std::move(status));
}
void drawSkillSwitch(const ListedSkill& row, i64 skill, bool known) {
  const auto own = getAutoReleaseDataById(the<MainPlayData>().job);
  row.switch_btn->setVisible(known && std::ranges::find(own, skill, &SkillAutoReleaseData::magic_type) != own.end());
  row.switch_btn->checked = the<SkillController>().isStatus(skill);
  row.switch_btn->clicked = [skill] {
    const bool on = the<SkillController>().isStatus(skill);
    the<SkillController>().setStatus(skill, !on);
    the<TipController>().showTip(text("%s挂机自动释放", on ? "关闭" : "开启"));
  };
}
void showWhereBooksAre(W button, W cost) {
  button->clicked = [button] { the<TipController>().showTipJumpView({.parent = button, .id = 116, .offx = 250, .offy = 20}); };
  cost->elementClicked = [](const std::string& item) { the<TipController>().showSources(toNumber(item).value_or(0)); };
}
