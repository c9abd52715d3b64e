#include "core/ask/corequestions.h"
#include "core/ui/reddot.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "othertables.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/events/ShaChengZhaoLing/Edicts.h"
#include "qngame/events/ShaChengZhaoLing/Sponsorship.h"
#include "qngame/growth/Achievement/messages.h"
#include "qngame/growth/Pet/Pets.h"
#include "qngame/growth/Pet/SpritePetController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/trade/Privileges/tequanController.h"
#include "qngame/world/Scene/orders.h"

namespace {
constexpr i64 firstTier = 2001, fourthTier = 2004;  // the recharges that buy these tiers
struct Sponsors : Playing {
  /// How many items stay on the ground after a boss has died, while the player stands still.
  size_t leftByABoss() {
    constexpr i64 boss = 20700210, field = 105;
    World(session()).fight(field, std::array{Foes{boss}});
    step(0.3);
    ask(Ask::setAIState{AI_STATA_NONE});
    World(session()).beatFoes(deadly);
    step(2);
    return session().character.temporary<WorldState>().drops.size();
  }
  /// Drags a finger from the middle of the widget, downwards by that many pixels.
  void drag(Widget& from, float by) {
    const Rect at = from.getWorldRect();
    const float x = at.x + at.width / 2;
    const float y = at.y + at.height / 2;
    the<Screen>().touchBegan(x, y);
    for (float way = 0.1f; way <= 1; way += 0.1f) {
      the<Screen>().touchMoved(x, y + way * by);
      step(0.05);
    }
    the<Screen>().touchEnded(x, y + by);
    step(1);
  }
};
}  // namespace

/// Sponsors pick up all loot in sight without walking to it. So do players with a trial membership, and owners of a certain pet.
TEST_F(Sponsors, pickUpLootFromADistance) {
  login(Warrior, 100);
  const auto lend = [this](i64 seconds) {
    setModule(session(), MODULE_TYPE_TRIALS, TRIAL_MEMBERSHIP, i64(session().server.calendar.now()) + seconds);
  };
  lend(-1);
  EXPECT_GT(leftByABoss(), 0u);
  lend(60);
  EXPECT_EQ(leftByABoss(), 0u);
  lend(-1);
  auto& pets = session().character.part<s2c::user_pet_info>();
  pets.pet_types = {SpritePetConst::AUTO_SQ_PET_TYPE};
  pets.pet_lvs = {1};
  EXPECT_EQ(leftByABoss(), 0u);
  pets = {};
  EXPECT_GT(leftByABoss(), 0u);
  ask(Ask::reqReCharge{firstTier});
  EXPECT_EQ(leftByABoss(), 0u);
}
/// The owner's table may name other payments than ours. Here the first tier names none, and the next two have exchanged theirs.
TEST_F(Sponsors, getTheTierWhoseButtonTheyPress) {
  for (auto [from, to] : {std::pair("recharge_index = 2001, ", ""),
                          {"recharge_index = 2002", "recharge_index = 0"},
                          {"recharge_index = 2003", "recharge_index = 2002"},
                          {"recharge_index = 0", "recharge_index = 2003"}})
    ASSERT_TRUE(changeTable("ShaChengZhaoLing.table", from, to));
  login(Warrior, 100);
  the<ViewManager>().open("ShaChengZhaoLingView");
  for (i64 tier = 1; tier <= 3; ++tier) {
    if (tier > 1) click("ShaChengZhaoLingView", ::text("button_%s", tier));
    click("ShaChengZhaoLingView", "btnCharge");
    step(0.3);
    for (i64 any = 1; any <= sponsorshipTiers; ++any)
      EXPECT_EQ(Sponsorships(myself())[any], any <= tier ? SPONSORSHIP_BOUGHT : SPONSORSHIP_NONE) << any << " after buying " << tier;
  }
  const i64 before = myself().owned(Diamond);
  ask(Ask::reqReCharge{rechargeOf(2)});  // once more, which costs 98 yuan
  step(0.3);
  EXPECT_EQ(myself().owned(Diamond), before + 980);
}
/// Four of the five tiers are visible. Their buttons fill the list, so a drag to the fifth tier must begin on a button.
TEST_F(Sponsors, buttonsCanBeDraggedToReachAllTiers) {
  login(Warrior, 100);
  ask(Ask::reqReCharge{fourthTier});  // its award then waits, so the window opens with this tier chosen
  step(0.3);
  the<ViewManager>().open("ShaChengZhaoLingView");
  const auto expectDragShows = [this](const char* tier, const char* from, float by) {
    drag(widget("ShaChengZhaoLingView", from), by);
    EXPECT_TRUE(widget("ShaChengZhaoLingView", tier).visible) << tier;
    EXPECT_TRUE(widget("ShaChengZhaoLingView", "button_4").checked) << "the drag to " << tier << " has chosen another tier";
  };
  constexpr float down = 80, up = -80;  // pixels
  expectDragShows("button_1", "button_2", down);
  expectDragShows("button_5", "button_3", up);
  expectDragShows("button_1", "button_3", down);
  click("ShaChengZhaoLingView", "button_1");
  EXPECT_EQ(text("ShaChengZhaoLingView", "btnCharge"), "赞助28元");
}
TEST_F(Sponsors, seeArmourOnTheirOwnSex) {
  login(Warrior, 100);
  the<MainPlayData>().sex = Female;
  ask(Ask::reqReCharge{fourthTier});  // the next tier, whose prize is armour, is then offered
  step(0.3);
  the<ViewManager>().open("ShaChengZhaoLingView");
  drag(widget("ShaChengZhaoLingView", "button_3"), -80);
  click("ShaChengZhaoLingView", "button_5");
  constexpr i64 armour = 13020010;
  const Widget* shown = widget("ShaChengZhaoLingView", "show_award_2.node_effct").findMark("figure");
  ASSERT_TRUE(shown);
  EXPECT_EQ(shown->getEffects(), List{showEffectOf(getItemData(armour)->animation + Female)});
}

namespace {
struct EdictGoals : Playing {
  static constexpr i64 prize = 60032003, badge = 100810000;  // prize: of each goal of the first stage
  static i64 waiting() { return std::ranges::count(nth(Edicts(myself()).goals, 1), Claim::Ready, &Edicts::Goal::claim); }
  void reachFirstStage() {
    countForEver(session(), Bought);
    setModule(session(), MODULE_TYPE_RXQB_DATA, huntsInAll, 5);
    setModule(session(), MODULE_TYPE_PERSSON_BOSS, personalBosses, 2);
    countGoal(session(), 103, 2);
    step(0.6);
  }
};
}  // namespace

TEST_F(EdictGoals, arePaidOnceAndOpenTheNextStage) {
  login(Warrior, 300);
  reachFirstStage();
  EXPECT_EQ(waiting(), 8);
  EXPECT_TRUE(the<RedDotManager>().isRedById(badge));
  const i64 before = myself().owned(prize);
  send<c2s::take_edict_task_prize>(2, 1);  // the second stage is still closed
  for (i64 press = 0; press < 2; ++press)
    for (i64 goal = 1; goal < 8; ++goal) send<c2s::take_edict_task_prize>(1, goal);
  step(0.6);
  EXPECT_EQ(myself().owned(prize), before + 7 * 20);
  EXPECT_EQ(Edicts(myself()).open, 1);

  the<ViewManager>().open("ShaChengZhaoLingView");
  EXPECT_TRUE(widget("ShaChengZhaoLingView", "btnEdicts").redDot);
  click("ShaChengZhaoLingView", "btnEdicts");
  click("EdictView", "goals.0.btnGet");  // the only goal whose prize is left
  step(0.6);
  EXPECT_EQ(myself().owned(prize), before + 8 * 20);
  EXPECT_EQ(Edicts(myself()).open, 2);
  EXPECT_TRUE(widget("EdictView", "stages.1.select").visible) << "the window should go on to the new stage";
}
/// Neither the pieces beside the hat nor the grade of a medal that lies in the bag are worn.
TEST_F(EdictGoals, askForAWornHatAndAWornMedal) {
  login(Warrior, 300);
  Belongings own(session());
  const auto wear = [&](ItemSort sort, PackageType package, i64 place, i64 grade) {
    own.put({.item_type = getTheLegendEquipIdByRules(sort, place, grade, {}), .grid = place, .package_type = package});
    step(0.2);
  };
  const auto isReached = [](i64 stage, i64 goal) { return nth(nth(Edicts(myself()).goals, stage), goal).done == 1; };
  constexpr i64 hatGoal = 7, medalGoal = 3, hat = 11, shield = 12, medal = 1;
  for (const PackageType type : {PACKAGE_TYPE_RXSZ, PACKAGE_TYPE_MEDAL})
    for (auto& [place, item] : Package(ServerPlayer(session()).package(type))) own.remove(item, 1);
  wear(ITEM_SORT_RXSZ, PACKAGE_TYPE_RXSZ, shield, 1);
  setModule(session(), MODULE_TYPE_ACHIEVEMENT_LEVEL, ACHIEVEMENT_LEVEL, 15);
  wear(ITEM_SORT_MEDAL, PACKAGE_TYPE_MEDAL, medal, 2);  // the goal asks for the third grade
  EXPECT_FALSE(isReached(1, hatGoal));
  EXPECT_FALSE(isReached(3, medalGoal));
  wear(ITEM_SORT_RXSZ, PACKAGE_TYPE_RXSZ, hat, 1);
  wear(ITEM_SORT_MEDAL, PACKAGE_TYPE_MEDAL, medal, 3);
  EXPECT_TRUE(isReached(1, hatGoal));
  EXPECT_TRUE(isReached(3, medalGoal));
}
/// Bosses of the player's own don't count.
TEST_F(EdictGoals, countBossesByTheirLevel) {
  login(Warrior, 300);
  constexpr i64 boss = 20700210, field = 105;
  World(session()).fight(field, std::array{Foes{boss}});
  step(0.3);
  World(session()).beatFoes(deadly);
  step(0.3);
  const i64 level = getMonster(boss)->level;
  for (i64 type = 103; type <= 112; ++type) EXPECT_EQ(getTargetTaskPro(myself(), type), level >= 200 + 100 * (type - 103)) << type;
}
