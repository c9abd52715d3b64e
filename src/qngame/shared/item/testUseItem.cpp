/*
 * Plays through what happens when items are used, given or found: a test logs a character in, puts
 * things into the server's Belongings, lets time pass with step(), and then looks at the client's
 * bag, windows and tips. Checks of the client come after step(), since that is when the server's
 * changes reach it. Some tests walk the whole item table instead, looking for rows whose use has
 * no rule, too many rules or no button. UsedItems plays a warrior of level 300; Boxes takes the
 * default login and adds helpers for full bags.
 */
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
  // Gives the items on the server, waits until the client has them, and uses them in one go. It
  // expects none to be left, so it suits only items that are used up completely and that the bag
  // didn't hold before.
  void use(i64 item_type, i64 num = 1) {
    Belongings(session()).give(item_type, num);
    step(0.5);
    auto& bag = the<BagController>();
    bag.useItem(*bag.getItemDataByItemId(bag.getItemsById(item_type).front()), num);
    step(0.5);
    EXPECT_EQ(bag.getItemCount(item_type), 0);
  }
  /// Whether the server can use the item up, or the client has a window for it. Such a window opens, but uses nothing up by itself.
  static bool isKnown(i64 item_type) {
    const bool serverUsesIt =
        table<GiftItemTypeData>().find(item_type) || ruleFor<UseItem>(item_type) || ruleFor<UseUnspentItem>(item_type);
    // The question about gifts takes an item id as well as a type. Here no real item is at hand,
    // only a row of the table.
    constexpr i64 noItem = 0;
    return serverUsesIt || ask(Ask::chooseFromGift{noItem, item_type}) || ask(Ask::useCard{item_type});
  }
};
// Unlike its namesake in UsedItems, use() here expects nothing about what is left, so that tests
// can also cover uses that the server refuses.
struct Boxes : Playing {
  BagController& bag = the<BagController>();
  Boxes() { login(); }
  void use(i64 type, i64 num = 1) {
    Belongings(session()).give(type, num);
    step(0.1);
    bag.useItem(bag.getItemDataByTypeId(type).at(0), num);
    step(0.1);
  }
  /// Leaves nothing in the bag but this kind of equipment, in every cell.
  void fillBagWith(i64 piece) {
    World(session()).enterMap(mainTown);  // where no loot comes into the bag
    step(0.5);
    emptyBag(session());
    // The loop ends only if each gift takes a cell of its own, so the piece must be something that
    // doesn't stack.
    Belongings own(session());
    while (own.freeCell()) own.give(piece);
  }
  void giveTwoRings() {
    // The rings come one after the other with a pause between them, so that a tip for the second
    // would be seen as a separate one.
    for (int rings = 0; rings < 2; ++rings) {
      Belongings(session()).give(rareRing);
      step(0.5);
    }
  }
  void giveTenChests() {
    for (int gifts = 0; gifts < 2; ++gifts) Belongings(session()).give(chest, 5);  // two gifts, which must end up in one stack
    step(0.1);
  }
  static constexpr i64 chest = 60060003;
  static constexpr i64 rareRing = 4010070;  // a full bag drops common pieces to make room for better items, but never this ring
};
}  // namespace

TEST_F(Boxes, openInAFullBagIfTheyNeedNoRoom) {
  constexpr i64 yuanbaoPack = 60012004, equipment = 60016403, wine = 60021046, bloodCrystal = 60042002, sword = 1011110;
  Belongings own(session());
  // Two of each, because opening one then leaves its stack in place and the bag stays full. A
  // single pack would free its cell, and the equipment box would open too early.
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
  EXPECT_EQ(bag.getItemCount(equipment), 2);      // the bag has no room for what the box holds
  for (i64 givesPoints : {wine, bloodCrystal}) {  // these need no room
    open(givesPoints);
    EXPECT_EQ(bag.getItemCount(givesPoints), 1) << givesPoints;
  }
  open(yuanbaoPack);  // the last one, which frees its cell
  open(equipment);
  EXPECT_EQ(bag.getItemCount(equipment), 1);
}
/// Two features may each have a rule for the same sort of pieces: all of them count.
TEST_F(UsedItems, piecesMustMeetAllRulesOfTheirSort) {
  constexpr i64 ring = 4010010;
  const auto can = [] { return mayWear(myself(), OfPlayer, {.item_type = ring}); };
  // Declaring the object is what adds the rule; the variable isn't used again. It must therefore
  // be a named local that lives on while can() is asked.
  const WornOnlyIf allows{ITEM_SORT_SPECIAL_RING, [](const PlayerFacts&, bool, i64) { return Can(); }};
  EXPECT_TRUE(can());
  // The refusal stands between two rules that allow the ring. A check that stopped at the first
  // rule, or let the last one decide, would wrongly answer yes.
  const WornOnlyIf refuses{ITEM_SORT_SPECIAL_RING, [](const PlayerFacts&, bool, i64) { return Can("尚未开启"); }};
  const WornOnlyIf allowsToo{ITEM_SORT_SPECIAL_RING, [](const PlayerFacts&, bool, i64) { return Can(); }};
  EXPECT_EQ(can().why, "尚未开启");
}
TEST_F(UsedItems, wheelsOpenOneAfterAnother) {
  const List keys{60021050, 60021051};
  goToTown();
  Belongings own(session());
  // Walks over a copy of the package, since remove() changes the original during the loop. With an
  // empty bag, fewer other items can bring up offers of their own.
  for (auto& [cell, item] : std::map(own.packages().at(PACKAGE_TYPE_NORMAL))) own.remove(item, item.item_num);
  for (i64 key : keys) own.give(key);
  // Waits for an offer to use an item, and closes views with another title on the way. It gives up
  // when no further view comes.
  const auto isOffered = [this] {
    while (comes("ChangeTipView")) {
      if (text("ChangeTipView", "title") == "快捷使用") return true;
      click("ChangeTipView", "closeBtn");  // another offer has come first
    }
    return false;
  };
  // The count only limits the rounds and labels a failure: 2 means that the first wheel was not
  // offered, 1 the second.
  for (size_t left = keys.size(); left > 0; --left) {
    ASSERT_TRUE(isOffered()) << left;
    click("ChangeTipView", "btnOk");
    step(0.5);
    ASSERT_TRUE(isOpen("TreasureBoxView"));
    click("TreasureBoxView", "btnEnter");  // turns the wheel, until the button says 确定
    // Gives the wheel up to 20 seconds, and stops waiting as soon as the button has changed. The
    // next click then confirms the result instead of turning the wheel.
    for (int second = 0; second < 20 && text("TreasureBoxView", "btnEnter") != "确  定"; ++second) step(1);
    click("TreasureBoxView", "btnEnter");
    ASSERT_TRUE(comes("xunBaoAwardResult"));
    // If this window stayed open, the next round could take it for its own result.
    the<ViewManager>().close("xunBaoAwardResult");
  }
  for (i64 key : keys) EXPECT_EQ(own.count(key), 0) << key;
}
TEST_F(UsedItems, lastingCharmsAreNotOffered) {
  constexpr i64 pill = 60011902, charm = 60011101;
  goToTown();
  auto& bag = the<BagController>();
  for (i64 type : {pill, charm}) Belongings(session()).give(type, 2);
  step(0.3);
  // Accepts offers until the pills are gone, five at most, so that a pill which is never used up
  // fails the test instead of hanging it. Since the button is pressed for whatever is offered, an
  // offered charm would be used and missed in the count below.
  for (int offers = 0; bag.getItemCount(pill) && offers < 5; ++offers) {
    ASSERT_TRUE(comes("ChangeTipView"));
    click("ChangeTipView", "btnOk");
    step(0.5);
  }
  EXPECT_EQ(bag.getItemCount(pill), 0);
  EXPECT_EQ(bag.getItemCount(charm), 2);
  // The charm can still be used by hand from its tip, and then one press takes one of the two.
  the<TipController>().showItemCommTips(bag.getItemDataByTypeId(charm).at(0));
  click("ItemTipView", "btnRight");
  step(0.5);
  EXPECT_EQ(bag.getItemCount(charm), 1) << "one press has used up more than one, though each works for an hour";
}
/// Items that work for some time must be used one by one. Otherwise one press would use up twenty wines that each work for an hour, and
/// leave a single hour.
TEST_F(UsedItems, lastingItemsAreUsedOneByOne) {
  // Finds lasting items by their description, which says that they work within so many hours or
  // minutes. A new item with such wording is thus covered without being listed here.
  for (auto& row : table<ItemTypeData>().all())
    if (row.desc.find("小时内") != row.desc.npos || row.desc.find("分钟内") != row.desc.npos)
      EXPECT_FALSE(changeTipController::isUsedUpByOnePress(row.id))
          << row.id << " " << row.name << " works for a time: it needs a KeptForLater (shared/tips/changeTipController.h)";
}
TEST_F(UsedItems, everyUseButtonDoesSomething) {
  // Leaves out money, other sorts than plain items, materials (use_bottom is set) and items whose
  // button jumps to a page. For what remains, the button has to use the item, so something must
  // know how.
  for (auto& row : table<ItemTypeData>().all())
    if (!isMoney(row.id) && getNewItemType(row.id) == NEW_ITEM_TYPE_ITEM && !row.use_bottom && row.use_jump.empty())
      EXPECT_TRUE(isKnown(row.id)) << row.id << " " << row.name << ": a material has use_bottom 1, a gift a row of GiftItemTypeData, "
                                   << "all else a UseItem (localserver/useitem.h)";
  constexpr i64 nextTitle = 60360350;
  EXPECT_TRUE(isKnown(nextTitle)) << "a new title needs only its row";
}
TEST_F(UsedItems, eachItemHasOnlyOneRule) {
  for (auto& row : table<ItemTypeData>().all()) {
    // Both ends of a rule's range belong to it: rules for 10 to 20 and 20 to 30 would both apply
    // to 20.
    const auto applies = [&](auto* rule) { return row.id >= rule->first && row.id <= rule->last; };
    // Adds up the matches from both lists, so a UseItem and a UseUnspentItem for the same type
    // also count as a clash. No rule at all is fine here; everyUseButtonDoesSomething looks for
    // that.
    EXPECT_LE(std::ranges::count_if(UseItem::inOrder(), applies) + std::ranges::count_if(UseUnspentItem::inOrder(), applies), 1)
        << row.id << " " << row.name;
  }
}
TEST_F(UsedItems, everyBoxHasAButtonToOpenIt) {
  for (auto& row : table<ItemTypeData>().all()) {
    const bool isBox = row.desc.starts_with("打开");
    const bool isMaterial = row.use_bottom;
    const bool leadsToPage = !row.use_jump.empty();
    const bool hasButton = !isMaterial || leadsToPage;  // a material can't be used from the bag, but a button may lead to its page
    if (isBox) EXPECT_TRUE(hasButton) << row.id << " " << row.name;
  }
}

TEST_F(UsedItems, materialsLeadToTheirPage) {
  constexpr i64 inscription = 3021002, guildToken = 60015002, guildOrder = 60015011, mayaScroll = 60021048;
  // The first entry fixes the type of the list, and the others follow it. An empty page stands for
  // a material whose tip must offer no button.
  for (const auto& [type, page] :
       {std::pair(inscription, "MingWenView"), {guildToken, "GuildBossView"}, {guildOrder, "GuildView"}, {mayaScroll, ""}}) {
    Belongings(session()).give(type, 1);
    step(0.1);
    the<TipController>().showItemCommTips(the<BagController>().getItemDataByTypeId(type).at(0));
    // Reads the first character of the page's name: an empty string begins with the terminating
    // zero, which makes this false.
    const bool leadsToPage = *page;
    EXPECT_EQ(widget("ItemTipView", "btnRight").visible, leadsToPage) << type;
    if (!leadsToPage) continue;
    click("ItemTipView", "btnRight");
    EXPECT_TRUE(isOpen(page)) << page;
  }
}
TEST_F(UsedItems, aGiftWithAChoiceOpensFromItsTip) {
  // Presses the button in the tip instead of calling useItem(), and so covers the way from there
  // to the window for the choice.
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
    if (isMoney(row.id) || !changeTipController::isUsedUpByOnePress(row.id)) continue;
    Belongings own(session());
    // Starts each item with an empty bag, since the contents of earlier gifts would pile up and
    // could leave no room for the next heap.
    emptyBag(session());
    // Three are enough to tell a press that uses the whole heap from one that uses a single item,
    // which would leave two.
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
  // The loop passes over whatever isUsedUpByOnePress() denies, so without this a function that
  // always said no would pass the test.
  EXPECT_GT(heaps, 80);
}

TEST_F(UsedItems, pillsHoldCultivationForPlayerAndHero) {
  // Reads the number from the given module each time it is called. The player and the hero keep
  // theirs in different modules.
  const auto cultivation = [](ModuleType of) { return myself().numbers(of)[SAMSARA_EXP]; };
  for (auto [pill, module, holds] :
       {std::tuple<i64, ModuleType, i64>{60014004, MODULE_TYPE_SAMSARA, 60}, {60014104, MODULE_TYPE_HERO_SAMSARA, 60}}) {
    const i64 before = cultivation(module);
    use(pill, 2);
    EXPECT_EQ(text("FloatingTips", "line_1.lab"), ::text("使用了%s×2", getItemName(pill)));
    // Closes the tips so that the next pill's message stands in the first line again, where the
    // check looks for it.
    the<ViewManager>().close("FloatingTips");
    // Two pills of 60 must add 120, to the module that the pill is meant for.
    EXPECT_EQ(cultivation(module), before + 2 * holds);
  }
}

TEST_F(Boxes, holdThingsThatExist) {
  for (i64 box : {60016403, 60016404, 60016414, 60017001, 60017009, 60039002, 60039013, 60110113, 60320003, 60340001}) {
    for (int times = 0; times < 10; ++times) use(box);
    // All ten openings must have gone through: one that was refused for lack of room would leave
    // its box in the bag.
    EXPECT_EQ(bag.getItemCount(box), 0) << box;
    Belongings own(session());
    // A copy, because the client's package changes while pieces are taken out.
    const auto all = bag.getItemDatasByPackageType();
    for (auto& [cell, item] : all) {
      EXPECT_TRUE(getItemData(item.item_type)) << item.item_type << " of " << box;
      // The list comes from the client, while removal needs the server's own item. It is looked up
      // by id, and left alone if the server no longer has it.
      const Item* there = own.find(item.item_id);
      if (there && judge_is_equip(item)) own.remove(*there, 1);  // makes room in the bag for what the next boxes hold
    }
  }
}
TEST_F(Boxes, holdHotBloodPiecesInTheFormForTheJob) {
  constexpr i64 weapon = 11010010, mask = 11030010, shield = 11110050;
  const auto given = [&](i64 type) { return fittedTo(session(), type, playerOf(session())); };
  // Both types have 0 in the digit for the job: 11010010, where a piece for job 4 reads 11014000.
  // The fitted form must carry the player's job there and keep its name.
  for (i64 type : {weapon, mask}) {
    EXPECT_EQ(getJobByItemType(given(type)), playerOf(session()).job);
    EXPECT_EQ(getItemName(given(type)), getItemName(type));
  }
  EXPECT_TRUE(getItemUpgradeData(given(mask))) << "only in that form, a mask can be raised";
  EXPECT_EQ(given(shield), shield) << "it fits everybody, and needs no other form";
}
/// Players can buy a box of pieces when they already wear better ones: then the box helps their hero.
TEST_F(Boxes, helpTheHeroOfAWellEquippedPlayer) {
  for (auto [box, sort, package] : {std::tuple<i64, ItemSort, PackageType>{60320003, ITEM_SORT_HORSE, PACKAGE_TYPE_HORSE},
                                    {60340001, ITEM_SORT_WINGS, PACKAGE_TYPE_WINGS}}) {
    const i64 last = suitSize(sort);  // the only place where the player wears nothing
    // Dresses the player in pieces of level 3 everywhere but in the last place. The box holds
    // pieces of level 1, which are an improvement only where nothing is worn.
    for (i64 position = 1; position < last; ++position)
      Belongings(session()).put(
          {.item_type = getTheLegendEquipIdByRules(sort, position, 3, playerOf(session())), .grid = position, .package_type = package});
    use(box);
    // So the first box must give the hero's form for each place up to the last, and the player's
    // form for the last one alone.
    for (i64 position = 1; position <= last; ++position) {
      const Wearer wearer = position == last ? playerOf(session()) : heroOf(session());
      EXPECT_EQ(Belongings(session()).count(getTheLegendEquipIdByRules(sort, position, 1, wearer)), 1) << position << " of " << box;
    }
    use(box);  // the bag holds the player's piece for the last place already, so this one is for the hero
    EXPECT_EQ(Belongings(session()).count(getTheLegendEquipIdByRules(sort, last, 1, heroOf(session()))), 1) << box;
  }
}
/// Even the lowest of these boxes must hold pieces as good as the player's level allows: otherwise players of high levels would open them
/// in vain.
TEST_F(Boxes, holdEquipmentForThePlayersLevel) {
  const i64 level = the<MainPlayData>().getAllLevel();
  for (i64 box : {60016403, 60039002})
    for (i64 position = 1; position <= POSITION_RING_R; ++position) {
      const i64 best = bestPieceFor(playerOf(session()), position, level);
      // Counted anew for each position, since boxes opened for earlier positions may already have
      // brought this piece. Only a rise shows that the latest box held it.
      const i64 before = bag.getItemCount(best);
      use(box);
      EXPECT_GT(bag.getItemCount(best), before) << getItemName(best);
    }
}
// Asks the client's own check for equipment, with the hero as the wearer. Only the type is filled
// in.
static bool fitsHero(i64 piece) { return checkEquipBelong({.item_type = piece}, the<MainHeroData>()); }
TEST_F(Boxes, prizesForTheHeroFitTheHero) {
  constexpr i64 costume = 9011010;
  // If both had the same job, a piece made for the player would fit the hero as well, and the test
  // would prove nothing.
  ASSERT_NE(the<MainHeroData>().job, the<MainPlayData>().job);
  // The two lists run side by side: one costume of this type.
  giveAwards(session(), List{costume}, List{1});
  step(0.1);
  // Takes the type from what has arrived, since it may differ from the type that was awarded. The
  // windows and event pages below must name this same fitted form.
  const i64 given = getItemsByEquipType(ITEM_SORT_HERO_SZ).at(0).item_type;
  EXPECT_TRUE(fitsHero(given));
  EXPECT_EQ(awardsOf(List{costume}).at(0).item_type, given) << "windows should show the piece that the player gets";
  EXPECT_EQ(itemOf({costume, 1}).item_type, given) << "pages of events, too";
}
TEST_F(Boxes, lootForTheHeroFitsTheHero) {
  constexpr i64 boss = 20700210, field = 105;
  ASSERT_NE(the<MainHeroData>().job, the<MainPlayData>().job);
  int found = 0;
  for (int fights = 0; fights < 100; ++fights) {
    World(session()).fight(field, std::array{Foes{boss}});
    World(session()).beatFoes(deadly);
    // Looks at the drops on the server's field, so neither picking them up nor room in the bag
    // plays a part.
    for (auto& drop : session().character.temporary<WorldState>().drops) {
      const i64 piece = drop.info.item_type;
      if (!isOfHeroAlone(piece)) continue;
      ++found;
      EXPECT_TRUE(fitsHero(piece)) << piece;
    }
  }
  // Loot for the hero alone may be missing from a fight, and the loop skips all other drops. This
  // makes sure that at least one such piece was checked.
  EXPECT_GT(found, 0);
}
TEST_F(Boxes, materialsAreNotUsedUp) {
  constexpr i64 mountPill = 60021031;
  const i64 pills = bag.getItemCount(mountPill);
  // Nothing is given here: the test relies on a fresh character who already owns such pills.
  ASSERT_GT(pills, 0);
  bag.useItem(bag.getItemDataByTypeId(mountPill).at(0));
  step(0.1);
  EXPECT_EQ(bag.getItemCount(mountPill), pills);
}
TEST_F(Boxes, experienceRaisesTheLevel) {
  goToTown();  // where no kill adds to the experience
  // A reference, so the values read after step() are the new ones, while level and before keep the
  // old ones.
  const auto& me = the<MainPlayData>();
  const i64 level = me.level;
  const i64 before = me.exp;
  gainExperience(session(), 1);
  step(0.1);
  EXPECT_EQ(me.level, level);
  EXPECT_EQ(me.exp, before + 1);
  constexpr i64 greatestPill = 60011905;
  // Stops at the first new level. The limit of 100 keeps a pill without effect from looping for
  // ever.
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
    // Also backs the check above: experience counts from the start of a level, so the difference
    // is the pill's worth only if the level has stayed the same.
    EXPECT_EQ(me.level, level);
  }
  const auto levels = [&] { return double(me.level) + double(me.exp) / double(expToNextLevel(me.level)); };  // 7.5: halfway to level 8
  for (const i64 dearer : {small + 1, small + 2, small + 3}) {
    // Measures in levels, because these pills may carry the player past a level, where exp alone
    // would start again from a low number. The player is still at about level 400 from the last
    // login, where a tenth of a level is asked of each pill.
    const double before = levels();
    use(dearer);
    EXPECT_GT(levels() - before, 0.1) << dearer;
  }
}
TEST_F(Boxes, experienceGoesToThePlayerOrTheHero) {
  goToTown();
  constexpr i64 ofPlayer = 7, ofHero = 27, ofHeroInEvents = 28;
  const i64 before = the<MainPlayData>().exp;
  const i64 heroBefore = the<MainHeroData>().exp;
  // Experience is handed out like an item, and its type decides who gets it. Two of the three
  // kinds go to the hero, hence 100 for the player and 200 for the hero.
  for (const i64 kind : {ofPlayer, ofHero, ofHeroInEvents}) Belongings(session()).give(kind, 100);
  step(0.1);
  EXPECT_EQ(the<MainPlayData>().exp, before + 100);
  EXPECT_EQ(the<MainHeroData>().exp, heroBefore + 200);
}
TEST_F(Boxes, allPrizesOfAnAnswerCountByTheLevelBeforeIt) {
  const auto worth = [this] { return awardNumFor(session(), TASK_PRIZE_TYPE_EXP, 1); };  // grows with the player's level
  const i64 before = worth();
  constexpr i64 forManyLevels = 1'000'000'000;
  gainExperience(session(), forManyLevels);
  // The experience has been granted, but the level rises only with the next step(). Prizes worked
  // out in between still go by the old level, whatever their order.
  EXPECT_EQ(worth(), before);
  step(0.1);
  EXPECT_GT(worth(), before);
}
/// The hero can't rise above the player: further experience goes to the player. A hero who has paid with levels wins them back first.
TEST_F(Boxes, thePlayerGetsExperienceBeyondTheHerosLimit) {
  goToTown();
  constexpr i64 heroExperience = 27;
  constexpr i64 manyLevels = 10'000'000'000;
  constexpr i64 someLevels = manyLevels / 10;
  // A reference to the server's own value, so that it follows the level through the whole test.
  const i64& playerLevel = session().character.level;
  const auto expectBothToRise = [&] {
    const i64 before = playerLevel;
    Belongings(session()).give(heroExperience, manyLevels);
    step(0.1);
    EXPECT_GT(playerLevel, before);
    EXPECT_EQ(heroLevelOf(session()), playerLevel);
  };
  // The hero must already stand at the limit, or the first gift could go into the hero's own
  // levels.
  ASSERT_GE(heroLevelOf(session()), playerLevel);
  expectBothToRise();
  // Takes back a tenth of what one gift brings. The next gift therefore restores the hero's levels
  // and still leaves plenty for the player, so both must rise again.
  spendExperience(session(), OfHero, someLevels);
  ASSERT_LT(heroLevelOf(session()), playerLevel);
  expectBothToRise();
}

TEST_F(Boxes, prizesWithoutRoomWaitInTheStorage) {
  fillBagWith(rareRing);
  dropTips(*this);  // forgets earlier tips
  giveTwoRings();
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"背包已满，物品请从左下角“BOSS奖励”中取出"});  // only for the first one
  // Refers to the client's live package, so its size also shows the chests that arrive later.
  const auto& waiting = bag.getItemDatasByPackageType(PACKAGE_TYPE_BOSS_PRIZE_STORAGE);
  EXPECT_EQ(waiting.size(), 2u);
  giveTenChests();
  // The two rings take a place each, and the two gifts of five chests share the third.
  EXPECT_EQ(waiting.size(), 3u);  // all chests are in one stack
  EXPECT_EQ(bag.getItemCount(chest, PACKAGE_TYPE_BOSS_PRIZE_STORAGE), 10);

  open(Open::GetWayView{.item_type = rareRing});
  click("GetWayView", "ways.0");
  EXPECT_TRUE(the<ViewManager>().isOpened("BossEqAwardCKView")) << "a ring can be taken from the storage";
}
TEST_F(Boxes, prizesLeaveTheStorageAsTheBagGetsRoom) {
  fillBagWith(rareRing);
  giveTwoRings();
  giveTenChests();
  the<ViewManager>().closeAllTopUI();
  the<ViewManager>().open("BossEqAwardCKView");
  EXPECT_EQ(widget("BossEqAwardCKView", "items").children.size(), 2u);  // one icon for both rings, and one for the chests
  dropTips(*this);                                                      // forgets earlier tips
  // Each sale frees exactly one cell, so one press of the button can bring over one stack.
  const auto takeAfterASale = [&] {
    bag.sell(bag.getItemDataByTypeId(rareRing).at(0));
    step(0.1);
    click("BossEqAwardCKView", "btn_get");
    step(0.1);
  };
  // Three stacks wait at first. The sales let in the chests, then one ring, then the other, which
  // leaves 2, 1 and 0.
  for (const size_t left : {2u, 1u, 0u}) {  // the chests come first, since they all fit into one cell
    takeAfterASale();
    EXPECT_EQ(bag.getItemDatasByPackageType(PACKAGE_TYPE_BOSS_PRIZE_STORAGE).size(), left);
    EXPECT_EQ(bag.getItemCount(chest), 10);
    // One tip per round shows that tipsSeen() returns only what came since it was last asked.
    EXPECT_EQ(tipsSeen(*this).size(), left > 0 ? 1u : 0u);  // says that the bag is full, as long as something is left
  }
  EXPECT_TRUE(widget("BossEqAwardCKView", "none").visible);
}
TEST_F(Boxes, rareItemsReplaceTheWeakestPieceInAFullBag) {
  constexpr i64 sword = 1011070, weaker = 1011030;         // ordinary equipment
  constexpr i64 token = 60630001, dragonSword = 13010010;  // rare: the player may have paid for them in a shop
  goToTown();
  Belongings own(session());
  // Two weaker pieces for two rare prizes: the 40 tokens share one cell, and the dragon sword
  // takes the other.
  own.give(weaker);
  own.give(weaker);
  while (own.freeCell()) own.give(sword);
  // If a token were already in the bag, the new ones could join it without a cell, and nothing
  // would have to give way.
  ASSERT_FALSE(own.count(token) || own.count(dragonSword));
  own.give(token, 40);
  own.give(dragonSword);
  step(0.5);
  EXPECT_EQ(bag.getItemCount(token), 40);
  EXPECT_EQ(bag.getItemCount(dragonSword), 1);
  // The displaced pieces are not lost but moved to the storage, and the stronger swords stay where
  // they are.
  EXPECT_EQ(bag.getItemCount(weaker, PACKAGE_TYPE_BOSS_PRIZE_STORAGE), 2);
  EXPECT_EQ(bag.getFreeCells(), 0);
}
TEST_F(Boxes, anInscriptionInTheStorageWaitsForACell) {
  constexpr i64 inscription = 3052001;  // isn't equipment, but needs a cell of its own all the same
  World(session()).enterMap(mainTown);
  Belongings own(session());
  while (own.freeCell()) own.give(inscription);
  // Puts the inscription straight into the storage, past the bag, which is full by now.
  own.store(PACKAGE_TYPE_TREASURE, inscription);
  step(0.5);
  dropTips(*this);  // forgets earlier tips
  // Asks for a single item by its id, here the last one in the storage. The next test sends 0 to
  // take everything.
  send<c2s::treasure_storage_get>(bag.getItemDatasByPackageType(PACKAGE_TYPE_TREASURE).rbegin()->second.item_id);
  step(0.1);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"你背包已满，请整理"});
  EXPECT_EQ(bag.getItemCount(inscription, PACKAGE_TYPE_TREASURE), 1);
}
TEST_F(Boxes, aFullBagTakesItemsThatJoinAStack) {
  constexpr i64 stone = 60020001, jade = 60018001, helmet = 1031040;
  Belongings own(session());
  own.give(stone);
  while (own.freeCell()) own.give(helmet);
  // The helmet goes into the storage first. Taking things strictly in that order would hand it the
  // cell that is freed later, and leave the jades behind.
  own.store(PACKAGE_TYPE_TREASURE, helmet);
  own.store(PACKAGE_TYPE_TREASURE, jade, 3);
  own.store(PACKAGE_TYPE_TREASURE, stone, 5);

  const auto takeAll = [&] {
    constexpr i64 all = 0;
    send<c2s::treasure_storage_get>(all);
    step(0.1);
  };
  const auto countLeft = [&](i64 type) { return bag.getItemCount(type, PACKAGE_TYPE_TREASURE); };
  takeAll();
  EXPECT_EQ(countLeft(stone), 0) << "the stones should join the one in the bag";
  EXPECT_EQ(countLeft(jade), 3);
  EXPECT_EQ(countLeft(helmet), 1);
  // The stones are in the bag by now, so the three jades and the helmet compete for this one cell.
  own.remove(bag.getItemDataByTypeId(helmet).front(), 1);  // frees one cell
  takeAll();
  EXPECT_EQ(countLeft(stone), 0);
  EXPECT_EQ(countLeft(jade), 0) << "the jades should come before the helmet, since all three need only one cell";
  EXPECT_EQ(countLeft(helmet), 1);
}
TEST_F(Boxes, keysAndOrdersOpenChests) {
  constexpr i64 key = 60021050, order = 60021041;
  // Either item must open the same window. It is closed after each, or the second would pass on
  // the window of the first.
  for (i64 opener : {order, key}) {
    use(opener);
    EXPECT_TRUE(the<ViewManager>().isOpened("TreasureBoxView")) << opener;
    the<ViewManager>().close("TreasureBoxView");
  }
}

TEST_F(UsedItems, aCharmRaisesExperienceForAnHour) {
  World(session()).enterMap(mainTown);  // where nothing else is killed
  step(0.5);
  // Reports a kill to all OnKill rules directly, without a fight, and returns what the player
  // gained from it. The monster stays the same, so two results differ only by what affects the
  // player.
  const auto experienceOfAKill = [&] {
    constexpr i64 monster = 1050200;
    const i64 before = the<MainPlayData>().getAttr(ROLEATTRIB_EXP);
    for (auto* kill : OnKill::inOrder()) kill->tell(session(), monster);
    step(0.5);
    return the<MainPlayData>().getAttr(ROLEATTRIB_EXP) - before;
  };
  const i64 usual = experienceOfAKill();
  // Without any usual gain, the comparison with three times as much would say little.
  ASSERT_GT(usual, 0);
  constexpr i64 charm = 60011101;  // for four times as much experience
  use(charm);
  EXPECT_GT(experienceOfAKill(), 3 * usual);
  constexpr i64 moreExperience = 9;  // a row of StatusData
  const auto isShown = [] { return the<SceneController>().getMainPlayerVo()->HavaStatuBit(moreExperience); };
  goToTown();  // the charm is shown on a newly entered map, too
  step(1);
  EXPECT_TRUE(isShown());
  // Moves the server's calendar on instead of playing through an hour. One unit more than the hour
  // puts the time just past the charm's end.
  session().server.calendar.ahead += Time::hour + 1;
  EXPECT_EQ(experienceOfAKill(), usual);
}

TEST_F(UsedItems, sealsAreWorthMerit) {
  const i64 before = myself().owned(Merit);
  constexpr i64 seal = 60640001;
  // Two seals must bring 1000, so each is worth 500.
  use(seal, 2);
  EXPECT_EQ(myself().owned(Merit), before + 1000);
}

TEST_F(UsedItems, aScrollLeadsToTheCity) {
  // Has to start outside the city: in town the scroll isn't spent, as the next test shows, and
  // use() would find it still in the bag.
  World(session()).enterField();
  constexpr i64 wayHome = 60021043;
  use(wayHome);
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
}
TEST_F(UsedItems, potionsAndScrollsAreNotSpentForNothing) {
  constexpr i64 potion = 60015201, wayHome = 60021043;
  auto& bag = the<BagController>();
  // In town and with full life, neither item has anything to do, so the server must leave both in
  // the bag.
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
    return bag.getItemCount(potion);  // how many are left
  };
  // A slight wound is enough to make the potion useful. One of the two is drunk, and life is full
  // again.
  World(session()).hurtPlayer(10);
  EXPECT_EQ(drink(), 1);
  constexpr double fullLife = 1;
  EXPECT_EQ(World(session()).lifeOfPlayer(), fullLife);
  World(session()).hurtPlayer(deadly);
  EXPECT_EQ(drink(), 1);  // a dead player can't drink, and keeps the last potion
}
