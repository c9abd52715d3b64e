#pragma once
#include "base/base.h"

constexpr i64 mainTown = 103;  // the map of the dragon city: where the fallen rise, and most events of all players are held
