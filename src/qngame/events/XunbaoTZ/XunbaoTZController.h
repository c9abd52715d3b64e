#pragma once
#include "core/run/controller.h"
#include "qngame/events/XunbaoTZ/Investments.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Judged.h"

namespace ChatViewTips {
constexpr HudIcon rebate{38};
}

class XunbaoTZController : public BaseController {
 public:
  XunbaoTZController();
  bool checkTzCanOpen() const { return checkTzCanOpen1() || checkTzCanOpen2(); }
  bool checkTzCanOpen1() const { return !Investments(myself()).getTzListData().empty(); }
  bool checkTzCanOpen2() const { return Investments(myself()).last().isOpen; }
  bool checkXbYlCanOpen() const { return HuntGifts(myself()).period; }
  bool checkXbTzRed() { return regular(); }
  bool checkXbTzRed2() { return last(); }
  bool checkXbYlRed() { return gifts(); }

 private:
  void onFacts(const Event::FactsChange&);
  Judged regular{[] { return std::ranges::any_of(Investments(myself()).getTzListData(), &Plan::hasPrize); }};
  Judged last{[] { return Investments(myself()).last().hasPrize(); }};
  Judged gifts{[] { return std::ranges::count(HuntGifts(myself()).gifts, Claim::Ready, &HuntGifts::Gift::claim) > 0; }};
};
