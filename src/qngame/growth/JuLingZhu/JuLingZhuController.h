#pragma once
#include "core/run/controller.h"
#include "qngame/growth/JuLingZhu/ExpBead.h"
#include "qngame/shared/character/FactsController.h"

/// Offers on the main screen to look at the bead, once an hour, and to use pills as soon as one fits.
class JuLingZhuController : public BaseController {
 public:
  JuLingZhuController();
  void reset() override;
  void resetJlzDelayRefreshTimer();  // the bead has been looked at

 private:
  void exp_bead_trigger(const s2c::exp_bead_trigger&) {}  // the gained experience shows by itself
  void onFacts(const Event::FactsChange&) { offerAll(); }
  void offerAll();
  double beadRests = 0;  // server time until which the bead isn't offered
  Timer clock;
};
