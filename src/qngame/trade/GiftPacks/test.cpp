#include "core/ui/format.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "playing.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/GiftPacks/GiftPacks.h"
#include "qngame/trade/Privileges/FreeVip.h"

namespace {
struct Offers : Playing {
  Offers() { login(Warrior, 300); }
  i64 diamonds() { return the<MainPlayData>().getPlayerMoneyByType(Diamond); }
};
}  // namespace

TEST_F(Offers, aPackSellsOutAtItsLimit) {
  const i64 before = diamonds(), stones = the<BagController>().getItemCount(60020001);
  EXPECT_EQ(ask(Ask::getBflbCount{11}), 3);
  for (int n = 0; n < 4; ++n) {
    send<c2s::buy_gift_pack>(11);
    step(0.2);
  }
  EXPECT_EQ(ask(Ask::getBflbCount{11}), 0);
  EXPECT_EQ(diamonds(), before - 300);
  EXPECT_EQ(the<BagController>().getItemCount(60020001), stones + 600);
  EXPECT_EQ(ask(Ask::getBflbData{2}), (List{51, 52, 53, 54}));
  EXPECT_FALSE(ask(Ask::isGetAllWHLB{}));
}

TEST_F(Offers, eachMembershipLevelHasAPack) {
  the<ViewManager>().open("RechargeBaseView");
  for (i64 level = 1; level <= 15; ++level) {
    TransportUtil::split_event_by_str(::text("@use,3,12,1,%s", level));
    step(0.1);
    const auto pack = std::ranges::find(table<GiftPackData>().all(), level, &GiftPackData::req_vip);
    EXPECT_EQ(text("VIPView", "price"), ::text("%s 钻石", getFormatNum2(pack->price))) << level;
    i64 apart = 0;  // what its goods cost one by one
    for (size_t i = 0; i < pack->item_types.size(); ++i) apart += pack->item_nums[i] * getItemData(pack->item_types[i])->price_gold;
    EXPECT_LE(pack->price, apart) << level;
  }
}

TEST_F(Offers, theFreeMembershipRisesLevelByLevel) {
  setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, 0);
  Belongings(session()).give(YuanBao, 5000000);
  step(0.1);
  const auto yuanbao = [] { return the<MainPlayData>().getPlayerMoneyByType(YuanBao); };
  const i64 before = yuanbao();
  the<ViewManager>().open("freeVIPView");
  click("freeVIPView", "btnUp");
  click("QuestionView", "btnFirst");
  step(0.5);
  EXPECT_EQ(freeVipLevel(myself()), 1);
  EXPECT_EQ(yuanbao(), before - 888000);
  EXPECT_EQ(the<BagController>().getItemCount(60015009), 1);  // the gift of that level
  const auto warns = [&] {
    click("freeVIPView", "btnUp");
    const bool told = text("QuestionView", "lab").find("等级特惠") != std::string::npos;
    click("QuestionView", "btnSecond");
    return told;
  };
  Belongings(session()).give(YuanBao, 5000000);
  step(0.5);
  EXPECT_TRUE(warns());  // with the next level, the pack of this one is no longer sold
  const i64 then = yuanbao();
  click("freeVIPView", "levels.0");
  click("freeVIPView", "btnPack");
  step(0.5);
  EXPECT_EQ(yuanbao(), then) << "nothing is paid before the player has agreed";
  click("QuestionView", "btnFirst");
  send<c2s::free_vip_pack>();  // each level sells its pack only once
  step(0.5);
  EXPECT_EQ(yuanbao(), then - 2388888);
  click("freeVIPView", "levels.1");
  EXPECT_FALSE(warns());
}
TEST_F(Offers, gainsDoNotChangeTheShownLevel) {
  the<ViewManager>().open("freeVIPView");
  click("freeVIPView", "levels.8");
  Belongings(session()).give(Diamond, 1000);
  step(0.5);
  EXPECT_EQ(text("freeVIPView", "title"), "福利VIP9特权");
}
