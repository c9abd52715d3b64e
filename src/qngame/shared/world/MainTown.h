#pragma once
#include "base/base.h"

constexpr i64 mainTown = 103;  // the map of the dragon city, where fallen players rise and most events for everybody are held
