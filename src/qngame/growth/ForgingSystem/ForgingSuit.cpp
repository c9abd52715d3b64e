#include "qngame/growth/ForgingSystem/ForgingSuit.h"

#include "core/data/config.h"

template <class M> static PlaceLevels of(const M& m) {
  if constexpr (requires { m.levels; })
    return {m.levels, m.suit_level};
  else
    return {m.level, m.suit_level};
}
PlaceLevels enhancementOf(const Grower& who) {
  return who.hero ? of(who.player.told<s2c::hero_addition_info>()) : of(who.player.told<s2c::addition_info>());
}
PlaceLevels infusionOf(const Grower& who) {
  return who.hero ? of(who.player.told<s2c::hero_spirit_etc>()) : of(who.player.told<s2c::spirit_etc>());
}

namespace {
struct SuitLevelData {
  i64 level, req_level, attr_id;
};
}  // namespace

ForgingSuit::ForgingSuit(const Grower& who, const Kind& kind) {
  const auto levels = kind.levels(who);
  const auto rows = table<SuitLevelData>(kind.table);
  const auto now = rows.find(std::max<i64>(levels.suit, 1)), next = rows.find(levels.suit + 1);
  Step step{.place = 1, .level = levels.suit, .now = now ? now->attr_id : 0, .next = next ? next->attr_id : 0};
  if (next) {
    req_level = next->req_level;
    reached = std::ranges::count_if(levels.places, [&](i64 level) { return level >= req_level; });
    if (reached < size) step.refuses("强化装备数量不足");
    if (kind.worn && std::ssize(who.player.package(kind.worn)) < size) reached = 0;
  } else
    step.ends("已满级");
  steps.push_back(std::move(step));
}
