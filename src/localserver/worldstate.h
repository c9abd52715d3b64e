#pragma once
#include <deque>

#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/Actor.h"

struct Companion;
constexpr double backAfter = 20;  // seconds until somebody or something is there again

/// Somebody or something on the map.
struct Being {
  s2c::actor_info info;
  i64 rank = 0;  // of monsters: 0 ordinary, 1 elite, 2 boss
  MapCell home = cell();
  bool seen = false, angry = false, gone = false;
  bool isCalled = false;  // back, by the player
  bool visits = false;    // for some days
  bool isFlag = false;    // it neither walks nor strikes
  double strength = 1;    // of mirrors and of what is summoned, beside the player's; of monsters their stature
  double acts = 0;        // when it does something next: also leaving as a corpse, or coming back to life
  const Companion* companion = nullptr;
  i64 fighter = 0;  // in a war, by his number
  bool hitByPlayer = false;
  double struckAt = 0;    // last
  int falls = 0;          // in a war, so far
  double seeksUntil = 0;  // in a war: goes to the player, whomever he meets
  MapCell cell() const { return {info.pos_x, info.pos_y}; }
  bool isDead() const { return info.max_hp > 0 && info.hp <= 0; }
  bool isMonster() const { return info.kind == ACTOR_MONSTER; }
  bool isMirror() const { return info.kind == ACTOR_MIRROR; }
  bool isFoe() const { return isMonster() || isMirror(); }
  bool isPerson() const { return info.kind == ACTOR_PLAYER || isMirror(); }
  bool fights() const { return isMonster() || isPerson(); }
  bool isSummoned() const { return info.kind == ACTOR_SUMMON; }
  bool goesAlong() const { return info.kind == ACTOR_HERO || isSummoned() || companion; }  // with the player
  bool isAllied(const Being& other) const { return !info.guild_name.empty() && info.guild_name == other.info.guild_name; }
};
struct Pool {  // of harm that can be taken up; it begins full, and fills again
  double left = std::numeric_limits<double>::infinity(), at = 0;
};
struct Lying {
  s2c::drop_info info;
  double until = 0;
};
/// Where the player went, for those who follow him, and how long each step took.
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
  std::deque<Footstep> trail;  // the last one is where he stands
  bool leaves = false;         // a fight, until he stands or strikes anew
  double steppedAt = 0;
  std::vector<Being> beings, resting;  // resting: what was summoned, while a map lets none in
  std::vector<Lying> drops;
  std::vector<Lasting> lasting;
  std::vector<Trap> traps;
  i64 enemy = 0;  // whom the player fights, and the hero with him
  i64 gathered = 0;
  List looks;
  bool rides = false;  // the player or the hero
  double gatheredAt = 0;
  double fullTold = -1e9;  // when the player last heard that the bag is full
  Pool mana, soul;         // what shields the player, and the hero
  Pool force[2];           // the inner force of both
  i64 manaTold = -1, anger = 0;
  s2c::fight_state fight{};  // as the player sees it
  double ease = 1;           // among people: what remains of each blow
  bool halted = false;       // the fight here is decided, though both sides stand
  bool hasGoneOn = false;    // from a dungeon whose end is being told: it leads him out of no other place
};
/// Where the player is, as the account remembers it, and where he goes on from there (worldways.cpp).
struct Whereabouts {
  struct Place {
    i64 map = 0;  // 0: none
    MapCell cell{};
  };
  i64 map = 0;
  MapCell at;
  i64 homeMap = 0;  // while abroad
  MapCell homeAt;
  i64 digs = 0;  // of boss corpses, today
  Place back;    // from an event or a dungeon, to where he came from
  Place field;   // where he hunted last
  bool fights = false;
  bool atWar = false;
  i64 ownPkMode = 0;  // that the player had before the war
};
