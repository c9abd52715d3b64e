#pragma once
#include "core/ui/widget.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"

/// A skill as every page of the window lists it.
struct ListedSkill {
  W self, skill_icon, skill_name, skill_pro, labSkillStatus, switch_btn, select;
};
void drawSkill(const ListedSkill& row, i64 skill, bool known, std::string name, std::string status);
/// The switch by which auto-battle casts a skill or not. It is hidden for skills that auto-battle never casts.
void drawSkillSwitch(const ListedSkill& row, i64 skill, bool known);
void showWhereBooksAre(W button, W cost);  // after a touch on the button, or on a book that the cost names
