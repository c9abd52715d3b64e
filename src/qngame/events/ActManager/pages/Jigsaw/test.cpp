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
