/*
 * Plays inscriptions against the local server, from setting them into holes to merging them and
 * opening gifts. Some tests press widgets, others send the messages themselves.
 * Belongings(session()) changes the goods on the server's side, while now() reads what the
 * player's side knows. So a step() has to come between a change and the check of its effect.
 */
#include "core/ui/tabs.h"
#include "localserver/belongings.h"
#include "playing.h"
#include "qngame/growth/MingWen/Inscriptions.h"
#include "qngame/growth/MingWen/messages.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/StandIn.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "seen.h"

namespace {
struct Inscribing : Playing {
  Inscribing() { login(Warrior, 300); }
  static i64 ordinary() {  // an inscription of the lowest quality
    // Takes the first suit of quality 1 and its first member. The result of the search is used
    // unchecked, so the table must have such a suit.
    return std::ranges::find(getMWSuitData(), 1, [](auto& suit) { return suit.second.quality; })->second.members.begin()->second;
  }
  // The step lets the gift reach the player's side, where now() and the views look for it.
  void giveOrdinary(i64 num) {
    Belongings(session()).give(ordinary(), num);
    step(0.5);
  }
  static Inscriptions now(bool hero = false) { return {{myself(), hero}, hero ? ofHero : ofRole}; }
  void press(std::string_view view, std::string_view button) {
    click(view, button);
    step(0.5);
  }
  void pressAndWait(std::string_view view, std::string_view button) {  // presses a button that must make the player wait for the answer
    click(view, button);
    // This has to be asked before the step, during which the answer arrives and ends the waiting.
    EXPECT_TRUE(isAnswerAwaited()) << button;
    step(0.5);
  }
};
constexpr i64 sword = 1011110;  // common equipment, with which tests fill the bag
}  // namespace

TEST_F(Inscribing, holeTakesAnInscriptionAndReturnsIt) {
  for (const bool hero : {false, true}) {
    const auto* page = hero ? "HeroMingWenView" : "MingWenView";
    giveOrdinary(1);
    const i64 type = ordinary();
    // Read anew in each pass, because the inscription of the first pass is back in the bag when
    // the hero's turn comes.
    const i64 owned = myself().owned(type);
    the<ViewManager>().open(page);
    press(page, "holes.0");
    press("SmallBagView", "items.0");
    pressAndWait("SmallBagView", "btnOk");
    ASSERT_EQ(now(hero).inlaid.size(), 1u) << page;
    EXPECT_EQ(myself().owned(type), owned - 1);
    EXPECT_FALSE(widget(page, "btnPutoff").grey);
    pressAndWait(page, "btnPutoff");
    EXPECT_TRUE(now(hero).inlaid.empty());
    EXPECT_TRUE(widget(page, "btnPutoff").grey);
    EXPECT_EQ(myself().owned(type), owned);
    the<ViewManager>().close(page);
  }
}

/// A piece that is taken off for a moment doesn't undo a goal such as 镶嵌1个铭文. But its inscription gives nothing meanwhile.
TEST_F(Inscribing, inscriptionOfARemovedPieceStillCountsForGoals) {
  goToTown();
  giveOrdinary(1);
  send<c2s::inlaid_mwzb>(i64(POSITION_WEAPON), i64(1), now().bag.front().item_id);
  step(0.5);
  ASSERT_EQ(now().inlaid.size(), 1u);
  Belongings own(session());
  // Takes away only the weapon. The inscription stays in its own package, so it vanishes from
  // `inlaid`, yet getMinWenEquipNum() still finds it.
  own.remove(own.packages().at(PACKAGE_TYPE_EQUIP_NORMAL).at(POSITION_WEAPON), 1);
  step(0.5);
  EXPECT_TRUE(now().inlaid.empty());
  EXPECT_EQ(now().getMinWenEquipNum(1), 1);
}

TEST_F(Inscribing, giftMakesRoomForItsContentsInAFullBag) {
  constexpr i64 gift = 60039101, firstChoice = 1;  // firstChoice: of the things from which the player may choose one
  goToTown();
  Belongings own(session());
  // The gift goes in first, as the swords then take up the cells that are left. The server lets a
  // single gift pass in spite of the full bag, since it removes the gift before it gives the
  // contents.
  own.give(gift);
  while (own.freeCell()) own.give(sword);
  step(0.5);
  // Entry 0 here is choice 1 in the message, which counts from 1. The type goes through
  // getMainPlayerEquip() as it does on the server, or the wrong item might be counted.
  const i64 type = getMainPlayerEquip(MingWenConst::x_gift_cfg(gift)[0].itemtype);
  const i64 owned = own.count(type);
  send<c2s::use_optional_gift>(the<BagController>().getItemsById(gift).front(), firstChoice);
  step(0.5);
  EXPECT_EQ(own.count(gift), 0);
  EXPECT_GT(own.count(type), owned);
}
/// Two are to be removed, but the bag has room for only one. The power must fall even so.
TEST_F(Inscribing, removedInscriptionGivesNoPower) {
  goToTown();
  giveOrdinary(2);
  // A copy from before the first message, so both ids stay at hand while the bag empties.
  const auto bag = now().bag;
  for (i64 hole : {1, 2}) send<c2s::inlaid_mwzb>(i64(1), hole, bag.at(size_t(hole - 1)).item_id);
  step(0.5);
  ASSERT_EQ(now().inlaid.size(), 2u);
  // Has to be read while both inscriptions are in their holes, to compare with the power after one
  // has left.
  const i64 power = the<MainPlayData>().fight;
  Belongings own(session());
  while (own.freeCell()) own.give(sword);
  own.remove(*own.find(the<BagController>().getItemDatasByPackageType().begin()->second.item_id), 1'000'000);  // frees a single cell
  // Hole 1 is emptied into the free cell. Hole 2 then finds no room and ends the loop, but the
  // suits and attributes are still worked out again after it.
  send<c2s::one_key_dismount_mwzb>(i64(1));
  step(0.5);
  EXPECT_EQ(now().inlaid.size(), 1u);
  EXPECT_LT(the<MainPlayData>().fight, power);
}

TEST_F(Inscribing, threeInscriptionsBecomeOne) {
  giveOrdinary(3);
  const auto bag = now().bag;
  ASSERT_EQ(bag.size(), 3u);
  const List ids{bag[0].item_id, bag[1].item_id, bag[2].item_id};
  // The list has four entries but only three different ids. Counting different ids alone would let
  // it through, so the server also demands exactly three entries.
  send<c2s::mwzb_formula>(i64(1), List{ids[0], ids[1], ids[2], ids[0]});  // refused, as one of them is listed twice
  step(0.5);
  EXPECT_EQ(now().bag.size(), 3u);
  the<ViewManager>().open("MingWenHeChengView");
  // Ticks two of three, so compose() finds a free place and shows its tip without sending
  // anything.
  for (auto slot : {"selectlist.0", "selectlist.1"}) click("MingWenHeChengView", slot);
  dropTips(*this);
  press("MingWenHeChengView", "btn_hc");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"请选择足够的材料"});
  // The refused press has left the first two ticks alone, so one more click completes the three.
  click("MingWenHeChengView", "selectlist.2");
  press("MingWenHeChengView", "btn_hc");
  EXPECT_EQ(now().bag.size(), 1u);
}

/// The server counts merges without a better quality. After enough of them, the next merge is sure to bring one.
TEST_F(Inscribing, failedMergesAreCounted) {
  constexpr i64 quality = 1;
  const auto failures = [] { return myself().numbers(MODULE_TYPE_MINGWEN_DATA)[quality]; };
  const auto mergeThree = [&] {
    giveOrdinary(3);
    List ids;
    // Earlier merges leave their results in the bag, and these can be of another type or quality.
    // Only the ordinary type is taken, and no more than three of it, or the server would refuse
    // the merge.
    for (auto& item : now().bag)
      if (item.item_type == ordinary() && ids.size() < 3) ids.push_back(item.item_id);
    send<c2s::mwzb_formula>(quality, ids);
    step(0.3);
  };
  bool hasCounted = false;
  // An unlucky merge raises the count by one, a lucky one sets it to 0. Before luck is certain it
  // comes one time in eight, so five lucky merges in a row, which would fail this test, have a
  // chance of 1 in 32768.
  for (int merges = 0; merges < 5; ++merges) {  // most merges fail
    const i64 before = failures();
    mergeThree();
    if (failures() == before + 1) hasCounted = true;
  }
  EXPECT_TRUE(hasCounted);
}
TEST_F(Inscribing, ticksVanishWhenTheTabComesBack) {
  goToTown();
  giveOrdinary(3);
  openAt("MingWenMainPage", List{2});
  click("MingWenHeChengView", "selectlist.0");
  ASSERT_TRUE(widget("MingWenHeChengView", "selectlist.0.tick").visible);
  // Goes to another tab and back. The view lives on meanwhile, so the tick goes only because
  // onHide() clears the selection.
  for (auto tab : {"fengye.2", "fengye.1"}) click("MingWenMainPage", tab);
  EXPECT_FALSE(widget("MingWenHeChengView", "selectlist.0.tick").visible);
}

TEST_F(Inscribing, herosPreviewShowsAttributesOfTheirJob) {
  // The fixture's player is a warrior. The test needs a hero of another job, or both previews
  // would rightly show the same kind of attack.
  ASSERT_EQ(the<MainHeroData>().job, Mage);
  const auto first = [&](std::string_view view) {
    the<ViewManager>().open(view);
    return text(view, "MWlist.0.attrDes");
  };
  EXPECT_NE(first("MingWenPreView").find("物理攻击"), std::string::npos);
  EXPECT_NE(first("HeroMingWenPreView").find("魔法攻击"), std::string::npos);
}
TEST_F(Inscribing, suitsMissingInAMessageKeepTheirLevels) {
  // Each message names a single suit, so the second says nothing about suit 1. That suit must
  // survive because keepAll() starts from the list it already has.
  for (i64 suit : {1, 2}) server(s2c::hero_ming_wen_suit_info{.suit_types = {suit}, .suit_level = {1}});
  const auto& types = myself().told<s2c::hero_ming_wen_suit_info>().suit_types;
  EXPECT_TRUE(std::ranges::count(types, 1) && std::ranges::count(types, 2));
}
TEST_F(Inscribing, eachInscriptionShowsItsCharacter) {
  // Walks through the whole table, so a suit that is added later is checked as well.
  for (auto& [type, suit] : getMWSuitData())
    for (auto& [order, member] : suit.members) {
      const auto name = getItemName(member);  // a single Chinese character
      EXPECT_FALSE(standIn("item", name, 0)) << name << " is shown as a thing";
    }
}
