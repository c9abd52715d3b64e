/*
 * Tests of the hero who accompanies a player, and of the equipment, rides, wings and skins of
 * both. Most tests log in at a chosen level, change something by clicks, by requests or directly
 * in the server's session, let time pass with step, and compare windows, client data and the
 * actors on the map. The steps are needed because requests and answers travel while time runs.
 * Where loot or fights could disturb a result, the test goes to town first.
 */
#include "core/ask/corequestions.h"
#include "core/ui/tabs.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/growth.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/growth/Hero/HeroController.h"
#include "qngame/growth/Hero/Ride.h"
#include "qngame/growth/Hero/rideController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/Scene/SceneController.h"
#include "seen.h"
#include "veteran.h"

namespace {
struct Hero : Playing {
  HeroController& hero = the<HeroController>();
  const MainHeroData& heroData = the<MainHeroData>();
  void reachHeroLevel() { gainExperience(session(), 100000000); }  // players get a hero from level 66 on
  // Looks for the main hero among the actors on the map. This differs from heroData.exists(): a
  // hero who has fallen and been taken away is still known to the client, but not found here.
  bool isInTheWorld() {
    return std::ranges::any_of(the<SceneController>().getAllHero(), [](auto* actor) { return actor->isMainHero(); });
  }
};
}  // namespace

TEST_F(Hero, playerChoosesAHeroOnce) {
  // Level 65 is one short of the hero's level, so neither the choice nor a hero may be there yet.
  login(Warrior, 65);
  EXPECT_FALSE(isOpen("HeroSelectView"));
  EXPECT_FALSE(heroData.exists() || isInTheWorld());
  reachHeroLevel();
  ASSERT_TRUE(comes("HeroSelectView"));
  // Entry 2 of the list is the Taoist and btnSex_1 the male, as the look expected below shows.
  click("HeroSelectView", "jobBtnList.2");
  click("HeroSelectView", "btnSex_1");
  click("HeroSelectView", "btnSure");
  // This second and the 2.5 below make 3.5, half a second more than the hero needs to arrive.
  step(1);
  the<ViewManager>().close("guide_force_hero");  // the hero comes even if this announcement is closed
  step(2.5);                                     // the hero is three seconds on the way
  EXPECT_EQ(hero.getHeroLook(), lookOf({Taoist, Male}));
  EXPECT_EQ(heroData.job, Taoist);
  EXPECT_EQ(heroData.level, the<MainPlayData>().level);
  EXPECT_TRUE(isInTheWorld());
  const auto& worn = the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_HERO_ZSZB);
  EXPECT_EQ(worn.size(), 10u);
  for (auto& [position, piece] : worn) EXPECT_TRUE(CheckCanEquipOn(piece, heroData)) << position;
  // After a new connection the client must know the hero again and must not offer the choice a
  // second time.
  line().cut();
  step(20);  // long enough for the client to connect again
  EXPECT_EQ(heroData.look, lookOf({Taoist, Male}));
  EXPECT_FALSE(isOpen("HeroSelectView"));
}
TEST_F(Hero, swipeTurnsThePagesOfAttributes) {
  login(Warrior, 300);
  the<ViewManager>().open("HeroAttrView");
  EXPECT_FALSE(widget("HeroAttrView", "btnLast").visible);
  auto& screen = the<Screen>();
  // The finger moves 500 units to the left, which turns to the next page. The button for going
  // back is hidden on the first page and has to appear now.
  screen.touchBegan(900, 360);
  screen.touchMoved(400, 360);
  screen.touchEnded(400, 360);
  step(1);
  EXPECT_EQ(text("HeroAttrView", "s_pageView.0.attrType1"), "神圣伤害：");
  EXPECT_TRUE(widget("HeroAttrView", "btnLast").visible);
}
TEST_F(Hero, newLevelDoesNotOpenTheChoiceAgain) {
  login(Warrior, 65);
  reachHeroLevel();
  ASSERT_TRUE(comes("HeroSelectView"));
  click("HeroSelectView", "btnSure");
  step(1);
  // The new level comes while the hero is still on the way, one second after the choice. Three
  // more seconds then let the hero arrive before the window is looked for.
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 1));
  step(3);
  ASSERT_TRUE(heroData.exists());
  EXPECT_FALSE(comes("HeroSelectView"));
}
TEST_F(Hero, aHeroComesByItselfUnlessThePlayerLeaves) {
  login(Mage, 65);
  reachHeroLevel();
  ASSERT_TRUE(comes("HeroSelectView"));
  // After 28 seconds the window must still wait for the player. The next 2.5 make 30.5, just past
  // the limit.
  step(28);
  ASSERT_TRUE(isOpen("HeroSelectView"));
  step(2.5);                                // the player has 30 seconds to choose
  EXPECT_TRUE(isOpen("guide_force_hero"));  // the hero is on the way
  // Leaving for the login must cancel the hero who is on the way. Five seconds are longer than the
  // hero would take, so a request that was still pending would have been sent by then.
  ask(Ask::onBackLogin{});
  step(5);
  EXPECT_TRUE(sent<c2s::active_hero>().empty());
}
TEST_F(Hero, newJobBringsNewClothes) {
  login(Warrior, 300);
  // A login at level 300 brings a female mage as hero. The hidden button and the change of clothes
  // below rest on this.
  ASSERT_EQ(heroData.look, lookOf({Mage, Female}));
  the<ViewManager>().open("HeroReSelectView");
  click("HeroReSelectView", "jobBtnList.1");
  click("HeroReSelectView", "btnSex_2");
  EXPECT_FALSE(widget("HeroReSelectView", "btnSure").visible);  // the hero is a female mage already
  click("HeroReSelectView", "jobBtnList.0");
  click("HeroReSelectView", "btnSure");
  // The change takes effect after a question, which this button confirms.
  click("QuestionView", "btnFirst");
  step(0.5);
  EXPECT_EQ(heroData.look, lookOf({Warrior, Female}));
  const auto worn = [](i64 position) { return the<BagController>().getHasWearEquipByPos(position, PACKAGE_TYPE_HERO_ZSZB); };
  EXPECT_EQ(getJobByItemType(worn(POSITION_WEAPON)->item_type), Warrior);
  // The armour place holds the dragon-slayer piece, and that piece keeps the type of the armour
  // beneath it in exdata. So the job is read from there and not from item_type.
  EXPECT_EQ(getJobByItemType(worn(POSITION_ARMOR)->exdata[ITEM_FIELD_DATA_DRAGON_EQUIP]), Warrior);  // worn under a dragon-slayer piece
  EXPECT_TRUE(isInTheWorld());
}
TEST_F(Hero, newHeroDoesNotHealThePlayer) {
  login(Warrior, 300);
  goToTown();
  const auto life = [](RoleAttribute key) { return the<MainPlayData>().getAttr(key); };
  // Takes half of the full life, so that a refill caused by the new hero would show at once.
  World(session()).hurtPlayer(life(ROLEATTRIB_MAX_HP) / 2);
  send<c2s::resel_hero>(lookOf({Warrior, Female}));
  step(0.1);
  EXPECT_LT(life(ROLEATTRIB_HP), life(ROLEATTRIB_MAX_HP));
}
TEST_F(Hero, newJobNeitherHealsNorRevives) {
  login(Warrior, 300);
  goToTown();
  const auto hasFullLife = [&] {
    const auto* actor = the<SceneController>().getActorSo(heroData.playerId);
    return actor->getHp() == actor->getMaxHp();
  };
  // Changes the hero and makes sure that the actor on the map has the new job, so that the life
  // read afterwards belongs to the new hero. The actor is fetched by id at each use rather than
  // kept across the change.
  const auto choose = [this](i64 look) {
    send<c2s::resel_hero>(look);
    step(0.1);
    EXPECT_EQ(the<SceneController>().getActorSo(heroData.playerId)->getJob(), personOf(look).job);
  };
  World(session()).hurtCompanions(the<SceneController>().getActorSo(heroData.playerId)->getHp() / 2);
  choose(lookOf({Warrior, Female}));
  EXPECT_FALSE(hasFullLife());
  // A blow of 2^40, about 1.1 trillion, kills the hero. Choosing another job must then leave the
  // hero dead and out of the fight.
  World(session()).hurtCompanions(i64(1) << 40);
  choose(lookOf({Taoist, Male}));
  EXPECT_TRUE(the<SceneController>().getActorSo(heroData.playerId)->isDie());
  EXPECT_FALSE(heroData.is_fight);
}
TEST_F(Hero, newJobsAttributesAreNotAnnounced) {
  login(Warrior, 300);
  goToTown();
  step(1);
  // Closes what the login has announced, so that an open window at the end can come from the new
  // hero alone.
  the<ViewManager>().close("GainTips");
  send<c2s::resel_hero>(lookOf({Taoist, Male}));
  step(1);
  EXPECT_FALSE(isOpen("GainTips"));
}
/// When the player chooses another hero, the hero's pieces in the bag turn into pieces for that hero's job.
TEST_F(Hero, heroPiecesInTheBagFitTheChosenHero) {
  constexpr i64 helmet = 9031010;  // only heroes wear it; this one is for warriors
  // Takes the entry with the highest cell. This is the newest piece as long as nothing else is put
  // behind it, so other loot would spoil the checks.
  const auto lastInBag = [&] { return the<BagController>().getItemDatasByPackageType().rbegin()->second; };
  login(Warrior, 65);
  goToTown();  // where no loot gets into the bag after the prize
  reachHeroLevel();
  // The helmet arrives before there is a hero. Choosing a Taoist must then turn this warrior's
  // piece into one that the Taoist can wear.
  giveAwards(session(), List{helmet}, List{1});
  send<c2s::active_hero>(lookOf({Taoist, Female}));
  step(0.3);
  EXPECT_TRUE(checkEquipBelong(lastInBag(), heroData)) << lastInBag().item_type;

  // Both types are worked out while the hero is a Taoist and the player a warrior. The first
  // therefore stops fitting once the hero becomes a mage, and has to be exchanged.
  const i64 heroArmour = pieceFor(heroOf(session()), POSITION_ARMOR, 9);
  const i64 ownArmour = pieceFor(playerOf(session()), POSITION_ARMOR, 9);
  const auto changeHeroWhileOwning = [&](i64 piece) {
    Belongings(session()).give(piece);
    send<c2s::resel_hero>(lookOf({Mage, Male}));
    step(0.3);
  };
  changeHeroWhileOwning(heroArmour);
  EXPECT_TRUE(checkEquipBelong(lastInBag(), heroData));
  EXPECT_FALSE(checkEquipBelong(lastInBag(), the<MainPlayData>()));
  changeHeroWhileOwning(ownArmour);
  EXPECT_FALSE(checkEquipBelong(lastInBag(), heroData));
  EXPECT_TRUE(checkEquipBelong(lastInBag(), the<MainPlayData>())) << "pieces for the player's own job stay the player's";
}
TEST_F(Hero, heroPiecesChangeWithTheHerosJob) {
  login(Warrior, 300);
  goToTown();  // no loot comes here, so the helmet is the last item in the bag
  Belongings(session()).give(pieceFor(heroOf(session()), POSITION_HELMET, 8));
  step(0.1);
  const auto bag = [] { return the<BagController>().getItemDatasByPackageType(); };
  const i64 cellOfHelmet = bag().rbegin()->first;
  // The hero starts as a mage, so the helmet must go from mage to warrior and back to mage. It is
  // looked up by its cell, which has to stay the same through both changes.
  for (const i64 look : {lookOf({Warrior, Male}), lookOf({Mage, Male})}) {
    send<c2s::resel_hero>(look);
    step(0.3);
    EXPECT_TRUE(checkEquipBelong(bag().at(cellOfHelmet), heroData)) << look;
  }
}
/// The player and the hero are both warriors. When the hero becomes a mage, a piece in the bag turns into one for mages, unless the player
/// could use it.
TEST_F(Hero, onlySurplusPiecesChangeWithTheHerosJob) {
  login(Warrior, 300);
  goToTown();
  // Makes pieces for the player's job. They also fit the hero for as long as the hero is a
  // warrior.
  const auto pieceOf = [this](i64 position, i64 level) { return pieceFor(playerOf(session()), position, level); };
  const auto changeHeroTo = [this](i64 job) {
    send<c2s::resel_hero>(lookOf({job, Male}));
    step(0.3);
  };
  // The player wears pieces of level 6, except for a weaker ring on the right hand.
  Belongings(session()).put({.item_type = pieceOf(POSITION_RING_R, 4), .grid = POSITION_RING_R, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  // The login brings a mage as hero, so this change is needed before the first case.
  changeHeroTo(Warrior);
  struct Case {
    i64 position, level;
    bool isSurplus;
  };
  // A ring can go on either hand. The third case is a left ring of level 6: it is no better than
  // the left ring worn, but it beats the ring of level 4 on the right, so it must remain a
  // warrior's piece.
  for (const auto& [position, level, isSurplus] : {Case{POSITION_HELMET, 6, true},      // no better than the player's helmet
                                                   Case{POSITION_HELMET, 8, false},     // better
                                                   Case{POSITION_RING_L, 6, false}}) {  // better than the ring on the right hand
    Belongings(session()).give(pieceOf(position, level));
    step(0.1);
    const i64 cell = the<BagController>().getItemDatasByPackageType().rbegin()->first;  // where the new piece lies
    changeHeroTo(Mage);
    const Item piece = the<BagController>().getItemDatasByPackageType().at(cell);
    const bool isForMage = checkEquipBelong(piece, heroData);
    EXPECT_EQ(isForMage, isSurplus) << position << " " << level;
    // Makes the hero a warrior again, so that the next case also starts with two warriors.
    changeHeroTo(Warrior);
  }
}
TEST_F(Hero, heroWearsTheirEquipmentOnTheMap) {
  login(Warrior, 300);
  step(1.5);
  // Reads the weapon and body models from the actor on the map, who is looked up anew for each
  // reading.
  const auto seen = [&] {
    const auto* actor = the<SceneController>().getActorSo(heroData.playerId);
    return std::pair(actor->getWeaponModelId(), actor->getBodyModelId());
  };
  const auto before = seen();
  // A hero without a weapon model at the start would make the comparison after the change say
  // little.
  EXPECT_GT(before.first, 0);
  constexpr i64 level = 5;
  for (const i64 position : {POSITION_WEAPON, POSITION_ARMOR})
    Belongings(session()).put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_HERO_SZ, position, level, heroOf(session())),
                               .grid = position,
                               .package_type = PACKAGE_TYPE_HERO_SZ});
  step(1.5);
  const auto look = *the<RoleController>().dealTheNeedViewData(heroData.playerId);
  // The window's data holds the body id of the clothes. lookOfClothes joins it with the hero's sex
  // to give the model expected on the map.
  EXPECT_EQ(seen(), std::pair(look.weaponId, lookOfClothes(look.bodyId, heroData.sex))) << "the hero must look as in the window";
  EXPECT_NE(seen(), before);
}
TEST_F(Hero, playerShowsTheLatestSuit) {
  login(Warrior, 300);
  // Collects the body models seen so far. An insertion fails for a model that is already there, so
  // each new suit must differ from all earlier ones and not just from the last.
  std::set<i64> looks;
  const auto expectNewLookWith = [&](ItemSort sort, i64 level) {
    const auto package = packageOf(sort, OfPlayer);
    Belongings(session()).put({.item_type = getTheLegendEquipIdByRules(sort, POSITION_ARMOR, level, playerOf(session())),
                               .grid = POSITION_ARMOR,
                               .package_type = *package});
    step(1.5);
    EXPECT_TRUE(looks.insert(the<SceneController>().getMainPlayerSo()->getBodyModelId()).second) << sort << " " << level;
  };
  // The order of this list matters. Suits of the earlier sorts are not taken off, so each later
  // sort has to win over those that are already worn.
  for (const auto& [sort, level] :
       {std::pair(ITEM_SORT_RXSZ, 1), {ITEM_SORT_RXSZ, 2}, {ITEM_SORT_PG_SZ, 1}, {ITEM_SORT_PG_SZ, 2}, {ITEM_SORT_DRAGON_SLAYER, 3}})
    expectNewLookWith(sort, level);
}
/// Players without clothes must look the same in windows as on the map.
TEST_F(Hero, playerWithoutClothesHasABody) {
  login(Warrior, 12);
  const auto* me = the<SceneController>().getMainPlayerSo();
  // Gets the body by way of the data that windows use, while the actor on the map gives the other
  // side of the comparison.
  const auto body = [] { return bodyOf(*the<RoleController>().dealTheNeedViewData(the<MainPlayData>().playerId)); };
  EXPECT_EQ(body(), me->getBodyModelId());
  const auto clothes = the<BagController>().getHasWearEquipByPos(POSITION_ARMOR, PACKAGE_TYPE_EQUIP_NORMAL);
  // Without clothes to take off, the second half of the test would have no meaning, so it stops
  // here.
  ASSERT_TRUE(clothes);
  send<c2s::take_off_equip>(clothes->item_id);
  step(1.5);
  EXPECT_EQ(body(), plainBody(the<MainPlayData>().look));
  EXPECT_EQ(body(), me->getBodyModelId());
}
/// The answer of the server may be lost together with the connection.
TEST_F(Hero, aPieceIsTakenOffThoughTheLineBreaks) {
  login(Warrior, 300);
  goToTown();
  the<ViewManager>().open("RolePageView");
  step(0.3);
  // The background of a place is visible while no piece lies there, so it tells whether the place
  // is empty.
  const auto isEmpty = [this] { return widget("RoleNormalEquipPage", "left.0.item_bg").visible; };
  ASSERT_FALSE(isEmpty());
  click("RoleNormalEquipPage", "left.0");
  click("ItemTipView", "btnRight");
  step(0.05);  // the request arrives, but not its answer
  // If the piece were already gone, the answer would have come through before the cut, and the
  // test would not show what happens when it is lost.
  ASSERT_FALSE(isEmpty());
  line().cut();
  step(8);  // until the client is connected again
  EXPECT_TRUE(isEmpty());
}
TEST_F(Hero, allPlacesFitOnThePage) {
  login(Warrior, 300);
  for (auto page : {"RoleNormalEquipPage", "RoleLegendEquipPage", "HeroNormalEquipPage", "HeroLegendEquipPage"}) {
    the<ViewManager>().open(page);
    step(0.1);
    for (auto places : {"left", "right", "others"}) {
      const Widget& list = widget(page, places);
      // The content of a list may not be longer than its room, or some places could be reached by
      // scrolling alone.
      EXPECT_LE(list.scrolling->content, list.getRoom()) << page << ' ' << places;
    }
  }
}
TEST_F(Hero, gainsOfPowerAreAnnouncedTogether) {
  login(Warrior, 300);
  goToTown();
  step(1);
  // Clears the tips left from the login, so that they don't mix with the gains sent below.
  dropTips(*this);
  const i64 before = heroData.fight;
  // The three values are all counted from the same start and are not steps. A tip for the last
  // message alone would say +80, which is 170 - 90; one tip for all three says +170.
  for (i64 gain : {50, 90, 170}) {
    server(s2c::role_attrib{OfHero, {ROLEATTRIB_COMBAT_POWER}, {before + gain}});
    step(0.3);
  }
  step(0.6);
  EXPECT_EQ(plainText(text("GainTips", "line_1.lab")), "英雄战斗力 +170");
}

TEST_F(Hero, returningToThePlayersTabKeepsItsPageAndTitle) {
  login(Warrior, 300);
  // The path to the first page: tab 1 is the player's, and page 3 within it is HorseHuan, which
  // must still be open after a visit to the hero's tab.
  const List skinsOfThePlayer{1, 3};
  auto* window = static_cast<TabView*>(openAt("rideBaseView", skinsOfThePlayer));
  const std::string name = *window->root().text;
  constexpr i64 playersTab = 1, herosTab = 2;
  for (i64 tab : {herosTab, playersTab}) window->selectPage(tab);
  EXPECT_TRUE(isOpen("HorseHuan"));
  EXPECT_EQ(*window->root().text, name);
}
TEST_F(Hero, playersPageShowsTheLifeThatTheServerSends) {
  login(Warrior, 300);
  // The values are sent before the window opens, so the page has to take them from what the client
  // has stored.
  server(s2c::role_attrib{OfPlayer, {ROLEATTRIB_HP, ROLEATTRIB_MAX_HP}, {1200, 1500}});
  the<ViewManager>().open("RolePageView");
  EXPECT_EQ(text("RolePageView", "s_pageView.0.attrValue1"), "1200/1500");
}
/// Inner force absorbs a part of each blow, and comes back with time.
TEST_F(Hero, blowsUseUpInnerForce) {
  loginVeteran(*this);
  goToTown();
  the<ViewManager>().open("RolePageView");
  const auto force = [this] { return text("RolePageView", "s_pageView.2.attrValue1"); };
  const std::string whole = force();
  World(session()).hurtPlayer(the<MainPlayData>().getAttr(ROLEATTRIB_MAX_HP) / 2);
  step(0.1);
  EXPECT_NE(force(), whole);
  // The text has the form current/maximum. The part from the slash on must stay the same, since a
  // blow uses up force but does not lower its maximum.
  EXPECT_EQ(force().substr(force().find('/')), whole.substr(whole.find('/')));
  // A minute without further blows has to be enough to fill the force completely.
  step(60);
  EXPECT_EQ(force(), whole);
}
TEST_F(Hero, aHeroWithoutANameIsCalledAfterThePlayer) {
  login(Warrior, 300);
  the<ViewManager>().open("HeroPageView");
  EXPECT_EQ(text("HeroNormalEquipPage", "playName"), the<MainPlayData>().playerName.raw() + "的英雄");
}
TEST_F(Hero, heroPageShowsWounds) {
  login(Warrior, 300);
  goToTown();
  the<ViewManager>().open("HeroPageView");
  const auto life = [this] { return text("HeroPageView", "s_pageView.0.attrValue1"); };
  const std::string whole = life();
  World(session()).hurtCompanions(the<SceneController>().getActorSo(heroData.playerId)->getHp() / 2);
  step(0.1);
  EXPECT_NE(life(), whole);
  // The blow is far greater than the life that is left. The page must then show 0 before the slash
  // and not a negative number.
  World(session()).hurtCompanions(i64(1) << 40);
  step(0.1);
  EXPECT_TRUE(life().starts_with("0/")) << life();
}
TEST_F(Hero, heroWindowLeadsBackUnlessThePlayerHasLookedAround) {
  login(Warrior, 300);
  for (const bool looksAround : {false, true}) {
    the<ViewManager>().open("HeroBaseView");
    // Names the window to which closing leads back. A click on another tab must cancel this, so
    // RoleBaseView opens in the first round and stays closed in the second.
    the<TipController>().rememberBackWin("RoleBaseView");
    if (looksAround) click("HeroBaseView", "fengye.2");
    click("HeroBaseView", "closeBtn");
    EXPECT_EQ(isOpen("RoleBaseView"), !looksAround);
    // Closes the window that the first round has opened, or the second round would find it open.
    the<ViewManager>().close("RoleBaseView");
  }
}
TEST_F(Hero, heroWindowStaysOpenWhileTheClassChangeIsClosed) {
  for (const auto [level, leads] : {std::pair(70, false), {300, true}}) {
    // Each level needs a login of its own, so client and server start afresh for the second round.
    restart();
    login(Warrior, level);
    the<ViewManager>().open("HeroBaseView");
    click("HeroPageView", "btnChangeJob");
    EXPECT_EQ(isOpen("HeroChangeJobBaseView"), leads) << level;
    EXPECT_EQ(isOpen("HeroBaseView"), !leads) << level;
  }
}
TEST_F(Hero, playerAndHeroShowWingsOnTheMap) {
  constexpr i64 pill = 60161001, ofHero = 60161002, newSkin = 60430031, skin = 2;
  login(Warrior, 300);
  for (i64 item : {pill, ofHero, newSkin}) Belongings(session()).give(item, 50);
  const auto wings = [&] {
    // Returns the wing models of the player and of the hero, in this order. The hero must already
    // be on the map, hence the wait before the first call.
    const auto& all = the<SceneController>().getAllHero();
    const auto mine = std::ranges::find_if(all, [](auto* actor) { return actor->isMainHero(); });
    return std::pair(the<SceneController>().getMainPlayerSo()->getWingModelId(), (*mine)->getWingModelId());
  };
  step(1.5);
  EXPECT_EQ(wings(), std::pair(i64(0), i64(0)));
  send<c2s::wings_advance>();
  send<c2s::hero_wings_advance>();
  send<c2s::up_wings_skin>(skin);
  send<c2s::wings_skin_appear>(skin);
  step(1.5);
  EXPECT_EQ(wings(), std::pair(i64(30103), i64(30001)));  // the player's skin, and the hero's first wings
}
/// A pill that raises a skin must bring at least as much power as one that raises the ride through its first stars.
TEST_F(Hero, skinsAreWorthTheirPills) {
  login(Warrior, 300);
  for (auto& ride : rides) {
    const auto stars = table<RideData>(ride.levels).all();
    // Levels count from 1, and each entry holds the attributes reached at that level, so what a
    // single level brings is the difference between two neighbours.
    const auto power = [&](i64 level) { return double(fightCapacity(nth(stars, level).attribute_id, Warrior)); };
    double leastOfStars = 1e9;  // the least power that a pill brings through one of the first stars
    for (i64 level = 2; level <= 10; ++level) {
      const double gain = power(level) - power(level - 1);
      // Spreads the gain over the pills of this level. If a level brought 300 power for 10 pills,
      // each pill would count 30, and the lowest such value becomes the bar for the skins.
      leastOfStars = std::min(leastOfStars, gain / double(nth(stars, level).level_up_nums));
    }
    for (auto& skin : table<RideSkinData>(ride.skins()).all()) {
      if (skin.level <= 1) continue;  // the first level takes no pills, but the skin's own item
      // Here the attributes of the skin's level are counted in full, not as a gain over the level
      // before as with the stars.
      const double ofPill = double(fightCapacity(skin.attribute_id, Warrior)) / double(skin.req_item_nums);
      EXPECT_GE(ofPill, leastOfStars) << skin.id << " level " << skin.level;
    }
  }
}
/// An owner may let a skin change its look, or gain its skill, at a later level.
TEST_F(Hero, aSkinLooksAsItsLevelSays) {
  constexpr i64 skin = 1, skill = 81011, young = 40102, grown = 40105;
  login(Warrior, 300);
  // Puts in a table with two rows for the same skin, which are its levels 1 and 2 in this order.
  // The first has look 40102 and no skill, the second look 40105 and skill 81011.
  the<ConfigManager>().replace(
      "HorseSkinData", ::text("id:i+\treq_item:i\treq_item_nums:i\tattribute_id:i\tlook:i\tmagic_type:i\tmagic_level:i\texplain_color:i\n"
                              "%s\t60410102\t1\t1930100001\t%s\t0\t0\t0\n%s\t60021031\t4\t1930100001\t%s\t%s\t1\t0",
                              skin, young, skin, grown, skill));
  for (auto& [level, look, gainedSkill] : {std::tuple(i64(1), young, i64(0)), {2, grown, skill}}) {
    server(s2c::horse_info{.level = 5, .horse_id = skin, .skin_ids = {skin}, .skin_lvs = {level}});
    // The table holds one skin, so the first entry is the one to check.
    const auto shown = RideSkins({myself()}, RideSkins::kinds[RoleMount]).steps.front();
    EXPECT_EQ(shown.look, look);
    EXPECT_EQ(shown.magic_type, gainedSkill);
    EXPECT_EQ(rideLookOf(myself(), RoleMount), look) << "what others see";
  }
}
/// Pills do many times as much for the wings as for a skin, so no badge may invite the player to spend them on a skin.
TEST_F(Hero, noBadgeForSkinsWhilePillsRaiseTheWings) {
  static constexpr i64 pill = 60161001, newSkin = 60430031, skin = 2;
  login(Warrior, 300);
  for (i64 item : {pill, newSkin}) Belongings(session()).give(item, 50);
  send<c2s::up_wings_skin>(skin);
  step(0.5);
  // The first value says that the skin could be raised now, the second that a badge may point to
  // it. The two must differ while the wings can still use the pills.
  const auto readyAndInvites = [] {
    const auto skins = RideSkins({myself()}, RideSkins::kinds[RoleWings]).steps;
    const auto its = std::ranges::find(skins, skin, &RideSkins::Skin::id);
    return std::pair(its->isReady(), its->invites());
  };
  EXPECT_EQ(readyAndInvites(), std::pair(true, false));
  auto& wings = session().character.part<s2c::wings_info>();
  // The table has one row for each level, so its size is the highest level. Wings at that level
  // need no more pills, and the badge for the skin may appear.
  wings.level = std::ssize(table<RideData>("WingsData").all());
  session().send(wings);
  step(0.5);
  EXPECT_EQ(readyAndInvites(), std::pair(true, true));
}
TEST_F(Hero, surplusSkinItemsBecomePills) {
  constexpr i64 item = 60410102, skins = 12, more = 3, itemWithoutSkin = 60410199, pill = 60021031;
  login(Warrior, 300);
  Belongings own(session());
  const i64 before = own.count(pill);
  // Gives 15 items: 12 stay, and each of the other 3 becomes 100 pills, which makes 300.
  own.give(item, skins + more);
  EXPECT_EQ(own.count(item), skins);  // six for the player, six for the hero
  EXPECT_EQ(own.count(pill), before + 100 * more);
  // An item that belongs to no skin is surplus from the first one on, so the sum rises by another
  // 100 to 400.
  own.give(itemWithoutSkin);
  EXPECT_EQ(own.count(pill), before + 100 * (more + 1));
}
TEST_F(Hero, ridePiecesEndAtTheTenthLevel) {
  login(Warrior, 300);
  for (auto& [sort, package, page] :
       {std::tuple(ITEM_SORT_HORSE, PACKAGE_TYPE_HORSE, "MountSynthesis"), {ITEM_SORT_WINGS, PACKAGE_TYPE_WINGS, "WingSynthesis"}}) {
    // Puts a piece of the given level on the first place and opens the page, whose button says 已满级
    // when the piece can go no higher.
    const auto isFullAt = [&](i64 level) {
      Belongings(session()).put({.item_type = getTheLegendEquipIdByRules(sort, 1, level), .grid = 1, .package_type = package});
      step(0.3);
      the<ViewManager>().open(page);
      return text(page, "btnFusion") == "已满级";
    };
    EXPECT_FALSE(isFullAt(9)) << page;
    EXPECT_TRUE(isFullAt(10)) << page;
  }
}
/// An offer may put on a piece before the ride has opened its place. The piece already counts, so no lock may cover it.
TEST_F(Hero, wornRidePieceHasNoLock) {
  login(Warrior, 300);
  goToTown();
  for (auto& [sort, page] : {std::pair(ITEM_SORT_HORSE, "HorseView"), {ITEM_SORT_WINGS, "WingView"}}) {
    // Places count from 1 but the entries of the page from 0, so the last place is subList.4.
    const i64 last = assistPlaces;
    const i64 piece = getTheLegendEquipIdByRules(sort, last, 1, playerOf(session()));
    the<ViewManager>().open(page);
    const auto isLocked = [&] { return widget(page, "subList.4.lock").visible; };
    // The lock must be there at first, or its absence after the piece is put on would prove
    // nothing.
    ASSERT_TRUE(isLocked());
    Belongings(session()).give(piece);
    step(0.3);
    the<BagController>().equipPutOn(the<BagController>().getItemDataByTypeId(piece).front());
    step(0.3);
    EXPECT_FALSE(isLocked());
    // The place must also react like an open one: a touch shows the worn piece.
    click(page, "subList.4");
    EXPECT_TRUE(isOpen("ItemTipView"));
    the<ViewManager>().close("ItemTipView");
    the<ViewManager>().close(page);
  }
}
/// The page of the guards and a popup promise by how many percent a full suit raises the ride's attributes. The suit must do so.
TEST_F(Hero, fullSuitOfGuardsRaisesTheRidesAttributes) {
  login(Warrior, 300);
  goToTown();
  // Sets the level of the hero's mount in the session and returns the hero's upper defence. The
  // attributes have to be worked out anew, because a changed level does not reach them by itself.
  const auto armourAt = [&](i64 level) {
    session().character.part<s2c::hero_horse_info>().level = level;
    updateAttributes(session());
    step(0.1);
    return mightOf(session(), OfHero).has[Attr::def_max];
  };
  // Subtracting the defence at level 0 leaves the mount's own share. What the guards and other
  // equipment give by themselves is in both numbers and cancels out.
  const auto givenByMount = [&] { return armourAt(50) - armourAt(0); };
  const double alone = givenByMount();
  // With a share above 1000, 6 percent are more than 60, so the tolerance of 1 at the end cannot
  // hide a missing bonus.
  ASSERT_GT(alone, 1000);
  constexpr i64 stage = 2;  // a full suit of this stage adds 6 percent
  // The check comes before each piece is put on, so it covers none to three pieces, which must
  // give no bonus. The fourth completes the suit.
  for (i64 place = 1; place <= 4; ++place) {
    EXPECT_EQ(givenByMount(), alone) << place;
    Belongings(session()).put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_WARD_HORSE, place, stage),
                               .grid = place,
                               .package_type = *packageOf(ITEM_SORT_WARD_HORSE, OfHero)});
  }
  EXPECT_NEAR(givenByMount(), 1.06 * alone, 1);
  EXPECT_NE(text("HeroSHActiveView", "suitAttr").find("+6％"), std::string::npos);
}
/// Pieces above the tenth level come from bosses alone, so bosses must drop them for every place.
TEST_F(Hero, bossesLeavePiecesForEveryPlaceOfARide) {
  constexpr i64 lordOfDemons = 9180204, lordOfHeaven = 8190204, field = 105;
  login(Warrior, 300);
  for (auto [boss, sort] : {std::pair(lordOfDemons, ITEM_SORT_HORSE), {lordOfHeaven, ITEM_SORT_WINGS}}) {
    std::set<i64> missing{1, 2, 3, 4, 5};
    // Drops differ from fight to fight, so up to 300 fights are allowed. The loop ends early once
    // a piece for each of the five places has been seen.
    for (int fights = 0; fights < 300 && !missing.empty(); ++fights) {
      World(session()).fight(field, std::array{Foes{boss}});
      World(session()).beatFoes(deadly);
      for (auto& drop : session().character.temporary<WorldState>().drops)
        if (getNewItemType(drop.info.item_type) == sort && getEquipLevelByItemType(drop.info.item_type) > 10)
          missing.erase(getEquipPosByItemType(drop.info.item_type));
    }
    for (i64 place : missing) ADD_FAILURE() << "nothing for place " << place << " of " << sort;
  }
}
TEST_F(Hero, mountAtTheHighestLevelNeedsNothing) {
  login(Warrior, 300);
  the<ViewManager>().open("HorseView");
  // The table has one row for each level, so its size is the highest level.
  const i64 highest = std::ssize(getConfig("HorseData"));
  for (bool top : {false, true}) {
    server(s2c::horse_info{.level = top ? highest : highest - 1});
    step(0.3);
    EXPECT_EQ(widget("HorseView", "btn_add").visible, !top);
    EXPECT_EQ(widget("HorseView", "s_full_level").visible, top);
    EXPECT_EQ(widget("HorseView", "curAtrrList.0.attrvalue").getTextBlock().lines, 1) << "the value must fit on one line";
  }
}
TEST_F(Hero, fallenHeroIsReportedUntilTheirReturn) {
  login(Warrior, 300);
  step(1);
  // Gives an empty text while the mark is hidden, so that one comparison covers both its
  // visibility and its words.
  const auto report = [this] { return widget("HudRoleView", "heroLock").visible ? text("HudRoleView", "heroLock") : std::string(); };
  const auto fall = [&] {
    World(session()).hurtCompanions(1'000'000'000'000);
    step(0.2);
    EXPECT_EQ(report(), "已阵亡");
    EXPECT_EQ(heroData.is_fight, 0) << "the anger for the combined skill waits until the hero is back";
  };
  ASSERT_TRUE(isInTheWorld());
  fall();
  // A fallen hero stays on the map for a while. Up to 10 seconds are allowed for leaving it, and
  // up to 60 for the return below.
  for (int moment = 0; moment < 100 && isInTheWorld(); ++moment) step(0.1);
  ASSERT_FALSE(isInTheWorld());
  EXPECT_EQ(report(), "已阵亡");
  for (int moment = 0; moment < 600 && !isInTheWorld(); ++moment) step(0.1);
  ASSERT_TRUE(isInTheWorld());
  EXPECT_NE(report(), "已阵亡");
  EXPECT_EQ(heroData.is_fight, 1);
  // The hero falls a second time, now followed by a change of map. Whether the hero comes along is
  // left open; the report just has to agree with it.
  fall();
  World(session()).enterMap(mainTown);
  step(1);
  EXPECT_EQ(isInTheWorld(), report() != "已阵亡") << "on a new map, too, the hero is reported as fallen only while away";
}
TEST_F(Hero, fightEndsWithAChangeOfMap) {
  constexpr i64 field = 105;
  login(Warrior, 300);
  World(session()).duel(field, {});  // another player attacks
  // The attacker needs some time to engage the hero, so up to ten seconds pass in half seconds
  // until there is a target.
  for (int i = 0; i < 20 && !hero.getTargetLockState(); ++i) step(0.5);
  ASSERT_TRUE(hero.getTargetLockState());
  World(session()).enterMap(mainTown);
  step(0.3);
  EXPECT_FALSE(hero.getTargetLockState());
  EXPECT_TRUE(widget("HudRoleView", "heroLock").visible);  // the mark stays for some seconds, as the next enemy may be near
  step(4);
  EXPECT_FALSE(widget("HudRoleView", "heroLock").visible);
}
/// A held button must stop when the ride gets a new look. Otherwise it would go on paying for levels while the picture of that look hides
/// their price.
TEST_F(Hero, newLookStopsAHeldButton) {
  login(Warrior, 300);
  // Gives plenty of the material, so that the button doesn't stop for want of it.
  Belongings(session()).give(rides[RoleMount].material, 10000);
  the<ViewManager>().open("HorseView");
  step(1);
  const Rect at = widget("HorseView", "btn_uplevel").getWorldRect();
  // the right end of the button, which the window of the new look doesn't cover
  const float x = at.x + at.width - 10;
  const float y = at.y + at.height / 2;
  // A new look comes at the first level of each stage: 1, 11 and 21. The level must be exactly
  // that one after each hold, although the finger stays down when the window opens.
  for (i64 firstOfStage : {1, 11, 21}) {
    the<Screen>().touchBegan(x, y);
    // From the second round on, this time has to suffice for ten levels, such as from 1 to 11.
    step(3.5);
    EXPECT_TRUE(isOpen("ride_huanActive"));
    the<Screen>().touchEnded(x, y);
    EXPECT_EQ(the<rideController>().getRide(RoleMount).level, firstOfStage);
    the<ViewManager>().close("ride_huanActive");
    step(0.5);
  }
}
