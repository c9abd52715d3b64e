#pragma once
#include "core/run/controller.h"
#include "qngame/events/ActManager/messages.h"

/// Decides which offers may show a new player a bubble, a small popup at their button.
class GuideOffers : public BaseController {
 public:
  GuideOffers();
  void reset() override;

  bool checkShouChongIsShow() const;
  void setSCOpenTag(bool shown) { isFirstChargeSeen = shown; }
  void showBSSYTipView(bool show);
  bool checkGuideBSSYShow() const { return feast.shown; }
  void setBossSYFlag(bool shown) { feast.shown = shown; }
  bool isGodSuitSeen = false;

 private:
  void onFeast(const Event::FeastCalls& e) { showBSSYTipView(e.on); }
  bool isFirstChargeSeen = false;
  struct {
    std::optional<bool> wanted;
    bool shown = false;
  } feast;
};
