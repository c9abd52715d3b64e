#include "core/run/game.h"
#include "core/ui/format.h"
#include "localserver/car.h"
#include "localserver/modules.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/contests/YaBiao/YaBiaoController.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/CarAI/CarAIController.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/Scene/SceneController.h"
#include "seen.h"

struct Escorts : Playing {
  Escorts() { login(Warrior, 300); }
  static Escort now() { return Escort(myself()); }
  void leaveOneEscort() { countToday(session(), escortsOfTheDay, NpcViewConst::Max_YaBiaoCnt - 1); }  // for today
  i64 money() const { return the<MainPlayData>().getPlayerMoneyByType(YuanBao); }
};
TEST_F(Escorts, aCartIsBroughtToTheMaster) {
  dispatch(Event::NPCClicked{NpcViewConst::escortMaster});
  click("NpcYaBiaoView", "btnEnter");
  click("yabiaoBaseView", "btnEnter");
  step(1);
  EXPECT_EQ(now().left, 2);
  EXPECT_EQ(now().canTake(1).why, "正在押镖中");
  EXPECT_TRUE(ask(Ask::isCarrigingCar{}));
  EXPECT_TRUE(the<CarAIController>().isAutoRuteNow());
  dispatch(Event::NPCClicked{NpcViewConst::escortMaster});
  step(0.3);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"镖车距离太远"});
  EXPECT_TRUE(now().cart);

  const i64 before = money();
  for (double seconds = 0; seconds < 120 && now().cart; seconds += 0.5) step(0.5);
  EXPECT_FALSE(ask(Ask::isCarrigingCar{}));
  constexpr i64 yuanbaoForBronzeCart = 35000;
  EXPECT_EQ(money() - before, yuanbaoForBronzeCart);
  EXPECT_TRUE(isOpen("xunBaoAwardResult"));
  EXPECT_FALSE(the<SceneController>().getCarSo(the<MainPlayData>().playerId));
}
TEST_F(Escorts, aPlayerCanReturnToTheCart) {
  the<YaBiaoController>().start(1);
  step(6);
  const auto whereItStood = Car(session()).place();
  constexpr i64 village = 101;
  World(session()).enterMap(village);  // the cart stays on its map
  step(1);
  EXPECT_FALSE(the<CarAIController>().isAutoRuteNow());
  the<ViewManager>().open("yabiaoBaseView");
  click("yabiaoBaseView", "btnEnter");
  EXPECT_TRUE(isAnswerAwaited());
  step(0.3);
  EXPECT_LE(cellsBetween(*Car(session()).place(), *whereItStood), 2);
  for (double seconds = 0; seconds < 120 && now().cart; seconds += 0.5) step(0.5);
  EXPECT_FALSE(now().cart) << "they must go on to the master";
}
/// Players who follow a link to the escorts come from a window that fills the screen. It must close, so that they see their cart.
TEST_F(Escorts, closeTheWindowThatLedToThem) {
  const auto goToCart = [this] {
    the<ViewManager>().open("TlbyBaseView");  // fills the screen
    the<ViewManager>().open("yabiaoBaseView");
    click("yabiaoBaseView", "btnEnter");
    step(1);
    EXPECT_FALSE(isOpen("TlbyBaseView"));
    EXPECT_TRUE(the<CarAIController>().isAutoRuteNow());
  };
  ASSERT_FALSE(ask(Ask::isCarrigingCar{}));
  goToCart();  // begins an escort

  constexpr i64 village = 101;
  World(session()).enterMap(village);  // the cart stays on its map
  step(1);
  ASSERT_TRUE(ask(Ask::isCarrigingCar{}));
  goToCart();  // goes back to it
}
TEST_F(Escorts, theMasterLeadsBackToTheLastCart) {
  leaveOneEscort();
  the<YaBiaoController>().start(1);
  step(3);
  the<CarAIController>().stopAutoRoute();
  dispatch(Event::NPCClicked{NpcViewConst::escortMaster});
  click("NpcYaBiaoView", "btnEnter");
  EXPECT_EQ(text("yabiaoBaseView", "carts.0.btnEnter"), "自动护送");
}
TEST_F(Escorts, cannotBeginDuringAFight) {
  constexpr i64 ownBoss = 3810200;
  send<c2s::enter_personal_boss_map>(ownBoss);
  step(1);
  const i64 left = now().left;
  const i64 map = the<MainPlayData>().mapId;
  send<c2s::start_escort>(i64(1));
  step(0.3);
  ASSERT_EQ(the<MainPlayData>().mapId, map);
  EXPECT_EQ(now().left, left);
}
/// Newcomers must be refused: one escort would take a player from level 12 to level 75.
TEST_F(Escorts, needATurnOfReincarnation) {
  setTurns(session(), OfPlayer, 0);
  step(0.3);
  the<YaBiaoController>().start(1);
  send<c2s::start_escort>(i64(1));
  step(0.3);
  EXPECT_FALSE(now().cart);
  EXPECT_EQ(tipsSeen(*this).back(), "押镖1转开启");
  setTurns(session(), OfPlayer, 1);
  step(0.3);
  the<YaBiaoController>().start(1);
  step(0.3);
  EXPECT_TRUE(now().cart);
}
/// Newcomers without yuanbao must not be led away from their hunt, only to be refused.
TEST_F(Escorts, newcomersAreNotLedToTheMaster) {
  constexpr i64 escorts = 29;
  for (const i64 turns : {0, 1}) {
    setTurns(session(), OfPlayer, turns);
    step(0.3);
    const bool mayEscort = turns >= 1;
    const List waysToYuanbao = TransportUtil::openLinks(getItemData(YuanBao)->bottom_id);
    EXPECT_EQ(std::ranges::count(waysToYuanbao, escorts), mayEscort ? 1 : 0);
    EXPECT_EQ(TransportUtil::jump(escorts), mayEscort) << "goals use this link, too";
    if (!mayEscort) EXPECT_EQ(tipsSeen(*this).back(), "押镖任务1转开启");
  }
}
/// After each earlier escort, the player stays in the town to begin the next one. After the last one, nothing would be left to do there.
TEST_F(Escorts, theLastOfTheDayLeadsBackToTheHunt) {
  leaveOneEscort();
  the<YaBiaoController>().start(1);
  step(1);
  for (double seconds = 0; seconds < 120 && now().cart; seconds += 0.5) step(0.5);
  step(4);
  EXPECT_NE(the<MainPlayData>().mapId, mainTown);
  EXPECT_FALSE(the<AIController>().isNoAI());
}
/// When the quiz of the evening ends, it must not lead the player away from the cart.
TEST_F(Escorts, goOnWhenAnEventOfTheTownEnds) {
  the<YaBiaoController>().start(1);
  step(1);
  World(session()).leaveTown();  // as at the end of an event in the town; players with a cart stay
  step(1);
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
  EXPECT_TRUE(the<CarAIController>().isAutoRuteNow());
}
TEST_F(Escorts, stopWhenThePlayerWalksElsewhere) {
  the<YaBiaoController>().start(1);
  step(3);
  ASSERT_TRUE(the<CarAIController>().isAutoRuteNow());
  constexpr float x = 640, y = 500;  // the ground
  the<Screen>().touchBegan(x, y);
  the<Screen>().touchEnded(x, y);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"已停止自动护送"});
  step(0.5);  // the step under way ends first
  EXPECT_TRUE(the<SceneController>().getMainPlayerIsMoving());
  the<ViewManager>().open("yabiaoBaseView");
  EXPECT_EQ(text("yabiaoBaseView", "carts.0.btnEnter"), "自动护送");
}
TEST_F(Escorts, letThePlayerLeaveForTheHunt) {
  the<YaBiaoController>().start(1);
  step(3);
  click("HudSkillView", "btnAuto");
  click("QuestionView", "btnFirst");
  step(10);
  EXPECT_NE(the<MainPlayData>().mapId, mainTown);
  EXPECT_FALSE(the<AIController>().isNoAI());
}
TEST_F(Escorts, goOnAfterALostConnection) {
  the<YaBiaoController>().start(1);
  for (const double untilCut : {5.0, 4.3, 2.0}) {  // seconds: the connection is lost at different points of the way
    step(untilCut);
    line().unplug();
    line().cut();
    step(3);
    line().plugIn();
  }
  for (double seconds = 0; seconds < 120 && now().cart; seconds += 0.5) step(0.5);
  EXPECT_FALSE(now().cart);
}
/// If the prize were shown while the cart still stands on the map, players would believe it, and never get the prize.
TEST_F(Escorts, showNoPrizeBeforeTheMasterHasTakenTheCart) {
  the<YaBiaoController>().start(1);
  step(3);
  the<CarAIController>().stopAutoRoute();
  line().unplug();
  dispatch(Event::NPCClicked{NpcViewConst::escortMaster});  // the click gets lost
  line().cut();                                             // only now does the client notice that the connection has ended
  step(3);
  dispatch(Event::FactsChange{});  // before the server has said whether the cart is still there
  EXPECT_FALSE(isOpen("xunBaoAwardResult"));
  line().plugIn();
  step(3);
  for (double seconds = 0; seconds < 120 && now().cart; seconds += 0.5) step(0.5);
  EXPECT_FALSE(now().cart);
  EXPECT_TRUE(isOpen("xunBaoAwardResult"));
}
/// If the master's answer is lost with the connection, the prize must be shown later. Otherwise players would never see it, and stand idle
/// in their field.
TEST_F(Escorts, aLostAnswerOfTheMasterIsShownLater) {
  leaveOneEscort();
  line().atOnce = 20;  // messages in a frame, as across a real network
  the<YaBiaoController>().start(1);
  step(1);
  const auto hasServerTakenCart = [this] { return !Car(session()).place(); };
  for (int frames = 0; frames < 2400 && !hasServerTakenCart(); ++frames) step(0.05);
  ASSERT_TRUE(now().cart) << "the client must not know yet that the server has taken the cart";
  line().cut();
  step(10);
  EXPECT_TRUE(isOpen("xunBaoAwardResult"));
  EXPECT_FALSE(the<AIController>().isNoAI());
}
TEST_F(Escorts, thePromisedPrizeIsShownThoughItRaisesTheLevel) {
  login(Warrior, 60);
  setTurns(session(), OfPlayer, 1);
  step(0.3);
  the<YaBiaoController>().start(1);
  step(0.5);
  constexpr size_t heroExperience = 3;  // its place among the prizes; it depends on the player's level
  const i64 promised = now().prizeOf(*now().cart)[heroExperience].item_num;
  const i64 level = the<MainPlayData>().level;
  for (double seconds = 0; seconds < 120 && now().cart; seconds += 0.5) step(0.5);
  step(0.5);
  EXPECT_GT(the<MainPlayData>().level, level);
  EXPECT_EQ(text("xunBaoAwardResult", ::text("viewAward.%s.count", heroExperience)), getFormatNum(promised));
}
TEST_F(Escorts, aBetterCartCountsAsTwoOfTheDaysEscorts) {
  ASSERT_EQ(now().left, 3);
  constexpr i64 betterCart = 2;
  the<YaBiaoController>().start(betterCart);
  step(0.5);
  EXPECT_EQ(now().left, 1);
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.5);
  EXPECT_EQ(now().left, 3);
}
