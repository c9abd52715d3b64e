#include "core/ui/reddot.h"
#include "heldline.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/spoils.h"
#include "localserver/turns.h"
#include "localserver/worldstate.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/growth/Bag/Recyclables.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/AI/AIController.h"

namespace {
struct BagWindow : Playing {
  BagWindow() { login(Warrior, 300); }
  i64 yuanbao() { return the<MainPlayData>().getPlayerMoneyByType(YuanBao); }
  void removeAllIn(PackageType package) {
    Belongings own(session());
    for (auto& [cell, item] : std::map(own.packages().at(package))) own.remove(item, item.item_num);  // a copy, since remove() changes it
  }
  static void openRecyclingPage() { EXPECT_TRUE(TransportUtil::go(SYS_BAG, 2)); }
  /// Recycles what the page has ticked by itself.
  void recycle() {
    openRecyclingPage();
    click("BagRecycleView", "btn_huishou");
    step(1);
  }
  /// Replaces the table that says what recycling an item brings.
  static void setRecycling(const std::string& rows) {
    constexpr auto columns = "item_type:i\ttarget_itemtype:l\ttarget_num:l\tstart_days:i\trequire_user_level:i\n";
    the<ConfigManager>().replace("EquipmentRecyclingData", columns + rows);
  }
  void raiseHeroMount(i64 level) {
    auto& mount = session().character.part<s2c::hero_horse_info>();
    mount.level = level;
    session().send(mount);
    step(0.2);
  }
};
struct BeforeTheHero : Playing {};
constexpr i64 oldHelmet = 1031040, betterHelmet = 1031080, spareWeapon = 1011070;
}  // namespace

TEST_F(BagWindow, recyclesTickedItemsAndKeepsBetterOnes) {
  Belongings(session(), Belongings::Silent).give(oldHelmet, 1);  // the client learns of it by tellAll()
  // a spare weapon would be recycled, too, and bring more than the helmet
  ASSERT_TRUE(Belongings(session()).take(spareWeapon, the<BagController>().getItemCount(spareWeapon)));
  Belongings(session()).tellAll();
  step(0.5);
  const auto award = getRecycleAward(myself(), the<BagController>().getItemDataByTypeId(oldHelmet));
  ASSERT_EQ(award.front().item_type, i64(YuanBao));
  const i64 before = yuanbao();
  recycle();
  EXPECT_EQ(yuanbao(), before + award.front().item_num);
  EXPECT_EQ(the<BagController>().getItemCount(oldHelmet), 0);
  EXPECT_EQ(the<BagController>().getItemCount(betterHelmet), 1);
}

/// While the connection hangs, as in a tunnel, players press again and again unless they see that the game is waiting.
TEST_F(BagWindow, recyclingShowsThatItWaitsForTheServer) {
  Belongings(session()).give(oldHelmet, 1);
  step(0.5);
  openRecyclingPage();
  {
    const HeldLine line;
    click("BagRecycleView", "btn_huishou");
    step(1.5);
    EXPECT_TRUE(isOpen("WaitView"));
  }
  step(1);
  EXPECT_FALSE(isOpen("WaitView"));
  EXPECT_EQ(the<BagController>().getItemCount(oldHelmet), 0);
}
TEST_F(BagWindow, untickedItemStaysUntickedAfterAnotherTab) {
  goToTown();
  Belongings own(session());
  removeAllIn(PACKAGE_TYPE_NORMAL);
  own.give(oldHelmet, 2);
  step(0.5);
  openRecyclingPage();
  click("BagRecycleView", "items.0.node.gloabItem");
  for (auto tab : {"fengye.0", "fengye.1"}) {
    click("BagBaseView", tab);
    step(0.5);
  }
  click("BagRecycleView", "btn_huishou");
  step(1);
  EXPECT_EQ(own.count(oldHelmet), 1);
}
TEST_F(BagWindow, keepsOnlyAsManyBetterPiecesAsCanBeWorn) {
  constexpr i64 helmetFor22Turns = 1031300;  // the player has eight
  Belongings own(session());
  removeAllIn(PACKAGE_TYPE_EQUIP_NORMAL);
  for (int n = 0; n < 10; ++n) {
    own.give(betterHelmet);
    own.give(helmetFor22Turns);
  }
  step(0.5);
  recycle();
  EXPECT_TRUE(widget("BagRecycleView", "btn_huishou").grey) << "nothing is ticked any more";
  EXPECT_EQ(the<BagController>().getItemCount(betterHelmet), 1) << "the hero is no warrior";
  EXPECT_EQ(the<BagController>().getItemCount(helmetFor22Turns), 1);
}
TEST_F(BagWindow, keepsARingForEachHand) {
  constexpr i64 ring = 1092140;
  Belongings own(session());
  removeAllIn(PACKAGE_TYPE_EQUIP_NORMAL);
  for (int n = 0; n < 6; ++n) own.give(ring);
  step(0.5);
  const auto rings = the<BagController>().getItemDataByTypeId(ring);
  ASSERT_NE(the<MainHeroData>().job, the<MainPlayData>().job);
  EXPECT_EQ(std::ranges::count_if(rings, isWorthKeeping), 2);
  the<MainPlayData>().job = the<MainHeroData>().job;
  EXPECT_EQ(std::ranges::count_if(rings, isWorthKeeping), 4) << "a hero of the same job wears such rings, too";
}
/// A fused piece is better than a plain one of its kind, so the hero's badge must be lit for it.
TEST_F(BagWindow, marksABetterFusedPieceForTheHero) {
  constexpr i64 helmet = 1031140, playersHelmet = 1031160;  // the player's is better than the fused one, which only the hero needs
  Belongings own(session());
  own.put({.item_type = helmet, .grid = getEquipPosByItemType(helmet), .package_type = PACKAGE_TYPE_HERO_ZSZB});
  own.put({.item_type = playersHelmet, .grid = getEquipPosByItemType(helmet), .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  const i64 cell = *own.freeCell();
  own.put({.item_type = helmet, .grid = cell, .exdata = {{ITEM_FIELD_DATA_MERGED_LEVEL, 2}}});
  step(0.5);
  the<MainHeroData>().job = the<MainPlayData>().job;
  the<ViewManager>().open("BagView");
  EXPECT_EQ(*widget("BagView", ::text("items.%s.node.gloabItem.state", cell - 1)).picture, "common_up_hero.png");
}
TEST_F(BagWindow, keepsABoneForEachStage) {
  constexpr i64 skull = 23011040, laterSkull = 23011050;
  Belongings own(session());
  for (i64 bone : {skull, laterSkull}) own.give(bone, 3);
  step(0.5);
  const auto kept = [](i64 type) { return std::ranges::count_if(the<BagController>().getItemDataByTypeId(type), isWorthKeeping); };
  EXPECT_EQ(kept(skull), 1);
  EXPECT_EQ(kept(laterSkull), 1);
}
TEST_F(BagWindow, keepsOnlyTheBestPieceForTheHerosLaterTurns) {
  constexpr i64 helmet = 3;
  constexpr i64 levelsPerTurn = 10000;  // in a required level
  Belongings own(session());
  std::set<i64> helmets;
  for (i64 turns = 3; turns <= 8; ++turns) helmets.insert(bestPieceFor(heroOf(session()), helmet, turns * levelsPerTurn));
  ASSERT_GT(helmets.size(), 3u);
  for (i64 type : helmets) own.give(type, 2);
  the<MainHeroData>().metemLevel = 0;  // the player has made eight turns of reincarnation, the hero none
  step(0.5);
  const auto kept = [&](i64 type) { return std::ranges::count_if(the<BagController>().getItemDataByTypeId(type), isWorthKeeping); };
  for (i64 type : helmets) EXPECT_EQ(kept(type), type == *helmets.rbegin() ? 1 : 0) << type;
}
TEST_F(BagWindow, keepsCopiesForTheNextFusion) {
  constexpr i64 helmet = 1031140;
  Belongings own(session());
  removeAllIn(PACKAGE_TYPE_EQUIP_NORMAL);
  Item worn{.item_type = helmet, .grid = getEquipPosByItemType(helmet), .package_type = PACKAGE_TYPE_EQUIP_NORMAL};
  worn.exdata.set(ITEM_FIELD_DATA_MERGED_LEVEL, 2);  // the third fusion is the last, and takes two copies
  own.put(worn);
  for (int n = 0; n < 5; ++n) own.give(helmet);
  step(0.5);
  recycle();
  EXPECT_EQ(own.count(helmet), 2);
}
/// A dragon-slayer piece is worn over an ordinary piece, and both count. The bag must keep ordinary pieces that are better than the one
/// underneath, though they are weaker than both together.
TEST_F(BagWindow, keepsBetterPiecesForADragonSlayerPieceToCarry) {
  constexpr i64 dragonRing = 13090010, carried = 1091060, better = 1091080, muchBetter = 1091200;
  Belongings own(session());
  for (i64 hand : {POSITION_RING_L, POSITION_RING_R})
    own.put({.item_type = dragonRing,
             .grid = hand,
             .package_type = PACKAGE_TYPE_EQUIP_NORMAL,
             .exdata = {{ITEM_FIELD_DATA_DRAGON_EQUIP, carried}}});
  for (i64 type : {better, muchBetter}) own.give(type);
  step(0.5);
  for (i64 type : {better, muchBetter}) EXPECT_TRUE(isWorthKeeping(the<BagController>().getItemDataByTypeId(type).front())) << type;
}
/// Dragon-slayer boots are worn over ordinary boots. The player took off such a pair with the ordinary boots still inside, and wears better
/// ordinary boots now. The dragon-slayer boots must be kept, since they can be worn over the better ones, too.
TEST_F(BagWindow, keepsADragonSlayerPieceThatCanCarryTheWornOne) {
  constexpr i64 dragonBoots = 13080010, oldBoots = 1081060, betterBoots = 1081140;
  Belongings own(session());
  own.put({.item_type = betterBoots, .grid = POSITION_SHOES, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  own.put({.item_type = dragonBoots, .grid = *own.freeCell(), .exdata = {{ITEM_FIELD_DATA_DRAGON_EQUIP, oldBoots}}});
  step(0.5);
  EXPECT_TRUE(isWorthKeeping(the<BagController>().getItemDataByTypeId(dragonBoots).front()));
}
/// This player is a man. Robes that he can't wear must not count as a substitute for his own.
TEST_F(BagWindow, keepsAMansRobeBesideWomensRobes) {
  constexpr i64 mansRobe = 1021131, womansRobe = 1021132;
  Belongings own(session());
  removeAllIn(PACKAGE_TYPE_EQUIP_NORMAL);
  own.give(mansRobe);
  own.give(womansRobe);
  own.give(womansRobe);
  step(0.5);
  EXPECT_TRUE(isWorthKeeping(the<BagController>().getItemDataByTypeId(mansRobe).front()));
}
TEST_F(BagWindow, keepsARobeForEachSexOfOneJob) {
  constexpr i64 mansRobe = 1021131, womansRobe = 1021132;
  Belongings own(session());
  for (auto package : {PACKAGE_TYPE_EQUIP_NORMAL, PACKAGE_TYPE_HERO_ZSZB}) removeAllIn(package);
  for (i64 robe : {womansRobe, mansRobe}) own.give(robe, 2);
  step(0.5);
  const CharacterData& player = characterOf(OfPlayer);
  the<MainHeroData>().job = player.job;
  the<MainHeroData>().sex = player.sex == Male ? Female : Male;
  for (i64 robe : {womansRobe, mansRobe})
    EXPECT_EQ(std::ranges::count_if(the<BagController>().getItemDataByTypeId(robe), isWorthKeeping), 1) << robe;
}
/// Equipment that asks for more turns of reincarnation has better colours. The page must recycle it all the same once the player wears
/// something better.
TEST_F(BagWindow, recyclesUselessItems) {
  constexpr i64 blueHelmet = 1031140, laterHelmet = 1031200, rareInscription = 3052001;
  Belongings own(session());
  own.put({.item_type = laterHelmet, .grid = getEquipPosByItemType(laterHelmet), .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  for (i64 type : {blueHelmet, rareInscription}) own.give(type);
  step(0.5);
  recycle();
  EXPECT_EQ(own.count(blueHelmet), 0);
  EXPECT_GT(own.count(rareInscription), 0);  // three of them make a better one
}
/// Outgrown rings, zodiac pieces and medals have no other use: they would fill the bag for good.
TEST_F(BagWindow, recyclesOutgrownRingsZodiacPiecesAndMedals) {
  constexpr i64 ring = 4010010, zodiac = 8011010, medal = 16010010;
  constexpr i64 nextLevel = 10;  // added to the number of a piece, this gives the same piece of the next level
  Belongings own(session());
  removeAllIn(PACKAGE_TYPE_NORMAL);
  for (i64 first : {ring, zodiac, medal}) {
    for (bool hero : {false, true})
      if (const auto worn = packageOf(getNewItemType(first), hero))
        own.put({.item_type = first + nextLevel, .grid = 1, .package_type = *worn});
    own.give(first);
    own.give(first + 2 * nextLevel);
  }
  step(0.5);
  recycle();
  for (i64 first : {ring, zodiac, medal}) {
    EXPECT_EQ(own.count(first), 0) << first;
    EXPECT_EQ(own.count(first + 2 * nextLevel), 1) << first;
  }
}
TEST_F(BagWindow, recyclesMaterialsWithoutFurtherUse) {
  constexpr i64 pill = 60021032;  // the character owns some from the start; they raise only the hero's mount
  const i64 top = std::ssize(getConfig("HeroHorseData"));
  raiseHeroMount(top - 1);
  EXPECT_FALSE(isRecyclable(myself(), pill));
  raiseHeroMount(top);
  recycle();
  EXPECT_EQ(the<BagController>().getItemCount(pill), 0);
}
TEST_F(BagWindow, recyclingBringsNoUselessMaterials) {
  setRecycling(
      "7\t1,60021032\t5,2\t0\t0\n"                         // item 7 brings 5 yuanbao and 2 pills for the hero's mount
      "60021032\t1\t1\t0\t0");                             // these pills
  raiseHeroMount(std::ssize(getConfig("HeroHorseData")));  // to the top level
  const auto award = getRecycleAward(myself(), std::vector<Item>{{.item_type = 7, .item_num = 1}});
  EXPECT_EQ(award.size(), 1u) << "only yuanbao comes, since nothing can use the pills";
}
/// What a boss drops where the boss hall shows this piece: all pieces of a set, of which the hall shows only one.
static List dropsBehind(i64 shown) {
  if (!checkTheEquipIsFitByType(shown, ITEM_SORT_SXZB, ITEM_SORT_SAMSARA, ITEM_SORT_HORSE, ITEM_SORT_WINGS)) return {shown};
  const auto sort = getNewItemType(shown);
  List pieces;
  for (i64 place = 1; place <= suitSize(sort); ++place)
    pieces.push_back(getTheLegendEquipIdByRules(sort, place, getEquipLevelByItemType(shown)));
  return pieces;
}
/// Pieces that can't be recycled would fill the bag. Only artifacts needn't be recycled, since better ones are made of them.
TEST_F(BagWindow, recyclesEveryPieceFromBosses) {
  for (const auto row : getConfig("DropShowData"))
    for (const i64 shown : std::span<const i64>(row["drop_show_item"])) {
      if (!judge_is_equip(shown) || isArtifact(shown)) continue;
      for (const i64 dropped : dropsBehind(shown))
        EXPECT_TRUE(isRecyclable(myself(), dropped)) << getItemName(dropped) << " has no row of EquipmentRecyclingData";
    }
}
TEST_F(BagWindow, recyclesAllOrdinaryEquipment) {
  constexpr i64 droppedByNobody = 1011095;
  for (auto& item : table<ItemTypeData>().all())
    if (getNewItemType(item.id) == ITEM_SORT_NORMAL_EQUIPMENT && item.id != droppedByNobody)
      EXPECT_TRUE(isRecyclable(myself(), item.id)) << getItemName(item.id) << " has no row of EquipmentRecyclingData";
}
/// Boxes also contain divine pieces that the player already wears. Recycling must take these, or they would fill the bag.
TEST_F(BagWindow, recyclesDivinePiecesOfTheFirstLevel) {
  for (auto [sort, wearer] : {std::pair(ITEM_SORT_RXSZ, playerOf(session())), {ITEM_SORT_HERO_SZ, heroOf(session())}})
    for (i64 place = 1; place <= 10; ++place) {
      const i64 piece = getTheLegendEquipIdByRules(sort, place, 1, wearer);
      EXPECT_TRUE(isRecyclable(myself(), piece)) << getItemName(piece);
    }
}
/// Gifts and bosses bring equipment for heroes in the first hour, before the player has a hero. Recycling must keep it until then.
TEST_F(BeforeTheHero, recyclingKeepsEquipmentForTheFutureHero) {
  login(Warrior, 48);
  ASSERT_FALSE(the<MainHeroData>().exists());
  constexpr i64 weapon = 9012010, helmet = 9032010;
  Belongings own(session());
  for (i64 piece : {weapon, helmet}) own.give(piece);
  step(0.5);
  for (i64 piece : {weapon, helmet})
    EXPECT_EQ(std::ranges::count_if(the<BagController>().getItemDataByTypeId(piece), isWorthKeeping), 1) << getItemName(piece);
}
TEST_F(BagWindow, opensAtTheBetterPiece) {
  Belongings own(session());
  removeAllIn(PACKAGE_TYPE_NORMAL);
  const auto offset = [this] {
    the<ViewManager>().open("BagBaseView");
    step(0.3);
    const float at = widget("BagView", "items").scrolling->offset;
    the<ViewManager>().close("BagBaseView");
    return at;
  };
  step(0.5);
  EXPECT_EQ(offset(), 0);
  removeAllIn(PACKAGE_TYPE_EQUIP_NORMAL);
  own.put({.item_type = betterHelmet, .grid = the<BagController>().getClientCapacity(), .package_type = PACKAGE_TYPE_NORMAL});
  step(0.5);
  EXPECT_GT(offset(), 0);
}
TEST_F(BagWindow, keepsAnInscriptionForThePlayerAndTheHero) {
  constexpr i64 plainInscription = 3011001, ofAnotherKind = 3011002;
  Belongings own(session());
  removeAllIn(PACKAGE_TYPE_NORMAL);
  own.give(ofAnotherKind);
  while (own.freeCell()) own.give(plainInscription);
  step(0.5);
  recycle();
  EXPECT_EQ(own.count(plainInscription), 1 + the<MainHeroData>().exists());
  EXPECT_EQ(own.count(ofAnotherKind), 1);
}
/// With the second turn of reincarnation, all ten worn pieces get their first hole for an inscription. Until then, the bag must keep an
/// inscription for each of them.
TEST_F(BagWindow, keepsAnInscriptionForEachFirstHole) {
  constexpr i64 plainInscription = 3011001, firstHoles = 10;
  setTurns(session(), OfPlayer, 1);
  Belongings own(session());
  removeAllIn(PACKAGE_TYPE_NORMAL);
  while (own.freeCell()) own.give(plainInscription);
  step(0.5);
  recycle();
  EXPECT_EQ(own.count(plainInscription), firstHoles);
}
/// Items that don't fit into the bag wait outside it, ten bags full after a night. Copies for the next fusion must be kept there, too.
TEST_F(BagWindow, recyclesItemsOutsideAFullBag) {
  constexpr i64 copied = 1031140, outside = 500;
  goToTown();  // where no loot fills the bag
  Belongings own(session());
  for (auto package : {PACKAGE_TYPE_NORMAL, PACKAGE_TYPE_EQUIP_NORMAL}) removeAllIn(package);
  own.put({.item_type = copied, .grid = getEquipPosByItemType(copied), .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  while (own.freeCell()) own.give(oldHelmet);
  own.give(oldHelmet, outside);
  own.give(copied, 5);
  step(0.5);
  const auto waiting = [](i64 type) { return the<BagController>().getItemCount(type, PACKAGE_TYPE_BOSS_PRIZE_STORAGE); };
  ASSERT_EQ(waiting(oldHelmet), outside);
  recycle();
  EXPECT_EQ(waiting(oldHelmet), 0);
  EXPECT_EQ(waiting(copied), 1);  // the first fusion of the worn piece takes one copy
}
/// The recycling page has a badge only as long as it can make room.
TEST_F(BagWindow, recyclingBadgeNeedsUselessItems) {
  constexpr i64 rareInscription = 3052001;
  Belongings own(session());
  removeAllIn(PACKAGE_TYPE_NORMAL);
  while (own.freeCell()) own.give(rareInscription);
  const auto isLit = [&] {
    step(1.5);
    constexpr i64 recyclingPage = 101312000;
    return the<RedDotManager>().isRedById(recyclingPage);
  };
  EXPECT_FALSE(isLit());
  ASSERT_TRUE(own.take(rareInscription, 1));
  own.give(oldHelmet);
  EXPECT_TRUE(isLit());
}
TEST_F(BagWindow, fullBagShowsAnIcon) {
  goToTown();  // where no loot fills the bag
  const auto countIcons = [] {
    return std::ranges::count_if(the<HudController>().tipIcons(), [](HudIcon icon) { return HudController::nameOf(icon) == "背包已满"; });
  };
  EXPECT_EQ(countIcons(), 0);
  Belongings own(session());
  while (own.freeCell()) own.give(oldHelmet, 1);
  step(0.2);
  EXPECT_EQ(countIcons(), 1);
  the<ViewManager>().closeAllTopUI();
  the<ViewManager>().open("TuiSongTipView");  // the popup that follows a defeat
  step(1.5);
  EXPECT_EQ(text("TuiSongTipView", "links.0.name"), "回收装备");
  EXPECT_TRUE(own.take(oldHelmet, 1));
  step(0.2);
  EXPECT_EQ(countIcons(), 0);
}
/// From the fourth level of the free membership on, loot for which a full bag has no room is recycled on the spot.
TEST_F(BagWindow, membersLoseNoLootIfTheBagIsFull) {
  goToTown();
  Belongings own(session());
  while (own.freeCell()) own.give(oldHelmet, 1);
  const auto yuanbaoAtLevel = [&](i64 member) {
    setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, member);
    session().character.temporary<WorldState>().drops.push_back({{.drop_id = 1, .item_type = oldHelmet, .count = 1}, 0});
    const i64 before = own.money(YuanBao);
    Spoils(session()).clearAwayAll();
    return own.money(YuanBao) - before;
  };
  EXPECT_EQ(yuanbaoAtLevel(3), 0);
  EXPECT_GT(yuanbaoAtLevel(4), 0);
}
/// The bag is drawn again whenever a monster falls, even while a finger is on the screen: the press must still count.
TEST_F(BagWindow, pressesCountWhileTheCharacterHunts) {
  constexpr int presses = 50, cells = 5;
  auto& views = the<ViewManager>();
  the<AIController>().setAIState(AI_STATA_ALL_MAP_HUNTER);
  step(5);
  const i64 before = the<MainPlayData>().exp;
  views.open("BagView");
  step(0.2);
  int lost = 0;
  for (int i = 0; i < presses; ++i) {
    const Rect cell = widget("BagView", ::text("items.%s", i % cells)).getWorldRect();
    const float x = cell.x + cell.width / 2;
    const float y = cell.y + cell.height / 2;
    the<Screen>().touchBegan(x, y);
    step(0.05 * (1 + i % 5));
    the<Screen>().touchEnded(x, y);
    if (!views.isOpened("ItemTipView")) ++lost;
    views.close("ItemTipView");
    step(0.05 * (i % 7));
  }
  EXPECT_EQ(lost, 0);
  EXPECT_GT(the<MainPlayData>().exp, before);
}

TEST_F(BagWindow, membersGetMoreYuanbaoForRecycling) {
  setRecycling("7\t1,9,5\t333,2,1\t0\t0");  // item 7 brings 333 yuanbao, which is item 1, and others
  const std::vector<Item> three{{.item_type = 7, .item_num = 3}};
  const auto sums = [&](i64 level) {
    the<MainPlayData>().setLocalModuleInfo(MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, level);
    std::string all;
    for (auto& item : getRecycleAward(myself(), three)) all += ::text("%s*%s ", item.item_type, item.item_num);
    return all;
  };
  EXPECT_EQ(sums(5), "5*3 1*999 9*6 ");
  EXPECT_EQ(sums(6), "5*3 1*1048 9*6 ");  // 5% more yuanbao
}
TEST_F(BagWindow, onlyListedItemsAreRecyclableFromTheirDayOn) {
  setRecycling(
      "7\t1\t1\t0\t0\n"
      "8\t1\t1\t99\t0");  // from day 99 on
  EXPECT_TRUE(isRecyclable(myself(), 7));
  EXPECT_FALSE(isRecyclable(myself(), 8) || isRecyclable(myself(), 9));
}
