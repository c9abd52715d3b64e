#pragma once
#include "core/run/controller.h"
#include "qngame/growth/JuLingZhu/ExpBead.h"
#include "qngame/shared/character/FactsController.h"

/// Shows icons on the main screen: once an hour for the bead, and whenever the player or the hero can use a pill.
class JuLingZhuController : public BaseController {
 public:
  JuLingZhuController();
  void reset() override;
  void resetJlzDelayRefreshTimer();  // the player has looked at the bead: hides its icon for an hour

 private:
  void exp_bead_trigger(const s2c::exp_bead_trigger&) {}  // the player sees the gained experience anyway
  void onFacts(const Event::FactsChange&) { offerAll(); }
  void offerAll();
  double beadRests = 0;  // server time until which the bead's icon stays hidden
  Timer clock;
};
