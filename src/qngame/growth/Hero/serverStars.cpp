/*
 * Lets players raise the stars of their rides. A request is matched to a kind of ride, paid for,
 * and then counted in the character's list of stars; the same stars later supply the attribute ids
 * of the player or the hero.
 */
#include "localserver/growth.h"
#include "localserver/steps.h"
#include "qngame/growth/Hero/RideStars.h"

namespace {
const Kept<s2c::ride_stars> kept{"ride_stars"};
const OnEnter record{OnEnter::Features, [](Session& s) { s.send(s.character.part<s2c::ride_stars>()); }};
const Answer<c2s::raise_ride_star> raise{[](Session& s, const c2s::raise_ride_star& m) {
  const auto kind = std::ranges::find(RideStars::kinds, m.ride, [](auto& k) { return i64(k.no); });
  if (kind == std::end(RideStars::kinds)) return;
  if (!payStep(s, RideStars({ServerPlayer(s), kind->hero}, *kind).steps, m.place)) return;
  auto& known = s.character.part<s2c::ride_stars>();
  // Gives each place of each ride an entry before the index below is used, even if the list was
  // empty.
  known.stars.resize(std::size(rides) * assistPlaces);
  ++nth(known.stars, m.ride * assistPlaces + m.place);
  s.send(known);
  updateAttributes(s);
}};
const GivesAttributes attributes{[](Session& s, bool hero) {
  List ids;
  for (auto& kind : RideStars::kinds) {
    if (kind.hero != hero) continue;
    const RideStars now({ServerPlayer(s), hero}, kind);
    for (auto& place : now.steps)
      if (place.attrId) ids.push_back(place.attrId);
    if (now.suitAttrId) ids.push_back(now.suitAttrId);
  }
  return ids;
}};
}  // namespace
