#include "qngame/contests/YaBiao/YaBiaoController.h"

#include "core/ui/view.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/trade/Tlby/messages.h"
#include "qngame/world/CarAI/CarAIController.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/Scene/SceneController.h"

static const Controller<YaBiaoController> controller{71};
static const HudNotice underWay{ChatViewTips::escort, "押镖", "yabiaoBaseView", [] { return bool(Escort(myself()).cart); }};

YaBiaoController::YaBiaoController() {
  replies<&YaBiaoController::getLeftYaBiaoCnt, &YaBiaoController::isCarrigingCar>(this);
  listen<&YaBiaoController::onFacts, &YaBiaoController::onCart, &YaBiaoController::onNpc>();
}
/// A lost connection takes the cart out of sight, and the player stops. Afterwards both go on to the escort master if they were on their
/// way, or were there but hadn't been answered yet.
void YaBiaoController::userInfoReset() {
  const bool wereOnTheirWay = the<CarAIController>().isAutoRuteNow();
  const bool awaitedAnswer = !awaitedPrize.empty();
  if (wereOnTheirWay || awaitedAnswer) setsOffWithCart = true;
}
void YaBiaoController::start(i64 cart) {
  if (const Can can = Escort(myself()).canTake(cart); !can) return the<TipController>().showTip(can.why);
  setsOffWithCart = true;
  send<c2s::start_escort>(cart);
}
void YaBiaoController::goOn() {
  if (the<CarAIController>().checkCarInRange()) return the<CarAIController>().autoRotuYaBiao();
  setsOffWithCart = true;
  send<c2s::return_to_cart>();
}
void YaBiaoController::onFacts(const Event::FactsChange&) {
  if (Escort(myself()).cart) return;
  const auto prizes = std::exchange(awaitedPrize, {});
  if (prizes.empty()) return;  // the player hasn't just handed in a cart
  for (auto& prize : prizes) the<Gains>().hideGain({prize.item_type, prize.item_num});
  open(Open::xunBaoAwardResult{.awards = prizes});
  const bool mayEscortAgain = Escort(myself()).left;
  if (!mayEscortAgain) ask(Ask::DelaySetAutoGJ{});  // begins auto-battle after some seconds
}
void YaBiaoController::onCart(const Event::AddCarEntity& e) {
  const auto* car = the<SceneController>().getCarSo(the<MainPlayData>().playerId);
  if (!car || car->getId() != e.role_id) return;
  awaitedPrize = {};                                                        // the cart is still there, so the escort master hasn't taken it
  if (!setsOffWithCart) return the<CarAIController>().createFollowTimer();  // the cart just follows the player
  setsOffWithCart = false;
  goOn();  // on the way to the escort master
}
void YaBiaoController::onNpc(const Event::NPCClicked& e) {
  if (e.npc != NpcViewConst::escortMaster) return;
  const Escort now(myself());
  if (!now.cart) return;
  // Computed before the player gets the prize: the experience in it may raise their level, on which the prize depends.
  awaitedPrize = asWorn(now.prizeOf(*now.cart));
  send<c2s::hand_in_cart>();
}
