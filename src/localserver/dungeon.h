#pragma once
#include "localserver/world.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/world/leaving.h"

struct DailyCount;

/// A dungeon is a fight that the player has alone, on a map of its own. It is won when the last foe has fallen, lost when the player has
/// fallen or the time is up, and forgotten when the player leaves:
///   const Can begun = enterDungeon(s, {.map = 436, .foes = {{boss}}, .ended = [floor](Session& s, const DungeonEnd& end) { ... }});
/// The entry is paid by payEntry(), once enterDungeon() has let the player in. The map has a row in MapData with an ai_type that fights
/// (2), and the press that leads there calls closeOnArrival(). A next wave is another enterDungeon() within `ended`: it costs no further
/// entry, and a player who has left meanwhile is refused. World(s).sweep(foes) brings as much without a fight.
struct Dungeon;
/// How the fight has ended.
struct DungeonEnd {
  bool won = false;
  i64 killed = 0, foes = 0;
  double seconds = 0;     // how long the fight took
  double foesLife = 0;    // the share of the foes' life that is left
  double playerLife = 0;  // the share of the player's life that is left
  i64 wardLife = 0;       // what is left of the life of Dungeon::ward
  bool duel = false;      // against another player's mirror
};
/// Leads the player back to where they came from, and shows a tip with the result: for dungeons that have no window for it.
void leadBack(Session& session, const DungeonEnd& end);
constexpr double timeToLoot = 4;
struct Dungeon {
  i64 map = 0;
  std::vector<Foes> foes{};
  std::optional<Mirror> rival{};  // another player's mirror, in place of foes
  Ward ward{};                    // the fight is also lost when this has no life left
  double seconds = 600;
  List stars{};                // the seconds within which the player earns one star, two stars ...
  double toLoot = timeToFall;  // seconds from the victory to `ended`, to see the last foe fall or to pick up the loot
  bool alwaysEnds = false;     // a lost connection, too, ends the fight as if its time were up
  bool goesOn = false;         // the player may leave and come back, but a boss they have felled stays away for an hour
  std::function<void(Session&, const DungeonEnd&)> ended = leadBack;
};
/// Refuses during another fight that has cost something, and refuses a next wave to a player who has left meanwhile.
Can enterDungeon(Session& session, Dungeon dungeon);
/// Pays for the entry by changing a number that the server keeps for the player, once enterDungeon() has let them in. Players who are
/// thrown out, by a lost connection or a closed game, get it back on the same day, also in a later wave, but not once a boss has fallen or
/// the fight is decided. They keep what `ended` gave them for earlier waves, so great prizes should wait for the last one.
void payEntry(Session& session, ModuleType type, i64 key, i64 change = -1);
void payEntry(Session& session, const DailyCount& entries);  // counts one more of the day's entries
/// How the entry to a map is given back if payEntry() hasn't taken it:
///   const EntryBack challenge{MAP, [](Session& s) { ... }};
struct EntryBack : Registered<EntryBack> {
  EntryBack(i64 map, void (*give)(Session&)) : Registered(0), map(map), give(give) {}
  const i64 map;
  void (*const give)(Session&);
};
/// For a fight that the player may repeat, since it no longer counts: bosses that have fallen in it stay away from the next one, and so
/// drop no loot twice.
void keepFelledBossesAway(Session& session, i64 map);
void endDungeon(Session& session);  // ends the fight as if its time were up
/// Called before the server ends or another account is played. A player who closed the game between a victory and its prizes gets these,
/// and the loot on the ground.
void settleVictory(GameServer& server);
