/*
 * Gives a weapon while ChangeTipView is open, then expects SourceTipView to have lines one step
 * after that view closes and none three steps later.
 */
#include "localserver/belongings.h"
#include "playing.h"
#include "seen.h"

namespace {
struct GodCostumes : Playing {};
}  // namespace

TEST_F(GodCostumes, areShownOnceAnOfferHasLeftTheirPlace) {
  constexpr i64 godWeapon = 11012010;
  login(Warrior, 300);
  ASSERT_TRUE(comes("ChangeTipView"));
  Belongings(session()).give(godWeapon);
  step(4);
  ASSERT_TRUE(isOpen("ChangeTipView"));
  the<ViewManager>().close("ChangeTipView");
  step(1);
  EXPECT_FALSE(linesOf("SourceTipView").empty());
  step(3);
  EXPECT_TRUE(linesOf("SourceTipView").empty());
}
