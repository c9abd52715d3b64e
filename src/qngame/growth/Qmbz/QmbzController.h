#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Qmbz/Collection.h"
#include "qngame/shared/character/Judged.h"

namespace Event {
struct CollectorsChange {};  // the server has sent names of players who found pieces or suits
}  // namespace Event

/// The equipment collection of a server: what this player has found, and who was the last to find each piece.
class QmbzController : public BaseController {
 public:
  QmbzController();
  void reset() override {
    collectors.clear();
    suitCollectors.clear();
  }
  const Written* getCollector(i64 id, i64 bit) const;  // null until the server has sent it; empty if nobody has found the piece
  const std::vector<Written>& getSuitCollectors(i64 id, i64 job) { return suitCollectors[{id, job}]; }
  static std::string getTimeLeft();          // as text; empty once the time is over
  bool checkQmbzAllSign() const;             // whether any prize is still unclaimed, even if its piece isn't found yet
  static void showNeededHero(Wearer whose);  // names the hero whom the player needs to find pieces for that wearer

  bool checkQmbzZs() { return diamonds(); }
  bool checkQmbzYb() { return yuanbao(); }
  bool checkQmbzTz() { return suits(); }
  bool checkQmbzAll() { return all(); }

 private:
  void collection_equip_recent_names(const s2c::collection_equip_recent_names& m);
  void collection_suit_recent_names(const s2c::collection_suit_recent_names& m);
  void collection_info(const s2c::collection_info& m);
  std::map<std::pair<i64, i64>, Written> collectors;                   // by collection and bit
  std::map<std::pair<i64, i64>, std::vector<Written>> suitCollectors;  // by collection and job
  // for each page, whether it has a prize to claim
  Judged diamonds{[] { return hasPending(myself(), QmbzConst::DIAMOND); }},
      yuanbao{[] { return hasPending(myself(), QmbzConst::YUANBAO); }}, all{[] { return hasPending(myself(), QmbzConst::ALL); }}, suits;
};
