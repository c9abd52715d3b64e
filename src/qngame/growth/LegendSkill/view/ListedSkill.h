#pragma once
#include "core/ui/widget.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"

struct Demand;

/// A row in the lists of skills, which all pages of the window share.
struct ListedSkill {
  W self, skill_icon, tag, skill_name, skill_pro, labSkillStatus, switch_btn, select;
};

constexpr i64 skillSources = 116;  // the ways to books and pills of practice
bool isForAutoBattle(i64 skill);   // whether auto-battle ever casts the player's skill by itself
/// level: the icon is that of this level; 0: the skill isn't learned yet, and grey.
void drawSkill(const ListedSkill& row, i64 skill, i64 level, std::string name, std::string status);
/// Draws the switch that lets auto-battle cast the skill. It is hidden for skills that auto-battle never casts. A touch also calls
/// `choose`.
void drawSkillSwitch(const ListedSkill& row, i64 skill, bool known, std::function<void()> choose);
/// What a page needs, such as 神技·神力护体(0/1). A touch on the name shows where to get it.
std::string textOfItem(const Demand& cost);
void letButtonsShowSources(W button, W cost);  // opens the sources of the book when the button or the price is touched
