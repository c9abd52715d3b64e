#pragma once
#include "core/ui/widget.h"

/// What a wheel has brought shows when it ends, the rest of the page at once. tests/Bargains.cpp lists such pages in choosesAnew.

/// The hand of a wheel of prizes: it goes round as far out as its holder reaches, and points to where the holder's rotation says.
void drawHand(W holder);
/// Three whole turns, then on to the prize at that angle. Says how many seconds it takes; what was won is told then.
double turnHand(W holder, double angle, bool atOnce = false);
