#pragma once
#include "localserver/worldpart.h"

struct Might;
enum ReviveWhere : int;
namespace s2c {
struct actor_info;
}  // namespace s2c

/// What follows when the player has killed a monster.
///   static const OnKill bounty{[](Session& s, i64 monster) { ... }};
struct OnKill : Registered<OnKill> {
  explicit OnKill(void (*tell)(Session&, i64 monster)) : Registered(0), tell(tell) {}
  void (*tell)(Session&, i64 monster);
};

/// Monsters that stand on a map for one fight.
struct Foes {
  i64 monster = 0, num = 1;
  double life = 1;  // its share at the beginning
};

/// Another player, who fights without being there.
struct Mirror {
  std::string name{};
  i64 look = 11;
  double strength = 1;  // beside the player's
};

/// What can be gathered on a map, and what follows when the player has done so.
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
};

/// Who goes with the player, beside the hero: a pet. One that isn't worth anything in a fight only follows.
struct Companion : Registered<Companion> {
  struct Temper {
    bool hunts = false;           // attacks before the player does
    double power = 1, pause = 1;  // of its blows
    i64 stuns = 0;                // with so many of ten thousand
  };
  Companion(std::optional<s2c::actor_info> (*who)(Session&), Might (*worth)(Session&) = nullptr, Temper (*temper)(Session&) = nullptr,
            void (*fell)(Session&) = nullptr, bool (*returns)(Session&) = nullptr)
      : Registered(0), who(who), worth(worth), temper(temper), fell(fell), returns(returns) {}
  std::optional<s2c::actor_info> (*who)(Session&);  // nothing: it stays away
  Might (*worth)(Session&);
  Temper (*temper)(Session&);
  void (*fell)(Session&);
  bool (*returns)(Session&);  // by itself, a while after it has fallen
};

/// Monsters that come to a map for some days.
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

/// An event on whose map everybody fights everybody, or one side the other.
struct War {
  War(i64 activity, i64 map) : map(map), row(int(activity), *this) {}
  static const War* on(i64 map);
  static std::vector<const War*> all();
  virtual List getFighters(Session& session) const = 0;                          // by their numbers
  virtual std::string sideOf(Session& session, i64 fighter) const = 0;           // whose members spare each other; "": he is alone
  virtual void beat(Session& session, i64 winner, bool playerHelped) const = 0;  // somebody has beaten another one
  i64 map;

 private:
  struct Row : Registered<Row> {  // lists the war before all of it is there
    Row(int order, const War& war) : Registered(order), war(war) {}
    const War& war;
  } row;
};

/// The map that the character is on, and all that lives and lies there:
///   World(session).enterMap(m.map_id);
class World : WorldPart {
 public:
  using WorldPart::WorldPart;
  void enterMap(i64 map);                           // where one comes in
  void enterMap(i64 map, MapCell at);               // or beside that cell
  void enterField();                                // that suits the player's level best
  void fight(i64 map, std::span<const Foes> foes);  // against these alone, who stay dead
  void duel(i64 map, const Mirror& rival);
  i64 countFoes() const;                     // that still stand
  double lifeOfFoes(i64 monster = 0) const;  // the share that is left of all of them together, or of one kind
  double lifeOfPlayer() const;
  void beatFoes(i64 damage);    // of each that stands
  void beatPeople();            // all others who fight here
  void bringBack(i64 monster);  // at once, from its corpse
  bool isBeaten() const;
  bool isHopeless(i64 monster) const;  // to fight it
  void leave();                        // an event or a dungeon: back to where the player came from
  void comeBack();                     // after a lost connection, or the next day; a fight is over then
  MapCell getCell() const;
  i64 getMap() const;      // 0: not in the world yet
  void goAbroad(i64 map);  // on the cross server; the player comes back to where he left
  void comeHome();
  void tick(double delta);

  void walk(MapCell to);
  void gather(i64 thing);
  void revive(ReviveWhere where);
  void healAll();   // the player and the hero
  void grow();      // both have risen to the character's level
  void showHero();  // it has come, or looks otherwise
  void showCompanions();
  void hurtPlayer(i64 damage);
  void hurtCompanions(i64 damage);
  List getPeople() const;  // all others who fight here

 private:
  void setPkMode(const War* war);
  void look();  // who comes into the player's view, and who leaves it
  void heal();
  void dress();  // as the player's equipment is by now
  void finishGathering();
};
