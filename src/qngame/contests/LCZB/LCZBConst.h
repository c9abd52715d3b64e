#pragma once
#include "qngame/shared/common/Item.h"

namespace LCZBConst {
constexpr i64 war = 18;     // the number of the activity
constexpr i64 city = 2034;  // the map where it is held
constexpr std::string_view nobody = "虚位以待";

struct RulePage {
  i64 pic1, pic2;
  std::array<i64, 4> tips;  // numbers of texts
};
constexpr RulePage RESULT_INFO[] = {{1, 2, {552, 553, 554, 555}}};

/// Prizes for the city's lord, the members of the lord's guild, and all other fighters.
std::span<const std::vector<Item>> LCBZ_AWARD();
std::vector<Item> GR_RANK_AWARD(i64 rank);  // for the ten best players; the sixth to the tenth get the same

/// The figure that is shown in an officer's place while it is vacant. The officers are the leader, two vice leaders and two elders.
struct OfficerFigure {
  i64 bodyId, weaponId;
};
constexpr std::array<OfficerFigure, 5> DEFAULT_ROLE{
    {{1102061, 1401012}, {1102071, 1101022}, {1102072, 1101022}, {1102081, 1101024}, {1102082, 1101024}}};
constexpr std::array<i64, 3> LQ_TYPE{20340001, 20340002, 20340003};  // the monsters that are the flags of dragon, phoenix and tiger
constexpr std::array<std::string_view, 3> LQ_NAME{"龙旗", "凤旗", "虎旗"};
/// The number of a flag, from 1; for other monsters a number that no flag has.
constexpr i64 flagOf(i64 monsterType) { return std::ranges::find(LQ_TYPE, monsterType) - LQ_TYPE.begin() + 1; }
// Keys of the numbers of SYSTEMDATA_TYPE_CROSS_DRAGON_CITY: the guild that holds the city, and its leader. The other officers follow.
constexpr i64 guildKey = 1, leaderKey = 2;
}  // namespace LCZBConst

/// The text that says when the next war begins.
struct DragonCityTime {
  std::string text;
  bool isClosed = false;   // whether there is neither a war now nor a date for the next one
  bool isTonight = false;  // whether the text counts down
};
DragonCityTime getNextDragonCityWar();
bool isWarToday();
