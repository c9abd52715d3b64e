#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "give.h"
#include "localserver/belongings.h"
#include "localserver/world.h"
#include "platform/os/clock.h"
#include "playing.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/changeTipController.h"
#include "seen.h"
#include "veteran.h"

struct Heard : Owner {
  Heard() { listen<&Heard::end, &Heard::whole>(); }
  void end(const Event::UpdateItemEnd& e) {
    for (auto& item : e.items) changes.push_back({i64(item.type), item.item_type, item.item_num});
  }
  void whole(const Event::BagMoudel_SynchroEnd& e) { changes.push_back({i64(e.package_type)}); }
  std::vector<List> changes;
};
struct Bag : Playing {
  BagController& bag = the<BagController>();
};

TEST_F(Bag, followsTheServer) {
  Heard heard;
  server(s2c::bag_synchro{
      PACKAGE_TYPE_NORMAL, {1, 2, 3}, {60020001, 60020001, 1011030}, {5, 7, 1}, {1, 2, 3}, {2}, {ITEM_FIELD_DATA_BIND}, {1}});
  EXPECT_EQ(bag.getItemCount(60020001), 12);
  EXPECT_TRUE(bag.isBandItem(*bag.getItemDataByItemId(2)));
  EXPECT_FALSE(bag.isBandItem(*bag.getItemDataByItemId(1)));
  // one stack shrinks, another ends, a new one takes its cell, and an unknown one ends, too
  server(s2c::bag_update{PACKAGE_TYPE_NORMAL, {1, 2, 9, 77}, {60020001, 60020001, 60035001, 5}, {4, 0, 2, 0}, {1, 2, 2, 8}, {}, {}, {}});
  EXPECT_EQ(bag.getItemCount(60020001), 4);
  EXPECT_EQ(bag.getHasWearEquipByPos(2, PACKAGE_TYPE_NORMAL)->item_type, 60035001);
  // a piece is put on: it leaves the bag for the other package
  server(s2c::bag_update{PACKAGE_TYPE_EQUIP_NORMAL, {3}, {1011030}, {1}, {1}, {}, {}, {}});
  EXPECT_EQ(bag.getItemCount(1011030), 0);
  EXPECT_EQ(bag.getHasWearEquipByPos(POSITION_WEAPON)->item_id, 3);
  EXPECT_EQ(heard.changes, (std::vector<List>{{PACKAGE_TYPE_NORMAL},
                                              {ITEM_INFO_UPDATE, 60020001, 4},
                                              {ITEM_INFO_DELETE, 60020001, 0},
                                              {ITEM_INFO_ADD, 60035001, 2},
                                              {ITEM_INFO_UPDATE, 1011030, 1}}));
  server(s2c::bag_synchro{PACKAGE_TYPE_NORMAL, {}, {}, {}, {}, {}, {}, {}});
  EXPECT_EQ(bag.getItemCount(60020001), 0);
  EXPECT_EQ(bag.getFreeCells(), bag.getClientCapacity());
}
TEST_F(Bag, isTheOnlySortedPackage) {
  login(Warrior, 300);
  const auto places = [this] {
    std::map<i64, i64> worn;
    for (auto& [place, item] : Belongings(session()).packages().at(PACKAGE_TYPE_EQUIP_NORMAL)) worn[place] = item.item_type;
    return worn;
  };
  const auto before = places();
  send<c2s::sort_package>(i64(PACKAGE_TYPE_EQUIP_NORMAL));
  step(0.2);
  EXPECT_EQ(places(), before);
}
TEST_F(Bag, paysWithFewStacks) {
  for (i64 cell : {1, 2, 3}) give(*this, {.item_id = cell, .item_type = 60020001, .item_num = 5, .grid = cell});
  give(*this, {.item_id = 9, .item_type = 60035001, .item_num = 1, .grid = 4});
  EXPECT_EQ(bag.getItemsByIdCount({{60020001, 5}}), List{1});
  EXPECT_EQ(bag.getItemsByIdCountReq(List{60035001, 60020001, 60020001}, List{1, 5, 1}), (List{1, 2, 9}));
  EXPECT_EQ(check_req_id(60020001, 16), Can(60020001));
}
TEST_F(Bag, findsThePlaceForAPiece) {
  the<MainHeroData>().look = 21;
  the<MainHeroData>().job = Mage;
  const auto use = [&](i64 type) { return bag.getEquipUsedData({.item_type = type}); };
  EXPECT_EQ(use(1012030).package, PACKAGE_TYPE_HERO_ZSZB);  // the player is a warrior
  EXPECT_EQ(use(1014030).package, std::nullopt);
  EXPECT_TRUE(use(1061060).isBetter);
  give(*this, {.item_type = 1061060, .grid = POSITION_HAND_L, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  EXPECT_EQ(use(1061040).position, POSITION_HAND_R);  // the other hand is free
  give(*this, {.item_type = 1061080, .grid = POSITION_HAND_R, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  EXPECT_FALSE(use(1061040).isBetter);
  EXPECT_EQ(use(1061100).position, POSITION_HAND_L);  // the lesser one makes room
}
TEST_F(Bag, requiredLevelsAreChecked) {
  auto& me = the<MainPlayData>();
  me.level = 80;
  me.metemLevel = 2;
  me.zhuanZhiLevel = 3;
  struct Case {
    i64 code;
    bool met;
    std::string need;
  };
  for (auto& c :
       {Case{0, true, "0级"}, Case{80, true, "80级"}, Case{20080, true, "2转80级"}, Case{20081, false, "2转81级"},
        Case{30000, false, "3转"}, Case{3000000, true, "转职3阶"}, Case{4000000, false, "转职4阶"}, Case{3030000, false, "3转"}}) {
    const auto check = check_level(c.code);
    EXPECT_EQ(check.met, c.met) << c.code;
    EXPECT_EQ(check.need, c.need) << c.code;
  }
  EXPECT_NE(levelCondition(4000000, me).find("转职等级：3级/4级"), std::string::npos);
  EXPECT_NE(levelCondition(20080, me).find("等级需求：2转80级/2转80级"), std::string::npos);
}
TEST_F(Bag, aSuitCountsPiecesOfItsLevelAndAbove) {
  for (i64 p = 1; p <= 12; ++p)
    give(*this, {.item_type = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, p, p == 7 ? 2 : 3), .grid = p, .package_type = PACKAGE_TYPE_SXZB});
  const i64 third = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, 1, 3);
  EXPECT_EQ(getTheSuitShowInfo({.item_type = third}).have, 11);
  EXPECT_TRUE(getTheSuitShowInfo({.item_type = third, .suitlv = 2}).complete());
  EXPECT_EQ(bag.getSuitLvByType(ITEM_SORT_SXZB), 2);
  ASSERT_EQ(getWholeSuits(myself(), OfPlayer).size(), 1u);
  EXPECT_EQ(getWholeSuits(myself(), OfPlayer).front()->id, 80002);
  EXPECT_TRUE(getWholeSuits(myself(), OfHero).empty());
}
TEST_F(Bag, theWeaponsOfAllJobsBelongToASuit) {
  for (i64 sword : {1011090, 1012090, 1014090}) EXPECT_EQ(getItemData(sword)->suit_idx, 10008) << sword;
}
TEST_F(Bag, allPiecesOfSuitsExist) {
  for (auto& suit : table<SuitTypeData>().all())
    if (sortOfSuit(suit.id) != ITEM_SORT_NORMAL_EQUIPMENT)  // pieces of ordinary suits differ by a level from place to place
      for (i64 place : suit.suit_pos) EXPECT_TRUE(getItemData(pieceOfSuit(suit.id, place))) << suit.id << " " << place;
}
TEST_F(Bag, theSkillOfEverySuitDoesSomething) {
  struct Skill {
    std::optional<i64> power;
  };
  for (auto& suit : table<SuitTypeData>().all())
    if (suit.magic_type) EXPECT_GT(table<Skill>("MagicTypeData").group(suit.magic_type).front().power.value_or(0), 0) << suit.name;
}
TEST_F(Bag, clothesForBothSexesHaveALookForEach) {
  constexpr i64 clothes = 102;
  const auto fits = [](i64 item, i64 sex) {
    return std::ranges::any_of(std::array{Warrior, Mage, Taoist}, [&](i64 job) { return getMainPlayerEquip(item, {job, sex}) == item; });
  };
  int seen = 0;
  for (auto& row : table<ItemTypeData>().all())
    if (row.animation / 10000 == clothes && fits(row.id, Male) && fits(row.id, Female)) {
      EXPECT_EQ(row.animation % 10, 0) << row.id << " " << row.name;
      ++seen;
    }
  EXPECT_GT(seen, 0);
}
TEST_F(Bag, anOfferEndsWhenSomethingBetterIsWorn) {
  the<MainPlayData>().level = 100;
  give(*this, {.item_id = 5, .item_type = 1011030, .grid = 1});
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "btnOk");
  EXPECT_EQ(sent<c2s::put_on_equip>().size(), 1u);
  give(*this, {.item_id = 6, .item_type = 1011030, .grid = 2});
  ASSERT_TRUE(comes("ChangeTipView"));
  give(*this, {.item_id = 7, .item_type = 1011070, .grid = POSITION_WEAPON, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  step(0.5);
  EXPECT_FALSE(the<ViewManager>().isOpened("ChangeTipView"));  // something better is worn by now
}
/// Boxes that were left in the bag are offered again together with new ones, but not each time that one comes.
TEST_F(Bag, offersBoxesAgainWhenThereAreTwiceAsMany) {
  constexpr i64 box = 60012004;
  for (auto& [boxes, offered] : {std::pair(1, true), {2, true}, {3, false}, {4, true}}) {
    give(*this, {.item_id = 5, .item_type = box, .item_num = boxes, .grid = 1});
    EXPECT_EQ(comes("ChangeTipView"), offered) << boxes;
    the<ViewManager>().close("ChangeTipView");
  }
  give(*this, {.item_id = 5, .item_type = box, .item_num = 1, .grid = 1});
  EXPECT_FALSE(comes("ChangeTipView"));
}
TEST_F(Bag, aRestartOffersTheStrongestPieceFirst) {
  constexpr i64 bronze = 1011030, iron = 1011050;
  login(Warrior, 45);
  goToTown();
  Belongings own(session());
  for (auto& [cell, item] : std::map(own.packages().at(PACKAGE_TYPE_EQUIP_NORMAL))) own.remove(item, 1);
  for (i64 sword : {bronze, iron}) own.give(sword);
  restart();
  login(Warrior, 45);
  ASSERT_TRUE(comes("ChangeTipView"));
  EXPECT_EQ(plainText(text("ChangeTipView", "name")), getItemData(iron)->name);
  click("ChangeTipView", "btnOk");
  step(1);
  EXPECT_FALSE(isOpen("ChangeTipView"));
}
TEST_F(Bag, onePressPutsOnAllBetterPieces) {
  login(Warrior, 45);
  goToTown();
  Belongings own(session());
  for (auto& [cell, item] : std::map(own.packages().at(PACKAGE_TYPE_EQUIP_NORMAL))) own.remove(item, 1);
  const i64 places[] = {POSITION_WEAPON, 2, 3};
  for (i64 level : {1, 40}) {
    step(8);
    for (i64 place : places) own.give(bestPieceFor(playerOf(session()), place, level));
    ASSERT_TRUE(comes("ChangeTipView"));
  }
  step(0.2);
  EXPECT_EQ(plainText(text("ChangeTipView", "name")), getItemData(bestPieceFor(playerOf(session()), POSITION_WEAPON, 40))->name);
  step(3);
  EXPECT_TRUE(isOpen("ChangeTipView")) << "the offer has ended with its first pieces, though others have joined it";
  step(13);  // without an answer, the pieces are put on all the same
  EXPECT_FALSE(isOpen("ChangeTipView")) << "pieces of the same offer are offered once more";
  for (i64 place : places) EXPECT_EQ(bag.getHasWearEquipByPos(place)->item_type, bestPieceFor(playerOf(session()), place, 40));
  const auto find = [&](i64 place) { own.give(bestPieceFor(playerOf(session()), place, 40)); };
  find(4);
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "closeBtn");
  find(5);
  EXPECT_FALSE(comes("ChangeTipView")) << "a player who has declined is asked again at each find";
}
TEST_F(Bag, puttingOnOnePieceKeepsTheOthersOffered) {
  login(Warrior, 45);
  goToTown();
  Belongings own(session());
  for (auto& [cell, item] : std::map(own.packages().at(PACKAGE_TYPE_EQUIP_NORMAL))) own.remove(item, 1);
  const auto find = [&](i64 place) { own.give(bestPieceFor(playerOf(session()), place, 40)); };
  const auto putOn = [&](i64 place) {
    bag.equipPutOn(bag.getItemDataByTypeId(bestPieceFor(playerOf(session()), place, 40)).at(0));
    step(0.5);
  };
  for (i64 place : std::array<i64, 3>{POSITION_WEAPON, 2, 3}) find(place);
  ASSERT_TRUE(comes("ChangeTipView"));
  putOn(POSITION_WEAPON);
  EXPECT_TRUE(comes("ChangeTipView"));
  for (i64 place : {2, 3}) putOn(place);
  EXPECT_FALSE(comes("ChangeTipView"));
  find(4);
  EXPECT_TRUE(comes("ChangeTipView")) << "a new piece isn't offered, though all of the last offer are worn";
}
TEST_F(Bag, aDefeatBringsBackDeclinedOffers) {
  login(Warrior, 45);
  goToTown();
  Belongings own(session());
  for (auto& [cell, item] : std::map(own.packages().at(PACKAGE_TYPE_EQUIP_NORMAL))) own.remove(item, 1);
  own.give(bestPieceFor(playerOf(session()), POSITION_WEAPON, 40));
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "closeBtn");
  EXPECT_FALSE(comes("ChangeTipView"));
  for (const auto* rises : {"btnTown", "btnHere"}) {
    World(session()).hurtPlayer(i64(1) << 50);
    step(1.5);
    click("DeadView", rises);
    EXPECT_TRUE(comes("ChangeTipView")) << rises;
    the<ViewManager>().close("ChangeTipView");
  }
}
TEST_F(Bag, onePressPutsOnAllSpecialPiecesOfASort) {
  login(Warrior, 300);
  goToTown();
  closePopups();
  Belongings own(session());
  const i64 places[] = {1, 2, 3};
  const auto ring = [](i64 place) { return getTheLegendEquipIdByRules(ITEM_SORT_SPECIAL_RING, place, 9); };
  for (i64 place : places) own.give(ring(place));
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "btnOk");
  EXPECT_FALSE(comes("ChangeTipView")) << "there is a question for each ring";
  for (i64 place : places) EXPECT_EQ(bag.getHasWearEquipByPos(place, PACKAGE_TYPE_RING)->item_type, ring(place));
}
TEST_F(Bag, onePressPutsARingOnEachHand) {
  login(Warrior, 45);
  goToTown();
  constexpr i64 ring = POSITION_RING_L;
  Belongings own(session());
  for (i64 hand : {ring, ring + 1})
    if (const auto worn = bag.getHasWearEquipByPos(hand)) own.remove(*worn, 1);
  const i64 best = bestPieceFor(playerOf(session()), ring, 40);
  own.give(best, 2);
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "btnOk");
  step(1);
  for (i64 hand : {ring, ring + 1}) EXPECT_TRUE(bag.getHasWearEquipByPos(hand)) << hand;
}
TEST_F(Bag, onePressDressesPlayerAndHero) {
  constexpr i64 warrior = 11, ring = 4010020;
  login(Warrior, 300);
  goToTown();
  send<c2s::resel_hero>(warrior);
  closePopups();
  const i64 helmet = bestPieceFor(playerOf(session()), POSITION_HELMET, 300);
  for (const auto [piece, lesser] : {std::pair(helmet, helmet - 20), {ring, ring - 10}}) {
    const i64 place = getEquipPosByItemType(piece);
    const std::array wornBy{*packageFor(piece, OfPlayer), *packageFor(piece, OfHero)};
    emptyBag(session());
    Belongings own(session());
    for (auto package : wornBy) own.put({.item_type = lesser, .grid = place, .package_type = package});
    the<changeTipController>().answered(changeTipController::toWear);
    own.give(piece, 2);
    ASSERT_TRUE(comes("ChangeTipView"));
    click("ChangeTipView", "btnOk");
    step(1);
    for (auto package : wornBy) EXPECT_EQ(bag.getHasWearEquipByPos(place, package)->item_type, piece) << package;
  }
}
TEST_F(Bag, aHiddenOfferComesBackWithNewPieces) {
  constexpr i64 warrior = 11, ring = 4010030;
  login(Warrior, 300);
  goToTown();
  send<c2s::resel_hero>(warrior);
  closePopups();
  const i64 helmet = bestPieceFor(playerOf(session()), POSITION_HELMET, 300);
  for (const auto [piece, tier] : {std::pair(ring, 10), {helmet, 20}}) {
    const i64 place = getEquipPosByItemType(piece);
    const std::array wornBy{*packageFor(piece, OfPlayer), *packageFor(piece, OfHero)};
    emptyBag(session());
    Belongings own(session());
    own.put({.item_type = piece - 2 * tier, .grid = place, .package_type = wornBy[OfPlayer]});
    own.put({.item_type = piece - tier, .grid = place, .package_type = wornBy[OfHero]});  // the hero would gain less than the player
    the<changeTipController>().answered(changeTipController::toWear);
    own.give(piece);
    ASSERT_TRUE(comes("ChangeTipView")) << getItemName(piece);
    open(Open::guide_force_open{.notice = 1});
    step(3);
    ASSERT_FALSE(isOpen("ChangeTipView"));
    own.give(piece);
    step(1);
    the<ViewManager>().close("guide_force_open");
    step(2);
    ASSERT_TRUE(isOpen("ChangeTipView")) << getItemName(piece);
    click("ChangeTipView", "btnOk");
    step(0.5);
    for (auto package : wornBy) EXPECT_EQ(bag.getHasWearEquipByPos(place, package)->item_type, piece) << package;
  }
}
TEST_F(Bag, aDeclinedRingIsNotOfferedAgainAtOnce) {
  login(Taoist, 161);
  goToTown();
  closePopups();
  constexpr i64 ring = 4030010;
  Belongings(session()).give(ring, 3);
  ASSERT_TRUE(comes("ChangeTipView"));
  EXPECT_EQ(plainText(text("ChangeTipView", "name")), getItemData(ring)->name);
  click("ChangeTipView", "closeBtn");
  EXPECT_FALSE(comes("ChangeTipView"));
  the<Clock>().step(11 * Time::minute);
  Belongings(session()).give(ring);
  EXPECT_TRUE(comes("ChangeTipView"));
}
TEST_F(Bag, equalPiecesFromAStorageDoNotStack) {
  login();
  constexpr i64 shield = 11140050;
  Belongings(session()).store(PACKAGE_TYPE_TREASURE, shield, 2);
  send<c2s::treasure_storage_get>(i64(0));
  step(0.3);
  EXPECT_EQ(bag.getItemCount(shield), 2);
  for (auto& [cell, item] : bag.getItemDatasByPackageType(PACKAGE_TYPE_NORMAL))
    if (item.item_type == shield) EXPECT_EQ(item.item_num, 1) << "they lie in one stack: putting one on would take both";
}
TEST_F(Bag, aNewLevelBringsOffersOfWaitingPieces) {
  login(Warrior, 39);
  goToTown();
  Belongings own(session());
  own.remove(*bag.getHasWearEquipByPos(POSITION_WEAPON), 1);
  own.give(bestPieceFor(playerOf(session()), POSITION_WEAPON, 40));
  EXPECT_FALSE(comes("ChangeTipView"));
  server(s2c::role_attrib{false, {ROLEATTRIB_LEVEL}, {40}});
  EXPECT_TRUE(comes("ChangeTipView"));
}
TEST_F(Bag, thePlayersOldPieceIsOfferedToTheHero) {
  login(Warrior, 300);
  goToTown();
  closePopups();
  const auto ring = [](i64 level) { return getTheLegendEquipIdByRules(ITEM_SORT_SPECIAL_RING, 1, level); };
  Belongings own(session());
  own.put({.item_type = ring(2), .grid = 1, .package_type = PACKAGE_TYPE_RING});
  own.put({.item_type = ring(1), .grid = 1, .package_type = PACKAGE_TYPE_HERO_RING});
  own.give(ring(3));
  for (const auto title : {"更好的装备", "英雄的更好装备"}) {
    ASSERT_TRUE(comes("ChangeTipView")) << title;
    EXPECT_EQ(text("ChangeTipView", "title"), title);
    click("ChangeTipView", "btnOk");
    step(0.3);
  }
  const auto worn = bag.getHasWearEquipByPos(1, PACKAGE_TYPE_HERO_RING);
  EXPECT_EQ(worn->item_type, ring(2));
  bag.equipPutOff(Item(*worn));
  EXPECT_FALSE(comes("ChangeTipView")) << "the hero's ring is offered again right after the player has taken it off";
}
TEST_F(Bag, aDeclinedRingIsNotFollowedByALesserOne) {
  login(Warrior, 300);
  goToTown();
  closePopups();
  const auto ring = [](i64 level) { return getTheLegendEquipIdByRules(ITEM_SORT_SPECIAL_RING, 1, level); };
  Belongings own(session());
  own.put({.item_type = ring(1), .grid = 1, .package_type = PACKAGE_TYPE_RING});
  own.put({.item_type = ring(9), .grid = 1, .package_type = PACKAGE_TYPE_HERO_RING});
  for (i64 level : {4, 2, 3}) own.give(ring(level));
  std::set<std::string> offered;
  for (int second = 0; second < 60; ++second, step(1))
    if (the<ViewManager>().isOpened("ChangeTipView")) offered.insert(text("ChangeTipView", "name"));
  EXPECT_EQ(offered, std::set{getItemNameTxt(ring(4))});
}
TEST_F(Bag, anOfferForTheHeroSaysSo) {
  login(Taoist, 161);
  closePopups();
  for (auto& [sword, title] : {std::pair(1014130, "更好的装备"), {1011130, "英雄的更好装备"}}) {
    Belongings(session()).give(sword);
    ASSERT_TRUE(comes("ChangeTipView"));
    EXPECT_EQ(text("ChangeTipView", "title"), title);
    click("ChangeTipView", "btnOk");
    step(0.5);
  }
}
TEST_F(Bag, aRefusalNamesTheHerosLevel) {
  login(Taoist, 161);
  constexpr i64 blade = 1011190;  // a warrior's weapon, for a later turn of reincarnation
  give(*this, {.item_id = 5, .item_type = blade, .grid = 1});
  tipsSeen(*this);
  bag.equipPutOn(*bag.getItemDataByItemId(5));
  step(0.1);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"英雄需要10转"});
}
TEST_F(Bag, asksBeforeReplacingABetterPiece) {
  constexpr i64 blade = 1011190, better = 1011250;
  the<MainHeroData>().look = 21;
  the<MainHeroData>().job = Warrior;
  server(s2c::role_attrib{false, {ROLEATTRIB_METEM_LEVEL}, {99}});
  give(*this, {.item_id = 4, .item_type = better, .grid = POSITION_WEAPON, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  give(*this, {.item_id = 5, .item_type = blade, .grid = 1});
  ASSERT_TRUE(bag.isBetter({.item_type = blade}));  // an arrow marks it as better
  the<TipController>().showItemCommTips(*bag.getItemDataByItemId(5));
  click("ItemTipView", "btnRight");
  EXPECT_TRUE(sent<c2s::put_on_equip>().empty());
  EXPECT_NE(plainText(text("QuestionView", "lab")).find("英雄需要10转"), std::string::npos);
  click("QuestionView", "btnFirst");
  EXPECT_EQ(sent<c2s::put_on_equip>().size(), 1u);
}
TEST_F(Bag, onePressOpensAllBoxesOfAKind) {
  constexpr i64 chest = 60012005;
  const auto have = [this](i64 cell, i64 num) { server(s2c::bag_update{PACKAGE_TYPE_NORMAL, {cell}, {chest}, {num}, {cell}, {}, {}, {}}); };
  have(1, 3);
  have(2, 4);
  ASSERT_TRUE(comes("ChangeTipView"));
  EXPECT_EQ(text("ChangeTipView", "gain"), "×7");
  have(1, 0);
  have(3, 1);
  step(0.1);
  EXPECT_EQ(text("ChangeTipView", "gain"), "×5");
  click("ChangeTipView", "btnOk");
  std::map<i64, i64> used;
  for (auto& m : sent<c2s::use_item>()) used[m.item_id] = m.num;
  EXPECT_EQ(used, (std::map<i64, i64>{{2, 4}, {3, 1}}));
  step(1);
  EXPECT_FALSE(the<ViewManager>().isOpened("ChangeTipView"));
}
TEST_F(Bag, giftsOfANewDayAreOfferedAtTheEntry) {
  constexpr i64 chest = 60012005;
  server(s2c::bag_synchro{PACKAGE_TYPE_NORMAL, {1}, {chest}, {3}, {1}, {}, {}, {}});
  for (const i64 num : {3, 4}) {
    server(s2c::bag_update{PACKAGE_TYPE_NORMAL, {1}, {chest}, {num}, {1}, {}, {}, {}});
    dispatch(Event::FirstEnterGameEnd{});
    ASSERT_EQ(comes("ChangeTipView"), num > 3);
  }
  EXPECT_EQ(text("ChangeTipView", "gain"), "×4");
}
TEST_F(Bag, pillsAreUsedAtOnceAndPotionsOneByOne) {
  constexpr i64 pill = 60014002, potion = 60015201;
  for (auto [type, atOnce] : {std::pair(pill, 9), {potion, 1}}) {
    give(*this, {.item_id = type, .item_type = type, .item_num = 9, .grid = 1});
    the<TipController>().showItemCommTips(*bag.getItemDataByItemId(type));
    click("ItemTipView", "btnRight");
    EXPECT_EQ(sent<c2s::use_item>().back().num, atOnce);
  }
}
TEST_F(Bag, boxesFoundWhileReadingAreOneOffer) {
  constexpr i64 chest = 60012005, box = 60012004, bag = 60012003;
  const auto find = [this](i64 type) { give(*this, {.item_id = type, .item_type = type, .item_num = 2, .grid = type % 10}); };
  the<ViewManager>().open("BagView");
  find(chest);
  find(box);
  step(2);
  the<ViewManager>().close("BagView");
  ASSERT_TRUE(comes("ChangeTipView"));
  EXPECT_EQ(text("ChangeTipView", "gain"), "等2种物品");
  click("ChangeTipView", "btnOk");
  EXPECT_EQ(sent<c2s::use_item>().size(), 2u);
  EXPECT_FALSE(comes("ChangeTipView"));
  the<Clock>().step(11 * Time::minute);
  find(bag);
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "closeBtn");
  give(*this, {.item_id = chest, .item_type = chest, .item_num = 5, .grid = chest % 10});
  ASSERT_TRUE(comes("ChangeTipView"));
  EXPECT_EQ(text("ChangeTipView", "btnOk"), "使  用");  // one item only: what the player has declined isn't offered again
}
TEST_F(Bag, frequentFindsAreOfferedEveryFewMinutes) {
  constexpr i64 essence = 60273001;
  i64 offers = 0, cell = 0;
  for (const double end = gameTime() + 5 * Time::minute; gameTime() < end;) {
    give(*this, {.item_id = ++cell, .item_type = essence, .item_num = 2, .grid = cell});
    the<Clock>().step(9);
    if (!comes("ChangeTipView")) continue;
    ++offers;
    click("ChangeTipView", "btnOk");
    for (i64 used = 1; used <= cell; ++used) server(s2c::bag_update{PACKAGE_TYPE_NORMAL, {used}, {essence}, {0}, {used}, {}, {}, {}});
  }
  EXPECT_EQ(offers, 3);
}
TEST_F(Bag, anOfferDoesNotPassToTheNextPlayer) {
  constexpr i64 chest = 60012005, box = 60012004;
  for (const i64 found : {chest, box}) {  // the next player has such chests in the bag, too
    login(Warrior, 45);
    goToTown();
    Belongings(session()).give(found, 2);
    ASSERT_TRUE(comes("ChangeTipView"));
    EXPECT_EQ(text("ChangeTipView", "gain"), "×2");
    ask(Ask::onBackLogin{});
  }
}
TEST_F(Bag, offersBoxesButKeepsSavings) {
  constexpr i64 chest = 60012005, wayHome = 60021043, potion = 60015201, jadeForBeads = 60018001;
  for (i64 type : {wayHome, potion, jadeForBeads}) give(*this, {.item_id = type, .item_type = type, .item_num = 5, .grid = type % 10});
  step(0.1);
  EXPECT_FALSE(the<ViewManager>().isOpened("ChangeTipView"));
  give(*this, {.item_id = 7, .item_type = chest, .item_num = 5, .grid = 7});
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "closeBtn");
  // How many jades there are: far more than all beads take; what is left of them; a few more; enough again.
  for (i64 num : {500, 119, 130, 240}) {
    give(*this, {.item_id = jadeForBeads, .item_type = jadeForBeads, .item_num = num, .grid = jadeForBeads % 10});
    ASSERT_EQ(comes("ChangeTipView"), num >= 240) << num;
    if (num < 240) continue;
    EXPECT_EQ(text("ChangeTipView", "gain"), ::text("×%s", num - 119));
    sent<c2s::use_item>();
    click("ChangeTipView", "btnOk");
    EXPECT_EQ(sent<c2s::use_item>().at(0).num, num - 119);
    the<Clock>().step(2 * Time::minute);
  }
}
TEST_F(Bag, aPieceForAHigherLevelWaits) {
  constexpr i64 blade = 1011190;
  ASSERT_GT(getItemData(blade)->level_require, 10000);
  give(*this, {.item_id = 5, .item_type = blade, .grid = 1});
  step(0.1);
  EXPECT_FALSE(the<ViewManager>().isOpened("ChangeTipView"));
  bag.equipPutOn(*bag.getItemDataByItemId(5));
  EXPECT_EQ(tipsSeen(*this), std::vector{check_level(getItemData(blade)->level_require).refusal()});
  the<GameData>().isInScene = true;
  server(s2c::role_attrib{false, {ROLEATTRIB_METEM_LEVEL}, {99}});
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "btnOk");
  EXPECT_EQ(sent<c2s::put_on_equip>().size(), 1u);
}
