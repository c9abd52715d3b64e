#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Qmbz/Collection.h"
#include "qngame/shared/character/Judged.h"

namespace Event {
struct CollectorsChange {};  // more is known of who has found pieces or suits
}  // namespace Event

/// The equipment collection of the server: what the player has found of it, and who found each piece last.
class QmbzController : public BaseController {
 public:
  QmbzController();
  void reset() override {
    collectors.clear();
    suitCollectors.clear();
  }
  const Written* getCollector(i64 id, i64 bit) const;  // null while it isn't known, empty while there is none
  const std::vector<Written>& getSuitCollectors(i64 id, i64 job) { return suitCollectors[{id, job}]; }
  static std::string getTimeLeft();        // in words; nothing once it has run down
  bool checkQmbzAllSign() const;           // whether some prize is left
  static void tellWhoFinds(Wearer whose);  // tells which hero would find pieces for that wearer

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
  Judged diamonds{[] { return hasPending(myself(), QmbzConst::DIAMOND); }},
      yuanbao{[] { return hasPending(myself(), QmbzConst::YUANBAO); }}, all{[] { return hasPending(myself(), QmbzConst::ALL); }}, suits;
};
