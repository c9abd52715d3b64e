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
  double life = 1;  // its share at the beginning
  double odds = 0;  // of whoever fights it, however far he is; 0: it is as strong as it is
};

/// Another player, who fights without being there.
struct Mirror {
  std::string name{};
  i64 look = 11;
  double strength = 1;  // beside the player's
};

/// The map that the character is on, and all that lives and lies there:
///   World(session).enterMap(m.map_id);
class World : WorldPart {
 public:
  using WorldPart::WorldPart;
  void enterMap(i64 map);              // where one comes in
  void enterMap(i64 map, MapCell at);  // or beside that cell
  i64 getMap() const;                  // 0: not in the world yet
  MapCell getCell() const;
  void tick(double delta);

  // where the player goes on (worldways.cpp)
  void enterField();  // that suits his level best
  void leave();       // an event or a dungeon: back to where he came from
  void leaveTown();   // an event that was held there: back to where he hunted
  void huntOn();      // who has put the game aside
  Can mayGo() const;  // to another map, without leaving this one by its exit
  bool holds();       // who wants to travel from here and may not is told so
  void comeBack();    // after a lost connection, or the next day; a fight is over then, and perhaps a war
  void revive(ReviveWhere where);
  void goAbroad(i64 map);  // on the cross server; he comes back to where he left
  void comeHome();

  // fights
  void fight(i64 map, std::span<const Foes> foes);  // against these alone, who stay dead
  void sweep(std::span<const Foes> foes);           // brings what that fight would, to whoever need not fight it any more
  void duel(i64 map, const Mirror& rival);
  i64 countFoes() const;                     // that still stand
  double lifeOfFoes(i64 monster = 0) const;  // the share that is left of all of them together, or of one kind
  double wholeLifeOfFoes(i64 monster) const;
  double lifeOfPlayer() const;
  bool isBeaten() const;
  bool isHopeless(i64 monster) const;           // to fight it
  void halt();                                  // nobody here moves or is hurt until the player goes elsewhere
  void showFight(const s2c::fight_state& now);  // until the player goes elsewhere
  void bringBack(i64 monster);                  // at once, from its corpse

  // wars
  void callEnemies();  // to a player who is alone
  bool areDefendersBeaten() const;
  void giveFlag(i64 flag, const std::string& side);  // whose members spare it from now on
  void renameSide(const std::string& before, const std::string& now);
  List getPeople() const;  // all others who fight here

  // the player and who goes with him
  void walk(MapCell to);
  void gather(i64 thing);
  bool isHurt() const;  // the player or the hero
  void healAll();       // both
  void grow();          // both have risen to the character's level
  void callPlayer();    // by another name
  void showHero();      // it has come, or looks otherwise
  void showCompanions();
  void showVisitors();  // others come, or some leave

  // so that tests needn't fight
  void beatFoes(i64 damage);  // of each that stands
  void beatPeople();          // all others who fight here
  void hurtPlayer(i64 damage);
  void hurtCompanions(i64 damage);  // the hero, pets and what is summoned

 private:
  static MapCell entrance(i64 map);
  void enterMap(i64 map, MapCell at, i64 rules);
  void beginFight(i64 map, i64 rules);  // nobody is there yet but those who go with the player
  void setPkMode(const War* war);
  void rememberWay(i64 next);
  void endJourney(i64 next);
  void bringSummoned();
  std::optional<MapCell> outOfSight() const;
  void look();  // who comes into the player's view, and who leaves it
  void heal();
  void leaveEnemy();
  void dress();  // as the player's equipment is by now
  void finishGathering();
};
