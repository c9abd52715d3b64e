#pragma once
#include "core/ui/widget.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"

/// A row in the lists of skills, which all pages of the window share.
struct ListedSkill {
  W self, skill_icon, skill_name, skill_pro, labSkillStatus, switch_btn, select;
};
constexpr i64 skillSources = 116;  // the ways to books and pills of practice
bool isForAutoBattle(i64 skill);   // whether auto-battle ever casts the player's skill by itself
void drawSkill(const ListedSkill& row, i64 skill, bool known, std::string name, std::string status);
/// Draws the switch that lets auto-battle cast the skill. It is hidden for skills that auto-battle never casts.
void drawSkillSwitch(const ListedSkill& row, i64 skill, bool known);
void letButtonsShowSources(W button, W cost);  // opens the sources of the book when the button or the price is touched
