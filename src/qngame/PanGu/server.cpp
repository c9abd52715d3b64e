/*
 * Raises god power by one level, provided takeStep accepts the step worked out from the server's
 * own numbers.
 */
#include "localserver/modules.h"
#include "localserver/steps.h"
#include "qngame/PanGu/GodPower.h"

static const Answer<c2s::up_god_power_lv> up{[](Session& s, const c2s::up_god_power_lv&) {
  const ServerPlayer player(s);
  const Step step = GodPower({player}, GodPower::kinds[0]).steps.front();
  if (takeStep(s, step)) setModule(s, MODULE_TYPE_GOD_POWER, GOD_POWER_LEVEL, step.level + 1);
}};
