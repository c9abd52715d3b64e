#include "core/ui/reddot.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/growth/CombineEquip/Combine.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/SkillController.h"
#include "seen.h"

namespace {
Package wearing(const std::vector<i64>& levels) {
  Package worn;
  for (i64 place = 1; place <= std::ssize(levels); ++place)
    if (const i64 level = nth(levels, place))
      worn[place] = {.item_type = getTheLegendEquipIdByRules(ITEM_SORT_HJZB, place, level, {}), .grid = place};
  return worn;
}
struct Combo : Playing {
  Combo() { login(Warrior, 300); }
  const Package& worn() { return the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_HJZB); }
  i64 owned(i64 type) { return myself().owned(type); }
  void open(std::string_view view) {
    the<ViewManager>().open(view);
    step(0.1);
  }
  void takeOff(i64 place) {
    const Item piece = worn().at(place);
    Belongings(session()).remove(piece, 1);
    step(0.3);
  }
};
}  // namespace

TEST_F(Combo, suitHasTheLevelOfItsLowestPiece) {
  constexpr i64 places = 10;
  const WornSuit complete(wearing({3, 4, 5, 6, 7, 7, 7, 7, 7, 4}), places);
  EXPECT_EQ(complete.level(), 3);
  EXPECT_EQ(complete.count(4), 9);
  EXPECT_EQ(complete.suit(Warrior)->id, 260003);

  const WornSuit withoutTheLastPiece(wearing({7, 7, 7, 7, 7, 7, 7, 7, 7}), places);
  EXPECT_EQ(withoutTheLastPiece.level(), 1);  // the lowest level that a suit can have
  EXPECT_EQ(withoutTheLastPiece.count(1), 9);
  EXPECT_FALSE(withoutTheLastPiece.suit(Warrior));
}
TEST_F(Combo, theHighestSuitHasNoNextLevel) {
  constexpr i64 places = 10, highest = 15;
  ::open(Open::CombineSuitView{.equipData = wearing(std::vector<i64>(places, highest))});
  const auto& lines = widget("CombineSuitView", "show_list");
  const auto titled = [&](std::string_view title) {
    return std::ranges::any_of(lines.children, [&](auto& row) { return row->child("textTitle").text->find(title) != std::string::npos; });
  };
  EXPECT_TRUE(titled("15阶套装"));
  EXPECT_FALSE(titled("16阶套装"));
}

/// A window usually opens at a page with a badge. This button must lead to the first page all the same.
TEST_F(Combo, backButtonIgnoresTheRebirthBadge) {
  constexpr i64 rebirth = 101013000;
  ASSERT_TRUE(the<RedDotManager>().isRedById(rebirth));
  open("CombineEquipView");
  click("CombineEquipView", "btnBack");
  EXPECT_TRUE(the<ViewManager>().isOpened("RolePageView"));
}

TEST_F(Combo, exchangeOpensAtAMissingPiece) {
  ASSERT_TRUE(worn().contains(7));  // only the last pieces are missing, which are out of sight until the list scrolls
  open("CombineDuiHuan");
  const auto& rows = widget("CombineDuiHuan", "gemList").children;
  EXPECT_TRUE(std::ranges::any_of(rows, [](auto& row) { return row->child("btn").flashing; }));
}

TEST_F(Combo, exchangedPieceIsWornAtOnce) {
  takeOff(1);
  constexpr i64 essence = 60032005;
  const i64 before = owned(essence);
  open("CombineDuiHuan");
  EXPECT_EQ(text("CombineDuiHuan", "gemList.0.have"), "未穿戴");
  EXPECT_TRUE(widget("CombineDuiHuan", "gemList.0.btn").flashing);
  click("CombineDuiHuan", "gemList.0.btn");
  step(0.3);
  ASSERT_TRUE(worn().contains(1));
  EXPECT_FALSE(widget("CombineDuiHuan", "gemList.0.btn").flashing);  // the essence is now needed to raise the piece
  EXPECT_EQ(worn().at(1).item_type, 1110010);
  EXPECT_EQ(owned(essence), before - 10);

  ASSERT_TRUE(Belongings(session()).take(essence, owned(essence)));
  step(0.3);
  dropTips(*this);
  click("CombineDuiHuan", "gemList.0.btn");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"材料不足"});
}

/// In the client's own tables, essence raises the pieces, so a second one is of no use. An owner may let pieces take each other.
TEST_F(Combo, furtherPiecesAreWantedIfTheyRaiseTheFirst) {
  constexpr i64 first = 1110010, second = 1110020;
  Belongings(session()).put({.item_type = first, .grid = 1, .package_type = PACKAGE_TYPE_HJZB});
  step(0.3);
  const auto isWanted = [] { return ComboExchange(myself()).offers.front().hasBadge(); };
  EXPECT_FALSE(isWanted());
  the<ConfigManager>().replace("ItemUpgradeData", ::text("itemtype:i\ttarget_itemtype:i\treq_id:l\treq_num:l\treq_level:i\tspend_money:i\n"
                                                         "%s\t%s\t%s\t2\t0\t0",
                                                         first, second, first));
  EXPECT_TRUE(isWanted());
  Belongings(session()).put({.item_type = second, .grid = 1, .package_type = PACKAGE_TYPE_HJZB});  // its highest level in this table
  step(0.3);
  EXPECT_FALSE(isWanted());
}
TEST_F(Combo, surplusPiecesAreTakenApart) {
  constexpr i64 essence = 60036101;
  open("CombineFenJieView");
  const i64 before = owned(essence);
  const auto& list = widget("CombineFenJieView", "gemList");
  EXPECT_EQ(ComboScrap(myself()).pieces.size(), 3u);
  EXPECT_FALSE(widget("CombineFenJieView", "btnSynth").enabled);
  click("CombineFenJieView", "gemList.0");
  click("CombineFenJieView", "gemList.1");  // the next two clicks untick the first piece and tick it again
  click("CombineFenJieView", "gemList.0");
  click("CombineFenJieView", "gemList.0");
  EXPECT_TRUE(list.children[0]->child("select").visible);
  dropTips(*this);
  click("CombineFenJieView", "btnSynth");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
  step(0.3);
  EXPECT_EQ(tipsSeen(*this).front(), "分解成功，获得10生肖精华");
  EXPECT_EQ(owned(essence), before + 10);
  EXPECT_EQ(ComboScrap(myself()).pieces.size(), 1u);
}

TEST_F(Combo, raisingNeedsTheHerosLevel) {
  open("CombineUpLevel");
  the<MainHeroData>().updateAll({ROLEATTRIB_METEM_LEVEL}, {0});
  step(0.1);
  dropTips(*this);
  click("CombineUpLevel", "btnUp");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"英雄等级不足！"});
  EXPECT_TRUE(sent<c2s::item_upgrade>().empty());
  EXPECT_TRUE(widget("CombineUpLevel", "gemList.0.name").redDot);  // the badge goes by the player's level
}

TEST_F(Combo, emptySetLeadsToTheExchange) {
  for (const auto& [place, piece] : Package(worn())) takeOff(place);
  open("CombineUpLevel");
  EXPECT_FALSE(widget("CombineUpLevel", "chosen").visible);
  click("CombineUpLevel", "btnExchange");
  EXPECT_TRUE(isOpen("CombineDuiHuan"));
  EXPECT_FALSE(isOpen("CombineUpLevel"));
}

/// The first link must lead to bosses that everybody may fight. The bosses behind the second link ask for a whole combo suit.
TEST_F(Combo, firstLinkLeadsToBossesForEverybody) {
  open("CombineEquipView");
  click("CombineEquipView", "getWay");
  click("GetWayView", "ways.0");
  step(0.3);
  EXPECT_TRUE(isOpen("BossPanelView"));
  EXPECT_FALSE(isOpen("BossHeJiView"));
}

TEST_F(Combo, playerAndHeroNeedTheirOwnTurns) {
  setTurns(session(), OfHero, 0);
  const auto raise = [&](bool hero) {
    const Item piece = worn().at(1);
    send<c2s::item_upgrade>(i64(PACKAGE_TYPE_HJZB), piece.item_id, materialsOf(stepOfPiece({myself()}, piece)), hero);
    step(0.3);
    return worn().at(1).item_type - piece.item_type;
  };
  EXPECT_EQ(raise(OfHero), 0);
  EXPECT_EQ(raise(OfPlayer), 10);  // the type of the next level is higher by 10
}

TEST_F(Combo, bookIsReadOnce) {
  const auto isLit = [] { return the<RedDotManager>().isRedByCheck("checkCombineRed"); };
  EXPECT_TRUE(isLit());
  open("CombineEquipView");
  click("CombineEquipView", "btnActive");
  step(0.3);
  EXPECT_FALSE(isLit());
  EXPECT_EQ(owned(CombineEquipConst::ITEM_ID), 0);
  EXPECT_TRUE(the<SkillController>().getSkillInfo(getTheLegendSkillId()));
}
/// Once the book is read, the combined blow does more harm to monsters, and the window says how much.
TEST_F(Combo, theBookAddsHarmToMonsters) {
  constexpr i64 field = 105, lastBoss = 7160200, added = 100000;
  const auto harm = [&] {  // what a combined blow does if the player and the hero have no attributes
    auto& state = session().character.temporary<WorldState>();
    World(session()).fight(field, std::array{Foes{lastBoss}});
    step(1.1);
    for (bool hero : {false, true}) session().character.part<Characters>().of(hero).attributes = {};
    state.anger = 100;
    const auto boss = std::ranges::find_if(state.beings, &Being::isFoe);
    const i64 before = boss->info.hp;
    send<c2s::attack>(boss->info.role_id, getTheLegendSkillId(), i64(0), i64(0));
    step(0.05);
    return before - boss->info.hp;
  };
  const auto promise = [this] { return text("CombineActiveView", "desc1").find(std::to_string(added)) != std::string::npos; };
  EXPECT_LT(harm(), added);
  open("CombineActiveView");
  EXPECT_FALSE(promise());
  open("CombineEquipView");
  click("CombineEquipView", "btnActive");
  step(0.3);
  EXPECT_TRUE(promise());
  EXPECT_GT(harm(), added);
}
