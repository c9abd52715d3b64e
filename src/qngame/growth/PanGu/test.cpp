#include "core/ui/reddot.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "playing.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/growth/PanGu/GodPower.h"
#include "qngame/growth/PanGu/GodSouls.h"
#include "qngame/growth/PanGu/PanGuController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/BagController.h"
#include "seen.h"

namespace {
struct GodPowers : Playing {
  GodPowers() { login(Warrior, 300); }
};
constexpr i64 pill = 60036801;  // raises god power
}  // namespace

TEST_F(GodPowers, godPowerNeedsPillsAndSamsara) {
  const auto& power = the<PanGuController>();
  constexpr i64 badge = 100630000;
  const auto press = [&] {
    send<c2s::up_god_power_lv>();
    step(2);
    return power.getSlLevel();
  };
  Belongings(session(), Belongings::Silent).give(pill, 10);
  Belongings(session()).tellAll();  // sends the whole bag, whose items no popup announces or offers
  step(1);
  EXPECT_EQ(press(), 0);  // the samsara level is too low
  EXPECT_FALSE(the<RedDotManager>().isRedById(badge));
  setModule(session(), MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, 1);
  step(2);
  EXPECT_TRUE(the<RedDotManager>().isRedById(badge));
  const double harm = the<MainHeroData>().attributes[Attr::damage_deepen];
  EXPECT_EQ(press(), 1);
  EXPECT_GT(the<MainHeroData>().attributes[Attr::damage_deepen], harm);  // the skill of god power has raised it
  EXPECT_EQ(press(), 2);
  EXPECT_EQ(press(), 2);  // refused: 3 + 4 of 10 pills are used up, and the next level costs 5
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
  for (i64 held = 0; held != own.count(pill); step(0.1)) {
    held = own.count(pill);
    send<c2s::up_god_power_lv>();
  }
  EXPECT_LT(own.count(pill), ofTheWeek / 10);
}
/// Events and packs bring pills every week, so god power must have enough levels for all of them.
TEST_F(GodPowers, freePillsOfSevenWeeksCanBeUsed) {
  constexpr i64 found = 26000;
  setModule(session(), MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, 7);
  Belongings own(session());
  own.give(pill, found);
  for (i64 held = 0; held != own.count(pill); step(0.1)) {
    held = own.count(pill);
    send<c2s::up_god_power_lv>();
  }
  EXPECT_LT(own.count(pill), found / 10);
}
TEST_F(GodPowers, soulsNeedGodPower) {
  const auto first = [] { return GodSouls({myself()}, GodSouls::kinds[0]).steps.front(); };
  constexpr i64 blood = 60036701;
  Belongings(session(), Belongings::Silent).give(blood, 500);
  Belongings(session()).tellAll();  // sends the whole bag, whose items no popup announces or offers
  step(0.5);
  the<ViewManager>().open("PanGuShenHunChildView_2");
  const auto press = [&] {
    click("PanGuShenHunChildView_2", "btnFusion");
    step(0.5);
  };
  press();
  EXPECT_EQ(first().level, 1);  // the soul is made and worn at once
  the<ViewManager>().close("PanGuShenHunChildView_2");
  the<ViewManager>().open("PanGuShenHunChildView_2");
  click("PanGuShenHunChildView_2", "list1.0");  // the soul that was just made: the page may have chosen another one
  step(3);
  tipsSeen(*this);
  press();
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"盘古神力等级不足"});
  EXPECT_NE(text("PanGuShenHunChildView_2", "lab_req2").find("0阶/1阶"), std::string::npos);
  setModule(session(), MODULE_TYPE_GOD_POWER, GOD_POWER_LEVEL, 1);
  step(0.5);
  press();
  EXPECT_EQ(first().level, 2);
}
/// A hunter's bag is mostly full, and these pieces must fit in all the same.
TEST_F(GodPowers, bloodBearersLeaveTheCreatorsArmour) {
  constexpr i64 common = 1011030, bearer = 7210200;
  const auto armour = [] { return the<BagController>().getItemCount(getTheLegendEquipIdByRules(ITEM_SORT_PG_SZ, POSITION_ARMOR, 1)); };
  Belongings own(session());
  while (own.freeCell()) own.give(common);
  for (int n = 0; n < 2; ++n)
    for (auto* kill : OnKill::inOrder()) kill->tell(session(), bearer);
  step(0.5);
  EXPECT_EQ(armour(), 1);  // only the armour, as the player already wears the weapon
}
TEST_F(GodPowers, pageShowsThePieceWithoutItsWearer) {
  the<ViewManager>().open("PanGuEquipChildView_3");
  const auto iconIn = [&](const std::string& place) { return std::string(widget("PanGuEquipChildView_3", place).child("icon").picture); };
  for (const auto cell : {"equipList.0", "equipList.1", "equipList.2"}) {  // weapon, clothes, hat
    click("PanGuEquipChildView_3", cell);
    const std::string icon = iconIn(::text("%s.icon", cell));
    EXPECT_FALSE(icon.empty()) << cell;
    const List worn = effects("PanGuEquipChildView_3", "imgeff");  // empty if there are no pictures for the effect
    for (const i64 look : worn) EXPECT_TRUE(hasPictures(look)) << cell;
    EXPECT_EQ(iconIn("imgeff"), worn.empty() ? icon : "") << cell;
  }
}
