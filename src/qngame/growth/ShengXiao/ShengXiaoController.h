#pragma once
#include "core/run/controller.h"
#include "qngame/growth/ShengXiao/messages.h"
#include "qngame/shared/common/Events.h"

/// Zodiac pieces are worn for twelve signs. This celebrates the first piece of each sign, and each complete suit.
class ShengXiaoController : public BaseController {
 public:
  ShengXiaoController();
  void reset() override {
    known = {};
    celebration.stop();
  }

 private:
  struct Known {          // what was celebrated already, or was there at login
    std::set<i64> signs;  // those of which a piece has been worn
    i64 suit = 0;         // id of the highest suit
  };
  void onBag(const Event::BagMoudel_SynchroEnd& e);
  void onItems(const Event::UpdateItemEnd& e);
  static i64 suitOf(bool hero);
  std::array<Known, 2> known;  // the player's, then the hero's
  Timer celebration;           // of a complete suit
};
