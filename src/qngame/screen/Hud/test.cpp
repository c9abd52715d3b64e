#include <gtest/gtest.h>
#include <set>
#include "core/data/gamedata.h"
#include "core/run/game.h"
#include "core/run/loader.h"
#include "core/ui/reddot.h"
#include "core/ui/sample.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/testclient.h"
#include "localserver/world.h"
#include "platform/widget/screen.h"
#include "qngame/contests/NightFight/NightFightController.h"
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/growth/LegendSkill/messages.h"
#include "qngame/screen/Login/LoginController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/AI/SkillChoice.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/SkillController.h"
#include "qngame/world/Task/taskController.h"
#include "seen.h"
#include "veteran.h"

namespace {
struct RedDotConfig {
  i64 id;
};
struct MainScreen : testing::Test, TestClient {
  static constexpr i64 field = 105;
  ViewManager& views = the<ViewManager>();
  void knowServers() {
    constexpr i64 open = 0, maintenance = 3;
    auto& game = the<GameData>();
    for (i64 id : {1, 2, 3}) {
      game.serverList[id] = {.sid = id, .name = ::text("%s区", id), .ip = "local", .port = 1, .state = id == 2 ? maintenance : open};
      game.serverListIndex.push_back(id);
    }
    game.serverId = 1;
    dispatch(Event::ServerListChange{});
  }
  static bool isAnyOfferNew() {
    for (int button = 1; button < 100; ++button)
      if (the<HudController>().isNew(HudButton{button})) return true;
    return false;
  }
};
}  // namespace

TEST_F(MainScreen, theLoginLeadsIntoTheGameAndBack) {
  dispatch(Event::Loaded{});
  ASSERT_TRUE(views.isOpened("LoginView"));
  knowServers();
  click("LoginView", "btnServer");
  click("LoginView", "servers.1");  // this server is closed for maintenance
  click("LoginView", "btnEnter");
  step(0.5);
  EXPECT_FALSE(the<GameData>().isInScene);
  click("LoginView", "btnServer");
  click("LoginView", "servers.2");
  click("LoginView", "btnEnter");
  step(1);
  EXPECT_EQ(the<GameData>().curServerId, 3);
  EXPECT_FALSE(views.getOpenedUI("LoginView"));
  EXPECT_TRUE(views.isOpened("HudRoleView"));

  dispatch(Event::BackToLogin{});
  EXPECT_TRUE(views.isOpened("LoginView"));
  EXPECT_FALSE(views.getOpenedUI("HudRoleView"));
}

TEST_F(MainScreen, aNewOfferIsMarkedForAMinute) {
  login(Warrior, 1);
  server(s2c::role_attrib{false, {ROLEATTRIB_LEVEL}, {60}});
  EXPECT_TRUE(isAnyOfferNew());
  step(61);
  EXPECT_FALSE(isAnyOfferNew());
}
TEST_F(MainScreen, aLostConnectionMarksNoOfferAsNew) {
  login(Warrior, 300);
  line().cut();
  step(6);  // until the client is connected again
  EXPECT_FALSE(isAnyOfferNew());
}
TEST_F(MainScreen, eachGainOfPowerIsShownAlsoAboveAHundredThousand) {
  login();
  std::set<std::string> shown;
  for (i64 power : {109'131, 109'699, 999'999, 12'345'678, 12'355'678}) {
    server(s2c::role_attrib{false, {ROLEATTRIB_COMBAT_POWER}, {power}});
    shown.insert(text("HudRoleView", "fight"));
  }
  EXPECT_EQ(shown.size(), 5u);
  EXPECT_TRUE(shown.contains("战力 109699"));
}

TEST_F(MainScreen, theMenuLeadsToEverySystem) {
  getServer().calendar.mergeCount = getServer().calendar.mergeDay = 1;  // the servers were merged
  login();
  the<MainPlayData>().metemLevel = 30;  // every system is open
  // While the menu is folded, the button that unfolds it stands for every system in it, such as forging.
  EXPECT_EQ(ask(Ask::getBtnNodeById{SYS_DUANZAO}), &widget("HudMenuView", "btnFold"));
  click("HudMenuView", "btnFold");
  int reached = 0;
  for (auto& [name, row] : views.all()) {
    if (row->sys_id.size() != 1 || !HudController::isOffered(row->sys_id[0])) continue;
    Widget* button = ask(Ask::getBtnNodeById{row->sys_id[0]});
    ASSERT_TRUE(button) << name;
    EXPECT_NE(*button->child("name").text, name) << "SystemOpenData has no name for this system";
    EXPECT_EQ(the<Screen>().click(*button), "") << name;
    EXPECT_TRUE(views.isOpened(name)) << name;
    views.close(name);
    ++reached;
  }
  EXPECT_GT(reached, 30);
}

/// The button that unfolds the menu has a badge of its own. It must be lit for every window in the menu, also for mounts and secret arts,
/// whose badges aren't children of the menu's badge.
TEST_F(MainScreen, theFoldedMenuShowsTheBadgesOfItsWindows) {
  constexpr i64 menuBadge = 2, unfoldButtonBadge = 4;
  auto& dots = the<RedDotManager>();
  constexpr i64 firstWindow = 10001, mounts = 10004;  // the badges of a window begin with its number
  constexpr bool isSuspended = true;                  // switches a badge off: here, only mounts may light the button
  for (auto& row : table<RedDotConfig>().all()) {
    const i64 window = row.id / 10000;
    if (window >= firstWindow && window != mounts) dots.set_no_check(row.id, isSuspended);
  }
  login(Warrior, 60);
  World(session()).enterMap(mainTown);

  // The player owns nothing, and so can't raise a mount.
  Belongings own(session());
  for (auto stored = own.packages(); auto& [package, items] : stored)
    for (auto& [cell, item] : items) own.remove(item, item.item_num);
  for (const Money money : {YuanBao, GoldCoin, Diamond}) EXPECT_TRUE(own.spend(money, own.money(money)));
  step(5);
  ASSERT_FALSE(dots.isRedById(unfoldButtonBadge));

  // Now the player gets what it costs to raise a mount.
  for (auto* rules : GrowthRules::inOrder())
    for (auto* kind : rules->kinds)
      if (kind->view == "HorseHuan") giveWhatItTakes(session(), *rules, *kind);
  step(2);
  EXPECT_TRUE(dots.isRedById(unfoldButtonBadge));
  EXPECT_FALSE(dots.isRedById(menuBadge));
  click("HudMenuView", "btnFold");
  step(2);
  EXPECT_FALSE(dots.isRedById(unfoldButtonBadge));  // each button of the unfolded menu shows its own badge
}

TEST_F(MainScreen, anUnusedMenuFoldsSoThatOffersCome) {
  login();
  click("HudMenuView", "btnFold");
  views.open("ForgingBaseView");
  step(90);
  EXPECT_TRUE(widget("HudMenuView", "menu").visible);
  views.close("ForgingBaseView");
  step(15);
  EXPECT_TRUE(widget("HudMenuView", "menu").visible);
  step(15);  // the menu folds after 20 seconds without a window or a touch
  EXPECT_FALSE(widget("HudMenuView", "menu").visible);
}

/// If the menu folded under the player's finger, the next touch would hit the ground and end the hunt.
TEST_F(MainScreen, theMenuStaysOpenWhileThePlayerScrollsIt) {
  login(Warrior, 1);
  click("HudMenuView", "btnFold");
  const Rect list = widget("HudMenuView", "menu.systems").getWorldRect();
  for (const float steps : {-1.f, 1.f, -1.f}) {
    step(12);  // an untouched menu folds after 20 seconds
    the<Screen>().wheel(list.x + 40, list.y + 40, steps);
  }
  for (int n = 0; n < 3; ++n) {
    step(12);
    click("HudMenuView", "menu.systems.14");
    ASSERT_FALSE(views.getFrontWindow()) << "for a system that isn't open yet, only a text says when it opens";
  }
  EXPECT_TRUE(widget("HudMenuView", "menu").visible);
}

TEST_F(MainScreen, theMenuFoldsOnAnotherMapAndWhenTouchedBeside) {
  login();
  const i64 map = the<MainPlayData>().mapId;
  const auto staysOpenAfter = [&](auto act) {
    click("HudMenuView", "btnFold");  // unfolds the menu
    act();
    step(1);
    return widget("HudMenuView", "menu").visible;
  };
  constexpr i64 anotherMap = 104;
  EXPECT_FALSE(staysOpenAfter([this] { World(session()).enterMap(anotherMap); }));
  the<AIController>().setAIState(AI_STATA_ALL_MAP_HUNTER);
  EXPECT_FALSE(staysOpenAfter([] {
    the<Screen>().touchBegan(400, 300);
    the<Screen>().touchEnded(400, 300);
  }));
  EXPECT_EQ(the<AIController>().getAIStata(), AI_STATA_ALL_MAP_HUNTER) << "a touch beside the menu only folds it";
  World(session()).enterMap(map);
  step(1);
  EXPECT_TRUE(staysOpenAfter([&] { World(session()).enterMap(map); }));  // auto-battle may leap about on the same map
}

TEST_F(MainScreen, taoistsChooseWhetherSummonsAreCalledAgain) {
  login(Taoist, 300);
  click("HudSkillView", "btnSummon");
  step(0.3);
  restart();
  login(Taoist, 300);
  EXPECT_FALSE(SkillChoice::isCanAutoZH());  // the player's choice was kept
  click("HudSkillView", "btnSummon");
  EXPECT_TRUE(SkillChoice::isCanAutoZH());
}
TEST_F(MainScreen, aTouchBesideASkillDoesNotEndTheHunt) {
  login(Warrior, 30);
  World(session()).enterMap(field);
  step(1);
  click("HudSkillView", "btnAuto");
  step(1);
  EXPECT_FALSE(widget("HudSkillView", "btnAuto").flashing);  // a flashing button attracts touches, which would end the hunt
  const auto touch = [this](float x, float y) {
    the<Screen>().touchBegan(x, y);
    the<Screen>().touchEnded(x, y);
    step(0.5);
  };
  const auto isHunting = [] { return !the<AIController>().isNoAI(); };
  const Rect skill = widget("HudSkillView", "skills.0").getWorldRect();
  touch(skill.right() + 2, skill.y + 30);
  EXPECT_TRUE(isHunting());
  touch(skill.x - 3, skill.y + 30);
  EXPECT_TRUE(isHunting());
  const Rect noteOfAutoBattle = widget("HudSkillView", "guaJi").getWorldRect();
  touch(noteOfAutoBattle.x + 60, noteOfAutoBattle.y + 15);
  EXPECT_TRUE(isHunting());
  const Rect experience = widget("HudRoleView", "exp").getWorldRect();
  touch(experience.x + experience.width / 2, experience.y + 10);
  EXPECT_TRUE(isHunting());
}
TEST_F(MainScreen, holdingTheAttackButtonStrikesAgainAndAgain) {
  login(Warrior, 30);
  World(session()).enterMap(field);
  step(1);
  const Rect button = widget("HudSkillView", "btnAttack").getWorldRect();
  const auto holdButton = [&](double seconds) {
    the<Screen>().touchBegan(button.x + 30, button.y + 30);
    for (; seconds > 0; seconds -= 0.05) {
      the<Screen>().frame(0.05);
      step(0.05);
    }
    the<Screen>().touchEnded(button.x + 30, button.y + 30);
  };
  sent<c2s::attack>();  // forgets earlier blows
  holdButton(10);
  const auto blows = sent<c2s::attack>();
  EXPECT_GT(std::ranges::count_if(blows, [](auto& blow) { return blow.target_id != 0; }), 1);
  EXPECT_TRUE(the<AIController>().isNoAI());

  // In the town, there is nobody to strike.
  World(session()).enterMap(mainTown);
  step(1);
  holdButton(1.5);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"附近没有可攻击的目标"});
}
TEST_F(MainScreen, keysCastTheSkillsOnTheBarUnlessAWindowIsOpen) {
  login(Warrior, 30);
  World(session()).enterMap(field);
  step(1);
  struct Key {
    char key;
    i64 skill;
  };
  for (const auto& [key, skill] : {Key{'2', MAGICWARRIOR_LINE}, {' ', firstSkillOf(Warrior)}}) {
    sent<c2s::attack>();  // forgets earlier blows
    dispatch(Event::KeyPressed{key});
    dispatch(Event::KeyReleased{key});
    step(8);
    const auto blows = sent<c2s::attack>();
    EXPECT_TRUE(std::ranges::any_of(blows, [skill](auto& blow) { return blow.magic_type == skill; })) << key;
  }

  const auto countNextBlows = [&] {
    sent<c2s::attack>();  // forgets earlier blows
    step(8);
    return std::ranges::count_if(sent<c2s::attack>(), &c2s::attack::target_id);
  };
  ASSERT_TRUE(openSample("ChangeTipView"));
  dispatch(Event::KeyPressed{' '});
  EXPECT_GT(countNextBlows(), 1) << "the key strikes as long as it is held, also beside a popup";
  views.open("BagView");
  EXPECT_LE(countNextBlows(), 1) << "only a blow that has begun is still struck";
  dispatch(Event::KeyReleased{' '});
  views.close("BagView");
  EXPECT_EQ(countNextBlows(), 0);
}
TEST_F(MainScreen, keysDoNotStopAWalkByMouse) {
  login(Warrior, 30);
  const auto placeAfter = [this](double seconds) {
    for (; seconds > 0; seconds -= 0.05) {
      the<Screen>().frame(0.05);
      step(0.05);
    }
    return the<SceneController>().getMainPlayerVo()->getGridPos();
  };
  the<Screen>().touchBegan(900, 360);
  placeAfter(0.5);
  dispatch(Event::KeyPressed{'1'});
  const MapCell soon = placeAfter(2);
  EXPECT_NE(placeAfter(2), soon);
  the<Screen>().touchEnded(900, 360);
}
/// Skills that are learnt late must be within reach in a fight, without a swipe.
TEST_F(MainScreen, allTenPlacesOfTheSkillBarCanBeTouched) {
  login(Taoist, 300);  // has a further button above the bar
  s2c::short_cuts bar;
  for (i64 slot = 1; slot <= 10; ++slot) {
    constexpr i64 beforeFirstRemedy = 60015200;
    const bool isSkill = slot <= 8;
    bar.slots.push_back(slot);
    bar.types.push_back(isSkill ? SKILL_BOX : BAG_BOX);
    bar.ids.push_back(isSkill ? skillOfJob(Taoist, slot) : beforeFirstRemedy + slot - 8);
  }
  server(bar);
  step(0.3);
  for (i64 slot = 1; slot <= 10; ++slot) {
    Widget* const button = ask(Ask::getSkillBtnPos{slot});
    ASSERT_TRUE(button) << slot;
    const Rect place = button->getWorldRect();
    const Widget* touched = the<Screen>().widgetAt(place.x + place.width / 2, place.y + place.height / 2);
    EXPECT_TRUE(touched && touched->isWithin(*button)) << slot;
  }
}
TEST_F(MainScreen, holdingASkillExplainsItWithoutCastingIt) {
  login(Taoist, 20);
  constexpr i64 healing = 30002;
  server(s2c::magic_advance_info{.magic_types = {healing}, .levels = {2}});
  const Rect heal = widget("HudSkillView", "skills.1").getWorldRect();
  const auto press = [&](double seconds) {
    the<Screen>().touchBegan(heal.x + 5, heal.y + 5);
    step(seconds);
    the<Screen>().touchEnded(heal.x + 5, heal.y + 5);
  };
  sent<c2s::attack>();  // forgets earlier blows
  press(1);
  EXPECT_EQ(text("SkillTipView", "name"), "绝顶之治愈术");
  EXPECT_NE(text("SkillTipView", "area.desc").find("技能效果提高20%"), std::string::npos);
  EXPECT_EQ(sent<c2s::attack>().size(), 0u);
  views.close("SkillTipView");
  press(0.1);
  EXPECT_EQ(sent<c2s::attack>().size(), 1u);
  the<Screen>().touchBegan(heal.x + 5, heal.y + 5);
  the<Screen>().touchMoved(heal.x + 5, heal.y - 100);
  step(1);
  the<Screen>().touchEnded(heal.x + 5, heal.y - 100);
  EXPECT_FALSE(views.isOpened("SkillTipView")) << "the finger has left the skill";
}
TEST_F(MainScreen, theAngerForTheCombinedBlowIsShown) {
  loginVeteran(*this);
  const auto shown = [&](i64 anger) {
    the<MainPlayData>().anger = anger;
    step(0.2);
    const Widget& bar = widget("HudSkillView", "anger");
    return bar.visible ? std::string(bar.text) : "";
  };
  EXPECT_EQ(shown(34), "怒气 34");
  EXPECT_EQ(shown(100), "怒气已满");
  const i64 home = the<MainPlayData>().mapId;
  World(session()).enterMap(NightFightConst::nightMap);
  EXPECT_EQ(shown(100), "");  // contests don't allow the combined blow
  World(session()).enterMap(home);
  EXPECT_EQ(shown(100), "怒气已满");
  server(s2c::skill_update{OfPlayer, getTheLegendSkillId(), 0, 0});
  EXPECT_EQ(shown(100), "");  // the player hasn't learnt the skill yet
}
TEST_F(MainScreen, aSlotOffersItsItemOrAWayToItIfThePlayerHasNone) {
  login(Taoist, 100);
  struct ShortCutData {
    std::span<const i64> item;
  };
  for (const i64 thing : table<ShortCutData>().find(1)->item) {
    server(s2c::short_cuts{{1}, {BAG_BOX}, {thing}});
    click("HudSkillView", "skills.0");
    const auto namesAWay = [this] { return !widget("GetWayView", "none").visible; };  // none: shown if nothing leads to the item
    EXPECT_TRUE(views.isOpened("QuickBuyView") || namesAWay()) << thing;
    for (auto* offer : {"QuickBuyView", "GetWayView"}) views.close(offer);
  }
}
TEST_F(MainScreen, theLoadingViewOnlyCoversLongLoads) {
  const Loader::Step takesAFrame{"slow", [] { the<Clock>().step(0.01); }};  // so long that a frame does no other step
  the<Loader>().startLoading({takesAFrame});
  step(1);
  EXPECT_FALSE(views.getOpenedUI("LoadingView"));
  the<Loader>().startLoading(std::vector(30, takesAFrame));
  step(0.8);  // 16 frames
  EXPECT_TRUE(views.isOpened("LoadingView"));
  step(2);
  EXPECT_FALSE(views.getOpenedUI("LoadingView"));
}

TEST_F(MainScreen, anIconLeadsToWhatItStandsFor) {
  login();
  const auto count = [this] { return widget("HudChatTipView", "icons").children.size(); };
  const size_t before = count();
  the<HudController>().addMainTipIcon(ChatViewTips::equip_lucky);
  const auto& icons = the<HudController>().tipIcons();
  click("HudChatTipView", ::text("icons.%s", std::ranges::find(icons, ChatViewTips::equip_lucky) - icons.begin()));
  EXPECT_TRUE(views.isOpened("ForgingBaseView"));
  the<HudController>().removeMainTipIcon(ChatViewTips::equip_lucky);
  EXPECT_EQ(count(), before);
}
TEST_F(MainScreen, guidesScrollToTheirOffer) {
  login();
  const HudButton last = the<HudController>().buttons().back();
  const Widget* button = ask(Ask::getRSystemBtn{last});  // as a guide does; this scrolls to the button
  ASSERT_TRUE(button);
  EXPECT_LE(button->getWorldRect().right(), widget("HudTopView", "offers").getWorldRect().right());
}
/// A bubble flies to its button when it steps aside. The row once scrolled to that button, and hid the free prizes at its beginning.
TEST_F(MainScreen, theOffersStayWhereThePlayerHasThem) {
  getServer().calendar.openDay = 7;
  login(Taoist, 300);
  step(2);
  ASSERT_TRUE(views.isOpened("guide_shouchong_view"));
  step(offerStays + 5);
  EXPECT_FALSE(views.isOpened("guide_shouchong_view"));
  EXPECT_EQ(widget("HudTopView", "offers").scrolling->offset, 0);
}
TEST_F(MainScreen, theArrowHasABadgeForAPrizeOutOfSight) {
  getServer().calendar.openDay = 1;
  login(Warrior, 100);  // the goals of the first days have a prize to take
  step(1.5);
  constexpr i64 badgeOfGoals = 102951000;
  ASSERT_TRUE(the<RedDotManager>().isRedById(badgeOfGoals));
  const auto isLit = [this](const char* arrow) { return bool(widget("HudTopView", "offers").findMark(arrow)->redDot); };
  EXPECT_TRUE(isLit("readyAfter"));
  Widget& offers = widget("HudTopView", "offers");
  const Rect badge = offers.findMark("readyAfter")->getWorldRect();
  the<Screen>().touchBegan(badge.x + badge.width / 2, badge.y + badge.height / 3);
  the<Screen>().touchEnded(badge.x + badge.width / 2, badge.y + badge.height / 3);
  step(0.5);
  EXPECT_GT(offers.scrolling->offset, 0) << "a touch on the badge counts for the arrow below it";
  ask(Ask::getRSystemBtn{the<HudController>().buttons().back()});  // scrolls to the last button
  step(1.5);
  EXPECT_FALSE(isLit("readyAfter"));
  EXPECT_TRUE(isLit("readyBefore"));  // the badge now stands for the activity hall, whose icon is only half in sight
}
/// Most buttons have a badge from level 80 on. The two bright ones show where to begin.
TEST_F(MainScreen, twoBadgesAreBrightUntilThePlayerLooks) {
  getServer().calendar.openDay = 1;
  login(Warrior, 100);
  step(1.5);
  const auto brightButtons = [this] {
    List bright;
    for (auto& offer : widget("HudTopView", "offers").children)
      if (offer->redDot && !offer->dotLook->isPale) bright.push_back(offer->getIntParam("button"));
    return bright;
  };
  const List first = brightButtons();
  ASSERT_EQ(first.size(), 2u);
  ask(Ask::getRSystemBtn{first[0]})->clicked();
  step(1.5);
  the<ViewManager>().getFrontWindow()->close();
  step(1.5);
  EXPECT_FALSE(std::ranges::count(brightButtons(), first[0]));
  EXPECT_TRUE(std::ranges::count(brightButtons(), first[1]));
}
/// The task opens a window while monsters are near. The character must fight on, so that it isn't beaten while the player reads.
TEST_F(MainScreen, theCharacterFightsOnWhileThePlayerReads) {
  login(Warrior, 52);
  World(session()).enterField();
  step(0.5);
  the<AIController>().setAIState(AI_STATA_NONE);
  constexpr i64 tidyTheBag = 100028;
  server(s2c::task_info{{tidyTheBag}, {TASKSTATE_ING}, {0}});
  click("HudMainTaskView", "task");
  EXPECT_TRUE(views.isOpened("BagBaseView"));
  EXPECT_EQ(the<AIController>().getAIStata(), AI_STATA_KILLLMONSTER);
}

TEST_F(MainScreen, anOfferComesAndGoesWithItsCondition) {
  login(Warrior, 300);
  constexpr i64 prize = 60035001;
  static i64 before;  // static, since the condition of a HudOffer can't capture anything
  before = myself().owned(prize);
  const HudOffer offer{HudButton{990}, SYS_BAG, "寻宝", [] { return myself().owned(prize) > before; }};
  const auto isOffered = [&] {
    step(0.3);
    return the<HudController>().getSysIsOpen(offer.button);
  };
  EXPECT_FALSE(isOffered());
  Belongings(session()).give(prize, 1);
  EXPECT_TRUE(isOffered());
  EXPECT_TRUE(Belongings(session()).take(prize, 1));
  EXPECT_FALSE(isOffered());
}
/// An offer that comes too late would show behind the login, and still glow for the next player.
TEST_F(MainScreen, noOfferComesBehindTheLogin) {
  login(Warrior, 300);
  ask(Ask::onBackLogin{});
  step(1);
  EXPECT_TRUE(the<HudController>().buttons().empty());
}
