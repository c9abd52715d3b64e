#pragma once
#include "platform/widget/brush.h"

/// What is seen of an attempt to raise something: the blow, which tells nothing of how it ends, and its failure.
constexpr i64 hammerBlow = 79498, failedAttempt = 79496;
bool drawAttempt(Brush& brush, const Widget::Playing& effect, float side);  // false: it is another effect
