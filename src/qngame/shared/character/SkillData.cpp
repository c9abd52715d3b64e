/*
 * Finds the table rows of a skill, by level for its look and effect, or all levels at once for
 * what they require of player or hero.
 */
#include "qngame/shared/character/SkillData.h"

#include <set>

#include "base/log.h"
#include "core/data/config.h"
#include "core/ui/widget.h"

Found<MagicTypeData> getMagicByLv(i64 id, i64 level) {
  const auto levels = table<MagicTypeData>().group(id);
  if (levels.empty()) throw TableError(text("没有找到对应等级技能配置：%s  %s", id, level));
  if (levels.size() == 1) return &levels[0];  // such a skill is the same at every level
  // Picks the row by its place in the group, not by its level field, so the rows must stand in
  // order of level without gaps.
  return hasPlace(levels, level) ? &nth(levels, level) : nullptr;
}
Found<MagicTypeData> getShownSkill(i64 id, i64 level) {
  const i64 highest = std::ssize(table<MagicTypeData>().group(id));
  // With 5 rows, level 0 becomes 1 and level 9 becomes 5.
  return getMagicByLv(id, within(level, 1, highest));
}

namespace {
struct Missing {
  std::set<i64> reported;  // skills that have no row
};
template <class T> SkillLevels<T> levelsOf(i64 id) {
  const SkillLevels<T> levels{table<T>().group(id)};
  // A skill whose rows lack level 1 is reported too; insert() is true only for a new id, so
  // repeated lookups don't flood the log.
  if (!levels[1] && derived<Missing>().reported.insert(id).second)
    log_info(text("~~~~~getUserSkillData nil 出错啦，看是不是没有配这个技能 : %s", id));
  return levels;
}
}  // namespace
SkillLevels<UserMagicData> getUserSkillData(i64 id) { return levelsOf<UserMagicData>(id); }
SkillLevels<HeroMagicData> getHeroSkillData(i64 id) { return levelsOf<HeroMagicData>(id); }

void showMark(W tag, const SkillMark& mark) {
  tag->lettering = mark.picture;
  tag->setText(mark.words);
}
