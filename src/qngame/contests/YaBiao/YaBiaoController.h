#pragma once
#include "core/run/controller.h"
#include "qngame/contests/YaBiao/Escort.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Scene/messages.h"

/// Escorts: the cart follows the player, or both go by themselves, until the escort master takes it.
class YaBiaoController : public BaseController {
 public:
  YaBiaoController();
  void reset() override {
    goesOn = false;
    handedIn = {};
  }
  void userInfoReset() override;
  void start(i64 cart);
  void goOn();  // the player and the cart go by themselves, wherever the player is

 private:
  i64 getLeftYaBiaoCnt(const Ask::getLeftYaBiaoCnt&) { return Escort(myself()).left; }
  bool isCarrigingCar(const Ask::isCarrigingCar&) { return bool(Escort(myself()).cart); }
  void onFacts(const Event::FactsChange&);
  void onCart(const Event::AddCarEntity& e);
  void onNpc(const Event::NPCClicked& e);
  bool goesOn = false;         // both are to go on as soon as the cart is in sight
  std::vector<Item> handedIn;  // what the escort master owes for the cart, until he has taken it
};
