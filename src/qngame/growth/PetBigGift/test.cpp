#include "core/ui/tabs.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "playing.h"
#include "qngame/growth/Pet/PetController.h"
#include "qngame/growth/PetBigGift/PetBigGiftController.h"
#include "qngame/shared/character/Attributes.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
struct PetGifts : Playing {
  PetGifts() { login(Warrior, 300); }
  void setBought(const List& bought) {
    i64 bits = 0;  // bit n: gift n
    for (i64 gift : bought) bits |= i64(1) << gift;
    setModule(session(), MODULE_TYPE_LEGEND_ITEM, PET_GIFTS_BOUGHT, bits);
    step(0.2);
  }
  i64 page() { return static_cast<TabView*>(the<ViewManager>().getOpenedUI("PetBigGiftBaseView"))->getPageIndex(); }
  PetBigGiftController& gifts = the<PetBigGiftController>();
  static constexpr i64 eggForSale = 60061107;
};
}  // namespace

TEST_F(PetGifts, nextGiftSkipsBoughtOnes) {
  struct Case {
    List bought;
    i64 nextPage;  // the pages show the gifts 1, 3, 2 and 4
  };
  // no gift has number 0, so the first bit means nothing
  for (auto& [bought, nextPage] : {Case{{0}, 1}, {{1}, 2}, {{3}, 1}, {{1, 3}, 3}, {{1, 2, 3, 4}, 5}}) {
    setBought(bought);
    EXPECT_EQ(gifts.getNextCanBuy(), nextPage) << bought.size();
  }
  EXPECT_TRUE(gifts.isSellOut());
}
TEST_F(PetGifts, onlyMembersCanBuyGifts) {
  setAttributes(session(), OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {0});
  Belongings(session()).give(Diamond, 100000);
  the<ViewManager>().open("PetBigGiftBaseView");
  step(0.3);
  click("PetBigGiftChildView", "btnBuy");
  EXPECT_TRUE(sent<c2s::buy_pet_gift>().empty());
}
TEST_F(PetGifts, purchaseLeadsToTheNextGiftAndBringsABook) {
  constexpr i64 sword = 1011110;
  setAttributes(session(), OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {10});
  Belongings(session()).give(Diamond, 100000);
  while (Belongings(session()).freeCell()) Belongings(session()).give(sword);  // fills the bag, as hunting does within minutes
  the<ViewManager>().open("PetBigGiftBaseView");
  step(0.3);
  click("PetBigGiftChildView", "btnBuy");
  step(0.5);
  EXPECT_EQ(page(), 2);

  gifts.learn(PetConst::PET_GOD_SKILL_INDEX[0].skill);  // from the book that the purchase has brought
  step(0.5);
  EXPECT_TRUE(the<PetController>().isPassivesActive(1));
  gifts.learn(PetConst::PET_GOD_SKILL_INDEX[1].skill);  // the player has no book for it, so this shows the gift that sells one
  EXPECT_EQ(page(), 3);
}
TEST_F(PetGifts, anotherFeaturesNumberDoesNotTurnThePage) {
  constexpr i64 keyOfAnotherFeature = 7;
  gifts.openPetBigGiftView(4);
  step(0.3);
  setModule(session(), MODULE_TYPE_LEGEND_ITEM, keyOfAnotherFeature, 1);
  step(0.3);
  EXPECT_EQ(page(), 4);  // a purchase would lead to the first gift that isn't bought yet
}
TEST_F(PetGifts, beastForSaleIsNotLeftByBosses) {
  // Each boss drops one kind of egg. By its number, the first of these would drop the egg that is for sale, so it must drop none.
  for (const i64 boss : {7210220, 7210200, 7530200, 7530201, 7530202, 7530203})
    for (auto* kill : OnKill::inOrder()) kill->tell(session(), boss);
  EXPECT_EQ(Belongings(session()).count(eggForSale), 0);
}
TEST_F(PetGifts, ownedBeastIsNotSoldAgain) {
  constexpr i64 beast = 106, giftWithBeast = 4, pageOfBeast = 4;
  setAttributes(session(), OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {10});
  Belongings(session()).give(Diamond, 100000);
  setBought({1, 2, 3});  // all gifts but the beast
  const auto canBuy = [&] {
    the<ViewManager>().closeAllTopUI();
    gifts.openPetBigGiftView(pageOfBeast);
    step(0.3);
    return widget("PetBigGiftChildView", "btnBuy").enabled;
  };
  EXPECT_TRUE(canBuy());
  Belongings(session()).give(eggForSale);
  send<c2s::up_pet_skin_level>(beast);
  step(0.3);
  EXPECT_FALSE(canBuy());
  EXPECT_TRUE(gifts.isSellOut());
  const i64 before = Belongings(session()).money(Diamond);
  send<c2s::buy_pet_gift>(giftWithBeast);
  step(0.3);
  EXPECT_EQ(Belongings(session()).money(Diamond), before);
}
TEST_F(PetGifts, soldBeastIsBetterThanThoseFromBosses) {
  constexpr i64 found = 101, sold = 106;
  server(s2c::user_pet_data{.level = 1, .pet_skin_types = {found, sold}, .pet_skin_lvs = {10, 1}});
  const auto beasts = HolyBeasts({myself()}).steps;
  const auto worthOf = [&](i64 type) { return fightCapacity(std::ranges::find(beasts, type, &PetSkin::type)->attrId); };
  EXPECT_GT(worthOf(sold), 3 * worthOf(found));
  EXPECT_GT(getPetType(sold)->palsy_rate, getPetType(found)->palsy_rate);
}
TEST_F(PetGifts, missingItemLeadsToItsGift) {
  for (i64 expected = 1; expected <= 4; ++expected) {
    const i64 lacking = PetBigGiftController::giftOfPage(expected).itemtype;
    ASSERT_TRUE(TransportUtil::jump(TransportUtil::openLinks(getItemData(lacking)->bottom_id).at(0)));
    step(0.3);
    EXPECT_EQ(page(), expected) << getItemName(lacking);
    the<ViewManager>().closeAllTopUI();
  }
}
