#include "core/ask/corequestions.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/growth/Qmbz/QmbzController.h"
#include "seen.h"

namespace {
struct TheCollection : Playing {
  TheCollection() { login(Mage, 300); }
  void gainPiece(i64 part, i64 sex = 0) {
    Belongings(session()).give(itemOf(firstCollection, {part, Mage, sex}));
    step(0.2);
  }
  /// Sets how many players of the server have claimed the prize for the mages' suit.
  void setPrizesClaimed(i64 players) {
    setShared(session(), SYSTEMDATA_TYPE_EQUIP_COLLECTION_LIMIT, counterOf(firstCollection.id, Mage), players);
    step(0.2);
  }
  const Collection& firstCollection = QmbzConst::ALL_LIST[0];
};
}  // namespace

TEST_F(TheCollection, eachFindIsClaimedOnce) {
  const auto hasDiamondsToClaim = [] { return the<QmbzController>().checkQmbzZs(); };
  const auto hasYuanbaoToClaim = [] { return the<QmbzController>().checkQmbzYb(); };
  EXPECT_FALSE(hasDiamondsToClaim());
  gainPiece(POSITION_ARMOR, Female);
  EXPECT_TRUE(hasDiamondsToClaim());
  EXPECT_FALSE(hasYuanbaoToClaim());
  constexpr i64 bit = 17;  // part 7 is for women's clothes, and the mage's bits begin at 10
  EXPECT_EQ(myself().numbers(MODULE_TYPE_COLLECT_EQUIP)[firstCollection.id], 1 << bit);

  the<ViewManager>().open("QmbzPageView");
  step(0.3);
  const i64 before = myself().owned(Diamond);
  click("QmbzView", "btnGetAll");
  step(0.5);
  EXPECT_EQ(myself().owned(Diamond), before + firstCollection.diamonds);
  EXPECT_FALSE(hasDiamondsToClaim());
  const auto* collector = the<QmbzController>().getCollector(firstCollection.id, bit);
  ASSERT_TRUE(collector);
  EXPECT_EQ(*collector, session().character.name);
  click("QmbzView", "btnGetAll");
  step(0.5);
  EXPECT_EQ(myself().owned(Diamond), before + firstCollection.diamonds);
}
/// Rows for men's and women's clothes have the same name, so players couldn't tell which of them they have found.
TEST_F(TheCollection, piecesOfOneNameShowTheirWearer) {
  the<ViewManager>().open("QmbzPageView");
  step(0.3);
  EXPECT_EQ(text("QmbzView", "equipList.1.name"), text("QmbzView", "equipList.2.name"));
  EXPECT_EQ(text("QmbzView", "equipList.1.whose"), "战士·男");
  EXPECT_EQ(text("QmbzView", "equipList.2.whose"), "战士·女");
}
/// Monsters drop only what the player, here a mage, or the hero, here a female warrior, can wear. For other pieces, the page names the
/// hero whom the player would have to choose.
TEST_F(TheCollection, missingPieceNamesTheRightHero) {
  const std::string warriors = "equipList.0", warriorMen = "equipList.1", warriorWomen = "equipList.2", mages = "equipList.3",
                    taoists = "equipList.6";
  for (auto& [piece, hero] : {std::pair(warriors, ""), {warriorMen, "男战士"}, {warriorWomen, ""}, {mages, ""}, {taoists, "道士"}}) {
    the<ViewManager>().open("QmbzPageView");
    step(0.3);
    click("QmbzView", piece + ".btnGet");
    std::vector<std::string> told;
    if (*hero) told.push_back(::text("怪物只留下主角与英雄能穿的装备，选择%s英雄即可寻得", hero));
    EXPECT_EQ(tipsSeen(*this), told) << piece;
  }
}
/// Ordinary monsters no longer drop equipment from turns that the player has passed, but bosses do if the collection lacks it.
TEST_F(TheCollection, bossesLeaveMissingPieces) {
  constexpr i64 boss = 1110200, field = 105;
  const i64 job = heroOf(session()).job;
  const auto found = [&] { return suitOf(myself(), firstCollection, job).found; };
  ASSERT_EQ(found(), 0);
  for (int fights = 0; fights < 500 && !found(); ++fights) {
    World(session()).fight(field, std::array{Foes{boss}});
    World(session()).beatFoes(deadly);
    step(0.01);
  }
  EXPECT_GT(found(), 0);
}
TEST_F(TheCollection, suitHasAPrizeForTheFirstPlayers) {
  for (i64 part : QmbzConst::SUIT_CHECK_PART) gainPiece(part, part == POSITION_ARMOR ? i64(Male) : 0);
  EXPECT_TRUE(the<QmbzController>().checkQmbzTz());
  EXPECT_EQ(suitOf(myself(), firstCollection, Mage).claim, Claim::Ready);
  EXPECT_EQ(suitOf(myself(), firstCollection, Warrior).claim, Claim::Locked);

  constexpr i64 claimedByOthers = 30;
  setPrizesClaimed(claimedByOthers);
  constexpr bool extended = false;
  send<c2s::take_equip_collection_prize>(firstCollection.id, List{Mage}, List{QmbzConst::wholeSuit}, extended);
  step(0.3);
  EXPECT_EQ(suitOf(myself(), firstCollection, Mage).claim, Claim::Taken);
  EXPECT_EQ(myself().shared(SYSTEMDATA_TYPE_EQUIP_COLLECTION_LIMIT)[counterOf(firstCollection.id, Mage)], claimedByOthers + 1);
  ask(Ask::onBackLogin{});
  login(Mage, 300);
  EXPECT_EQ(the<QmbzController>().getSuitCollectors(firstCollection.id, Mage).size(), 1u)
      << "the owner of the suit must be known after the next login, too";
}
/// For each suit of the first collection there are 150 prizes. The page makes them seem rarer: with 120 left, it says "fewer than 50".
TEST_F(TheCollection, suitsPageNamesALimitForThePrizesLeft) {
  struct Case {
    i64 left, fewerThan;
  };
  for (auto [left, fewerThan] : {Case{0, 0}, {30, 20}, {120, 50}}) {
    setPrizesClaimed(150 - left);
    EXPECT_EQ(suitOf(myself(), firstCollection, Mage).fewerThan, fewerThan) << left;
  }
}
/// Most of the collection is found within three days. With more diamonds, players could buy at once what others need weeks for.
TEST_F(TheCollection, collectionIsWorthLessThan500Yuan) {
  constexpr i64 diamondsFor500Yuan = 5000;
  i64 given = 0;
  const auto add = [&given](const Award& award) { given += award.id == Diamond ? award.num : 0; };
  for (auto& collection : QmbzConst::ALL_LIST) {
    for (auto& piece : piecesOf(myself(), collection, QmbzConst::ALL)) add(awardOf(collection, piece));
    if (collection.hasJobs)
      for (int job = 0; job < 3; ++job) std::ranges::for_each(suitAwardOf(collection), add);
  }
  EXPECT_LT(given, diamondsFor500Yuan);
}
TEST_F(TheCollection, prizesOutliveTheCountdown) {
  for (auto [day, isOver] : {std::pair(30, false), {31, true}, {40, true}}) {
    getServer().calendar.openDay = day;
    getServer().sendCalendar();
    step(0.1);
    EXPECT_EQ(QmbzController::getTimeLeft().empty(), isOver) << day;
  }
  constexpr i64 anySex = 0;
  Belongings(session()).give(itemOf(QmbzConst::ALL_LIST[1], {POSITION_WEAPON, Warrior, anySex}));
  step(0.1);
  EXPECT_TRUE(hasPending(myself(), QmbzConst::ALL));
}
TEST_F(TheCollection, newFindsCoverNeitherEachOtherNorTheSkills) {
  const float skillsBegin = widget("HudSkillView", "moreSkills").getWorldRect().y;
  for (i64 part : {POSITION_WEAPON, POSITION_HELMET, POSITION_NECKLACE}) gainPiece(part);
  std::set<std::string> seen;
  for (int look = 0; look < 40; ++look, step(0.1)) {
    std::set<std::pair<float, float>> places;
    const Widget& layer = *widget("EffectLayer", "place").parent;  // the pieces fly across the whole view
    for (auto& flying : layer.children)
      if (flying->isActing()) {
        EXPECT_TRUE(places.emplace(flying->x, flying->y).second) << "one find covers the other";
        const Rect at = flying->getWorldRect();
        EXPECT_LE(at.y + at.height, skillsBegin);
        seen.insert(flying->picture);
      }
  }
  EXPECT_EQ(seen.size(), 3u);
}
