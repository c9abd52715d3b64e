#include "qngame/contests/Guild/Skill.h"

#include "core/data/config.h"

namespace {
struct GuildMagicData {
  i64 type, level, req_offer, attribute_id;
  std::string_view name, icon;
};
/// The attributes of that id, if the tables have them for this job. For an id that they lack, the lookup may return those of another level,
/// whose id differs only in the last three digits.
Found<Attributes> attributesInTables(i64 id, int job) {
  constexpr i64 levels = 1000;
  const auto found = getAttributeData(id, job);
  return found && found->id != id && found->id / levels == id / levels ? Found<Attributes>() : found;
}
}  // namespace

/// The attributes that the skill gives at that level. If the tables lack them, they grow by the same amount with each level.
Attributes GuildSkill::gift(int job, i64 atLevel) const {
  if (atLevel < 1) return {};
  const auto levels = table<GuildMagicData>().group(type);
  if (const auto set = attributesInTables(nth(levels, atLevel).attribute_id, job)) return *set;
  constexpr std::pair<Attr, i64> eachLevel[] = {{Attr::hp_addition, 50},  // hundredths of a percent
                                                {Attr::atk_addition, 25},
                                                {Attr::def_addition, 50},
                                                {Attr::mdef_addition, 50}};
  Attributes set;
  if (type <= std::ssize(eachLevel)) {
    const auto [attribute, by] = nth(eachLevel, type);
    set[attribute] = double(by * atLevel);
  }
  return set;
}
GuildSkills::GuildSkills(const PlayerFacts& who) {
  if (!hasGuild(who)) return;
  owned = who.owned(contribution);
  i64 known = 0;
  for (auto& row : table<GuildMagicData>().all()) {
    if (row.type == std::exchange(known, row.type)) continue;  // another level of the same skill
    GuildSkill skill{
        .type = row.type, .level = who.numbers(MODULE_TYPE_GUILD)[GUILD_SKILL_LEVEL + row.type], .name = row.name, .icon = row.icon};
    const auto levels = table<GuildMagicData>().group(row.type);
    if (skill.level < std::ssize(levels)) skill.price = nth(levels, skill.level + 1).req_offer;
    if (!skill.price)
      skill.can = "已满级";
    else if (owned < skill.price)
      skill.can = contribution;
    all.push_back(skill);
  }
}
