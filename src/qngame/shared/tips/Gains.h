#pragma once
#include "qngame/shared/tips/TipController.h"

/// What has come into the bag or the purse is told after a moment. Who shows first how it was won says how long that takes:
///   runRotation(ui.arrow, seconds, degrees);
///   the<Gains>().waitFor(seconds);
class Gains : public Owner {
 public:
  Gains() { listen<&Gains::onBag, &Gains::onPlayer>(); }
  i64 grow(const Event::ItemChange& item);  // how many more lie on that place of the bag than before
  void add(ItemGain gain);
  void waitFor(double seconds);
  void isSeen(ItemGain gain) { seen[gain.item_type] += gain.item_num; }  // it has been told already, where it lay

 private:
  void onBag(const Event::BagMoudel_SynchroEnd& e);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void tellIn(double seconds);
  void tell();
  std::map<i64, i64> stacks, seen;  // numbers, by item id and by type
  std::map<Money, i64> purse;
  std::vector<ItemGain> waiting;
  double shownUntil = 0;
  Timer telling;
};
