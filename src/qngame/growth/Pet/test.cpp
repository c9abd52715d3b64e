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
constexpr i64 beast = 102, egg = 60061104, otherBeast = 104, otherEgg = 60061105;  // holy beasts, and the items that bring them
constexpr i64 callBack = 0, callOut = 1;                                           // values of c2s::pet_do
struct Pets : Playing {
  Pets() { login(Warrior, 300); }
  PetController& pets = the<PetController>();
  void give(i64 item, i64 num = 1) {
    Belongings(session()).give(item, num);
    step(0.2);
  }
  template <class M, class... A> void request(A... fields) {
    send<M>(fields...);
    step(0.3);
  }
  /// Removes all foes from the town, even those of a festival, since popups open no page during a fight.
  void removeFoes() {
    World(session()).fight(mainTown, {});  // a fight without foes replaces those that were there
    step(0.5);
  }
  /// Calls out a pet that only defends, so that no fight of its own harms it. Returns its id on the map.
  i64 callOutPet() {
    give(YuanBao, 1000000);
    request<c2s::up_pet_level>();  // the first level brings the pet
    request<c2s::pet_do>(callOut);
    request<c2s::change_pet_att_mode>(PET_DEFENDS);
    const auto pet = follower(pets.getShownPetType());
    return pet ? pet->getId() : 0;
  }
  void letPetFall() {
    World(session()).hurtCompanions(deadly);
    step(3);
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
  request<c2s::up_pet_level>();  // to level 1: now there is a pet
  the<ViewManager>().openNow("PetBaseView");
  click("PetView", "btnLevelUp");
  step(0.3);
  EXPECT_EQ(pets.getThePetLevel(), 2);
  EXPECT_FALSE(effects("PetView", "petModel").empty());
  const bool isEffectInMidScreen = isOpened("EffectLayer") && !effects("EffectLayer", "place").empty();
  EXPECT_FALSE(isEffectInMidScreen);
}
/// The tier that the pet already has at the login isn't new. Tiers begin at the levels 1, 11, 21 and so on.
TEST_F(Pets, onlyANewTierIsCelebrated) {
  struct Case {
    i64 level;
    bool celebrated;
  };
  server(s2c::user_pet_data{});  // no pet: the next message counts as the one at the login
  for (auto [level, celebrated] : {Case{15, false}, {16, false}, {21, true}, {22, false}}) {
    server(s2c::user_pet_data{.level = level});
    EXPECT_EQ(isOpened("PetUpTipView"), celebrated) << level;
    the<ViewManager>().close("PetUpTipView");
  }
}
TEST_F(Pets, beastsMissingInAMessageKeepTheirLevels) {
  server(s2c::user_pet_data{.level = 1, .pet_skin_types = {101, 103}, .pet_skin_lvs = {2}});  // 103 has no level yet
  server(s2c::user_pet_data{.level = 1, .pet_skin_types = {103}, .pet_skin_lvs = {4}});
  EXPECT_EQ(pets.getPetSkinLv(101), 2);
  EXPECT_EQ(pets.getPetSkinLv(103), 4);
}
TEST_F(Pets, chancesToStunAreNotAddedUp) {
  constexpr i64 dragon = 101, bird = 103;
  server(s2c::user_pet_data{.level = 1, .pet_skin_types = {dragon, bird}, .pet_skin_lvs = {2, 4}});
  const i64 ofPet = pets.getPetPlasyRate();
  const i64 ofDragon = getPetType(dragon)->palsy_rate;
  const i64 ofBird = getPetType(bird)->palsy_rate;
  EXPECT_EQ(pets.getPetAllPlasyRate(), std::max({ofPet, ofDragon, ofBird}));
}
TEST_F(Pets, oldRestTimeDoesNotDisableTheButton) {
  server(s2c::server_info{.time = -100000});               // the client takes a time below 0 as 0
  server(s2c::user_pet_data{.level = 1, .fight_cd = -5});  // so this rest ended 5 seconds ago
  the<ViewManager>().open("PetView");
  EXPECT_TRUE(widget("PetView", "btnFight").enabled);
}

TEST_F(Pets, iconOffersThePetUntilItIsCalledOut) {
  EXPECT_FALSE(pets.isPetUpLevelOrFightRed());  // no badge invites to buy the first level, which brings the pet
  give(YuanBao, 1000000);
  request<c2s::up_pet_level>();
  EXPECT_EQ(pets.getThePetLevel(), 1);
  EXPECT_TRUE(pets.isPetUpLevelOrFightRed());
  step(1);
  const auto& icons = the<HudController>().tipIcons();
  EXPECT_EQ(std::ranges::count(icons, ChatViewTips::pet), 1);

  request<c2s::pet_do>(callOut);
  const auto pet = follower(pets.getShownPetType());
  ASSERT_TRUE(pet);
  const i64 id = pet->getId();
  step(1);
  EXPECT_EQ(std::ranges::count(icons, ChatViewTips::pet), 0);
  the<ViewManager>().open("PetView");
  EXPECT_EQ(text("PetView", "lifeInFight"), ::text("出战生命：%s", the<SceneController>().getActorVo(id)->getMaxHp()));
  request<c2s::change_pet_att_mode>(PET_DEFENDS);
  EXPECT_TRUE(widget("PetView", "btnFight").enabled);
}
TEST_F(Pets, fallenPetRests) {
  const i64 id = callOutPet();
  ASSERT_TRUE(the<SceneController>().getActorVo(id));
  the<ViewManager>().open("PetView");
  letPetFall();
  EXPECT_FALSE(pets.petIsInFight());
  EXPECT_TRUE(pets.isPetRebornInCD());
  EXPECT_FALSE(widget("PetView", "btnFight").enabled);
  EXPECT_FALSE(the<SceneController>().getActorVo(id));
  request<c2s::pet_do>(callOut);  // refused: it must still rest
  EXPECT_FALSE(pets.petIsInFight());
}
TEST_F(Pets, petOfAMemberReturnsAfterItsRest) {
  constexpr double itsRestAndMore = 25;  // a fallen pet rests for 20 seconds
  callOutPet();
  the<ViewManager>().open("PetView");
  letPetFall();
  request<c2s::C2S_PET_REBORN_FIGHT>(true);  // refused: only members can use this
  EXPECT_FALSE(pets.getPetInfo().reborn_fight);
  setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_WEEK_CARD_END, i64(getServer().calendar.now()) + 1000);
  request<c2s::C2S_PET_REBORN_FIGHT>(true);
  step(itsRestAndMore);
  EXPECT_TRUE(pets.petIsInFight());
  EXPECT_TRUE(widget("PetView", "btnFight").enabled);
  EXPECT_TRUE(follower(pets.getShownPetType()));
  World(session()).hurtCompanions(deadly);
  World(session()).enterMap(mainTown);  // while the pet rests
  step(10);                             // it still rests
  EXPECT_FALSE(pets.petIsInFight());
  step(itsRestAndMore - 10);
  EXPECT_TRUE(follower(pets.getShownPetType()));
  request<c2s::pet_do>(callBack);
  step(itsRestAndMore);
  EXPECT_FALSE(pets.petIsInFight());  // a pet that was called back must not return by itself
}
TEST_F(Pets, theIconOfAPetThatCanFightAlsoComesAfterALaterLogin) {
  ask(Ask::onBackLogin{});
  login(Warrior, 300);
  give(YuanBao, 1000000);
  request<c2s::up_pet_level>();  // the first level brings the pet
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
  constexpr i64 field = 105, toughBoss = 7120200;  // the boss survives the pet for a while
  constexpr int longest = 1200, eachFight = 60;    // seconds
  session().character.part<s2c::user_pet_data>().level = 100;
  request<c2s::pet_do>(callOut);
  setTurns(session(), OfPlayer, 60);  // makes the player strong enough for the boss
  const auto isStunned = [](auto* monster) { return monster->HavaStatuBit(STATUS_STUN); };
  bool seen = false;
  for (int second = 0; second < longest && !seen; ++second) {
    if (second % eachFight == 0) World(session()).fight(field, std::array{Foes{toughBoss}});
    step(1);
    seen = std::ranges::any_of(the<SceneController>().getActors(ACTOR_MONSTER), isStunned);
  }
  EXPECT_TRUE(seen);
}
TEST_F(Pets, battlePetObeysAndStaysOutOfArenas) {
  session().character.part<s2c::user_pet_data>().level = 10;
  request<c2s::pet_do>(callOut);
  const auto pet = follower(pets.getShownPetType());
  ASSERT_TRUE(pet);
  EXPECT_GT(pet->getMaxHp(), 0);
  EXPECT_LE(pet->getMaxHp(), the<SceneController>().getMainPlayerVo()->getMaxHp());
  World(session()).duel(WZZFConst::WZZF_MAP, {});
  step(0.3);
  EXPECT_FALSE(follower(pets.getShownPetType()));
  dropTips(*this);
  pets.sendPetDo(callOut);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"当前活动禁止召唤战宠"});
  World(session()).enterField();
  step(0.3);
  EXPECT_TRUE(follower(pets.getShownPetType()));
}
TEST_F(Pets, battlePetCanLookLikeAHolyBeast) {
  request<c2s::pet_set_skin>(beast);  // refused: the player doesn't have this beast yet
  constexpr i64 noBeast = 0;
  EXPECT_EQ(pets.getAppearPetType(), noBeast);
  give(egg);
  ASSERT_TRUE(comes("PetFirstActTip"));
  the<ViewManager>().close("PetFirstActTip");
  openAt("PetShengShouView", List{2});
  EXPECT_TRUE(widget("PetShengShouView", "btnHH").grey);
  request<c2s::up_pet_skin_level>(beast);
  EXPECT_TRUE(comes("PetUpTipView"));
  EXPECT_FALSE(widget("PetShengShouView", "btnHH").grey);
  request<c2s::pet_set_skin>(beast);
  EXPECT_EQ(pets.getAppearPetType(), beast);
  EXPECT_EQ(pets.getShownPetType(), beast);
}
/// The offer to use an egg counts down for five seconds, and then opens the page of the beasts.
TEST_F(Pets, beastPageDoesNotHideAFight) {
  give(egg);
  ask(Ask::setAIState{AI_STATA_KILLLMONSTER});
  step(8);
  EXPECT_FALSE(isOpened("PetFirstActTip") || isOpened("PetBaseView"));
  ask(Ask::setAIState{AI_STATA_NONE});
  give(otherEgg);
  step(6);
  EXPECT_FALSE(isOpened("PetBaseView")) << "the player fights by hand: no page may hide that";
  removeFoes();
  constexpr i64 thirdEgg = 60061103;
  give(thirdEgg);
  step(6);
  EXPECT_TRUE(isOpened("PetBaseView"));
}
TEST_F(Pets, activatedBeastIsNoLongerAnnounced) {
  removeFoes();
  the<ViewManager>().openNow("PetBaseView");  // announcements wait until this window closes
  give(egg);
  request<c2s::up_pet_skin_level>(beast);
  the<ViewManager>().close("PetUpTipView");
  the<ViewManager>().close("PetBaseView");
  EXPECT_FALSE(comes("PetFirstActTip"));
  give(otherEgg);
  ASSERT_TRUE(comes("PetFirstActTip"));
  request<c2s::up_pet_skin_level>(otherBeast);
  EXPECT_FALSE(isOpened("PetFirstActTip"));
}
TEST_F(Pets, aBossLeavesNoEggToPlayersWhoHaveItOrItsBeast) {
  constexpr i64 boss = 7530201, eggOfBoss = 60061102, beastOfBoss = 101;
  const auto eggsAfterKill = [this] {
    for (auto* kill : OnKill::inOrder()) kill->tell(session(), boss);
    step(0.2);
    return Belongings(session()).count(eggOfBoss);
  };
  EXPECT_EQ(eggsAfterKill(), 1);
  EXPECT_EQ(eggsAfterKill(), 1);
  request<c2s::up_pet_skin_level>(beastOfBoss);
  EXPECT_EQ(pets.getPetSkinLv(beastOfBoss), 1);
  EXPECT_EQ(eggsAfterKill(), 0);
}
TEST_F(Pets, aSecondEggBecomesMaterialToRaisePets) {
  constexpr i64 material = 60061110;
  give(egg);
  request<c2s::up_pet_skin_level>(beast);
  const i64 before = Belongings(session()).count(material);
  give(egg);
  EXPECT_EQ(Belongings(session()).count(egg), 0);
  EXPECT_GT(Belongings(session()).count(material), before);
}
TEST_F(Pets, spiritPetFollowsAndPicksUpLoot) {
  EXPECT_FALSE(ask(Ask::isAutoPickupPetActive{}));
  constexpr i64 eggOfSpirit = 60061301;
  give(eggOfSpirit);
  EXPECT_FALSE(isOpened("PetFirstActTip"));  // that popup is only for holy beasts
  EXPECT_TRUE(the<SpritePetController>().checkSpritePetRed());
  request<c2s::up_pet_skin_level>(SpritePetConst::AUTO_SQ_PET_TYPE);
  EXPECT_TRUE(isOpened("ride_huanActive"));
  EXPECT_TRUE(ask(Ask::isAutoPickupPetActive{}));
  request<c2s::set_cur_pet>(2);  // refused: the player doesn't have this pet
  EXPECT_EQ(the<MainPlayData>().curPetIndex, 0);
  request<c2s::set_cur_pet>(1);
  EXPECT_TRUE(follower(1));
  server(s2c::user_pet_info{});  // the player no longer has any spirit pet
  EXPECT_FALSE(ask(Ask::isAutoPickupPetActive{}));
}
TEST_F(Pets, spiritPetsHaveHelpfulTalents) {
  const auto gains = [&](const List& owned) {
    session().character.part<s2c::user_pet_info>() = {.pet_types = owned, .pet_lvs = List(owned.size(), 1)};
    updateAttributes(session());
    i64 experience = 0;
    for (auto* more : MoreExperience::inOrder()) experience += more->percent(session());
    return std::pair(mightOf(session(), OfPlayer).has[Attr::hp_addition], experience);
  };
  constexpr i64 giverOfLife = 2, teacher = 3;
  const auto [life, experience] = gains({});
  EXPECT_EQ(gains({giverOfLife}), std::pair(life + 500, experience));
  EXPECT_EQ(gains({teacher}), std::pair(life, experience + 10));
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
TEST_F(Pets, holyBeastsGiveThePetMoreLifeButNoProtection) {
  const auto attributesOfPet = [&] { return sumOfAttributes(pets.getThePetAttrIncludePetAndShengShou().pet, Warrior); };
  server(s2c::user_pet_data{.level = 100});
  const auto alone = attributesOfPet();
  server(s2c::user_pet_data{.level = 100, .pet_skin_types = {101, 102, 103, 104, 105, 106}, .pet_skin_lvs = List(6, 10)});
  const auto withBeasts = attributesOfPet();
  EXPECT_GT(withBeasts[Attr::max_hp], alone[Attr::max_hp]);
  EXPECT_EQ(withBeasts[Attr::damage_derate_percent], alone[Attr::damage_derate_percent]);
}
/// A pet's own protection grows with its level. The skill has to halve what that lets through.
TEST_F(Pets, theSkillToEndureHalvesTheDamageAtEachLevel) {
  const auto* battlePet = *std::ranges::find_if(Follower::inOrder(), [](auto* follower) { return follower->might; });
  auto& pet = session().character.part<s2c::user_pet_data>();
  const auto averageDamage = [&](i64 skill) {
    pet.passives = {0, skill, 0};
    const Might victim = battlePet->might(session());
    constexpr int blows = 5000;
    double sum = 0;
    for (int blow = 0; blow < blows; ++blow) sum += double(mightOfMonster(300, 2).strike(victim, 1).damage);
    return sum / blows;
  };
  for (i64 level : {1, 100}) {
    pet.level = level;
    EXPECT_NEAR(averageDamage(1) / averageDamage(0), 0.5, 0.03) << level;
  }
}
TEST_F(Pets, beastAboveTheHighestLevelIsShownAsTheHighest) {
  server(s2c::user_pet_data{.pet_skin_types = {101}, .pet_skin_lvs = {11}});
  openAt("PetShengShouView", List{1});
  EXPECT_EQ(text("PetShengShouView", "curPetName"), "青龙");
  EXPECT_FALSE(widget("PetShengShouView", "btnUp").visible);
}
