#pragma once
#include "platform/widget/brush.h"

/// Skills by the moving pictures of user/art. Nothing is drawn, and the answer is false, while there are none.
bool drawFlight(Brush& brush, i64 skill, double age, Brush::Place towards, Brush::Place foot);
/// Where it strikes, or around who casts it; done goes from 0 to 1.
bool drawBurst(Brush& brush, i64 skill, double done, Brush::Place towards, Brush::Place foot, float scale);
Colour lightOf(i64 skill);      // of its burst
i64 skillOfEffect(i64 effect);  // the first that plays it on whom it strikes
