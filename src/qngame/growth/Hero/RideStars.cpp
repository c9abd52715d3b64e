/*
 * Works out the star step of each place of one ride and then the suit level that the stars reach
 * together. The counts come from the ride_stars record, attributes and prices from two tables. The
 * places must be done first, because their sum of stars selects the suit.
 */
#include "qngame/growth/Hero/RideStars.h"

#include "core/data/config.h"

namespace {
struct FzStarLevelData {
  i64 type, pos, level, req_item_type, req_item_num, req_gold, req_money, attr_id;
};
struct FzStarSuitLevelData {
  i64 type, level, req_star, attr_id;
};
constexpr i64 typeOf(const RideKind& ride) { return ride.wing ? 2 : 1; }  // the key of both tables

// Empty if the table has no such star, which the constructor takes as the end of a place's steps.
Found<FzStarLevelData> rowOf(const RideKind& ride, i64 place, i64 star) {
  const auto rows = table<FzStarLevelData>().group(typeOf(ride));
  const auto row = std::ranges::find_if(rows, [&](auto& r) { return r.pos == place && r.level == star; });
  return row == rows.end() ? Found<FzStarLevelData>() : &*row;
}
}  // namespace

RideStars::RideStars(const Grower& who, const Kind& kind) {
  const auto& ride = kind.ride();
  const i64 level = ride.state(who.player).level;
  const auto& known = who.player.told<s2c::ride_stars>().stars;
  for (i64 place = 1; place <= assistPlaces; ++place) {
    const auto worn = who.worn(ride.pieces, place);
    const auto opening = assistEquip_checkOpen(place, level);
    // The list is flat, five entries for each RideNo: place 3 of RoleMount is entry 2 * 5 + 3 - 1
    // = 12.
    Place step{{.place = place, .level = valueAt(known, size_t(kind.no * assistPlaces + place - 1))},
               opening.open,
               opening.stage,
               worn ? *worn : Item{}};
    stars += step.level;
    if (const auto now = rowOf(ride, place, step.level)) step.attrId = now->attr_id;
    const auto next = rowOf(ride, place, step.level + 1);
    if (!next) {
      step.ends("已满星");
    } else {
      step.nextAttrId = next->attr_id;
      if (!step.isOpen) step.refuses(text("%s%s%s阶开启", ride.owner(), ride.name(), step.opensAt));
      step.takes(who, next->req_item_type, next->req_item_num);
      step.takes(who, YuanBao, next->req_gold);
      step.takes(who, GoldCoin, next->req_money);
      step.nameWhatIsLacking();
    }
    steps.push_back(std::move(step));
  }
  const auto suits = table<FzStarSuitLevelData>().group(typeOf(ride));
  // Relies on rows in rising order of req_star. If they asked for 10 and 20 stars, 12 stars would
  // find the second as next and take the first as reached; with 9, suitAttrId stays 0.
  const auto next = std::ranges::find_if(suits, [this](auto& suit) { return suit.req_star > stars; });
  if (next != suits.begin()) suitAttrId = std::prev(next)->attr_id;
  if (next == suits.end()) return;
  nextSuitAttrId = next->attr_id;
  starsForNextSuit = next->req_star;
}
