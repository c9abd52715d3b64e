#pragma once
#include "localserver/additions.h"
#include "localserver/blow.h"
#include "localserver/worldpart.h"

struct BossPosition;
struct MonsterTypeData;
struct War;
namespace s2c {
struct actor_info;
}  // namespace s2c

/// A boss against which the player has the wanted odds (blow.h), by everything that counts in a fight.
Toughness toughnessByOdds(Session& session, double wantedOdds);

/// Puts people, monsters and things on the player's map.
class Population : WorldPart {
 public:
  using WorldPart::WorldPart;
  void populate();
  static constexpr i64 ordinary = 0;                  // the rank of whoever is neither an elite nor a boss
  static i64 rankOf(const MonsterTypeData& monster);  // one of the three that a Being can have, whatever an owner's table says
  void add(s2c::actor_info info, i64 rank = ordinary, double strength = 1);
  static constexpr i64 packSize = 6;
  static constexpr i64 quickHunter = 200;  // from this level on, a pack falls before the player could have walked to the next one
  void addMonster(i64 config, MapCell home, i64 pack = packSize);  // a boss or an elite, or a pack of ordinary ones
  void addOne(const MonsterTypeData& monster, MapCell at, const Toughness& toughness);
  void addHero();
  void addFollowers();
  void addThingsToGather();                   // adds the things that aren't there yet
  void removeThingsNoLongerOffered();         // of the things to gather, removes those that no feature offers any more
  bool neverComesBack(const Being& b) const;  // whether a being that falls or is gathered is gone until the player's next visit
  Toughness toughnessOf(const MonsterTypeData& monster) const;           // the monster's strength on the player's map
  Toughness toughnessOn(i64 map, const MonsterTypeData& monster) const;  // the strength that the monster would have on another map

 private:
  void addToGather(const Gathering::Thing& thing);
  void addFollower(const Follower& follower);
  void addNpcs();
  void addMonstersOfMap();
  void addPacksOfMap(bool comeToThePlayer);
  MapCell placeAwayFromMonsters(i64 within) const;
  MapCell placeInView() const;
  MapCell openNear(MapCell at, i64 within) const;
  void addOtherPlayers();
  void addFighters(const War& war);
  void addPassersBy();
  void addPerson(s2c::actor_info info, double strength);
  void addPack(const MonsterTypeData& monster, MapCell home, i64 many);
  void addGuards(std::span<const BossPosition> posts);
  void fillTheWay(std::span<const BossPosition> posts);
  bool isRaceToBosses() const;
  std::vector<MapCell> placesBetween(std::span<const BossPosition> posts) const;
};
