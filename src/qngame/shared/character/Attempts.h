#pragma once
#include "platform/widget/brush.h"

/// Effects of an attempt to raise something: the blow, which doesn't tell yet how it ends, and the failure.
constexpr i64 hammerBlow = 79498, failedAttempt = 79496;
bool drawAttempt(Brush& brush, const Widget::Playing& effect, float side);  // draws one of these effects; false: it is another one
