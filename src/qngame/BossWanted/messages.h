/*
 * Names the HUD button that belongs to the wanted bosses.
 */
#pragma once
#include "qngame/Hud/messages.h"

constexpr HudButton MODULE_BOSSWANTED{1};
