#include <numeric>

#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/shared/TargetTask/Targets.h"

namespace {
using Who = const PlayerFacts&;

/// The lowest level of the ten places; 0 until the server has sent the levels. If `most` isn't 0, higher levels count as `most`.
i64 lowest(const List& levels, i64 most) {
  constexpr size_t parts = 10;
  if (levels.size() < parts) return 0;
  const i64 least = std::ranges::min(std::span(levels).first(parts));
  return most ? std::min(least, most) : least;
}
i64 sum(const List& levels) { return std::reduce(levels.begin(), levels.end(), i64(0)); }

const TargetRule rules[] = {
    {TARGET_LOWEST_ENHANCEMENT, [](Who who, i64, i64 most) { return lowest(who.told<s2c::addition_info>().level, most); }},
    {TARGET_ENHANCEMENTS, [](Who who, i64, i64) { return sum(who.told<s2c::addition_info>().level); }},
    {TARGET_LOWEST_INFUSION, [](Who who, i64, i64 most) { return lowest(who.told<s2c::spirit_etc>().levels, most); }},
    {TARGET_INFUSIONS, [](Who who, i64, i64) { return sum(who.told<s2c::spirit_etc>().levels); }},
};
}  // namespace
