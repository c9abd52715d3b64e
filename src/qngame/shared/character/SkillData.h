#pragma once
#include "base/run.h"

/// A skill at one level, as it shows and works.
struct MagicTypeData {
  i64 type, level;
  std::string_view name, icon, desc, spc_desc;
  i64 distance, cd_ms, intone_ms, combat_power;
  i64 teffect, seffect;
};
/// A skill of a single row is the same at every level. A level that it does not reach gives nothing, an unknown skill throws.
Found<MagicTypeData> getMagicByLv(i64 id, i64 level = 1);
inline Found<MagicTypeData> getSkillData(i64 id, i64 level = 1) { return getMagicByLv(id, level); }
inline i64 getMagicDis(i64 id, i64 level = 1) { return getMagicByLv(id, level)->distance; }

/// What each level of a skill asks, the player's and the hero's. size() is its highest level.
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
  i64 level, exp;  // a requirement level, and the skill's proficiency
  i64 req_itemtype, req_item_num;
};
struct HeroMagicData {
  i64 magic_level, req_level, req_exp;
  std::optional<i64> req_meridians_suit_level;
};
SkillLevels<UserMagicData> getUserSkillData(i64 id);
SkillLevels<HeroMagicData> getHeroSkillData(i64 id);
