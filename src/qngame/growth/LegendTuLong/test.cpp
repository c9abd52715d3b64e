#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "platform/draw/pictures.h"
#include "platform/os/files.h"
#include "playing.h"
#include "qngame/growth/LegendTuLong/Dragon.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/tips/changeTipController.h"

namespace {
struct Dragon : Playing {
  Dragon() {
    login(Warrior, 300);
    step(0.5);
  }
  const Item& worn(i64 place) { return *the<BagController>().getHasWearEquipByPos(place); }
  i64 carried(i64 place) { return worn(place).exdata[ITEM_FIELD_DATA_DRAGON_EQUIP]; }
  void give(i64 type) {
    Belongings(session()).give(type);
    step(0.3);
  }
};
}  // namespace

TEST(DragonRules, valuesHoldThreeNumbers) {
  using Three = std::array<i64, 3>;
  EXPECT_EQ(splitStr(0), (Three{0, 0, 0}));
  EXPECT_EQ(splitStr(5), (Three{5, 0, 0}));
  EXPECT_EQ(splitStr(1002003), (Three{3, 2, 1}));
  EXPECT_EQ(splitStr(123'456'789'0), (Three{789, 456, 123}));
}
TEST_F(Dragon, badgesDependOnTheLastLevelOfBothHands) {
  struct Case {
    i64 place, level;
    i64 left, right;  // the levels reached last on each hand
    bool mayBeLit;
  };
  constexpr i64 helmet = POSITION_HELMET, onLeft = POSITION_HAND_L, onRight = POSITION_HAND_R;
  for (auto& [place, level, left, right, mayBeLit] :
       {Case{helmet, 1, 0, 0, true}, Case{helmet, 2, 0, 0, false}, Case{onRight, 3, 3, 0, true}, Case{onLeft, 1, 0, 4, true},
        Case{onLeft, 1, 2, 4, false}, Case{helmet, 0, 0, 0, true}}) {
    server(s2c::module_info{MODULE_TYPE_DRAGON_EQUIP_DATA, true, {onLeft, onRight}, {left, right}});
    EXPECT_EQ(checkCanUpLvel(myself(), place, level), mayBeLit) << place << ' ' << level;
  }
}

/// If an effect has no pictures of its own, any sword is drawn for it. The icon of the piece must then stay in sight.
TEST_F(Dragon, effectDoesNotCoverThePictureOfASword) {
  constexpr i64 sword = 13010010;
  const auto isEffectShown = [&] {
    open(Open::LegendTuLongSuc{{.item_type = sword}});
    return !effects("LegendTuLongSuc", "effectNode").empty();
  };
  const bool hasOwnPictures = hasPictures(showEffectOf(getItemData(sword)->animation));
  EXPECT_EQ(isEffectShown(), hasOwnPictures || !the<Pictures>().has(getItemIcon(sword)));
  // From now on, the icon has a picture, which no effect without pictures may cover.
  ASSERT_TRUE(the<Screen>().savePicture(the<Files>().getWritablePath() / "package" / getItemIcon(sword)));
  EXPECT_EQ(isEffectShown(), hasOwnPictures);
}
TEST_F(Dragon, pieceCarriesTheOrdinaryOne) {
  constexpr i64 dragonHelmet = 13030010;
  const i64 before = worn(POSITION_HELMET).item_type, power = the<MainPlayData>().fight;
  give(dragonHelmet);
  const auto& bag = the<BagController>();
  const i64 gain = powerGainOf({.item_type = dragonHelmet});
  send<c2s::put_on_equip>(bag.getItemsById(dragonHelmet).front(), i64(PACKAGE_TYPE_EQUIP_NORMAL), i64(POSITION_HELMET));
  step(0.3);
  EXPECT_EQ(worn(POSITION_HELMET).item_type, dragonHelmet);
  EXPECT_EQ(carried(POSITION_HELMET), before);
  EXPECT_EQ(bag.getEquipNameByItemData(worn(POSITION_HELMET)), getItemName(dragonHelmet));  // the name doesn't say 屠龙 twice
  EXPECT_GT(gain, 0);
  EXPECT_NEAR(double(the<MainPlayData>().fight - power), double(gain), 2);  // as much as the offer has promised
  EXPECT_EQ(bag.getItemCount(before), 0);
  EXPECT_TRUE(widget("LegendTuLongSuc", "cdFlag").visible);
  the<ViewManager>().close("LegendTuLongSuc");

  constexpr i64 better = 1031140, beyondTheTurns = 1031460;
  give(beyondTheTurns);
  EXPECT_FALSE(comes("LegendTuLongQuickCC"));
  send<c2s::item_inherit>(worn(POSITION_HELMET).item_id, bag.getItemsById(beyondTheTurns).front());
  step(0.3);
  EXPECT_EQ(carried(POSITION_HELMET), before);
  goToTown();
  give(better);
  ASSERT_TRUE(comes("LegendTuLongQuickCC"));
  step(16);  // the offer closes after 15 seconds
  EXPECT_FALSE(isOpen("LegendTuLongQuickCC"));
  const auto offerAgain = [&] {
    the<changeTipController>().dealOneTypeEquipData(*bag.getItemDataByItemId(bag.getItemsById(better).front()));
  };
  offerAgain();
  EXPECT_FALSE(comes("LegendTuLongQuickCC")) << "the player has let the offer pass";
  step(5 * 60);          // after ten minutes, such an offer may come again
  sitBeforeTheScreen();  // otherwise auto-battle would begin and find better pieces
  step(5 * 60);
  offerAgain();
  ASSERT_TRUE(comes("LegendTuLongQuickCC"));
  EXPECT_NE(text("LegendTuLongQuickCC", "getDes").find(getItemName(better)), std::string::npos);
  click("LegendTuLongQuickCC", "btnCC");
  step(0.3);
  EXPECT_EQ(worn(POSITION_HELMET).item_type, dragonHelmet);
  EXPECT_EQ(carried(POSITION_HELMET), better);
  EXPECT_TRUE(widget("LegendTuLongSuc", "ccFlag").visible);
}
TEST_F(Dragon, pieceGivesWhatItsTipPromises) {
  constexpr i64 helmet = 13030100;                          // blessing 50, greed 30, inheritance 20
  const auto lifeWith = [this](bool hero, i64 item_type) {  // item_type 0: with no helmet at all
    const auto package = dragonPackage(hero);
    Belongings own(session());
    own.put({.item_type = item_type, .grid = POSITION_HELMET, .package_type = package});
    if (!item_type) own.remove(own.packages().at(package).at(POSITION_HELMET), 1);
    updateAttributes(session());
    return session().character.part<Characters>().of(hero).attributes[Attr::max_hp];
  };
  const auto extraExperience = [this] {
    i64 percent = 0;
    for (auto* more : MoreExperience::inOrder()) percent += more->percent(session());
    return percent;
  };
  for (bool hero : {false, true}) {
    const double before = lifeWith(hero, 0);
    const i64 taught = extraExperience();
    const auto own = getAttributeData(getItemData(helmet)->attribute_id[0], int((hero ? heroOf(session()) : playerOf(session())).job));
    EXPECT_NEAR(lifeWith(hero, helmet) - before, 1.5 * (*own)[Attr::max_hp], 1) << hero;
    EXPECT_EQ(extraExperience() - taught, 2) << hero;  // in percent: an inheritance of 20 counts tenths
  }
}
/// Accepting ordinary boots must leave the dragon-slayer pieces in the other places alone.
TEST_F(Dragon, rightHandPieceCarriesToo) {
  constexpr i64 ring = 1091060, betterRing = 1091080, blade = 1011070, betterBlade = 1011150, boots = 1081140;
  goToTown();
  const auto put = [this](i64 type, i64 place, i64 carried) {
    Belongings(session()).put(
        {.item_type = type, .grid = place, .package_type = dragonPackage(OfPlayer), .exdata = {{ITEM_FIELD_DATA_DRAGON_EQUIP, carried}}});
  };
  put(13090010, POSITION_RING_L, betterRing);
  put(13100010, POSITION_RING_R, ring);
  put(13010010, POSITION_WEAPON, blade);
  for (i64 type : {betterRing, betterBlade, boots}) give(type);
  const auto& bag = the<BagController>();
  const auto carrier = carrierNow(bag.getItemDataByTypeId(betterRing).front());
  ASSERT_TRUE(carrier);
  send<c2s::item_inherit>(carrier->item_id, bag.getItemsById(betterRing).front());
  the<changeTipController>().accept({ChangeTip::Wear, bag.getItemDataByTypeId(boots).front()});
  step(0.3);
  EXPECT_EQ(carried(POSITION_RING_R), betterRing);
  EXPECT_EQ(worn(POSITION_SHOES).item_type, boots);
  EXPECT_EQ(carried(POSITION_WEAPON), blade) << "accepting the boots must not take the dragon-slayer blade off";
}
TEST_F(Dragon, armsPageAsksForEachPieceOnce) {
  the<ViewManager>().open("LegendTuLongView");
  constexpr i64 sword = 13010010, armour = 13020010;
  for (i64 made : {sword, armour}) {
    Widget& button = widget("LegendTuLongView", "btnHC");
    EXPECT_TRUE(button.flashing);
    button.clicked();
    step(0.3);
    EXPECT_EQ(myself().owned(made), 1);
    EXPECT_FALSE(button.flashing);
    click("LegendTuLongView", "equipList.1");
  }
}
TEST_F(Dragon, herosFirstPieceIsMadeInThePopup) {
  the<ViewManager>().open("HeroTulongView");
  click("HeroTulongView", "equipList.0");
  click("HeroTulongView", "btnHC");
  click("LegendTuLongCL", "btn_dz");
  step(0.3);
  const auto blade = the<BagController>().getHasWearEquipByPos(POSITION_WEAPON, PACKAGE_TYPE_HERO_ZSZB);
  EXPECT_EQ(blade->item_type, 13010010);
  EXPECT_NE(blade->exdata[ITEM_FIELD_DATA_DRAGON_EQUIP], 0);
  EXPECT_TRUE(myself().numbers(MODULE_TYPE_FORMULE_DATA).claimed(FORMULA_HERO_DRAGON, 1));
  EXPECT_TRUE(widget("LegendTuLongSuc", "cdFlag").visible);
}
/// Raising and making have a page each, and the icon must open the right one.
TEST_F(Dragon, iconLeadsToThePageOfItsStep) {
  constexpr i64 stone = 60032101;
  getServer().calendar.openDay = 15;  // the day on which dragon-slayer equipment opens
  getServer().sendCalendar();
  goToTown();
  Belongings own(session());
  ASSERT_TRUE(own.take(stone, own.count(stone)));
  for (auto& part : LegendTuLongConst::TL_EQUIP_FUSION_LIST)
    own.put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_DRAGON_SLAYER, part.bagPos, 1, {}),
             .grid = part.bagPos,
             .package_type = dragonPackage(OfPlayer)});
  const auto follow = [this] {
    step(11);  // the icon is updated every ten seconds
    ASSERT_TRUE(std::ranges::count(the<HudController>().tipIcons(), ChatViewTips::tulongEquip));
    the<HudController>().OnTipIconClicked(ChatViewTips::tulongEquip);
  };
  own.give(stone, 20);
  follow();
  EXPECT_TRUE(widget("LegendTLUpView", "btnFusion").flashing);
  own.remove(worn(POSITION_HELMET), 1);
  ASSERT_TRUE(own.take(stone, 10));  // enough to make a first piece, but not to raise one
  follow();
  EXPECT_TRUE(widget("LegendTLHCView", "btnFusion").flashing);
}
