/*
 * Plays a logged-in warrior on the local server and checks what the pages for soul stones and for
 * making items show and do. A test changes the player's state through Belongings, session() or a
 * click, lets time pass with step(), and then reads the player's packages, the widgets of an open
 * page or a Props object. The step() in between matters, because the following lines read the
 * state that the change leads to. Props is built again after a change, so the helper lambdas
 * create one at each call instead of keeping it.
 */
#include "core/data/config.h"
#include "core/ui/controls.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "playing.h"
#include "qngame/growth/ForgingSystem/Gems.h"
#include "qngame/growth/ForgingSystem/Props.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"
#include "qngame/growth/LegendSkill/messages.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Skill/trained.h"
#include "seen.h"

namespace {
// GoogleTest constructs a new fixture for each test, so the login runs before every test body and
// no member is carried over from one test to the next.
struct Workshop : Playing {
  Workshop() { login(Warrior, 300); }
  /// The worth of all soul stones, both inlaid ones and those in the bag, in stones of level 1.
  i64 worthOfAllStones() {
    // Each cell adds the worth of its level times the number of stones in it. A stone of level 1
    // has to be worth 1 here: the synthesis check below expects three of them to add exactly 3.
    i64 sum = 0;
    for (auto package : {PACKAGE_TYPE_GEM, PACKAGE_TYPE_GEM_STORAGE})
      for (auto& [cell, gem] : myself().package(package)) sum += getGemExp(getGemLvByItemType(gem.item_type)) * getGemCount(gem);
    return sum;
  }
  // Counts occupied cells, not stones or levels.
  i64 inlaid() { return i64(myself().package(PACKAGE_TYPE_GEM).size()); }
};
}  // namespace

// Follows one sum through inlaying, upgrading, replacing and synthesis. Stones may move or merge,
// but the sum may grow only by what the test itself gives.
TEST_F(Workshop, soulStonesNeverLoseWorth) {
  const i64 before = worthOfAllStones();
  ASSERT_GT(before, 0);
  the<ViewManager>().open("ForgingGem");
  // The same button inlays first and upgrades afterwards, so its text is checked before each press
  // to make sure that the intended action runs.
  EXPECT_EQ(text("ForgingGem", "btnRight"), "一键镶嵌");
  click("ForgingGem", "btnRight");
  step(0.3);
  EXPECT_EQ(inlaid(), EQUIP_POS_MAX_GEM_NUM);
  EXPECT_EQ(worthOfAllStones(), before);
  const i64 levels = Gems({myself()}).getTheGemAllLv();
  EXPECT_EQ(text("ForgingGem", "btnRight"), "一键升级");
  click("ForgingGem", "btnRight");
  step(0.3);
  // One press raises the sum of levels by one for each place. The worth of the inlaid stones grows
  // by this, so the bag has to shrink by the same worth.
  EXPECT_EQ(Gems({myself()}).getTheGemAllLv(), levels + EQUIP_POS_MAX_GEM_NUM);
  EXPECT_EQ(worthOfAllStones(), before) << "the upgrade should use up as much from the bag";
  Belongings(session()).give(getGemItemTypeByRule(1, GEM_MAX_LEVEL));
  step(0.1);
  click("ForgingGem", "btnRight");  // the better gem replaces one in use
  step(0.3);
  EXPECT_EQ(worthOfAllStones(), before + getGemExp(GEM_MAX_LEVEL));
  constexpr i64 forSynthesis = 3;  // so many equal stones make a better one
  Belongings(session()).give(getGemItemTypeByRule(1, 1), forSynthesis);
  step(0.1);
  the<ViewManager>().open("ForgingGemSynth");
  click("ForgingGemSynth", "btnSynth");
  step(0.3);
  EXPECT_EQ(worthOfAllStones(), before + getGemExp(GEM_MAX_LEVEL) + forSynthesis);
  EXPECT_GT(getTargetTaskPro(myself(), TARGET_EXCHANGES), 0);
  // After synthesis no pile in the bag may still hold three equal stones, or the button would have
  // stopped too early.
  for (auto& [cell, gem] : myself().package(PACKAGE_TYPE_GEM_STORAGE)) EXPECT_LT(getGemCount(gem), forSynthesis) << gem.item_type;
}
// Chooses pieces twenty times while the arrow may be moving. If a redraw took the current position
// as the new resting place, the small shifts would add up and exceed the swing.
TEST_F(Workshop, arrowOfASoulStoneStaysInPlace) {
  constexpr float swing = 10;
  the<ViewManager>().open("ForgingGem");
  const auto arrow = [this] { return widget("ForgingGem", "slots.0.upState1").y; };
  // Read before the first click, so that it is the resting height with which the later position is
  // compared.
  const float home = arrow();
  click("ForgingGem", "equip_list.0");
  click("ForgingGem", "btnRight");
  for (int looks = 0; looks < 10; ++looks)
    for (auto piece : {"equip_list.1", "equip_list.0"}) {
      step(0.3);
      click("ForgingGem", piece);
    }
  EXPECT_TRUE(widget("ForgingGem", "slots.0.upState1").visible);
  EXPECT_NEAR(arrow(), home, swing);
}
TEST_F(Workshop, bookStaysInTheMenuUntilItsSkillIsLearned) {
  // These are static because the lambdas capture nothing, yet std::ranges::count takes the book by
  // reference. A plain local constant would need a capture there.
  static constexpr i64 skill = 60001, book = 60090021, material = 60090003;
  const auto isInMenu = [] {
    return std::ranges::any_of(Props({myself()}, Props::SkillBooks).menus,
                               [](auto& menu) { return std::ranges::count(menu.products, book, &Props::Product::item_type); });
  };
  EXPECT_TRUE(isInMenu());
  Belongings(session()).give(material, 20);
  step(0.2);
  the<ViewManager>().open("FurnacePropFusion2");
  the<ViewManager>().getOpenedUI("FurnacePropFusion2")->jump(List{Props::booksReadOnce});
  EXPECT_EQ(widget("FurnacePropFusion2", "right.fusionNum").own<Stepper>().getValue(), 1) << "a second book is of no use";
  const auto hasBadge = [] { return std::ranges::any_of(Props({myself()}, Props::SkillBooks).menus, &Props::Menu::invites); };
  EXPECT_TRUE(hasBadge());
  click("FurnacePropFusion2", "right.btnFusion");
  step(0.3);
  ASSERT_EQ(myself().owned(book), 1);
  // The badge goes once a copy is owned, but the menu entry stays until the skill is taught. The
  // two conditions are therefore checked separately.
  EXPECT_FALSE(hasBadge()) << "one copy is enough";
  EXPECT_FALSE(widget("FurnacePropFusion2", "right.btnFusion").flashing);
  teach(session(), skill, 1);
  step(0.1);
  EXPECT_FALSE(isInMenu());
}
TEST_F(Workshop, booksAreNotWantedOnceAllSkillsAreLearned) {
  constexpr i64 page = 60090001;  // common books are made of these
  Belongings(session()).give(page, 50);
  step(0.2);
  const auto invites = [] { return std::ranges::any_of(Props({myself()}, Props::SkillBooks).menus, &Props::Menu::invites); };
  EXPECT_TRUE(invites());
  // These skills are taught one by one, while the others get their levels from the message below.
  // Both sets must be finished before the invitation may end.
  for (i64 skill : LegendSkillConst::getGODSkillIDs(the<MainPlayData>().job)) teach(session(), skill, 1);
  s2c::magic_advance_info all;
  for (i64 skill : LegendSkillConst::getSkillIDs(the<MainPlayData>().job)) {
    all.magic_types.push_back(skill);
    // Level 0 has a row as well, so the highest level is the number of rows less one: 11 rows give
    // level 10.
    all.levels.push_back(std::ssize(table<MagicAdvance>().group(skill)) - 1);
  }
  s2c::magic_advance_info allButOne = all;
  // Resetting a single skill to level 0 must be enough to keep the books wanted. The list must not
  // be empty for this.
  allButOne.levels.back() = 0;
  session().send(allButOne);
  step(0.2);
  EXPECT_TRUE(invites()) << "a skill is still to be advanced";
  session().send(all);
  step(0.2);
  EXPECT_FALSE(invites());
}
TEST_F(Workshop, noBadgeForWrappingTokens) {
  constexpr i64 token = 60110112, pack = 60110113;
  Belongings(session()).give(token, 10);
  step(0.2);
  // Kept in a variable because the iterator found below points into it. A temporary Props would be
  // gone by then.
  const auto menus = Props({myself()}, Props::Bag).menus;
  const auto menu = std::ranges::find(menus, pack, [](auto& m) { return m.products.front().item_type; });
  ASSERT_NE(menu, menus.end());
  // Ten tokens are enough to make the pack, so the missing badge below can't be explained by
  // missing materials.
  EXPECT_TRUE(menu->products.front().isReady());
  EXPECT_FALSE(menu->invites());
}
/// If the player's wings can't rise now, a badge invites the player to exchange their pills for pills of the hero's wings.
TEST_F(Workshop, sparePillsAreForTheHerosWings) {
  constexpr i64 pill = 60161001, heroPill = 60161002;
  // The number of rows serves as the highest level, for the player's wings here and for the hero's
  // wings below.
  const i64 top = std::ssize(getConfig("WingsData"));
  const i64 heroTop = std::ssize(getConfig("HeroWingsData"));
  const i64 lookTop = 6;
  // Each call sends all three levels, so the cases don't depend on one another or on their order.
  // The pills given before the first call stay the same throughout.
  const auto invitesToExchange = [&](i64 wingsLevel, i64 lookLevel, i64 heroWingsLevel) {
    session().send(s2c::wings_info{.level = wingsLevel, .skin_ids = {1}, .skin_lvs = {lookLevel}});
    session().send(s2c::hero_wings_info{.level = heroWingsLevel});
    step(0.2);
    const auto menus = Props({myself()}, Props::Bag).menus;
    return std::ranges::any_of(menus, [](auto& menu) { return menu.products.front().item_type == heroPill && menu.invites(); });
  };
  Belongings(session()).give(pill, 100);
  EXPECT_TRUE(invitesToExchange(top, lookTop, 1));
  EXPECT_TRUE(invitesToExchange(top - 1, lookTop, 1)) << "the next level asks for many more turns of reincarnation";
  EXPECT_FALSE(invitesToExchange(1, lookTop, 1));
  EXPECT_FALSE(invitesToExchange(top, 1, 1)) << "the look of the wings can still rise by these pills";
  // With the hero's wings at the top there is no use for the hero's pills, however many pills the
  // player can spare.
  EXPECT_FALSE(invitesToExchange(top, lookTop, heroTop));
}
TEST_F(Workshop, samsaraPiecesAreWantedOnlyForEmptyPlaces) {
  constexpr i64 stone = 60100002;
  constexpr i64 bead = 22011010;
  // Places are bits of a mask and the first one is bit 1, not bit 0, so the value is 2.
  constexpr i64 firstPlace = 1 << 1;
  // Waits before it looks, so the gifts and module changes made just before a call are taken into
  // account.
  const auto isWanted = [this] {
    step(0.2);
    for (auto& menu : Props({myself()}, Props::Bag).menus)
      for (auto& made : menu.products)
        if (made.item_type == bead) {
          EXPECT_LE(made.count, 1) << "there is only one place for such a piece";
          return made.invites();
        }
    // A bead missing from the menus ends the test with an error. Returning false would let the
    // EXPECT_FALSE checks pass for the wrong reason.
    throw Error("there is no such piece");
  };
  Belongings own(session());
  own.give(stone, 30);
  EXPECT_FALSE(isWanted()) << "the place for this piece is locked";
  setModule(session(), MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, 1);
  setModule(session(), MODULE_TYPE_SAMSARA, SAMSARA_PLACES, firstPlace);
  EXPECT_TRUE(isWanted());
  own.give(bead);
  EXPECT_FALSE(isWanted()) << "one such piece is in the bag already";
}
TEST_F(Workshop, eachMenuThatNeedsNoServerMergeIsShown) {
  std::set<std::string_view> offered;
  for (auto& menu : Props({myself()}, Props::Bag).menus) offered.insert(menu.data->name);
  // The check goes one way: each row without merge_cnt must be offered. Rows with a merge_cnt are
  // skipped and may be shown or not.
  for (auto& row : table<PropMenuData>().group(Props::Bag))
    if (!row.merge_cnt) EXPECT_TRUE(offered.contains(row.name)) << row.name;
}
TEST_F(Workshop, noMoreArtifactsAreWantedWhileTwoCanMerge) {
  // Returns a copy, since the Props object ends with the loop. If no menu has an artifact, the
  // item_type of the empty product is 0, which the first assertion catches.
  const auto artifact = [] {
    for (auto& menu : Props({myself()}, Props::Bag).menus)
      for (auto& made : menu.products)
        if (isArtifact(made.item_type)) return made;
    return Props::Product{};
  };
  ASSERT_TRUE(artifact().item_type);
  Belongings own(session());
  // Artifacts already in the bag would influence the recommendation, so all of them are taken away
  // first.
  ASSERT_TRUE(own.take(artifact().item_type, own.count(artifact().item_type)));
  step(0.2);
  EXPECT_TRUE(artifact().recommended);
  own.store(PACKAGE_TYPE_BOSS_PRIZE_STORAGE, artifact().item_type, 2);
  step(0.2);
  EXPECT_FALSE(artifact().recommended) << "two wait outside the bag";
  // Empties the other storage, so that the last check depends on the two artifacts in the bag
  // alone. The loop walks a Package of its own while items are being removed.
  for (auto& [cell, item] : Package(own.packages().at(PACKAGE_TYPE_BOSS_PRIZE_STORAGE))) own.remove(item, item.item_num);
  own.give(artifact().item_type, 2);
  step(0.2);
  EXPECT_FALSE(artifact().recommended) << "more of them would fill the bag";
}
TEST_F(Workshop, makingManyArtifactsLeavesRoomInTheBag) {
  goToTown();                                                            // where no loot fills the bag
  setAttributes(session(), OfPlayer, {ROLEATTRIB_TURNPOST_LEVEL}, {1});  // artifacts require the first class change
  step(0.2);
  const auto menus = Props({myself()}, Props::Bag).menus;
  const auto menu = std::ranges::find_if(menus, [](auto& m) { return isArtifact(m.products.front().item_type); });
  ASSERT_NE(menu, menus.end());
  Belongings own(session());
  // Materials for 600 pieces make sure that the room in the bag sets the limit, not the supply.
  for (auto& d : menu->products.front().demands) own.give(d.itemtype, 600 * d.need);
  step(0.2);
  const i64 free = the<BagController>().getFreeCells();
  ASSERT_GT(free, 10);
  the<ViewManager>().open("FurnacePropFusion");
  the<ViewManager>().getOpenedUI("FurnacePropFusion")->jump(List{menu->data->id});
  click("FurnacePropFusion", "right.btnFusion");
  step(1);
  const i64 left = the<BagController>().getFreeCells();
  // With 40 free cells before, 20 to 38 must be left: at least two are filled, but no more than
  // half of them.
  EXPECT_LT(left, free - 1) << "several must have been made";
  EXPECT_GE(left, free / 2);
}
TEST_F(Workshop, everyMaterialHasASource) {
  for (auto& menu : Props({myself()}, Props::Bag).menus)
    for (auto& made : menu.products)
      for (auto& demand : made.demands) {
        // A demand may have item type 0, which names no item and so has no source to show.
        if (!demand.itemtype) continue;
        the<TipController>().showTipsGetItem(demand.itemtype);
        EXPECT_FALSE(widget("GetWayView", "none").visible) << getItemName(demand.itemtype);
      }
}
TEST_F(Workshop, sourcesOfAnItemLeadToItsFormula) {
  constexpr i64 heroWingPill = 60161002, tokens = 60110113, jade = 60021003;
  Belongings own(session());
  for (i64 type : {heroWingPill, tokens, jade}) {
    own.give(getItemFormulaData(type)->req_id[0], 10);
    const i64 before = own.count(type);
    // The last link is the one expected to open the formula. No product is chosen after the jump,
    // so the count can rise only if the link itself selected the right one.
    TransportUtil::jump(TransportUtil::openLinks(getItemData(type)->bottom_id, type).back());
    step(0.2);
    click("FurnacePropFusion", "right.btnFusion");
    step(0.2);
    EXPECT_GT(own.count(type), before) << getItemName(type);
  }
}
TEST_F(Workshop, openedGroupHasOneMarkedProduct) {
  const auto menus = Props({myself()}, Props::Bag).menus;
  ASSERT_GE(menus.size(), 2u);
  the<ViewManager>().open("FurnacePropFusion");
  the<ViewManager>().getOpenedUI("FurnacePropFusion")->jump(List{menus[0].data->id});
  // With three products in the first group, its heading has index 0, the products 1 to 3, and the
  // second heading 3 + 1 = 4.
  const size_t secondHeading = menus[0].products.size() + 1;  // behind the first group's heading and products
  click("FurnacePropFusion", "menuList." + std::to_string(secondHeading));

  // This opens the second group and closes the first one. Both headings come first now, followed by the second group's products.
  constexpr size_t firstProduct = 2;
  // Adds 1 for each visible mark, so both a missing mark and a second one make the test fail.
  int marked = 0;
  for (size_t i = 0; i < menus[1].products.size(); ++i)
    marked += widget("FurnacePropFusion", "menuList." + std::to_string(firstProduct + i) + ".secondBase.select").visible;
  EXPECT_EQ(marked, 1);
}
TEST_F(Workshop, newItemsLeaveTheChosenNumberUnchanged) {
  const auto made = Props({myself()}, Props::Bag).menus.front().products.front();
  Belongings own(session());
  for (auto& d : made.demands) own.give(d.itemtype, 9 * d.need);
  step(0.2);
  the<ViewManager>().open("FurnacePropFusion");
  the<ViewManager>().getOpenedUI("FurnacePropFusion")->jump(List{Props({myself()}, Props::Bag).menus.front().data->id});
  auto& number = widget("FurnacePropFusion", "right.fusionNum").own<Stepper>();
  const i64 most = number.getValue();
  // One less than the proposed number must still be a valid choice, so the proposal has to be at
  // least 2.
  ASSERT_GT(most, 1);
  click("FurnacePropFusion", "right.fusionNum.btnLess");
  own.give(60060001, 1);  // a change of the bag must not reset the chosen number
  step(0.2);
  // A page that proposed the number anew would show the full amount again instead of one less.
  EXPECT_EQ(number.getValue(), most - 1);
}
TEST_F(Workshop, secondPressMakesAsManyAsTheFirst) {
  // Copied as a whole, because the product below is a reference into this menu and is used until
  // the end of the test.
  const auto menu = Props({myself()}, Props::Bag).menus.front();
  const auto& made = menu.products.front();
  Belongings own(session());
  for (auto& d : made.demands) own.give(d.itemtype, 9 * d.need);
  step(0.2);
  the<ViewManager>().open("FurnacePropFusion");
  the<ViewManager>().getOpenedUI("FurnacePropFusion")->jump(List{menu.data->id});
  const i64 had = own.count(made.item_type);
  // Types the number instead of using the buttons. Materials for at least nine are there, so a
  // return to the highest number after the first press would show in the second count.
  widget("FurnacePropFusion", "right.fusionNum.num").edited("1");
  for (const i64 pressed : {1, 2}) {
    click("FurnacePropFusion", "right.btnFusion");
    step(1);
    EXPECT_EQ(own.count(made.item_type), had + pressed);
  }
}
TEST_F(Workshop, onePressMakesAnyNumber) {
  constexpr i64 page = 60090001, book = 60090002, books = 77916;  // more than players have after weeks
  Belongings own(session());
  // Gives exactly the pages needed, so the expected number of books is also the most that can be
  // made.
  own.give(page, books * getItemFormulaData(book)->req_num[0]);
  step(0.2);
  the<ViewManager>().open("FurnacePropFusion2");
  // There is no jump before this press, so the page has to open with this formula chosen.
  click("FurnacePropFusion2", "right.btnFusion");
  step(0.3);
  EXPECT_EQ(own.count(book), books);
}
TEST_F(Workshop, formulasCostWhatTheyShow) {
  const auto menus = Props({myself()}, Props::Bag).menus;
  // Without menus the loop would check nothing and the test would pass.
  ASSERT_FALSE(menus.empty());
  Belongings own(session());
  for (auto& menu : menus) {
    const auto& made = menu.products.front();
    SCOPED_TRACE(made.item_type);
    // Formulas whose required level the player hasn't met are left out, as they can't be made.
    if (!made.levelAsked().met()) continue;
    for (auto& d : made.demands) own.give(d.itemtype, 2 * d.need);
    step(0.2);
    const i64 had = own.count(made.item_type);
    the<ViewManager>().open("FurnacePropFusion");
    the<ViewManager>().getOpenedUI("FurnacePropFusion")->jump(List{menu.data->id});
    // Read from the page instead of assuming 2, because the player may own more of the materials
    // than this round gave.
    const i64 times = widget("FurnacePropFusion", "right.fusionNum").own<Stepper>().getValue();
    ASSERT_GE(times, 1);
    std::map<i64, i64> owned;
    for (auto& d : made.demands) owned[d.itemtype] = myself().owned(d.itemtype);
    click("FurnacePropFusion", "right.btnFusion");
    step(0.3);
    EXPECT_EQ(own.count(made.item_type), had + times);
    // If a piece needs 5 of a material and two are made, exactly 10 must be gone.
    for (auto& d : made.demands) EXPECT_EQ(myself().owned(d.itemtype), owned[d.itemtype] - times * d.need) << d.itemtype;
    // Closed so that the next round opens the page afresh with its own formula.
    the<ViewManager>().close("FurnacePropFusion");
  }
}
TEST_F(Workshop, proposesAsManyAsThePlayerCanPay) {
  constexpr i64 stone = 60021003, material = 60021002, price = 1000, affordable = 4;
  // Replaces the whole table by a header and a single formula: one material and 1000 of money for
  // each stone. The leading :: is needed because the fixture has its own text(), which reads
  // widgets.
  the<ConfigManager>().replace("ItemFormulaData",
                               ::text("itemtype:i\treq_id:l\treq_num:l\treq_level:i\tspend_money:i\tupgrade_type:i\tdata:i\t"
                                      "begin_days:i\tmerge_times:i\tmerge_days:i\n%s\t%s\t1\t0\t%s\t0\t0\t0\t0\t0",
                                      stone, material, price));
  Belongings own(session());
  own.give(material, 50);
  // The old balance is spent first, so the player has exactly 4 * 1000 + 1 = 4001. That pays for
  // four stones with 1 left over, while the 50 materials would allow 50.
  ASSERT_TRUE(own.spend(YuanBao, own.money(YuanBao)));
  own.give(YuanBao, affordable * price + 1);
  const i64 had = own.count(stone);
  step(0.2);
  the<ViewManager>().open("FurnacePropFusion");
  click("FurnacePropFusion", "right.btnFusion");
  step(0.3);
  EXPECT_EQ(own.count(stone), had + affordable);
}
