#include "core/ui/reddot.h"
#include "later.h"
#include "localserver/recharge.h"
#include "platform/draw/canvas.h"
#include "platform/os/files.h"
#include "playing.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/DailyCharge/DailyCharge.h"

namespace {
struct DailyPayments : Playing {
  /// How many the player has of a thing that each of these prizes contains.
  static i64 scraps() { return myself().owned(60032001); }
  bool isLit() {
    step(0.6);
    return the<RedDotManager>().isRedById(101124000);
  }
};
}  // namespace

TEST_F(DailyPayments, bringEachPrizeOncePerDay) {
  constexpr i64 thirtyYuan = 102;
  login(Warrior, 300);
  TransportUtil::go(SYS_VIP, 4);
  constexpr auto glow = "loop79319";  // the effect for icon_effect 4 in the table
  EXPECT_TRUE(widget("DailyChargeView", "prizes.0.awards.0.gloabItem.icon").findMark(glow));
  const i64 before = scraps();
  EXPECT_TRUE(isLit());
  click("DailyChargeView", "prizes.0.btnGet");
  for (i64 id : {1, 2, 99}) send<c2s::take_daily_charge>(id);  // taken, not paid for, unknown
  step(0.3);
  EXPECT_EQ(scraps(), before + 3);
  EXPECT_FALSE(isLit());

  for (int payment = 0; payment < 2; ++payment) recharge(session(), thirtyYuan);
  EXPECT_TRUE(isLit());
  EXPECT_EQ(getTargetTaskPro(myself(), TARGET_PAYMENT_DAYS), 1);
  playOn(*this, 20261229'120000);  // the prizes for 10 and 50 yuan were forgotten
  EXPECT_EQ(scraps(), before + 3 + 15 + 30);
  send<c2s::take_daily_charge>(2);  // yesterday's payment doesn't count today
  send<c2s::take_daily_charge>(1);
  step(0.3);
  EXPECT_EQ(scraps(), before + 51);

  ++getServer().calendar.openDay;  // another day of the server, but the same date
  getServer().sendCalendar();
  send<c2s::take_daily_charge>(1);
  step(0.3);
  EXPECT_EQ(scraps(), before + 51);
}

TEST_F(DailyPayments, theirFirstPrizeIsLitOnAllSides) {
  login(Warrior, 300);
  TransportUtil::go(SYS_VIP, 4);
  Widget& prize = widget("DailyChargeView", "prizes.0.awards.0.gloabItem.icon");
  const auto pixelsBeside = [&prize] {
    const std::string file = the<Files>().getWritablePath() / "beside.png";
    the<Screen>().savePicture(file);
    const Rect at = prize.getWorldRect();
    the<Screen>().getCanvas().save(file, {at.x - 4, at.y + at.height / 2, 3, 3});
    return *Files::readAt(file);
  };
  const std::string lit = pixelsBeside();
  prize.loop(0);
  EXPECT_NE(pixelsBeside(), lit);
}
