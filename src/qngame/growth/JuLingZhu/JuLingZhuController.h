#pragma once
#include "core/run/controller.h"
#include "qngame/growth/JuLingZhu/ExpBead.h"
#include "qngame/shared/character/FactsController.h"

/// Shows icons on the main screen for the bead, and for pills that the player or the hero can use. Once the player has looked at the bead,
/// its icon stays away for an hour.
class JuLingZhuController : public BaseController {
 public:
  JuLingZhuController();
  void reset() override { beadHiddenUntil = 0; }
  void resetJlzDelayRefreshTimer();  // hides the bead's icon for an hour
  bool isBeadDue() const;            // whether its icon is shown

 private:
  void exp_bead_trigger(const s2c::exp_bead_trigger&) {}  // the player sees the gained experience anyway
  double beadHiddenUntil = 0;                             // server time until which the bead's icon stays hidden
};
