#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "give.h"
#include "localserver/belongings.h"
#include "localserver/dungeon.h"
#include "localserver/world.h"
#include "platform/os/clock.h"
#include "playing.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/CalSuit.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/changeTipController.h"
#include "seen.h"
#include "veteran.h"

constexpr i64 stone = 60020001, realmPill = 60035001, bronzeSword = 1011030, betterSword = 1011070;
struct Heard : Owner {
  Heard() { listen<&Heard::onChanges, &Heard::onPackage>(); }
  void onChanges(const Event::UpdateItemEnd& e) {
    for (auto& item : e.items) changes.push_back({i64(item.type), item.item_type, item.item_num});
  }
  void onPackage(const Event::BagMoudel_SynchroEnd& e) { changes.push_back({i64(e.package_type)}); }
  std::vector<List> changes;  // {ITEM_INFO_..., item type, number}, or {package} when all of a package has come
};
struct Bag : Playing {
  static void giveHero(Job job) {
    the<MainHeroData>().look = job * 10 + Male;
    the<MainHeroData>().job = job;
  }
  static i64 cellOf(i64 item_type) { return item_type % 10; }  // differs for the items that a test puts into the bag together
  /// Enters the game as a player who wears nothing, so that each piece is better.
  void loginUndressed() {
    login(Warrior, 45);
    goToTown();
    Belongings own(session());
    for (auto& [cell, item] : std::map(own.packages().at(PACKAGE_TYPE_EQUIP_NORMAL))) own.remove(item, 1);
  }
  BagController& bag = the<BagController>();
};

TEST_F(Bag, followsTheServer) {
  Heard heard;
  server(s2c::bag_synchro{.package_type = PACKAGE_TYPE_NORMAL,
                          .item_ids = {1, 2, 3},
                          .item_types = {stone, stone, bronzeSword},
                          .nums = {5, 7, 1},
                          .grids = {1, 2, 3},
                          .field_items = {2},
                          .field_keys = {ITEM_FIELD_DATA_BIND},
                          .field_values = {1}});
  EXPECT_EQ(bag.getItemCount(stone), 12);
  EXPECT_TRUE(bag.isBandItem(*bag.getItemDataByItemId(2)));
  EXPECT_FALSE(bag.isBandItem(*bag.getItemDataByItemId(1)));
  // one stack shrinks, another ends, a new one takes its cell, and an unknown one ends, too
  constexpr i64 unknown = 5;
  server(s2c::bag_update{.package_type = PACKAGE_TYPE_NORMAL,
                         .item_ids = {1, 2, 9, 77},
                         .item_types = {stone, stone, realmPill, unknown},
                         .nums = {4, 0, 2, 0},
                         .grids = {1, 2, 2, 8}});
  EXPECT_EQ(bag.getItemCount(stone), 4);
  EXPECT_EQ(bag.getHasWearEquipByPos(2, PACKAGE_TYPE_NORMAL)->item_type, realmPill);
  // a piece is put on: it leaves the bag for the other package
  give(*this, {.item_id = 3, .item_type = bronzeSword, .grid = POSITION_WEAPON, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  EXPECT_EQ(bag.getItemCount(bronzeSword), 0);
  EXPECT_EQ(bag.getHasWearEquipByPos(POSITION_WEAPON)->item_id, 3);
  EXPECT_EQ(heard.changes, (std::vector<List>{{PACKAGE_TYPE_NORMAL},
                                              {ITEM_INFO_UPDATE, stone, 4},
                                              {ITEM_INFO_DELETE, stone, 0},
                                              {ITEM_INFO_ADD, realmPill, 2},
                                              {ITEM_INFO_UPDATE, bronzeSword, 1}}));
  server(s2c::bag_synchro{.package_type = PACKAGE_TYPE_NORMAL});
  EXPECT_EQ(bag.getItemCount(stone), 0);
  EXPECT_EQ(bag.getFreeCells(), bag.getClientCapacity());
}
TEST_F(Bag, aRequestToSortWornPiecesChangesNothing) {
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
  for (i64 cell : {1, 2, 3}) give(*this, {.item_id = cell, .item_type = stone, .item_num = 5, .grid = cell});
  give(*this, {.item_id = 9, .item_type = realmPill, .grid = 4});
  EXPECT_EQ(bag.getItemsByIdCount({{stone, 5}}), List{1});
  EXPECT_EQ(bag.getItemsByIdCountReq(List{realmPill, stone, stone}, List{1, 5, 1}), (List{1, 2, 9}));
  EXPECT_EQ(check_req_id(stone, 16), Can(stone));
}
TEST_F(Bag, findsThePlaceForAPiece) {
  constexpr i64 magesStaff = 1012030, taoistsSword = 1014030;
  constexpr i64 worst = 1061040, worn = 1061060, betterWorn = 1061080, best = 1061100;  // bracelets
  giveHero(Mage);
  const auto use = [&](i64 type) { return bag.getEquipUsedData({.item_type = type}); };
  EXPECT_EQ(use(magesStaff).package, PACKAGE_TYPE_HERO_ZSZB);  // the player is a warrior
  EXPECT_EQ(use(taoistsSword).package, std::nullopt);
  EXPECT_TRUE(use(worn).isBetter);
  give(*this, {.item_type = worn, .grid = POSITION_HAND_L, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  EXPECT_EQ(use(worst).position, POSITION_HAND_R);  // the other hand is free
  give(*this, {.item_type = betterWorn, .grid = POSITION_HAND_R, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  EXPECT_FALSE(use(worst).isBetter);
  EXPECT_EQ(use(best).position, POSITION_HAND_L);  // takes the place of the lesser one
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
  // A code is the stage of class change * 1000000 + turns of reincarnation * 10000 + level. If it asks for a stage and for more, and the
  // stage is reached, `need` names only the rest.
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
  constexpr i64 placeOfLowerPiece = 7, suitOfSecondLevel = 80002;
  for (i64 place = 1; place <= 12; ++place)
    give(*this, {.item_type = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, place, place == placeOfLowerPiece ? 2 : 3),
                 .grid = place,
                 .package_type = PACKAGE_TYPE_SXZB});
  const i64 third = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, 1, 3);
  EXPECT_EQ(getTheSuitShowInfo({.item_type = third}).have, 11);
  EXPECT_TRUE(getTheSuitShowInfo({.item_type = third, .suitlv = 2}).complete());
  EXPECT_EQ(bag.getSuitLvByType(ITEM_SORT_SXZB), 2);
  ASSERT_EQ(getWholeSuits(myself(), OfPlayer).size(), 1u);
  EXPECT_EQ(getWholeSuits(myself(), OfPlayer).front()->id, suitOfSecondLevel);
  EXPECT_TRUE(getWholeSuits(myself(), OfHero).empty());
}
/// A tip lists a suit: in green each worn piece that counts, else the piece that is missing.
TEST_F(Bag, theTipOfASuitCountsPiecesOfTheShownLevel) {
  login(Warrior, 300);
  const auto ring = [](i64 place, i64 level) { return getTheLegendEquipIdByRules(ITEM_SORT_SPECIAL_RING, place, level); };
  const auto line = [](std::string_view colour, i64 item) { return ::text("<font color='%s'>%s</font>", colour, getItemName(item)); };
  constexpr std::string_view green = "#46b038", grey = "#6C6C6C";
  const Package worn{{1, {.item_type = ring(1, 3)}}, {4, {.item_type = ring(4, 1)}}};

  const SuitText second = getTJSuit(ring(4, 2), &worn);
  EXPECT_FALSE(second.isComplete);
  EXPECT_TRUE(second.text.starts_with(line(green, ring(1, 3)) + "<br/>" + line(grey, ring(4, 2)))) << second.text;
  const SuitText first = getTJSuit(ring(4, 1), &worn);
  EXPECT_TRUE(first.isComplete);
  EXPECT_NE(first.text.find("#a78157"), std::string::npos) << first.text;

  const i64 sword = getTheLegendEquipIdByRules(ITEM_SORT_NORMAL_EQUIPMENT, POSITION_WEAPON, 5);
  const Package oneSword{{POSITION_WEAPON, {.item_type = sword}}};
  EXPECT_NE(getBaseSuit(sword, &oneSword).text.find("<font color='#ff0505'>(1/10)</font>"), std::string::npos);
  const auto& own = myself().package(PACKAGE_TYPE_EQUIP_NORMAL);  // a whole suit, whose weapon is a level above the other pieces
  for (const i64 place : {POSITION_WEAPON, POSITION_HELMET}) EXPECT_TRUE(getBaseSuit(own.at(place).item_type).isComplete) << place;
  EXPECT_EQ(getRXSuit(getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, 11, 5)).text, "") << "only god weapon and god armour make this suit";
  EXPECT_EQ(suitTextOf(realmPill).text, "");

  const auto artifact = [](i64 place, i64 level) { return getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, place, level); };
  const Package artifacts{{1, {.item_type = artifact(1, 3)}}, {2, {.item_type = artifact(2, 1)}}};
  const std::string ofArtifacts = suitTextOf(artifact(1, 2), &artifacts).text;
  EXPECT_NE(ofArtifacts.find("(1/5)"), std::string::npos) << ofArtifacts;
  EXPECT_NE(ofArtifacts.find("<font color='#00e15a'>角木蛟</font>  <font color='#6c6363'>亢金龙</font>"), std::string::npos) << ofArtifacts;
}
/// Windows show how much experience an award gives at the player's level, and the server must give just as much.
TEST_F(Bag, experienceAmongAwardsGrowsWithThePlayersLevel) {
  login(Warrior, 80);
  goToTown();  // where no fight brings experience
  const List type{TASK_PRIZE_TYPE_EXP}, one{1};
  const i64 shown = awardsOf(type, one).front().item_num;
  EXPECT_EQ(shown, 8000);
  EXPECT_EQ(itemOf({TASK_PRIZE_TYPE_EXP, 1}).item_num, shown);
  step(1);  // what the login brings has come
  const auto gained = [this](auto give) {
    const i64 before = the<MainPlayData>().exp;
    give();
    step(0.3);
    return the<MainPlayData>().exp - before;
  };
  EXPECT_EQ(gained([&] { giveAwards(session(), type, one); }), shown);
  EXPECT_EQ(gained([&] { givePrizes(session(), asListed(type, one)); }), 1);
}
/// The server notes only afterwards that some prizes were taken. If an error kept it from that, they could be taken again and again.
TEST_F(Bag, aFaultyTableKeepsBackNoPrize) {
  login(Warrior, 80);
  goToTown();
  constexpr i64 egg = 60061102;  // whether the player needs it follows from the table of pets
  const i64 stones = bag.getItemCount(stone), eggs = bag.getItemCount(egg);
  the<ConfigManager>().replace("PetSkinLevelData", "type:i+\n");
  EXPECT_NO_THROW(giveAwards(session(), List{egg, stone}, List{1, 5}));
  step(0.1);
  EXPECT_EQ(bag.getItemCount(stone), stones + 5);
  EXPECT_EQ(bag.getItemCount(egg), eggs + 1);
  errors().clear();
}
TEST_F(Bag, theWeaponsOfAllJobsBelongToASuit) {
  constexpr i64 suit = 10008;
  for (i64 weapon : {1011090, 1012090, 1014090}) EXPECT_EQ(getItemData(weapon)->suit_idx, suit) << weapon;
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
      EXPECT_EQ(row.animation % 10, 0) << row.id << " " << row.name << ": the last digit is a sex; 0 leaves it to the wearer";
      ++seen;
    }
  EXPECT_GT(seen, 0);
}
TEST_F(Bag, anAcceptedOfferPutsThePieceOn) {
  the<MainPlayData>().level = 100;
  give(*this, {.item_id = 5, .item_type = bronzeSword, .grid = 1});
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "btnOk");
  EXPECT_EQ(sent<c2s::put_on_equip>().size(), 1u);
}
TEST_F(Bag, anOfferEndsWhenSomethingBetterIsWorn) {
  the<MainPlayData>().level = 100;
  give(*this, {.item_id = 6, .item_type = bronzeSword, .grid = 2});
  ASSERT_TRUE(comes("ChangeTipView"));
  give(*this, {.item_id = 7, .item_type = betterSword, .grid = POSITION_WEAPON, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  step(0.5);
  EXPECT_FALSE(the<ViewManager>().isOpened("ChangeTipView"));
}
/// Boxes that were left in the bag are offered again together with new ones, but not whenever a single new one comes.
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
/// A treasure map leads to another map. Nobody can go there during an event or from a dungeon.
TEST_F(Bag, treasureMapsAreOfferedAfterTheDungeon) {
  login(Warrior, 300);
  constexpr i64 cave = 708, guard = 7080001, box = 60012004, treasureMap = 60037003;
  ASSERT_TRUE(enterDungeon(session(), {.map = cave, .foes = {{.monster = guard, .num = 15, .odds = 0.3}}, .seconds = 300}));
  step(1);
  Belongings own(session());
  for (const i64 type : {treasureMap, box}) own.give(type);
  const auto acceptOffers = [this] {  // returns whether one of the offers has opened the map
    bool hasOpenedMap = false;
    while (comes("ChangeTipView")) {
      click("ChangeTipView", "btnOk");
      step(1);
      hasOpenedMap |= isOpen("TreasureGuideView");
    }
    return hasOpenedMap;
  };
  EXPECT_FALSE(acceptOffers());
  EXPECT_EQ(own.count(box), 0);
  World(session()).leave();
  step(1);
  ASSERT_NE(the<MainPlayData>().mapId, cave);
  EXPECT_TRUE(acceptOffers());
}
TEST_F(Bag, aRestartOffersTheStrongestPieceFirst) {
  constexpr i64 iron = 1011050;
  loginUndressed();
  Belongings own(session());
  for (i64 sword : {bronzeSword, iron}) own.give(sword);
  restart();
  login(Warrior, 45);
  ASSERT_TRUE(comes("ChangeTipView"));
  EXPECT_EQ(plainText(text("ChangeTipView", "name")), getItemData(iron)->name);
  click("ChangeTipView", "btnOk");
  step(1);
  EXPECT_FALSE(isOpen("ChangeTipView"));
}
TEST_F(Bag, allBetterPiecesAreOneOffer) {
  loginUndressed();
  Belongings own(session());
  const auto best = [&](i64 place, i64 level = 40) { return bestPieceFor(playerOf(session()), place, level); };
  const i64 places[] = {POSITION_WEAPON, POSITION_ARMOR, POSITION_HELMET};
  const auto findPieces = [&](i64 level) {
    for (i64 place : places) own.give(best(place, level));
  };
  step(8);
  findPieces(1);
  ASSERT_TRUE(comes("ChangeTipView"));
  step(8);  // most of the ten seconds for which an offer stays
  findPieces(40);
  ASSERT_TRUE(comes("ChangeTipView"));
  step(0.2);
  EXPECT_EQ(plainText(text("ChangeTipView", "name")), getItemData(best(POSITION_WEAPON))->name);
  step(3);
  EXPECT_TRUE(isOpen("ChangeTipView")) << "the offer has ended with its first pieces, though others have joined it";
  step(13);  // without an answer, the pieces are put on all the same
  EXPECT_FALSE(isOpen("ChangeTipView")) << "pieces of the same offer are offered once more";
  for (i64 place : places) EXPECT_EQ(bag.getHasWearEquipByPos(place)->item_type, best(place));

  own.give(best(POSITION_NECKLACE));
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "closeBtn");
  own.give(best(POSITION_GIRDLE));
  EXPECT_FALSE(comes("ChangeTipView")) << "a player who has declined is asked again at each find";
}
TEST_F(Bag, puttingOnOnePieceKeepsTheOthersOffered) {
  loginUndressed();
  Belongings own(session());
  const auto pieceForLevel40 = [&](i64 place) { return bestPieceFor(playerOf(session()), place, 40); };
  const auto find = [&](i64 place) { own.give(pieceForLevel40(place)); };
  const auto putOn = [&](i64 place) {
    bag.equipPutOn(bag.getItemDataByTypeId(pieceForLevel40(place)).at(0));
    step(0.5);
  };
  for (i64 place : {POSITION_WEAPON, POSITION_ARMOR, POSITION_HELMET}) find(place);
  ASSERT_TRUE(comes("ChangeTipView"));
  putOn(POSITION_WEAPON);
  EXPECT_TRUE(comes("ChangeTipView"));
  for (i64 place : {POSITION_ARMOR, POSITION_HELMET}) putOn(place);
  EXPECT_FALSE(comes("ChangeTipView"));
  find(POSITION_NECKLACE);
  EXPECT_TRUE(comes("ChangeTipView")) << "a new piece isn't offered, though all of the last offer are worn";
}
TEST_F(Bag, aDefeatBringsBackDeclinedOffers) {
  loginUndressed();
  Belongings own(session());
  own.give(bestPieceFor(playerOf(session()), POSITION_WEAPON, 40));
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "closeBtn");
  EXPECT_FALSE(comes("ChangeTipView"));
  for (const auto* rises : {"btnTown", "btnHere"}) {
    World(session()).hurtPlayer(deadly);
    step(1.5);  // until the player has fallen, and the window comes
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
  const i64 ringForLevel40 = bestPieceFor(playerOf(session()), ring, 40);
  own.give(ringForLevel40, 2);
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "btnOk");
  step(1);
  for (i64 hand : {ring, ring + 1}) EXPECT_TRUE(bag.getHasWearEquipByPos(hand)) << hand;
}
TEST_F(Bag, onePressDressesPlayerAndHero) {
  constexpr i64 maleWarrior = 11, ring = 4010020;
  login(Warrior, 300);
  goToTown();
  send<c2s::resel_hero>(maleWarrior);  // so that the player's pieces suit the hero, too
  closePopups();
  const i64 helmet = bestPieceFor(playerOf(session()), POSITION_HELMET, 300);
  constexpr i64 oneLevel = 10;  // in the type of a piece; helmets have only even levels
  for (const auto [piece, lesser] : {std::pair(helmet, helmet - 2 * oneLevel), {ring, ring - oneLevel}}) {
    const i64 place = getEquipPosByItemType(piece);
    const std::array wornBy{*packageFor(piece, OfPlayer), *packageFor(piece, OfHero)};
    emptyBag(session());
    Belongings own(session());
    for (auto package : wornBy) own.put({.item_type = lesser, .grid = place, .package_type = package});
    the<changeTipController>().forgetOffer(changeTipController::toWear);
    own.give(piece, 2);
    ASSERT_TRUE(comes("ChangeTipView"));
    click("ChangeTipView", "btnOk");
    step(1);
    for (auto package : wornBy) EXPECT_EQ(bag.getHasWearEquipByPos(place, package)->item_type, piece) << package;
  }
}
/// Another popup pushes the offer of a piece aside. Meanwhile, a second such piece comes. When the offer has come back, one press must put
/// both on: one on the player, the other on the hero.
TEST_F(Bag, aHiddenOfferComesBackWithNewPieces) {
  struct Pieces {
    i64 best, ofHero, ofPlayer;  // the hero and the player wear lesser ones at first
  };
  constexpr i64 maleWarrior = 11, ring = 4010030;
  login(Warrior, 300);
  goToTown();
  send<c2s::resel_hero>(maleWarrior);  // so that the player's pieces suit the hero, too
  closePopups();
  const i64 helmet = bestPieceFor(playerOf(session()), POSITION_HELMET, 300);
  constexpr i64 toNextRing = 10, toNextHelmet = 20;  // from the type of one piece to that of the next better one
  for (const auto& [best, ofHero, ofPlayer] :
       {Pieces{ring, ring - toNextRing, ring - 2 * toNextRing}, {helmet, helmet - toNextHelmet, helmet - 2 * toNextHelmet}}) {
    SCOPED_TRACE(getItemName(best));
    const i64 place = getEquipPosByItemType(best);
    const PackageType wornByPlayer = *packageFor(best, OfPlayer);
    const PackageType wornByHero = *packageFor(best, OfHero);
    emptyBag(session());
    Belongings own(session());
    own.put({.item_type = ofPlayer, .grid = place, .package_type = wornByPlayer});
    own.put({.item_type = ofHero, .grid = place, .package_type = wornByHero});
    the<changeTipController>().forgetOffer(changeTipController::toWear);
    own.give(best);
    ASSERT_TRUE(comes("ChangeTipView"));

    open(Open::guide_force_open{.notice = 1});
    step(3);
    ASSERT_FALSE(isOpen("ChangeTipView")) << "the other popup should have taken its place";
    own.give(best);
    step(1);

    the<ViewManager>().close("guide_force_open");
    step(2);
    ASSERT_TRUE(isOpen("ChangeTipView"));
    click("ChangeTipView", "btnOk");
    step(0.5);
    for (auto package : {wornByPlayer, wornByHero}) EXPECT_EQ(bag.getHasWearEquipByPos(place, package)->item_type, best) << package;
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
  the<Clock>().step(11 * Time::minute);  // offers of one sort rest for ten minutes
  Belongings(session()).give(ring);
  EXPECT_TRUE(comes("ChangeTipView"));
}
TEST_F(Bag, equalPiecesFromAStorageDoNotStack) {
  login();
  constexpr i64 shield = 11140050, all = 0;
  Belongings(session()).store(PACKAGE_TYPE_TREASURE, shield, 2);
  send<c2s::treasure_storage_get>(all);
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
  server(s2c::role_attrib{OfPlayer, {ROLEATTRIB_LEVEL}, {40}});
  EXPECT_TRUE(comes("ChangeTipView"));
}
/// The answer that brings a better piece or a box may be lost with the connection.
TEST_F(Bag, gainsOfALostAnswerAreOfferedAfterReconnection) {
  constexpr i64 box = 60012004;
  loginUndressed();
  closePopups();
  for (const i64 gain : {bronzeSword, box}) {
    Belongings(session()).give(gain);
    line().cut();
    step(6);  // until the client has the connection again
    ASSERT_TRUE(comes("ChangeTipView")) << gain;
    EXPECT_EQ(plainText(text("ChangeTipView", "name")), getItemData(gain)->name);
    click("ChangeTipView", "btnOk");
    step(0.5);
  }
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
  own.put({.item_type = ring(9), .grid = 1, .package_type = PACKAGE_TYPE_HERO_RING});  // so good that the hero needs none of the others
  for (i64 level : {4, 2, 3}) own.give(ring(level));
  std::set<std::string> offered;
  for (int second = 0; second < 60; ++second, step(1))  // nobody answers the offer, so it closes by itself
    if (the<ViewManager>().isOpened("ChangeTipView")) offered.insert(text("ChangeTipView", "name"));
  EXPECT_EQ(offered, std::set{getItemNameTxt(ring(4))});
}
TEST_F(Bag, anOfferForTheHeroSaysSo) {
  login(Taoist, 161);
  closePopups();
  constexpr i64 taoistsSword = 1014130, warriorsSword = 1011130;
  for (auto& [sword, title] : {std::pair(taoistsSword, "更好的装备"), {warriorsSword, "英雄的更好装备"}}) {
    Belongings(session()).give(sword);
    ASSERT_TRUE(comes("ChangeTipView"));
    EXPECT_EQ(text("ChangeTipView", "title"), title);
    click("ChangeTipView", "btnOk");
    step(0.5);
  }
}
/// One offer may strengthen the player and the hero. If it only named the sum, players would expect all of it for themselves.
TEST_F(Bag, anOfferForBothSaysThatItAddsUpTheirPower) {
  login(Taoist, 161);
  closePopups();
  constexpr i64 taoistsSword = 1014130, warriorsSword = 1011130;
  for (const i64 sword : {taoistsSword, warriorsSword}) Belongings(session()).give(sword);
  ASSERT_TRUE(comes("ChangeTipView"));
  EXPECT_TRUE(text("ChangeTipView", "gain").starts_with("两人战力 +")) << text("ChangeTipView", "gain");
}
TEST_F(Bag, aRefusalNamesTheTurnsThatTheHeroNeeds) {
  login(Taoist, 161);             // the player and the hero, a warrior, have eight turns of reincarnation
  constexpr i64 blade = 1011190;  // a warrior's weapon, so it is for the hero; it asks for ten turns
  give(*this, {.item_id = 5, .item_type = blade, .grid = 1});
  dropTips(*this);  // forgets earlier tips
  bag.equipPutOn(*bag.getItemDataByItemId(5));
  step(0.1);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"英雄需要10转"});
}
/// The bag marks a blade as better because the hero has none. But the hero can't wear it yet, so the player would put it on, in place of a
/// better blade.
TEST_F(Bag, asksBeforeReplacingABetterPiece) {
  constexpr i64 blade = 1011190, betterBlade = 1011250, idOfBlade = 5, manyTurns = 99;
  giveHero(Warrior);  // without turns of reincarnation
  server(s2c::role_attrib{OfPlayer, {ROLEATTRIB_METEM_LEVEL}, {manyTurns}});
  give(*this, {.item_id = 4, .item_type = betterBlade, .grid = POSITION_WEAPON, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  give(*this, {.item_id = idOfBlade, .item_type = blade, .grid = 1});
  ASSERT_TRUE(bag.isBetter({.item_type = blade}));

  the<TipController>().showItemCommTips(*bag.getItemDataByItemId(idOfBlade));
  click("ItemTipView", "btnRight");
  EXPECT_TRUE(sent<c2s::put_on_equip>().empty()) << "the player must be asked first";
  EXPECT_NE(plainText(text("QuestionView", "lab")).find("英雄需要10转"), std::string::npos);
  click("QuestionView", "btnFirst");
  EXPECT_EQ(sent<c2s::put_on_equip>().size(), 1u);
}
TEST_F(Bag, onePressOpensAllBoxesOfAKind) {
  constexpr i64 chest = 60012005;
  const auto have = [this](i64 cell, i64 num) { give(*this, {.item_id = cell, .item_type = chest, .item_num = num, .grid = cell}); };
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
/// The server gives the gifts of a new day after the login, just before the player enters the world. The player is then offered to open all
/// chests, but only if a new one has come.
TEST_F(Bag, giftsOfANewDayAreOfferedAtTheEntry) {
  constexpr i64 chest = 60012005;
  const auto enterWith = [&](i64 chests) {
    give(*this, {.item_id = 1, .item_type = chest, .item_num = chests, .grid = 1});
    dispatch(Event::FirstEnterGameEnd{});
  };
  // at the login, the bag holds three chests
  server(s2c::bag_synchro{.package_type = PACKAGE_TYPE_NORMAL, .item_ids = {1}, .item_types = {chest}, .nums = {3}, .grids = {1}});
  enterWith(3);
  ASSERT_FALSE(comes("ChangeTipView"));
  enterWith(4);
  ASSERT_TRUE(comes("ChangeTipView"));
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
TEST_F(Bag, boxesFoundWhileAWindowIsOpenAreOneOffer) {
  constexpr i64 chest = 60012005, box = 60012004, purse = 60012003;
  const auto find = [&](i64 type) { give(*this, {.item_id = type, .item_type = type, .item_num = 2, .grid = cellOf(type)}); };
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

  // A later offer must leave out what the player has declined.
  the<Clock>().step(11 * Time::minute);  // offers of one sort rest for ten minutes
  find(purse);
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "closeBtn");  // declines the purse
  give(*this, {.item_id = chest, .item_type = chest, .item_num = 5, .grid = cellOf(chest)});
  the<Clock>().step(5 * Time::minute);  // further finds aren't offered earlier
  ASSERT_TRUE(comes("ChangeTipView"));
  EXPECT_EQ(text("ChangeTipView", "btnOk"), "使  用");  // this button is for an offer of one item only
}
TEST_F(Bag, frequentFindsAreOfferedEveryFewMinutes) {
  constexpr i64 essence = 60273001;
  i64 offers = 0, cell = 0;
  for (const double end = gameTime() + 11 * Time::minute; gameTime() < end;) {
    give(*this, {.item_id = ++cell, .item_type = essence, .item_num = 2, .grid = cell});
    the<Clock>().step(9);
    if (!comes("ChangeTipView")) continue;
    ++offers;
    click("ChangeTipView", "btnOk");
    for (i64 used = 1; used <= cell; ++used) give(*this, {.item_id = used, .item_type = essence, .item_num = 0, .grid = used});
  }
  EXPECT_EQ(offers, 3);  // one at once, and one after every five minutes
}
/// A player who lets an offer pass, or declines it, isn't asked again at the next find.
TEST_F(Bag, findsGatherAfterAnOfferThatWasNotAccepted) {
  i64 cell = 0;
  const auto find = [&](i64 type) { give(*this, {.item_id = ++cell, .item_type = type, .item_num = 2, .grid = cell}); };
  find(60012005);
  ASSERT_TRUE(comes("ChangeTipView"));
  step(11);  // the offer stays for ten seconds
  ASSERT_FALSE(isOpen("ChangeTipView"));
  find(60012004);
  EXPECT_FALSE(comes("ChangeTipView")) << "the player has let the last offer pass";
  the<Clock>().step(5 * Time::minute);
  ASSERT_TRUE(comes("ChangeTipView"));
  EXPECT_EQ(text("ChangeTipView", "gain"), "等2种物品");
  click("ChangeTipView", "closeBtn");
  find(60012003);
  EXPECT_FALSE(comes("ChangeTipView")) << "the player has declined the last offer";
}
TEST_F(Bag, anOfferDoesNotPassToTheNextPlayer) {
  constexpr i64 chest = 60012005, box = 60012004;
  // Both logins enter with the same character, so the second player owns the chests, too. But only the boxes are new then.
  for (const i64 found : {chest, box}) {
    login(Warrior, 45);
    goToTown();
    Belongings(session()).give(found, 2);
    ASSERT_TRUE(comes("ChangeTipView"));
    EXPECT_EQ(text("ChangeTipView", "gain"), "×2") << "the chests of the first player's offer are offered, too";
    ask(Ask::onBackLogin{});
  }
}
TEST_F(Bag, offersBoxesButKeepsSavings) {
  constexpr i64 chest = 60012005, wayHome = 60021043, potion = 60015201, jadeForBeads = 60018001;
  for (i64 type : {wayHome, potion, jadeForBeads}) give(*this, {.item_id = type, .item_type = type, .item_num = 5, .grid = cellOf(type)});
  step(0.1);
  EXPECT_FALSE(the<ViewManager>().isOpened("ChangeTipView"));
  give(*this, {.item_id = 7, .item_type = chest, .item_num = 5, .grid = 7});
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "closeBtn");
  the<Clock>().step(5 * Time::minute);  // further finds aren't offered earlier

  constexpr i64 forBeads = 119;  // all beads together take so many jades: only the rest is offered, if it is large enough
  const auto own = [&](i64 jades) {
    give(*this, {.item_id = jadeForBeads, .item_type = jadeForBeads, .item_num = jades, .grid = cellOf(jadeForBeads)});
  };
  const auto useOffered = [&](i64 jades) {
    EXPECT_EQ(text("ChangeTipView", "gain"), ::text("×%s", jades));
    sent<c2s::use_item>();  // forgets earlier messages
    click("ChangeTipView", "btnOk");
    EXPECT_EQ(sent<c2s::use_item>().at(0).num, jades);
    the<Clock>().step(5 * Time::minute);  // further finds aren't offered earlier
  };
  own(500);
  ASSERT_TRUE(comes("ChangeTipView"));
  useOffered(500 - forBeads);
  for (i64 tooFew : List{forBeads, 130}) {
    own(tooFew);
    ASSERT_FALSE(comes("ChangeTipView")) << tooFew;
  }
  own(240);
  ASSERT_TRUE(comes("ChangeTipView"));
  useOffered(240 - forBeads);
}
TEST_F(Bag, aPieceForAHigherLevelWaits) {
  constexpr i64 blade = 1011190;
  ASSERT_GT(getItemData(blade)->level_require, 10000);  // it asks for a turn of reincarnation
  give(*this, {.item_id = 5, .item_type = blade, .grid = 1});
  step(0.1);
  EXPECT_FALSE(the<ViewManager>().isOpened("ChangeTipView"));
  bag.equipPutOn(*bag.getItemDataByItemId(5));
  EXPECT_EQ(tipsSeen(*this), std::vector{check_level(getItemData(blade)->level_require).refusal()});
  the<GameData>().isInScene = true;  // only then a new level brings offers
  server(s2c::role_attrib{OfPlayer, {ROLEATTRIB_METEM_LEVEL}, {99}});
  ASSERT_TRUE(comes("ChangeTipView"));
  click("ChangeTipView", "btnOk");
  EXPECT_EQ(sent<c2s::put_on_equip>().size(), 1u);
}
