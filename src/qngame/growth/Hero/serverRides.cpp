#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/steps.h"
#include "localserver/useitem.h"
#include "qngame/growth/Hero/Ride.h"
#include "qngame/shared/item/WornSuit.h"

/// Mounts and wings on the local server. Each of the four rides has messages of its own, and its RideNo selects its rules.
namespace {
template <class M, int Which> void advance(Session& s) {
  const ServerPlayer player(s);
  const auto kind = std::ranges::find(Ride::kinds, Which, [](auto& k) { return int(k.no); });
  if (!payStep(s, Ride({player, kind->hero}, *kind).steps.front())) return;
  auto& ride = s.character.part<M>();
  ++ride.level;
  ride.uplevel = true;  // only in this message: the client celebrates the new level
  s.send(ride);
  ride.uplevel = false;
  updateAttributes(s);
}
template <class M, int Which> void raiseSkin(Session& s, i64 id) {
  const ServerPlayer player(s);
  const auto kind = std::ranges::find(RideSkins::kinds, Which, [](auto& k) { return int(k.no); });
  const auto skins = RideSkins({player, kind->hero}, *kind).steps;
  const auto skin = std::ranges::find(skins, id, &RideSkins::Skin::id);
  if (skin == skins.end() || !payStep(s, *skin)) return;
  auto& ride = s.character.part<M>();
  ++valueToChange(ride.skin_ids, ride.skin_lvs, id);
  s.send(ride);
  updateAttributes(s);
}
template <class M> void showSkin(Session& s, i64 id) {
  auto& ride = s.character.part<M>();
  if (id && std::ranges::find(ride.skin_ids, id) == ride.skin_ids.end()) return s.refuse("尚未激活");
  ride.horse_id = id;  // for wings, too, this is the skin that is shown
  s.send(ride);
}
template <class M, class Advance, class Raise, class Show, int Which> struct RideAnswers {
  Kept<M> kept;
  Answer<Advance> up{[](Session& s, const Advance&) { advance<M, Which>(s); }};
  Answer<Raise> skin{[](Session& s, const Raise& m) { raiseSkin<M, Which>(s, m.skin_id); }};
  Answer<Show> look{[](Session& s, const Show& m) { showSkin<M>(s, m.skin_id); }};
  OnEnter record{OnEnter::Features, [](Session& s) { s.send(s.character.part<M>()); }};
  GivesAttributes attributes{[](Session& s, bool hero) {
    List ids;
    const auto& kind = rides[Which];
    if (kind.hero != hero) return ids;
    const auto& ride = s.character.part<M>();
    if (const auto row = table<RideData>(kind.levels).find(ride.level)) ids.push_back(row->attribute_id);
    for (auto& row : table<RideSkinData>(kind.skins()).all()) {
      const i64 level = valueBy(ride.skin_ids, ride.skin_lvs, row.id);
      if (level == row.level) ids.insert(ids.end(), size_t(level), row.attribute_id);  // once for each level
    }
    return ids;
  }};
};
/// Each skin has a skill. That of a mount adds 1% to the damage dealt, that of wings takes 1% off the damage taken.
const GivesAttributes skills{[](Session& s, bool hero) {
  constexpr double onePercent = 100;
  const ServerPlayer player(s);
  Attributes gain;
  for (auto& kind : RideSkins::kinds)
    if (kind.hero == hero)
      for (auto& skin : RideSkins({player, hero}, kind).steps)
        if (skin.level && skin.magic_type) gain[kind.ride().wing ? Attr::damage_derate_percent : Attr::damage_deepen] += onePercent;
  return gain;
}};
/// A full suit of guards raises the attributes that the level of the hero's ride gives.
const GivesAttributes guarded{[](Session& s, bool hero) {
  Attributes gain;
  if (!hero) return gain;
  const ServerPlayer player(s);
  for (auto& ride : rides) {
    const auto row = table<RideData>(ride.levels).find(ride.state(player).level);
    if (!ride.hero || !row) continue;
    const auto ofLevel = getAttributeData(row->attribute_id, int(heroOf(s).job));
    const i64 stage = suitLevelOf(player.package(*packageOf(ride.guards(), OfHero)), ride.guards());
    if (ofLevel) gain = gain + *ofLevel * (double(guardShareOf(stage)) / 100);
  }
  return gain;
}};
/// How many skins this item can still activate, for the player and the hero together.
i64 skinsWaitingFor(Session& s, i64 item) {
  const ServerPlayer player(s);
  i64 waiting = 0;
  for (auto& kind : RideSkins::kinds)
    waiting += std::ranges::count_if(RideSkins({player, kind.hero}, kind).steps,
                                     [item](auto& skin) { return !skin.level && skin.cost().itemtype == item; });
  return waiting;
}
/// Items that activate one skin each. Surplus ones become pills. The ranges of item types leave room for new skins.
const UsedOnce skinItems[] = {{60410102, 60410199, skinsWaitingFor, rides[RoleMount].material, 100},
                              {60430031, 60430099, skinsWaitingFor, rides[RoleWings].material, 100}};
/// Each stage of the mount makes its rider faster by 3%.
const GivesAttributes speed{[](Session& s, bool hero) {
  constexpr double threePercent = 300;
  Attributes gain;
  if (const auto mount = rides[hero ? HeroMount : RoleMount].state(ServerPlayer(s)); mount.level)
    gain[Attr::move_speed] = threePercent * double(mount.stage());
  return gain;
}};
template <ItemSort sort, i64 level> void openBox(Session& s, i64) {
  countForEver(s, BoxesOpened);
  givePieces(s, sort, level);
}
const UseItem boxes[] = {{60320003, openBox<ITEM_SORT_HORSE, 1>, UseItem::Things},
                         {60340001, openBox<ITEM_SORT_WINGS, 1>, UseItem::Things},
                         {60320006, openBox<ITEM_SORT_HORSE, 3>, UseItem::Things},
                         {60340004, openBox<ITEM_SORT_WINGS, 3>, UseItem::Things}};
const RideAnswers<s2c::hero_horse_info, c2s::hero_horse_advance, c2s::hero_up_horse_skin, c2s::hero_horse_skin_appear, HeroMount> heroMount{
    {"hero_horse_info"}};
const RideAnswers<s2c::hero_wings_info, c2s::hero_wings_advance, c2s::hero_up_wings_skin, c2s::hero_wings_skin_appear, HeroWings> heroWings{
    {"hero_wings_info"}};
const RideAnswers<s2c::horse_info, c2s::horse_advance, c2s::up_horse_skin, c2s::horse_skin_appear, RoleMount> mount{{"horse_info"}};
const RideAnswers<s2c::wings_info, c2s::wings_advance, c2s::up_wings_skin, c2s::wings_skin_appear, RoleWings> wings{{"wings_info"}};
}  // namespace
