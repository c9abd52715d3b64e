#pragma once
#include "base/run.h"

/// A skill at one level: how it looks, and what it does.
struct MagicTypeData {
  static constexpr std::string_view mayLack[] = {"trigger_magic_type"};
  i64 type, level;
  std::string_view name, icon, desc, spc_desc;
  i64 distance, cd_ms, intone_ms, combat_power;
  i64 teffect, seffect;    // teffect: the effect on the target; seffect: the one that flies there
  i64 trigger_magic_type;  // another skill that this one triggers; 0: none
  std::string_view getSpecial() const { return spc_desc == "0" ? "" : spc_desc; }  // tables may have 0 where there is nothing to say
};
/// The skill at that level; nothing if it has no such level. A skill with a single row is the same at every level. An unknown skill is an
/// error.
Found<MagicTypeData> getMagicByLv(i64 id, i64 level = 1);
/// What windows show of a skill: the first level before it is learned, and the last one if a newer server has raised it further.
Found<MagicTypeData> getShownSkill(i64 id, i64 level);
inline Found<MagicTypeData> getSkillData(i64 id, i64 level = 1) { return getMagicByLv(id, level); }
inline i64 getMagicDis(i64 id, i64 level = 1) { return getMagicByLv(id, level)->distance; }

/// What each level of a skill requires of the player or the hero. size() is the highest level.
template <class T> struct SkillLevels {
  std::span<const T> rows;
  size_t size() const { return rows.size(); }
  Found<T> operator[](i64 level) const {
    const auto row = std::ranges::find(rows, level, &T::magic_level);
    return row == rows.end() ? nullptr : &*row;
  }
};
struct UserMagicData {
  i64 magic_level;
  i64 level, exp;  // level: a required level; exp: how much proficiency the skill needs
  i64 req_itemtype, req_item_num;
};
struct HeroMagicData {
  i64 magic_level, req_level, req_exp;
  std::optional<i64> req_meridians_suit_level;
};
SkillLevels<UserMagicData> getUserSkillData(i64 id);
SkillLevels<HeroMagicData> getHeroSkillData(i64 id);

/// A picture on the icon of a skill, and the words that stand there while the owner hasn't brought it.
struct SkillMark {
  std::string picture{}, words{};
};
void showMark(struct W tag, const SkillMark& mark);
