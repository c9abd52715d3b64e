/*
 * Plays through the beast heads and their master on a logged-in warrior. The tests change
 * belongings on the server's side through the session, call step so that the change can take
 * effect, and then look at the player's facts, the window or the fighting power.
 */
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "playing.h"
#include "qngame/growth/Collection/BeastHeads.h"
#include "qngame/shared/character/Attributes.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/WornSuit.h"

namespace {
struct Beasts : Playing {
  Beasts() { login(Warrior, 300); }
  static std::vector<BeastHeads::Head> heads() { return BeastHeads({myself()}).steps; }
  static List suits() {
    List ids;
    for (auto& suit : getWholeSuits(myself(), OfPlayer))
      if (sortOfSuit(suit->id) == ITEM_SORT_TOTEM) ids.push_back(suit->id);
    return ids;
  }
};
}  // namespace

/// There is a head for each month. The three heads of a season make a suit.
TEST_F(Beasts, headsRiseAndMakeSuits) {
  constexpr i64 january = 1, february = 2, december = 12, winter = 140401;
  Belongings own(session());
  // Each head is raised twice in this test, so the supply has to last for both rounds.
  for (auto& head : heads()) own.give(head.item.item_type, 3);
  step(0.5);
  the<ViewManager>().open("BeastHeadView");
  const auto raise = [&](i64 month) {
    // Widgets count from 0 and months from 1, so January is heads.0.
    click("BeastHeadView", ::text("heads.%s", month - 1));
    click("BeastHeadView", "btnUp");
    step(0.3);
  };
  // Two of winter's three heads are not enough for a suit. February completes it below.
  for (i64 month : {december, january}) raise(month);
  EXPECT_EQ(suits(), List());
  const i64 before = the<MainPlayData>().fight;
  raise(february);
  EXPECT_EQ(suits(), List{winter});
  EXPECT_GT(the<MainPlayData>().fight, before);

  // Afterwards December has level 2 and the others level 1. The whole suit goes by the lowest
  // head, so it appears at its first level.
  for (i64 month = 3; month <= december; ++month) raise(month);  // December's head already has a star
  EXPECT_EQ(heads().back().level, 2);
  EXPECT_EQ(std::ranges::count(suits(), BeastHeads::wholeSuit), 1);
  // December is left out because it is already at 2. Now all twelve are, which moves the whole
  // suit to the next id.
  for (i64 month = january; month < december; ++month) raise(month);
  EXPECT_EQ(std::ranges::count(suits(), BeastHeads::wholeSuit + 1), 1);
  EXPECT_EQ(suits().size(), 5u);  // four seasons, and the suit of all twelve at its highest level
}
TEST_F(Beasts, eachStarHasAttributesForEveryJob) {
  constexpr i64 perStar = 10;  // the ids of the attributes of two neighbouring stars differ by this
  // With 10 between stars, the ids checked for a head run from nextAttrId to nextAttrId + 90.
  for (const int job : {Warrior, Mage, Taoist})
    for (auto& head : heads())
      for (i64 star = 0; star < 10; ++star)
        EXPECT_TRUE(getAttributeData(head.nextAttrId + perStar * star, job)) << head.place << " " << star;
}
TEST_F(Beasts, bossesLeaveOnlyHeadsThatCanRise) {
  constexpr i64 boss = 7210200, allStars = 10, placeThatCanRise = 5;
  for (auto& head : heads()) {
    // Place 5 gets nine stars and the others ten, so it is the one head that a boss can still
    // leave.
    head.item.exdata.set(ITEM_FIELD_DATA_GOD_STAR_LEVEL, head.place == placeThatCanRise ? allStars - 1 : allStars);
    Belongings(session()).put(head.item);
  }
  step(0.5);
  const i64 type = nth(heads(), placeThatCanRise).item.item_type;
  const i64 before = myself().owned(type);
  // The second kill starts from place 5 as the last one, finds nothing after it and wraps round to
  // 5 again. Hence two more of the same type.
  for (int n = 0; n < 2; ++n)
    for (auto* kill : OnKill::inOrder()) kill->tell(session(), boss);
  step(0.5);
  EXPECT_EQ(myself().owned(type), before + 2);
}
TEST_F(Beasts, surplusHeadsAreUselessButCollectedOnesAreNot) {
  constexpr i64 allStars = 10;
  for (auto& head : heads()) {
    head.item.exdata.set(ITEM_FIELD_DATA_GOD_STAR_LEVEL, allStars);
    Belongings(session()).put(head.item);
  }
  step(0.5);
  const i64 anotherOfThatKind = heads()[0].item.item_type;
  EXPECT_TRUE(isOfNoUse(myself(), anotherOfThatKind));
  the<ViewManager>().open("BeastHeadView");
  EXPECT_FALSE(widget("BeastHeadView", "heads.0.icon.useless").visible);
}
TEST_F(Beasts, theMasterRaisesAllHeads) {
  constexpr i64 essence = 60030001;
  Belongings own(session());
  own.give(heads()[0].item.item_type, 1);
  own.give(essence, 4);
  step(0.5);
  the<ViewManager>().open("BeastHeadView");
  click("BeastHeadView", "btnUp");
  step(0.3);
  // Read after the head was raised, so that the later gain can come from the master alone.
  const i64 before = the<MainPlayData>().fight;
  for (int press = 0; press < 2; ++press) {  // the second press lacks essence
    send<c2s::raise_collection_master>();
    step(0.3);
  }
  EXPECT_EQ(BeastHeads({myself()}).master.level, 1);
  EXPECT_EQ(own.count(essence), 0);
  EXPECT_GT(the<MainPlayData>().fight, before);
}
/// The master's levels have no attributes for taoists, who get only a share of what the heads give. So each level must raise this share.
TEST_F(Beasts, eachLevelOfTheMasterRaisesTheHeads) {
  const auto master = [](i64 level) {
    the<FactsController>().keep(s2c::collection_master{level});
    return BeastHeads({myself()}).master;
  };
  i64 level = 0;
  for (; !master(level).top; ++level) EXPECT_GT(master(level).nextShare, master(level).share) << level;
  // Without this the test would pass with no share compared, if level 0 were already the top.
  EXPECT_GT(level, 0);
}
