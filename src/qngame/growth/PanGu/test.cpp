#include "core/ui/reddot.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "platform/os/files.h"
#include "playing.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/growth/PanGu/GodPower.h"
#include "qngame/growth/PanGu/GodSouls.h"
#include "qngame/growth/PanGu/PanGuController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/BagController.h"
#include "seen.h"

namespace {
constexpr i64 pill = 60036801;  // raises god power
struct GodPowers : Playing {
  GodPowers() { login(Warrior, 300); }
  /// Raises god power for as long as that uses up pills. Returns how many are left.
  i64 countPillsLeftAfterUse() {
    Belongings own(session());
    i64 before = 0;
    do {
      before = own.count(pill);
      send<c2s::up_god_power_lv>();
      step(0.1);
    } while (own.count(pill) != before);
    return own.count(pill);
  }
};
}  // namespace

TEST_F(GodPowers, godPowerNeedsPillsAndSamsara) {
  const auto& power = the<PanGuController>();
  constexpr i64 badge = 100630000;
  const auto levelAfterPress = [&] {
    send<c2s::up_god_power_lv>();
    step(2);
    return power.getSlLevel();
  };
  Belongings(session(), Belongings::Silent).give(pill, 10);
  Belongings(session()).tellAll();  // sends the whole bag, whose items no popup announces or offers
  step(1);
  EXPECT_EQ(levelAfterPress(), 0);  // the samsara level is too low
  EXPECT_FALSE(the<RedDotManager>().isRedById(badge));
  setModule(session(), MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, 1);
  step(2);
  EXPECT_TRUE(the<RedDotManager>().isRedById(badge));
  const double harm = the<MainHeroData>().attributes[Attr::damage_deepen];
  EXPECT_EQ(levelAfterPress(), 1);
  EXPECT_GT(the<MainHeroData>().attributes[Attr::damage_deepen], harm);  // the skill of god power has raised it
  EXPECT_EQ(levelAfterPress(), 2);
  EXPECT_EQ(levelAfterPress(), 2);  // refused: 3 + 4 of 10 pills are used up, and the next level costs 5
  EXPECT_EQ(power.getThePanGuJieAndStar(), (TierStar{1, 2}));
}

/// Players who get pills for payments must be able to use them soon: after four days, samsara must be high enough for a week's pills.
TEST_F(GodPowers, pillsFromAWeekOfPaymentsCanBeUsed) {
  constexpr i64 ofTheWeek = 3800, exchanges = 5, levels = 7;
  const auto level = [&](ModuleType type, i64 key) { return moduleValue(session(), type, key); };
  Belongings own(session());
  own.give(YuanBao, 1000000);
  own.give(pill, ofTheWeek);
  for (int day = 0; day < 4; ++day) {
    for (int n = 0; n < exchanges; ++n) send<c2s::exchange_samsara_exp>();
    for (int n = 0; n < levels; ++n) send<c2s::up_samsara_level>();
    step(0.3);
    getServer().calendar.ahead += Time::day;
    getServer().sendCalendar();
    step(0.3);
  }
  EXPECT_GE(level(MODULE_TYPE_SAMSARA, SAMSARA_LEVEL), levels);
  EXPECT_LT(countPillsLeftAfterUse(), ofTheWeek / 10);
}
/// Events and packs bring pills every week, so god power must have enough levels for all of them.
TEST_F(GodPowers, freePillsOfSevenWeeksCanBeUsed) {
  constexpr i64 found = 26000;                                  // in seven weeks
  setModule(session(), MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, 7);  // enough for all levels of god power
  Belongings(session()).give(pill, found);
  EXPECT_LT(countPillsLeftAfterUse(), found / 10);
}
/// With enough blood, anybody can make a soul. To raise it, the player also needs god power.
TEST_F(GodPowers, soulsNeedGodPower) {
  constexpr auto page = "PanGuShenHunChildView_2";
  constexpr i64 blood = 60036701;
  const auto levelOfFirstSoul = [] { return GodSouls({myself()}, GodSouls::kinds[0]).steps.front().level; };
  const auto press = [&] {
    click(page, "btnFusion");
    step(0.5);
  };
  Belongings(session(), Belongings::Silent).give(blood, 500);
  Belongings(session()).tellAll();  // sends the whole bag, whose items no popup announces or offers
  step(0.5);
  the<ViewManager>().open(page);
  press();
  EXPECT_EQ(levelOfFirstSoul(), 1);

  the<ViewManager>().close(page);
  the<ViewManager>().open(page);
  click(page, "list1.0");  // chooses the first soul, since the page may have gone on to another one
  step(3);
  dropTips(*this);
  press();
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"盘古神力等级不足"});
  EXPECT_NE(text(page, "lab_req2").find("0阶/1阶"), std::string::npos);

  setModule(session(), MODULE_TYPE_GOD_POWER, GOD_POWER_LEVEL, 1);
  step(0.5);
  press();
  EXPECT_EQ(levelOfFirstSoul(), 2);
}
/// Monsters that drop the creator's blood also drop those of the creator's arms that the player lacks. The login has given the player the
/// weapon, so the first monster drops the armour, and the second one nothing. The armour must come even into a full bag.
TEST_F(GodPowers, bloodBearersDropOnlyTheArmsThatThePlayerLacks) {
  constexpr i64 common = 1011030, bloodBearer = 7210200;
  const auto armour = [] { return the<BagController>().getItemCount(getTheLegendEquipIdByRules(ITEM_SORT_PG_SZ, POSITION_ARMOR, 1)); };
  Belongings own(session());
  while (own.freeCell()) own.give(common);
  for (int bearers = 0; bearers < 2; ++bearers)
    for (auto* kill : OnKill::inOrder()) kill->tell(session(), bloodBearer);
  step(0.5);
  EXPECT_EQ(armour(), 1);
}
/// The page shows the chosen piece by an effect, in which somebody wears it. Without pictures, the effect would show a wrong sword.
TEST_F(GodPowers, pageShowsAPieceByItsIconIfItsEffectHasNoPictures) {
  constexpr std::string_view page = "PanGuEquipChildView_3";
  constexpr i64 clothesOnMan = 101021691;
  Files::write(the<Files>().getWritablePath() / ::text("package/effect/%s.png", clothesOnMan), "");
  the<ViewManager>().open(page);
  for (const auto cell : {"equipList.0", "equipList.2", "equipList.1"}) {  // weapon, hat, clothes
    click(page, cell);
    const List playing = effects(page, "imgeff");
    for (const i64 effect : playing) EXPECT_TRUE(hasPictures(effect)) << cell;
    EXPECT_EQ(widget(page, "imgeff").child("gloabItem").visible, playing.empty()) << cell;
  }
  EXPECT_EQ(effects(page, "imgeff"), List{clothesOnMan});
}
