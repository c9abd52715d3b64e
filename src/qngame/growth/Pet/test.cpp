#include "core/ask/corequestions.h"
#include "core/ui/tabs.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/contests/Arena/constData/WZZFConst.h"
#include "qngame/growth/Pet/PetController.h"
#include "qngame/growth/Pet/SpritePetController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"
#include "seen.h"

namespace {
struct Pets : Playing {
  Pets() { login(Warrior, 300); }
  PetController& pets = the<PetController>();
  void give(i64 item, i64 num = 1) {
    Belongings(session()).give(item, num);
    step(0.2);
  }
  template <class M, class... A> void ask(A... fields) {
    send<M>(fields...);
    step(0.3);
  }
  bool isOpened(std::string_view view) { return the<ViewManager>().isOpened(view); }
  Found<ActorVo> follower(i64 type) {
    for (auto* actor : the<SceneController>().getActors(ACTOR_PET))
      if (actor->isMainPetType() && actor->getModelId() == getPetType(type)->look) return Found<ActorVo>(actor);
    return {};
  }
};
}  // namespace

TEST_F(Pets, effectsShowOnlyOnTheRaisedPet) {
  give(YuanBao, 100000);
  ask<c2s::up_pet_level>();
  the<ViewManager>().openNow("PetBaseView");
  click("PetView", "btnLevelUp");
  step(0.3);
  EXPECT_EQ(pets.getThePetLevel(), 2);
  EXPECT_FALSE(effects("PetView", "petModel").empty());
  EXPECT_TRUE(!isOpened("EffectLayer") || effects("EffectLayer", "place").empty());
}
TEST_F(Pets, firstMessageIsNotCelebrated) {
  struct Case {
    i64 level;
    bool celebrated;
  };
  server(s2c::user_pet_data{});
  for (auto [level, celebrated] : {Case{15, false}, {16, false}, {21, true}, {22, false}}) {
    server(s2c::user_pet_data{.level = level});
    EXPECT_EQ(isOpened("PetUpTipView"), celebrated) << level;
    the<ViewManager>().close("PetUpTipView");
  }
}
TEST_F(Pets, beastsMissingInAMessageKeepTheirLevels) {
  server(s2c::user_pet_data{.level = 1, .pet_skin_types = {101, 103}, .pet_skin_lvs = {2}});
  server(s2c::user_pet_data{.level = 1, .pet_skin_types = {103}, .pet_skin_lvs = {4}});
  EXPECT_EQ(pets.getPetSkinLv(101), 2);
  EXPECT_EQ(pets.getPetSkinLv(103), 4);
  EXPECT_EQ(pets.getPetAllPlasyRate(), std::max(pets.getPetPlasyRate(), getPetType(101)->palsy_rate));  // the higher one, not the sum
}
TEST_F(Pets, oldRestTimeDoesNotDisableTheButton) {
  server(s2c::server_info{.time = -100000});
  server(s2c::user_pet_data{.level = 1, .fight_cd = -5});
  the<ViewManager>().open("PetView");
  EXPECT_TRUE(widget("PetView", "btnFight").enabled);
}

TEST_F(Pets, battlePetFightsFallsAndReturns) {
  EXPECT_FALSE(pets.isPetUpLevelOrFightRed());  // the first level lights no badge
  give(YuanBao, 1000000);
  ask<c2s::up_pet_level>();
  EXPECT_EQ(pets.getThePetLevel(), 1);
  EXPECT_TRUE(pets.isPetUpLevelOrFightRed());
  step(1);
  const auto& icons = the<HudController>().tipIcons();
  EXPECT_EQ(std::ranges::count(icons, ChatViewTips::pet), 1);

  ask<c2s::pet_do>(1);
  const auto pet = follower(pets.getShownPetType());
  ASSERT_TRUE(pet);
  const i64 id = pet->getId();
  step(1);
  EXPECT_EQ(std::ranges::count(icons, ChatViewTips::pet), 0);
  the<ViewManager>().open("PetView");
  EXPECT_EQ(text("PetView", "lifeInFight"), ::text("出战生命：%s", the<SceneController>().getActorVo(id)->getMaxHp()));
  ask<c2s::change_pet_att_mode>(PET_DEFENDS);
  EXPECT_TRUE(widget("PetView", "btnFight").enabled);

  World(session()).hurtCompanions(1'000'000'000);
  step(3);
  EXPECT_FALSE(pets.petIsInFight());
  EXPECT_TRUE(pets.isPetRebornInCD());
  EXPECT_FALSE(widget("PetView", "btnFight").enabled);
  EXPECT_FALSE(the<SceneController>().getActorVo(id));
  ask<c2s::pet_do>(1);  // refused: it must still rest
  EXPECT_FALSE(pets.petIsInFight());

  ask<c2s::C2S_PET_REBORN_FIGHT>(true);  // refused: only members can use this
  EXPECT_FALSE(pets.getPetInfo().reborn_fight);
  setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_WEEK_CARD_END, i64(getServer().calendar.now()) + 1000);
  ask<c2s::C2S_PET_REBORN_FIGHT>(true);
  step(25);
  EXPECT_TRUE(pets.petIsInFight());
  EXPECT_TRUE(widget("PetView", "btnFight").enabled);
  EXPECT_TRUE(follower(pets.getShownPetType()));
  World(session()).hurtCompanions(1'000'000'000);
  World(session()).enterMap(mainTown);  // while the pet rests
  step(10);
  EXPECT_FALSE(pets.petIsInFight());
  step(15);
  EXPECT_TRUE(follower(pets.getShownPetType()));
  ask<c2s::pet_do>(0);
  step(25);
  EXPECT_FALSE(pets.petIsInFight());  // a pet that was called back must not return by itself
}
TEST_F(Pets, nextPlayerIsOfferedTheBattlePet) {
  ::ask(Ask::onBackLogin{});
  login(Warrior, 300);
  give(YuanBao, 1000000);
  ask<c2s::up_pet_level>();
  step(1);
  EXPECT_EQ(std::ranges::count(the<HudController>().tipIcons(), ChatViewTips::pet), 1);
}
TEST_F(Pets, eachLevelStrengthensTheOwner) {
  i64 before = 0;
  for (auto& row : table<PetLevelData>().all()) {
    const i64 now = fightCapacity(row.owner_attr_id, Warrior);
    EXPECT_GT(now, before);
    before = now;
  }
}
TEST_F(Pets, battlePetSometimesStuns) {
  session().character.part<s2c::user_pet_data>().level = 100;
  ask<c2s::pet_do>(1);
  setTurns(session(), OfPlayer, 60);
  const auto isStunned = [](auto* monster) { return monster->HavaStatuBit(STATUS_STUN); };
  bool seen = false;
  for (int second = 0; second < 1200 && !seen; ++second) {
    if (second % 60 == 0) World(session()).fight(105, std::array{Foes{7120200}});  // a boss that survives the pet for a while
    step(1);
    seen = std::ranges::any_of(the<SceneController>().getActors(ACTOR_MONSTER), isStunned);
  }
  EXPECT_TRUE(seen);
}
TEST_F(Pets, battlePetObeysAndStaysOutOfArenas) {
  session().character.part<s2c::user_pet_data>().level = 10;
  ask<c2s::pet_do>(1);
  const auto pet = follower(pets.getShownPetType());
  ASSERT_TRUE(pet);
  EXPECT_GT(pet->getMaxHp(), 0);
  EXPECT_LE(pet->getMaxHp(), the<SceneController>().getMainPlayerVo()->getMaxHp());
  World(session()).duel(WZZFConst::WZZF_MAP, {});
  step(0.3);
  EXPECT_FALSE(follower(pets.getShownPetType()));
  tipsSeen(*this);
  pets.sendPetDo(1);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"当前活动禁止召唤战宠"});
  World(session()).enterField();
  step(0.3);
  EXPECT_TRUE(follower(pets.getShownPetType()));
}
TEST_F(Pets, battlePetCanLookLikeAHolyBeast) {
  ask<c2s::pet_set_skin>(102);
  EXPECT_EQ(pets.getAppearPetType(), 0);
  give(60061104);
  ASSERT_TRUE(comes("PetFirstActTip"));
  the<ViewManager>().close("PetFirstActTip");
  ask<c2s::up_pet_skin_level>(102);
  EXPECT_TRUE(comes("PetUpTipView"));
  ask<c2s::pet_set_skin>(102);
  EXPECT_EQ(pets.getShownPetType(), 102);
}
TEST_F(Pets, beastPageDoesNotHideAFight) {
  give(60061104);
  ::ask(Ask::setAIState{AI_STATA_KILLLMONSTER});
  step(8);
  EXPECT_FALSE(isOpened("PetFirstActTip") || isOpened("PetBaseView"));
  ::ask(Ask::setAIState{AI_STATA_NONE});
  give(60061105);
  step(6);
  EXPECT_FALSE(isOpened("PetBaseView")) << "the player fights by hand: no page may hide that";
  World(session()).fight(mainTown, {});  // without the beasts of a festival
  step(0.5);
  give(60061103);
  step(6);
  EXPECT_TRUE(isOpened("PetBaseView"));
}
TEST_F(Pets, activatedBeastIsNoLongerAnnounced) {
  World(session()).fight(mainTown, {});
  step(0.5);
  the<ViewManager>().openNow("PetBaseView");
  give(60061104);
  ask<c2s::up_pet_skin_level>(102);
  the<ViewManager>().close("PetUpTipView");
  the<ViewManager>().close("PetBaseView");
  EXPECT_FALSE(comes("PetFirstActTip"));
  give(60061105);
  ASSERT_TRUE(comes("PetFirstActTip"));
  ask<c2s::up_pet_skin_level>(104);
  EXPECT_FALSE(isOpened("PetFirstActTip"));
}
TEST_F(Pets, bossLeavesEachPetItemOnce) {
  constexpr i64 boss = 7530201, egg = 60061102, beast = 101;
  const auto fall = [this] {
    for (auto* step : OnKill::inOrder()) step->tell(session(), boss);
    step(0.2);
    return Belongings(session()).count(egg);
  };
  EXPECT_EQ(fall(), 1);
  EXPECT_EQ(fall(), 1);
  ask<c2s::up_pet_skin_level>(beast);
  EXPECT_EQ(pets.getPetSkinLv(beast), 1);
  EXPECT_EQ(fall(), 0);
  constexpr i64 growth = 60061110;
  const i64 before = Belongings(session()).count(growth);
  give(egg);  // packs contain this item, too
  EXPECT_EQ(Belongings(session()).count(egg), 0);
  EXPECT_GT(Belongings(session()).count(growth), before);
}
TEST_F(Pets, spiritPetFollowsAndPicksUpLoot) {
  EXPECT_FALSE(::ask(Ask::isAutoPickupPetActive{}));
  give(60061301);
  EXPECT_FALSE(isOpened("PetFirstActTip"));  // that popup is only for holy beasts
  EXPECT_TRUE(the<SpritePetController>().checkSpritePetRed());
  ask<c2s::up_pet_skin_level>(SpritePetConst::AUTO_SQ_PET_TYPE);
  EXPECT_TRUE(isOpened("ride_huanActive"));
  EXPECT_TRUE(::ask(Ask::isAutoPickupPetActive{}));
  ask<c2s::set_cur_pet>(2);
  EXPECT_EQ(the<MainPlayData>().curPetIndex, 0);
  ask<c2s::set_cur_pet>(1);
  EXPECT_TRUE(follower(1));
  server(s2c::user_pet_info{});
  EXPECT_FALSE(::ask(Ask::isAutoPickupPetActive{}));
}
TEST_F(Pets, spiritPetsHaveHelpfulTalents) {
  const auto gains = [&](const List& owned) {
    session().character.part<s2c::user_pet_info>() = {.pet_types = owned, .pet_lvs = List(owned.size(), 1)};
    tellFight(session());
    i64 experience = 0;
    for (auto* more : MoreExperience::inOrder()) experience += more->percent(session());
    return std::pair(mightOf(session(), OfPlayer).has[Attr::hp_addition], experience);
  };
  const auto [life, experience] = gains({});
  EXPECT_EQ(gains({2}), std::pair(life + 500, experience));
  EXPECT_EQ(gains({3}), std::pair(life, experience + 10));
}
TEST_F(Pets, skillDemoRepeats) {
  using Words = std::vector<std::string>;
  const std::string guard(getSkillData(PetConst::PET_GOD_SKILL_INDEX[1].skill)->name);
  const auto rising = [&] {
    Words all;
    for (auto& child : the<ViewManager>().getOpenedUI("PetSkillView")->root().children)
      if (child->visible && (child->name == "showDamage" || child->name == "skillTitle")) all.push_back(child->text);
    return all;
  };
  openAt("PetSkillView", List{2});  // the skill that halves every second hit
  for (const auto& words : {Words{"-1000"}, {"-500", guard}, {"-1000"}}) {
    step(1.2);
    EXPECT_EQ(rising(), words);
    step(1.8);
    EXPECT_EQ(rising(), Words());
  }
}
TEST_F(Pets, holyBeastsStrengthenThePetWithinLimits) {
  const auto pet = [&] { return sumOfAttributes(pets.getThePetAttrIncludePetAndShengShou().pet, Warrior); };
  server(s2c::user_pet_data{.level = 100});
  const auto alone = pet();
  server(s2c::user_pet_data{.level = 100, .pet_skin_types = {101, 102, 103, 104, 105, 106}, .pet_skin_lvs = List(6, 10)});
  EXPECT_GT(pet()[Attr::max_hp], alone[Attr::max_hp]);
  EXPECT_EQ(pet()[Attr::damage_derate_percent], alone[Attr::damage_derate_percent]);
}
TEST_F(Pets, beastAboveTheHighestLevelIsShownAsTheHighest) {
  server(s2c::user_pet_data{.pet_skin_types = {101}, .pet_skin_lvs = {11}});
  openAt("PetShengShouView", List{1});
  EXPECT_EQ(text("PetShengShouView", "curPetName"), "青龙");
  EXPECT_FALSE(widget("PetShengShouView", "btnUp").visible);
}
