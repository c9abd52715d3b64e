#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/sample.h"
#include "give.h"
#include "localserver/belongings.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/shared/item/bagMessages.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/TransportUtil.h"
#include "seen.h"

constexpr i64 stone = 60020001, realmPill = 60035001;
constexpr double untilRead = 2.6;  // seconds: a short text vanishes after 2.5
struct Tips : Playing {
  TipController& tips = the<TipController>();
  static constexpr i64 anyRow = 7;
  /// Replaces the tables of ways: this row has an open way to the forging window, a closed one, and one that doesn't exist.
  static void replaceWaysOf(i64 bottom) {
    the<MainPlayData>().level = 100;
    the<ConfigManager>().replace("BottomData", ::text("bottom_id:i\tlink_id:l\n%s\t1,2,3", bottom));
    the<ConfigManager>().replace("JumplinkData", "id:i\tname:s\ticon:s\tjump_id:s\n1\t开着\ta.png\t@use,3,5\n2\t关着\tb.png\t@use,3,7");
  }
  /// The text of the gain that has come since the last call; empty: none has.
  std::string shownGain() {
    step(0.2);
    const std::string line = isOpen("GainTips") ? plainText(text("GainTips", "line_1.lab")) : "";
    the<ViewManager>().close("GainTips");
    return line;
  }
};

TEST_F(Tips, questionsWaitForTheirTurn) {
  std::string answers;
  tips.showConfirm({.text = "一", .onFirst = [&] { answers += "1"; }, .onSecond = [&] { answers += "x"; }});
  tips.showMessage({.text = "二", .onOk = [&] {
                      answers += "2";
                      tips.showConfirm({.text = "三", .onSecond = [&] { answers += "3"; }});
                    }});
  EXPECT_TRUE(widget("QuestionView", "btnSecond").visible);
  for (int strokes = 0; strokes < 2; ++strokes) dispatch(Event::KeyReleased{enterKey});  // both were meant for the first question
  EXPECT_NE(text("QuestionView", "lab").find("二"), std::string::npos);
  EXPECT_FALSE(widget("QuestionView", "btnSecond").visible);
  step(0.5);
  click("QuestionView", "btnFirst");
  step(0.5);
  click("QuestionView", "btnSecond");
  EXPECT_EQ(answers, "123");
  EXPECT_FALSE(isOpen("QuestionView"));
}
/// Any window may show a tip, by a touch on an item, a skill or a question mark. The tip must stand in front of the window.
TEST_F(Tips, standInFrontOfTheirWindow) {
  login(Warrior, 300);
  auto& views = the<ViewManager>();
  const std::pair<std::string_view, std::function<void()>> all[] = {{"ItemTipView", [&] { tips.showItemCommTips({.item_type = 1011090}); }},
                                                                    {"SkillTipView", [&] { tips.showSkillTip(10001, 1); }},
                                                                    {"GetWayView", [&] { tips.showTipsGetItem(stone); }},
                                                                    {"TextTipsView", [&] { tips.showTextTips("?"); }},
                                                                    {"QuestionView", [&] { tips.showMessage({.text = "?"}); }}};
  int windows = 0;
  for (auto& [name, row] : views.all()) {
    const bool isTip = std::ranges::find(all, name, [](auto& tip) { return tip.first; }) != std::end(all);
    // Views that stand in front of tips, such as curtains, show none.
    if (isTip || row->order > UI_ORDER_TIP || !openSample(name)) continue;
    for (auto& [tip, show] : all) {
      show();
      ASSERT_TRUE(views.getFrontWindow()) << name;
      EXPECT_EQ(views.getFrontWindow()->getName(), tip) << name;
      views.close(tip);
    }
    ++windows;
    views.closeOtherView();
  }
  EXPECT_GT(windows, 300);
  errors().clear();  // tests/Windows.cpp checks that views open without errors
}
TEST_F(Tips, aQuestionIsAsHighAsItsText) {
  const std::string line = "一行<br/>";
  for (auto& words : {line, line + line + line + line + line, line}) tips.showMessage({.text = words, .onOk = [] {}});
  std::vector<float> heights;
  for (int question = 0; question < 3; ++question) {
    const Widget& window = widget("QuestionView", "");
    const Widget& button = widget("QuestionView", "btnFirst");
    heights.push_back(window.height);
    EXPECT_LT(button.y + button.height, window.height);
    click("QuestionView", "btnFirst");
    step(0.5);
  }
  EXPECT_LT(heights[0], heights[1]);
  EXPECT_EQ(heights[0], heights[2]);
}
/// The only button of a message may lead to the shop, or use up a dungeon's attempts. So there must be a way out without pressing it.
TEST_F(Tips, aWindowsMessageWhoseOnlyButtonActsCanBeDeclined) {
  login(Warrior, 300);
  the<ViewManager>().open("BagBaseView");
  const BaseView* window = the<ViewManager>().getOpenedUI("BagBaseView");
  int acted = 0;
  const std::function<void()> ways[] = {[this] { click("QuestionView", "btnClose"); }, [] { dispatch(Event::KeyReleased{escapeKey}); }};
  for (auto& decline : ways) {
    tips.showMessage(window, {.text = "?", .onOk = [&] { ++acted; }});
    decline();
    EXPECT_FALSE(isOpen("QuestionView"));
    EXPECT_EQ(acted, 0);
    step(0.5);
  }
}
/// A question with a tick that silences it, either for the rest of the day or until the player logs out.
struct QuestionWithTick : Tips {
  enum Silence { ForToday, UntilLogout };
  int bought = 0;
  void ask(Silence silence) {
    tips.showOnceAgainToday({.des = "?", .key = "buy", .confirmCall = [this] { ++bought; }, .hideLogin = silence == UntilLogout});
  }
  bool isSilenced() { return tips.getInitTag("buy"); }
  void answerOnceAndThenSilence(Silence silence) {
    the<GameData>().setServerTime(1700000000);
    ask(silence);
    click("QuestionView", "btnFirst");
    EXPECT_FALSE(isSilenced());

    ask(silence);
    click("QuestionView", "check");
    click("QuestionView", "btnFirst");

    ask(silence);  // counts as answered by yes
    EXPECT_FALSE(isOpen("QuestionView"));
    EXPECT_EQ(bought, 3);
  }
};
TEST_F(QuestionWithTick, comesBackOnTheNextDay) {
  answerOnceAndThenSilence(ForToday);
  the<GameData>().setServerTime(1700000000 + Time::day);
  EXPECT_FALSE(isSilenced());
}
TEST_F(QuestionWithTick, comesBackAfterALogout) {
  answerOnceAndThenSilence(UntilLogout);
  tips.leaveScene();  // as when the player logs out
  EXPECT_FALSE(isSilenced());
}
/// If questions shared a key, silencing one of them would say yes to all others.
TEST_F(Tips, aQuestionThatCanBeSilencedNeedsAKey) { EXPECT_THROW(tips.showOnceAgainToday({.des = "?"}), Error); }
TEST_F(Tips, floatingTextsVanishByThemselves) {
  for (const char* t : {"一", "二", "三", "四", "五"}) {
    tips.showTip(t);
    step(0.55);
  }
  EXPECT_EQ(text("FloatingTips", "line_1.lab"), "二");  // there is room for four lines
  EXPECT_EQ(text("FloatingTips", "line_4.lab"), "五");
  step(2.5);
  EXPECT_FALSE(isOpen("FloatingTips"));
}
TEST_F(Tips, repeatedTextsStayReadable) {
  for (int n = 0; n < 20; ++n) {
    tips.showTip("等级不足");
    const bool hasFadedIn = n > 2;
    if (hasFadedIn) EXPECT_EQ(float(widget("FloatingTips", "line_1").opacity), 1) << n;
    step(0.15);
  }
  step(2.5);
  EXPECT_FALSE(isOpen("FloatingTips"));
}
TEST_F(Tips, simultaneousNewsComeLineByLine) {
  for (const char* t : {"一", "二", "三", "四", "五"}) tips.showTip(t);
  for (const char* first : {"一", "二", "三", "四", "五"}) {
    ASSERT_TRUE(isOpen("FloatingTips")) << first;
    EXPECT_EQ(text("FloatingTips", "line_1.lab"), first);
    step(std::string_view(first) == "一" ? untilRead : 1.5);  // a line that follows another one stays for less time
  }
  EXPECT_FALSE(isOpen("FloatingTips"));
}
TEST_F(Tips, aLongTextStaysUntilItHasBeenRead) {
  const std::string whatToDo = "玛雅卷轴在BOSS奖励仓库中，请整理背包后取出";
  tips.showTip("<font color='#00ff00'>强化成功</font>");
  tips.showTip(whatToDo);
  step(untilRead);
  EXPECT_EQ(text("FloatingTips", "line_1.lab"), whatToDo);
  step(3.2);  // its letters take some 3.5 seconds to read
  EXPECT_TRUE(isOpen("FloatingTips"));
  step(0.8);
  EXPECT_FALSE(isOpen("FloatingTips"));
}
/// Over a window there is room for one line. The answer to a touch is shown at once, and then the rest of the news.
TEST_F(Tips, newsComeLineByLineOverAWindow) {
  login(Warrior, 100);
  the<ViewManager>().open("JingJieBaseView");
  step(1);
  const auto line = [this] { return text("FloatingTips", "line_1.lab"); };
  for (const char* t : {"一", "二", "三", "四", "五", "六"}) tips.showTip(t);
  EXPECT_EQ(line(), "一");
  step(untilRead);
  EXPECT_EQ(line(), "二");
  tips.showTip("答");
  EXPECT_EQ(line(), "答");
  step(untilRead);
  EXPECT_EQ(line(), "三");
  step(4);
  EXPECT_EQ(line(), "六");
}
TEST_F(Tips, returningPlayersReadMissedNews) {
  login();
  step(700);        // after ten minutes without a touch, the player counts as away
  dropTips(*this);  // forgets earlier tips
  server(s2c::server_tip{"龙城争霸已结束"});
  step(60);
  EXPECT_EQ(std::ranges::count(tipsSeen(*this), "龙城争霸已结束"), 0);  // other tips may come, such as a warning of an attack
  the<Screen>().click(widget("HudMenuView", "btnFold"));
  step(0.5);
  auto news = tipsSeen(*this);
  step(1);  // the news must not come a second time
  std::ranges::copy(tipsSeen(*this), std::back_inserter(news));
  EXPECT_EQ(std::ranges::count(news, "龙城争霸已结束"), 1);
}
TEST_F(Tips, linksLeadToTheirWindow) {
  replaceWaysOf(anyRow);
  bool left = false;
  tips.showTipJumpView({.parent = {}, .id = anyRow, .callFunc = [&] { left = true; }});
  ASSERT_EQ(widget("GetWayView", "ways").children.size(), 1u);  // the second way opens later, and the third doesn't exist
  click("GetWayView", "ways.0");
  EXPECT_TRUE(left);
  EXPECT_TRUE(isOpen("ForgingBaseView"));
}
TEST_F(Tips, thePurchaseDoesNotHideTheWayToDiamonds) {
  replaceWaysOf(getItemData(Diamond)->bottom_id);
  tips.showQuickBuyTips(stone, 1);
  click("QuickBuyView", "btnBuy");      // the player has too few diamonds, so this shows the ways to get some
  EXPECT_TRUE(isOpen("QuickBuyView"));  // the player may want to buy fewer
  click("GetWayView", "ways.0");        // replaceWaysOf() lets it lead to the forging window
  EXPECT_TRUE(isOpen("ForgingBaseView"));
  EXPECT_FALSE(isOpen("QuickBuyView"));
}
/// A window that is opened from a list of prizes, as the place where one of them comes from, must be in front of the list. Behind it,
/// nobody could touch it.
TEST_F(Tips, aPrizesOriginOpensInFrontOfTheList) {
  login(Warrior, 300);
  replaceWaysOf(anyRow);
  for (auto list : {"WZZFProveView", "ActSubType_1_BuyTip", "TlbyScoreTip"}) {
    the<ViewManager>().open("kuaFuJJBaseView");  // the list opens in front of it
    ASSERT_TRUE(openSample(list)) << list;
    tips.showTipJumpView({.parent = {}, .id = anyRow});
    click("GetWayView", "ways.0");
    EXPECT_EQ(the<ViewManager>().getFrontWindow()->getName(), "ForgingBaseView") << list;
    the<ViewManager>().closeOtherView();
  }
}
TEST_F(Tips, anItemsTipLeadsToItsOrigin) {
  replaceWaysOf(getItemData(stone)->bottom_id);
  bool left = false;
  tips.showItemCommTips({.item_type = stone}, {.jumpCallFunc = [&] { left = true; }});
  click("ItemTipView", "btnLeft");
  EXPECT_FALSE(left);
  click("GetWayView", "ways.1");  // ways.0 is the quick purchase, which leads nowhere
  EXPECT_TRUE(left);
}
TEST_F(Tips, anItemsTipShowsHowManyThePlayerHas) {
  login(Warrior, 300);
  constexpr i64 drillPoints = 29, pill = 60036801, gem = 50020300, rune = 31010010;
  for (i64 type : {i64(Diamond), drillPoints, pill, gem, rune}) {
    const auto held = [&] {
      tips.showItemCommTips(type);
      return std::stoll(text("ItemTipView", "sort").substr(std::string_view("拥有：").size()));
    };
    const i64 before = held();
    Belongings(session()).give(type, 7);
    step(0.1);
    EXPECT_EQ(held(), before + 7) << type;
  }
  tips.showItemCommTips(Item{.item_type = rune + 10, .package_type = PACKAGE_TYPE_RUNE_QL});  // the rune is worn, and the only one
  EXPECT_EQ(text("ItemTipView", "sort"), "拥有：1");
}

/// The icon of a ring only says that it has a skill.
TEST_F(Tips, aRingsTipSaysWhatItsSkillDoes) {
  constexpr i64 stunningRing = 4010030;
  tips.showItemCommTips({.item_type = stunningRing});
  const auto words = text("ItemTipView", "facts");
  EXPECT_NE(words.find("震慑：攻击时有几率使目标眩晕"), words.npos) << words;
}
TEST_F(Tips, onlyAWornPieceShowsItsSuitsProgress) {
  constexpr i64 horn = 80003;
  const i64 piece = pieceOfSuit(horn, 1);
  for (const PackageType lies : {PACKAGE_TYPE_SXZB, PACKAGE_TYPE_NORMAL}) {
    tips.showItemCommTips(Item{.item_id = 1, .item_type = piece, .item_num = 1, .grid = 1, .package_type = lies});
    const auto words = text("ItemTipView", "suits.blocks.0.suitDesc");
    EXPECT_EQ(words.find("/12)") != words.npos, lies == PACKAGE_TYPE_SXZB) << words;
    the<ViewManager>().close("ItemTipView");
  }
}
/// A player who reads that they wear a whole suit themselves would sell the piece that the hero lacks.
TEST_F(Tips, aPieceForTheHeroCountsWhatTheHeroWears) {
  login(Warrior, 300);  // this player's hero is a mage
  const auto artifact = [](i64 place, bool hero) {
    const CharacterData& who = characterOf(hero);
    return getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, place, 1, {who.job, who.sex});
  };
  for (i64 place = 1; place <= 5; ++place)
    Belongings(session()).put({.item_type = artifact(place, OfPlayer), .grid = place, .package_type = PACKAGE_TYPE_ZZZB});
  step(0.3);
  const i64 wornByHero = i64(myself().package(PACKAGE_TYPE_HERO_ZZZB).size());
  tips.showItemCommTips(artifact(2, OfHero));
  const auto words = text("ItemTipView", "suits.blocks.0.suitDesc");
  EXPECT_NE(words.find(::text("(%s/5)", wornByHero)), words.npos) << words;
}
TEST_F(Tips, aHerosSuitShowsAttributesOfTheHerosJob) {
  login(Warrior, 300);  // this player's hero is a mage
  const Item ring{.item_type = getTheLegendEquipIdByRules(ITEM_SORT_SPECIAL_RING, 1, 1), .grid = 1, .package_type = PACKAGE_TYPE_HERO_RING};
  tips.showItemCommTips(ring);
  const auto words = text("ItemTipView", "suits.blocks.0.suitDesc");
  EXPECT_NE(words.find("魔法攻击"), words.npos) << words;
  EXPECT_EQ(words.find("物理攻击"), words.npos) << words;
}
TEST_F(Tips, aJumpCommandLeadsSomewhereOrSaysWhyNot) {
  the<MainPlayData>().level = 55;
  the<GameData>().setCalendar({.open = i64(the<GameData>().getCurServerTime())});  // the server opens today
  struct Case {
    const char* command;
    std::vector<std::string> seen;
  };
  for (auto& c :
       {Case{"@use,3,5", {}}, Case{"@use,3,5,1, 1,2", {}}, Case{"@use,3,500", {"该功能暂未开启"}}, Case{"@use,3,20", {"该功能暂未开启"}},
        Case{"@use,3,65", {"挑战72级开启"}}, Case{"@use,3,40", {"龙城争霸开服第7天开启"}}, Case{"@use,3,999999", {"该功能暂未开启"}},
        Case{"@use,1,16", {"经验副本80级开启"}}, Case{"@use,1,9999", {"该功能暂未开启"}}, Case{"@use,3", {"该功能暂未开启"}},
        Case{"@use,3,,1", {"该功能暂未开启"}}, Case{"@use,99999999999999999999,5", {"该功能暂未开启"}}, Case{"quit", {"该功能暂未开启"}},
        Case{"", {"该功能暂未开启"}}}) {
    the<ViewManager>().closeAllTopUI();
    EXPECT_EQ(TransportUtil::split_event_by_str(c.command), c.seen.empty()) << c.command;
    EXPECT_EQ(tipsSeen(*this), c.seen) << c.command;
  }
}
TEST_F(Tips, aWindowClosesOnlyIfItsLinkLeadsElsewhere) {
  the<MainPlayData>().level = 55;
  struct Case {
    std::string command;
    bool staysOpen;
  };
  for (auto& c : {Case{TransportUtil::wayTo(SYS_CHALLENGE), true},  // opens at level 72
                  Case{TransportUtil::wayTo(SYS_BAG, 2), true},     // another tab of the window
                  Case{TransportUtil::wayTo(SYS_DUANZAO), false}}) {
    auto* const bag = the<ViewManager>().open("BagBaseView");
    ASSERT_TRUE(bag);
    TransportUtil::leave(*bag, c.command);
    EXPECT_EQ(the<ViewManager>().getOpenedUI("BagBaseView") == bag, c.staysOpen) << c.command;
  }
}
TEST_F(Tips, gainsShowWhenTheWheelStops) {
  const auto hold = [&](i64 stones) { give(*this, {.item_id = 9, .item_type = stone, .item_num = stones, .grid = 1}); };
  for (bool turnsFirst : {false, true}) {  // the wheel's message may come before the bag's
    if (turnsFirst) the<Gains>().waitFor(2);
    hold(1);
    if (!turnsFirst) the<Gains>().waitFor(2);
    step(1.9);
    EXPECT_FALSE(isOpen("GainTips"));
    step(0.2);
    EXPECT_TRUE(isOpen("GainTips"));
    the<ViewManager>().close("GainTips");
    hold(0);
  }
  hold(1);
  step(0.2);
  EXPECT_TRUE(isOpen("GainTips"));
}
TEST_F(Tips, purchasesShowBeforeWaitingLoot) {
  login(Warrior, 100);
  goToTown();
  the<ViewManager>().open("JingJieBaseView");
  // Twenty different rings and a stone come as loot. They wait, since only one gain at a time shows over a window.
  for (i64 kind = 1; kind <= 20; ++kind) tips.showGain({getTheLegendEquipIdByRules(ITEM_SORT_SPECIAL_RING, kind % 5 + 1, kind / 5 + 1), 1});
  tips.showGain({stone, 1});
  step(1);
  // What comes later than the loot, while the window is open, counts as bought there.
  tips.showGain({stone, 10});  // these ten are added to the one that waits, and all show sooner
  tips.showGain({realmPill, 2});
  const auto shown = [this] { return plainText(text("GainTips", "line_1.lab")); };
  step(2);
  EXPECT_EQ(shown(), "获得 强化石 ×11");
  step(1.5);
  EXPECT_EQ(shown(), "获得 " + std::string(getItemName(realmPill)) + " ×2");
}
TEST_F(Tips, attributeGainsVanishWhenAWindowOpens) {
  login(Warrior, 100);
  goToTown();
  closePopups();
  step(10);  // until earlier gains have vanished
  tips.playerAttrChange({{"英雄魔法攻击", 2}, {"英雄物理防御", 2}}, OfHero);
  tips.showGain({stone, 1});
  EXPECT_EQ(plainText(text("GainTips", "line_1.lab")), "英雄魔法攻击 +2");
  the<ViewManager>().open("JingJieBaseView");
  step(0.5);
  EXPECT_EQ(plainText(text("GainTips", "line_1.lab")), "获得 强化石 ×1");
}
struct GainedStones : Tips {
  void beginWith(i64 stones) {  // in the first cell of the bag
    server(s2c::bag_synchro{.package_type = PACKAGE_TYPE_NORMAL, .item_ids = {1}, .item_types = {stone}, .nums = {stones}, .grids = {1}});
  }
  void holdInCell(i64 cell, i64 stones) { give(*this, {.item_id = cell, .item_type = stone, .item_num = stones, .grid = cell}); }
};
TEST_F(GainedStones, areShownInTheBag) {
  beginWith(5);
  EXPECT_EQ(shownGain(), "");
  holdInCell(1, 8);
  EXPECT_EQ(shownGain(), "获得 强化石 ×3");
  holdInCell(1, 6);
  EXPECT_EQ(shownGain(), "");
  holdInCell(1, 10);  // 4 more than before
  holdInCell(2, 4);
  EXPECT_EQ(shownGain(), "获得 强化石 ×8");
  holdInCell(1, 11);
  the<Gains>().hideGain({stone, 1});  // the player has seen it rise over their head
  EXPECT_EQ(shownGain(), "");
}
TEST_F(GainedStones, areShownOnceIfTheyComeIntoAStorage) {
  constexpr i64 inBag = 11, stored = 2;
  beginWith(inBag);
  const auto store = [&](PackageType storage, i64 stones) {
    give(*this, {.item_id = 100 + storage, .item_type = stone, .item_num = stones, .grid = 1, .package_type = storage});
  };
  constexpr auto gemStorage = PACKAGE_TYPE_GEM_STORAGE, overflowStorage = PACKAGE_TYPE_BOSS_PRIZE_STORAGE;
  for (auto storage : {gemStorage, overflowStorage}) {
    store(storage, stored);
    EXPECT_EQ(shownGain(), "获得 强化石 ×2");
  }
  store(overflowStorage, 0);
  holdInCell(1, inBag + stored);
  EXPECT_EQ(shownGain(), "") << "what moves from the storage into the bag was shown before";
}
TEST_F(Tips, aGemThatIsTakenOutIsNoGain) {
  const auto setIn = [&](i64 gems) {
    give(*this, {.item_id = 200, .item_type = stone, .item_num = gems, .grid = 1, .package_type = PACKAGE_TYPE_GEM});
  };
  setIn(1);
  setIn(0);
  give(*this, {.item_id = 201, .item_type = stone, .grid = 2, .package_type = PACKAGE_TYPE_GEM_STORAGE});
  EXPECT_EQ(shownGain(), "");
}
TEST_F(Tips, gainedMoneyIsShown) {
  the<MainPlayData>().login_finish = true;  // money that comes earlier is what the player already owns
  const auto holdDiamonds = [](i64 diamonds) { the<MainPlayData>().update(ROLEATTRIB_DIAMOND, diamonds); };
  holdDiamonds(100);
  EXPECT_EQ(shownGain(), "获得 钻石 ×100");
  holdDiamonds(130);
  EXPECT_EQ(shownGain(), "获得 钻石 ×30");

  const auto holdPoints = [&](i64 points) {
    server(s2c::module_info{.type = MODULE_TYPE_VALUE_TYPE, .whole = false, .keys = {VALUE_ACHIEVEMENT_POINTS}, .values = {points}});
  };
  holdPoints(100);
  EXPECT_EQ(shownGain(), "获得 成就点 ×100");
  holdPoints(130);
  EXPECT_EQ(shownGain(), "获得 成就点 ×30");
  holdPoints(50);
  EXPECT_EQ(shownGain(), "");
}
/// If the answer to a press is lost, its gains must be shown once the player is connected again. Otherwise players who have paid for ten
/// draws would never learn what they have won.
TEST_F(Tips, gainsOfALostAnswerShowAfterReconnection) {
  login(Warrior, 100);
  goToTown();
  closePopups();
  the<ViewManager>().open("JingJieBaseView");
  using Lines = std::set<std::string>;
  const auto gainsShownAfterReconnecting = [&](void (*change)(Belongings&)) {
    step(10);  // until earlier gains have vanished
    Belongings own(session());
    change(own);
    line().cut();
    Lines all;
    for (int n = 0; n < 100; ++n) {
      step(0.1);
      if (isOpen("GainTips")) all.insert(plainText(text("GainTips", "line_1.lab")));
    }
    return all;
  };
  const auto nothing = [](Belongings&) {};
  const auto stonesAndDiamonds = [](Belongings& own) {
    own.give(stone, 3);
    own.give(Diamond, 5);
  };
  const auto prizeInAStorage = [](Belongings& own) { own.store(PACKAGE_TYPE_TREASURE, stone, 2); };
  const auto pieceTakenOff = [](Belongings& own) {
    const Item worn = own.packages().at(PACKAGE_TYPE_EQUIP_NORMAL).begin()->second;
    own.remove(worn, 1);
    own.give(worn.item_type, 1);
  };
  static constexpr i64 ruby = 50010300;
  const auto gemInASlotBecomesARuby = [](Belongings& own) { own.store(PACKAGE_TYPE_GEM, ruby, 1); };
  EXPECT_EQ(gainsShownAfterReconnecting(nothing), Lines());
  EXPECT_EQ(gainsShownAfterReconnecting(stonesAndDiamonds), (Lines{"获得 强化石 ×3", "获得 钻石 ×5"}));
  EXPECT_EQ(gainsShownAfterReconnecting(prizeInAStorage), Lines{"获得 强化石 ×2"});
  EXPECT_EQ(gainsShownAfterReconnecting(pieceTakenOff), Lines());
  Belongings(session()).give(ruby, 1);  // a loose ruby, which must not be taken for a new one
  EXPECT_EQ(gainsShownAfterReconnecting(gemInASlotBecomesARuby), Lines())
      << "the gem has only been raised: the player has got no other one";
}
TEST_F(Tips, itemsUsedAtPurchaseSaySo) {
  constexpr i64 dust = 60021002;
  const std::string columns = "id:i\titemtype:i\tcurrency_type:i\tbuy_limit:i\tauto_use:i\n";
  the<ConfigManager>().replace("QuickBuyData", columns + ::text("1\t%s\t0\t2\t1\n2\t%s\t0\t0\t0", stone, dust));
  const auto tipFor = [&](i64 item_type) {
    buyAndUserShow(item_type);
    const auto seen = tipsSeen(*this);
    return seen.empty() ? "" : seen.front();
  };
  EXPECT_EQ(tipFor(stone), "");  // the player has no money
  the<MainPlayData>().update(ROLEATTRIB_DIAMOND, 100000);
  EXPECT_EQ(tipFor(stone), "使用了强化石×1");
  EXPECT_EQ(tipFor(dust), "");
  server(s2c::module_info{.type = MODULE_TYPE_COMMON_COUNT, .whole = true, .keys = {stone}, .values = {2}});
  EXPECT_EQ(tipFor(stone), "已售罄");
}
