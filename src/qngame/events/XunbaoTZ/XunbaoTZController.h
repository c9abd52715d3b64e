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
  // whether a regular investment plan (1) or the last one (2) is for sale, or was bought and isn't over yet
  bool checkTzCanOpen() const { return checkTzCanOpen1() || checkTzCanOpen2(); }
  bool checkTzCanOpen1() const { return !Investments(myself()).getTzListData().empty(); }
  bool checkTzCanOpen2() const {
    return std::ranges::any_of(Investments(myself()).plans, [](auto& plan) { return plan.isLast && plan.isOpen; });
  }
  bool checkXbYlCanOpen() const { return HuntGifts(myself()).period; }  // whether there are gifts for hunting treasure today
  // whether a badge is lit, since something can be taken
  bool checkXbTzRed() { return hasRegularRebate(); }
  bool checkXbTzRed2() { return hasLastRebate(); }
  bool checkXbYlRed() { return hasGift(); }

 private:
  Judged hasRegularRebate{[] { return std::ranges::any_of(Investments(myself()).getTzListData(), &Plan::hasPrize); }};
  Judged hasLastRebate{
      [] { return std::ranges::any_of(Investments(myself()).plans, [](auto& plan) { return plan.isLast && plan.hasPrize(); }); }};
  Judged hasGift{[] { return std::ranges::count(HuntGifts(myself()).gifts, Claim::Ready, &HuntGifts::Gift::claim) > 0; }};
};
