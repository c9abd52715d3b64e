#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/screen/Bubbles/messages.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/world/Scene/messages.h"

/// Decides which bubbles stand beside the buttons of the main screen. A bubble is a small popup that advertises what its button leads to.
class VipActiveController : public BaseController {
 public:
  VipActiveController();
  void reset() override {
    state = {};
    userInfoReset();
  }
  void userInfoReset() override { the<MainPlayData>().login_finish = false; }

  bool resultShowADLogic(HudButton button);  // after the login, shows the button's bubble, unless it was seen or a more important one shows
  bool openADView(HudButton button);         // shows it even if the player has seen it; returns false if it can't be shown now
  void closeADView(HudButton button);
  void setIsHaveShowedOnce(HudButton button) { state.seen.push_back(button); }
  void onTopViewChange();           // called when the buttons have changed places
  void showADByFlag(bool allowed);  // allowed: whether bubbles may show on this map

  // the exclusive gifts for VIPs
  i64 getVipActiveStage() const;  // the first stage with a gift left, from 1; 0: no gift is left
  bool checkVipZcRed() { return hasGift(); }
  void updateVipZcAD();    // shows their bubble if another stage has begun
  void vipZcRebornShow();  // shows their bubble after the first defeat since the login

 private:
  void onOpen(const Ask::openADView& q) { openADView(HudButton(q.button)); }
  void onClose(const Ask::closeADView& q) {
    closeADView(HudButton(q.button));
    if (q.forGood) setIsHaveShowedOnce(HudButton(q.button));
  }
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onLogin(const Event::LoginFinish&);
  void onMap(const Event::MapChange&);
  void onKilled(const Event::Killed& e);
  void onRevived(const Event::Revived&) { offerGiftsAfterDefeat(); }
  void offerGiftsAfterDefeat();
  void onHud(const Event::HudChange&) { buttonsChanged(); }
  void onClosed(const Event::UICloseEnd& e);
  void updateHidden();
  void onPayment();
  void onGodEquipment();
  bool isListed(HudButton button) const { return std::ranges::count(state.listed, button) > 0; }
  struct State {
    std::vector<HudButton> listed, seen;  // listed: buttons whose bubbles may show now, though some are hidden
    bool isMapWithoutBubbles = false;
    bool isBeaten = false;       // whether the player is dead
    bool isRebornShown = false;  // whether a defeat has brought the bubble of the gifts for VIPs
    i64 stage = 0;               // the last stage of these gifts that had a bubble
  } state;
  bool hasGiftForMe() const;
  Judged hasGift{[] { return the<VipActiveController>().hasGiftForMe(); }};
  Debounce buttonsChanged{this, 0, [this] { updateHidden(); }};  // waits until the main screen has drawn the buttons
};
