#pragma once
#include "core/path/mapgrid.h"
#include "localserver/gameserver.h"

struct Might;
struct Being;
namespace s2c {
struct actor_info;
}  // namespace s2c

/// What follows when the player has killed a monster.
///   static const OnKill bounty{[](Session& s, i64 monster) { ... }};
struct OnKill : Registered<OnKill> {
  explicit OnKill(void (*tell)(Session&, i64 monster)) : Registered(0), tell(tell) {}
  void (*tell)(Session&, i64 monster);
};

/// Whether all loot in sight comes to the player by itself.
///   static const LootComes sponsor{[](Session& s) { return isSponsor(ServerPlayer(s), 1); }};
struct LootComes : Registered<LootComes> {
  explicit LootComes(bool (*to)(Session&)) : Registered(0), to(to) {}
  bool (*to)(Session&);
};

/// What can be gathered on a map, and what follows when the player has gathered one of these things. A gathered thing is back after a
/// while, and disappears for good once `things` no longer names it. `things` is asked when the player comes to the map; when its answer
/// changes while they are there, as when an event begins, Population(s).addThingsToGather() shows the new ones. A thing without a `thing`
/// row in StandIn.tsv looks like a herb.
///   static const Gathering wanted{[](Session& s, i64 map) { return std::vector<Gathering::Thing>{...}; }, [](Session& s, i64 thing) { ...
///   }};
struct Gathering : Registered<Gathering> {
  struct Thing {
    i64 config;
    std::string name;
    std::optional<MapCell> at{};  // its place; without one, several lie around the player
  };
  using Things = std::vector<Thing> (*)(Session&, i64 map);
  using Gathered = void (*)(Session&, i64 config);
  Gathering(Things things, Gathered gathered) : Registered(0), things(things), gathered(gathered) {}
  Things things;
  Gathered gathered;
  static std::vector<const Gathering*> of(Session& s, i64 map, i64 config);  // those that offer this thing on that map
};

/// Somebody who goes with the player and isn't the hero, such as a pet. Without `worth` it only follows, and doesn't fight. After a change
/// World(s).showCompanions() shows it anew. The picture for its look is a `beast` row of StandIn.tsv; the look of a person is plainBody()
/// (shared/character/Figures.h).
struct Companion : Registered<Companion> {
  struct Temper {
    bool hunts = false;           // attacks before the player does
    double power = 1, pause = 1;  // factors for its blows: their harm, and the time between them
    i64 stuns = 0;                // how many of ten thousand blows stun
  };
  Companion(std::optional<s2c::actor_info> (*who)(Session&), Might (*worth)(Session&) = nullptr, Temper (*temper)(Session&) = nullptr,
            void (*fell)(Session&) = nullptr)
      : Registered(0), who(who), worth(worth), temper(temper), fell(fell) {}
  std::optional<s2c::actor_info> (*who)(Session&);  // nothing: it stays away
  Might (*worth)(Session&);
  Temper (*temper)(Session&);
  void (*fell)(Session&);  // it has fallen, and stays away until showCompanions() or another map
};

/// Monsters that stand on a map for some days. `on` is asked when the player comes to the map, and at midnight; if its answer changes at
/// another time, World(s).showVisitors() shows that.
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

/// A map of an event that is open to everybody. Its monsters are as strong as it takes for the player to meet them with these odds. They
/// come back after they have fallen, for as long as the event goes on; but where the map has a boss, its guards fall only once.
struct EventMap : Registered<EventMap> {
  EventMap(i64 map, double odds) : Registered(0), map(map), odds(odds) {}
  i64 map;
  double odds;
};

/// Something in the town that the player takes part in. When another event ends there meanwhile, the player isn't led back to the hunt.
///   static const TownEvent quiz{[](Session& s) { return s.character.part<Pupil>().joined; }};
struct TownEvent : Registered<TownEvent> {
  explicit TownEvent(bool (*holds)(Session&)) : Registered(0), holds(holds) {}
  bool (*holds)(Session&);
};

/// An event on whose map everybody fights everybody, or one side the other.
struct War {
  War(i64 activity, i64 map, std::string_view defenders) : activity(activity), map(map), defenders(defenders), row(int(activity), *this) {}
  static const War* on(i64 map);
  static std::vector<const War*> all();
  virtual List getFighters(Session& session) const = 0;                 // their ids
  virtual std::string sideOf(Session& session, i64 fighter) const = 0;  // the side of that fighter: its members spare each other; "": none
  virtual void beat(Session& session, i64 winner, i64 loser, bool playerHelped) const = 0;  // winner 0: not struck down by a fighter
  virtual void takeFlag(Session& session, i64 fighter, i64 flag) const = 0;                 // the fighter has struck it down
  virtual std::string holderOf(Session& session, i64 flag) const = 0;                       // the side that has it; "": none
  i64 activity, map;
  std::string_view defenders;  // the side whose fighters have a limited number of lives; "": none
  bool isDefender(const Being& fighter) const;
  bool isOut(const Being& fighter) const;  // a defender without a life left

 private:
  struct Row : Registered<Row> {  // the war's entry in the list, made while the war itself is still under construction
    Row(int order, const War& war) : Registered(order), war(war) {}
    const War& war;
  } row;
};
