#pragma once
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/world/Skill/SkillController.h"

/// The skills of each job, as the windows list them.
namespace LegendSkillConst {
List getSkillIDs(i64 job);  // the base skills, in the order of learning
List getGODSkillIDs(i64 job);
List HeroskillIdTab(i64 job);
std::string_view SKIll_FRONT_ATTR(i64 advance);              // the prefix in the name of an advanced skill
std::string SKILL_ADVENCE_TAG(i64 advance);                  // the picture that marks an advanced skill
SkillMark markOfAdvance(i64 advance);                        // none before the first advance
std::string withPrefix(i64 advance, std::string_view name);  // such as 精妙之横斩
std::string nameAt(i64 skill, i64 advance);
/// The skill's name in lists. If the skill triggers another one that the player has learnt, the name of that other skill.
std::string_view nameInLists(i64 skill, i64 level);
struct ComboWords {
  std::string name;
  std::string_view des;
};
ComboWords LEGNED_HJ_DES(i64 job, i64 heroJob);  // describes the combined skill of these two jobs
}  // namespace LegendSkillConst

/// An advance lets a skill rise to higher levels. Each skill has a row for every advance, after a first row for the time before any.
struct MagicAdvance {
  static constexpr std::string_view mayLack[] = {"req_num"};
  i64 level_limit, req_item_type, req_num;
  std::string_view desc;
};

/// The level of a skill, and what its next level needs.
struct SkillState {
  i64 id = 0, level = 0;
  i64 highest = 0;           // the skill's last level
  i64 limit = 0;             // the last level that its advance allows
  i64 exp = 0, needExp = 0;  // the practice since the last level, and how much the next level needs
  LevelCheck levelCheck{};   // whether the player or the hero has the level that it needs
  i64 reqMeridians = 0;      // the level of the meridian suit that the hero needs
  bool hasMeridians = true;  // whether the hero's meridian suit has that level
  i64 book = 0;              // item type of the books that the player needs
  i64 needBooks = 0;         // how many of them
  bool isTop() const { return level >= highest; }
  std::string name(i64 atLevel) const;
};
SkillState getSkillState(i64 skill, bool hero);
