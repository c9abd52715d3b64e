#pragma once
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/world/Skill/SkillController.h"

/// The skills that windows list, by job.
namespace LegendSkillConst {
List getSkillIDs(i64 job);  // the base skills, in the order in which they are learned
List getGODSkillIDs(i64 job);
List HeroskillIdTab(i64 job);
std::string_view SKIll_FRONT_ATTR(i64 advance);  // the word before the name of an advanced skill
std::string SKILL_ADVENCE_TAG(i64 advance);      // the picture that marks an advanced skill
std::string nameAt(i64 skill, i64 advance);
struct ComboWords {
  std::string name;
  std::string_view des;
};
ComboWords LEGNED_HJ_DES(i64 job, i64 heroJob);  // what the combined skill of these two is good for
}  // namespace LegendSkillConst

/// What a level of advance allows and asks. The first row of a skill is for the time before its first advance.
struct MagicAdvance {
  i64 level_limit, req_item_type, req_num;
  std::string_view desc;
};

/// How far a skill is, and what its next level asks.
struct SkillState {
  i64 id = 0, level = 0, exp = 0;
  i64 highest = 0, limit = 0;  // the skill's highest level, and the highest that its advance allows
  i64 needExp = 0;
  LevelCheck need{};     // the level that the character needs
  i64 reqMeridians = 0;  // the level of the meridian suit that the hero needs
  bool hasMeridians = true;
  i64 book = 0, books = 0;
  bool isTop() const { return level >= highest; }
  std::string name(i64 atLevel) const;
};
SkillState getSkillState(i64 skill, bool hero);
