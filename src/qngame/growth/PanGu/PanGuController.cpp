/*
 * Looks up the god power level in the player's module data on each call.
 */
#include "qngame/growth/PanGu/PanGuController.h"

#include "qngame/shared/character/CharacterData.h"

static const Controller<PanGuController> controller{219};

i64 PanGuController::getSlLevel() const { return the<MainPlayData>().getModuleData(MODULE_TYPE_GOD_POWER, GOD_POWER_LEVEL); }
