#pragma once
#include <deque>

#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/Actor.h"

struct Follower;
constexpr double backAfter = 20;  // seconds until the fallen, and things that were gathered, are there again

/// Somebody or something on the map.
struct Being {
  s2c::actor_info info;
  i64 rank = 0;  // monsters: 0 ordinary, 1 elite, 2 boss
  MapCell home = cell();
  bool seen = false, angry = false, gone = false;
  bool isCalled = false;  // brought back to life before its time (World::bringBack)
  bool visits = false;    // stands on the map only for some days (Visitors)
  bool isFlag = false;    // a flag neither walks nor strikes
  double strength = 1;    // mirrors and summoned beasts: as a share of the player's; monsters: their stature (blow.h)
  double actsAt = 0;      // when the being next does something, even if it only vanishes as a corpse or comes back to life
  const Follower* follower = nullptr;
  i64 fighter = 0;  // the being's id among the fighters of a war; 0: no fighter
  bool hitByPlayer = false;
  double struckAt = 0;    // when the being was last struck
  int falls = 0;          // how often the being has fallen in this war
  double seeksUntil = 0;  // until then, the fighter goes for the player, whomever it meets on the way
  MapCell cell() const { return {info.pos_x, info.pos_y}; }
  bool isDead() const { return info.max_hp > 0 && info.hp <= 0; }
  bool isMonster() const { return info.kind == ACTOR_MONSTER; }
  bool isMirror() const { return info.kind == ACTOR_MIRROR; }
  bool isFoe() const { return isMonster() || isMirror(); }
  bool isPerson() const { return info.kind == ACTOR_PLAYER || isMirror(); }
  bool fights() const { return isMonster() || isPerson(); }
  bool isSummoned() const { return info.kind == ACTOR_SUMMON; }
  bool goesAlong() const { return info.kind == ACTOR_HERO || isSummoned() || follower; }  // whether the being goes with the player
  bool isAllied(const Being& other) const { return !info.guild_name.empty() && info.guild_name == other.info.guild_name; }
};
struct Pool {  // harm that something can still absorb; it begins full, and fills again
  double left = std::numeric_limits<double>::infinity(), at = 0;
};
struct LyingDrop {
  s2c::drop_info info;
  double until = 0;
};
/// A step of the player, for those who follow: where it led, and the seconds that it took.
struct Footstep {
  MapCell cell;
  double took;
};
/// The map that the player is on.
struct WorldState {
  struct Lasting {  // a state that somebody is in
    i64 role_id, status;
    double until;
  };
  struct Trap {
    i64 id;
    MapCell cell;
    double until;
  };
  i64 map = 0, rules = 0, lastId = 100000;
  double now = 0, entered = 0, lookedAt = 0, foughtAt = -100, healedAt = 0;
  Being me;
  std::deque<Footstep> trail;  // the last one is where the player stands
  bool leaves = false;         // the player walks away from a fight, until they stop or strike again
  double steppedAt = 0;
  std::vector<Being> beings, resting;  // resting: summoned beasts, while a map lets none in
  std::vector<LyingDrop> drops;
  std::vector<Lasting> lasting;
  std::vector<Trap> traps;
  i64 enemy = 0;  // whom the player and the hero fight
  i64 gathered = 0;
  List looks;
  bool rides = false;  // whether the player or the hero rides
  double gatheredAt = 0;
  double fullTold = -1e9;  // when the player last read that the bag is full
  Pool mana, soul;         // mana absorbs harm for the player, the soul for the hero
  Pool force[2];           // the inner force of both
  i64 manaTold = -1, anger = 0;
  s2c::fight_state fight{};  // what the player's screen says about the fight
  double ease = 1;           // the share that remains of each blow against a person
  bool halted = false;       // the fight here is decided, though both sides stand
  bool hasGoneOn = false;    // the player has left a dungeon whose `ended` is being called, which mustn't lead them anywhere now
};
/// Where the player is, as the account remembers it, and where they go on from there (worldways.cpp).
struct Whereabouts {
  struct Place {
    i64 map = 0;  // 0: none
    MapCell cell{};
  };
  i64 map = 0;
  MapCell at;
  i64 homeMap = 0;  // where the player was before they went to the cross server; 0: they are at home
  MapCell homeAt;
  i64 digs = 0;  // how many corpses of bosses the player may still dig through today
  Place back;    // where an event or a dungeon leads back to, when it ends
  Place field;   // where the player hunted last
  bool fights = false;
  bool atWar = false;
  i64 ownPkMode = 0;  // the PK mode that the player had before the war
};
