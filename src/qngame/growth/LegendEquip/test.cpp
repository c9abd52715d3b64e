#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/turns.h"
#include "playing.h"
#include "qngame/growth/LegendEquip/Costume.h"
#include "qngame/growth/LegendEquip/GodWeapon.h"
#include "qngame/growth/LegendEquip/PieceChains.h"
#include "qngame/growth/LegendEquip/SuitExchange.h"
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/WornSuit.h"
#include "seen.h"

namespace {
struct LegendEquip : Playing {
  LegendEquip() { login(Warrior, 300); }
  Belongings own() { return Belongings(session()); }
  static GodWeapon::Piece weapon() { return GodWeapon({myself()}, GodWeapon::kinds[0]).steps.front(); }
  static i64 worn(PackageType package, i64 place) {
    const auto item = the<BagController>().getHasWearEquipByPos(place, package);
    return item ? item->item_type : 0;
  }
  void wear(i64 type, PackageType package, i64 place) {
    own().put({.item_type = type, .grid = place, .package_type = package});
    step(0.5);
  }
  static i64 count(i64 type) { return the<BagController>().getItemCount(type); }
};
}  // namespace

TEST_F(LegendEquip, weaponIsForgedThenRaisedStarByStar) {
  constexpr i64 ofFirstRecharge = 11011000, firstTier = 11011010, secondTier = 11011020;
  wear(ofFirstRecharge, PACKAGE_TYPE_RXSZ, POSITION_WEAPON);
  EXPECT_FALSE(weapon().isWorn()) << "a weapon of the first recharge doesn't count";
  EXPECT_EQ(weapon().made, firstTier);

  constexpr i64 shard = 60032002, stone = 60032004;  // for forging, and for stars
  own().give(shard, 100);
  own().give(stone, 500);
  step(0.5);
  sendPieceStep(weapon(), OfPlayer);
  step(0.5);
  ASSERT_EQ(worn(PACKAGE_TYPE_RXSZ, POSITION_WEAPON), firstTier);

  constexpr i64 starsOfTier = 6;  // the last one begins the next tier
  for (i64 star = 1; star <= starsOfTier; ++star) {
    const auto before = weapon();
    const i64 stones = count(stone);
    send<c2s::up_god_equip_star>(i64(PACKAGE_TYPE_RXSZ), before.item.item_id);
    step(0.5);
    EXPECT_EQ(count(stone), stones - before.cost().need);
    EXPECT_EQ(weapon().star, star % starsOfTier);
    EXPECT_EQ(weapon().level, star + 1);
  }
  EXPECT_EQ(worn(PACKAGE_TYPE_RXSZ, POSITION_WEAPON), secondTier);
}
TEST_F(LegendEquip, recyclingAWeaponReturnsTheStonesOfItsTier) {
  constexpr i64 secondTier = 11011020;
  EXPECT_EQ(getSBSJRecycling(secondTier, 0).need, 0) << "without a star in this tier, there is nothing to return";
  const auto rows = getStarRows(secondTier);  // the first seven lead to this tier, the next two to its first two stars
  EXPECT_EQ(getSBSJRecycling(secondTier, 2).need, rows[7].req_item_num + rows[8].req_item_num);
}
TEST_F(LegendEquip, bossesLeaveNoShardsOnceTheWeaponIsForged) {
  constexpr i64 shard = 60032002, boss = 1040200;
  constexpr i64 kills = 7;  // bosses drop seven kinds of material in turn, and shards are one of them
  constexpr i64 ofFirstRecharge = 11011000, forged = 11011010;
  const auto shardsFromKills = [&] {
    const i64 before = own().count(shard);
    for (i64 n = 0; n < kills; ++n)
      for (auto* kill : OnKill::inOrder()) kill->tell(session(), boss);
    return own().count(shard) - before;
  };
  wear(ofFirstRecharge, PACKAGE_TYPE_RXSZ, POSITION_WEAPON);
  EXPECT_GT(shardsFromKills(), 0);
  wear(forged, PACKAGE_TYPE_RXSZ, POSITION_WEAPON);
  EXPECT_EQ(shardsFromKills(), 0);
}

TEST_F(LegendEquip, firstRechargePiecesHaveTheirOwnStars) {
  constexpr i64 ofFirstRecharge = 11011000, forged = 11011010, shard = 60032001, costOfStar = 20;
  wear(ofFirstRecharge, PACKAGE_TYPE_RXSZ, POSITION_WEAPON);
  ASSERT_TRUE(own().take(shard, count(shard) - (costOfStar - 1)));
  step(0.5);
  EXPECT_FALSE(iscanUpstar({myself()}, POSITION_WEAPON));
  own().give(shard);
  step(0.5);
  EXPECT_TRUE(iscanUpstar({myself()}, POSITION_WEAPON));
  EXPECT_FALSE(iscanUpstar({myself()}, POSITION_ARMOR));
  EXPECT_EQ(getUpLZSZStarCostMetarilNum(ofFirstRecharge, 3).need, 3 * costOfStar);
  EXPECT_EQ(getUpLZSZStarCostMetarilNum(ofFirstRecharge, 7).need, 5 * costOfStar);  // there are only five stars
  EXPECT_EQ(getUpLZSZStarCostMetarilNum(forged, 3).need, 0);
  wear(forged, PACKAGE_TYPE_RXSZ, POSITION_WEAPON);
  EXPECT_FALSE(iscanUpstar({myself()}, POSITION_WEAPON));
}

TEST_F(LegendEquip, artifactsMergeWhetherWornOrNot) {
  constexpr i64 place = 3, first = 7031010, second = 7031020;  // two of the first artifact become one of the second
  const auto stepToSecond = [] { return stepOfTarget({myself()}, PACKAGE_TYPE_ZZZB, place, second); };
  setAttributes(session(), OfPlayer, {ROLEATTRIB_TURNPOST_LEVEL}, {1});  // artifacts require the first class change
  wear(first, PACKAGE_TYPE_ZZZB, place);
  EXPECT_EQ(stepToSecond().cost().have, 1);  // the worn artifact counts, too
  EXPECT_EQ(stepToSecond().cost().need, 2);
  own().give(first);
  step(0.5);
  ASSERT_TRUE(stepToSecond().isReady());
  sendPieceStep(stepToSecond(), OfPlayer);
  step(0.5);
  EXPECT_EQ(worn(PACKAGE_TYPE_ZZZB, place), second);
  EXPECT_EQ(count(first), 0);

  own().give(first);
  step(0.5);
  EXPECT_FALSE(stepToSecond().isReady());
  const Item single = stepToSecond().item;
  send<c2s::item_upgrade>(i64(PACKAGE_TYPE_NORMAL), single.item_id, List{single.item_id}, OfPlayer);  // can't merge with itself
  step(0.5);
  EXPECT_EQ(count(first), 1);
  own().give(first);
  step(0.5);
  sendPieceStep(stepToSecond(), OfPlayer);
  step(0.5);
  EXPECT_EQ(count(first), 0);
  EXPECT_EQ(count(second), 1);
}

TEST_F(LegendEquip, duplicatesAreNotWantedAndCanBeRecycled) {
  const i64 first = getMainPlayerEquip(SuitExchange::DH_item_types[0]);
  const auto offer = [] { return SuitExchange({myself()}, SuitExchange::kinds[0]).steps.front(); };
  wear(first, PACKAGE_TYPE_RXSZ, getEquipPosByItemType(first));
  own().give(offer().cost().itemtype, 100);
  step(0.3);
  EXPECT_TRUE(offer().isReady());
  EXPECT_FALSE(offer().invites());
  EXPECT_TRUE(isRecyclable(myself(), first));
}
TEST_F(LegendEquip, eachPieceOfAPairIsWantedOnce) {
  const i64 leftPiece = getMainPlayerEquip(11061010);
  const i64 rightPiece = getMainPlayerEquip(11071010);
  const auto isWanted = [](i64 piece) {
    const auto exchange = SuitExchange({myself()}, SuitExchange::kinds[0]);
    return std::ranges::find(exchange.steps, piece, &SuitExchange::Offer::made)->invites();
  };
  const auto freePlace = [&](i64 place) { own().remove(own().packages().at(PACKAGE_TYPE_RXSZ).at(place), 1); };
  constexpr i64 material = 60032006;
  own().give(material, 100);
  freePlace(POSITION_HAND_L);
  step(0.3);
  EXPECT_TRUE(isWanted(leftPiece));

  wear(leftPiece, PACKAGE_TYPE_RXSZ, POSITION_HAND_L);
  freePlace(POSITION_HAND_R);
  step(0.3);
  EXPECT_FALSE(isWanted(leftPiece)) << "the right hand needs another piece";
  EXPECT_TRUE(isWanted(rightPiece));
}
TEST_F(LegendEquip, pieceForALaterTurnIsNotWanted) {
  constexpr i64 turnsNeeded = 8;  // how many turns of reincarnation the player must have made to wear the piece
  const auto& creators = SuitExchange::kinds[2];
  const auto offer = [&] { return SuitExchange({myself()}, creators).steps.front(); };
  own().give(offer().cost().itemtype, 100);
  for (i64 turns : {turnsNeeded - 1, turnsNeeded}) {
    setTurns(session(), OfPlayer, turns);
    step(0.3);
    EXPECT_EQ(offer().invites(), turns == turnsNeeded) << turns;
  }
}
/// There are artifacts for ten places, but the page raises only some of them. The suit must ask for no others.
TEST_F(LegendEquip, artifactSuitCountsOnlyPlacesThatCanRise) {
  const auto& kind = *std::ranges::find(PieceChains::kinds, "xiyouXY", &PieceChains::Kind::view);
  const auto places = std::size(kind.places) - size_t(std::ranges::count(kind.places, 0));  // 0 ends the list
  ASSERT_EQ(suitSize(ITEM_SORT_ZZZB), i64(places));
  for (i64 place = 1; place <= suitSize(ITEM_SORT_ZZZB); ++place)
    wear(getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, place, 2), PACKAGE_TYPE_ZZZB, place);
  EXPECT_EQ(the<BagController>().getSuitLvByType(ITEM_SORT_ZZZB), 2);
}
TEST_F(LegendEquip, artifactsWithoutANextLevelCanBeRecycled) {
  for (i64 place = 1; place <= 10; ++place) {
    const i64 first = getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, place, 1);
    const bool hasNextLevel = place <= suitSize(ITEM_SORT_ZZZB);  // the suit consists of the artifacts that can rise
    EXPECT_EQ(isRecyclable(myself(), first), !hasNextLevel) << place;
  }
}
TEST_F(LegendEquip, ringsGiveWhatTheirNamesSay) {
  constexpr std::pair<i64, Attr> rings[] = {{4020010, Attr::def_max}, {4030010, Attr::def_max}, {4040010, Attr::atk_max},
                                            {4050010, Attr::def_max}, {4070010, Attr::def_max}, {4080010, Attr::atk_max}};
  for (auto [first, gives] : rings)
    for (i64 ring = first; const auto row = getItemData(ring); ring += 10)
      EXPECT_GT(sumOfAttributes(row->attribute_id, Warrior)[gives], 0) << row->name;
}
TEST_F(LegendEquip, heroWearsRingSuits) {
  constexpr i64 first = 4010010, fourth = 4040010, suit = 40101;
  const auto isWhole = [&] { return std::ranges::count(getWholeSuits(myself(), OfHero), suit, [](auto& whole) { return whole->id; }) > 0; };
  wear(first, PACKAGE_TYPE_HERO_RING, 1);
  EXPECT_FALSE(isWhole());
  wear(fourth, PACKAGE_TYPE_RING, 4);
  own().give(fourth);
  step(0.5);
  the<BagController>().equipPutOn(the<BagController>().getItemDataByTypeId(fourth).front());  // for the hero: the player already wears one
  step(0.5);
  EXPECT_EQ(worn(PACKAGE_TYPE_HERO_RING, 4), fourth);
  EXPECT_TRUE(isWhole());
}
/// Bosses drop artifacts until the player and the hero have two each. Further bosses drop the essence of which artifacts are made.
TEST_F(LegendEquip, bossesLeaveArtifactsForThePlayerAndTheHero) {
  const auto artifactFor = [](const CharacterData& who) {
    constexpr i64 place = 1, level = 1;
    return getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, place, level, {who.job, who.sex});
  };
  const i64 ofPlayer = artifactFor(the<MainPlayData>());
  const i64 ofHero = artifactFor(the<MainHeroData>());
  ASSERT_NE(ofPlayer, ofHero);
  const i64 essence = getItemFormulaData(ofPlayer)->req_id[0];
  const i64 essenceBefore = count(essence);
  const auto beatBosses = [&](int times) {
    constexpr i64 boss = 7210200;
    for (int n = 0; n < times; ++n)
      for (auto* kill : OnKill::inOrder()) kill->tell(session(), boss);
    step(0.5);
  };
  ASSERT_TRUE(own().take(ofPlayer, count(ofPlayer)));  // bosses drop fewer to a player who already has some

  beatBosses(4);
  EXPECT_EQ(count(ofPlayer), 2);
  EXPECT_EQ(count(ofHero), 2);

  beatBosses(200);
  EXPECT_EQ(count(ofHero), 2) << "more of them would fill the bag";
  EXPECT_GT(count(essence), essenceBefore + 1000);
}

/// In a full bag, a rare piece takes the cell of an ordinary sword.
TEST_F(LegendEquip, fullBagLosesNoLootOfBosses) {
  constexpr i64 boss = 23030200, sword = 1011110;  // this boss also drops soul bones
  const i64 artifact = getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, 1, 1, {the<MainPlayData>().job, the<MainPlayData>().sex});
  Belongings bag(session());
  ASSERT_TRUE(bag.take(artifact, bag.count(artifact)));  // bosses drop none to a player who has two
  while (bag.freeCell()) bag.give(sword);
  const auto beatBoss = [&](int times) {
    for (int n = 0; n < times; ++n)
      for (auto* kill : OnKill::inOrder()) kill->tell(session(), boss);
  };
  const auto holds = [&](PackageType package, ItemSort sort) {
    return std::ranges::any_of(bag.packages().at(package), [=](auto& at) { return getNewItemType(at.second.item_type) == sort; });
  };
  beatBoss(2);
  for (const auto sort : {ITEM_SORT_ZZZB, ITEM_SORT_BONE}) EXPECT_TRUE(holds(PACKAGE_TYPE_NORMAL, sort)) << sort;
  EXPECT_TRUE(holds(PACKAGE_TYPE_BOSS_PRIZE_STORAGE, ITEM_SORT_MWZB)) << "inscriptions are as common as swords, and wait outside";
  beatBoss(200);
  EXPECT_LE(bag.count(artifact), 2) << "more of them would fill the bag";
}
TEST_F(LegendEquip, suitCountsOnlyWhileItIsComplete) {
  const auto wards = [] { return the<MainPlayData>().attributes[Attr::sp_reduce]; };  // only the suit of guardians raises this attribute
  const double bare = wards();
  const auto putOn = [&](i64 place) {
    const i64 type = getTheLegendEquipIdByRules(ITEM_SORT_WARD_WINGS, place, 1, {});
    own().give(type);
    step(0.5);
    const i64 piece = the<BagController>().getItemsById(type).front();
    send<c2s::put_on_equip>(piece, i64(PACKAGE_TYPE_WARD_WINGS), place);
    step(0.5);
    return piece;
  };
  putOn(3);  // the suit has four pieces, and the character wears the first two from the start
  EXPECT_EQ(wards(), bare);
  const i64 fourth = putOn(4);
  EXPECT_GT(wards(), bare);
  send<c2s::take_off_equip>(fourth);
  step(0.5);
  EXPECT_EQ(wards(), bare);
}
/// The window of the skill promises more damage for the suit's next level, so the skill must do more.
TEST_F(LegendEquip, skillOfTheGodSuitGrowsWithTheSuit) {
  const auto harmWearing = [this](i64 tier) {
    for (i64 place : {POSITION_WEAPON, POSITION_ARMOR})
      wear(getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, place, tier), PACKAGE_TYPE_RXSZ, place);
    return blowFactorOfSuits(myself(), OfPlayer);
  };
  const double first = harmWearing(1);
  open(Open::LZLegendSkillView{});
  const auto effectIn = [this](const char* part) {
    const std::string words = text("LZLegendSkillView", part);
    return words.substr(words.rfind("<br/>"));
  };
  EXPECT_NE(effectIn("current"), effectIn("next"));
  EXPECT_GT(harmWearing(2), first);
}

/// A newly made piece is worn at once, and the worse one goes into the bag.
TEST_F(LegendEquip, newPieceReplacesAWorseOne) {
  const auto make = [&](i64 type) {
    constexpr i64 essence = 60036101;
    own().give(YuanBao, 5000);
    own().give(essence, 200);
    step(0.5);
    sendPieceStep(stepOfTarget({myself()}, PACKAGE_TYPE_SXZB, getEquipPosByItemType(type), type), OfPlayer);
    step(0.5);
  };
  const auto zodiac = [](i64 place, i64 level) { return getTheLegendEquipIdByRules(ITEM_SORT_SXZB, place, level); };
  constexpr i64 turnsOfSixth = 12;
  setTurns(session(), OfPlayer, turnsOfSixth);
  for (i64 place = 1; place <= 11; ++place) wear(zodiac(place, 5), PACKAGE_TYPE_SXZB, place);
  make(zodiac(2, 6));
  EXPECT_EQ(worn(PACKAGE_TYPE_SXZB, 2), zodiac(2, 5));  // refused: one piece of the fifth level is missing
  wear(zodiac(12, 5), PACKAGE_TYPE_SXZB, 12);
  make(zodiac(2, 6));
  EXPECT_EQ(worn(PACKAGE_TYPE_SXZB, 2), zodiac(2, 6));
  EXPECT_EQ(count(zodiac(2, 5)), 1);
  make(zodiac(2, 6));  // refused: it is no better than the worn one
  EXPECT_EQ(count(zodiac(2, 6)), 1);
}
