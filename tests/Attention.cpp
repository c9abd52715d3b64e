#include "closeall.h"
#include "core/data/config.h"
#include "core/ui/popupturns.h"
#include "core/ui/sample.h"
#include "localserver/world.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/screen/Enemies/messages.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/trade/Tlby/messages.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Scene/SceneController.h"

/// When and where popups, offers and tips appear that open by themselves.
struct Attention : Playing {
  ViewManager& views = the<ViewManager>();
  Attention() {
    login(Warrior, 300);
    closePopups();
  }
  std::vector<std::string_view> popups() {  // those that are in sight now
    std::vector<std::string_view> shown;
    for (auto* view : views.getTopViews())
      if (view->isShow() && view->getRow().isPopup()) shown.push_back(view->getName());
    return shown;
  }
  int countArrivals(double seconds) {  // how often a popup comes within that time
    int times = 0;
    bool wasThere = false;
    for (double passed = 0; passed < seconds; passed += 0.25) {
      step(0.25);
      const bool isThere = !popups().empty();
      times += isThere && !wasThere;
      wasThere = isThere;
    }
    return times;
  }
};

static i64 anyBoss() {
  constexpr i64 boss = 2;
  const auto monsters = table<MonsterTypeData>().all();
  return std::ranges::find(monsters, boss, &MonsterTypeData::type)->id;
}

TEST_F(Attention, popupsComeOneAfterTheOther) {
  views.open("guide_equip_gift_tip");
  // a popup that is already waiting must not be added again
  for (int times = 0; times < 2; ++times) views.open("zhuanshengTip");
  for (i64 packet : {1, 2, 1}) open(Open::guide_redPacket_view{.packet = packet});
  open(Open::TlbyOpenTip{.chapter = 2});
  std::vector<std::string_view> came;
  for (int turn = 0; turn < 20; ++turn) {
    step(0.3);
    const auto shown = popups();
    ASSERT_LE(shown.size(), 1u);
    if (shown.empty()) continue;
    came.push_back(shown[0]);
    views.close(shown[0]);
    EXPECT_TRUE(popups().empty());  // the next popup waits a moment: a second touch would close it unread
  }
  // First comes what dims the screen, then news, and then offers.
  EXPECT_EQ(came, (std::vector<std::string_view>{"TlbyOpenTip", "zhuanshengTip", "guide_redPacket_view", "guide_redPacket_view",
                                                 "guide_equip_gift_tip"}));
}
TEST_F(Attention, aHandTapsTheButtonThatPlayersShouldPress) {
  for (auto [page, button] : {std::pair{"BlastTequanView", "btnGet"}, {"XunbaoTzView2", "tzBtn"}}) {
    views.open(page);
    const auto& marks = widget(page, button).getMarks();
    EXPECT_TRUE(std::ranges::any_of(marks, [](auto& mark) { return mark->isActing(); })) << page;  // of all marks, only the hand moves
  }
}
TEST_F(Attention, aNewPopupIgnoresTheFirstTouch) {
  goToTown();
  constexpr const char* popup = "zhuanshengTip";
  const auto touchCross = [&] {
    const Rect cross = widget(popup, "closeBtn").getWorldRect();
    the<Screen>().touchBegan(cross.x + cross.width / 2, cross.y + cross.height / 2);
    the<Screen>().touchEnded(cross.x + cross.width / 2, cross.y + cross.height / 2);
  };
  views.open(popup);
  for (int frames = 0; frames < 60 && !isOpen(popup); ++frames) step(0.05);
  touchCross();
  EXPECT_TRUE(isOpen(popup)) << "a popup that had just come took a touch that wasn't meant for it; in front is now "
                             << views.getTopViews().back()->getName();
  step(1);
  touchCross();
  EXPECT_FALSE(isOpen(popup));
}
/// A closed popup may have led to a window or a fight, at which the next popup would disappear at once.
TEST_F(Attention, theNextPopupWaitsAMoment) {
  goToTown();
  for (auto* name : {"zhuanshengTip", "guide_equip_gift_tip"}) views.open(name);
  ASSERT_TRUE(comes("zhuanshengTip"));
  click("zhuanshengTip", "closeBtn");
  ASSERT_FALSE(isOpen("zhuanshengTip"));
  step(1);
  EXPECT_TRUE(popups().empty());
  step(1);
  EXPECT_EQ(popups(), std::vector<std::string_view>{"guide_equip_gift_tip"});
}
TEST_F(Attention, aPopupReturnsAtOnceAfterATip) {
  goToTown();
  constexpr const char* offer = "guide_equip_gift_tip";
  views.open(offer);
  ASSERT_TRUE(comes(offer));
  for (auto [cover, isBackAtOnce] : {std::pair("ItemTipView", true), {"BagBaseView", false}}) {
    views.open(cover);
    step(2);
    EXPECT_TRUE(popups().empty());
    views.close(cover);
    step(0.6);
    EXPECT_EQ(!popups().empty(), isBackAtOnce) << cover;
  }
}
TEST_F(Attention, anOfferMakesRoomForAPrizeAndReturns) {
  views.open("guide_equip_gift_tip");
  step(0.3);
  open(Open::TlbyOpenTip{.chapter = 2});
  step(1);
  // the offer stays for a moment, so that it doesn't only flash up
  EXPECT_EQ(popups(), std::vector<std::string_view>{"guide_equip_gift_tip"});
  step(2);
  EXPECT_EQ(popups(), std::vector<std::string_view>{"TlbyOpenTip"});
  views.close("TlbyOpenTip");
  step(0.6);
  EXPECT_EQ(popups(), std::vector<std::string_view>{"guide_equip_gift_tip"});
}
/// A popup that nobody has answered for 45 seconds must make room for another one, and return after that one.
TEST_F(Attention, anUnansweredPopupMakesRoomAndReturns) {
  goToTown();  // outside of the town, the player finds better gear, which brings other popups
  constexpr const char* offer = "guide_equip_gift_tip";
  for (const char* unanswered : {"zhuanshengTip", "JingLiFullView"}) {  // the second popup dims everything behind it
    views.open(unanswered);
    step(20);
    views.open(offer);
    step(20);
    EXPECT_EQ(popups(), std::vector<std::string_view>{unanswered});
    step(10);
    EXPECT_EQ(popups(), std::vector<std::string_view>{offer}) << unanswered;
    views.close(offer);
    step(1);
    EXPECT_EQ(popups(), std::vector<std::string_view>{unanswered});
    views.close(unanswered);
  }
}
TEST_F(Attention, anUnansweredPopupDoesNotReturnForEver) {
  goToTown();
  constexpr const char *news = "zhuanshengTip", *offer = "guide_equip_gift_tip";
  views.open(news);
  step(20);
  views.open(offer);
  step(30);  // after 45 seconds, the first popup has made room
  ASSERT_EQ(popups(), std::vector<std::string_view>{offer});
  views.close(offer);
  step(1);
  EXPECT_EQ(popups(), std::vector<std::string_view>{news});
  step(20);  // in all, the first popup has now been in sight for more than a minute
  EXPECT_TRUE(popups().empty());
}
TEST_F(Attention, twoUnansweredPopupsEndWithoutFlashing) {
  goToTown();
  for (auto* popup : {"zhuanshengTip", "MapOpenView"}) views.open(popup);
  EXPECT_EQ(countArrivals(150), 4) << "each popup should come twice: once, and once more for the rest of its time";
  EXPECT_TRUE(popups().empty());
}
/// The second popup stays until it is answered. Once the player has ignored both, it must not make room only to come back at once.
TEST_F(Attention, anUnansweredPopupDoesNotMakeRoomForItself) {
  goToTown();
  for (auto* popup : {"zhuanshengTip", "JingLiFullView"}) views.open(popup);
  EXPECT_EQ(countArrivals(400), 3) << "the second popup, the first one, and the second one again";
  EXPECT_EQ(popups(), std::vector<std::string_view>{"JingLiFullView"});
}
/// A popup that nobody answers must make room for the next one, even if fights hide it again and again.
TEST_F(Attention, anUnansweredPopupMakesRoomBetweenFightsToo) {
  goToTown();
  constexpr const char* offer = "guide_equip_gift_tip";
  views.open("JingLiFullView");
  views.open(offer);
  bool came = false;
  for (int fight = 0; fight < 8; ++fight) {
    the<HudController>().setEngaged(true);
    step(1);
    the<HudController>().setEngaged(false);
    step(10);
    came |= isOpen(offer);
  }
  EXPECT_TRUE(came);
}
/// The popup of a prize must stay in sight behind the tip for one of its items, but not behind a window.
TEST_F(Attention, aPrizeStaysInSightBehindItsTip) {
  goToTown();
  const std::vector<std::string_view> prize{"JingLiFullView"};  // this popup dims everything behind it
  views.open(prize[0]);
  ASSERT_TRUE(comes(prize[0]));
  ASSERT_TRUE(openSample("ItemTipView"));
  step(1);
  EXPECT_EQ(popups(), prize);
  views.close("ItemTipView");
  EXPECT_EQ(popups(), prize);
  views.open("BagBaseView");
  EXPECT_TRUE(popups().empty());
}
TEST_F(Attention, nothingOpensBehindAWindowAndCountdownsWait) {
  goToTown();  // outside of the town, the player may beat a boss, and popups wait until its fall has been seen
  auto& ai = the<AIController>();
  ai.setAIState(AI_STATA_KILLLMONSTER);
  constexpr double countdown = 30;  // seconds that the popup must be in sight before it opens its window by itself
  views.open("BagBaseView");
  open(Open::guide_force_open{.notice = 1});
  step(countdown + 10);
  EXPECT_TRUE(isOpen("BagBaseView") && popups().empty());
  EXPECT_FALSE(ai.isNoAI());

  World(session()).beatFoes(deadly);  // auto-battle may have met a boss by now, and the popup would wait for the end of that fight
  views.close("BagBaseView");
  ASSERT_TRUE(comes("guide_force_open"));
  constexpr double rest = 10;  // of the countdown
  step(countdown - rest);
  views.open("BagBaseView");
  EXPECT_TRUE(popups().empty());
  step(2 * rest);  // the countdown doesn't go on behind the window
  views.close("BagBaseView");
  step(rest / 2);
  EXPECT_EQ(popups(), std::vector<std::string_view>{"guide_force_open"});
  step(rest);
  EXPECT_TRUE(popups().empty());
  EXPECT_TRUE(views.isWindowOpen());

  step(60);
  EXPECT_FALSE(views.isWindowOpen());  // the window has closed again, since nobody has touched it
}
TEST_F(Attention, popupsWaitUntilABossFightIsOver) {
  constexpr i64 beast = 903;
  server(s2c::actor_info{.role_id = beast, .kind = ACTOR_MONSTER, .config_id = anyBoss(), .hp = 50, .max_hp = 100});
  const i64 me = the<SceneController>().getMainPlayerVo()->getId();
  for (int blow = 0; blow < 10; ++blow) {
    server(s2c::actor_hurt{.role_id = beast, .killer_id = me, .damage = 1, .damage_type = DAMAGE_NORMAL, .hp = 49});
    if (blow == 0) views.open("zhuanshengTip");
    step(1);
    EXPECT_TRUE(popups().empty());
  }
  step(6);  // a fight is over five seconds after its last blow
  EXPECT_TRUE(isOpen("zhuanshengTip"));
}
TEST_F(Attention, popupsWaitOnTheWayToABoss) {
  goToTown();
  constexpr i64 beast = 903;
  server(s2c::actor_info{.role_id = beast, .kind = ACTOR_MONSTER, .config_id = anyBoss(), .hp = 100, .max_hp = 100});
  the<SceneController>().setMainPlayerTargetId(beast);
  views.open("zhuanshengTip");
  step(6);
  EXPECT_TRUE(popups().empty());
  step(8);  // the player hasn't struck the boss yet, and seems to have given that up
  EXPECT_TRUE(isOpen("zhuanshengTip"));
}
TEST_F(Attention, anIgnoredOfferDisappears) {
  goToTown();
  views.open("guide_equip_gift_tip");
  step(15);
  EXPECT_TRUE(isOpen("guide_equip_gift_tip"));
  step(10);
  EXPECT_FALSE(isOpen("guide_equip_gift_tip"));
}
TEST_F(Attention, aTouchOnADisappearingOfferCounts) {
  goToTown();
  constexpr const char* offer = "ChangeTipView";
  constexpr std::string_view fight = "a fight", larger = "something larger", time = "its time is over";
  for (const auto reason : {fight, larger, time}) {
    the<HudController>().setEngaged(false);
    views.open(offer);
    ASSERT_TRUE(comes(offer));
    step(0.5);  // touches pass through a popup that has only just appeared
    const Rect cross = widget(offer, "closeBtn").getWorldRect();
    the<HudController>().setEngaged(reason == fight);
    if (reason == larger) views.open("zhuanshengTip");
    while (widget(offer, "").opacity == 1) step(0.05);
    auto& screen = the<Screen>();
    screen.touchBegan(cross.x + cross.width / 2, cross.y + cross.height / 2);
    EXPECT_TRUE(widget(offer, "closeBtn").isActing());  // the button looks pressed
    step(0.25);                                         // the finger stays down for a moment
    screen.touchEnded(cross.x + cross.width / 2, cross.y + cross.height / 2);
    EXPECT_FALSE(views.getOpenedUI(offer)) << reason;
  }
}
/// If the player opens a red packet, a gift, just as it fades away, it must stay so that they can read it.
TEST_F(Attention, anOfferThatIsOpenedWhileItFadesStays) {
  goToTown();
  constexpr const char* packet = "guide_redPacket_view";
  open(Open::guide_redPacket_view{.packet = 1});
  ASSERT_TRUE(comes(packet));
  while (widget(packet, "").opacity == 1) step(0.05);
  click(packet, "btnOpen");
  step(3);
  ASSERT_TRUE(isOpen(packet));
  EXPECT_EQ(widget(packet, "").opacity, 1);
  for (int seconds = 0; seconds < 30; ++seconds) step(1);
  EXPECT_FALSE(isOpen(packet)) << "a red packet that was opened stays for ever";
}
/// The time of a popup must start again when the player presses something in it, or returns to it from a window.
TEST_F(Attention, aPopupsTimeStartsAgainWhenItIsUsed) {
  goToTown();
  constexpr const char* packet = "guide_redPacket_view";
  open(Open::guide_redPacket_view{.packet = 1});
  ASSERT_TRUE(comes(packet));
  step(11);  // the popup's time is nearly over
  views.open("BagBaseView");
  step(1);
  views.close("BagBaseView");
  step(5);
  ASSERT_TRUE(isOpen(packet));
  click(packet, "btnOpen");
  step(5);
  ASSERT_TRUE(isOpen(packet));
  click(packet, "btnGet");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().getModuleData(MODULE_TYPE_DALAO_RED_PACKAGE, 1), RED_PACKET_TAKEN);
}
/// Players who ignore an offer want to hunt, so the next offers must wait. Popups without a time limit come all the same.
TEST_F(Attention, theNextOfferWaitsAfterAnIgnoredOne) {
  goToTown();
  constexpr const char* offer = "guide_equip_gift_tip";
  views.open(offer);
  step(25);  // after 20 seconds, the offer has disappeared
  views.open(offer);
  views.open("JingLiFullView");
  step(2);
  EXPECT_EQ(popups(), std::vector<std::string_view>{"JingLiFullView"});
  views.close("JingLiFullView");
  views.open("guild_cs_view");  // normally, this popup comes after offers
  step(2);
  EXPECT_EQ(popups(), std::vector<std::string_view>{"guild_cs_view"});
  views.close("guild_cs_view");
  step(3);
  EXPECT_TRUE(popups().empty());
  step(10);  // 15 seconds after the ignored offer, the next one may come
  EXPECT_EQ(popups(), std::vector<std::string_view>{offer});
}
TEST_F(Attention, noBubbleCoversTheListOfEnemies) {
  constexpr i64 robber = 904;
  // an enemy for the list
  server(s2c::actor_info{.role_id = robber, .kind = ACTOR_MIRROR, .hp = 50, .max_hp = 100, .look = 11, .extra = ACTOR_PLAYER});
  the<MainPlayData>().update(ROLEATTRIB_PK_MODE, PK_MODE_ALL);
  open(Open::guide_bubble_tip{.notice = 2});  // any notice
  EXPECT_TRUE(isOpen("guide_bubble_tip"));
  open(Open::pkListView{});
  EXPECT_FALSE(isOpen("guide_bubble_tip"));
  open(Open::guide_bubble_tip{.notice = 2});  // the player's next level opens the bubble again
  EXPECT_FALSE(isOpen("guide_bubble_tip"));
  views.close("pkListView");
  EXPECT_TRUE(isOpen("guide_bubble_tip"));
}

TEST_F(Attention, gainsAreAddedUp) {
  goToTown();
  constexpr i64 stone = 60020001, pill = 60035001;
  const auto line = [this](int n) {
    return widget("GainTips", ::text("line_%s", n)).visible ? plainText(text("GainTips", ::text("line_%s.lab", n))) : "";
  };
  views.close("GainTips");
  for (i64 n : {2, 3}) open(Open::GainTips{{stone, n}});
  open(Open::GainTips{{pill, 1}});
  EXPECT_EQ(line(1), "获得 强化石 ×5");
  EXPECT_EQ(line(2), "获得 境界丹 ×1");
  views.open("BagBaseView");  // the heading of a window has room for only one line
  step(0.3);
  EXPECT_EQ(line(1), "获得 强化石 ×5");
  EXPECT_EQ(line(2), "");
  step(1.5);
  EXPECT_EQ(line(1), "获得 境界丹 ×1");
}
/// Finds all buttons, edit boxes and texts that reach into that part of the screen.
static void findIn(const Rect& place, Widget& w, std::vector<std::string>& found) {
  using K = Widget::Kind;
  if (!w.visible) return;
  const bool isUsed = w.kind == K::Button || w.kind == K::Check || w.kind == K::Edit || (w.kind == K::Label && !w.text->empty());
  const Rect common = w.getWorldRect() & place;
  if (isUsed && common.width > 2 && common.height > 2) found.push_back(text("%s \"%s\"", w.name, *w.text));
  for (auto& child : w.children) findIn(place, *child, found);
}
/// The right side of a window's heading must stay free: players read there what they have gained.
TEST_F(Attention, noWindowUsesTheRightSideOfItsHeading) {
  constexpr Rect rightSide{985, 20, 211, 24};
  int seen = 0;
  for (auto& [name, row] : views.all()) {
    if (!row->isWindow() || name == "Faulty" || name == "LoginView") continue;
    if (openSample(name)) step(0.1);
    std::vector<std::string> found;
    if (auto* view = views.getOpenedUI(name)) {
      findIn(rightSide, view->root(), found);
      ++seen;
    }
    EXPECT_EQ(found, std::vector<std::string>()) << name;
    for (auto* view : std::vector(views.getTopViews()))
      if (view->getRow().isWindow()) view->close();
  }
  EXPECT_GT(seen, 400);
}
/// A window's heading has room for only one refusal, and shows the latest. The main screen shows several, one below the other.
TEST_F(Attention, refusalsMoveFromTheWindowsHeadingToTheMainScreen) {
  constexpr auto lacksMoney = "元宝不足", bagIsFull = "你背包已满，请整理";
  views.open("BagBaseView");
  for (auto* why : {lacksMoney, lacksMoney, bagIsFull}) {  // players often try again after a refusal
    open(Open::FloatingTips{why});
    step(0.6);
  }
  EXPECT_EQ(text("FloatingTips", "line_1.lab"), bagIsFull);
  EXPECT_FALSE(widget("FloatingTips", "line_2").visible);
  EXPECT_LT(widget("FloatingTips", "line_1").getWorldRect().y, 5);
  views.close("BagBaseView");
  EXPECT_GT(widget("FloatingTips", "line_1").getWorldRect().y, 100);  // the text stands below the buttons of the main screen
  open(Open::FloatingTips{lacksMoney});
  EXPECT_GT(widget("FloatingTips", "line_1").getWorldRect().y, 100);
  EXPECT_TRUE(widget("FloatingTips", "line_2").visible);
}
TEST_F(Attention, gainsWaitUntilAResultIsClosed) {
  open(Open::DungeonResultView{});
  constexpr i64 stone = 60020001;
  open(Open::GainTips{{stone, 1}});
  step(5);
  EXPECT_FALSE(widget("GainTips", "line_1").visible);
  views.close("DungeonResultView");
  step(0.3);
  EXPECT_TRUE(widget("GainTips", "line_1").visible);
}
TEST_F(Attention, aResultHidesAnOpenPopup) {
  views.openNow("zhuanshengTip");
  open(Open::DungeonResultView{});
  EXPECT_FALSE(isOpen("zhuanshengTip"));
  views.close("DungeonResultView");
  EXPECT_TRUE(isOpen("zhuanshengTip"));
}
/// Some views close at once if they aren't opened with data. They need a sample, or they would pass all tests that open each view, without
/// ever being tried.
TEST_F(Attention, everyViewHasASampleIfItNeedsOne) {
  // These views open when a match is lost, and while something is gathered.
  const std::set<std::string_view> ofTheMoment{"SuperKingRaceFailTip", "TipProgressView"};
  for (auto& [name, row] : views.all()) {
    const bool takesData = row->keep != nullptr;
    if (!takesData || row->onMain || row->comes != Comes::AtOnce || ofTheMoment.contains(name)) continue;
    closeAll();
    openSample(name);
    step(0.1);
    EXPECT_TRUE(isOpen(name)) << name << " closes by itself: a `const Sample` beside its registration says what it can show";
  }
}
/// What opens by itself must not cover the player's figure and the name above it, unless it dims everything behind it.
TEST_F(Attention, popupsKeepOffThePlayer) {
  constexpr Rect figure{600, 250, 80, 130};
  for (auto& [name, row] : views.all()) {
    const bool mayCoverThePlayer = row->comes == Comes::AtOnce;  // the player has asked for this view, or it can't wait
    const bool belongsToAButton = row->comes == Comes::Beside && row->stays > 0;
    // LegendTuLongQuickCC only opens for a piece that one of the player's worn pieces can absorb.
    if (mayCoverThePlayer || belongsToAButton || name == "LegendTuLongQuickCC") continue;
    closeAll();
    openSample(name);
    comes(name);
    auto* view = views.getOpenedUI(name);
    EXPECT_TRUE(view && view->isShow()) << name;
    if (view && !row->isModal() && row->style != Style::None) EXPECT_TRUE((view->root().getWorldRect() & figure).isEmpty()) << name;
    views.close(name);
  }
}
/// The area that a view covers: its whole rectangle or, if touches pass through the view, only the rectangles of its parts.
static std::vector<Rect> placesOf(BaseView& view) {
  if (view.getRow().style != Style::None) return {view.root().getWorldRect()};
  std::vector<Rect> places;
  for (auto& part : view.root().children)
    if (part->visible) places.push_back(part->getWorldRect());
  return places;
}
/// The permanent parts of the main screen must not cover the lists that open beside a fight. They leave the lists' places free, or make
/// room for them by Comes::Beside.
TEST_F(Attention, aListBesideAFightIsNotCovered) {
  constexpr double arranging = 0.6;  // seconds until the main screen has made room
  for (auto& [name, row] : views.all()) {
    const bool isListBesideAFight = row->order == UI_ORDER_MAIN && row->comes == Comes::AtOnce && !row->onMain;
    if (!isListBesideAFight) continue;
    closeAll();
    openSample(name);
    step(arranging);
    auto* list = views.getOpenedUI(name);
    if (!list) continue;  // this list only opens on other maps
    for (auto* part : views.getTopViews()) {
      if (!part->getRow().onMain || !part->isShow()) continue;
      bool covers = false;
      for (const Rect& place : placesOf(*list))
        for (const Rect& taken : placesOf(*part)) covers |= !(place & taken).isEmpty();
      EXPECT_FALSE(covers) << part->getName() << " lies over " << name;
    }
  }
}
