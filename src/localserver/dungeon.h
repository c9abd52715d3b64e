#pragma once
#include "localserver/world.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/world/leaving.h"

struct DailyCount;

/// A fight of the player's own on a map of its own. It is won when the last foe has fallen, lost with the player or with the time, and
/// forgotten when the player leaves:
///   const Can begun = enterDungeon(s, {.map = 436, .foes = {{boss}}, .ended = [floor](Session& s, const DungeonEnd& end) { ... }});
/// What it costs is paid once it has begun. Its map has a row in MapData with an ai_type that fights (2), and the press that leads there
/// calls closeOnArrival(). A next wave is another enterDungeon, begun by `ended`, on the same entry: who has left meanwhile is refused. A
/// sweep in its place brings as much: World(s).sweep(foes).
struct DungeonEnd {
  bool won = false;
  i64 killed = 0, foes = 0;
  double seconds = 0;  // that it took
  double life = 0;     // the share that is left of the foes'
  double own = 0;      // and of the player's
  bool duel = false;   // against another player's mirror
};
void leadBack(Session& session, const DungeonEnd& end);  // and say how it went, where no window does
constexpr double timeToLoot = 4;
struct Dungeon {
  i64 map = 0;
  std::vector<Foes> foes{};
  std::optional<Mirror> rival{};  // in their place
  double seconds = 600;
  List stars{};                // seconds in which one, two ... can be earned
  double toLoot = timeToFall;  // seconds from the victory to the end, which covers the last foe or leads away from what lies there
  bool alwaysEnds = false;     // a lost line, too, ends it as if its time were up
  bool goesOn = false;  // it counts at its end: who has left may come back for it, but a boss that he has felled stays away for an hour
  std::function<void(Session&, const DungeonEnd&)> ended = leadBack;
};
Can enterDungeon(Session& session, Dungeon dungeon);  // not out of another fight that has cost something
/// A number that the entry costs, paid once `enterDungeon` has let the player in. Who is thrown out, as by a lost line or a closed game,
/// has it back on the same day, also in a later wave, but not once a boss has fallen. What `ended` gave for the waves before he keeps:
/// great prizes wait for the last.
void payEntry(Session& session, ModuleType type, i64 key, i64 change = -1);
void payEntry(Session& session, const DailyCount& entries);  // one more of the day's
/// The same for what isn't a number: how the entry to a map is given back.
///   const EntryBack challenge{MAP, [](Session& s) { ... }};
struct EntryBack : Registered<EntryBack> {
  EntryBack(i64 map, void (*give)(Session&)) : Registered(0), map(map), give(give) {}
  const i64 map;
  void (*const give)(Session&);
};
/// The last fight there doesn't count any more and begins anew, but for its felled boss: he leaves nothing twice.
void resumeDungeon(Session& session, i64 map);
void endDungeon(Session& session);  // as if its time were up
/// Before the server ends or somebody else plays: whoever closed the game between a victory and its prizes has them, and what lies there.
void settleVictory(GameServer& server);
