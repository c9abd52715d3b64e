#include "closeall.h"
#include "core/ui/sample.h"
#include "localserver/belongings.h"
#include "noerrors.h"
#include "playing.h"
#include "qngame/growth/ForgingSystem/Enhancement.h"
#include "seen.h"
#include "veteran.h"

struct LostLine : Playing {};

/// Without a line there is no fight to watch, and before it there is none to lose.
static bool isOver(std::string_view view) { return view == "SuperKingRaceScene" || view == "LoginView"; }

/// The server tells all anew: whoever reads meanwhile notices nothing.
TEST_F(LostLine, leavesWindowsAsTheyWere) {
  loginVeteran(*this);
  goToTown();
  constexpr double reconnecting = 6;
  int read = 0;
  for (auto& [name, row] : the<ViewManager>().all()) {
    sitBeforeTheScreen();
    closeAllBut();
    if (!row->isWindow() || row->isModal() || isOver(name) || !openSample(name)) continue;
    step(reconnecting);
    const auto before = linesOf(name);
    step(reconnecting);
    if (!isOpen(name) || linesOf(name) != before) continue;  // it changes by itself
    line().cut();
    step(reconnecting);
    EXPECT_TRUE(isOpen(name)) << name;
    const auto after = linesOf(name);
    EXPECT_EQ(onlyIn(before, after) + onlyIn(after, before), "") << name;
    ++read;
  }
  EXPECT_GT(read, 300);
  expectNoErrors(*this);
}
/// Who goes on with the next press forges that piece, enters that dungeon and pays for that gift.
TEST_F(LostLine, leavesChosenWhatThePlayerHasChosen) {
  loginVeteran(*this);
  goToTown();
  Belongings(session()).give(enhancementStone, 1000);
  constexpr double reconnecting = 6;
  for (auto [name, choice] :
       {std::pair("EnhancedView", "partList.4"), {"MaterialFuben", "mapList.2"}, {"PetBigGiftBaseView", "fengye.2"}}) {
    the<ViewManager>().open(name);
    step(0.5);
    const auto usual = linesOf(name);
    click(name, choice);
    step(1);
    const auto before = linesOf(name);
    EXPECT_NE(before, usual) << name;
    line().cut();
    step(reconnecting);
    const auto after = linesOf(name);
    EXPECT_EQ(onlyIn(before, after) + onlyIn(after, before), "") << name;
    closeAllBut();
  }
}
