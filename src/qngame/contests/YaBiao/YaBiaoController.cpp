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
/// A lost connection takes the cart out of sight, and the player stops. Afterwards both go on, also if the escort master hadn't answered
/// yet.
void YaBiaoController::userInfoReset() { goesOn |= !handedIn.empty() || the<CarAIController>().isAutoRuteNow(); }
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
  const auto prizes = std::exchange(handedIn, {});
  if (prizes.empty()) return;
  for (auto& prize : prizes) the<Gains>().leaveOut({prize.item_type, prize.item_num});
  open(Open::xunBaoAwardResult{.awards = prizes});
  if (!Escort(myself()).left) ask(Ask::DelaySetAutoGJ{});
}
void YaBiaoController::onCart(const Event::AddCarEntity& e) {
  const auto* car = the<SceneController>().getCarSo(the<MainPlayData>().playerId);
  if (!car || car->getId() != e.role_id) return;
  handedIn = {};
  if (std::exchange(goesOn, false)) return goOn();
  the<CarAIController>().createFollowTimer();
}
void YaBiaoController::onNpc(const Event::NPCClicked& e) {
  if (e.npc != NpcViewConst::escortMaster) return;
  const Escort now(myself());
  if (!now.cart) return;
  handedIn = now.prizeOf(*now.cart);  // computed now: its experience may raise the level, on which the prize depends
  send<c2s::hand_in_cart>();
}
