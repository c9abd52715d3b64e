#pragma once
#include "core/path/mapgrid.h"
#include "localserver/gameserver.h"

struct Might;
struct Wearer;
struct Being;
struct Lying;
struct Pool;
struct WorldState;
struct Whereabouts;
enum DamageType : int;
enum ReviveWhere : int;
namespace s2c {
struct actor_info;
}  // namespace s2c
namespace c2s {
struct attack;
struct car_move;
}  // namespace c2s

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
  War(i64 activity, i64 map, std::string_view defenders) : map(map), defenders(defenders), row(int(activity), *this) {}
  static const War* on(i64 map);
  static std::vector<const War*> all();
  virtual List getFighters(Session& session) const = 0;                          // by their numbers
  virtual std::string sideOf(Session& session, i64 fighter) const = 0;           // whose members spare each other; "": he is alone
  virtual void beat(Session& session, i64 winner, bool playerHelped) const = 0;  // somebody has beaten another one
  i64 map;
  std::string_view defenders;  // the side whose fighters come back a few times only; "": there is none
  bool isDefender(const Being& fighter) const;
  bool isOut(const Being& fighter) const;  // a defender who doesn't come back any more

 private:
  struct Row : Registered<Row> {  // lists the war before all of it is there
    Row(int order, const War& war) : Registered(order), war(war) {}
    const War& war;
  } row;
};

/// The map that the character is on, and all that lives and lies there:
///   World(session).enterMap(m.map_id);
class World {
 public:
  explicit World(Session& session);
  void enterMap(i64 map);                           // where one comes in
  void enterMap(i64 map, MapCell at);               // or beside that cell
  void enterField();                                // that suits the player's level best
  void fight(i64 map, std::span<const Foes> foes);  // against these alone, who stay dead
  void duel(i64 map, const Mirror& rival);
  i64 countFoes() const;                     // that still stand
  double lifeOfFoes(i64 monster = 0) const;  // the share that is left of all of them together, or of one kind
  double lifeOfPlayer() const;
  void beatFoes(i64 damage);  // of each that stands
  void beatPeople();          // all others who fight here
  bool areDefendersBeaten() const;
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
  void attack(const c2s::attack& m);
  void pick(i64 drop);
  List pickAll();  // wherever it lies; says what the full bag had no room for
  void gather(i64 thing);
  void addThingsToGather();     // those that aren't there yet
  void removeThingsToGather();  // those that nobody offers any more
  void dig(i64 corpse);
  void beginDay();
  void moveCar(const c2s::car_move& m);
  i64 addCar(i64 look, MapCell near);  // the player's; its number
  std::optional<MapCell> placeOfCar() const;
  void removeCar();
  void revive(ReviveWhere where);
  void healAll();   // the player and the hero
  void grow();      // both have risen to the character's level
  void showHero();  // it has come, or looks otherwise
  void showCompanions();
  void hurtPlayer(i64 damage);
  void hurtCompanions(i64 damage);
  bool hasStatus(i64 role_id, i64 status) const;
  void setStatus(i64 role_id, i64 status, double seconds);
  List getPeople() const;  // all others who fight here

 private:
  // the map
  void setPkMode(const War* war);
  void populate();
  void add(s2c::actor_info info, i64 rank = 0, double strength = 1);
  void addMonster(i64 config, MapCell home);
  double statureOf(const struct MonsterTypeData& monster) const;
  void addOne(const struct MonsterTypeData& monster, MapCell at);
  void addHero();
  void addCompanions();
  void addFellows();
  void addGuards(std::span<const struct BossPosition> posts);
  bool isFree(MapCell c) const;
  bool isTaken(MapCell c) const;
  MapCell freeNear(MapCell c, i64 within);
  void look();  // who comes into the player's view, and who leaves it

  // life
  void live(Being& b);
  void prowl(Being& b);
  void battle(Being& b);
  void stroll(Being& b);
  void accompany(Being& b);
  Being* foeOf(const Being& fellow, bool hunts);
  Being& victimOf(const Being& monster);
  void returnToLife(Being& b);
  bool staysAway(const Being& b) const;
  void step(Being& b, MapCell towards, double seconds);
  Might worthOf(const Being& b) const;
  void strike(Being& b, Being& victim, double skill = 1);
  void keepLife(Being& b);  // as full as it was, of what it is worth by now

  // what skills do
  bool castOnSelf(i64 skill);
  void mend();
  void blink();
  void afflict(i64 victim, i64 skill);
  bool isCombined(i64 skill) const;
  void setAnger(i64 anger);
  bool vent();
  List hitBy(i64 skill, MapCell at) const;
  void wound(i64 victim, i64 skill);
  void stun(i64 victim);
  bool worksNow(i64 ringSkill);
  void endStatus(i64 role_id, i64 status);
  void takeBubble(i64 from, i64 by);
  void layTrap(MapCell cell);
  void summon(i64 kind, std::string_view name);
  void burn();  // once a second: traps and poison
  void hurt(Being& victim, i64 by, i64 damage, DamageType type);
  double draw(Pool& pool, double most, double recovery, double wanted);
  double drawMana(double wanted);
  i64 withstand(const Being& victim, i64 blow);
  void drink(i64 by, const Being& victim, i64 blood);
  void fall(Being& monster);
  void scoreFall(Being& fighter, i64 by);
  void heal();
  void dress();  // as the player's equipment is by now
  void finishGathering();
  void tellDigs();
  Wearer heir();
  i64 equipmentOf(const Being& monster);
  void leaveDrops(const Being& monster);
  void leaveMaterials(const Being& monster);
  void leavePromised(const Being& boss);
  void drop(i64 item_type, i64 count, MapCell near);
  bool take(const Lying& lying);
  void takeWhatLiesHere();

  void setEnemy(i64 id);
  i64 roll(i64 below);
  double soon(double from, double to);
  Being* find(i64 id);
  template <class M> void tell(const M& m) { session.send(m); }
  Session& session;
  WorldState& state;
  Whereabouts& stay;
};
