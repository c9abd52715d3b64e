#include "closeall.h"
#include "core/ui/reddot.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "othertables.h"
#include "platform/widget/layout.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "presses.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/StripDots.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/MainTown.h"
#include "seen.h"
#include "veteran.h"

namespace {
struct Page {
  const GrowthRules& rules;
  const GrowthKind& kind;
  std::vector<Step> getSteps() const { return rules.getSteps(myself(), kind); }
};
std::vector<Page> getPages() {
  std::vector<Page> all;
  for (auto* rules : GrowthRules::inOrder())
    for (auto* kind : rules->kinds) all.push_back({*rules, *kind});
  return all;
}
struct Growth : Playing, testing::WithParamInterface<void (*)(TestClient&)> {
  /// Begins with a new character, so that no page depends on what the one before it has left.
  void begin() {
    restart();
    getServer().character = Character();
    GetParam()(*this);
    World(session()).enterMap(mainTown);  // where nobody attacks
    emptyBag(session());
    step(0.5);
  }
  void endow(const std::vector<Step>& steps) {
    for (auto& s : steps)
      for (auto& demand : s.demands)
        if (demand.itemtype) Belongings(session()).give(demand.itemtype, 10 * demand.need);
    step(2);  // until the badges have been judged again
  }
  void impoverish(const std::vector<Step>& steps) {
    Belongings own(session());
    for (auto& s : steps)
      for (auto& demand : s.demands)
        if (const i64 type = demand.itemtype) EXPECT_TRUE(own.pay({{type, isMoney(type) ? own.money(Money(type)) : own.count(type)}}));
    step(2);  // until the badges have been judged again
  }
  static i64 power() { return the<MainPlayData>().fight + the<MainHeroData>().fight; }
  /// The tips in sight, except those about gains, successes and reached goals.
  std::vector<std::string> refusals() {
    auto tips = tipsSeen(*this);
    std::erase_if(tips, [](auto& tip) {
      return std::ranges::any_of(std::array{" +", "成功", "提升", "已完成"}, [&](auto word) { return tip.find(word) != tip.npos; });
    });
    return tips;
  }
  static bool wasCostTaken(const Step& step) {
    return std::ranges::all_of(step.demands, [](auto& d) { return !d.itemtype || myself().owned(d.itemtype) == d.have - d.need; });
  }
  /// Expects that one thing has risen by one level, and cost what its page had said.
  static void expectOneRaised(const std::vector<Step>& before, const std::vector<Step>& after) {
    ASSERT_EQ(after.size(), before.size());
    i64 raised = 0;
    for (size_t i = 0; i < after.size(); ++i) {
      raised += after[i].level - before[i].level;
      EXPECT_TRUE(after[i].level == before[i].level || wasCostTaken(before[i]));
    }
    EXPECT_EQ(raised, 1);
  }
  /// Presses the button, and agrees if the game asks whether to go on, as it does before large costs.
  void press(std::string_view view, const Widget& button) {
    click(view, button.name);
    for (auto [question, yes] : {std::pair("QuestionView", "btnFirst"), {"LegendTuLongCL", "btn_dz"}})
      if (isOpen(question)) click(question, yes);
    step(0.3);
  }
  static const Widget* litButton(std::string_view view) { return findLit(the<ViewManager>().getOpenedUI(view)->root()); }
  /// Takes one step by the button that flashes, and returns the button for the next one; null if success is a matter of luck.
  const Widget* raiseOnce(const Page& page) {
    const auto view = page.kind.view;
    const auto before = page.getSteps();
    const i64 powerBefore = power();
    const Widget* button = litButton(view);
    EXPECT_TRUE(button) << "no button flashes, although something can be raised";
    if (!button) return nullptr;
    press(view, *button);
    const auto tips = refusals();

    const bool isFurtherBlessing = view.ends_with("LuckyView") && before.front().level;  // only the first one always succeeds
    const bool hasFailed = tips == std::vector<std::string>{"<font color = '#ff0505'>升级失败</font>"};
    const bool isMatterOfLuck = isFurtherBlessing || hasFailed;
    if (isMatterOfLuck) {
      EXPECT_TRUE(std::ranges::any_of(before, wasCostTaken));
      return nullptr;
    }
    EXPECT_EQ(tips, std::vector<std::string>());
    const auto after = page.getSteps();
    // An artifact that awakes stays at level 0.
    const bool hasWoken = view == "LingbaoView" && std::ranges::equal(before, after, {}, &Step::level, &Step::level);
    if (hasWoken)
      EXPECT_TRUE(std::ranges::any_of(before, wasCostTaken));
    else
      expectOneRaised(before, after);
    const bool changesAttributes = !std::ranges::equal(before, after, {}, &Step::attrId, &Step::attrId);
    const bool mayRaiseUnworn = view == "LegendTLsynthesis";  // a piece in the bag gives no power
    if (changesAttributes && !mayRaiseUnworn) EXPECT_GT(power(), powerBefore);
    closeAllBut(view);                  // closes popups that celebrate the success
    if (!isOpen(view)) return nullptr;  // some pages close to make room for what they have raised
    const bool isAtTop = !button->isUsable();
    if (button->isShown() && !isAtTop) return button;
    const bool canRiseFurther = std::ranges::any_of(after, &Step::invites);  // if not, a lit button is for something else
    return canRiseFurther ? litButton(view) : nullptr;
  }
  enum Row { First, Last };  // the first or the last row whose step can be taken
  /// Finds the list that has a row for each step, and returns its row `index`; null if there is no such list, or the row takes no touch.
  static const Widget* findRow(const Widget& w, size_t steps, size_t index) {
    if (w.kind == Widget::Kind::List && w.children.size() == steps && w.children[index]->clicked) return w.children[index].get();
    for (auto& child : w.children)
      if (const auto* row = child->visible ? findRow(*child, steps, index) : nullptr) return row;
    return nullptr;
  }
  /// Touches a row, then the button that flashes. Returns the place of what has risen; nothing if that can't be done on this page.
  std::optional<i64> raisedByRow(const Page& page, Row which) {
    begin();
    endow(page.getSteps());
    const auto before = page.getSteps();
    std::vector<size_t> ready;
    for (size_t i = 0; i < before.size(); ++i)
      if (before[i].invites()) ready.push_back(i);
    if (ready.size() < 2 || !the<ViewManager>().open(page.kind.view)) return {};
    Widget& view = the<ViewManager>().getOpenedUI(page.kind.view)->root();
    unrollLists(view);
    const Widget* row = findRow(view, before.size(), which == First ? ready.front() : ready.back());
    if (!row) return {};
    const auto touch = row->clicked;  // a copy, since the touch may fill the list anew
    touch();
    const Widget* button = litButton(page.kind.view);
    if (!button) return {};
    press(page.kind.view, *button);
    for (auto& step : page.getSteps()) {  // perhaps in another order now
      const auto was = std::ranges::find(before, step.place, &Step::place);
      if (was != before.end() && was->level < step.level) return step.place;
    }
    return {};
  }
  void expectRefusedWithoutMeans(const Page& page, const Widget& button) {
    impoverish(page.getSteps());
    const auto poor = page.getSteps();
    EXPECT_FALSE(the<RedDotManager>().isRedById(page.kind.badge));
    press(page.kind.view, button);
    EXPECT_EQ(refusals().size(), 1u);
    EXPECT_EQ(page.getSteps(), poor);
  }
};
/// Ten icons, of which five are in sight.
struct Strip : testing::Test, TestClient {
  struct Icon {
    W self;
  };
  struct Ui {
    RowList<Icon, Step> strip;
  } ui;
  Strip() {
    Widget& view =
        the<Screen>().getRoot().add(parseLayout("test.ui", "view 400x60\n  list strip 30,0 300x60 across arrows\n    icon 60x60\n"));
    arrange(view);
    bindWidgets(&ui, reflect::fields<Ui>, view);
    ui.strip.onScroll([this] { showArrowDots(ui.strip); });
  }
  void showWithReady(i64 ready) {
    std::vector<Step> steps;
    for (i64 place = 1; place <= 10; ++place) {
      steps.push_back({.place = place});
      if (place != ready) steps.back().refuses("道具不足");
    }
    ui.strip.show(steps);
    showArrowDots(ui.strip);
  }
  std::pair<bool, bool> dots() { return {ui.strip->findMark("readyBefore")->redDot, ui.strip->findMark("readyAfter")->redDot}; }
};
}  // namespace

TEST_F(Strip, itsArrowsPointToReadyIconsOutOfSight) {
  using Dots = std::pair<bool, bool>;
  showWithReady(9);
  EXPECT_EQ(dots(), Dots(false, true));
  ui.strip.scrollToEnd();
  EXPECT_EQ(dots(), Dots(false, false));
  showWithReady(2);
  EXPECT_EQ(dots(), Dots(true, false));
}

/// Somebody who has raised everything further than the veteran, which opens more places.
static void loginExpert(TestClient& client) {
  static std::string account;
  auto& character = client.getServer().character;
  if (account.empty()) {
    loginVeteran(client);
    World(client.session()).enterMap(mainTown);
    constexpr int levels = 25;
    for (const Page& page : getPages()) raisePage(client, page.rules, page.kind, levels);
    account = character.write();
    client.restart();
  }
  character = Character::read(account);
  client.login(character.job, character.level);
}
INSTANTIATE_TEST_SUITE_P(Of, Growth,
                         testing::Values([](TestClient& c) { c.login(Warrior, 300); }, [](TestClient& c) { loginVeteran(c); },
                                         loginExpert));

/// Goes through all growth pages: a new one is tested here without a line of its own.
TEST_P(Growth, aPressRaisesOneThingOrSaysWhyNot) {
  int raised = 0;
  for (const Page& page : getPages()) {
    SCOPED_TRACE(page.kind.view);
    begin();
    endow(page.getSteps());
    if (std::ranges::none_of(page.getSteps(), &Step::invites)) {
      earnNextSteps(session());
      endow(page.getSteps());
    }
    const auto steps = page.getSteps();
    if (std::ranges::none_of(steps, &Step::invites)) continue;  // the page raises worn pieces, and none is worn
    // raiseOnce() expects that no level falls. But some steps use up other pieces of the same type, whose levels vanish with them.
    const bool usesUpPieces = std::ranges::any_of(steps, [](auto& s) { return s.cost().risingPieces > 0; });
    if (usesUpPieces) continue;
    EXPECT_TRUE(!page.kind.badge || the<RedDotManager>().isRedById(page.kind.badge));
    ASSERT_TRUE(the<ViewManager>().open(page.kind.view));
    ++raised;
    if (const Widget* button = raiseOnce(page)) expectRefusedWithoutMeans(page, *button);
  }
  EXPECT_GT(raised, 50);
}
/// The button must raise what the player has touched: the first and the last row that can rise are different things.
TEST_P(Growth, aPressRaisesWhatIsChosen) {
  int compared = 0;
  for (const Page& page : getPages()) {
    const auto first = raisedByRow(page, First);
    const auto last = first ? raisedByRow(page, Last) : std::nullopt;
    if (!last) continue;
    EXPECT_NE(*first, *last) << page.kind.view << " raises the same thing, whichever row is chosen";
    ++compared;
  }
  EXPECT_GT(compared, 10);
}
struct Materials : Playing {};
/// A player who lacks a material has to learn where to get it: its bottom_id names the ways.
TEST_F(Materials, canBeObtained) {
  loginVeteran(*this);
  int taken = 0;
  for (const Page& page : getPages())
    for (auto& step : page.getSteps())
      for (auto& demand : step.demands) {
        const i64 type = demand.itemtype;
        if (!type) continue;
        ++taken;
        EXPECT_TRUE(getItemData(type) && getItemData(type)->bottom_id)
            << page.kind.view << " takes " << type << " " << getItemName(type) << ", whose row of ItemTypeData has no bottom_id";
      }
  EXPECT_GT(taken, 300);
}
/// Of steps that share a place, a touch would always choose the first. A step without demands could be taken for ever.
struct Steps : Playing {
  static void expectPlacesAndDemands() {
    for (const Page& page : getPages()) {
      std::set<i64> places;
      const auto steps = page.getSteps();
      for (auto& step : steps) {
        EXPECT_TRUE(steps.size() == 1 || (step.place && places.insert(step.place).second))
            << page.kind.view << ": a step at place " << step.place << ", where each needs its own, from 1 on";
        EXPECT_FALSE(step.demands.empty()) << page.kind.view << ": a step at level " << step.level
                                           << " takes and asks nothing; where there is no next level, it ends(\"已是满级\")";
      }
    }
  }
};
TEST_F(Steps, haveTheirOwnPlacesAndAnEnd) {
  loginVeteran(*this);
  expectPlacesAndDemands();
  constexpr i64 beyond = 999;  // no table goes so far, so the steps must end
  const List keys{1, 2, 3, 4, 5, 6, 7, 8, 9};
  for (auto* group : KeptNumbers::inOrder())
    server(s2c::module_info{.type = group->type, .whole = false, .keys = keys, .values = List(keys.size(), beyond)});
  expectPlacesAndDemands();
}
TEST_F(Steps, areNotFreeIfATableLacksThePrice) {
  login(Warrior, 300);
  constexpr i64 bead = 35010020, lesserBead = 35010010, jade = 60018001;
  const auto isReady = [] { return stepOfFormula({myself()}, bead).isReady(); };
  for (const i64 material : {lesserBead, jade}) Belongings(session()).give(material, 99);
  step(0.2);
  ASSERT_TRUE(isReady());
  const auto withoutNumbers = [](const Parts& header, size_t column, std::string_view cell) {
    return std::string(header[column].starts_with("req_num") && !cell.empty() ? "{}" : cell);
  };
  the<ConfigManager>().replace("ItemFormulaData", rewriteCells(the<Files>().read("config/ItemFormulaData.tsv").value(), withoutNumbers));
  EXPECT_FALSE(isReady());
}
/// What a step demands, as pages write it.
struct Demands : Playing {};
TEST_F(Demands, lookAsTheirPageWants) {
  login(Warrior, 300);
  const Demand pills{.itemtype = 60035001, .have = 1234567, .need = 200}, price{.itemtype = YuanBao, .have = 500000, .need = 600000};
  const Demand level{.have = 1, .need = 1, .levelText = "4转", .level_held = 80300, .level_asked = 40000};
  const Demand stage{.need = 1, .levelText = "转职3阶", .level_held = 0, .level_asked = 3000000};
  const std::pair<std::string, std::string_view> cases[] = {
      {pills.text(), "<font color='#00ff00'>123.4万/200</font>"},
      {pills.text({.enough = "#3ce50e", .name = "境界丹", .number = std::to_string}), "<font color='#3ce50e'>境界丹1234567/200</font>"},
      {pills.text({.own = false}), "<font color='#00ff00'>200</font>"},
      {price.text({.lacking = "#d10101", .number = getFormatNum}), "<font color='#d10101'>50万/60万</font>"},
      {level.text(), "<font color='#00ff00'>4转</font>"},
      {level.text({.own = true}), "<font color='#00ff00'>8转300级/4转</font>"},
      {stage.text({.own = true}), "<font color='#ff0505'>0阶/3阶</font>"},
      {priceText(price), "消耗元宝：<img src='common_gold.png' valign=center></img><font color='#ff0505'>600000</font>"},
      {priceText(price, {.own = true, .number = getFormatNum, .words = "#cca349", .coin = "missing.png"}),
       "<font color='#cca349'>消耗元宝：</font><img src='common_gold.png' valign=center></img><font color='#ff0505'>50万/60万</font>"},
      {priceText({.itemtype = GoldCoin}), "消耗金币：<img src='common_money.png' valign=center></img><font color='#00ff00'>0</font>"},
      {priceText({}) + Demand().text({.name = "境界丹"}), ""},
  };
  for (auto& [shown, expected] : cases) EXPECT_EQ(shown, expected);
}
/// A newer server may send levels that the client's tables don't have yet: its pages must still open.
struct AllGrowthPages : Playing {};
TEST_F(AllGrowthPages, openAtLevelsBeyondTheTables) {
  login(Warrior, 300);
  constexpr i64 unknownLevel = 999;     // higher than any in the tables
  constexpr ModuleType herosClass{12};  // MODULE_TYPE_HERO_TURNPOST, whose header belongs to a folder further down
  for (auto type : {MODULE_TYPE_SAMSARA, MODULE_TYPE_HERO_SAMSARA, MODULE_TYPE_GOD_POWER, MODULE_TYPE_TURNPOST, herosClass,
                    MODULE_TYPE_ACHIEVEMENT_LEVEL})
    server(s2c::module_info{.type = type, .whole = false, .keys = {1}, .values = {unknownLevel}});
  for (bool hero : {false, true})
    server(s2c::role_attrib{hero, {ROLEATTRIB_JINGJIE_LEVEL, ROLEATTRIB_NP_LEVEL}, {unknownLevel, unknownLevel}});

  for (const Page& page : getPages()) {
    EXPECT_TRUE(the<ViewManager>().open(page.kind.view)) << page.kind.view;
    the<ViewManager>().close(page.kind.view);
  }
}
