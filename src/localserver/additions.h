#pragma once
#include "core/path/mapgrid.h"
#include "localserver/gameserver.h"

struct Might;
struct Being;
namespace s2c {
struct actor_info;
}  // namespace s2c

/// Runs when the player has killed a monster.
///   static const OnKill bounty{[](Session& s, i64 monster) { ... }};
struct OnKill : Registered<OnKill> {
  explicit OnKill(void (*tell)(Session&, i64 monster)) : Registered(0), tell(tell) {}
  void (*tell)(Session&, i64 monster);
};

/// Whether all loot in sight comes to the player by itself.
///   static const LootComes sponsor{[](Session& s) { return isSponsor(ServerPlayer(s), 1); }};
struct LootComes : Registered<LootComes> {
  explicit LootComes(bool (*comesTo)(Session&)) : Registered(0), comesTo(comesTo) {}
  bool (*comesTo)(Session&);
};

/// What can be gathered on a map, and what follows when the player has gathered it. A gathered thing comes back after a while, unless
/// `things` no longer names it. `things` is called when the player comes to the map. When its result changes during the player's stay, as
/// when an event begins, call Population(s).addThingsToGather(). A thing without a `thing` row in StandIn.tsv looks like a herb.
///   static const Gathering wanted{[](Session& s, i64 map) { return std::vector<Gathering::Thing>{...}; }, [](Session& s, i64 thing) { ...
///   }};
struct Gathering : Registered<Gathering> {
  struct Thing {
    i64 config;
    std::string name;
    std::optional<MapCell> at{};  // its place; without a place, several of the thing lie around the player
  };
  using Things = std::vector<Thing> (*)(Session&, i64 map);
  using Gathered = void (*)(Session&, i64 config);
  Gathering(Things things, Gathered gathered) : Registered(0), things(things), gathered(gathered) {}
  Things things;
  Gathered gathered;
  static std::vector<const Gathering*> of(Session& s, i64 map, i64 config);  // the features that offer this thing on that map
};

/// Somebody who goes with the player and isn't the hero, such as a pet. A follower without `might` only follows, and doesn't fight. When a
/// follower changes, call World(s).showFollowers(). Its look has a `beast` row in StandIn.tsv; the look of a person is plainBody()
/// (shared/character/Figures.h).
struct Follower : Registered<Follower> {
  struct Temper {
    bool hunts = false;           // attacks before the player does
    double power = 1, pause = 1;  // factors for its blows; power: for their harm; pause: for the time between two of them
    i64 stuns = 0;                // how many of ten thousand blows stun
  };
  Follower(std::optional<s2c::actor_info> (*who)(Session&), Might (*might)(Session&) = nullptr, Temper (*temper)(Session&) = nullptr,
           void (*fell)(Session&) = nullptr)
      : Registered(0), who(who), might(might), temper(temper), fell(fell) {}
  std::optional<s2c::actor_info> (*who)(Session&);  // nothing: the follower stays away
  Might (*might)(Session&);
  Temper (*temper)(Session&);
  void (*fell)(Session&);  // called when the follower has fallen; it stays away until showFollowers() or until the player changes maps
};

/// Monsters that stand on a map for some days. `on` is called when the player comes to the map, and at midnight. If its result changes at
/// another time, call World(s).showVisitors().
///   static const Visitors beasts{[](Session& s, i64 map) { return std::vector<Visitors::Monster>{...}; }};
struct Visitors : Registered<Visitors> {
  struct Monster {
    i64 id;
    MapCell at;
  };
  explicit Visitors(std::vector<Monster> (*on)(Session&, i64 map)) : Registered(0), on(on) {}
  std::vector<Monster> (*on)(Session&, i64 map);
};

/// A map that each player has alone: nobody else is there.
struct OwnMap : Registered<OwnMap> {
  explicit OwnMap(i64 map) : Registered(0), map(map) {}
  i64 map;
};

/// A map of an event that is open to everybody. Its monsters are just strong enough to give the player these odds (blow.h). They come back
/// after a fall until the event ends; but on a map with a boss, the guards fall only once.
struct EventMap : Registered<EventMap> {
  EventMap(i64 map, double odds) : Registered(0), map(map), odds(odds) {}
  i64 map;
  double odds;
};

/// An event in the town that the player takes part in. While it goes on, the end of another event there doesn't send the player back to the
/// hunt.
///   static const TownEvent quiz{[](Session& s) { return s.character.part<Pupil>().joined; }};
struct TownEvent : Registered<TownEvent> {
  explicit TownEvent(bool (*isJoined)(Session&)) : Registered(0), isJoined(isJoined) {}
  bool (*isJoined)(Session&);
};

/// An event on whose map everybody fights everybody, or one side the other.
struct War {
  War(i64 activity, i64 map, std::string_view defenders) : activity(activity), map(map), defenders(defenders), row(int(activity), *this) {}
  static const War* on(i64 map);
  static std::vector<const War*> all();
  virtual List getFighters(Session& session) const = 0;                 // the ids of all who fight
  virtual std::string sideOf(Session& session, i64 fighter) const = 0;  // fighters of one side don't attack each other; "": no side
  /// The winner has struck the loser down. Winner 0: no fighter has.
  virtual void countVictory(Session& session, i64 winner, i64 loser, bool playerHelped) const = 0;
  virtual void takeFlag(Session& session, i64 fighter, i64 flag) const = 0;  // the fighter has struck the flag down
  virtual std::string holderOf(Session& session, i64 flag) const = 0;        // the side that holds the flag; "": none
  i64 activity, map;
  std::string_view defenders;  // the side whose fighters have a limited number of lives; "": no side has
  bool limitsLives() const { return !defenders.empty(); }
  bool isDefender(const Being& fighter) const;
  bool isOut(const Being& fighter) const;  // a defender without a life left

 private:
  struct Row : Registered<Row> {  // the war's entry in War::all(), made while the war itself is still under construction
    Row(int order, const War& war) : Registered(order), war(war) {}
    const War& war;
  } row;
};
