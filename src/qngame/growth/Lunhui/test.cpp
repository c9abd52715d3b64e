#include "core/ui/reddot.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/growth/Lunhui/LunhuiController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/tips/TipController.h"
#include "seen.h"

namespace {
struct Samsaras : Playing {
  Samsaras() { login(Warrior, 300); }
  void set(bool hero, SamsaraKey key, i64 value) {
    setModule(session(), samsaraSides[hero].module, key, value);
    step(0.2);
  }
  Samsara now(bool hero) { return Samsara({myself(), hero}, Samsara::kinds[hero]); }
  void press(std::string_view view, std::string_view button) {
    click(view, button);
    step(0.3);
  }
  /// A piece for the hero's place 1.
  static i64 pieceOfHero(i64 tier) {
    const auto& hero = characterOf(OfHero);
    return getTheLegendEquipIdByRules(ITEM_SORT_SAMSARA, 1, tier, {hero.job, hero.sex});
  }
  void wearFirstPieceOfHero() {
    Belongings(session()).give(pieceOfHero(1));
    set(OfHero, SAMSARA_LEVEL, 1);
    the<ViewManager>().open("HeroLunhuiView");
    press("HeroLunhuiView", "places.0");  // unlocks the place
    press("HeroLunhuiView", "places.0");  // puts the piece on
    the<ViewManager>().close("HeroLunhuiView");
  }
  static SamsaraRecast::Piece recastOfHero() { return SamsaraRecast({myself(), OfHero}, SamsaraRecast::kinds[OfHero]).steps.front(); }
};
}  // namespace

TEST_F(Samsaras, exchangesPayForLevels) {
  goToTown();  // where no fight brings experience
  const i64 yuanbao = myself().owned(YuanBao);
  const i64 experience = the<MainPlayData>().exp;
  const i64 level = the<MainPlayData>().level;
  the<ViewManager>().open("LunhuiView");
  dropTips(*this);
  press("LunhuiView", "btnDh");
  const auto tips = tipsSeen(*this);
  EXPECT_TRUE(std::ranges::count(tips, "成功兑换60修为"));
  EXPECT_EQ(myself().owned(YuanBao), yuanbao - 1000);
  EXPECT_TRUE(the<MainPlayData>().exp < experience || the<MainPlayData>().level < level);
  press("LunhuiView", "btnDh");
  EXPECT_EQ(text("LunhuiView", "ProEffct"), "0/100") << "the number changes once the cultivation has arrived";
  EXPECT_FALSE(widget("LunhuiView", "btnUp").isShown());
  step(1.6);
  EXPECT_EQ(text("LunhuiView", "ProEffct"), "120/100");
  press("LunhuiView", "btnUp");
  EXPECT_FALSE(widget("LunhuiView", "starbg.xin1").getEffects().empty()) << "nothing celebrates the new level, as the button is gone";
  EXPECT_EQ(the<LunhuiController>().getLunhuiLevel(), 1);
  EXPECT_EQ(now(OfPlayer).exp, 20);  // two exchanges have brought 120, and the level has cost 100
  step(1);
  EXPECT_EQ(widget("LunhuiView", "ProEffct").value, 20);
  the<ViewManager>().close("LunhuiSucView");
  for (int n = 0; n < 3; ++n) press("LunhuiView", "btnDh");
  dropTips(*this);
  press("LunhuiView", "btnDh");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"今日兑换次数不足"});
  press("LunhuiView", "lab_buy");
  press("QuestionView", "btnFirst");
  EXPECT_EQ(now(OfPlayer).exchangesLeft, 1);
}

/// An owner can give a badge the check checkLunhuiRed3. It looks only at the next level, not at exchanges or free places.
TEST_F(Samsaras, aBadgeCanWaitForTheNextLevelAlone) {
  const auto isLit = [] { return the<RedDotManager>().isRedByCheck("checkLunhuiRed3"); };
  ASSERT_TRUE(now(OfPlayer).exchange.isReady());
  EXPECT_FALSE(isLit());
  set(OfPlayer, SAMSARA_EXP, 1'000'000);
  EXPECT_TRUE(isLit());
}
TEST_F(Samsaras, freeExchangesComeDailyAndBoughtOnesAreKept) {
  using namespace LunhuiConst;
  for (bool hero : {false, true}) {
    samsaraSides[hero].exchange();
    samsaraSides[hero].buy();
    step(0.3);
    EXPECT_EQ(now(hero).exchangesLeft, EVERY_DH_COUNT);
    EXPECT_EQ(now(hero).purchasesLeft, BUY_COUNT - 1);
  }
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.3);
  for (bool hero : {false, true}) {
    EXPECT_EQ(now(hero).exchangesLeft, EVERY_DH_COUNT + 1);
    EXPECT_EQ(now(hero).purchasesLeft, BUY_COUNT);
  }
}
/// An exchange takes experience, which may cost the player a level. Players who fall below level 80 by an exchange can't make another one,
/// however many turns of reincarnation they have made.
TEST_F(Samsaras, exchangesNeedLevel80) {
  session().character.level = LunhuiConst::DH_MIN_LEVEL;
  tellGrowth(session());
  ASSERT_GT(the<MainPlayData>().metemLevel, 0);
  constexpr i64 highSamsara = 30;  // at this samsara level, an exchange takes so much experience that it costs the player a level
  set(OfPlayer, SAMSARA_LEVEL, highSamsara);
  the<ViewManager>().open("LunhuiView");
  press("LunhuiView", "btnDh");
  const i64 level = the<MainPlayData>().level;
  ASSERT_LT(level, LunhuiConst::DH_MIN_LEVEL);

  dropTips(*this);
  press("LunhuiView", "btnDh");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"主角达到80级才能兑换"});
  send<c2s::exchange_samsara_exp>();
  step(0.3);
  EXPECT_EQ(the<MainPlayData>().level, level) << "the server must refuse, too";
}
TEST_F(Samsaras, herosExchangeNeedsTheHerosLevel) {
  setAttributes(session(), OfHero, {ROLEATTRIB_LEVEL}, {LunhuiConst::DH_MIN_LEVEL - 1});
  step(0.3);
  the<ViewManager>().open("HeroLunhuiView");
  dropTips(*this);
  press("HeroLunhuiView", "btnDh");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"英雄达到80级才能兑换"});
}

TEST_F(Samsaras, onlyNewTiersAreAnnounced) {
  const auto rise = [&](i64 from) {
    set(OfHero, SAMSARA_LEVEL, from);
    set(OfHero, SAMSARA_EXP, 1000000);
    send<c2s::up_hero_samsara_level>();
    step(0.3);
    const bool shown = the<ViewManager>().isOpened("LunhuiSucView");
    the<ViewManager>().close("LunhuiSucView");
    return shown;
  };
  EXPECT_FALSE(rise(5));
  EXPECT_TRUE(rise(6));  // six levels are a tier, so level 7 begins a new one
  EXPECT_FALSE(rise(7));
}
TEST_F(Samsaras, levelsAreCalledByTierAndStar) {
  EXPECT_EQ(getLunhuiLevelName(8), "2重承境");
  EXPECT_EQ(getLunhuiLevelName(0), "0重生境");
}

TEST_F(Samsaras, samsaraOfOtherPlayersIsKept) {
  constexpr i64 other = 4711, place = 1;
  const auto types = getSamsaraAddition(place, Mage)->attri_types;
  const i64 own = the<LunhuiController>().getLunhuiLevel();
  const auto sendRecasts = [&](i64 player, const List& attributes, const List& values) {
    server(s2c::samsara_addition_info{
        .role_id = player, .level = 8, .pos = place, .attr_type = attributes, .attr_value = values, .pos_lock = 1});
  };
  sendRecasts(other, {types[0]}, {70});
  const auto& samsara = the<LunhuiController>();
  EXPECT_EQ(samsara.getOtherLunhuilevel(other), 8);
  EXPECT_EQ(samsara.getOtherLunhuilevel(other, OfHero), 0);  // the hero's level is stored separately
  EXPECT_TRUE(samsara.getOtherLockState(other, place));
  EXPECT_FALSE(samsara.getOtherLockState(other, 2));
  EXPECT_EQ(samsara.getOtherChongzhuAttTab(other, place, Mage).front().value, 70);
  EXPECT_EQ(samsara.getLunhuiLevel(), own);
  const auto mine = [] { return SamsaraRecast::linesOf(myself().told<SamsaraRecasts>().of(OfPlayer), place, Mage).front().value; };
  EXPECT_EQ(mine(), 0);
  sendRecasts(the<MainPlayData>().playerId, {types[0]}, {70});
  EXPECT_EQ(mine(), 70);
  sendRecasts(the<MainPlayData>().playerId, {}, {});
  EXPECT_EQ(mine(), 0);
}

TEST_F(Samsaras, bossesLeavePiecesForAllPlaces) {
  constexpr i64 greed = 20410201, field = 105;
  std::set<i64> places;
  for (int times = 0; times < 200; ++times) {
    World(session()).fight(field, std::array{Foes{greed}});
    World(session()).beatFoes(deadly);
    for (auto& drop : session().character.temporary<WorldState>().drops)
      if (getNewItemType(drop.info.item_type) == ITEM_SORT_SAMSARA) places.insert(getEquipPosByItemType(drop.info.item_type));
  }
  EXPECT_EQ(places, (std::set<i64>{1, 2, 3, 4, 5, 6}));
}

/// The first press on a place unlocks it, and the next one puts on the best piece that the hero can already wear.
TEST_F(Samsaras, placeIsUnlockedAndFilled) {
  Belongings own(session());
  own.give(pieceOfHero(1));
  own.give(pieceOfHero(3));  // this piece needs samsara of the third tier
  set(OfHero, SAMSARA_LEVEL, 1);
  constexpr i64 badgeOfHero = 100372100;
  EXPECT_TRUE(the<RedDotManager>().isRedById(badgeOfHero));

  the<ViewManager>().open("HeroLunhuiView");
  const auto pressTwice = [&] {  // so quickly that the server would refuse the second touch
    dropTips(*this);
    click("HeroLunhuiView", "places.0");
    press("HeroLunhuiView", "places.0");
    EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{});
  };
  pressTwice();
  EXPECT_TRUE(now(OfHero).places[0].unlocked);
  pressTwice();
  EXPECT_EQ(now(OfHero).places[0].worn.item_type, pieceOfHero(1));

  step(2);  // until the gains have been announced
  dropTips(*this);
  press("HeroLunhuiView", "places.2");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"轮回2重开启"});
}
TEST_F(Samsaras, recastsRaiseAPieceForCoinsAndStones) {
  goToTown();  // elsewhere, the hero kills monsters, whose coins would count
  wearFirstPieceOfHero();
  const i64 coins = myself().owned(GoldCoin);
  const i64 stones = myself().owned(LunhuiConst::x_cost_item_type);
  the<ViewManager>().open("HeroLunhuiEquipeView");
  constexpr i64 recasts = 2, price = 1000;
  for (i64 n = 0; n < recasts; ++n) press("HeroLunhuiEquipeView", "btn_spirte_injection");
  EXPECT_EQ(myself().owned(GoldCoin), coins - recasts * price);
  EXPECT_EQ(myself().owned(LunhuiConst::x_cost_item_type), stones - recasts);

  // Each recast adds 1/50 of the limits, which are 10000 and 20000. The page shows the sum, and behind it what the last recast has added.
  const auto line = recastOfHero().lines.front();
  EXPECT_EQ(std::pair(line.value, line.value2), std::pair(i64(400), i64(800)));
  EXPECT_EQ(plainText(text("HeroLunhuiEquipeView", "attributeList.0.attrValue")), "400-800  200-400");
}
TEST_F(Samsaras, laterRecastsTakeMoreStones) {
  wearFirstPieceOfHero();
  for (auto [recastsBefore, stones] : {std::pair<i64, i64>{9, 1}, {10, 2}, {29, 2}, {30, 3}}) {
    constexpr i64 place = 1;
    set(OfHero, SamsaraKey(SAMSARA_RECASTS + place), recastsBefore);
    EXPECT_EQ(recastOfHero().cost().need, stones) << recastsBefore;
  }
}
TEST_F(Samsaras, pieceToRecastIsInSight) {
  for (i64 place = 1; place <= LunhuiConst::EQUIP_MAX_POS; ++place) {
    const i64 piece = getTheLegendEquipIdByRules(ITEM_SORT_SAMSARA, place, 1, playerOf(session()));
    Belongings(session()).put({.item_type = piece, .grid = place, .package_type = PACKAGE_TYPE_SAMSARA});
    if (place == LunhuiConst::EQUIP_MAX_POS) continue;  // only the last piece can still be recast
    const auto row = getSamsaraAddition(place, Warrior);
    const List full(row->final_attri_value.begin(), row->final_attri_value.end());
    server(s2c::samsara_addition_info{.role_id = the<MainPlayData>().playerId,
                                      .level = 1,
                                      .pos = place,
                                      .attr_type = {row->attri_types.begin(), row->attri_types.end()},
                                      .attr_value = full,
                                      .pos_lock = 1});
  }
  step(0.2);
  the<ViewManager>().open("LunhuiEquipeView");
  EXPECT_GT(widget("LunhuiEquipeView", "lv1").scrolling->offset, 0);
}
/// If a piece could be worn earlier, it would disappear from the bag while its page still shows a lock.
TEST_F(Samsaras, pieceNeedsAnUnlockedPlaceAndItsLevel) {
  constexpr i64 place = 3, levelOfTier2 = 7, levelOfTier3 = 13;
  goToTown();
  const auto pieceOf = [&](i64 tier) { return getTheLegendEquipIdByRules(ITEM_SORT_SAMSARA, place, tier, playerOf(session())); };
  const auto refusal = [&] {  // tries to put on the piece in the bag, and returns why the server refuses; "" if it doesn't
    dropTips(*this);
    const Item piece = getItemsByEquipType(ITEM_SORT_SAMSARA).front();
    const bool isOffered = wearableNow(piece).package.has_value();
    const bool canBeWorn = bool(mayWear(myself(), OfPlayer, piece));
    EXPECT_EQ(isOffered, canBeWorn) << "a piece that can't be worn must not be offered";
    send<c2s::put_on_equip>(piece.item_id, i64(PACKAGE_TYPE_SAMSARA), place);
    step(0.3);
    const auto tips = tipsSeen(*this);
    const bool isWorn = now(OfPlayer).places[place - 1].worn.item_type != 0;
    return isWorn ? "" : tips.at(0);
  };
  Belongings(session()).give(pieceOf(2));
  set(OfPlayer, SAMSARA_LEVEL, levelOfTier2 - 1);
  EXPECT_EQ(refusal(), "轮回未达到2重");
  set(OfPlayer, SAMSARA_LEVEL, levelOfTier2);
  EXPECT_EQ(refusal(), "轮回修罗道尚未解锁");
  samsaraSides[OfPlayer].unlock(place);
  step(0.3);
  EXPECT_EQ(refusal(), "");

  // A piece that has waited in the bag is offered once its level is reached.
  Belongings(session()).give(pieceOf(3));
  set(OfPlayer, SAMSARA_LEVEL, levelOfTier3 - 1);
  set(OfPlayer, SAMSARA_EXP, 1000000);
  the<ViewManager>().forgetWaiting();  // drops earlier offers
  the<ViewManager>().close("ChangeTipView");
  samsaraSides[OfPlayer].rise();
  step(0.3);
  the<ViewManager>().close("LunhuiSucView");
  ASSERT_TRUE(comes("ChangeTipView"));
  EXPECT_EQ(plainText(text("ChangeTipView", "name")), getItemName(pieceOf(3)));
}
/// The player wears a piece, and has a second one of the same kind in the bag, which only the hero could use. If the player wants to put it
/// on before the hero may wear it, a question must say why that has to wait.
TEST_F(Samsaras, pieceForTheHeroSaysWhyItMustWait) {
  constexpr i64 maleWarrior = 11, place = 1;
  goToTown();
  send<c2s::resel_hero>(maleWarrior);  // so that the player's pieces suit the hero, too
  step(0.3);
  set(OfPlayer, SAMSARA_LEVEL, 1);
  const i64 piece = getTheLegendEquipIdByRules(ITEM_SORT_SAMSARA, place, 1, playerOf(session()));
  Belongings own(session());
  own.put({.item_type = piece, .grid = place, .package_type = PACKAGE_TYPE_SAMSARA});
  samsaraSides[OfPlayer].unlock(place);
  own.give(piece);
  step(0.3);

  const Item second = getItemsByEquipType(ITEM_SORT_SAMSARA).front();
  the<TipController>().showItemCommTips(second);
  click("ItemTipView", "btnRight");  // puts it on
  const std::string question = plainText(text("QuestionView", "lab"));
  EXPECT_TRUE(question.starts_with("英雄轮回未达到1重，还不能穿戴。")) << question;
}
TEST_F(Samsaras, newJobKeepsWhatWasRecast) {
  constexpr i64 place = 1, least = 400, most = 800;
  auto& recasts = session().character.part<SamsaraRecasts>().of(OfHero);
  const auto attack = getSamsaraAddition(place, heroOf(session()).job)->attri_types;
  recasts.set(SamsaraRecasts::keyOf(place, attack[0]), least);
  recasts.set(SamsaraRecasts::keyOf(place, attack[1]), most);
  for (const i64 job : {Taoist, Warrior, Mage}) {
    send<c2s::resel_hero>(lookOf({job, Male}));
    step(0.3);
    const auto line = SamsaraRecast::linesOf(myself().told<SamsaraRecasts>().of(OfHero), place, job).front();
    EXPECT_EQ(std::pair(line.value, line.value2), std::pair(least, most)) << job;
  }
}
