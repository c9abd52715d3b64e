#pragma once
#include "localserver/worldpart.h"

struct War;
enum ReviveWhere : int;
namespace s2c {
struct actor_info;
struct fight_state;
}  // namespace s2c

/// Monsters that stand on a map for one fight.
struct Foes {
  i64 monster = 0, num = 1;
  double life = 1;  // the share of its life that it begins with
  double odds = 0;  // makes it just strong enough to give the player these odds; 0: it keeps its own strength
};

/// A flag or the like that the player protects in a fight. Nobody strikes it, but it loses life as long as foes stand.
struct Ward {
  i64 monster = 0;          // 0: there is nothing to protect
  std::string_view name{};  // as the screen calls it during the fight
  i64 life = 0, left = 0;   // the whole life, and what is left of it
  i64 harm = 0;             // how much life each foe that stands takes from it in a second
};

constexpr i64 deadly = i64(1) << 50;  // so much damage that nobody survives it

/// The image of another player, who needn't be in the game to be fought.
struct Mirror {
  std::string name{};
  i64 look = 11;
  double strength = 1;          // the rival's strength, as a share of the player's
  i64 clothes = 0, weapon = 0;  // item types: what the rival wears; 0: usual clothes, and no weapon
};

/// The map that the character is on, and all that lives and lies there:
///   World(session).enterMap(m.map_id);
class World : WorldPart {
 public:
  using WorldPart::WorldPart;
  void enterMap(i64 map);              // puts the player at the map's entrance
  void enterMap(i64 map, MapCell at);  // puts the player on that cell or close to it
  i64 getMap() const;                  // 0: not in the world yet
  MapCell getCell() const;
  void tick(double delta);

  // where the player goes on (worldways.cpp)
  void enterField();     // the field that suits the player's level best
  void leave();          // leads from an event or a dungeon back to where the player came from
  void leaveTown();      // after an event in the town, leads back to where the player hunted
  void huntOn();         // sends a player who has put the game aside back to the hunt
  Can mayGo() const;     // whether the player may go to another map without leaving this one by its exit
  bool refusesTravel();  // if the player may not travel from here, shows why and returns true
  void comeBack();       // for a login, and after a lost connection; a fight is over by then, and perhaps a war
  void revive(ReviveWhere where);
  void goToCrossServer(i64 map);  // sends the player to a map of the cross server
  void comeFromCrossServer();     // brings home a player who has lost the connection there

  // fights
  void fight(i64 map, std::span<const Foes> foes);  // begins a fight against these foes alone; the fallen don't come back
  void sweep(std::span<const Foes> foes);           // gives what a fight against these would bring, without fighting
  void duel(i64 map, const Mirror& rival);
  void protect(const Ward& ward);                 // puts the ward beside the player
  void hurtWard(const Ward& ward);                // shows how much life it has left by now
  i64 countFoes() const;                          // how many foes still stand
  double shareOfLifeLeft(i64 monster = 0) const;  // the share of their life that is left: of all foes together, or of one kind
  double wholeLifeOfFoes(i64 monster) const;
  double lifeOfPlayer() const;
  bool isBeaten() const;
  bool isHopeless(i64 monster) const;           // whether the player would fall long before the monster
  void halt();                                  // the others here do nothing, and nobody is hurt, until the player goes elsewhere
  void showFight(const s2c::fight_state& now);  // what the screen says about the fight, until the player leaves the map
  void bringBack(i64 monster);                  // brings the fallen monster back to life before its time

  // wars
  void sendEnemies();  // in a war, sends enemies to a player who has nobody to fight
  bool areDefendersBeaten() const;
  void giveFlag(i64 flag, const std::string& side);  // fighters of that side spare the flag from now on
  void renameSide(const std::string& before, const std::string& now);
  List getPeople() const;  // the ids of all others who fight here

  // the player and who goes along
  void walk(MapCell to);
  void gather(i64 thing);
  bool isHurt() const;  // whether the player or the hero is hurt
  void healAll();       // heals the player and the hero
  void levelUp();       // shows a new level of player and hero on the map, and gives them full life
  void showName();      // shows the player's new name
  void showHero();      // to be called when the hero has come, or looks different
  void showFollowers();
  void showVisitors();  // to be called when visitors come or leave (Visitors)

  // so that tests needn't fight
  void beatFoes(i64 damage);  // damages each foe that stands
  void beatPeople();          // fells all others who fight here
  void hurtPlayer(i64 damage);
  void hurtCompanions(i64 damage);  // damages the hero, pets and summoned beasts

 private:
  static MapCell entrance(i64 map);
  void enterMap(i64 map, MapCell at, i64 rules);
  void leaveMapBehind();                // removes everybody and everything that doesn't come along to the next map
  void beginFight(i64 map, i64 rules);  // at first, only the player's companions are there
  void setPkMode(const War* war);
  void rememberWay(i64 next);  // remembers where the player came from, before they go to the next map
  void endJourney(i64 next);   // ends a journey to the cross server, unless the next map lies there, or is an event's or a dungeon's
  void bringSummoned();
  std::optional<MapCell> outOfSight() const;
  void showWhoIsInSight();  // shows who comes into the player's view, and removes who leaves it
  void passSecond();        // does what happens once a second, such as healing
  void leaveEnemy();
  void showClothes();  // shows the player and the hero in what they wear by now
  void finishGathering();
  void stopGathering();
};
