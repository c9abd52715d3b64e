#include "core/ui/format.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "playing.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/GiftPacks/GiftPacks.h"
#include "qngame/trade/Privileges/FreeVip.h"
#include "seen.h"

namespace {
struct Offers : Playing {
  Offers() { login(Warrior, 300); }
  i64 diamonds() { return the<MainPlayData>().getPlayerMoneyByType(Diamond); }
};
/// A player without a level of the free membership, and enough yuanbao for one.
struct FreeMembership : Offers {
  FreeMembership() {
    setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, 0);
    Belongings(session()).give(YuanBao, 5000000);
    step(0.1);
    the<ViewManager>().open("freeVIPView");
  }
  i64 yuanbao() { return the<MainPlayData>().getPlayerMoneyByType(YuanBao); }
  void buyLevel() {
    click("freeVIPView", "btnUp");
    click("QuestionView", "btnFirst");
    step(0.5);
  }
};
}  // namespace

TEST_F(Offers, aPackSellsOutAtItsLimit) {
  constexpr i64 pack = 11, limit = 3, price = 100, stone = 60020001, stonesInPack = 200;
  const i64 before = diamonds();
  const i64 stones = the<BagController>().getItemCount(stone);
  EXPECT_EQ(ask(Ask::getBflbCount{pack}), limit);
  for (int n = 0; n < limit + 1; ++n) {
    send<c2s::buy_gift_pack>(pack);
    step(0.2);
  }
  EXPECT_EQ(ask(Ask::getBflbCount{pack}), 0);
  EXPECT_EQ(diamonds(), before - limit * price);
  EXPECT_EQ(the<BagController>().getItemCount(stone), stones + limit * stonesInPack);
}
/// The page has room for four packs, and the scroll is in the fifth.
TEST_F(Offers, aLinkToAThingShowsThePackThatHasIt) {
  constexpr i64 scrollOfArts = 60274001;
  the<TipController>().showSources(scrollOfArts);
  click("GetWayView", "ways.0");
  EXPECT_TRUE(std::ranges::any_of(linesOf("GiftPackView"), [](auto& line) { return line.find("绝技礼包") != line.npos; }));
}
TEST_F(Offers, thePacksForTheMartialSoulAreOnSale) {
  constexpr i64 forMartialSoul = 2;  // a kind of packs
  EXPECT_EQ(ask(Ask::getBflbData{forMartialSoul}), (List{51, 52, 53, 54}));
  const bool areSoldOut = ask(Ask::isGetAllWHLB{});
  EXPECT_FALSE(areSoldOut);
}

TEST_F(Offers, eachMembershipLevelHasAPack) {
  the<ViewManager>().open("RechargeBaseView");
  for (i64 level = 1; level <= 15; ++level) {
    TransportUtil::go(SYS_VIP, 1, level);  // shows that level
    step(0.1);
    const auto pack = std::ranges::find(table<GiftPackData>().all(), level, &GiftPackData::req_vip);
    EXPECT_EQ(text("VIPView", "price"), ::text("%s 钻石", getFormatNum2(pack->price))) << level;
    i64 apart = 0;  // what its goods cost one by one
    for (size_t i = 0; i < pack->item_types.size(); ++i) apart += pack->item_nums[i] * getItemData(pack->item_types[i])->price_gold;
    EXPECT_LE(pack->price, apart) << level;
  }
}

TEST_F(FreeMembership, eachLevelCostsYuanbaoAndBringsAGift) {
  constexpr i64 priceOfLevel = 888000, giftOfLevel = 60015009;
  const i64 before = yuanbao();
  buyLevel();
  EXPECT_EQ(freeVipLevel(myself()), 1);
  EXPECT_EQ(yuanbao(), before - priceOfLevel);
  EXPECT_EQ(the<BagController>().getItemCount(giftOfLevel), 1);
}
/// Each level sells its pack only until the player reaches the next one.
TEST_F(FreeMembership, aRiseWarnsOfAPackThatWasNotBought) {
  constexpr i64 priceOfPack = 2388888;
  const auto warns = [&] {
    click("freeVIPView", "btnUp");
    const bool mentionsPack = text("QuestionView", "lab").find("等级特惠") != std::string::npos;
    click("QuestionView", "btnSecond");
    return mentionsPack;
  };
  buyLevel();
  Belongings(session()).give(YuanBao, 5000000);
  step(0.5);
  EXPECT_TRUE(warns());

  const i64 before = yuanbao();
  click("freeVIPView", "levels.0");  // only the reached level's own page sells its pack
  click("freeVIPView", "btnPack");
  step(0.5);
  EXPECT_EQ(yuanbao(), before) << "nothing is paid before the player has agreed";
  click("QuestionView", "btnFirst");
  send<c2s::free_vip_pack>();  // a second purchase, which the server refuses
  step(0.5);
  EXPECT_EQ(yuanbao(), before - priceOfPack);

  click("freeVIPView", "levels.1");  // back to the page of the next level, which has btnUp
  EXPECT_FALSE(warns());
}
TEST_F(Offers, gainsDoNotChangeTheShownLevel) {
  the<ViewManager>().open("freeVIPView");
  click("freeVIPView", "levels.8");
  Belongings(session()).give(Diamond, 1000);
  step(0.5);
  EXPECT_EQ(text("freeVIPView", "title"), "福利VIP9特权");
}
