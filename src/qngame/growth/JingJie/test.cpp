#include "core/run/game.h"
#include "give.h"
#include "localserver/belongings.h"
#include "localserver/world.h"
#include "platform/os/files.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/growth/JingJie/Breakthrough.h"
#include "qngame/growth/JingJie/JingJieController.h"
#include "qngame/screen/NoviceGuide/GuidePause.h"
#include "qngame/screen/NoviceGuide/NoviceController.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/SceneNames.h"
#include "qngame/world/Scene/view/SeenMap.h"
#include "seen.h"

struct Realm : Playing {
  static constexpr i64 pill = 60035001;  // a breakthrough costs these
  struct State {
    i64 level, power = 0, pills = 0;
  };
  void setPlayer(const State& to) {
    the<MainPlayData>().jingJieLevel = to.level;
    the<MainPlayData>().fight = to.power;
    give(*this, {.item_type = pill, .item_num = to.pills, .grid = 1});
  }
};

TEST_F(Realm, buttonRaisesTheRealmOrSaysWhatIsMissing) {
  struct Case {
    State player;
    std::string seen;
    size_t requests;
  };
  const i64 asked = (*getConfig("JingjieData", 4).begin())["req_user_combat"];
  for (auto& c : {Case{{.level = 3, .power = asked, .pills = 8}, "", 1},
                  {{.level = 3, .power = asked - 1, .pills = 8}, "不满足破境条件", 0},
                  {{.level = 3, .power = asked, .pills = 7}, "境界丹不足", 0},
                  {{.level = 3}, "境界丹不足", 0}}) {
    setPlayer(c.player);
    the<ViewManager>().open("JingJieView");
    click("JingJieView", "btnUp");
    EXPECT_EQ(tipsSeen(*this), c.seen.empty() ? std::vector<std::string>() : std::vector{c.seen});
    EXPECT_EQ(sent<c2s::up_jing_jie_level>().size(), c.requests);
    the<ViewManager>().close("JingJieView");
  }
}
/// A guide points at the button for the first level. The Enter key must press that button all the same.
TEST_F(Realm, enterTakesTheFirstLevelDespiteTheGuide) {
  login(Taoist, 40);
  setPlayer({.level = 0, .power = 100000, .pills = 100});
  the<ViewManager>().open("JingJieBaseView");
  dispatch(Event::KeyReleased{enterKey});
  EXPECT_EQ(sent<c2s::up_jing_jie_level>().size(), 1u);
}
TEST_F(Realm, followingASourceClosesTheWindow) {
  login(Warrior, 300);
  the<ViewManager>().open("JingJieBaseView");
  click("JingJieView", "getPic");
  click("GetWayView", "ways.1");  // ways.0 would sell the item without leaving the window
  EXPECT_FALSE(the<ViewManager>().isOpened("JingJieBaseView"));
}
TEST_F(Realm, lastLevelHidesTheNextOne) {
  const i64 last = std::ssize(getConfig("JingjieData"));
  setPlayer({.level = last, .power = 1, .pills = 1});
  the<ViewManager>().open("JingJieView");
  EXPECT_EQ(text("JingJieView", "btnUp"), "已满级");
  EXPECT_FALSE(widget("JingJieView", "rightBG").visible);
  constexpr float page = 900;
  EXPECT_EQ(widget("JingJieView", "leftBG").x, (page - widget("JingJieView", "leftBG").width) / 2);  // in the middle
  const auto lastStage = toChineseNumber(realmStageOf(last));
  EXPECT_EQ(text("JingJieView", "leftBG.stage"), lastStage);
  EXPECT_EQ(text("JingJieView", "req_value"), "");
  click("JingJieView", "btnYL");
  EXPECT_TRUE(linesOf("JingJiePreview").back().ends_with(lastStage + "重")) << "no stage comes after it";
}
TEST_F(Realm, onlyNewStagesBringATitle) {
  for (i64 level : {1, 2, 3, 4}) {
    setPlayer({.level = level});
    the<ViewManager>().close("GetTitleView");
    dispatch(Event::OPTION_SUC{OP_JINGJIE_SUC});
    ASSERT_EQ(the<ViewManager>().isOpened("GetTitleView"), level % levelsOfStage == 1) << level;
  }
  EXPECT_EQ(widget("GetTitleView", "title").picture, "scene_jingjie_4.png");
}
/// Three levels make a stage, and the preview shows six stages: level 18 ends the sixth stage, and level 19 begins the seventh. The last
/// group has only stages 49 and 50.
TEST_F(Realm, previewShowsTheCurrentStagesGroupOfSix) {
  for (auto [level, first] : {std::pair<i64, std::string>{0, "一"}, {18, "一"}, {19, "七"}, {150, "四十九"}}) {
    setPlayer({.level = level});
    the<ViewManager>().open("JingJieView");
    click("JingJieView", "btnYL");
    EXPECT_NE(text("JingJiePreview", "stageList.0.stage").find("境界" + first + ":"), std::string::npos) << level;
    EXPECT_EQ(text("JingJiePreview", "stageList.0.stage").find("(当前)") != std::string::npos, level == 19);
    EXPECT_EQ(widget("JingJiePreview", "stageList").children.size(), level == 150 ? 2u : 6u);
    click("JingJiePreview", "closeBtn");
  }
}
TEST_F(Realm, guideEndsWithTheFirstLevel) {
  login();
  the<ViewManager>().open("JingJieView");
  EXPECT_FALSE(widget("JingJieView", "btnUp").enabled);
  EXPECT_TRUE(the<ViewManager>().isOpened("guide_arrow_view"));
  EXPECT_TRUE(the<GuidePause>().isGuidingNovice());
  click("JingJieView", "act_btn");
  step(0.2);
  the<ViewManager>().close("JingJieView");
  EXPECT_TRUE(the<NoviceController>().hasGuide(NoviceConst::guide_role_jingjie));  // it counts as finished
  EXPECT_FALSE(the<ViewManager>().isOpened("guide_arrow_view"));
  EXPECT_FALSE(the<GuidePause>().isGuidingNovice());
}
TEST_F(Realm, playerAndHeroRiseSeparately) {
  login(1, 300);
  the<MainPlayData>().fight = 0;  // the hero's page must count only the hero's power
  the<ViewManager>().open("HeroJingJieView");
  click("HeroJingJieView", "act_btn");
  step(0.5);
  EXPECT_EQ(the<MainHeroData>().jingJieLevel, 1);
  EXPECT_EQ(the<MainPlayData>().jingJieLevel, 0);
  EXPECT_EQ(text("HeroJingJieView", "leftBG.stage"), "一");
  EXPECT_TRUE(the<ViewManager>().isOpened("GetTitleView"));
  the<ViewManager>().close("GetTitleView");
  the<MainPlayData>().fight = 1000;
  the<ViewManager>().open("JingJieView");
  click("JingJieView", "act_btn");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().jingJieLevel, 1);
  EXPECT_EQ(the<MainHeroData>().jingJieLevel, 1);
}
/// A popup says that the hero puts the title on. It must then stand over the hero's name, as a further line.
TEST_F(Realm, heroWearsTheNewTitleOnTheMap) {
  login(Warrior, 300);
  const auto heightNow = [] {
    the<Screen>().savePicture(the<Files>().getWritablePath() / "map.png");  // draws the map
    const auto heroes = the<SceneController>().getAllHero();
    const ActorVo& hero = **std::ranges::find_if(heroes, [](auto* actor) { return actor->isMainHero(); });
    const Brush::Place foot = footOf(hero);
    int high = 0;
    for (float y = foot.y - 300; y < foot.y + 100; ++y) high += the<SceneNames>().ownerAt({foot.x, y}) == hero.getId();
    return high;
  };
  /// A title that would hide the player's name isn't drawn. So this looks at several places where the hero may stand.
  const auto heightOfName = [&] {
    int highest = 0;
    for (int place = 0; place < 4; ++place) {
      goToTown();  // where no fight moves the names about
      step(3);
      highest = std::max(highest, heightNow());
    }
    return highest;
  };
  const int withoutTitle = heightOfName();
  ASSERT_GT(withoutTitle, 0);
  send<c2s::hero_up_jing_jie_level>();
  step(0.5);
  the<ViewManager>().closeOtherView();
  EXPECT_GT(heightOfName(), withoutTitle);
}
/// When a realm raises the player's greatest life, it heals by the same amount, so a full bar stays full.
TEST_F(Realm, newRealmKeepsTheLifeBarFull) {
  login(1, 60);
  World(session()).enterMap(mainTown);  // where nobody attacks
  const i64 before = the<MainPlayData>().getAttr(ROLEATTRIB_MAX_HP);
  Belongings(session()).give(pill, 2);
  send<c2s::up_jing_jie_level>();
  step(1.5);
  ASSERT_EQ(the<MainPlayData>().jingJieLevel, 1);
  const i64 now = the<MainPlayData>().getAttr(ROLEATTRIB_MAX_HP);
  EXPECT_GT(now, before + 2000);
  EXPECT_EQ(now, i64(the<MainPlayData>().attributes[Attr::max_hp]));
  EXPECT_EQ(the<MainPlayData>().getAttr(ROLEATTRIB_HP), now);
}
