#pragma once
#include "qngame/shared/tips/TipController.h"

namespace Event {
struct GAME_START;
struct DisconnectEvent;
}  // namespace Event

/// What has come into the bag, a storage or the purse is told after a moment. Who shows first how it was won says how long that takes:
///   runRotation(ui.arrow, seconds, degrees);
///   the<Gains>().waitFor(seconds);
class Gains : public Owner {
 public:
  Gains();
  i64 grow(PackageType package, const Event::ItemChange& item);  // how many more lie on that place than before
  void add(ItemGain gain);
  void waitFor(double seconds);
  void waitAtLeast(double seconds) { shownUntil = std::max(shownUntil, gameTime() + seconds); }  // a wheel may take longer
  bool isEarly() const { return gameTime() < shownUntil; }                                       // how it was won is still being shown
  void leaveOut(ItemGain gain) { seen[gain.item_type] += gain.item_num; }                        // it has been told already, where it lay

 private:
  void onBag(const Event::BagMoudel_SynchroEnd& e);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onNumbers(const Event::ModuleInfoChange& e);
  void onStart(const Event::GAME_START&) { before.reset(); }  // of whoever has played before him
  void onLostLine(const Event::DisconnectEvent&);
  void onEnter(const Event::EnterGameEnd&);
  std::map<i64, i64> wealthIn(bool (*isMeant)(PackageType)) const;
  void count(i64 type);
  void tellIn(double seconds);
  void tell();
  std::map<PackageType, std::map<i64, i64>> stacks;  // numbers by item id
  std::map<i64, i64> seen;                           // and by type
  std::map<i64, i64> purse;                          // money, and what features count
  struct Had {
    std::map<i64, i64> all, loose;  // also what he wears; without that
  };
  std::optional<Had> before;  // when the line was lost
  std::vector<ItemGain> waiting;
  double shownUntil = 0;
  Timer telling;
};
