#pragma once
#include "core/run/controller.h"
#include "qngame/events/ActManager/messages.h"

/// Decides which offers may show a new player a bubble, a small popup at their button.
class GuideOffers : public BaseController {
 public:
  GuideOffers();
  void reset() override;

  // the bubble for the first payment
  bool checkShouChongIsShow() const;
  void setSCOpenTag(bool shown) { isFirstChargeSeen = shown; }  // notes that the player has seen it
  // the bubble for the boss feast
  void showBSSYTipView(bool show);
  bool checkGuideBSSYShow() const { return feast.shown; }
  void setBossSYFlag(bool shown) { feast.shown = shown; }

  bool isGodSuitSeen = false;  // whether the player has seen the bubble for the god weapon and armour

 private:
  void onFeast(const Event::FeastInvites& e) { showBSSYTipView(e.on); }
  bool isFirstChargeSeen = false;
  struct {
    std::optional<bool> wanted;  // what showBSSYTipView() was last called with
    bool shown = false;
  } feast;
};
