#pragma once
#include "core/run/controller.h"
#include "qngame/contests/YaBiao/Escort.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Scene/messages.h"

/// Escorts: the player brings a cart to the escort master. The cart follows the player, or both go by themselves.
class YaBiaoController : public BaseController {
 public:
  YaBiaoController();
  void reset() override {
    setsOffWithCart = false;
    awaitedPrize = {};
  }
  void userInfoReset() override;
  void start(i64 cart);
  void goOn();  // makes the player and the cart go by themselves, wherever the player is

 private:
  i64 getLeftYaBiaoCnt(const Ask::getLeftYaBiaoCnt&) { return Escort(myself()).left; }
  bool isCarrigingCar(const Ask::isCarrigingCar&) { return bool(Escort(myself()).cart); }
  void onFacts(const Event::FactsChange&);
  void onCart(const Event::AddCarEntity& e);
  void onNpc(const Event::NPCClicked& e);
  bool setsOffWithCart = false;    // whether player and cart go on by themselves once the cart is in sight
  std::vector<Item> awaitedPrize;  // of the cart that is being handed in, until the server has taken it; otherwise empty
};
