#pragma once
#include "platform/widget/brush.h"

/// A skill that has been cast. It is drawn with the moving pictures of user/art that SpellLook.tsv names. Where it strikes, the pictures of
/// its effect take their place, if there are any. `from` and `to` are where the feet of caster and target stand.
struct Spell {
  i64 skill = 0;
  Brush::Place from{}, to{};
  float size = 1;
  bool helps = false;  // the skill helps a companion of the caster, and is drawn on them
};
/// Bursts that spread over the ground are drawn below those who fight, everything else in front of them.
enum class SpellSide { Below, InFront };
void drawSpell(Brush& brush, const Spell& spell, double age, SpellSide side);
double strikesAfter(const Spell& spell);                        // seconds from the cast until it hits
double endsAfter(const Spell& spell);                           // seconds from the cast until nothing of it is seen
bool helpsAllies(i64 skill);                                    // whether it also shows on companions of the caster
void drawFlight(Brush& brush, const Spell& spell, double age);  // draws only what flies, in one place: at the target
void drawFire(Brush& brush, Brush::Place at, double age);       // a cell of burning ground
i64 skillOfEffect(i64 effect);                                  // the first skill with this effect on its target; 0: none
