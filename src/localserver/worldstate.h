#pragma once
#include <deque>

#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/Actor.h"

struct Follower;
constexpr double backAfter = 20;  // seconds until gathered things are there again, and the fallen that don't come back sooner

/// Somebody or something on the map.
struct Being {
  s2c::actor_info info;
  i64 rank = 0;               // monsters: 0 ordinary, 1 elite, 2 boss
  MapCell home = cell();      // where the being strolls about, and comes back after a fall
  bool seen = false;          // whether the client shows the being
  bool angry = false;         // whether it has a quarrel with the player
  bool gone = false;          // whether it has vanished, as a corpse does, or something that was gathered; it may come back at actsAt
  bool isCalledBack = false;  // is about to come back to life before its time (World::bringBack)
  bool visits = false;        // stands on the map only for some days (Visitors)
  bool isFlag = false;        // a flag neither walks nor strikes
  double strength = 1;        // mirrors and summoned beasts: as a share of the player's; monsters: their stature (blow.h)
  double actsAt = 0;          // when the being next does something, even if it only vanishes as a corpse or comes back to life
  const Follower* follower = nullptr;  // of a pet or the like: the feature that it belongs to
  i64 fighter = 0;                     // the being's id among the fighters of a war; 0: no fighter
  bool hitByPlayer = false;            // whether the player or a companion has struck it since its last fall
  double struckAt = 0;                 // when the being was last struck
  int falls = 0;                       // how often the being has fallen in this war
  double seeksUntil = 0;               // until then, the fighter goes for the player, whomever it meets on the way
  MapCell cell() const { return {info.pos_x, info.pos_y}; }
  bool isDead() const { return info.max_hp > 0 && info.hp <= 0; }
  bool stands() const { return !gone && !isDead(); }  // whether the being is there, and alive
  bool isMonster() const { return info.kind == ACTOR_MONSTER; }
  bool isBoss() const { return rank == 2; }
  bool isMirror() const { return info.kind == ACTOR_MIRROR; }
  bool isWard() const { return isMonster() && info.owner_id; }  // what the player protects in a fight (Dungeon::ward)
  bool isFoe() const { return (isMonster() && !isWard()) || isMirror(); }
  bool isPerson() const { return info.kind == ACTOR_PLAYER || isMirror(); }
  bool fights() const { return isMonster() || isPerson(); }
  bool isSummoned() const { return info.kind == ACTOR_SUMMON; }
  bool goesAlong() const { return info.kind == ACTOR_HERO || isSummoned() || follower; }  // whether the being goes with the player
  bool isAllied(const Being& other) const { return isWard() || (!info.guild_name.empty() && info.guild_name == other.info.guild_name); }
};
/// The harm that mana or the like can still absorb. A pool begins full, and fills again.
struct Pool {
  double left = std::numeric_limits<double>::infinity();
  double at = 0;  // the moment for which `left` was worked out
};
struct LyingDrop {
  s2c::drop_info info;
  double until = 0;  // when the loot vanishes
};
/// A step of the player, for those who follow: where it led, and the seconds that it took.
struct Footstep {
  MapCell cell;
  double took;
};
/// The map that the player is on. Moments are in seconds, and count like `now`.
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
  i64 map = 0;
  i64 rules = 0;        // flags such as RULE_NO_PK
  i64 lastId = 100000;  // the newest number of a being, a trap or loot
  double now = 0;
  double entered = 0;          // when the player came to this map
  double lookedAt = 0;         // when World::showWhoIsInSight() last ran
  double foughtAt = -100;      // when the player last struck somebody or was struck
  double secondAt = 0;         // when World::passSecond() last ran
  Being me;                    // the player
  std::deque<Footstep> trail;  // the player's latest steps, the newest last
  bool walksAway = false;      // the player walks away from a fight, until they stop or strike again
  double steppedAt = 0;        // when the player last took a step
  std::vector<Being> beings;   // everybody and everything else
  std::vector<Being> resting;  // summoned beasts, while a map lets none in
  std::vector<LyingDrop> drops;
  std::vector<Lasting> lasting;
  std::vector<Trap> traps;
  i64 enemy = 0;                // whom the player and the hero fight
  i64 gathered = 0;             // what the player is gathering; 0: nothing
  double gatheredAt = 0;        // when that will be done
  List looks, heroLooks;        // what the player and the hero wore when the client was last sent it
  bool rides = false;           // whether the player or the hero rides
  double fullTold = -1e9;       // when the player was last shown that the bag is full
  Pool mana, soul;              // mana absorbs harm for the player, the soul for the hero
  Pool force[2];                // the inner force of the player and the hero
  i64 manaTold = -1;            // the mana that the client was last sent
  i64 forceTold[2] = {-1, -1};  // the same for the inner force of the player and the hero
  i64 anger = 0;
  s2c::fight_state fight{};  // what the player's screen says about the fight
  double shareOfHarm = 1;    // the share that remains of each blow against a person
  bool halted = false;       // whether World::halt() was called on this map
  bool hasGoneOn = false;    // the player has left a dungeon whose `ended` is being called, which mustn't lead them anywhere now
};
/// Where the player is, as the account remembers it, and where they go on from there (worldways.cpp).
struct Whereabouts {
  struct Place {
    i64 map = 0;  // 0: none
    MapCell cell{};
  };
  i64 map = 0;  // 0: not in the world yet
  MapCell at;
  i64 homeMap = 0;  // where the player was before they went to the cross server; 0: they are at home
  MapCell homeAt;
  i64 digs = 0;         // how many corpses of bosses the player may still dig through today
  Place back;           // where an event or a dungeon leads back to, when it ends
  Place field;          // where the player hunted last
  bool fights = false;  // whether the player is in a fight of their own: World::fight() or duel()
  bool atWar = false;   // whether the map is that of a War
  i64 ownPkMode = 0;    // the PK mode that the player had before the war
};
