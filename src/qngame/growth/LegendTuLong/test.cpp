#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "platform/draw/pictures.h"
#include "platform/os/files.h"
#include "playing.h"
#include "qngame/growth/LegendTuLong/Dragon.h"
#include "qngame/growth/LegendTuLong/LegendTuLongController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/tips/changeTipController.h"
#include "seen.h"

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
  void putOnHelmet(i64 type) {
    const i64 helmet = the<BagController>().getItemsById(type).front();
    send<c2s::put_on_equip>(helmet, i64(PACKAGE_TYPE_EQUIP_NORMAL), i64(POSITION_HELMET));
    step(0.3);
  }
  void wear(i64 place, i64 dragonPiece, i64 carriedPiece) {
    Belongings(session()).put({.item_type = dragonPiece,
                               .grid = place,
                               .package_type = dragonPackage(OfPlayer),
                               .exdata = {{ITEM_FIELD_DATA_DRAGON_EQUIP, carriedPiece}}});
  }
  static constexpr i64 dragonHelmet = 13030010;
};
}  // namespace

TEST(DragonRules, valuesHoldThreeNumbers) {
  using Three = std::array<i64, 3>;
  EXPECT_EQ(splitStr(0), (Three{0, 0, 0}));
  EXPECT_EQ(splitStr(5), (Three{5, 0, 0}));
  EXPECT_EQ(splitStr(1002003), (Three{3, 2, 1}));
  EXPECT_EQ(splitStr(1'234'567'890), (Three{789, 456, 123})) << "of ten digits, the last one is dropped";
}
/// A badge only invites the player to go on from the last level to which they have raised a piece in that place. For a bracelet, the last
/// level on the other hand will do, too.
TEST_F(Dragon, badgesDependOnTheLastLevelOfBothHands) {
  struct Case {
    i64 place, level;                     // level: of the piece there; 0: there is none, so the badge would invite to make the first
    i64 lastOnLeft = 0, lastOnRight = 0;  // the last level of a bracelet on each hand; 0: none was raised yet
    bool mayBeLit = false;
  };
  constexpr i64 helmet = POSITION_HELMET, onLeft = POSITION_HAND_L, onRight = POSITION_HAND_R;
  const Case cases[] = {
      // The player has never raised a helmet, so only the first one may be made and raised.
      {.place = helmet, .level = 0, .mayBeLit = true},
      {.place = helmet, .level = 1, .mayBeLit = true},
      {.place = helmet, .level = 2},
      // goes on from the last level of the other hand
      {.place = onRight, .level = 3, .lastOnLeft = 3, .mayBeLit = true},
      // a first bracelet on the left hand, where the player has never raised one
      {.place = onLeft, .level = 1, .lastOnRight = 4, .mayBeLit = true},
      // both hands have had better bracelets
      {.place = onLeft, .level = 1, .lastOnLeft = 2, .lastOnRight = 4},
  };
  for (auto& c : cases) {
    server(s2c::module_info{MODULE_TYPE_DRAGON_EQUIP_DATA, true, {onLeft, onRight}, {c.lastOnLeft, c.lastOnRight}});
    EXPECT_EQ(checkCanUpLvel(myself(), c.place, c.level), c.mayBeLit) << c.place << ' ' << c.level;
  }
}

/// The window shows the piece's icon, and an effect in front of it. If the pictures of this effect aren't installed, the client would draw
/// just any sword over the icon. So it then shows the effect only if there is no picture of the icon either.
TEST_F(Dragon, effectDoesNotCoverThePictureOfASword) {
  constexpr i64 sword = 13010010;
  const auto openAndSeeEffect = [&] {
    open(Open::LegendTuLongSuc{{.item_type = sword}});
    return !effects("LegendTuLongSuc", "effectNode").empty();
  };
  const bool hasOwnPictures = hasPictures(showEffectOf(getItemData(sword)->animation));
  const bool isShown = openAndSeeEffect();
  const bool hasIcon = the<Pictures>().has(getItemIcon(sword));
  EXPECT_EQ(isShown, hasOwnPictures || !hasIcon);
  // From here on the icon has a picture, which the drawn sword must not cover. Any picture will do: this one is of the screen.
  ASSERT_TRUE(the<Screen>().savePicture(the<Files>().getWritablePath() / "package" / getItemIcon(sword)));
  the<Screen>().findNewPictures();
  EXPECT_EQ(openAndSeeEffect(), hasOwnPictures);
}
TEST_F(Dragon, pieceCarriesTheOrdinaryOne) {
  const i64 ordinaryHelmet = worn(POSITION_HELMET).item_type;
  const i64 power = the<MainPlayData>().fight;
  give(dragonHelmet);
  const i64 promisedGain = powerGainOf({.item_type = dragonHelmet});
  putOnHelmet(dragonHelmet);
  EXPECT_EQ(worn(POSITION_HELMET).item_type, dragonHelmet);
  EXPECT_EQ(carried(POSITION_HELMET), ordinaryHelmet);
  EXPECT_EQ(the<BagController>().getItemCount(ordinaryHelmet), 0);
  EXPECT_GT(promisedGain, 0);
  EXPECT_NEAR(double(the<MainPlayData>().fight - power), double(promisedGain), 2);
  EXPECT_TRUE(widget("LegendTuLongSuc", "cdFlag").visible);  // says that a piece was put on
  // the name doesn't say 屠龙 twice
  EXPECT_EQ(the<BagController>().getEquipNameByItemData(worn(POSITION_HELMET)), getItemName(dragonHelmet));
}
/// A dragon-slayer piece is put over an ordinary piece, which it carries from then on. It must refuse one that the player couldn't wear.
TEST_F(Dragon, pieceDoesNotCarryWhatThePlayerCannotWear) {
  constexpr i64 beyondTheTurns = 1031460;  // needs more turns of reincarnation than the player has made
  const i64 ordinaryHelmet = worn(POSITION_HELMET).item_type;
  give(dragonHelmet);
  putOnHelmet(dragonHelmet);
  the<ViewManager>().close("LegendTuLongSuc");
  give(beyondTheTurns);
  EXPECT_FALSE(comes("LegendTuLongQuickCC"));
  send<c2s::item_inherit>(worn(POSITION_HELMET).item_id, the<BagController>().getItemsById(beyondTheTurns).front());
  step(0.3);
  EXPECT_EQ(carried(POSITION_HELMET), ordinaryHelmet);
}
/// A better ordinary piece is offered to the dragon-slayer piece that can carry it. If nobody answers, the offer rests for ten minutes.
TEST_F(Dragon, betterPiecesAreOfferedToTheCarrier) {
  constexpr i64 better = 1031140;
  give(dragonHelmet);
  putOnHelmet(dragonHelmet);
  the<ViewManager>().close("LegendTuLongSuc");
  goToTown();  // where the player finds no other pieces
  give(better);
  ASSERT_TRUE(comes("LegendTuLongQuickCC"));
  step(16);  // the offer closes after 15 seconds
  EXPECT_FALSE(isOpen("LegendTuLongQuickCC"));

  const auto offerAgain = [&] {
    const auto& bag = the<BagController>();
    the<changeTipController>().dealOneTypeEquipData(*bag.getItemDataByItemId(bag.getItemsById(better).front()));
  };
  offerAgain();
  EXPECT_FALSE(comes("LegendTuLongQuickCC"));
  step(5 * 60);
  sitBeforeTheScreen();  // otherwise auto-battle would begin and find better pieces
  step(5 * 60);
  offerAgain();
  ASSERT_TRUE(comes("LegendTuLongQuickCC"));

  EXPECT_NE(text("LegendTuLongQuickCC", "getDes").find(getItemName(better)), std::string::npos);
  click("LegendTuLongQuickCC", "btnCC");
  step(0.3);
  EXPECT_EQ(worn(POSITION_HELMET).item_type, dragonHelmet);
  EXPECT_EQ(carried(POSITION_HELMET), better);
  EXPECT_TRUE(widget("LegendTuLongSuc", "ccFlag").visible);  // says that a piece is carried
}
TEST_F(Dragon, blessingRaisesLifeAndInheritanceExperience) {
  constexpr i64 helmet = 13030100;                                   // blessing 50, greed 30, inheritance 20
  const auto putOnHelmetOfType = [this](bool hero, i64 item_type) {  // in the place of the helmet that was worn
    Belongings(session()).put({.item_type = item_type, .grid = POSITION_HELMET, .package_type = dragonPackage(hero)});
  };
  const auto takeOffHelmet = [&](bool hero) {
    constexpr i64 noType = 0;
    putOnHelmetOfType(hero, noType);  // so that there is something to take off, even if no helmet was worn
    Belongings own(session());
    own.remove(own.packages().at(dragonPackage(hero)).at(POSITION_HELMET), 1);
  };
  const auto lifeOf = [this](bool hero) {
    updateAttributes(session());
    return session().character.part<Characters>().of(hero).attributes[Attr::max_hp];
  };
  const auto extraExperience = [this] {
    i64 percent = 0;
    for (auto* more : MoreExperience::inOrder()) percent += more->percent(session());
    return percent;
  };
  for (bool hero : {false, true}) {
    takeOffHelmet(hero);
    const double lifeBefore = lifeOf(hero);
    const i64 experienceBefore = extraExperience();
    const int job = int((hero ? heroOf(session()) : playerOf(session())).job);
    const auto ofHelmet = getAttributeData(getItemData(helmet)->attribute_id[0], job);
    putOnHelmetOfType(hero, helmet);
    EXPECT_NEAR(lifeOf(hero) - lifeBefore, 1.5 * (*ofHelmet)[Attr::max_hp], 1) << hero;  // a blessing of 50 adds half
    constexpr i64 percentOfInheritance = 2;                                              // an inheritance of 20 counts tenths of a percent
    EXPECT_EQ(extraExperience() - experienceBefore, percentOfInheritance) << hero;
  }
}
/// The ring on the left hand already carries the best ring, so a second one is for the right hand.
TEST_F(Dragon, rightHandPieceCarriesToo) {
  constexpr i64 dragonRingL = 13090010, dragonRingR = 13100010;
  constexpr i64 ring = 1091060, bestRing = 1091080;  // ordinary rings
  goToTown();
  wear(POSITION_RING_L, dragonRingL, bestRing);
  wear(POSITION_RING_R, dragonRingR, ring);
  give(bestRing);

  const auto& bag = the<BagController>();
  const auto carrier = carrierNow(bag.getItemDataByTypeId(bestRing).front());
  ASSERT_TRUE(carrier);
  send<c2s::item_inherit>(carrier->item_id, bag.getItemsById(bestRing).front());
  step(0.3);
  EXPECT_EQ(carried(POSITION_RING_R), bestRing);
}
/// Besides the boots, a blade lies in the bag that is better than the carried one. But the player has only accepted the boots.
TEST_F(Dragon, ordinaryBootsLeaveTheDragonBladeAlone) {
  constexpr i64 dragonBlade = 13010010;
  constexpr i64 blade = 1011070, betterBlade = 1011150, boots = 1081140;  // ordinary pieces
  goToTown();
  wear(POSITION_WEAPON, dragonBlade, blade);
  for (i64 type : {betterBlade, boots}) give(type);

  the<changeTipController>().accept({ChangeTip::Wear, the<BagController>().getItemDataByTypeId(boots).front()});
  step(0.3);
  EXPECT_EQ(worn(POSITION_SHOES).item_type, boots);
  EXPECT_EQ(worn(POSITION_WEAPON).item_type, dragonBlade);
  EXPECT_EQ(carried(POSITION_WEAPON), blade);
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
/// The page has made the first helmet, which the player doesn't wear. From then on it raises this helmet, instead of making another one.
TEST_F(Dragon, pieceIsRaisedInTheBag) {
  const i64 ordinaryHelmet = worn(POSITION_HELMET).item_type;
  the<ViewManager>().open("LegendTLsynthesis");
  the<ViewManager>().getOpenedUI("LegendTLsynthesis")->jump(List{POSITION_HELMET});
  for (i64 made : {dragonHelmet, dragonHelmet + 10, dragonHelmet + 20}) {
    click("LegendTLsynthesis", "btnHC");
    step(0.3);
    EXPECT_EQ(the<BagController>().getItemsById(made).size(), 1u) << made;
  }
  EXPECT_TRUE(the<BagController>().getItemsById(dragonHelmet).empty());
  EXPECT_EQ(worn(POSITION_HELMET).item_type, ordinaryHelmet);
}
/// No badge or button may call for a further piece while the bag holds one for that place, whatever its level.
TEST_F(Dragon, aPieceInTheBagIsEnough) {
  constexpr i64 thirdHelmet = dragonHelmet + 20, bracelet = 13060010, secondBracelet = bracelet + 10, forRightHand = 13070010;
  const auto isWanted = [](i64 place) { return stepOfFirstDragon({myself()}, place).invites(); };
  EXPECT_TRUE(isWanted(POSITION_HELMET));
  give(thirdHelmet);
  EXPECT_FALSE(isWanted(POSITION_HELMET));

  wear(POSITION_HAND_L, bracelet, 0);
  step(0.3);
  EXPECT_TRUE(isWanted(POSITION_HAND_L)) << "the right hand has none yet";
  for (i64 inBag : {secondBracelet, forRightHand}) {
    give(inBag);
    EXPECT_FALSE(isWanted(POSITION_HAND_L)) << inBag;
    EXPECT_FALSE(isWanted(POSITION_HAND_R)) << inBag;  // bracelets for the left hand fit the right one, too
    ASSERT_TRUE(Belongings(session()).take(inBag, 1));
    step(0.3);
  }
}
/// The player has raised a helmet and then given it away. The smith's page has no badge for a new one, so nothing may call the player
/// there.
TEST_F(Dragon, thePlayerIsCalledToTheSmithOnlyForABadgeThere) {
  constexpr i64 bracelet = 13060010, girdle = 13050010;
  for (auto [place, piece] : {std::pair(POSITION_HAND_L, bracelet), {POSITION_HAND_R, bracelet}, {POSITION_GIRDLE, girdle}})
    wear(place, piece, 0);
  step(0.3);
  EXPECT_TRUE(the<LegendTuLongController>().checkTLSBSJ());
  server(s2c::module_info{MODULE_TYPE_DRAGON_EQUIP_DATA, true, {POSITION_HELMET}, {2}});
  EXPECT_FALSE(DragonForge({myself()}, DragonForge::making).isRed());
  EXPECT_FALSE(the<LegendTuLongController>().checkTLSBSJ());
}
TEST_F(Dragon, herosFirstPieceWaitsForTheDayOfItsFormula) {
  const auto setFormula = [this](i64 group, i64 day) {
    the<ConfigManager>().replace("ItemFormulaData",
                                 ::text("itemtype:i\treq_id:l\treq_num:l\treq_level:i\tspend_money:i\tupgrade_type:i\tdata:i\t"
                                        "begin_days:i\tmerge_times:i\tmerge_days:i\n"
                                        "13010010 13020010\t60032101\t10\t0\t0\t%s\t0\t0\t0\t%s",
                                        group, day));
    the<ViewManager>().close("HeroTulongView");
    the<ViewManager>().open("HeroTulongView");
    click("HeroTulongView", "equipList.0");
    dropTips(*this);
    click("HeroTulongView", "btnHC");
  };
  const i64 today = myself().openDay();
  constexpr i64 groupOfPage = 7;
  setFormula(groupOfPage, today + 1);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"请选中道具"});
  setFormula(groupOfPage + 1, today);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"请选中道具"});
  setFormula(groupOfPage, today);
  EXPECT_TRUE(isOpen("LegendTuLongCL"));
}
TEST_F(Dragon, herosFirstPieceIsMadeInThePopup) {
  the<ViewManager>().open("HeroTulongView");
  click("HeroTulongView", "equipList.0");
  click("HeroTulongView", "btnHC");
  click("LegendTuLongCL", "btn_dz");
  step(0.3);
  const auto blade = the<BagController>().getHasWearEquipByPos(POSITION_WEAPON, PACKAGE_TYPE_HERO_ZSZB);
  constexpr i64 firstBlade = 13010010;
  EXPECT_EQ(blade->item_type, firstBlade);
  EXPECT_NE(blade->exdata[ITEM_FIELD_DATA_DRAGON_EQUIP], 0);  // it carries the ordinary weapon that the hero wore before
  EXPECT_TRUE(myself().numbers(MODULE_TYPE_FORMULE_DATA).claimed(FORMULA_HERO_DRAGON, 1));
  EXPECT_TRUE(widget("LegendTuLongSuc", "cdFlag").visible);  // says that a piece was put on
}
/// The menu of the hero's page lists all stages. After a success it goes on in the same place or, if the stones don't suffice there, in
/// another one.
TEST_F(Dragon, herosMenuGoesOnWhereSomethingCanBeMade) {
  constexpr i64 stone = 60032101, forFirstStage = 10;  // the second stage takes more
  Belongings own(session());
  ASSERT_TRUE(own.take(stone, own.count(stone) - 2 * forFirstStage));
  the<ViewManager>().open("HeroLegendTLsynthesis");
  const auto chosen = [this] { return text("HeroLegendTLsynthesis", "rlab_name"); };
  EXPECT_EQ(chosen(), "屠龙之刃·一阶");
  click("HeroLegendTLsynthesis", "listNode.3");
  EXPECT_EQ(chosen(), "屠龙之刃·三阶");
  click("HeroLegendTLsynthesis", "btnHC");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"请先获得上一阶装备"});

  click("HeroLegendTLsynthesis", "listNode.1");
  click("HeroLegendTLsynthesis", "btnHC");
  step(1);
  EXPECT_EQ(chosen(), "屠龙战盔·一阶") << "the hero wears armour already, whose next stage takes more stones";
}
/// The smith only makes bracelets for the left hand, but the hero wears them on both.
TEST_F(Dragon, heroRaisesThePieceOfEachHand) {
  constexpr i64 bracelet = 13060010, nextBracelet = bracelet + 10;
  Belongings own(session());
  for (i64 hand : {POSITION_HAND_L, POSITION_HAND_R}) own.put({.item_type = bracelet, .grid = hand, .package_type = dragonPackage(OfHero)});
  step(0.3);
  the<ViewManager>().close("LegendTuLongSuc");
  the<ViewManager>().open("HeroLegendTLsynthesis");
  the<ViewManager>().getOpenedUI("HeroLegendTLsynthesis")->jump(List{POSITION_HAND_R});
  click("HeroLegendTLsynthesis", "btnHC");
  step(0.3);
  const auto& worn = myself().package(dragonPackage(OfHero));
  EXPECT_EQ(worn.at(POSITION_HAND_R).item_type, nextBracelet);
  EXPECT_EQ(worn.at(POSITION_HAND_L).item_type, bracelet);
}
/// The hero's page raises a piece that lies in the bag, instead of making another first one. After each success, it must go on with the
/// same piece.
TEST_F(Dragon, herosPageFollowsAPieceInTheBag) {
  constexpr i64 secondHelmet = dragonHelmet + 10, stone = 60032101;
  Belongings(session()).give(stone, 1000);
  give(secondHelmet);
  the<ViewManager>().open("HeroLegendTLsynthesis");
  the<ViewManager>().getOpenedUI("HeroLegendTLsynthesis")->jump(List{POSITION_HELMET});
  EXPECT_EQ(text("HeroLegendTLsynthesis", "rlab_name"), "屠龙战盔·三阶");
  for (auto next : {"屠龙战盔·四阶", "屠龙战盔·五阶"}) {
    click("HeroLegendTLsynthesis", "btnHC");
    step(1);
    EXPECT_EQ(text("HeroLegendTLsynthesis", "rlab_name"), next);
  }
  Belongings(session()).put({.item_type = dragonHelmet, .grid = POSITION_HELMET, .package_type = dragonPackage(OfHero)});
  step(0.3);
  the<ViewManager>().close("LegendTuLongSuc");
  click("HeroLegendTLsynthesis", "btnHC");
  step(1);
  EXPECT_EQ(text("HeroLegendTLsynthesis", "rlab_name"), "屠龙战盔·六阶") << "the hero wears a lesser helmet";
  EXPECT_EQ(myself().owned(dragonHelmet + 40), 1);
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
