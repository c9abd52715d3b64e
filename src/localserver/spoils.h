#pragma once
#include "localserver/worldpart.h"

struct Lying;
struct Wearer;

/// Whether a boss leaves treasures of its own. The bosses of the fields don't, and a player who hunts on at night fells one every few
/// minutes: what is limited to so many a day, or was paid for, isn't used up on them.
bool leavesTreasure(const Session& session, i64 boss);

/// What the fallen leave, and who takes it:
///   Spoils(session).pick(m.drop_id);
class Spoils : WorldPart {
 public:
  using WorldPart::WorldPart;
  void leaveAll(const Being& monster);  // all its loot, and all again for each MoreLoot that is due
  void bringAll(const Being& monster);  // straight into the player's hands
  void pick(i64 drop);
  List pickAll();           // wherever it lies; returns what the full bag had no room for
  void takeWhatLiesHere();  // on the player's cell and those around it
  void come();              // brings what lies in sight, if it comes to the player by itself (LootComes)
  void clearAway();         // what has lain for long enough
  void leaveBehind();       // the loot, as the player goes to another map
  void dig(i64 corpse);
  void beginDay();
  void tellDigs();

 private:
  void leaveDrops(const Being& monster);
  void takeSince(i64 last);
  Wearer heir();
  i64 equipmentOf(const Being& monster);
  void leaveMaterials(const Being& monster);
  List promisedBy(const Being& monster) const;
  void leavePromised(const Being& monster);
  void drop(i64 item_type, i64 count, MapCell near);
  bool isInReach(const Lying& lying) const;
  bool take(const Lying& lying);
  void keepBest(const Lying& lying);
};
