#include "core/data/config.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/fitted.h"
#include "localserver/growth.h"
#include "localserver/useitem.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/character/Experience.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/item/gift.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/Scene/SceneController.h"
#include "seen.h"
#include "veteran.h"

namespace {
struct GiftItemTypeData {
  i64 sort;
};
struct UsedItems : Playing {
  UsedItems() { login(Warrior, 300); }
  void use(i64 item_type, i64 num = 1) {
    Belongings(session()).give(item_type, num);
    step(0.5);
    auto& bag = the<BagController>();
    bag.useItem(*bag.getItemDataByItemId(bag.getItemsById(item_type).front()), num);
    step(0.5);
    EXPECT_EQ(bag.getItemCount(item_type), 0);
  }
  static bool isKnown(i64 item_type) {
    return table<GiftItemTypeData>().find(item_type) || ruleFor<UseItem>(item_type) || ruleFor<UseUnspentItem>(item_type) ||
           ask(Ask::chooseFromGift{0, item_type}) || ask(Ask::useCard{item_type});
  }
};
struct Boxes : Playing {
  BagController& bag = the<BagController>();
  Boxes() { login(); }
  void use(i64 type, i64 num = 1) {
    Belongings(session()).give(type, num);
    step(0.1);
    bag.useItem(bag.getItemDataByTypeId(type).at(0), num);
    step(0.1);
  }
};
}  // namespace

TEST_F(Boxes, openInAFullBagIfTheyNeedNoRoom) {
  constexpr i64 yuanbaoPack = 60012004, equipment = 60016403, wine = 60021046, bloodCrystal = 60042002, sword = 1011110;
  Belongings own(session());
  own.give(yuanbaoPack, 2);
  own.give(equipment, 2);
  own.give(wine, 2);
  own.give(bloodCrystal, 2);
  while (own.freeCell()) own.give(sword);
  step(0.1);
  const auto open = [&](i64 type) {
    bag.useItem(bag.getItemDataByTypeId(type).at(0), 1);
    step(0.1);
  };
  const i64 had = own.money(YuanBao);
  open(yuanbaoPack);
  EXPECT_EQ(own.money(YuanBao), had + 10000);
  open(equipment);
  EXPECT_EQ(bag.getItemCount(equipment), 2);       // the bag has no room for what the box holds
  for (i64 holdsNothing : {wine, bloodCrystal}) {  // they give points, which need no room
    open(holdsNothing);
    EXPECT_EQ(bag.getItemCount(holdsNothing), 1) << holdsNothing;
  }
  open(yuanbaoPack);  // the last one, which frees its cell
  open(equipment);
  EXPECT_EQ(bag.getItemCount(equipment), 1);
}
/// Two features may each have a rule for the same sort of pieces: all of them count.
TEST_F(UsedItems, piecesMustMeetAllRulesOfTheirSort) {
  constexpr i64 ring = 4010010;
  const auto can = [] { return mayWear(myself(), OfPlayer, {.item_type = ring}); };
  const WornOnlyIf allows{ITEM_SORT_SPECIAL_RING, [](const PlayerFacts&, bool, i64) { return Can(); }};
  EXPECT_TRUE(can());
  const WornOnlyIf refuses{ITEM_SORT_SPECIAL_RING, [](const PlayerFacts&, bool, i64) { return Can("尚未开启"); }};
  const WornOnlyIf allowsToo{ITEM_SORT_SPECIAL_RING, [](const PlayerFacts&, bool, i64) { return Can(); }};
  EXPECT_EQ(can().why, "尚未开启");
}
TEST_F(UsedItems, wheelsOpenOneAfterAnother) {
  const List keys{60021050, 60021051};
  goToTown();
  Belongings own(session());
  for (auto& [cell, item] : std::map(own.packages().at(PACKAGE_TYPE_NORMAL))) own.remove(item, item.item_num);
  for (i64 key : keys) own.give(key);
  const auto isOffered = [this] {
    for (; comes("ChangeTipView"); click("ChangeTipView", "closeBtn"))  // other offers come first
      if (text("ChangeTipView", "title") == "快捷使用") return true;
    return false;
  };
  for (size_t left = keys.size(); left > 0; --left) {
    ASSERT_TRUE(isOffered()) << left;
    click("ChangeTipView", "btnOk");
    step(0.5);
    ASSERT_TRUE(isOpen("TreasureBoxView"));
    click("TreasureBoxView", "btnEnter");  // turns the wheel, until the button says 确定
    for (int second = 0; second < 20 && text("TreasureBoxView", "btnEnter") != "确  定"; ++second) step(1);
    click("TreasureBoxView", "btnEnter");
  }
  for (i64 key : keys) EXPECT_EQ(own.count(key), 0) << key;
}
TEST_F(UsedItems, lastingCharmsAreNotOffered) {
  constexpr i64 pill = 60011902, charm = 60011101;
  goToTown();
  auto& bag = the<BagController>();
  for (i64 type : {pill, charm}) Belongings(session()).give(type, 2);
  step(0.3);
  for (int offers = 0; bag.getItemCount(pill) && offers < 5; ++offers) {
    ASSERT_TRUE(comes("ChangeTipView"));
    click("ChangeTipView", "btnOk");
    step(0.5);
  }
  EXPECT_EQ(bag.getItemCount(pill), 0);
  EXPECT_EQ(bag.getItemCount(charm), 2);
  the<TipController>().showItemCommTips(bag.getItemDataByTypeId(charm).at(0));
  click("ItemTipView", "btnRight");
  step(0.5);
  EXPECT_EQ(bag.getItemCount(charm), 1) << "one press has used up more than one, though each works for an hour";
}
/// Items that work for some time must be used one by one. Otherwise one press would use up twenty wines that each work for an hour, and
/// leave a single hour.
TEST_F(UsedItems, lastingItemsAreUsedOneByOne) {
  for (auto& row : table<ItemTypeData>().all())
    if (row.desc.find("小时内") != row.desc.npos || row.desc.find("分钟内") != row.desc.npos)
      EXPECT_FALSE(changeTipController::isUsedUpAtOnce(row.id))
          << row.id << " " << row.name << " works for a time: it needs a KeptForLater (shared/tips/changeTipController.h)";
}
TEST_F(UsedItems, everyUseButtonDoesSomething) {
  for (auto& row : table<ItemTypeData>().all())
    if (!isMoney(row.id) && getNewItemType(row.id) == NEW_ITEM_TYPE_ITEM && !row.use_bottom && row.use_jump.empty())
      EXPECT_TRUE(isKnown(row.id)) << row.id << " " << row.name << ": a material has use_bottom 1, a gift a row of GiftItemTypeData, "
                                   << "all else a UseItem (localserver/useitem.h)";
  constexpr i64 nextTitle = 60360350;
  EXPECT_TRUE(isKnown(nextTitle)) << "a new title needs only its row";
}
TEST_F(UsedItems, eachItemHasOnlyOneRule) {
  for (auto& row : table<ItemTypeData>().all()) {
    const auto applies = [&](auto* rule) { return row.id >= rule->first && row.id <= rule->last; };
    EXPECT_LE(std::ranges::count_if(UseItem::inOrder(), applies) + std::ranges::count_if(UseUnspentItem::inOrder(), applies), 1)
        << row.id << " " << row.name;
  }
}
TEST_F(UsedItems, everyBoxHasAButtonToOpenIt) {
  for (auto& row : table<ItemTypeData>().all()) {
    const bool isBox = row.desc.starts_with("打开"), isMaterial = row.use_bottom, leadsToPage = !row.use_jump.empty();
    if (isBox) EXPECT_TRUE(!isMaterial || leadsToPage) << row.id << " " << row.name;
  }
}

TEST_F(UsedItems, inscriptionsLeadToTheirPage) {
  constexpr i64 inscription = 3021002, guildTreasure = 26011010;
  for (const i64 type : {inscription, guildTreasure}) {
    Belongings(session()).give(type, 1);
    step(0.1);
    the<TipController>().showItemCommTips(the<BagController>().getItemDataByTypeId(type).at(0));
    EXPECT_EQ(widget("ItemTipView", "btnRight").visible, type == inscription);
    if (type == inscription) click("ItemTipView", "btnRight");
  }
  EXPECT_TRUE(isOpen("MingWenView"));
}
TEST_F(UsedItems, aGiftWithAChoiceOpensFromItsTip) {
  constexpr i64 inscriptionsToChoose = 60039101;
  Belongings(session()).give(inscriptionsToChoose, 1);
  step(0.1);
  the<TipController>().showItemCommTips(the<BagController>().getItemDataByTypeId(inscriptionsToChoose).at(0));
  click("ItemTipView", "btnRight");
  EXPECT_TRUE(isOpen("MingWenSelfSelectionView"));
}
TEST_F(UsedItems, onePressUsesUpAHeap) {
  int heaps = 0;
  for (auto& row : table<ItemTypeData>().all()) {
    if (isMoney(row.id) || !changeTipController::isUsedUpAtOnce(row.id)) continue;
    Belongings own(session());
    emptyBag(session());
    own.give(row.id, 3);
    step(0.1);
    const auto heap = the<BagController>().getItemDataByTypeId(row.id);
    ASSERT_FALSE(heap.empty()) << row.id << " " << row.name;
    the<TipController>().showItemCommTips(heap.front());
    click("ItemTipView", "btnRight");
    step(0.1);
    EXPECT_EQ(own.count(row.id), 0) << row.id << " " << row.name;
    ++heaps;
  }
  EXPECT_GT(heaps, 80);
}

TEST_F(UsedItems, pillsHoldCultivationForPlayerAndHero) {
  const auto cultivation = [](ModuleType of) { return myself().numbers(of)[SAMSARA_EXP]; };
  for (auto [pill, module, holds] :
       {std::tuple<i64, ModuleType, i64>{60014004, MODULE_TYPE_SAMSARA, 60}, {60014104, MODULE_TYPE_HERO_SAMSARA, 60}}) {
    const i64 before = cultivation(module);
    use(pill, 2);
    EXPECT_EQ(text("FloatingTips", "line_1.lab"), ::text("使用了%s×2", getItemName(pill)));
    the<ViewManager>().close("FloatingTips");
    EXPECT_EQ(cultivation(module), before + 2 * holds);
  }
}

TEST_F(Boxes, holdThingsThatExist) {
  for (i64 box : {60016403, 60016404, 60016414, 60017001, 60017009, 60039002, 60039013, 60110113, 60320003, 60340001}) {
    for (int times = 0; times < 10; ++times) use(box);
    EXPECT_EQ(bag.getItemCount(box), 0) << box;
    Belongings own(session());
    const auto all = bag.getItemDatasByPackageType();
    for (auto& [cell, item] : all) {
      EXPECT_TRUE(getItemData(item.item_type)) << item.item_type << " of " << box;
      if (const Item* there = own.find(item.item_id); there && judge_is_equip(item)) own.remove(*there, 1);
    }
  }
}
TEST_F(Boxes, holdHotBloodPiecesThatCanBeRaised) {
  constexpr i64 weapon = 11010010, mask = 11030010, shield = 11110050;
  const auto given = [&](i64 type) { return fittedTo(session(), type, playerOf(session())); };
  for (i64 type : {weapon, mask}) {
    EXPECT_EQ(getJobByItemType(given(type)), playerOf(session()).job);
    EXPECT_EQ(getItemName(given(type)), getItemName(type));
  }
  EXPECT_TRUE(getItemUpgradeData(given(mask)));
  EXPECT_EQ(given(shield), shield) << "it fits everybody, and needs no other form";
}
/// Players can buy such a box when they already wear better pieces: then it helps their hero.
TEST_F(Boxes, helpTheHeroOfAWellEquippedPlayer) {
  for (auto [box, sort, package] : {std::tuple<i64, ItemSort, PackageType>{60320003, ITEM_SORT_HORSE, PACKAGE_TYPE_HORSE},
                                    {60340001, ITEM_SORT_WINGS, PACKAGE_TYPE_WINGS}}) {
    const i64 pieces = suitSize(sort);
    for (i64 position = 1; position < pieces; ++position)
      Belongings(session()).put(
          {.item_type = getTheLegendEquipIdByRules(sort, position, 3, playerOf(session())), .grid = position, .package_type = package});
    use(box);
    for (i64 position = 1; position <= pieces; ++position) {
      const Wearer wearer = position < pieces ? heroOf(session()) : playerOf(session());
      EXPECT_EQ(Belongings(session()).count(getTheLegendEquipIdByRules(sort, position, 1, wearer)), 1) << position << " of " << box;
    }
    use(box);  // the bag holds the player's piece for the last place already, so this one is for the hero
    EXPECT_EQ(Belongings(session()).count(getTheLegendEquipIdByRules(sort, pieces, 1, heroOf(session()))), 1) << box;
  }
}
/// Even the lowest of these boxes must hold pieces as good as the player's level allows: otherwise players of high levels would open them
/// in vain.
TEST_F(Boxes, holdEquipmentForThePlayersLevel) {
  const i64 level = the<MainPlayData>().getAllLevel();
  for (i64 box : {60016403, 60039002})
    for (i64 position = 1; position <= POSITION_RING_R; ++position) {
      const i64 best = bestPieceFor(playerOf(session()), position, level), before = bag.getItemCount(best);
      use(box);
      EXPECT_GT(bag.getItemCount(best), before) << getItemName(best);
    }
}
TEST_F(Boxes, piecesForHeroesFitTheHero) {
  constexpr i64 costume = 9011010, boss = 20700210, field = 105;
  ASSERT_NE(the<MainHeroData>().job, the<MainPlayData>().job);
  const auto fits = [](i64 type) { return checkEquipBelong({.item_type = type}, the<MainHeroData>()); };
  givePrizes(session(), List{costume}, List{1});
  step(0.1);
  const i64 given = getItemsByEquipType(ITEM_SORT_HERO_SZ).at(0).item_type;
  EXPECT_TRUE(fits(given));
  EXPECT_EQ(awardsOf(List{costume}).at(0).item_type, given);  // windows show the same form
  int left = 0;
  for (int times = 0; times < 100; ++times) {
    World(session()).fight(field, std::array{Foes{boss}});
    World(session()).beatFoes(deadly);
    for (auto& drop : session().character.temporary<WorldState>().drops)
      if (isOfHeroAlone(drop.info.item_type)) {
        ++left;
        EXPECT_TRUE(fits(drop.info.item_type)) << drop.info.item_type;
      }
  }
  EXPECT_GT(left, 0);
}
TEST_F(Boxes, materialsAreNotUsedUp) {
  constexpr i64 mountPill = 60021031;
  const i64 pills = bag.getItemCount(mountPill);
  ASSERT_GT(pills, 0);
  bag.useItem(bag.getItemDataByTypeId(mountPill).at(0));
  step(0.1);
  EXPECT_EQ(bag.getItemCount(mountPill), pills);
}
TEST_F(Boxes, experienceRaisesTheLevel) {
  goToTown();  // where no kill adds to the experience
  const auto& me = the<MainPlayData>();
  const i64 level = me.level, before = me.exp;
  gainExperience(session(), 1);
  step(0.1);
  EXPECT_EQ(me.level, level);
  EXPECT_EQ(me.exp, before + 1);
  constexpr i64 greatestPill = 60011905;
  for (int pills = 0; me.level == level && pills < 100; ++pills) use(greatestPill);
  EXPECT_GT(me.level, level);
}
TEST_F(Boxes, experiencePillsAreWorthwhileAtAnyLevel) {
  constexpr i64 small = 60011902;
  const auto& me = the<MainPlayData>();
  for (const i64 level : {100, 200, 400}) {
    login(Warrior, level);
    goToTown();
    const i64 before = me.exp;
    use(small);
    EXPECT_GE(me.exp - before, 10 * expPerKill(session())) << level;
    EXPECT_EQ(me.level, level);
  }
  const auto levels = [&] { return double(me.level) + double(me.exp) / double(expToNextLevel(me.level)); };  // 7.5: halfway to level 8
  for (const i64 dearer : {small + 1, small + 2, small + 3}) {
    const double before = levels();
    use(dearer);
    EXPECT_GT(levels() - before, 0.1) << dearer;
  }
}
TEST_F(Boxes, experienceGoesToThePlayerOrTheHero) {
  goToTown();
  constexpr i64 own = 7, hero = 27, heroToo = 28;
  const i64 before = the<MainPlayData>().exp, heroBefore = the<MainHeroData>().exp;
  for (const i64 kind : {own, hero, heroToo}) Belongings(session()).give(kind, 100);
  step(0.1);
  EXPECT_EQ(the<MainPlayData>().exp, before + 100);
  EXPECT_EQ(the<MainHeroData>().exp, heroBefore + 200);
}
/// The hero can't rise above the player: further experience goes to the player. A hero who has paid with levels wins them back first.
TEST_F(Boxes, thePlayerGetsExperienceBeyondTheHerosLimit) {
  goToTown();
  constexpr i64 hero = 27, muchMoreThanALevel = 10'000'000'000;
  for (const bool isBehind : {false, true}) {
    if (isBehind) spendExperience(session(), OfHero, muchMoreThanALevel / 10);
    const i64 level = session().character.level;
    ASSERT_EQ(heroLevelOf(session()) < level, isBehind);
    Belongings(session()).give(hero, muchMoreThanALevel);
    EXPECT_GT(session().character.level, level) << isBehind;
    EXPECT_EQ(heroLevelOf(session()), session().character.level);
  }
}

TEST_F(Boxes, prizesWithoutRoomWaitInTheStorage) {
  constexpr i64 ring = 4010070;         // not an ordinary piece: a full bag would drop that for the next item
  World(session()).enterMap(mainTown);  // where no loot fills the bag
  step(0.5);
  emptyBag(session());
  Belongings own(session());
  while (own.freeCell()) own.give(ring);
  tipsSeen(*this);  // forgets earlier tips
  for (int purchases = 0; purchases < 2; ++purchases) {
    own.give(ring);
    step(0.5);
  }
  // Both rings went into the storage, but only the first one is announced.
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"背包已满，物品请从左下角“BOSS奖励”中取出"});
  const auto& waiting = bag.getItemDatasByPackageType(PACKAGE_TYPE_BOSS_PRIZE_STORAGE);
  ASSERT_EQ(waiting.size(), 2u);
  constexpr i64 chest = 60060003;
  for (int finds = 0; finds < 2; ++finds) own.give(chest, 5);
  step(0.1);
  EXPECT_EQ(waiting.size(), 3u);
  EXPECT_EQ(bag.getItemCount(chest, PACKAGE_TYPE_BOSS_PRIZE_STORAGE), 10);
  open(Open::GetWayView{.item_type = ring});
  click("GetWayView", "ways.0");
  EXPECT_TRUE(the<ViewManager>().isOpened("BossEqAwardCKView"));
  the<ViewManager>().closeAllTopUI();
  the<ViewManager>().open("BossEqAwardCKView");
  EXPECT_EQ(widget("BossEqAwardCKView", "items").children.size(), 2u);  // both rings in one place
  tipsSeen(*this);                                                      // forgets earlier tips
  for (size_t left = waiting.size(); left-- > 0;) {
    bag.sell(bag.getItemDataByTypeId(ring).at(0));
    step(0.1);
    click("BossEqAwardCKView", "btn_get");
    step(0.1);
    EXPECT_EQ(waiting.size(), left);
    EXPECT_EQ(bag.getItemCount(chest), 10);  // things that need little room come first
    EXPECT_EQ(tipsSeen(*this).size(), left > 0);
  }
  EXPECT_TRUE(widget("BossEqAwardCKView", "none").visible);
}
TEST_F(Boxes, rareItemsReplaceTheWeakestPieceInAFullBag) {
  constexpr i64 sword = 1011070, weaker = 1011030, token = 60630001, dragonSword = 13010010;  // shops sell token and dragonSword
  goToTown();
  Belongings own(session());
  own.give(weaker);
  own.give(weaker);
  while (own.freeCell()) own.give(sword);
  ASSERT_FALSE(own.count(token) || own.count(dragonSword));
  own.give(token, 40);
  own.give(dragonSword);
  step(0.5);
  EXPECT_EQ(bag.getItemCount(token), 40);
  EXPECT_EQ(bag.getItemCount(dragonSword), 1);
  EXPECT_EQ(bag.getItemCount(weaker, PACKAGE_TYPE_BOSS_PRIZE_STORAGE), 2);
  EXPECT_EQ(bag.getFreeCells(), 0);
}
TEST_F(Boxes, anInscriptionInTheStorageWaitsForACell) {
  constexpr i64 inscription = 3052001;  // isn't equipment, but needs a cell of its own all the same
  World(session()).enterMap(mainTown);
  Belongings own(session());
  while (own.freeCell()) own.give(inscription);
  own.store(PACKAGE_TYPE_TREASURE, inscription);
  step(0.5);
  tipsSeen(*this);  // forgets earlier tips
  send<c2s::treasure_storage_get>(bag.getItemDatasByPackageType(PACKAGE_TYPE_TREASURE).rbegin()->second.item_id);
  step(0.1);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"你背包已满，请整理"});
  EXPECT_EQ(bag.getItemCount(inscription, PACKAGE_TYPE_TREASURE), 1);
}
TEST_F(Boxes, aFullBagTakesItemsThatJoinAStack) {
  constexpr i64 stone = 60020001, jade = 60018001, helmet = 1031040, all = 0;
  Belongings own(session());
  own.give(stone);
  while (own.freeCell()) own.give(helmet);
  const auto left = [&] {
    send<c2s::treasure_storage_get>(all);
    step(0.1);
    return List{bag.getItemCount(helmet, PACKAGE_TYPE_TREASURE), bag.getItemCount(jade, PACKAGE_TYPE_TREASURE),
                bag.getItemCount(stone, PACKAGE_TYPE_TREASURE)};
  };
  own.store(PACKAGE_TYPE_TREASURE, helmet);
  own.store(PACKAGE_TYPE_TREASURE, jade, 3);
  own.store(PACKAGE_TYPE_TREASURE, stone, 5);
  EXPECT_EQ(left(), (List{1, 3, 0}));
  own.remove(bag.getItemDataByTypeId(helmet).front(), 1);
  EXPECT_EQ(left(), (List{1, 0, 0})) << "the last cell isn't used for the jades, which need only one";
}
TEST_F(Boxes, keysAndOrdersOpenChests) {
  constexpr i64 key = 60021050, order = 60021041;
  for (i64 opener : {order, key}) {
    use(opener);
    EXPECT_TRUE(the<ViewManager>().isOpened("TreasureBoxView")) << opener;
    the<ViewManager>().close("TreasureBoxView");
  }
}

TEST_F(UsedItems, aCharmRaisesExperienceForAnHour) {
  World(session()).enterMap(mainTown);  // where nothing else is killed
  step(0.5);
  const auto experienceOfAKill = [&] {
    constexpr i64 monster = 1050200;
    const i64 before = the<MainPlayData>().getAttr(ROLEATTRIB_EXP);
    for (auto* kill : OnKill::inOrder()) kill->tell(session(), monster);
    step(0.5);
    return the<MainPlayData>().getAttr(ROLEATTRIB_EXP) - before;
  };
  const i64 usual = experienceOfAKill();
  ASSERT_GT(usual, 0);
  constexpr i64 charm = 60011101;  // for four times as much experience
  use(charm);
  EXPECT_GT(experienceOfAKill(), 3 * usual);
  constexpr i64 moreExperience = 9;  // a row of StatusData
  const auto isShown = [] { return the<SceneController>().getMainPlayerVo()->HavaStatuBit(moreExperience); };
  goToTown();  // the charm is shown on a newly entered map, too
  step(1);
  EXPECT_TRUE(isShown());
  session().server.calendar.ahead += Time::hour + 1;
  EXPECT_EQ(experienceOfAKill(), usual);
}

TEST_F(UsedItems, sealsAreWorthMerit) {
  const i64 before = myself().owned(Merit);
  constexpr i64 seal = 60640001;
  use(seal, 2);
  EXPECT_EQ(myself().owned(Merit), before + 1000);
}

TEST_F(UsedItems, aScrollLeadsToTheCity) {
  World(session()).enterField();
  constexpr i64 wayHome = 60021043;
  use(wayHome);
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
}
TEST_F(UsedItems, potionsAndScrollsAreNotSpentForNothing) {
  constexpr i64 potion = 60015201, wayHome = 60021043;
  auto& bag = the<BagController>();
  goToTown();
  for (i64 type : {potion, wayHome}) {
    Belongings(session()).give(type, 2);
    step(0.1);
    bag.useItem(bag.getItemDataByTypeId(type).at(0), 1);
    step(0.1);
    EXPECT_EQ(bag.getItemCount(type), 2) << getItemName(type);
  }
  const auto drink = [&] {
    bag.useItem(bag.getItemDataByTypeId(potion).at(0), 1);
    step(0.1);
    return bag.getItemCount(potion);
  };
  World(session()).hurtPlayer(10);
  EXPECT_EQ(drink(), 1);
  EXPECT_EQ(World(session()).lifeOfPlayer(), 1);
  World(session()).hurtPlayer(deadly);
  EXPECT_EQ(drink(), 1);  // a dead player can't drink
}
