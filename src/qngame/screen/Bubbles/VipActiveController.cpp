#include "qngame/screen/Bubbles/VipActiveController.h"

#include "core/ui/reddot.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/screen/Bubbles/VipStage.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
struct ShowEnterEffectMapId {  // the maps of dungeons that show their names at the entrance
  i64 map_id;
};
}  // namespace
static const Controller<VipActiveController> controller{213};

VipActiveController::VipActiveController() {
  using Me = VipActiveController;
  listen<&Me::onPlayer, &Me::onLogin, &Me::onMap, &Me::onHud, &Me::onClosed, &Me::onKilled, &Me::onRevived>();
  on<Event::ModuleInfoChange, MODULE_TYPE_VIP_PRIVILEGE, &Me::updateVipZcAD>();
  on<Event::ModuleInfoChange, MODULE_TYPE_DEPOSIT, &Me::onPayment>();
  on<Event::BagMoudel_SynchroEnd, PACKAGE_TYPE_RXSZ, &Me::onGodEquipment>();
  replies<&Me::onOpen, &Me::onClose>(this);
  redDots<&Me::checkVipZcRed>(this);
}

static const Promotion* promotionOf(HudButton button) {
  auto& all = Promotion::inOrder();
  const auto found = std::ranges::find(all, button, &Promotion::button);
  return found == all.end() ? nullptr : *found;
}
/// Shows the button's bubble if it has something to offer, unless the player has seen it since the login or a more important bubble shows.
/// Less important ones close.
bool VipActiveController::resultShowADLogic(HudButton button) {
  if (!the<MainPlayData>().login_finish || std::ranges::count(state.seen, button)) return false;
  const auto* wanted = promotionOf(button);
  if (!wanted || !wanted->check()) return false;
  if (isListed(button) || !wanted->rank) return openADView(button);
  std::vector<HudButton> lessImportant;  // of the bubbles with a rank, only the one with the smallest rank shows
  for (auto other : state.listed) {
    const auto rank = promotionOf(other)->rank;
    if (!rank) continue;
    if (*rank < *wanted->rank) return false;
    lessImportant.push_back(other);
  }
  for (auto other : lessImportant) closeADView(other);
  return openADView(button);
}
/// The place of a button on the main screen. A button that doesn't fit into its row counts as standing at the row's end.
static std::optional<Rect> placeOf(HudButton button) {
  auto* top = the<ViewManager>().getOpenedUI("HudTopView");
  if (!top || the<HudController>().isHidden("HudTopView")) return {};
  const Widget& offers = top->root().child("offers");
  for (auto& offer : offers.children)
    if (offer->getIntParam("button") == button) return offer->getWorldRect();
  const Rect row = offers.getWorldRect();
  return Rect{row.x + row.width, row.y, 0, row.height};
}
/// Throws an error unless the view behaves like a bubble. Any other view would find no room, or cover the bubbles.
static void checkBubble(const ViewRow& row) {
  const bool isBubble = row.style == Style::None && row.comes == Comes::Beside && row.stays > 0;
  if (isBubble) return;
  throw Error(
      text("%s is shown beside a button, so its View<> needs .style = Style::None, .comes = Comes::Beside, .stays = offerStays", row.name));
}
/// Moves the bubble to its button.
static void moveTo(const Rect& button, BaseView& bubble) {
  const float besideFight = bubble.root().width / 2 + 160;  // farther left, it would cover numbers that rise from a fight
  // The button that leads out of a boss map is right below the others.
  const float wayOut = isBossLand(the<MainPlayData>().mapId) ? 34.f : 0.f;
  bubble.root().child("tipNode").setPosition(std::max(button.x, besideFight), button.y + button.height + wayOut);
}
bool VipActiveController::openADView(HudButton button) {
  const auto* wanted = promotionOf(button);
  if (!wanted) return false;
  auto& views = the<ViewManager>();
  if (!wanted->check()) {  // there is nothing to advertise now
    if (isListed(button)) views.hide(wanted->view);
    return false;
  }
  if (!isListed(button)) state.listed.push_back(button);
  const auto place = placeOf(button);
  if (state.isMapWithoutBubbles || !the<HudController>().getSysIsOpen(button) || !place) return false;
  auto* view = views.open(wanted->view);
  if (!view) return false;
  checkBubble(view->getRow());
  moveTo(*place, *view);
  return true;
}
void VipActiveController::closeADView(HudButton button) {
  std::erase(state.listed, button);
  if (const auto* promotion = promotionOf(button)) the<ViewManager>().close(promotion->view);
}
/// A bubble that has closed, for whatever reason, may come back with the next resultShowADLogic().
void VipActiveController::onClosed(const Event::UICloseEnd& e) {
  std::erase_if(state.listed, [&](auto button) { return promotionOf(button)->view == e.name; });
}
void VipActiveController::onTopViewChange() {
  for (auto button : std::vector(state.listed))
    if (the<HudController>().getSysIsOpen(button))
      openADView(button);
    else
      the<ViewManager>().hide(promotionOf(button)->view);
}

/// Shows the bubbles that were hidden, or hides all while the row of buttons is hidden.
void VipActiveController::updateHidden() {
  if (state.isMapWithoutBubbles) return;
  const bool isRowAway = the<HudController>().isHidden("HudTopView");  // whether the row of buttons is hidden, as in duels
  for (auto button : std::vector(state.listed))
    if (isRowAway)
      the<ViewManager>().hide(promotionOf(button)->view);
    else if (!the<ViewManager>().isOpened(promotionOf(button)->view))
      openADView(button);
}

void VipActiveController::onLogin(const Event::LoginFinish&) {
  // must run before login_finish is set: from then on, each offer that is added to the main screen is marked as new
  the<HudController>().checkOpen();
  the<MainPlayData>().login_finish = true;
  for (auto* promotion : Promotion::inOrder()) resultShowADLogic(promotion->button);
}
void VipActiveController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (e.key == ROLEATTRIB_LEVEL) resultShowADLogic(BUTTON_KFHD);
  if (isLevel(e.key)) resultShowADLogic(BUTTON_SHENZHUANG);  // a new turn of reincarnation counts, too
  if (e.key == ROLEATTRIB_VIP_LEVEL) updateVipZcAD();
}
void VipActiveController::onPayment() { resultShowADLogic(BUTTON_SC); }
void VipActiveController::onGodEquipment() { resultShowADLogic(BUTTON_SHENZHUANG); }
/// Bubbles don't show on cross-server maps, nor in dungeons, whose panels stand in the same place.
void VipActiveController::onMap(const Event::MapChange&) {
  const i64 map = the<MainPlayData>().mapId;
  showADByFlag(!isAcrossServers(map) && !table<ShowEnterEffectMapId>().find(map));
  offerGiftsAfterDefeat();
}
void VipActiveController::onKilled(const Event::Killed& e) {
  if (e.role_id == the<MainPlayData>().playerId) state.isBeaten = true;
}
/// Called when the player is alive again. If they had been beaten, a bubble offers the gifts for VIPs, which would have helped.
void VipActiveController::offerGiftsAfterDefeat() {
  if (!state.isBeaten) return;
  state.isBeaten = false;
  vipZcRebornShow();
}
/// Notes whether bubbles may show on this map, and shows or hides all of them.
void VipActiveController::showADByFlag(bool allowed) {
  state.isMapWithoutBubbles = !allowed;
  if (allowed) return onTopViewChange();
  for (auto button : state.listed) the<ViewManager>().hide(promotionOf(button)->view);
}

// the exclusive gifts

i64 VipActiveController::getVipActiveStage() const {
  constexpr std::array<i64, 4> offeredPages{1, 2, 5, 6};
  if (!TransportUtil::is_open_sys(SYS_GIFT_PACKS)) return 0;
  for (auto& [number, stage] : getVipStages())
    if (std::ranges::count(offeredPages, stage.page) && isGiftLeft(stage) && !getVipAwards(number).empty()) return number;
  return 0;
}
bool VipActiveController::hasGiftForMe() const {
  const VipStage* stage = findVipStage(getVipActiveStage());
  return stage && the<MainPlayData>().vipLevel >= stage->vipLevel;
}
void VipActiveController::updateVipZcAD() {
  const i64 stage = getVipActiveStage();
  if (!stage || stage == state.stage) return;
  state.stage = stage;
  resultShowADLogic(BUTTON_VIPZC);
}
/// Shows the bubble for the VIPs' gifts after the first defeat since the login.
void VipActiveController::vipZcRebornShow() {
  if (state.isRebornShown || !getVipActiveStage()) return;
  state.isRebornShown = true;
  resultShowADLogic(BUTTON_VIPZC);
}
