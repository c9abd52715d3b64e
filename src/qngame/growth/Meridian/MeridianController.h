/*
 * Declares one private handler for each message type, registered by the constructor. The class has
 * no fields of its own, since the handlers keep their data elsewhere.
 */
#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Meridian/messages.h"

/// Receives the server's messages about the hero's meridians.
class MeridianController : public BaseController {
 public:
  MeridianController();

 private:
  void meridians_all_level_info(const s2c::meridians_all_level_info& m);
  void meridians_up_level_info(const s2c::meridians_up_level_info& m);
  void meridians_suit_info(const s2c::meridians_suit_info& m);
  void meridians_up_result(const s2c::meridians_up_result& m);
};
