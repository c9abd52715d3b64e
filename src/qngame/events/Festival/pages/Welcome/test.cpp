#include "core/data/time.h"
#include "later.h"
#include "localserver/belongings.h"
#include "playing.h"
#include "qngame/events/Festival/FestivalPart.h"

namespace {
constexpr std::string_view page = "FestivalType42";
struct Returning : Playing {
  Returning() { login(Warrior, 300); }
  i64 diamonds() { return Belongings(session()).money(Diamond); }
  static bool isOffered() {
    constexpr i64 welcome = 42;
    return std::ranges::any_of(getFestivalParts(myself()), [](auto& part) { return part.open && part.type == welcome; });
  }
  /// Takes the first gift on the page, and returns what its button says.
  std::string take() {
    the<ViewManager>().open(page);
    step(0.3);
    const std::string state = text(page, "gifts.0.btnGet");
    click(page, "gifts.0.btnGet");
    step(0.6);
    return state;
  }
};
}  // namespace

TEST_F(Returning, playersGetAGiftForEachDayOnWhichTheyPlay) {
  EXPECT_FALSE(isOffered());
  playOn(*this, 20270113'090000);  // after sixteen days; a festival of seven days begins
  ASSERT_TRUE(isOffered());
  EXPECT_EQ(take(), "领  取");
  EXPECT_EQ(take(), "未到时间") << "only one gift a day";
  playOn(*this, 20270117'090000);  // the fifth day, the first with a red packet, which the player forgets
  const i64 onTheFifthDay = diamonds();
  playOn(*this, 20270118'090000);  // a new day has a new packet
  const i64 before = diamonds();
  EXPECT_EQ(before - onTheFifthDay, 100) << "the red packet should have been handed out";
  EXPECT_EQ(take(), "领  取");
  EXPECT_EQ(take(), "领  取");
  EXPECT_EQ(diamonds() - before, 100);
  EXPECT_EQ(take(), "未到时间") << "the gifts of the days between are missed";
  playOn(*this, 20270119'090000);  // the last day; this time, the player takes nothing
  const i64 untilMidnight = diamonds();
  playOn(*this, 20270121'090000);
  EXPECT_EQ(diamonds() - untilMidnight, 100) << "the red packet should have been handed out";
  EXPECT_FALSE(isOffered()) << "the next festival is for those who have stayed";
}
TEST_F(Returning, nobodyIsWelcomedWhoPlaysOnOrWasAwayForAWeek) {
  for (int day = 0; day < 16; ++day) {  // without a new login
    getServer().calendar.ahead += Time::day;
    getServer().sendCalendar();
    step(0.1);
    EXPECT_FALSE(isOffered());
  }
  const i64 now = i64(getServer().calendar.now());
  getServer().calendar.ahead += 8 * Time::day;
  EXPECT_GT(i64(getServer().calendar.now()), now);
  getServer().sendCalendar();
  step(0.1);
  EXPECT_FALSE(isOffered());
}
