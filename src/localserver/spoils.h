#pragma once
#include "localserver/worldpart.h"

struct Lying;
struct Wearer;

/// Whether a boss leaves something of its own. Those of the fields don't, and fall every few minutes while he hunts on at night: what is
/// counted by the day, or paid for, waits for others.
bool leavesTreasure(const Session& session, i64 boss);

/// What the fallen leave, and who takes it:
///   Spoils(session).pick(m.drop_id);
class Spoils : WorldPart {
 public:
  using WorldPart::WorldPart;
  void leaveAll(const Being& monster);  // once, and once more for each luck that is due
  void bringAll(const Being& monster);  // straight into the player's hands
  void pick(i64 drop);
  List pickAll();           // wherever it lies; says what the full bag had no room for
  void takeWhatLiesHere();  // and beside the player
  void come();              // to whom it does
  void clearAway();         // what has lain for long enough
  void leaveBehind();       // all of it: he goes to another map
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
