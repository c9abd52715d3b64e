#pragma once
#include "qngame/shared/tips/TipController.h"

namespace Event {
struct GAME_START;
struct DisconnectEvent;
}  // namespace Event

/// Shows the player what has come into the bag, a storage or the purse, a moment after it came. A page that first shows how it was won says
/// how many seconds that takes:
///   runRotation(ui.arrow, seconds, degrees);
///   the<Gains>().waitFor(seconds);
class Gains : public Owner {
 public:
  Gains();
  i64 countGrowth(PackageType package, const Event::ItemChange& item);  // returns by how many items that stack has grown
  void add(ItemGain gain);
  void waitFor(double seconds);
  // Gains that come from now on wait for `seconds`, or longer if waitFor() has asked for more. Those that wait already aren't put off.
  void waitAtLeast(double seconds) { heldBackUntil = std::max(heldBackUntil, gameTime() + seconds); }
  bool areHeldBack() const { return gameTime() < heldBackUntil; }          // whether a page still shows how something was won
  void hideGain(ItemGain gain) { seen[gain.item_type] += gain.item_num; }  // hides this gain, which the player has already seen

 private:
  void onBag(const Event::BagMoudel_SynchroEnd& e);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onNumbers(const Event::ModuleInfoChange& e);
  void onStart(const Event::GAME_START&) { before.reset(); }  // what `before` holds was another player's
  void onLostLine(const Event::DisconnectEvent&);
  void onEnter(const Event::EnterGameEnd&);
  std::map<i64, i64> wealthIn(bool (*isMeant)(PackageType)) const;
  void countMoney(i64 type);  // if there is more of it than at the last count, that is a gain
  void showIn(double seconds);
  void showWaiting();
  std::map<PackageType, std::map<i64, i64>> stacks;  // how many each stack holds, by item_id
  std::map<i64, i64> seen;                           // gains that aren't shown: how many, by item type
  std::map<i64, i64> purse;                          // how much the player has of money, and of what features count, by item type
  struct Had {
    std::map<i64, i64> all, loose;  // all: with worn pieces; loose: without them
  };
  std::optional<Had> before;  // what the player had when the connection was lost
  std::vector<ItemGain> waiting;
  double heldBackUntil = 0;  // until then gains wait, since a page still shows how something was won
  Timer nextShow;
};
