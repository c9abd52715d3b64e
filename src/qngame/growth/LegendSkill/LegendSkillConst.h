#pragma once
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/world/Skill/SkillController.h"

/// The skills that windows list, by job.
namespace LegendSkillConst {
List getSkillIDs(i64 job);  // the base skills, as one learns them
List getGODSkillIDs(i64 job);
List HeroskillIdTab(i64 job);
std::string_view SKIll_FRONT_ATTR(i64 advance);  // what an advanced skill is called by
std::string SKILL_ADVENCE_TAG(i64 advance);      // its mark, a picture
std::string nameAt(i64 skill, i64 advance);
struct ComboWords {
  std::string name;
  std::string_view des;
};
ComboWords LEGNED_HJ_DES(i64 job, i64 heroJob);  // what the combined skill of these two is good for
}  // namespace LegendSkillConst

/// What a level of advance allows and asks; the first row is the skill before it.
struct MagicAdvance {
  i64 level_limit, req_item_type, req_num;
  std::string_view desc;
};

/// How far a skill is, and what its next level asks.
struct SkillState {
  i64 id = 0, level = 0, exp = 0;
  i64 highest = 0, limit = 0;  // levels: of the skill, and as far as its advance lets it rise
  i64 needExp = 0;
  LevelCheck need{};     // of the character
  i64 reqMeridians = 0;  // a level of their suit, which the hero asks for
  bool hasMeridians = true;
  i64 book = 0, books = 0;
  bool isTop() const { return level >= highest; }
  std::string name(i64 atLevel) const;
};
SkillState getSkillState(i64 skill, bool hero);
