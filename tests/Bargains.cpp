#include <regex>

#include "base/chance.h"
#include "closeall.h"
#include "core/ask/asks.h"
#include "core/data/calendar.h"
#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "core/ui/sample.h"
#include "core/ui/tabs.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "localserver/world.h"
#include "noerrors.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "presses.h"
#include "qngame/dungeons/RiChangFuBen/messages.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/AI/AIController.h"
#include "seen.h"
#include "veteran.h"

namespace {
constexpr int parts = 8;
/// For developers; to another server; where money comes back later.
bool isApart(std::string_view view) { return view == "GmView" || view == "BossKfView" || view.starts_with("PaiMai"); }

/// Buttons whose page can't say all that they take, and why.
const std::map<std::string_view, std::string_view> unpriced{
    {"ForgingGem btnRight", "merges whatever lies there"},
    {"ForgingGemSynth btnSynth", "merges whatever lies there"},
    {"ForgingHeroGem btnRight", "merges whatever lies there"},
    {"HeroSoulBoneChildView_2 btnDo", "raises the lowest bone, whichever is chosen"},
    {"HeroReSelectView btnSure", "the hero's clothes change with its job"},
    {"TlbyMibaoView btnOne", "the player wants to be asked no more"},
    {"TlbyMibaoView btnTen", "the player wants to be asked no more"},
};
/// Those that don't say all that they bring.
const std::map<std::string_view, std::string_view> unsaid{
    {"ActSubType_105 btn_lq", "the next prize comes up, of which there are as many"},
    {"ActSubType_25 btnBuy", "the same may lie in the cart twice"},
    {"ActSubType_4 btn", "prizes for what the day has brought take no box"},
    {"ActSubType_4 btnRenew", "draws anew, and leaves as many boxes"},
    {"ActSubType_5 btnGet", "takes all at once"},
    {"ActSubTypeRXQB btnGo_2", "luck"},
    {"FestivalType12 btnGet", "takes all at once"},
    {"FestivalType14 btnGo12", "luck"},
    {"FestivalType14 btnGo2", "luck"},
    {"FestivalType15 btnGo", "a goal's own prize isn't told"},
    {"FestivalType16 btnGet", "luck"},
    {"PrestigeView btnGetAll", "takes all at once"},
    {"guide_redPacket_view btnGet", "luck"},
};

/// Presses that may change nothing.
const std::map<std::string_view, std::string_view> unheard{{"LegendSkillSetView resetKeyBtn", "the bar is as it was in the beginning"}};

/// Pages that begin with what can be done next or with the first of their lists, or play a scene.
constexpr std::string_view choosesAnew[] = {"FestivalType13",  "FestivalType14",   "ActSubTypeRXQB",      "ActSubType_1",
                                            "BlastTequanView", "FestivalType10",   "HeroLunhuiView",      "LegendSBView",
                                            "LegendSJView",    "LunhuiView",       "PetBigGiftChildView", "PrestigeView",
                                            "QmbzView",        "guide_all_nocite", "FestivalType06",      "ActSubType_95"};

/// What stands on a page, as somebody reads it who wants to know what a press takes and brings.
class Reading {
 public:
  void add(Widget& w) {
    for (auto& line : linesOf(w))
      if (line.find("原价") == line.npos) lines += plainText(line.substr(line.find(": ") + 2)) + "\n";  // what it cost once
  }
  bool says(i64 n) const {
    return std::ranges::any_of(std::array{std::to_string(n), getFormatNum(n), getFormatNum2(n)},
                               [this](auto& number) { return hasNumber(number); });
  }
  bool shows(i64 item) const { return lines.find(getItemIcon(item)) != lines.npos || lines.find(getItemName(item)) != lines.npos; }
  List numbersAfter(const char* words) const {
    const std::regex wanted(::text("(%s)([^0-9\\n]*)([0-9]+)", words));
    List all;
    for (std::sregex_iterator at(lines.begin(), lines.end(), wanted), end; at != end; ++at)
      if ((*at)[2].str().find("少于") == std::string::npos) all.push_back(std::stoll((*at)[3]));  // of many it isn't told exactly
    return all;
  }
  List left() const { return numbersAfter("限购|剩余|还可"); }
  bool has(std::string_view words) const { return lines.find(words) != lines.npos; }
  bool isEmpty() const { return lines.empty(); }

 private:
  bool hasNumber(const std::string& number) const {
    const auto isDigit = [this](size_t at) {
      return at < lines.size() && (std::isdigit(static_cast<unsigned char>(lines[at])) || lines[at] == '.');
    };
    for (size_t at = lines.find(number); at != lines.npos; at = lines.find(number, at + 1))
      if (!isDigit(at - 1) && !isDigit(at + number.size())) return true;
    return false;
  }
  std::string lines;
};

/// A widget that may be gone after its press.
struct Pressed : std::enable_shared_from_this<Pressed> {
  explicit Pressed(Widget& w) : widget(w) {}
  Widget& widget;
};

/// Somebody with full pockets who presses everything.
struct Bargains : testing::TestWithParam<int>, TestClient {
  const unsigned luck = unsigned(dice()());
  const ServerCalendar today = getServer().calendar;
  const double morning = today.now();
  bool isRich = true;
  std::string pocketsOf;  // this page's character has what the ready one has
  Bargains() { loginVeteran(*this); }
  ViewManager& views() { return the<ViewManager>(); }
  bool isPlaying() { return !getServer().getSessions().empty() && session().inGame; }
  /// Each page is met on the same morning, with the same luck, as if there were no other.
  void begin(std::string_view page, const ServerCalendar& day) {
    dice().seed(luck + unsigned(std::hash<std::string_view>()(page)));
    restart();
    getServer().calendar = day;
    getServer().calendar.ahead = morning - the<Clock>().wallTime();
    loginVeteran(*this);
    the<Config>().WEB_KEY = "a key";  // nobody answers its calls
  }
  void enter() {
    if (!isPlaying()) restart(), login(getServer().character.job, getServer().character.level);
    if (the<MainPlayData>().mapId != mainTown) World(session()).enterMap(mainTown), step(0.3);
    ask(Ask::setAIState{AI_STATA_NONE});
  }
  /// Gives money, and what the page takes.
  void fillPockets(std::string_view page) {
    constexpr i64 plenty = 50000000, kinds[] = {YuanBao, GoldCoin, Diamond, Badge, Honor, Merit, 22, 24, 26, 33, 37};
    Belongings own(session());
    for (i64 kind : kinds)
      if (const i64 has = own.money(Money(kind)); has < plenty) own.give(kind, plenty - has);
    for (auto* rules : GrowthRules::inOrder())
      for (auto* kind : rules->kinds)
        if (kind->view == page) giveWhatItTakes(session(), *rules, *kind);
    if (std::exchange(pocketsOf, page) != page) {
      for (auto* ready : ReadyWith::inOrder()) ready->equip(session(), own);
      tellFight(session());
    }
    constexpr i64 tokens = 50;
    for (auto& act : the<ActManagerController>().getActs())
      if (const i64 token = act.view == page ? act["req_item_type"].number(0) : 0) own.give(token, tokens);
    step(0.05);
  }
  BaseView* showAlone(std::string_view view) {
    enter();
    closeAllBut(view);
    if (!views().isOpened(view) && !openSample(view)) return nullptr;
    step(0.1);
    return views().isOpened(view) ? views().getOpenedUI(view) : nullptr;
  }
  BaseView* openAlone(std::string_view view) {
    auto* open = showAlone(view);
    if (open) unrollLists(open->root());
    return open;
  }
  /// What the press asks back is answered, with two where it asks how many.
  Reading answer() {
    Reading asked;
    auto* front = views().getFrontWindow();
    const bool isQuestion = front && front->getName() == "QuestionView", isAmount = front && front->getRow().layout == "QuickBuyView";
    if (!isQuestion && !isAmount) return asked;
    if (isAmount && !front->root().child("btnBuy").isUsable()) return asked;  // it was pressed itself, and closes with the answer
    if (isAmount) front->root().child("btnMore").clicked();
    asked.add(front->root());
    const auto yes = isAmount ? "btnBuy" : front->root().child("btnSecond").getIntParam("enter") ? "btnSecond" : "btnFirst";
    const auto agree = front->root().child(yes).clicked;  // a copy: it may close all windows
    agree();
    step(0.1);
    return asked;
  }
  /// Where the press lets a list drop down, the page says what is touched there.
  void choose(std::string_view page) {
    constexpr std::string_view list = "SelectTipView";
    if (!views().isOpened(list)) return;
    const std::string second = plainText(text(list, "choices.1.lab"));
    click(list, "choices.1");
    step(0.05);
    Reading now;
    now.add(views().getOpenedUI(page)->root());
    EXPECT_TRUE(now.has(second)) << second << " was chosen, and the page says something else";
  }
  static Widget& rowOf(Widget& w) {
    Widget* row = &w;
    while (row->parent && row->parent->kind != Widget::Kind::List && row->parent->kind != Widget::Kind::View) row = row->parent;
    return *row;
  }
  /// Payments and prey bring things of their own.
  std::array<i64, 3> otherSources() {
    return {the<MainPlayData>().mapId, moduleValue(session(), MODULE_TYPE_DEPOSIT, DEPOSIT_YUAN),
            moduleValue(session(), MODULE_TYPE_ACHIEVEMENT, BossesKilled)};
  }
  /// What somebody sees and hears, beside his money.
  struct Moment {
    std::vector<std::string> page;
    std::vector<BaseView*> open;
    i64 map = 0;
    bool operator==(const Moment&) const = default;
  };
  Moment now(std::string_view page) { return {linesOf(page), views().getTopViews(), the<MainPlayData>().mapId}; }
  static bool isDeal(std::string_view page, const Widget& w) {
    static const std::regex words("买|换|抽|祈|许|寻 *宝|重 *置|刷 *新|升|合 *成|取|回 *收|激 *活|投 *资|开 *启|打 *开");
    return w.kind == Widget::Kind::Button && std::regex_search(*w.text, words) && !unheard.contains(::text("%s %s", page, w.name));
  }
  static bool isAwake(const std::weak_ptr<Pressed>& pressed) {
    const auto still = pressed.lock();
    return still && still->widget.isShown() && still->widget.isUsable();
  }
  static bool takesDoubleClicks(Widget& button) {
    const Rect at = button.getWorldRect();
    if (the<Screen>().widgetAt(at.x + at.width / 2, at.y + at.height / 2) != &button) return false;  // what it has brought lies over it
    const Widget* w = &button;
    while (w && !w->getIntParam("once")) w = w->parent;
    return !w;
  }
  /// True if the same press is worth another one: this one has taken or brought something for the first time.
  bool press(BaseView& view, const Presses::Press& press) {
    SCOPED_TRACE(::text("%s %s", view.getName(), press.place));
    Reading page, row;
    page.add(view.root());
    row.add(rowOf(*press.widget));
    const Wealth before = wealthOf(session());
    const auto sources = otherSources();
    const auto name = view.getName();  // the press may close it
    const std::string button = ::text("%s %s", name, press.widget->name);
    const std::weak_ptr pressed = press.widget->own<Pressed>().weak_from_this();
    const bool deal = isDeal(name, *press.widget);
    const auto moment = deal ? now(name) : Moment();
    const Known known = whatIsTold();
    tipsSeen(*this);
    press.run();
    const bool awake = isAwake(pressed);
    step(0.05);
    choose(name);
    const Reading asked = answer();
    step(0.2);
    if (isPlaying()) expectStrengthTold(), expectTold(known);
    if (deal && isPlaying() && wealthOf(session()) == before) expectAnswer(moment, name);
    if (!isPlaying() || wealthOf(session()) == before || otherSources() != sources || unpriced.contains(button)) return false;
    const Wealth after = wealthOf(session());
    if (asked.isEmpty()) EXPECT_FALSE(awake && hasPaid(before, after)) << "a second press pays again: request<>() lets its button rest";
    if (asked.isEmpty() && valueOf(after, Diamond) < valueOf(before, Diamond))
      EXPECT_FALSE(isAwake(pressed) && takesDoubleClicks(pressed.lock()->widget)) << "a double click pays twice: its layout lacks once=1";
    expectPriced(before, after, asked.isEmpty() ? page : asked);
    if (unsaid.contains(button)) return false;
    expectPromised(before, after, page, asked);
    expectUpToDate(name);
    List left = row.left();
    std::ranges::copy(asked.left(), std::back_inserter(left));
    return expectFewerLeft(press.place, left.empty() ? page.left() : left);
  }
  /// What a press gives to the player and the hero counts at once.
  void expectStrengthTold() {
    const auto strength = [this](bool hero) { return session().character.part<Characters>().of(hero).fight; };
    const std::array told{strength(OfPlayer), strength(OfHero)};
    tellFight(session());
    EXPECT_EQ(told, (std::array{strength(OfPlayer), strength(OfHero)})) << "makes stronger, but tellFight(s) doesn't follow";
  }
  /// What rules read on both sides: as the server has it, and as the client knows it.
  using Known = std::map<std::string_view, std::pair<std::string, std::string>>;
  Known whatIsTold() {
    constexpr std::string_view inParts = "Skills";  // rules know no more of them than their levels
    Known all;
    for (auto* kept : KeptBase::inOrder())
      if (const void* told = the<FactsController>().find(kept->type); told && kept->name != inParts)
        all[kept->name] = {kept->how.write(session().character.find(kept->type)), kept->how.write(told)};
    return all;
  }
  void expectTold(const Known& before) {
    for (auto& [name, now] : whatIsTold())
      if (const auto was = before.find(name); was != before.end() && was->second.first != now.first)
        EXPECT_NE(was->second.second, now.second) << name << " has changed, and no s.send tells the client";
  }
  /// Whoever gets nothing reads why, or is led on.
  void expectAnswer(const Moment& before, std::string_view page) {
    const bool changes = now(page) != before;
    const auto told = tipsSeen(*this);
    EXPECT_TRUE(changes || !told.empty()) << "does nothing";
    static const std::regex lacksMoney("(钻石|元宝|金币)不足");
    for (auto& tip : told) EXPECT_FALSE(isRich && std::regex_search(tip, lacksMoney)) << tip;
  }
  static bool hasPaid(const Wealth& before, const Wealth& after) {
    return std::ranges::any_of(before, [&](auto& had) { return isMoney(had.first) && valueOf(after, had.first) < had.second; });
  }
  void expectPriced(const Wealth& before, const Wealth& after, const Reading& price) {
    for (auto [type, had] : before)
      if (const i64 paid = had - valueOf(after, type); paid > 0 && (isMoney(type) || paid > 1))
        EXPECT_TRUE(price.says(paid)) << "takes " << paid << " of " << type;
  }
  void expectPromised(const Wealth& before, const Wealth& after, const Reading& page, const Reading& asked) {
    for (auto [type, has] : after)
      if (const i64 won = has - valueOf(before, type); won > 0)
        EXPECT_TRUE((isMoney(type) || page.shows(type) || asked.shows(type)) && (won == 1 || page.says(won) || asked.says(won)))
            << "brings " << won << " of " << type << "; where the page can't say it, `unsaid` has the reason";
  }
  /// Such a page goes on to what can be raised next.
  static bool raisesSeveral(std::string_view page) {
    for (auto* rules : GrowthRules::inOrder())
      for (auto* kind : rules->kinds)
        if (kind->view == page && rules->getSteps(myself(), *kind).size() > 1) return true;
    return false;
  }
  /// A page that stays open shows what it would show if it were opened now.
  void expectUpToDate(std::string_view name) {
    if (!views().isOpened(name) || std::ranges::count(choosesAnew, name) || raisesSeveral(name)) return;
    const auto look = [&] {
      unrollLists(views().getOpenedUI(name)->root());
      return linesOf(name);
    };
    step(0.8);  // some news take a moment
    const auto stays = look();
    closeAllBut();
    if (!openAlone(name)) return;
    const auto fresh = look();
    EXPECT_EQ(onlyIn(stays, fresh), onlyIn(fresh, stays)) << "after the press, and opened anew. A page that forgets the chosen tab, row or "
                                                             "order, or plays a scene first, stands in choosesAnew";
  }
  static bool calls(const Widget& w) {
    return w.visible && (w.flashing || w.redDot || std::ranges::any_of(w.children, [](auto& c) { return calls(*c); }));
  }
  /// Once all has been pressed, a page's badge stays only for what still calls there.
  void expectCalled(const Act& act) {
    constexpr int checks = 100;  // one at a time
    for (int i = 0; i < checks; ++i) the<RedDotManager>().update();
    if (!the<RedDotManager>().isRedById(act.badge)) return;
    closeAllBut();
    auto* page = openAlone(act.view);
    EXPECT_TRUE(page && calls(page->root())) << act.view;
  }
  static i64 valueOf(const Wealth& wealth, i64 type) {
    const auto at = wealth.find(type);
    return at == wealth.end() ? 0 : at->second;
  }
  std::map<std::string, List> told;  // how many were left at a place's first press
  /// Gives true at the first press of a place.
  bool expectFewerLeft(const std::string& place, const List& left) {
    const auto [before, isFirst] = told.emplace(place, left);
    if (!isFirst && !left.empty())
      EXPECT_NE(left, before->second)
          << "as many are left as before, behind 限购, 剩余 or 还可; where they count something else, `unsaid` has the reason";
    return isFirst;
  }
  void loseAll() {
    Belongings own(session());
    emptyBag(session());
    for (auto [kind, amount] : wealthOf(session()))
      if (isMoney(kind)) EXPECT_TRUE(own.spend(Money(kind), amount));
    step(0.05);
  }
  void pressDealsWithoutMeans(std::string_view name) {
    isRich = false;
    Presses presses(1);
    constexpr int most = 200;
    for (int n = 0; n < most; ++n) {
      enter();
      loseAll();
      auto* view = openAlone(name);
      if (!view || !isPlaying()) return;
      auto next = presses.next(view->root(), !view->getRow().tabs);
      while (next && !isDeal(name, *next->widget)) next = presses.next(view->root(), !view->getRow().tabs);
      if (!next) return;
      SCOPED_TRACE(::text("%s %s", name, next->place));
      const auto moment = now(name);
      const Wealth nothing = wealthOf(session());
      tipsSeen(*this);
      next->run();
      step(0.05);
      answer();
      step(0.2);
      if (isPlaying() && wealthOf(session()) == nothing) expectAnswer(moment, name);
    }
  }
  List leftToday(std::string_view name) {
    Reading page;
    if (auto* view = openAlone(name)) page.add(view->root());
    List left = page.numbersAfter("今日");
    std::ranges::sort(left);  // lists may stand in another order
    return left;
  }
  /// Once more of all whose number makes the page say that less is left today.
  void useUp(std::string_view name) {
    constexpr i64 keys = 12, dates = 1000000;  // from there on nothing is counted
    for (auto& [type, numbers] : std::map(session().character.part<Modules>().player)) {
      const auto raise = [&, type = ModuleType(type)](i64 by) {
        for (i64 key = 0; key <= keys; ++key)
          if (numbers[key] < dates) setModule(session(), type, key, numbers[key] + by);
        step(0.05);
      };
      const List before = leftToday(name);
      raise(1);
      if (const List left = leftToday(name); left.size() < before.size() || left >= before) raise(0);
    }
  }
  void pressAll(std::string_view name) {
    told.clear();
    Presses presses(1);
    constexpr int most = 200;
    for (int n = 0; n < most; ++n) {
      enter();
      fillPockets(name);
      auto* view = openAlone(name);
      if (!view || !isPlaying()) return;
      const auto next = presses.next(view->root(), !view->getRow().tabs);
      if (!next) return;
      if (press(*view, *next)) presses.allowAgain(next->place);
    }
  }
  void touchAllTwice(std::string_view name) {
    constexpr int most = 50;
    Presses presses(1);
    for (int n = 0; n < most; ++n) {
      enter();
      fillPockets(name);
      auto* view = showAlone(name);
      the<Screen>().frame(1);  // since the touch before
      const auto next = view ? presses.next(view->root()) : std::nullopt;
      if (!next) return;
      SCOPED_TRACE(::text("%s %s", name, next->place));
      touchTwice(*next->widget);
    }
  }
  /// The second touch neither complains nor opens what lies under the finger.
  void touchTwice(Widget& w) {
    const Rect r = w.getWorldRect();
    const float x = r.x + r.width / 2, y = r.y + r.height / 2;
    const auto touch = [&] {
      the<Screen>().touchBegan(x, y), step(0.05);
      the<Screen>().touchEnded(x, y), step(0.1);
    };
    if (the<Screen>().widgetAt(x, y) != &w) return;  // covered, or out of sight
    tipsSeen(*this), takeSent();
    touch();
    if (takeSent().empty() || !isPlaying() || !tipsSeen(*this).empty()) return;  // nothing was done
    const auto* front = views().getFrontWindow();
    const Wealth before = wealthOf(session());
    touch();
    if (wealthOf(session()) == before) EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
    if (auto* now = views().getFrontWindow(); now && now != front) ADD_FAILURE() << "opens " << now->getName();
  }
  std::vector<const ViewRow*> myWindows() {
    std::vector<const ViewRow*> windows;
    for (int n = 0; auto& [name, row] : views().all())
      if (!row->onMain && !isApart(name) && n++ % parts == GetParam()) windows.push_back(row);
    return windows;
  }
  /// Each page of the hall on its first day, on servers of all ages.
  template <class F> void meetEvents(F visit) {
    std::set<i64> met;
    ServerCalendar calendar = today;
    for (const i64 merges : {0, 1, 2})
      for (i64 day = 1; day <= 35; ++day) {
        (merges ? calendar.mergeDay : calendar.openDay) = day, calendar.mergeCount = merges;
        getServer().calendar = calendar;
        getServer().sendCalendar();
        step(0.1);
        for (const Act& act : std::vector(the<ActManagerController>().getActs()))
          if (act.open && met.insert(act.badge).second && act.badge % parts == GetParam()) {
            begin(act.view, calendar);
            visit(act);
          }
      }
  }
};
}  // namespace
INSTANTIATE_TEST_SUITE_P(Parts, Bargains, testing::Range(0, parts));

/// What a press takes and brings is what its page says, the page goes with it, the next press finds less left, and a new day gives back
/// what was counted for today.
TEST_P(Bargains, areAsTheirPagesSay) {
  for (auto* window : myWindows()) {
    const auto name = window->name;
    begin(name, today);
    const List atDawn = window->tabs ? List() : leftToday(name);  // pages have their own turn
    pressAll(name);
    if (atDawn.empty()) continue;
    useUp(name);
    getServer().calendar.ahead += Time::day;
    getServer().sendCalendar();
    step(1);
    const List next = leftToday(name);  // what was bought beside may last
    EXPECT_TRUE(std::ranges::equal(next, atDawn, std::greater_equal())) << name;
  }
  expectNoErrors(*this);
}
TEST_P(Bargains, ofEventsToo) {
  meetEvents([this](const Act& act) { pressAll(act.view), expectCalled(act); });
  expectNoErrors(*this);
}
TEST_P(Bargains, ofEventsTakeADoubleClickForOne) {
  constexpr i64 largest = 107;
  meetEvents([this](const Act& act) { recharge(session(), largest), touchAllTwice(act.view); });
  expectNoErrors(*this);
}

/// Whoever can't pay reads what is lacking, or is led to where it is.
TEST_P(Bargains, answerEmptyPocketsToo) {
  begin("", today);
  for (auto* window : myWindows()) pressDealsWithoutMeans(window->name);
  expectNoErrors(*this);
}
TEST_P(Bargains, ofEventsAnswerEmptyPocketsToo) {
  meetEvents([this](const Act& act) { pressDealsWithoutMeans(act.view); });
  expectNoErrors(*this);
}

/// Who touches once more where he has just pressed doesn't buy what has come there.
TEST_P(Bargains, doNotComeUnderTheFinger) {
  struct Way {
    std::string_view page, button;
    i64 tab = 0, day = 10;
  };
  constexpr Way ways[] = {{"LyfmView", "btnSkill"},
                          {"LyfmResultView", "btnClose"},
                          {"PetSkillView", "btnLearn"},
                          {"ActSubType_117", "btnGet"},
                          {"ActSubType_4", "box.btnOpen", 0, 15},
                          {"newMallBaseView", "page.goods.1.btnBuy", 3},
                          {"LTimeTargetView2", "btnGoto"},
                          {"ActSubType_49", "btnBuy"},
                          {"PetBigGiftBaseView", "page.btnBuy", 2},
                          {"PetBaseView", "page.guide_layer.act_btn", 1}};
  for (int n = 0; auto& [page, button, tab, day] : ways) {
    if (n++ % parts != GetParam()) continue;
    for (auto [across, down] : {std::pair(0.5f, 0.2f), {0.5f, 0.5f}, {0.5f, 0.8f}, {0.05f, 0.5f}, {0.95f, 0.5f}}) {
      SCOPED_TRACE(::text("%s %s", page, button));
      ServerCalendar calendar = today;
      calendar.openDay = day;
      begin(page, calendar);
      enter();
      fillPockets(page);
      setModule(session(), MODULE_TYPE_EXP_COPY, EXP_COPY_EARNED, 1);
      closeAllBut();
      ASSERT_TRUE(tab ? openAt(page, std::array{tab}) : openSample(page));
      step(1);
      const Rect r = widget(page, button).getWorldRect();
      const auto touch = [&] {
        the<Screen>().touchBegan(r.x + r.width * across, r.y + r.height * down), step(0.05);
        the<Screen>().touchEnded(r.x + r.width * across, r.y + r.height * down), step(0.8);
      };
      touch();
      const Wealth before = wealthOf(session());
      touch();
      EXPECT_FALSE(hasPaid(before, wealthOf(session())));
    }
  }
  expectNoErrors(*this);
}
