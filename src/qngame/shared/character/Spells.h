#pragma once
#include "platform/widget/brush.h"

/// What is seen of skills, by the moving pictures of user/art and SpellLook.tsv; where one strikes, by those of its effect, if it has any.
/// Places are those of feet.
struct Spell {
  i64 skill = 0;
  Brush::Place from{}, to{};
  float size = 1;
  bool helps = false;  // seen on one who goes with the caster
};
/// What lies on the ground or reaches far is drawn below those who fight, all else in front of them.
enum class SpellSide { Below, Before };
void drawSpell(Brush& brush, const Spell& spell, double age, SpellSide side);
double strikesAfter(const Spell& spell);                        // seconds from the cast until it hits
double endsAfter(const Spell& spell);                           // until nothing is seen of it
bool helpsAllies(i64 skill);                                    // it is also seen on those who go with the caster
void drawFlight(Brush& brush, const Spell& spell, double age);  // on and on where it goes, to show what flies
void drawFire(Brush& brush, Brush::Place at, double age);       // a cell of burning ground
i64 skillOfEffect(i64 effect);                                  // the first that plays it on whom it strikes
