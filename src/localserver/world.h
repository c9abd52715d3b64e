#pragma once
#include <random>

#include "localserver/blow.h"
#include "localserver/gameserver.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/GameConsts.h"
#include "qngame/world/Scene/Actor.h"

struct Wearer;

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
  bool isBeaten() const { return state.me.isDead(); }
  void leave();     // an event or a dungeon: back to where the player came from
  void comeBack();  // after a lost connection, or the next day; a fight is over then
  MapCell getCell() const { return state.me.cell(); }
  i64 getMap() const { return stay.map; }  // 0: not in the world yet
  void goAbroad(i64 map);                  // on the cross server; the player comes back to where he left
  void comeHome();
  void tick(double delta);

  void walk(MapCell to);
  void attack(const c2s::attack& m);
  void pick(i64 drop);
  List pickAll();  // wherever it lies; says what the full bag had no room for
  void gather(i64 thing);
  void addThingsToGather();  // those that aren't there yet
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
  void hurtPlayer(i64 damage) { hurt(state.me, 0, damage, DAMAGE_NORMAL); }
  void hurtCompanions(i64 damage);

 private:
  struct Being {
    s2c::actor_info info;
    i64 rank = 0;  // of monsters: 0 ordinary, 1 elite, 2 boss
    MapCell home = cell();
    bool seen = false, angry = false, gone = false;
    double strength = 1;  // of mirrors and of what is summoned, beside the player's
    double acts = 0;      // when it does something next: also leaving as a corpse, or coming back to life
    const Companion* companion = nullptr;
    MapCell cell() const { return {info.pos_x, info.pos_y}; }
    bool isDead() const { return info.max_hp > 0 && info.hp <= 0; }
    bool isMonster() const { return info.kind == ACTOR_MONSTER; }
    bool isMirror() const { return info.kind == ACTOR_MIRROR; }
    bool isFoe() const { return isMonster() || isMirror(); }
    bool isPerson() const { return info.kind == ACTOR_PLAYER || isMirror(); }
    bool fights() const { return isMonster() || isPerson(); }
  };
  struct Lasting {  // a state that somebody is in
    i64 role_id, status;
    double until;
  };
  struct Trap {
    i64 id;
    MapCell cell;
    double until;
  };
  struct Lying {
    s2c::drop_info info;
    double until = 0;
  };
  struct Place {
    i64 map = 0;  // 0: none
    MapCell cell{};
  };
  struct State {
    i64 map = 0, rules = 0, lastId = 100000;
    double now = 0, entered = 0, lookedAt = 0, hurtAt = -100, healedAt = 0;
    Being me;
    std::vector<Being> beings;
    std::vector<Lying> drops;
    std::vector<Lasting> lasting;
    std::vector<Trap> traps;
    i64 enemy = 0;  // whom the player fights, and the hero with him
    i64 gathered = 0;
    List looks;
    double gatheredAt = 0;
    double fullTold = -100;       // when the player last heard that the bag is full
    double soul = 0, soulAt = 0;  // damage that the hero's soul can still take upon itself, and since when
    std::mt19937 dice{7};
  };

  /// What the account remembers.
  struct Stay {
    i64 map = 0;
    MapCell at;
    i64 homeMap = 0;  // while abroad
    MapCell homeAt;
    i64 digs = 0;  // of boss corpses, today
    Place back;    // from an event or a dungeon
    bool fights = false;
  };
  static const Kept<Stay> kept;

  // the map
  void populate();
  void add(s2c::actor_info info, i64 rank = 0, double strength = 1);
  void addMonster(i64 config, MapCell home);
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
  List hitBy(i64 skill, MapCell at) const;
  void wound(i64 victim, i64 skill);
  void stun(i64 victim);
  bool worksNow(i64 ringSkill);
  bool hasStatus(i64 role_id, i64 status) const;
  void setStatus(i64 role_id, i64 status, double seconds);
  void endStatus(i64 role_id, i64 status);
  void layTrap(MapCell cell);
  void summon(i64 kind, std::string_view name);
  void burn();  // once a second: traps and poison
  void hurt(Being& victim, i64 by, i64 damage, DamageType type);
  i64 absorb(i64 damage);  // by the hero's soul; what is left
  void fall(Being& monster);
  void heal();
  void dress();  // as the player's equipment is by now
  void finishGathering();
  void tellDigs() { tell(s2c::role_attrib{false, {ROLEATTRIB_DIG_TIMES}, {stay.digs}}); }
  Wearer heir();
  i64 equipmentOf(const Being& monster);
  void leaveDrops(const Being& monster);
  void leaveMaterials(const Being& monster);
  void leavePromised(const Being& boss);
  void drop(i64 item_type, i64 count, MapCell near);
  bool take(const Lying& lying);
  void takeWhatLiesHere();

  void setEnemy(i64 id);
  i64 roll(i64 below) { return i64(state.dice() % std::uint32_t(below)); }
  double soon(double from, double to) { return state.now + from + (to - from) * double(roll(1000)) / 1000; }
  Being* find(i64 id);
  template <class M> void tell(const M& m) { session.send(m); }
  Session& session;
  State& state;
  Stay& stay;
};
