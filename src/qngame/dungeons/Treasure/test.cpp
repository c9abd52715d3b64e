#include "closeall.h"
#include "heldline.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/dungeons/Treasure/TreasureController.h"
#include "qngame/dungeons/Treasure/server.h"
#include "qngame/shared/TargetTask/messages.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/trade/Record/RecordController.h"
#include "qngame/world/Kuafu/messages.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"
#include "seen.h"

namespace {
using TreasureConst::bestMap, TreasureConst::ordinaryMap, TreasureConst::unknownMap;
constexpr double untilDug = 30;  // seconds in which the player surely gets to the treasure and digs it out
constexpr i64 vaultMap = 444;    // the vault to which the best map leads
constexpr i64 mysteryBox = 60320009, smallBox = 60021050, heroesGodBox = 60016505;

struct TreasureMaps : Playing {
  TreasureMaps() { login(Warrior, 300); }
  void own(i64 item, i64 num = 1) {
    Belongings(session()).give(item, num);
    step(0.2);
  }
  i64 diamonds() { return Belongings(session()).money(Diamond); }
  void fillBag() {
    constexpr i64 sword = 1011070;
    while (Belongings(session()).freeCell()) Belongings(session()).give(sword);
  }
  void use(i64 item) {
    the<BagController>().useItem(the<BagController>().getItemDataByTypeId(item).front());
    step(0.3);
  }
  /// Digs with the best map, which leads to a vault of boxes.
  void digUpVault() {
    use(bestMap);
    click("TreasureGuideView", "btnGo");
    step(untilDug);
    EXPECT_EQ(the<MainPlayData>().mapId, vaultMap);
  }
  /// Declines offers of better equipment, and returns whether an offer to use items comes as well.
  bool isOfferedItemsToUse() {
    while (comes("ChangeTipView")) {
      if (text("ChangeTipView", "title") == "快捷使用") return true;
      click("ChangeTipView", "closeBtn");
    }
    return false;
  }
  void touchTwice(Widget& button) {
    const Rect at = button.getWorldRect();
    const float x = at.x + at.width / 2;
    const float y = at.y + at.height / 2;
    for (int touches = 0; touches < 2; ++touches) {
      the<Screen>().touchBegan(x, y);
      step(0.05);
      the<Screen>().touchEnded(x, y);
      step(0.1);
    }
  }
};
}  // namespace

TEST_F(TreasureMaps, theFirstAppraisalsAreFree) {
  own(unknownMap, 5);
  use(unknownMap);  // opens the window for appraisals
  const i64 before = Belongings(session()).money(YuanBao);
  for (i64 n = 1; n <= 4; ++n) {
    click("TreasurePanel", "btnEnter");
    step(0.3);
    the<ViewManager>().close("TreasureAwardShowView");
    EXPECT_EQ(Belongings(session()).money(YuanBao), n <= 3 ? before : before - 5000) << n;
  }
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_TREASURE_MAP, TREASURE_TODAY), 4);
}
TEST_F(TreasureMaps, aDoubleTouchAppraisesOneMap) {
  own(unknownMap, 20);
  for (int appraisal = 1; appraisal <= 6; ++appraisal) {  // the first three of a day are free, the others cost something
    the<ViewManager>().open("TreasurePanel");
    step(0.5);
    the<Screen>().frame(1);  // lets a second pass, so that the last touch doesn't count as the first half of a double touch
    touchTwice(widget("TreasurePanel", "btnEnter"));
    step(0.5);
    EXPECT_EQ(sent<c2s::identifi_treasure_map>().size(), 1u) << appraisal;
    closeAll();
  }
}
TEST_F(TreasureMaps, aSecondPressDuringASlowAnswerAppraisesNothing) {
  own(unknownMap, 5);
  the<ViewManager>().open("TreasurePanel");
  {
    const HeldLine line;
    for (int again = 0; again < 3; ++again) {
      the<Screen>().click(widget("TreasurePanel", "btnEnter"));
      step(1);
    }
  }
  EXPECT_EQ(sent<c2s::identifi_treasure_map>().size(), 1u);
}
TEST_F(TreasureMaps, aMapLeadsToATreasureThatIsShown) {
  own(ordinaryMap, 2);
  use(ordinaryMap);
  ASSERT_TRUE(isOpen("TreasureGuideView"));
  click("TreasureGuideView", "btnGo");
  step(untilDug);
  EXPECT_TRUE(isOpen("xunBaoAwardResult"));
  EXPECT_EQ(the<BagController>().getItemCount(ordinaryMap), 1);
  click("xunBaoAwardResult", "btn_continue");
  step(untilDug);
  EXPECT_FALSE(widget("xunBaoAwardResult", "btn_continue").visible);  // that was the last map
  click("xunBaoAwardResult", "btnClose");
  EXPECT_FALSE(isOpen("xunBaoAwardResult"));
}
TEST_F(TreasureMaps, aHunterSetsOutForTheTreasure) {
  constexpr i64 woods = 156;
  own(ordinaryMap, 3);
  for (int maps = 3; maps > 0; --maps) {
    World(session()).enterMap(woods);
    step(0.5);
    ask(Ask::setAIState{AI_STATA_ALL_MAP_HUNTER});
    step(5);
    use(ordinaryMap);
    click("TreasureGuideView", "btnGo");
    step(10);
    EXPECT_EQ(the<BagController>().getItemCount(ordinaryMap), maps - 1);
    the<ViewManager>().close("xunBaoAwardResult");
  }
}
/// A treasure map may lead to a field far below the player's level. Players who came from a hunt return to it after the dig. Others stay
/// where they have dug.
TEST_F(TreasureMaps, aHunterReturnsToTheHuntAfterTheDig) {
  constexpr i64 fieldOfTreasure = 105, fieldOfBosses = 164, sanctuary = 1051;
  setTurns(session(), OfPlayer, 1);  // the sanctuary asks for a turn of reincarnation
  World(session()).enterField();
  step(0.5);
  struct Start {
    i64 field;
    bool hunts;
  };
  const Start starts[] = {{the<MainPlayData>().mapId, true}, {fieldOfBosses, true}, {sanctuary, true}, {fieldOfBosses, false}};
  for (auto [field, hunts] : starts)
    for (const i64 item : {ordinaryMap, bestMap}) {
      own(item);
      World(session()).enterMap(field);
      step(0.5);
      ask(Ask::setAIState{hunts ? AI_STATA_ALL_MAP_HUNTER : AI_STATA_NONE});
      step(1);

      use(item);
      session().character.part<Digging>().map = fieldOfTreasure;  // instead of the random field to which the item leads
      the<ViewManager>().close("TreasureGuideView");
      the<TreasureController>().gotoXB(fieldOfTreasure, {50, 50}, item);
      step(untilDug);
      if (the<MainPlayData>().mapId == vaultMap) {  // the dig with the best map opens the vault
        send<c2s::leave_map>();
        step(5);
      }

      EXPECT_EQ(the<MainPlayData>().mapId, hunts ? field : fieldOfTreasure) << item;
      EXPECT_EQ(ask(Ask::getAIState{}) != AI_STATA_NONE, hunts) << item;
      closeAll();
    }
}
/// The player must not stand idle at the place of the dig while their task waits.
TEST_F(TreasureMaps, aTaskContinuesAfterTheDig) {
  for (const i64 item : {ordinaryMap, bestMap}) {
    restart();
    getServer().character = Character();
    login(Warrior, 60);
    own(item);
    click("HudMainTaskView", "task");
    step(3);
    const i64 field = the<MainPlayData>().mapId;
    ASSERT_EQ(ask(Ask::getAIState{}), AI_STATA_TASK) << item;
    use(item);
    click("TreasureGuideView", "btnGo");
    for (int seconds = 0; seconds < 30 && the<BagController>().getItemCount(item); ++seconds) step(1);
    step(4);
    if (the<MainPlayData>().mapId == vaultMap) {
      send<c2s::leave_map>();
      step(4);
    }
    EXPECT_EQ(the<MainPlayData>().mapId, field) << item;
    EXPECT_EQ(ask(Ask::getAIState{}), AI_STATA_TASK) << item;
  }
}
/// Hunters return to their hunt from the vault, but not from another map to which they have gone themselves.
TEST_F(TreasureMaps, aPlayerWhoLeavesTheVaultForABossStaysThere) {
  own(bestMap);
  ask(Ask::setAIState{AI_STATA_ALL_MAP_HUNTER});
  step(1);
  digUpVault();
  constexpr i64 boss = 3810200, landOfTheBoss = 381;
  send<c2s::enter_personal_boss_map>(boss);
  step(5);
  EXPECT_EQ(the<MainPlayData>().mapId, landOfTheBoss);
}
/// Players in a vault have to leave it before they can follow another treasure map. So the offer to use one waits until then.
TEST_F(TreasureMaps, theNextMapIsOfferedOutsideTheVault) {
  own(bestMap, 2);
  digUpVault();
  EXPECT_FALSE(isOfferedItemsToUse());
  World(session()).enterField();
  ASSERT_TRUE(isOfferedItemsToUse());
  click("ChangeTipView", "btnOk");
  EXPECT_TRUE(comes("TreasureGuideView"));
}
TEST_F(TreasureMaps, aPlayerWhoFallsOnTheWayCanRise) {
  open(Open::TreasureGuideView{{.item_type = ordinaryMap, .map_id = the<MainPlayData>().mapId, .pos = {50, 50}}});
  World(session()).hurtPlayer(deadly);
  step(0.5);
  click("TreasureGuideView", "btnGo");
  step(1.2);
  click("DeadView", "btnHere");
  step(0.3);
  EXPECT_FALSE(World(session()).isBeaten());
}
TEST_F(TreasureMaps, aVaultHasOneFreeBoxAndSevenForDiamonds) {
  own(bestMap);
  Belongings(session()).give(Diamond, 10000);
  const i64 before = diamonds();
  digUpVault();
  EXPECT_TRUE(widget("HudLeaveView", "btnLeave").visible);
  restart();  // returning players continue in their vault
  login(Warrior, 300);
  const auto priceOfNextBox = [] { return the<TreasureController>().getConditionCount(); };

  EXPECT_EQ(priceOfNextBox(), 0) << "the first box is free";
  {
    const HeldLine line;  // the free box comes late, and the player presses again: that must not buy a second box
    for (int again = 0; again < 3; ++again) {
      the<Screen>().click(widget("TreasureVaultPanel", "btnOpen"));
      step(1);
    }
  }
  step(0.8);
  EXPECT_EQ(diamonds(), before);

  constexpr i64 priceOfSeven = 6050;
  for (int box = 1; box <= 7; ++box) {
    for (auto view : {"TreasureResultView", "ChangeTipView"}) the<ViewManager>().close(view);
    click("TreasureVaultPanel", "btnOpen");
    step(0.8);
  }
  EXPECT_EQ(diamonds(), before - priceOfSeven);
  EXPECT_FALSE(priceOfNextBox().has_value()) << "there is no further box";
  EXPECT_FALSE(widget("TreasureVaultPanel", "btnOpen").enabled);

  for (auto [counted, times] : {std::pair{MapsDug, 1}, {GoldenMaps, 1}, {BoxesOpened, 8}})
    EXPECT_EQ(moduleValue(session(), MODULE_TYPE_COMMON_COUNT, counted), times);
  click("TreasureAward", "btnEnter");
  step(0.5);
  EXPECT_NE(the<MainPlayData>().mapId, vaultMap);
}
TEST_F(TreasureMaps, aLostConnectionDoesNotKeepThePlayerFromTheVault) {
  own(bestMap);
  use(bestMap);
  click("TreasureGuideView", "btnGo");
  for (int frames = 0; frames < 600 && sent<c2s::dig_treasure>().empty(); ++frames) step(0.05);
  step(0.1);
  line().cut();
  step(6);
  EXPECT_EQ(the<MainPlayData>().mapId, vaultMap);
  EXPECT_TRUE(isOpen("TreasureVaultPanel"));
}
/// The player must not stand idle until they touch the screen, and must see what the server has found for them.
TEST_F(TreasureMaps, aLostConnectionDuringADigLosesNothing) {
  constexpr i64 fieldOfTreasure = 105, fieldOfBosses = 164;
  line().atOnce = 20;  // the messages after a login take several frames, as across a real network
  const auto maps = [this] { return Belongings(session()).count(ordinaryMap); };
  for (const bool isDug : {false, true}) {  // whether the server has already ended the dig when the line is cut
    const auto mustCut = [&] { return isDug ? maps() == 0 : isOpen("TipProgressView"); };
    World(session()).enterMap(fieldOfBosses);
    own(ordinaryMap);
    step(1);
    ask(Ask::setAIState{AI_STATA_ALL_MAP_HUNTER});
    use(ordinaryMap);
    session().character.part<Digging>().map = fieldOfTreasure;  // instead of the random field to which the map leads
    the<ViewManager>().close("TreasureGuideView");
    the<TreasureController>().gotoXB(fieldOfTreasure, {50, 50}, ordinaryMap);
    for (int frames = 0; frames < 600 && !mustCut(); ++frames) step(0.05);
    ASSERT_FALSE(isOpen("xunBaoAwardResult"));
    line().cut();
    step(15);
    EXPECT_EQ(maps(), 0) << isDug;
    EXPECT_TRUE(isOpen("xunBaoAwardResult")) << isDug;
    EXPECT_EQ(the<MainPlayData>().mapId, fieldOfBosses) << isDug;
    EXPECT_NE(ask(Ask::getAIState{}), AI_STATA_NONE) << isDug;
    closeAll();
  }
}
TEST_F(TreasureMaps, theVaultIsThePlayersOwnAndShowsWhichBoxToOpenFirst) {
  auto& vault = the<TreasureController>();
  own(bestMap);
  digUpVault();
  EXPECT_EQ(the<SceneController>().getActors(ACTOR_PLAYER).size(), 1u) << "nobody else comes into the player's vault";
  const bool hasHint = bool(the<SceneController>().getActorVo(vault.getTipsBox()));
  EXPECT_TRUE(hasHint);
  vault.openNextBox();
  step(0.3);
  EXPECT_EQ(vault.getTipsBox(), TreasureController::wasHinted);
  constexpr i64 freeBox = 4440001;
  EXPECT_FALSE(the<SceneController>().getInteractiveByConfigId(freeBox));  // the opened box has also left the map
}
TEST_F(TreasureMaps, theNextMapKeepsTheBoxesOfTheVault) {
  auto& vault = the<TreasureController>();
  own(bestMap, 2);
  digUpVault();
  vault.openNextBox();
  step(0.3);

  use(bestMap);
  click("TreasureGuideView", "btnGo");  // refused: the player has to leave the vault first
  step(1);
  vault.openNextBox();
  step(0.3);
  EXPECT_EQ(vault.getAwardTakeNum(), 2);
}
TEST_F(TreasureMaps, autoBattleOpensTheFreeBoxAndLeavesTheVaultInTime) {
  own(bestMap);
  Belongings(session()).give(Diamond, 10000);
  digUpVault();
  const i64 before = diamonds();
  the<setController>().setSetValue(SET_TYPE_SET_VIEW_SQ_TREASURE, 1);  // auto-battle may open boxes
  click("HudSkillView", "btnAuto");
  step(15);
  EXPECT_EQ(the<TreasureController>().getAwardTakeNum(), 1);
  EXPECT_EQ(diamonds(), before);
  step(5 * 60);  // the next box is offered for ten minutes
  EXPECT_EQ(the<MainPlayData>().mapId, vaultMap);
  step(7 * 60);
  EXPECT_NE(the<MainPlayData>().mapId, vaultMap);
}
TEST_F(TreasureMaps, absentPlayersGetTheFreeBoxAndHuntOn) {
  constexpr i64 fieldOfBosses = 164;
  World(session()).enterMap(fieldOfBosses);
  own(bestMap);
  Belongings(session()).give(Diamond, 10000);
  digUpVault();
  const i64 before = diamonds();
  step(15 * 60);
  EXPECT_EQ(the<TreasureController>().getAwardTakeNum(), 1);
  EXPECT_EQ(the<MainPlayData>().mapId, fieldOfBosses);
  EXPECT_EQ(diamonds(), before);
}
/// The field where the vault was found isn't one where the player has hunted.
TEST_F(TreasureMaps, absentPlayersWhoWentToTheCampHuntWhereTheyDidBefore) {
  constexpr i64 fieldOfBosses = 164;
  World(session()).enterMap(fieldOfBosses);
  own(bestMap);
  digUpVault();
  send<c2s::enter_kuafu_camp_map>();
  step(unattended + 30);
  EXPECT_EQ(the<MainPlayData>().mapId, fieldOfBosses);
}
/// A touch on the task, or on the button of an event, leads out of a vault without a question.
TEST_F(TreasureMaps, playersWhoLeaveAVaultGetOnlyTheFreeBox) {
  own(bestMap);
  digUpVault();
  const i64 before = diamonds();
  World(session()).enterField();
  step(1);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_COMMON_COUNT, BoxesOpened), 1);
  EXPECT_EQ(diamonds(), before);
}
TEST_F(TreasureMaps, eachBoxGivesOneTurnOfTheWheel) {
  for (i64 item : {mysteryBox, heroesGodBox}) {
    own(item);
    use(item);
    ASSERT_TRUE(isOpen("TreasureBoxView")) << item;
    click("TreasureBoxView", "btnEnter");
    step(0.2);
    EXPECT_FALSE(widget("TreasureBoxView", "btnEnter").enabled);
    step(8);  // until the wheel has stopped
    EXPECT_EQ(text("TreasureBoxView", "btnEnter"), "确  定");
    EXPECT_EQ(the<BagController>().getItemCount(item), 0);
    the<ViewManager>().close("TreasureBoxView");
  }
}
TEST_F(TreasureMaps, thePrizeOfTheLastBoxFitsIntoAFullBag) {
  goToTown();
  for (i64 box : {smallBox, heroesGodBox}) {
    own(box);
    fillBag();
    step(0.5);
    use(box);
    click("TreasureBoxView", "btnEnter");
    step(8);  // until the wheel has stopped
    EXPECT_EQ(the<BagController>().getItemCount(box), 0) << box;
    click("TreasureBoxView", "btnEnter");  // closes the window
  }
}
TEST_F(TreasureMaps, oneTouchOpensManyBoxes) {
  goToTown();
  own(smallBox, 130);
  use(smallBox);
  click("TreasureBoxView", "btnHeap");
  step(15);  // until a hundred boxes are open, the most for one touch
  EXPECT_EQ(the<BagController>().getItemCount(smallBox), 30);
  EXPECT_EQ(text("TreasureBoxView", "btnHeap"), "再开30次");
  fillBag();
  step(0.5);
  click("TreasureBoxView", "btnHeap");  // refused, since the bag is full; then the button can be pressed again
  step(1);
  EXPECT_EQ(the<BagController>().getItemCount(smallBox), 30);
  EXPECT_TRUE(widget("TreasureBoxView", "btnHeap").enabled);
  click("TreasureBoxView", "btnEnter");
  EXPECT_FALSE(isOpen("TreasureBoxView"));
}
TEST_F(TreasureMaps, aGodBoxForTheHeroGivesAPieceThatTheHeroCanWear) {
  goToTown();
  own(heroesGodBox);
  const auto before = myself().package(PACKAGE_TYPE_NORMAL);
  constexpr i64 noNumber = 0, noParameter = 0;  // as the button that opens the box sends them
  send<c2s::use_item>(the<BagController>().getItemDataByTypeId(heroesGodBox).front().item_id, noNumber, noParameter);
  step(0.3);
  int pieces = 0;
  for (auto& [cell, item] : myself().package(PACKAGE_TYPE_NORMAL))
    if (const auto was = before.find(cell); was == before.end() || was->second.item_type != item.item_type)
      pieces += isOfHeroAlone(item.item_type) && checkEquipBelong(item, characterOf(OfHero));
  EXPECT_EQ(pieces, 1);
}
TEST_F(TreasureMaps, aKindOfBoxMayHaveItsOwnLog) {
  constexpr i64 ownLog = 90;
  the<ConfigManager>().replace("BoxItemData", ::text("item_type:i\ttype:i\ttitle:s\tprize_types:l\tprize_nums:l\tbest:i\trecordType:i\n"
                                                     "%s\t1\t\t60012004,60012004,60012004,60012004\t1,1,1,1\t1\t%s\n",
                                                     smallBox, ownLog));
  own(smallBox, 2);
  sent<c2s::query_record>();
  use(smallBox);
  const auto asked = sent<c2s::query_record>();
  ASSERT_EQ(asked.size(), 1u);
  EXPECT_EQ(asked[0].type, ownLog);
  click("TreasureBoxView", "btnEnter");
  step(8);
  EXPECT_EQ(the<RecordController>().getRecordInfo(RecordType(ownLog)).size(), 1u);
}
TEST_F(TreasureMaps, theLightOfTheWheelRunsInACircle) {
  own(heroesGodBox);
  use(heroesGodBox);
  click("TreasureBoxView", "btnEnter");
  std::string way;  // the places that were lit, in this order
  for (int frames = 0; frames < 40; ++frames) {
    step(0.05);
    for (int place = 0; place < 4; ++place)
      if (widget("TreasureBoxView", ::text("item_wt1.%s.select", place)).visible && !way.ends_with(char('0' + place)))
        way += char('0' + place);
  }
  EXPECT_TRUE(way.starts_with("01320132")) << way;  // 0 and 1 are in the upper row, 2 and 3 below them
}
TEST_F(TreasureMaps, closingTheWheelUsesUpNoBox) {
  own(heroesGodBox);
  for (int look = 0; look < 2; ++look) {
    use(heroesGodBox);
    EXPECT_TRUE(isOpen("TreasureBoxView"));
    the<ViewManager>().close("TreasureBoxView");
  }
  EXPECT_EQ(the<BagController>().getItemCount(heroesGodBox), 1);
}
TEST_F(TreasureMaps, anOddNumberIsShownInTwoParts) {
  open(Open::TreasureAward{.awards = {{.item_type = 60011902, .item_num = 5}}, .isDouble = true});
  EXPECT_EQ(text("TreasureAward", "awardList.0.count"), "3");
  EXPECT_EQ(text("TreasureAward", "awardList.1.count"), "2");
}
