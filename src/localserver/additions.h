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

/// For whom all that lies in sight comes by itself.
///   static const LootComes sponsor{[](Session& s) { return isSponsor(ServerPlayer(s), 1); }};
struct LootComes : Registered<LootComes> {
  explicit LootComes(bool (*to)(Session&)) : Registered(0), to(to) {}
  bool (*to)(Session&);
};

/// What can be gathered on a map, and what follows when the player has gathered one of these things.
/// A gathered one is back after a while; all of them go once a gathering leaves nothing to offer. It is asked as the player comes to the
/// map; when something changes while he is there, as an event begins, Population(s).addThingsToGather() shows it. A thing without a `thing`
/// row in StandIn.tsv looks like a herb.
///   static const Gathering wanted{[](Session& s, i64 map) { return std::vector<Gathering::Thing>{...}; }, [](Session& s, i64 thing) { ...
///   }};
struct Gathering : Registered<Gathering> {
  struct Thing {
    i64 config;
    std::string name;
    std::optional<MapCell> at{};  // its place; without one some lie about
  };
  using Things = std::vector<Thing> (*)(Session&, i64 map);
  using Gathered = void (*)(Session&, i64 config);
  Gathering(Things things, Gathered gathered) : Registered(0), things(things), gathered(gathered) {}
  Things things;
  Gathered gathered;
  static std::vector<const Gathering*> of(Session& s, i64 map, i64 config);  // whose thing it is there
};

/// Who goes with the player, beside the hero: a pet. One that isn't worth anything in a fight only follows. World(s).showCompanions() shows
/// it anew. A `beast` row of StandIn.tsv has the picture of its look; a person's look is plainBody() (shared/character/Figures.h).
struct Companion : Registered<Companion> {
  struct Temper {
    bool hunts = false;           // attacks before the player does
    double power = 1, pause = 1;  // of its blows
    i64 stuns = 0;                // with so many of ten thousand
  };
  Companion(std::optional<s2c::actor_info> (*who)(Session&), Might (*worth)(Session&) = nullptr, Temper (*temper)(Session&) = nullptr,
            void (*fell)(Session&) = nullptr)
      : Registered(0), who(who), worth(worth), temper(temper), fell(fell) {}
  std::optional<s2c::actor_info> (*who)(Session&);  // nothing: it stays away
  Might (*worth)(Session&);
  Temper (*temper)(Session&);
  void (*fell)(Session&);  // then it stays away until it is shown anew, or the player comes to another map
};

/// Monsters that come to a map for some days. Asked as the player comes to the map and at midnight; World(s).showVisitors() shows them at
/// other times.
///   static const Visitors beasts{[](Session& s, i64 map) { return std::vector<Visitors::Monster>{...}; }};
struct Visitors : Registered<Visitors> {
  struct Monster {
    i64 id;
    MapCell at;
  };
  explicit Visitors(std::vector<Monster> (*on)(Session&, i64 map)) : Registered(0), on(on) {}
  std::vector<Monster> (*on)(Session&, i64 map);
};

/// A map that each player has for himself: nobody else is there.
struct OwnMap : Registered<OwnMap> {
  explicit OwnMap(i64 map) : Registered(0), map(map) {}
  i64 map;
};

/// A map of an event that is for everybody: its monsters are as strong as whoever comes meets them with those odds. They come back while
/// it goes on, but for those on the way to bosses that stand there.
struct EventMap : Registered<EventMap> {
  EventMap(i64 map, double odds) : Registered(0), map(map), odds(odds) {}
  i64 map;
  double odds;
};

/// Something in the town that somebody takes part in: who ends another thing there stays.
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
  virtual List getFighters(Session& session) const = 0;                 // by their numbers
  virtual std::string sideOf(Session& session, i64 fighter) const = 0;  // whose members spare each other; "": he is alone
  virtual void beat(Session& session, i64 winner, i64 loser, bool playerHelped) const = 0;  // winner 0: nobody who fights there
  virtual void takeFlag(Session& session, i64 fighter, i64 flag) const = 0;                 // he has struck it down
  virtual std::string holderOf(Session& session, i64 flag) const = 0;                       // the side that has it; "": none
  i64 activity, map;
  std::string_view defenders;  // the side whose fighters come back a few times only; "": there is none
  bool isDefender(const Being& fighter) const;
  bool isOut(const Being& fighter) const;  // a defender who doesn't come back any more

 private:
  struct Row : Registered<Row> {  // lists the war before all of it is there
    Row(int order, const War& war) : Registered(order), war(war) {}
    const War& war;
  } row;
};
