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
/// How many places have reached the level that the suit asks for in all of them. If the suit also needs a worn piece in every place, none
/// counts until all are worn.
static i64 placesReaching(i64 req_level, const Grower& who, const SuitCraft& craft) {
  if (craft.countsWorn && !wearsAll(who)) return 0;
  return std::ranges::count_if(craft.levels(who).places, [&](i64 level) { return level >= req_level; });
}
ForgingSuit::ForgingSuit(const Grower& who, const Kind& kind) {
  const i64 level = kind.craft.levels(who).suit;
  const auto rows = table<SuitLevelData>(kind.craft.table);
  const auto shown = rows.find(std::max<i64>(level, 1));  // at level 0, the page lists the attributes of level 1 as zeros
  const auto next = rows.find(level + 1);
  Step step{.place = 1, .level = level, .attrId = shown ? shown->attr_id : 0, .nextAttrId = next ? next->attr_id : 0};
  if (next) {
    req_level = next->req_level;
    counted = placesReaching(req_level, who, kind.craft);
    if (!isWhole()) step.refuses(std::string(kind.craft.lack));
  } else {
    step.ends("已满级");
  }
  steps.push_back(std::move(step));
}
