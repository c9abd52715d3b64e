#pragma once
#include "localserver/worldpart.h"

struct LyingDrop;
struct Wearer;

/// Whether a boss drops treasures of its own. Bosses of the fields don't: a player who hunts through the night fells one every few
/// minutes, and would use up on them what is limited by the day or was paid for.
bool leavesTreasure(const Session& session, i64 boss);

/// The loot of fallen monsters, and how the player gets it:
///   Spoils(session).pick(m.drop_id);
class Spoils : WorldPart {
 public:
  using WorldPart::WorldPart;
  void dropAll(const Being& monster);   // drops all its loot, and all again for each MoreLoot that is due
  void bringAll(const Being& monster);  // gives all its loot straight to the player
  void pick(i64 drop);
  List pickAll();           // takes all loot, wherever it lies; returns what the full bag had no room for
  void takeWhatLiesHere();  // takes the loot on the player's cell and those around it
  void bringLoot();         // brings the loot in sight, if it comes to the player by itself (LootComes)
  void clearAway();         // removes loot that has lain for long enough, but keeps the best for the player
  void clearAwayAll();      // does the same with all loot, as the player goes to another map
  void dig(i64 corpse);
  void beginDay();
  void tellDigs();

 private:
  void leaveDrops(const Being& monster);
  void takeNewerThan(i64 last);  // last: the last drop that isn't taken
  Wearer chooseWearer();
  i64 equipmentOf(const Being& monster);
  void leaveMaterials(const Being& monster);
  List promisedBy(const Being& monster) const;
  void leavePromised(const Being& monster);
  void drop(i64 item_type, i64 count, MapCell near);
  bool isInReach(const LyingDrop& lying) const;
  bool take(const LyingDrop& lying);
  void keepBest(const LyingDrop& lying);
};
