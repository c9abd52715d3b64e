#pragma once
#include "core/run/controller.h"
#include "qngame/growth/ShengXiao/messages.h"
#include "qngame/shared/common/Events.h"

/// Celebrates what the player and the hero gain of the zodiac: the first piece of each sign, and each suit.
class ShengXiaoController : public BaseController {
 public:
  ShengXiaoController();
  void reset() override { known = {}; }

 private:
  struct Known {
    std::set<i64> signs;
    i64 suit = 0;
  };
  void onBag(const Event::BagMoudel_SynchroEnd& e);
  void onItems(const Event::UpdateItemEnd& e);
  static i64 suitOf(bool hero);
  std::array<Known, 2> known;  // of the player, of the hero
};
