#pragma once
#include "core/ui/widget.h"

/// A page with a wheel shows what was won only when the wheel stops, and everything else at once. Add each such page to
/// reopensDifferently in tests/Bargains.cpp.

/// Draws the hand of a prize wheel: at the edge of its holder, in the direction of the holder's rotation.
void drawHand(W holder);
/// How a hand turns: steadily until it stops at once; slower and slower in its last round; or without a motion.
enum class Turn { Steady, Braking, AtOnce };
/// Turns the hand three times round, then on to the prize at that angle. Returns how many seconds that takes; only then the player may see
/// what they have won.
double turnHand(W holder, double angle, Turn how = Turn::Steady);
