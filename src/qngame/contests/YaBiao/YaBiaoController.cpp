#include "qngame/contests/YaBiao/YaBiaoController.h"

#include "core/ui/view.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/trade/Tlby/messages.h"
#include "qngame/world/CarAI/CarAIController.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/Scene/SceneController.h"

static const Controller<YaBiaoController> controller{71};
static const HudNotice underWay{ChatViewTips::escort, "押镖", "yabiaoBaseView"};

YaBiaoController::YaBiaoController() {
  replies<&YaBiaoController::getLeftYaBiaoCnt, &YaBiaoController::isCarrigingCar>(this);
  listen<&YaBiaoController::onFacts, &YaBiaoController::onCart, &YaBiaoController::onNpc>();
}
/// A lost connection takes the cart out of sight, and the player stops. If they were on their way, or the escort master hadn't answered
/// yet, both go on afterwards.
void YaBiaoController::userInfoReset() {
  if (!handedIn.empty() || the<CarAIController>().isAutoRuteNow()) goesOn = true;
}
void YaBiaoController::start(i64 cart) {
  if (const Can can = Escort(myself()).canTake(cart); !can) return the<TipController>().showTip(can.why);
  goesOn = true;
  send<c2s::start_escort>(cart);
}
void YaBiaoController::goOn() {
  if (the<CarAIController>().checkCarInRange()) return the<CarAIController>().autoRotuYaBiao();
  goesOn = true;
  send<c2s::return_to_cart>();
}
void YaBiaoController::onFacts(const Event::FactsChange&) {
  auto& hud = the<HudController>();
  if (Escort(myself()).cart) return hud.addMainTipIcon(underWay.icon);
  hud.removeMainTipIcon(underWay.icon);
  const auto prizes = std::exchange(handedIn, {});  // not empty if the escort master has just taken the cart
  if (prizes.empty()) return;
  for (auto& prize : prizes) the<Gains>().leaveOut({prize.item_type, prize.item_num});
  open(Open::xunBaoAwardResult{.awards = prizes});
  if (!Escort(myself()).left) ask(Ask::DelaySetAutoGJ{});  // otherwise the player may want to begin the next escort
}
void YaBiaoController::onCart(const Event::AddCarEntity& e) {
  const auto* car = the<SceneController>().getCarSo(the<MainPlayData>().playerId);
  if (!car || car->getId() != e.role_id) return;
  handedIn = {};  // the escort master hasn't taken the cart
  if (!goesOn) return the<CarAIController>().createFollowTimer();
  goesOn = false;
  goOn();
}
void YaBiaoController::onNpc(const Event::NPCClicked& e) {
  if (e.npc != NpcViewConst::escortMaster) return;
  const Escort now(myself());
  if (!now.cart) return;
  // Computed before the player gets the prize: the experience in it may raise their level, on which the prize depends.
  handedIn = now.prizeOf(*now.cart);
  send<c2s::hand_in_cart>();
}
