#include "qngame/growth/ForgingSystem/ForgingSuit.h"

#include "core/data/config.h"

PlaceLevels enhancementOf(const Grower& who) {
  const auto levelsOf = [](const auto& m) { return PlaceLevels{m.level, m.suit_level}; };
  return who.hero ? levelsOf(who.player.told<s2c::hero_addition_info>()) : levelsOf(who.player.told<s2c::addition_info>());
}
PlaceLevels infusionOf(const Grower& who) {
  const auto levelsOf = [](const auto& m) { return PlaceLevels{m.levels, m.suit_level}; };
  return who.hero ? levelsOf(who.player.told<s2c::hero_spirit_etc>()) : levelsOf(who.player.told<s2c::spirit_etc>());
}

namespace {
struct SuitLevelData {
  i64 level, req_level, attr_id;
};
}  // namespace

static bool wearsAll(const Grower& who) {
  return std::ssize(who.player.package(who.hero ? PACKAGE_TYPE_HERO_ZSZB : PACKAGE_TYPE_EQUIP_NORMAL)) >= ForgingSuit::size;
}
ForgingSuit::ForgingSuit(const Grower& who, const Kind& kind) {
  const auto levels = kind.craft.levels(who);
  const auto rows = table<SuitLevelData>(kind.craft.table);
  const auto now = rows.find(std::max<i64>(levels.suit, 1)), next = rows.find(levels.suit + 1);
  Step step{.place = 1, .level = levels.suit, .attrId = now ? now->attr_id : 0, .nextAttrId = next ? next->attr_id : 0};
  if (next) {
    req_level = next->req_level;
    if (!kind.craft.countsWorn || wearsAll(who))
      counted = std::ranges::count_if(levels.places, [&](i64 level) { return level >= req_level; });
    if (!isWhole()) step.refuses(std::string(kind.craft.lack));
  } else {
    step.ends("已满级");
  }
  steps.push_back(std::move(step));
}
