#include "heldline.h"
#include "qngame/events/ActManager/pages/Jigsaw/Jigsaw.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, completePicturesNeedNoMoreParts) {
  beDay(9);
  const auto acts = getActs(myself());
  const auto act = std::ranges::find(acts, "ActSubType_95", &Act::view);
  ASSERT_NE(act, acts.end());
  setModule(session(), act->module, act->keys[Jigsaw::Current], std::ssize(*Jigsaw(*act).puzzles) + 1);
  step(0.1);
  the<ViewManager>().open("ActSubType_95");
  dropTips(*this);  // drops earlier messages
  click("ActSubType_95", "btnDo");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"您已完成所有拼图"});
}

/// Owners cut their pictures into parts that are numbered around the picture, as the frame runs.
TEST_F(Hall, partsOfAPictureAreNumberedAroundIt) {
  beDay(9);
  the<ViewManager>().open("ActSubType_95");
  const auto part = [this](i64 n) -> Widget& { return widget("ActSubType_95", ::text("part%s", n)); };
  for (i64 n = 1; n <= Jigsaw::parts; ++n) {
    const Widget& here = part(n);
    const Widget& next = part(n % Jigsaw::parts + 1);
    const bool isBeside = here.y == next.y && std::abs(here.x - next.x) < here.width + 10;
    const bool isBelow = here.x == next.x && std::abs(here.y - next.y) < here.height + 10;
    EXPECT_TRUE(isBeside || isBelow) << n;
  }
}
/// The frame runs around quickly, and then once more slowly, also if the lit part is the one where the frame rested. Slow devices, which
/// draw as seldom as this test, leave out some of the quick steps, but must show all slow ones.
TEST_F(Hall, frameOfAJigsawGoesSlowlyAroundAllParts) {
  constexpr i64 page = 98, restsAt = 1;
  beDay(3, oneMerge);
  Belongings(session()).give(Jigsaw(*hall.findAct(badgeOf(page))).conf().cost().itemtype, 10);
  step(0.1);
  go(page);
  const HeldLine line;  // the test answers in place of the server, which would light any part
  click("ActSubType_95", "btnDo");
  server(s2c::fest_pt_result{.index = restsAt});
  step(0.8);  // until the frame goes slowly
  std::set<i64> passed;
  for (int frame = 0; frame < 24; ++frame) {
    step(0.05);
    for (i64 part = 1; part <= Jigsaw::parts; ++part)
      if (widget("ActSubType_95", ::text("part%s", part)).findMark("select")) passed.insert(part);
  }
  EXPECT_EQ(std::ssize(passed), Jigsaw::parts);
}
