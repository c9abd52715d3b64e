#pragma once
#include "platform/widget/brush.h"

/// Effects of an attempt to raise something. hammerBlow: the blow with which each attempt begins; failedAttempt: shown if it fails.
constexpr i64 hammerBlow = 79498, failedAttempt = 79496;
bool drawAttempt(Brush& brush, const Widget::Playing& effect, float side);  // draws one of these effects; false if it is another one
