#include "core/ui/reddot.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/combat.h"
#include "localserver/fitted.h"
#include "localserver/growth.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/growth/HeroEnlivener/HeroEnlivenerController.h"
#include "qngame/growth/HeroEnlivener/MartialSoul.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Skill/SkillController.h"
#include "seen.h"

namespace {
struct MartialSouls : Playing {
  HeroEnlivenerController& soul = the<HeroEnlivenerController>();
  MartialSouls() { login(Warrior, 300); }
  /// Gives the soul that many stars. Ten stars make a stage.
  void setStars(i64 stars) {
    setAttributes(session(), OfHero, {ROLEATTRIB_NP_LEVEL}, {stars});
    step(0.2);
  }
  void wearAllBones(i64 stage) { wearBones(stage, HeroEnlivenerConst::SOUL_BONE_PARTS); }
  void wearAllBonesButTheLast(i64 stage) { wearBones(stage, HeroEnlivenerConst::SOUL_BONE_PARTS - 1); }
  void wearBones(i64 stage, i64 parts) {
    Belongings own(session());
    for (i64 part = 1; part <= parts; ++part)
      own.put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_BONE, part, stage),
               .grid = part,
               .package_type = getSoulBoneEquipPackageByEquipStage(stage)});
    step(0.5);
  }
};
constexpr i64 badgeOfTheSoul = 100331000, badgeOfWornBones = 100332100, badgeOfCasting = 100332200;
constexpr i64 lastStarOfStage2 = 20, firstStarOfStage3 = 21;
}  // namespace

TEST_F(MartialSouls, onlyANewStageIsAnnounced) {
  setStars(35);  // the first level from the server isn't new
  EXPECT_FALSE(isOpen("HeroEnlivenerUpView"));
  setStars(40);  // still stage 4
  EXPECT_FALSE(isOpen("HeroEnlivenerUpView"));
  setStars(71);
  EXPECT_TRUE(isOpen("HeroEnlivenerUpView"));
  EXPECT_EQ(soul.getTheJieAndStar(), (TierStar{8, 1}));
}

TEST_F(MartialSouls, booksTeachUpToTheHighestLevel) {
  constexpr i64 book = 60090014, skill = 140004;
  EXPECT_FALSE(soul.checkCanActHeroEnlivenerSkill(1));
  Belongings(session()).give(book, 4);
  step(0.2);
  EXPECT_TRUE(soul.checkCanActHeroEnlivenerSkill(1));
  EXPECT_TRUE(the<RedDotManager>().isRedById(badgeOfTheSoul));
  for (int n = 0; n < 4; ++n) {
    the<BagController>().useItem(the<BagController>().getItemDataByTypeId(book).front());
    step(0.2);
  }
  EXPECT_EQ(the<SkillController>().getHeroSkillInfo(skill)->level, 3);
  EXPECT_EQ(the<BagController>().getItemCount(book), 1);
  EXPECT_FALSE(soul.checkCanActHeroEnlivenerSkill(1));
}

/// Books promise effects in fights: these must happen once the hero has read the book.
TEST_F(MartialSouls, booksWorkInFights) {
  constexpr i64 bookOfFrenzy = 60090013, bookOfRousing = 60090012, lord = 7160200, field = 105;
  World(session()).fight(field, std::array{Foes{lord}});
  auto& world = session().character.temporary<WorldState>();
  Combat combat(session());
  struct Fight {
    double harm = 0, attack = 0;  // attack: after the hero has been hit
  };
  constexpr double harmless = 0, light = 0.01;  // strengths of blows, compared with a plain one: nobody may fall
  const auto fight = [&] {
    Fight seen;
    for (int blows = 0; blows < 600; ++blows) {
      World(session()).healAll();
      Being& hero = *std::ranges::find_if(world.beings, [](auto& b) { return b.info.kind == ACTOR_HERO; });
      Being& foe = *std::ranges::find_if(world.beings, &Being::isMonster);
      foe.info.hp = foe.info.max_hp;
      combat.strike(foe, hero, harmless);
      combat.strike(hero, foe, light);
      seen.harm += double(foe.info.max_hp - foe.info.hp);
      seen.attack = combat.mightOfBeing(hero).attack();
    }
    return seen;
  };
  Belongings own(session());
  const auto readToTheEnd = [&](i64 book) {
    constexpr int lessons = 3;  // a fourth copy of a book would teach nothing new
    own.give(book, lessons);
    step(0.1);
    for (int n = 0; n < lessons; ++n) {
      the<BagController>().useItem(the<BagController>().getItemDataByTypeId(book).front());
      step(0.1);
    }
  };
  const Fight plain = fight();
  readToTheEnd(bookOfFrenzy);
  const Fight raging = fight();
  EXPECT_GT(raging.harm, 1.3 * plain.harm);
  readToTheEnd(bookOfRousing);
  EXPECT_GT(fight().attack, raging.attack);
}

/// Players buy these books, so three of them must not raise a recovery of 34700 by only 60.
TEST_F(MartialSouls, eachBookRaisesTheRecoveryNoticeably) {
  constexpr i64 skill = 140004;
  for (const i64 stars : {1, 100}) {
    setStars(stars);
    for (i64 level = 1; level <= HeroEnlivenerConst::SOUL_SKILL_MAX_LEVEL; ++level) {
      EXPECT_GT(soulShieldOf(myself(), level).recovery, 1.05 * soulShieldOf(myself(), level - 1).recovery) << stars << ", " << level;
      const auto promise = getSkillData(skill, level)->desc;
      EXPECT_NE(promise.find(::text("恢复速度提高%s点", soulBonusOf(level).recovery)), promise.npos) << promise;
    }
  }
}

TEST_F(MartialSouls, boughtBookLeadsToItsSkillAndBack) {
  constexpr i64 skill = 140003;
  setStars(1);  // otherwise the soul's page would begin with a guide
  Belongings(session()).give(Diamond, 10000);
  TransportUtil::go(SYS_GIFT_PACKS, 2);
  step(0.2);
  click("GiftPackView", "packs.0.btnBuy");
  step(0.3);
  ASSERT_TRUE(isOpen("HeroEnlivenerTipView"));
  EXPECT_FALSE(isOpen("GiftPackBaseView"));
  click("HeroEnlivenerTipView", "btnGoto");
  step(0.3);
  EXPECT_EQ(the<SkillController>().getHeroSkillInfo(skill)->level, 1);
  the<ViewManager>().close("HeroEnlivenerBaseView");
  EXPECT_TRUE(isOpen("GiftPackBaseView"));
}

/// Once a skill is active, the button that activated it raises it by another book. Without such a book, it leads to the packs that sell
/// one, but not for a touch that comes right after the first.
TEST_F(MartialSouls, aSecondTouchOutOfHabitLeadsNowhere) {
  constexpr i64 book = 60090014;
  Belongings(session()).give(book, 1);
  open(Open::HeroEnlivenerTipView{1});
  step(1);
  const Rect button = widget("HeroEnlivenerTipView", "btnGoto").getWorldRect();
  for (int touches = 0; touches < 2; ++touches) {
    the<Screen>().touchBegan(button.x + 20, button.y + 20);
    step(0.05);
    the<Screen>().touchEnded(button.x + 20, button.y + 20);
    step(0.8);
  }
  EXPECT_TRUE(isOpen("HeroEnlivenerTipView"));
}

TEST_F(MartialSouls, packsStayClosedAfterOpeningAnotherWindow) {
  Belongings(session()).give(Diamond, 10000);
  TransportUtil::go(SYS_GIFT_PACKS, 2);
  step(0.2);
  click("GiftPackView", "packs.0.btnBuy");
  step(0.3);
  ASSERT_TRUE(isOpen("HeroEnlivenerBaseView"));  // it opens by itself, since the bought book is read there
  the<ViewManager>().open("BossPanelView");
  EXPECT_TRUE(isOpen("BossPanelView"));
  EXPECT_FALSE(isOpen("HeroEnlivenerBaseView"));
  EXPECT_FALSE(isOpen("GiftPackBaseView"));
}

TEST_F(MartialSouls, bonesOpenWithTheThirdStageOfTheSoul) {
  setStars(lastStarOfStage2);
  EXPECT_EQ(soul.getSoulBoneRefusal(), "武魂达到3阶开放");
  setStars(firstStarOfStage3);
  EXPECT_EQ(soul.getSoulBoneRefusal(), "");
}
/// The fourth stage of bones needs the whole set of the third, and the fifth stage that of the fourth.
TEST_F(MartialSouls, completeSetUnlocksTheNextStage) {
  setStars(lastStarOfStage2);
  setStars(firstStarOfStage3);                      // opens the bones
  the<ViewManager>().close("HeroEnlivenerUpView");  // announces the soul's new stage, since the player has just reached it
  wearAllBonesButTheLast(3);
  the<ViewManager>().open("HeroSoulBoneChildView_1");
  EXPECT_FALSE(the<RedDotManager>().isRedById(badgeOfWornBones));
  wearAllBones(3);
  EXPECT_TRUE(the<RedDotManager>().isRedById(badgeOfWornBones));

  the<ViewManager>().close("HeroSoulBoneChildView_1");
  the<ViewManager>().open("HeroSoulBoneChildView_1");  // shows the stage that can be unlocked now
  EXPECT_EQ(text("HeroSoulBoneChildView_1", "select_stage_name"), "4阶魂骨");
  click("HeroSoulBoneChildView_1", "unlockBtn");
  step(0.5);
  EXPECT_TRUE(soul.getSoulBoneEquipIsUnlockByStage(4));
  EXPECT_FALSE(the<RedDotManager>().isRedById(badgeOfWornBones));

  dropTips(*this);
  click("HeroSoulBoneChildView_1", "rightBtn");  // turns to the next stage
  click("HeroSoulBoneChildView_1", "unlockBtn");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"需要穿戴整套4阶魂骨装备才可解锁"});
}

TEST_F(MartialSouls, emptyPlaceTakesItsBoneFromTheBag) {
  constexpr i64 last = 8;
  wearAllBones(1);
  wearAllBonesButTheLast(2);
  Belongings(session()).give(getTheLegendEquipIdByRules(ITEM_SORT_BONE, last, 3, {Warrior}));
  step(0.3);
  the<ViewManager>().open("HeroSoulBoneChildView_1");
  ASSERT_EQ(text("HeroSoulBoneChildView_1", "select_stage_name"), "2阶魂骨");
  click("HeroSoulBoneChildView_1", "right.3");  // the place of the last bone
  EXPECT_TRUE(isOpen("GetWayView"));            // the bag has no bone of this stage
  the<ViewManager>().close("GetWayView");
  click("HeroSoulBoneChildView_1", "rightBtn");
  click("HeroSoulBoneChildView_1", "right.3");
  step(0.3);
  EXPECT_FALSE(isOpen("GetWayView"));
  EXPECT_TRUE(the<BagController>().getHasWearEquipByPos(last, getSoulBoneEquipPackageByEquipStage(3)));
}

TEST_F(MartialSouls, boneNeedsAllBonesOfTheStageBefore) {
  const Item bone{.item_type = getTheLegendEquipIdByRules(ITEM_SORT_BONE, 1, 6, {Warrior})};
  wearAllBonesButTheLast(5);
  EXPECT_FALSE(mayWear(myself(), OfPlayer, bone));
  wearAllBones(5);
  EXPECT_TRUE(mayWear(myself(), OfPlayer, bone));
}

TEST_F(MartialSouls, onePressCastsAllAffordableBones) {
  setStars(firstStarOfStage3);  // opens the bones
  Belongings own(session());
  constexpr i64 stone = 60205001;
  const auto level = [&](i64 part) { return soul.getRoleBoneLevelByRoleIdStagePos(the<MainPlayData>().playerId, 1, part); };
  ASSERT_TRUE(own.take(stone, own.count(stone) - 3));  // three stones are left, enough for three first levels
  step(0.5);
  EXPECT_TRUE(the<RedDotManager>().isRedById(badgeOfCasting));
  the<ViewManager>().open("HeroSoulBoneChildView_2");
  click("HeroSoulBoneChildView_2", "btnDo");
  step(0.5);
  EXPECT_EQ(level(1) + level(2) + level(3), 3);
  EXPECT_EQ(level(4), 0);
  EXPECT_FALSE(the<RedDotManager>().isRedById(badgeOfCasting));
  own.give(stone, 3);
  step(0.5);
  click("HeroSoulBoneChildView_2", "btnDo");
  step(0.5);
  for (i64 part = 1; part <= 6; ++part) EXPECT_EQ(level(part), 1) << part << ": bones of lower levels must be cast first";
}
TEST_F(MartialSouls, unknownBonesFromTheServerAreIgnored) {
  setStars(firstStarOfStage3);  // opens the bones
  Belongings own(session());
  constexpr i64 stone = 60205001;
  const i64 first = BoneLevels::keyOf(1, 1);
  const i64 ofUnknownStage = BoneLevels::keyOf(12, 3);
  const i64 unknownPart = BoneLevels::keyOf(1, 9);
  server(s2c::S2C_BONE_INFO{the<MainPlayData>().playerId, {first, ofUnknownStage, unknownPart}, {10, 5, 5}});
  own.give(stone, 100);
  step(0.2);
  EXPECT_FALSE(getSoulBones(myself(), 1)[0].isCastable());  // bones of the first stage end at level 10
  EXPECT_TRUE(getSoulBones(myself(), 1)[3].isCastable());
}

TEST_F(MartialSouls, alternatingBossesLeaveCompleteSets) {
  using HeroEnlivenerConst::SOUL_BONE_PARTS;
  constexpr i64 temple = 2303;
  constexpr i64 bosses[] = {23060200, 23030200};  // the first drops bones of stage 3, the second those of stage 2
  World world(session());
  for (i64 fights = 0; fights < 2 * SOUL_BONE_PARTS; ++fights) {
    world.fight(temple, std::array{Foes{bosses[fights % 2]}});
    step(0.3);
    world.beatFoes(1'000'000'000'000);
    step(0.3);
  }
  for (auto& bone : getItemsByEquipType(ITEM_SORT_BONE)) the<BagController>().equipPutOn(bone);
  step(0.3);
  for (i64 stage : {2, 3})
    for (i64 part = 1; part <= SOUL_BONE_PARTS; ++part)
      EXPECT_TRUE(the<BagController>().getHasWearEquipByPos(part, getSoulBoneEquipPackageByEquipStage(stage))) << stage << " " << part;
}
/// Bosses drop one in three pieces in the form for the hero's job, but only the player can wear bones.
TEST_F(MartialSouls, noBoneIsMadeForTheHero) {
  const Wearer hero = heroOf(session());
  const i64 bone = getTheLegendEquipIdByRules(ITEM_SORT_BONE, 1, 2, playerOf(session()));
  ASSERT_NE(hero.job, playerOf(session()).job);
  EXPECT_EQ(fittedTo(session(), bone, hero), bone);
}

TEST_F(MartialSouls, soulAbsorbsDamage) {
  const auto lostTo = [this](i64 blow) {
    const auto heroes = the<SceneController>().getAllHero();
    const auto* hero = *std::ranges::find_if(heroes, [](auto* actor) { return actor->isMainHero(); });
    World(session()).healAll();
    step(0.1);
    const i64 before = hero->getHp();
    World(session()).hurtCompanions(blow);
    step(0.1);
    return before - hero->getHp();
  };
  EXPECT_GT(lostTo(1000), 0);
  setStars(50);
  EXPECT_EQ(lostTo(1000), 0);
  EXPECT_GT(lostTo(100'000'000), 0);  // more than the soul can absorb
}
