/*
 * Plays through skins and footprints with a client and a local server: the tests send messages or
 * click on pages, let time pass with step(), and then compare what the client shows or knows. Most
 * of them log in first and give the player the money or items that the skins cost. The waits
 * matter, since an answer must come back before the client's state can be compared.
 */
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "platform/os/files.h"
#include "playing.h"
#include "qngame/growth/Hero/HeroController.h"
#include "qngame/growth/Herohuanhuo/HeroSkins.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "seen.h"

namespace {
struct HeroLooks : Playing {};
}  // namespace

TEST_F(HeroLooks, heroShowsOnlyActivatedSkins) {
  login(Warrior, 300);
  // Looks the body up anew at each call, so that it can be compared before and after a change.
  const auto body = [] { return the<RoleController>().dealTheNeedViewData(the<MainHeroData>().playerId)->bodyId; };
  constexpr i64 skin = 101, look = 2;
  const i64 clothes = body();
  const i64 wanted = ShownSkin{skin, look}.model();
  ASSERT_NE(clothes, wanted);
  // Sends the request without the page, whose boxes stay hidden until the skin has a level, so
  // that the server itself has to refuse it.
  send<c2s::set_cur_hero_skin>(skin, look, true);
  step(0.5);
  EXPECT_EQ(body(), clothes);  // the skin isn't activated yet
  the<ViewManager>().open("HerohuanhuoView");
  click("HerohuanhuoView", "btnPutOn");  // activates the skin
  step(0.5);
  click("HerohuanhuoView", "cb_check2");  // shows its second look
  step(0.5);
  EXPECT_EQ(body(), wanted);
  EXPECT_TRUE(widget("HerohuanhuoView", "cb_check2").checked);
  const auto& hero = the<MainHeroData>();
  EXPECT_EQ(the<SceneController>().getActorSo(hero.playerId)->getBodyModelId(), lookOfClothes(wanted, hero.sex, hero.job))
      << "the hero must look as on the page";
  // The box of the look that is worn already asks to take it off, so the second click brings the
  // clothes back.
  click("HerohuanhuoView", "cb_check2");
  step(0.5);
  EXPECT_EQ(body(), clothes);
}
TEST_F(HeroLooks, thePlayerWearsSkinsOverClothesAndWeapon) {
  login(Warrior, 300);
  const auto& me = the<MainPlayData>();
  const auto look = [&] {
    const auto shown = the<RoleController>().dealTheNeedViewData(me.playerId);
    return std::pair(shown->bodyId, shown->weaponId);
  };
  // What the player wears without skins, to compare with after the refusal and after the clothes
  // are taken off.
  const auto own = look();
  constexpr i64 clothes = 1001, weapon = 2001, first = 1;
  const auto wear = [&](i64 skin, bool on) {
    send<c2s::set_cur_skin>(skin, first, on);
    step(0.3);
  };
  wear(clothes, true);
  EXPECT_EQ(look(), own) << "a skin must be bought first";
  Belongings(session()).give(Badge, 20000);
  for (const i64 skin : {clothes, weapon}) {
    send<c2s::up_skin>(skin);
    step(0.3);
    wear(skin, true);
  }
  const std::pair<i64, i64> inSkins{1021900, 1011350};
  EXPECT_EQ(look(), inSkins);
  step(1.5);
  EXPECT_EQ(the<SceneController>().getActorSo(me.playerId)->getBodyModelId(), lookOfClothes(inSkins.first, me.sex, me.job));
  wear(clothes, false);
  // Only the body returns to the clothes. The weapon keeps its skin, because the server holds one
  // worn skin for each type.
  EXPECT_EQ(look(), std::pair(own.first, inSkins.second));
}
TEST_F(HeroLooks, aStoneThatNoSkinTakesAnyMoreIsSoldWithAWarning) {
  constexpr i64 stone = 60063002, levels = 5, stonesForAll = 300;
  login(Warrior, 300);
  Belongings(session()).give(stone, stonesForAll);
  const auto warning = [&] {
    the<TipController>().showQuickBuyTips(stone, 1);
    return plainText(text("QuickBuyView", "doubt"));
  };
  // Skins can still be raised with the stone at this point, so there must be no warning.
  EXPECT_EQ(warning(), "");
  // Ten raises, five for each of the two skins, bring both to their last level, after which the
  // stone has no use.
  for (const i64 skin : {101, 102})
    for (i64 level = 0; level < levels; ++level) send<c2s::up_hero_skin>(skin);
  step(0.2);
  EXPECT_EQ(warning(), ofNoUse);
}
/// When the player turns back from the page of skins to another tab, the figure there must wear the new skin, too.
TEST_F(HeroLooks, aSkinShowsAtOnceOnAllTabs) {
  constexpr i64 heroSkin = 60063002;
  login(Warrior, 300);
  Belongings(session()).give(Badge, 400000);
  Belongings(session()).give(heroSkin, 100);
  struct Tab {
    SysConfig window;
    int number;
    std::string_view page, figure;
  };
  const Tab tabs[] = {{SYS_ROLE, 1, "RoleNormalEquipPage", "roleImg"},
                      {SYS_ROLE, 3, "RoleMetemView", "figure"},
                      {SYS_HERO, 1, "HeroNormalEquipPage", "roleImg"},
                      {SYS_HERO, 3, "HeroMetemView", "figure"},
                      {SYS_HERO, 4, "HeroRealmView", "roleNode"}};
  const std::string file = the<Files>().getWritablePath() / "figure.png";
  for (auto& tab : tabs) {
    const bool hero = tab.window == SYS_HERO;
    const std::string_view wardrobe = hero ? "HerohuanhuoView" : "RoleSkinView";
    // Opens the tab and returns the bytes of a picture of its figure, so that two looks can be
    // compared without knowing what they should show.
    const auto look = [&] {
      TransportUtil::go(tab.window, tab.number);
      step(1);
      EXPECT_TRUE(the<Screen>().savePicture(file, &widget(tab.page, tab.figure)));
      return *Files::readAt(file);
    };
    const auto before = look();
    // Two pictures without a change between them must be equal. If the figure were animated, the
    // later difference would prove nothing.
    ASSERT_EQ(look(), before) << tab.page << " moves by itself";
    TransportUtil::go(tab.window, hero ? 5 : 4);
    // The box is visible only for a skin with a level, so a hidden one means that the skin must be
    // activated first.
    if (!widget(wardrobe, "cb_check").visible) click(wardrobe, "btnPutOn");  // activates the skin
    step(0.5);
    // The tabs of one owner share the skin's state, so a later round may start with the skin on.
    // Either direction must change the picture.
    click(wardrobe, "cb_check");  // puts it on, or takes it off
    step(0.5);
    EXPECT_NE(look(), before) << tab.page;
  }
}
/// The player pays for skins with money, the hero with an item.
TEST_F(HeroLooks, aSkinNamesTheWaysToWhatItCosts) {
  login(Warrior, 300);
  constexpr i64 heroSkin = 60063002;
  for (auto [window, tab, page, price] :
       {std::tuple(SYS_ROLE, 4, "RoleSkinView", i64(Badge)), {SYS_HERO, 5, "HerohuanhuoView", heroSkin}}) {
    TransportUtil::go(window, tab);
    // Opens the list of ways to get the price, whose title must name the money or the item that
    // this page takes.
    click(page, "getPic");
    EXPECT_EQ(text("GetWayView", "name"), getItemNameTxt(price));
    the<ViewManager>().close("GetWayView");
  }
}
TEST_F(HeroLooks, footprintsGrowWithEachKillThatCounts) {
  login(Mage, 300);
  constexpr i64 ofBosses = 3001, ofOverlords = 3003, monster = 1020001, boss = 1050200, overlord = 2050300;
  const auto kill = [this](i64 id) {
    // Tells the handlers of kills directly, in their order, so no fight is needed.
    for (auto* each : OnKill::inOrder()) each->tell(session(), id);
    step(0.3);
  };
  // A reference, so each call of strength() reads the attributes as they are by then.
  const auto& has = the<MainPlayData>().attributes;
  const auto strength = [&] { return std::pair(has[Attr::boss_holy_atk], has[Attr::matk_max]); };
  kill(overlord);  // doesn't count, since the player has no footprints yet
  Belongings(session()).give(Badge, 150000);
  for (const i64 footprint : {ofBosses, ofOverlords}) send<c2s::up_skin>(footprint);
  step(0.5);
  // Taken after both footprints are activated, so the cases below measure only what the kills add.
  const auto [cutting, attack] = strength();
  struct Case {
    i64 killed;
    double cutting, attack;  // the gains of all kills so far
  };
  // The sums run on from case to case: the monster adds nothing, the boss counts only for 3001 and
  // adds 10 cutting, and the overlord counts for both, which makes 20 cutting and 20 attack.
  for (auto& c : {Case{monster, 0, 0}, {boss, 10, 0}, {overlord, 20, 20}}) {
    kill(c.killed);
    EXPECT_EQ(strength(), std::pair(cutting + c.cutting, attack + c.attack)) << c.killed;
  }
  constexpr i64 most = 6000;
  // Puts the counter at its limit at once instead of killing thousands of bosses. One more kill
  // must leave it at 6000.
  setModule(session(), MODULE_TYPE_SKIN, FOOTPRINT_KILLS + ofBosses, most);
  kill(boss);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_SKIN, FOOTPRINT_KILLS + ofBosses), most);
}
TEST_F(HeroLooks, aTableOfSkinsWithoutPricesLetsThePlayerIn) {
  // The table is replaced before the login, and has only the columns id, type and look.
  the<ConfigManager>().replace("SkinData", "id:i+\ttype:i\tlook:l\n1001\t2\t1021900\n");
  login(Warrior, 300);
  step(1.5);
  EXPECT_TRUE(the<SceneController>().getMainPlayerSo());
  // Takes the errors out of the list while counting them.
  EXPECT_EQ(std::exchange(errors(), {}).size(), 1u) << "the fault is reported once";
}
TEST_F(HeroLooks, heroOfANewJobGetsItsAttributes) {
  login(Warrior, 300);
  const auto attack = [this] { return text("HerohuanhuoView", "lv3.1.attrname"); };
  the<ViewManager>().open("HerohuanhuoView");
  ASSERT_NE(attack().find("魔法攻击"), std::string::npos);  // the hero is a mage at first
  // The page stays open while the hero turns from mage to warrior, so it must change its rows by
  // itself, from magic to physical attack.
  the<HeroController>().reselect(lookOf({Warrior, Male}));
  step(0.5);
  EXPECT_NE(attack().find("物理攻击"), std::string::npos) << attack();
}
