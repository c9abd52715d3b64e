#include <regex>

#include "base/chance.h"
#include "closeall.h"
#include "core/ask/corequestions.h"
#include "core/data/calendar.h"
#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "core/ui/sample.h"
#include "core/ui/tabs.h"
#include "localserver/earned.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/listener.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "noerrors.h"
#include "othertables.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "presses.h"
#include "qngame/dungeons/RiChangFuBen/messages.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/server.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/trade/Tlby/messages.h"
#include "qngame/world/AI/AIController.h"
#include "seen.h"
#include "veteran.h"

namespace {
constexpr int parts = 8;  // each test runs in this many parts, and each part tries its share of the windows
/// Windows that this test leaves out: one for developers, one that leads to another server, and the auction, which may pay money back
/// later.
bool isLeftOut(std::string_view view) { return view == "GmView" || view == "BossKfView" || view.starts_with("PaiMai"); }

/// Buttons whose page can't show the whole price, and the reason. Neither their price nor what they give is checked.
const std::map<std::string_view, std::string_view> unpriced{
    {"ForgingGem btnRight", "merges whatever lies there"},
    {"ForgingGemSynth btnSynth", "merges whatever lies there"},
    {"ForgingHeroGem btnRight", "merges whatever lies there"},
    {"HeroSoulBoneChildView_2 btnDo", "raises the lowest bone, whichever is chosen"},
    {"HeroReSelectView btnSure", "the hero's clothes change with its job"},
    {"TlbyMibaoView btnOne", "the player has chosen to buy missing tokens without a question"},
    {"TlbyMibaoView btnTen", "the player has chosen to buy missing tokens without a question"},
};
/// Buttons whose page can't show everything that they give, and the reason. Only their price is checked.
const std::map<std::string_view, std::string_view> unsaid{
    {"ActSubType_1 btnGet", "takes all at once"},
    {"ActSubType_105 btn_lq", "shows the next prize afterwards, of which as many are left"},
    {"ActSubType_20 egg", "luck"},
    {"ActSubType_25 btnBuy", "the cart may hold the same item twice"},
    {"ActSubType_4 btn", "claims a prize, which leaves as many boxes"},
    {"ActSubType_4 btnRenew", "fills the box anew, which leaves as many boxes"},
    {"ActSubType_5 btnGet", "takes all at once"},
    {"ActSubTypeRXQB btnGo_2", "luck"},
    {"ChangeTipView btnOk", "says what is used, not what that brings"},
    {"FestivalType12 btnGet", "takes all at once"},
    {"FestivalType14 btnGo12", "luck"},
    {"FestivalType14 btnGo2", "luck"},
    {"FestivalType15 btnGo", "a goal's own prize isn't shown"},
    {"FestivalType16 btnGet", "luck"},
    {"GuildView btnRedPacket", "luck"},
    {"PrestigeView btnGetAll", "takes all at once"},
    {"XunbaoTzView1 btnBuy", "counts the days that are left"},
    {"guide_redPacket_view btnGet", "luck"},
};

/// Buttons whose page promises less experience than they bring, and the reason.
const std::map<std::string_view, std::string_view> bringMore{{"ActTypeKFQF btnQF", "a blessing brings whole units"},
                                                             {"ActSubType_1 btnGet", "takes all at once"},
                                                             {"FestivalType10 btnGet", "takes all at once"}};

/// Buttons that bring a prize by luck for their price: a second press may bring the same piece of equipment.
constexpr std::string_view drawPrizes[] = {"GuildBossView btnFeed"};

/// Views that show one prize after the other, or each draw by itself.
constexpr std::string_view showGainsInTurn[] = {"GainTips", "FloatingTips", "EffectLayer", "FestivalType14_award"};

/// A button that hands over up to ten of something, or as many as there are.
constexpr std::string_view takesWhatThereIs = "GuildView btnDonate";

/// Buttons that may change nothing when they are pressed, and the reason.
const std::map<std::string_view, std::string_view> mayDoNothing{
    {"LegendSkillSetView resetKeyBtn", "the bar is as it was in the beginning"}};

/// Pages that may look different when they are opened again: they begin at the next possible step or at their first row, play a scene, or
/// judge anew which pieces to tick.
constexpr std::string_view reopensDifferently[] = {
    "FestivalType13",   "FestivalType14", "ActSubTypeRXQB", "ActSubType_1",    "BlastTequanView",     "FestivalType10",
    "HeroLunhuiView",   "LegendSBView",   "LegendSJView",   "LunhuiView",      "PetBigGiftChildView", "PrestigeView",
    "ActSubType_2",     "ActSubType_110", "ActSubType_118", "firstChargeBase", "BagRecycleView",      "QmbzView",
    "guide_all_nocite", "FestivalType06", "ActSubType_95"};

/// The texts of a page, from which the test finds out what a press costs and gives.
class Reading {
 public:
  void add(Widget& w) {
    for (auto& line : linesOf(w)) {
      const bool isPriceBeforeDiscount = line.find("原价") != line.npos;
      if (isPriceBeforeDiscount) continue;
      const size_t afterName = line.find(": ") + 2;  // linesOf() writes "list.0.price: 100钻石"
      lines += plainText(line.substr(afterName)) + "\n";
    }
  }
  bool says(i64 n) const {
    return std::ranges::any_of(std::array{std::to_string(n), getFormatNum(n), getFormatNum2(n)},
                               [this](auto& number) { return hasNumber(number); });
  }
  bool shows(i64 item) const { return lines.find(getItemIcon(item)) != lines.npos || lines.find(getItemName(item)) != lines.npos; }
  List numbersAfter(const char* words) const {
    const std::regex wanted(::text("(%s)([^0-9\\n]*)([0-9]+)", words));  // on the same line
    List all;
    for (std::sregex_iterator at(lines.begin(), lines.end(), wanted), end; at != end; ++at)
      if ((*at)[2].str().find("少于") == std::string::npos) all.push_back(std::stoll((*at)[3]));  // "fewer than" isn't an exact number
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

/// How much experience the player has been given since the last press.
i64 experienceGiven = 0;
const OnGain experience{[](Session&, i64 type, i64 num) {
  if (type == TASK_PRIZE_TYPE_EXP) experienceGiven += num;
}};

/// Sheets whose lists aren't the prizes of a page: announcements, contents of gifts in the bag, and lists with an entry for each task or
/// star.
constexpr std::string_view withoutPrizes[] = {"ActivityShowData", "activeEnterDate", "GiftItemTypeData", "GuildTaskData", "LordRoadData"};
/// How many prizes the pages of these sheets have room for.
const std::map<std::string_view, size_t> room{
    {"AchievementTaskData", 2}, {"EdictData", 1}, {"LegendStageData", 1}, {"LivenessPrizeData", 1}, {"LivenessWeekData", 1}};
std::string firstOf(std::string_view list, size_t most) {
  size_t end = list.find(',');
  for (size_t n = 1; n < most && end != list.npos; ++n) end = list.find(',', end + 1);
  return std::string(list.substr(0, end));
}
/// By column of a sheet: what its lists are to begin with. A column with the types of prizes stands before those with their numbers.
std::vector<std::string> beginningsOf(const Parts& header) {
  static const std::regex types("(.*(prize|award).*|item_types):l"), numbers(".*(num|amou).*:l");
  const auto is = [&](size_t column, const std::regex& kind) {
    return column < header.size() && std::regex_match(std::string(header[column]), kind);
  };
  std::vector<std::string> all(header.size());
  for (size_t i = 0; i < header.size(); ++i) {
    if (!is(i, types) || is(i, numbers) || !is(i + 1, numbers)) continue;
    all[i] = "8,11011000";
    while (is(i + 1, numbers)) all[++i] = "20000,1";
  }
  return all;
}
/// A sheet in which each list of prizes begins with experience and a weapon for warriors.
std::string withOtherPrizes(std::string_view name, std::string_view sheet) {
  const auto fitting = room.find(name);
  std::vector<std::string> beginnings;
  return rewriteCells(sheet, [&](const Parts& header, size_t column, std::string_view cell) {
    if (beginnings.empty()) beginnings = beginningsOf(header);
    const std::string& beginning = beginnings[column];
    if (beginning.empty()) return std::string(cell);
    const std::string prizes = cell.empty() || cell == "{}" ? std::string(cell) : ::text("%s,%s", beginning, cell);
    return fitting == room.end() ? prizes : firstOf(prizes, fitting->second);
  });
}

/// Returns a table of events, changed so that each list of goods in it begins with experience.
std::string withExperienceFirst(const std::string& events) {
  static const std::regex goods(R"(\b((?:award|items|gift|prizes|pool)\s*=\s*\{\{item_?type\s*=\s*)\d+(,\s*(?:item_)?num\s*=\s*)\d+)");
  static const std::regex lists(R"(\b((?:prize|award|item)_?types\s*=\s*\{)\d+(.*?_?nums\s*=\s*\{)\d+)");
  return std::regex_replace(std::regex_replace(events, goods, "$018$0220000"), lists, "$018$0220000");
}

/// Is attached to the widget that is pressed. A weak pointer to it shows afterwards whether the widget still exists.
struct Pressed : std::enable_shared_from_this<Pressed> {
  explicit Pressed(Widget& w) : widget(w) {}
  Widget& widget;
};

/// A rich player who presses every button in every window.
struct Bargains : testing::TestWithParam<int>, TestClient {
  const unsigned luck = unsigned(dice()());
  const ServerCalendar today = getServer().calendar;
  const double morning = today.now();
  bool isRich = true;
  i64 job = Warrior;
  /// Takes the web requests, and never answers. Without it, they would fail at a moment that depends on how busy this computer is, and the
  /// question whether to try again would open beside any press.
  const Listener silentBackEnd{0};
  std::string pocketsOf;  // the page for which the player has already received everything in ReadyWith
  Bargains() { loginVeteran(*this); }
  ViewManager& views() { return the<ViewManager>(); }
  bool isPlaying() { return !getServer().getSessions().empty() && session().inGame; }
  /// Starts again for each page, on the same morning and with a fixed seed, so that no page depends on the pages before it.
  void begin(std::string_view page, const ServerCalendar& day) {
    dice().seed(luck + unsigned(std::hash<std::string_view>()(page)));
    restart();
    getServer().calendar = day;
    getServer().calendar.ahead = morning - the<Clock>().wallTime();
    loginVeteran(*this, job);
    auto& config = the<Config>();
    config.WEB_KEY = "a key";  // a key, as for players online
    config.WebUrl = config.ServerWebUrl = config.SdkWebUrl = ::text("http://127.0.0.1:%s", silentBackEnd.getPort());
  }
  void returnToTown() {
    if (!isPlaying()) {
      restart();
      login(getServer().character.job, getServer().character.level);
    }
    if (the<MainPlayData>().mapId != mainTown) {
      World(session()).enterMap(mainTown);
      step(0.3);
    }
    ask(Ask::setAIState{AI_STATA_NONE});
  }
  /// Gives the player plenty of money, and the items that the page asks for.
  void fillPockets(std::string_view page) {
    constexpr i64 plenty = 50000000;
    constexpr i64 kinds[] = {YuanBao, GoldCoin, Diamond, Badge, Honor, Merit,
                             22,      24,       26,      33,    37};  // the last five belong to one feature each
    Belongings own(session());
    for (i64 kind : kinds)
      if (const i64 has = own.money(Money(kind)); has < plenty) own.give(kind, plenty - has);
    for (auto* rules : GrowthRules::inOrder())
      for (auto* kind : rules->kinds)
        if (kind->view == page) giveWhatItTakes(session(), *rules, *kind);
    const bool isFirstTime = pocketsOf != page;
    if (isFirstTime) {
      pocketsOf = page;
      for (auto* ready : ReadyWith::inOrder()) ready->equip(session(), own);
      updateAttributes(session());
    }
    constexpr i64 tokens = 50;
    for (auto& act : the<ActManagerController>().getActs()) {
      if (act.view != page) continue;
      if (const i64 token = act["req_item_type"].number(0)) own.give(token, tokens);
    }
    step(0.05);
  }
  /// Pays for everything once, and reaches all goals that anything counts.
  void earnAll() {
    constexpr i64 goals = 320, plenty = 10000;
    for (i64 payment : {101, 107, 201, 202, 601, 602, 603, 1001, 1101, 1102, 1103, 2001, 2002, 2003}) recharge(session(), payment);
    for (i64 goal = 1; goal < goals; ++goal)
      for (auto type : {MODULE_TYPE_ACHIEVEMENT, MODULE_TYPE_COMMON_COUNT}) setModule(session(), type, goal, plenty);
    for (int goal = ACT_GOAL_KILLS; goal < ACT_GOALS_END; ++goal) countDone(session(), ActGoal(goal), plenty);
    countHunts(session(), plenty);
    step(0.2);
  }
  BaseView* showAlone(std::string_view view) {
    returnToTown();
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
  /// Answers the question that a press has opened: with yes, or with two if it asks for an amount. Returns the question's text.
  Reading answerQuestion() {
    auto* front = views().getFrontWindow();
    if (!front) return {};
    Widget& window = front->root();
    if (front->getName() == "QuestionView") {
      const bool isSecondYes = window.child("btnSecond").getIntParam("enter");  // the enter key presses the button that agrees
      return agree(window, isSecondYes ? "btnSecond" : "btnFirst");
    }
    const bool asksForAmount = front->getRow().layout == "QuickBuyView";
    // If btnBuy is disabled, it has just been pressed, and the window closes when the server answers.
    if (!asksForAmount || !window.child("btnBuy").isUsable()) return {};
    window.child("btnMore").clicked();
    return agree(window, "btnBuy");
  }
  Reading agree(Widget& window, std::string_view button) {
    Reading asked;
    asked.add(window);
    const auto press = window.child(button).clicked;  // a copy, since the press may close all windows
    press();
    step(0.1);
    return asked;
  }
  /// If the press has opened a list of choices, chooses the second one. The page must show this choice from then on.
  void chooseInOpenList(std::string_view page) {
    constexpr std::string_view list = "SelectTipView";
    if (!views().isOpened(list)) return;
    const std::string second = plainText(text(list, "choices.1.lab"));
    click(list, "choices.1");
    step(0.05);
    Reading now;
    now.add(views().getOpenedUI(page)->root());
    EXPECT_TRUE(now.has(second)) << second << " was chosen from the list, but the page doesn't show it";
  }
  /// The list row that contains the widget; outside of lists, the part of the page that contains it.
  static Widget& rowOf(Widget& w) {
    Widget* row = &w;
    while (row->parent && row->parent->kind != Widget::Kind::List && row->parent->kind != Widget::Kind::View) row = row->parent;
    return *row;
  }
  /// If one of these values has changed, gains may have another cause than the press: another map, a payment, or a dead boss.
  std::array<i64, 3> otherSources() {
    return {the<MainPlayData>().mapId, moduleValue(session(), MODULE_TYPE_DEPOSIT, DEPOSIT_YUAN),
            moduleValue(session(), MODULE_TYPE_ACHIEVEMENT, BossesKilled)};
  }
  /// How players see that a press has had an effect, apart from money and items: the page, the open windows and the map.
  struct Seen {
    std::vector<std::string> page;
    std::vector<BaseView*> open;
    i64 map = 0;
    bool operator==(const Seen&) const = default;
  };
  Seen seenNow(std::string_view page) { return {linesOf(page), views().getTopViews(), the<MainPlayData>().mapId}; }
  static bool isDeal(std::string_view page, const Widget& w) {
    static const std::regex words("买|换|抽|祈|许|寻 *宝|重 *置|刷 *新|升|合 *成|取|回 *收|激 *活|投 *资|开 *启|打 *开");
    return w.kind == Widget::Kind::Button && std::regex_search(*w.text, words) && !mayDoNothing.contains(::text("%s %s", page, w.name));
  }
  static bool canBePressed(const std::weak_ptr<Pressed>& pressed) {
    const auto still = pressed.lock();
    return still && still->widget.isShown() && still->widget.isUsable();
  }
  static bool takesDoubleClicks(Widget& button) {
    const Rect at = button.getWorldRect();
    // no second click reaches a button that is covered, as by a window that the press has opened
    if (the<Screen>().widgetAt(at.x + at.width / 2, at.y + at.height / 2) != &button) return false;
    const Widget* w = &button;
    while (w && !w->getIntParam("once")) w = w->parent;
    return !w;
  }
  /// Records that rules read on both sides, by name: as the server has them, and as the client has them.
  struct Record {
    std::string server, client;
  };
  using Records = std::map<std::string_view, Record>;
  /// How things are before a button is pressed.
  struct Before {
    std::string_view view;
    std::string button;  // as in `unpriced` and `unsaid`
    bool isDeal = false;
    Reading page, row;  // row: the texts of the row with the button
    Wealth wealth;
    std::string account;
    std::vector<BaseView*> open;
    std::array<i64, 3> sources{};
    Seen seen;
    Records records;
  };
  Before lookAt(BaseView& view, Widget& button) {
    Before now;
    now.view = view.getName();
    now.button = ::text("%s %s", now.view, button.name);
    now.isDeal = isDeal(now.view, button);
    now.page.add(view.root());
    now.row.add(rowOf(button));
    now.wealth = wealthOf(session());
    now.account = session().character.write();
    now.open = views().getTopViews();
    now.sources = otherSources();
    if (now.isDeal) now.seen = seenNow(now.view);
    now.records = sharedRecords();
    return now;
  }
  std::set<std::string> askedBefore;  // buttons that have asked something
  /// If a button asks something for the first time, closes its window, as midnight does with some. The question must close, too: its
  /// buttons would do nothing. Returns whether that has happened; the next press is answered.
  bool closesUnderQuestion(std::string_view view, const std::string& button) {
    constexpr std::string_view question = "QuestionView";
    if (!views().isOpened(question) || !views().isOpened(view) || !askedBefore.insert(button).second) return false;
    closeAllBut(question);
    EXPECT_FALSE(views().isOpened(question)) << "the question stays when its window closes. Ask it by showConfirm(this, ...)";
    return true;
  }
  /// Sends requests again from a state of the account, in which the player has no more than `pockets` of these things. Returns how the last
  /// of so many times changes their wealth.
  Wealth replay(const std::string& account, const Sent& requests, const Wealth& pockets, int times = 1) {
    GameServer& server = getServer();
    Character present = std::exchange(server.character, Character::read(account));
    Session player(server, [](MsgId, const Bytes&) {});
    player.loggedIn = player.inGame = true;
    Belongings own(player, Belongings::Silent);
    for (auto [type, amount] : pockets) {
      if (judge_is_equip(type)) continue;  // the requests name single pieces
      const i64 surplus = (isMoney(type) ? own.money(Money(type)) : own.count(type)) - amount;
      if (surplus > 0) EXPECT_TRUE(isMoney(type) ? own.spend(Money(type), surplus) : own.take(type, surplus));
    }
    Wealth before;
    const size_t earlierErrors = errors().size();
    while (times--) {
      before = wealthOf(player);
      for (auto& [message, bytes] : requests) protect("a request", [&] { server.received(player, message->id, bytes); });
    }
    errors().resize(earlierErrors);  // this account is on no map, which some requests miss
    Wealth change = wealthOf(player);
    for (auto [type, had] : before) change[type] -= had;
    std::erase_if(change, [](auto& amount) { return !amount.second; });
    server.character = std::move(present);
    return change;
  }
  /// What a press has cost must be enough for it, and one less must not.
  void expectExactPrice(const Before& press, const Sent& requests, const Wealth& after) {
    Wealth price;
    for (auto [type, had] : press.wealth)
      if (const i64 paid = had - valueOf(after, type); paid > 0) price[type] = paid;
    if (price.empty()) {
      constexpr int oftenEnough = 100;  // the longest chain of free steps are 73 medals
      EXPECT_EQ(replay(session().character.write(), requests, {}, oftenEnough), Wealth()) << "a free prize can be taken again and again";
      return;
    }
    const Wealth change = replay(press.account, requests, price);
    for (auto [type, paid] : price) {
      EXPECT_EQ(valueOf(change, type), -paid) << "a press takes " << paid << " of item or money " << type << ", but that isn't enough";
      if (judge_is_equip(type) || press.button == takesWhatThereIs) continue;
      Wealth less = price;
      --less[type];
      EXPECT_EQ(replay(press.account, requests, less), Wealth())
          << "a press takes " << paid << " of item or money " << type << ", but also has an effect with one less";
    }
  }
  /// What the page no longer sells after a press must not be sold to a client that asks once more.
  void expectSoldOnce(const Before& press, const Sent& requests, const Wealth& after) {
    constexpr std::string_view goesOnByAnother = "PetView act_btn";  // brings the first level, and another button the next ones
    if (!hasPaid(press.wealth, after) || press.button == goesOnByAnother) return;
    const auto isOffered = [&] {
      const Widget* button = views().getOpenedUI(press.view)->root().find(press.button.substr(press.view.size() + 1));
      return button && button->isShown() && button->isUsable();
    };
    if (views().isOpened(press.view) && isOffered()) return;
    closeAll();  // the button may only rest until the answer, and some popups close after a purchase
    if (!openAlone(press.view) || isOffered()) return;
    EXPECT_EQ(replay(session().character.write(), requests, {}), Wealth()) << "the page no longer sells this, but the server does";
  }
  /// Presses a button and checks the effects. Returns true if the button must be pressed once more, to see whether less is left then.
  bool press(BaseView& view, const Presses::Press& press) {
    SCOPED_TRACE(::text("%s %s", view.getName(), press.place));
    const Before before = lookAt(view, *press.widget);
    const std::weak_ptr pressed = press.widget->own<Pressed>().weak_from_this();
    dropTips(*this);
    experienceGiven = 0;
    takeSent();
    press.run();  // from now on, the view may be gone
    const bool isPressableBeforeAnswer = canBePressed(pressed);
    step(0.05);
    chooseInOpenList(before.view);
    if (closesUnderQuestion(before.view, press.place)) return true;
    const Reading question = answerQuestion();  // empty if the press has asked nothing
    step(0.2);
    if (!isPlaying()) return false;
    expectPowerUpdated();
    expectSent(before.records);

    const bool mayHaveOtherCause = otherSources() != before.sources;
    if (experienceGiven && !mayHaveOtherCause && !unsaid.contains(before.button) && !bringMore.contains(before.button))
      EXPECT_TRUE(before.page.says(experienceGiven) || question.says(experienceGiven))
          << "the page doesn't show that a press brings " << experienceGiven << " experience";
    const Wealth after = wealthOf(session());
    if (after == before.wealth) {
      if (before.isDeal) expectAnswer(before.seen, before.view);
      return false;
    }
    expectExplained(before, after);
    if (mayHaveOtherCause || unpriced.contains(before.button)) return false;
    const Sent requests = takeSent();
    expectExactPrice(before, requests, after);
    const bool wasAsked = !question.isEmpty();
    if (!wasAsked) expectPaidOnce(before, after, pressed, isPressableBeforeAnswer);
    expectPriced(before.wealth, after, wasAsked ? question : before.page);
    expectCompleteResult(before, after);
    if (unsaid.contains(before.button)) return false;
    expectPromised(before.wealth, after, before.page, question);
    expectUpToDate(before.view);
    const bool isFirstPress = !leftBefore.contains(press.place);
    expectFewerLeft(press.place, timesLeft(before, question));
    expectSoldOnce(before, requests, after);
    return isFirstPress;
  }
  /// How often the player may still do this, as the button's row and the question say it, or else the page.
  static List timesLeft(const Before& before, const Reading& question) {
    List left = before.row.left();
    std::ranges::copy(question.left(), std::back_inserter(left));
    return left.empty() ? before.page.left() : left;
  }
  /// The piece of equipment that a press has brought; 0: none.
  static i64 newPiece(const Wealth& before, const Wealth& after) {
    const auto isNew = [&](auto& has) { return judge_is_equip(has.first) && has.second > valueOf(before, has.first); };
    const auto piece = std::ranges::find_if(after, isNew);
    return piece == after.end() ? 0 : piece->first;
  }
  /// Presses the button once more, and returns whether that brings another piece of this type.
  bool bringsAnother(Widget& button, i64 piece) {
    const i64 had = valueOf(wealthOf(session()), piece);
    const auto press = button.clicked;  // a copy, since the press may close the window
    press();
    step(0.25);
    return isPlaying() && valueOf(wealthOf(session()), piece) > had;
  }
  /// The press has left the player with this wealth. A careless second click must not pay again: neither before the server's answer nor, if
  /// the price was in diamonds or the press makes the same piece of equipment again, after it.
  void expectPaidOnce(const Before& press, const Wealth& after, const std::weak_ptr<Pressed>& pressed, bool isPressableBeforeAnswer) {
    const Wealth& before = press.wealth;
    EXPECT_FALSE(isPressableBeforeAnswer && hasPaid(before, after))
        << "a second press pays again: the button needs request<>(), by which it rests until the answer";
    if (!canBePressed(pressed) || !takesDoubleClicks(pressed.lock()->widget)) return;
    Widget& button = pressed.lock()->widget;
    const bool hasPaidDiamonds = valueOf(after, Diamond) < valueOf(before, Diamond);
    EXPECT_FALSE(hasPaidDiamonds) << "a double click pays twice: the button lacks once=1 in its layout";
    const bool hasPaidAnything = std::ranges::any_of(before, [&](auto& had) { return valueOf(after, had.first) < had.second; });
    const bool mayMakeMany = button.repeats || std::ranges::count(drawPrizes, press.button);  // on purpose, or by luck
    const i64 piece = hasPaidAnything && !mayMakeMany ? newPiece(before, after) : 0;
    if (piece)
      EXPECT_FALSE(bringsAnother(button, piece))
          << "a double click pays for two pieces " << piece << ": the button lacks once=1 in its layout";
  }
  /// If the player or the hero has become stronger, their combat power must rise at once.
  void expectPowerUpdated() {
    const auto strength = [this](bool hero) { return session().character.part<Characters>().of(hero).fight; };
    const std::array before{strength(OfPlayer), strength(OfHero)};
    updateAttributes(session());
    EXPECT_EQ(before, (std::array{strength(OfPlayer), strength(OfHero)}))
        << "the press makes stronger, but combat power stays as it was: the server's answer lacks updateAttributes(s)";
  }
  Records sharedRecords() {
    // the client only has the levels of skills, so its record may stay the same when the server's changes
    constexpr std::string_view incomplete = "Skills";
    Records all;
    for (auto* kept : KeptBase::inOrder())
      if (const void* received = the<FactsController>().find(kept->type); received && kept->name != incomplete)
        all[kept->name] = {kept->how.write(session().character.find(kept->type)), kept->how.write(received)};
    return all;
  }
  /// What has changed on the server must also have changed in the client.
  void expectSent(const Records& before) {
    for (auto& [name, now] : sharedRecords())
      if (const auto was = before.find(name); was != before.end() && was->second.server != now.server)
        EXPECT_NE(was->second.client, now.client)
            << name << " has changed on the server, but the client still shows the old one: an s.send is missing";
  }
  /// A press that gives nothing must say why, or open something.
  void expectAnswer(const Seen& before, std::string_view page) {
    const bool changes = seenNow(page) != before;
    const auto tips = tipsSeen(*this);
    EXPECT_TRUE(changes || !tips.empty()) << "the press does nothing, and no message says why";
    static const std::regex lacksMoney("(钻石|元宝|金币)不足");
    for (auto& tip : tips) EXPECT_FALSE(isRich && std::regex_search(tip, lacksMoney)) << tip;
  }
  /// A press that takes money, brings nothing and closes its page must leave a message. Otherwise players wonder what they have paid for.
  void expectExplained(const Before& press, const Wealth& after) {
    constexpr std::string_view countedBelow = "WZZFBuyView";  // the page below this popup shows how many challenges the player has now
    const bool brings = std::ranges::any_of(after, [&](auto& has) { return has.second > valueOf(press.wealth, has.first); });
    if (hasPaid(press.wealth, after) && !brings && !views().isOpened(press.view) && press.view != countedBelow)
      EXPECT_NE(tipsSeen(*this), std::vector<std::string>()) << "the press takes money and closes the page, but nothing says what for";
  }
  static bool hasPaid(const Wealth& before, const Wealth& after) {
    return std::ranges::any_of(before, [&](auto& had) { return isMoney(had.first) && valueOf(after, had.first) < had.second; });
  }
  void expectPriced(const Wealth& before, const Wealth& after, const Reading& price) {
    for (auto [type, had] : before) {
      const i64 paid = had - valueOf(after, type);
      // A page needn't write "1" beside an item, and shows each piece of equipment by itself.
      const bool needsNoNumber = !isMoney(type) && (paid == 1 || judge_is_equip(type));
      if (paid > 0 && !needsNoNumber)
        EXPECT_TRUE(price.says(paid)) << "the page doesn't show the price: the press takes " << paid << " of item or money " << type;
    }
  }
  void expectPromised(const Wealth& before, const Wealth& after, const Reading& page, const Reading& asked) {
    for (auto [type, has] : after) {
      const i64 won = has - valueOf(before, type);
      if (won <= 0) continue;
      const bool showsWhat = isMoney(type) || page.shows(type) || asked.shows(type);
      const bool showsHowMany = won == 1 || page.says(won) || asked.says(won);
      EXPECT_TRUE(showsWhat && showsHowMany) << "the page doesn't show what a press brings: " << won << " of item or money " << type
                                             << ". If it can't, add the reason to `unsaid`";
    }
  }
  /// If the press has opened a window with its prizes, that must show all of them.
  void expectCompleteResult(const Before& press, const Wealth& after) {
    for (auto* view : views().getTopViews()) {
      const bool isOfSystem = !view->getRow().sys_id.empty();  // such as a page to which the press has led
      if (isOfSystem || std::ranges::count(press.open, view) || std::ranges::count(showGainsInTurn, view->getName())) continue;
      Reading result;
      result.add(view->root());
      bool isResult = false;
      std::string missing;
      for (auto [type, has] : after) {
        const i64 won = has - valueOf(press.wealth, type);
        if (won <= 0) continue;
        const bool isShown = result.shows(type);
        isResult |= isShown;
        if (!isShown || (won > 1 && !result.says(won))) missing += ::text(" %s x%s", getItemName(type), won);
      }
      if (isResult) EXPECT_EQ(missing, "") << view->getName() << " shows only a part of what the press has brought";
    }
  }
  /// Whether a page raises several things, and so may go on to the next one after a press.
  static bool raisesSeveral(std::string_view page) {
    for (auto* rules : GrowthRules::inOrder())
      for (auto* kind : rules->kinds)
        if (kind->view == page && rules->getSteps(myself(), *kind).size() > 1) return true;
    return false;
  }
  /// After a press, the open page must look the same as if it were opened again.
  void expectUpToDate(std::string_view name) {
    if (!views().isOpened(name) || std::ranges::count(reopensDifferently, name) || raisesSeveral(name)) return;
    const auto look = [&] {
      unrollLists(views().getOpenedUI(name)->root());
      return linesOf(name);
    };
    step(1.2);  // some news takes a moment to arrive, and a button may rest for a second
    const auto stays = look();
    closeAll();
    if (!openAlone(name)) return;
    const auto fresh = look();
    EXPECT_EQ(onlyIn(stays, fresh), onlyIn(fresh, stays))
        << "the page is out of date after the press: first what it shows, then what it should. One that forgets the chosen tab, row or "
           "order, or plays a scene first, stands in reopensDifferently";
  }
  static bool flashesOrHasBadge(const Widget& w) {
    return w.visible && (w.flashing || w.redDot || std::ranges::any_of(w.children, [](auto& c) { return flashesOrHasBadge(*c); }));
  }
  /// After all buttons have been pressed, the page's badge may be lit only if something on the page still flashes or has a badge.
  void expectReasonForBadge(const Act& act) {
    constexpr int checks = 100;  // enough for all badges, since each update() checks up to 50
    for (int i = 0; i < checks; ++i) the<RedDotManager>().update();
    if (!the<RedDotManager>().isRedById(act.badge)) return;
    closeAll();
    auto* page = openAlone(act.view);
    EXPECT_TRUE(page && flashesOrHasBadge(page->root())) << act.view;
  }
  static i64 valueOf(const Wealth& wealth, i64 type) {
    const auto at = wealth.find(type);
    return at == wealth.end() ? 0 : at->second;
  }
  std::map<std::string, List> leftBefore;  // by button: how much was left at its first press, as the page says it
  /// The amount that the page says is left must change between a button's first and second press.
  void expectFewerLeft(const std::string& place, const List& left) {
    const auto [before, isFirst] = leftBefore.emplace(place, left);
    if (!isFirst && !left.empty())
      EXPECT_NE(left, before->second)
          << "the page says that as many are left as before, behind 限购, 剩余 or 还可. If that counts something else, add it to `unsaid`";
  }
  void loseAll() {
    Belongings own(session());
    emptyBag(session());
    for (auto [kind, amount] : wealthOf(session()))
      if (isMoney(kind)) EXPECT_TRUE(own.spend(Money(kind), amount));
    step(0.05);
  }
  /// Presses all buttons that cost something, as a player who owns nothing.
  void pressDealsWithoutMeans(std::string_view name) {
    isRich = false;
    Presses presses(eachOnce);
    constexpr int most = 200;
    for (int n = 0; n < most; ++n) {
      returnToTown();
      loseAll();
      auto* view = openAlone(name);
      if (!view || !isPlaying()) return;
      auto next = presses.next(*view);
      while (next && !isDeal(name, *next->widget)) next = presses.next(*view);
      if (!next) return;
      SCOPED_TRACE(::text("%s %s", name, next->place));
      const auto seen = seenNow(name);
      const Wealth nothing = wealthOf(session());
      dropTips(*this);
      next->run();
      step(0.05);
      answerQuestion();
      step(0.2);
      if (isPlaying() && wealthOf(session()) == nothing) expectAnswer(seen, name);
    }
  }
  List leftToday(std::string_view name) {
    Reading page;
    if (auto* view = openAlone(name)) page.add(view->root());
    List left = page.numbersAfter("今日");
    std::ranges::sort(left);  // lists may be in another order
    return left;
  }
  /// Sets all counts of a module to their former values, plus `more`.
  void setCounts(ModuleType module, const Numbers& former, i64 more) {
    constexpr i64 lastKey = 12, firstDate = 1000000;  // larger numbers are dates, not counts
    for (i64 key = 0; key <= lastKey; ++key)
      if (former[key] < firstDate) setModule(session(), module, key, former[key] + more);
    step(0.05);
  }
  /// Uses up one more of everything that the page limits per day. Nothing says which counts these are, so this raises the counts of each
  /// module, and keeps them if the page shows less then.
  void useUp(std::string_view name) {
    for (auto& [module, numbers] : std::map(session().character.part<Modules>().player)) {
      const List before = leftToday(name);
      setCounts(ModuleType(module), numbers, 1);
      const List left = leftToday(name);
      const bool showsLess = left.size() >= before.size() && left < before;  // if a limit is gone, the page has changed in another way
      if (!showsLess) setCounts(ModuleType(module), numbers, 0);
    }
  }
  void pressAll(std::string_view name) {
    leftBefore.clear();
    Presses presses(eachOnce);
    constexpr int most = 200;
    for (int n = 0; n < most; ++n) {
      returnToTown();
      fillPockets(name);
      auto* view = openAlone(name);
      if (!view || !isPlaying()) return;
      const auto next = presses.next(*view);
      if (!next) return;
      const bool needsAnother = press(*view, *next);
      if (needsAnother) presses.allowAgain(next->place);
    }
  }
  /// The prizes that the player can take now, apart from those of the activity hall.
  std::vector<EarnedPrize> prizesReady() {
    const ServerPlayer player(session());
    std::vector<EarnedPrize> all;
    for (auto* feature : Earned::inOrder()) feature->add(player, all);
    return all;
  }
  /// Presses what flashes in the window, until nothing does.
  void pressLit(std::string_view name) {
    constexpr int most = 30;
    for (int n = 0; n < most; ++n) {
      auto* view = openAlone(name);
      const Widget* lit = view ? findLit(view->root()) : nullptr;
      if (!lit || !lit->clicked) return;
      const auto press = lit->clicked;  // a copy, since the press may close the window
      press();
      step(0.1);
    }
  }
  void touchAllTwice(std::string_view name) {
    constexpr int most = 50;
    Presses presses(eachOnce);
    for (int n = 0; n < most; ++n) {
      returnToTown();
      fillPockets(name);
      auto* view = showAlone(name);
      the<Screen>().frame(1);  // lets a second pass, so that the last touch doesn't count as the first half of a double click
      const auto next = view ? presses.next(view->root()) : std::nullopt;
      if (!next) return;
      SCOPED_TRACE(::text("%s %s", name, next->place));
      touchTwice(*next->widget);
    }
  }
  /// The second of two quick touches must bring no refusal, and must not press what has appeared under the finger.
  void touchTwice(Widget& w) {
    const Rect r = w.getWorldRect();
    const float x = r.x + r.width / 2;
    const float y = r.y + r.height / 2;
    const auto touch = [&] {
      the<Screen>().touchBegan(x, y);
      step(0.05);
      the<Screen>().touchEnded(x, y);
      step(0.1);
    };
    if (the<Screen>().widgetAt(x, y) != &w) return;  // the widget is covered, or out of sight
    dropTips(*this);
    takeSent();
    touch();
    // The second touch only matters if the first one has sent a request, without leaving the game or bringing a message.
    if (takeSent().empty() || !isPlaying() || !tipsSeen(*this).empty()) return;
    const auto* front = views().getFrontWindow();
    const Wealth before = wealthOf(session());
    touch();
    if (wealthOf(session()) == before) EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
    if (auto* now = views().getFrontWindow(); now && now != front)
      ADD_FAILURE() << "the second of two quick touches opens " << now->getName();
  }
  /// The share of the windows that this part tries.
  std::vector<const ViewRow*> myWindows() {
    std::vector<const ViewRow*> windows;
    int n = 0;
    for (auto& [name, row] : views().all()) {
      if (row->onMain || isLeftOut(name)) continue;
      if (n % parts == GetParam()) windows.push_back(row);
      ++n;
    }
    return windows;
  }
  /// Visits each page of the activity hall on the first day on which it is open, on servers of all ages.
  template <class F> void visitEvents(F visit) {
    std::set<i64> met;
    ServerCalendar calendar = today;
    for (const i64 merges : {0, 1, 2})
      for (i64 day = 1; day <= 35; ++day) {
        i64& age = merges ? calendar.mergeDay : calendar.openDay;
        age = day;
        calendar.mergeCount = merges;
        getServer().calendar = calendar;
        getServer().sendCalendar();
        step(0.1);
        for (const Act& act : std::vector(the<ActManagerController>().getActs())) {
          const bool isNew = act.open && met.insert(act.badge).second;
          const bool isOfThisPart = act.badge % parts == GetParam();  // each part of the test tries its share of the pages
          if (!isNew || !isOfThisPart) continue;
          begin(act.view, calendar);
          visit(act);
        }
      }
  }
};
}  // namespace
INSTANTIATE_TEST_SUITE_P(Parts, Bargains, testing::Range(0, parts));

/// A press must cost and give what its page says. Afterwards the page must show the new state, the next press must find less left, and a
/// new day must restore what is limited per day.
TEST_P(Bargains, keepThePromisesOfTheirPages) {
  for (auto* window : myWindows()) {
    const auto name = window->name;
    begin(name, today);
    const List atDawn = window->tabs ? List() : leftToday(name);  // the pages of tabs are tested separately
    pressAll(name);
    if (atDawn.empty()) continue;
    useUp(name);
    getServer().calendar.ahead += Time::day;
    getServer().sendCalendar();
    step(1);
    const List next = leftToday(name);  // may be more than in the morning, since bought exchanges stay until they are used
    EXPECT_TRUE(std::ranges::equal(next, atDawn, std::greater_equal())) << name;
  }
  expectNoErrors(*this);
}
/// The owner's tables may have experience and equipment among all prizes. Then, too, a page must show what a press brings: as much
/// experience as the player's level makes of it, and the piece for their job.
TEST_P(Bargains, keepThePromisesOfOtherTables) {
  for (auto& [name, path] : the<Files>().byName("config", ".tsv"))
    if (!std::ranges::count(withoutPrizes, name)) bringTable(name + ".tsv", withOtherPrizes(name, the<Files>().read(path).value()));
  job = Mage;
  for (auto* window : myWindows()) {
    begin(window->name, today);
    pressAll(window->name);
  }
  expectNoErrors(*this);
}
/// What a button of the activity hall costs and brings must also be what its page says. The badges of these pages must not stay lit without
/// a reason.
TEST_P(Bargains, ofEventsKeepTheirPromisesToo) {
  visitEvents([this](const Act& act) {
    pressAll(act.view);
    expectReasonForBadge(act);
  });
  expectNoErrors(*this);
}
/// So must the prizes of players who have paid for everything and reached all goals.
TEST_P(Bargains, keepWhatIsEarned) {
  for (auto* window : myWindows()) {
    begin(window->name, today);
    earnAll();
    pressAll(window->name);
  }
  visitEvents([this](const Act& act) {
    earnAll();
    pressAll(act.view);
  });
  expectNoErrors(*this);
}
/// The same with experience among the goods of all events, which grows with the player's level.
TEST_P(Bargains, ofEventsKeepThePromisesOfOtherTables) {
  for (auto& [name, path] : the<Files>().byName("config", ".table"))
    if (name.starts_with("ActivityConf") || name.starts_with("Festival"))
      bringTable(name + ".table", withExperienceFirst(the<Files>().read(path).value()));
  visitEvents([this](const Act& act) { pressAll(act.view); });
  expectNoErrors(*this);
}
/// What players have taken must not be there again on the next day, unless it is a new prize.
TEST_P(Bargains, giveNoPrizeAgainAtMidnight) {
  constexpr i64 plenty = 10000;
  begin("", today);
  earnAll();
  setModule(session(), MODULE_TYPE_XBXT_DATA, HUNT_DRAWS, plenty);
  auto taken = prizesReady();
  for (auto* window : myWindows()) pressLit(window->name);
  std::erase_if(taken, [left = prizesReady()](auto& prize) { return std::ranges::count(left, prize) > 0; });
  ++getServer().calendar.openDay;
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(1);
  const auto tomorrow = prizesReady();
  for (auto& prize : taken) EXPECT_EQ(std::ranges::count(tomorrow, prize), 0) << "midnight brings back a prize: " << prize.offer;
  expectNoErrors(*this);
}
/// On pages of the activity hall, the second of two quick touches must bring no refusal and open nothing.
TEST_P(Bargains, ofEventsIgnoreASecondQuickTouch) {
  constexpr i64 largestPayment = 107;
  visitEvents([this](const Act& act) {
    recharge(session(), largestPayment);  // many prizes are for payments
    touchAllTwice(act.view);
  });
  expectNoErrors(*this);
}

/// Players who can't pay must read what they lack, or be led to where they can get it.
TEST_P(Bargains, sayWhatThePlayerLacks) {
  // One start is enough for all pages: without means, the player buys nothing that would change the next page.
  constexpr std::string_view forAllPages;
  begin(forAllPages, today);
  for (auto* window : myWindows()) pressDealsWithoutMeans(window->name);
  expectNoErrors(*this);
}
/// On the pages of the activity hall, too, players who can't pay must read what they lack, or be led to where they can get it.
TEST_P(Bargains, ofEventsAlsoSayWhatThePlayerLacks) {
  visitEvents([this](const Act& act) { pressDealsWithoutMeans(act.view); });
  expectNoErrors(*this);
}

/// Players who touch the same place twice must neither buy what has only just appeared there, nor be led away by it.
TEST_P(Bargains, doNotAppearUnderTheFinger) {
  struct Way {
    std::string_view page, button;
    i64 tab = 0, day = 10;
  };
  constexpr Way ways[] = {{"LyfmView", "btnSkill"},
                          {"LyfmResultView", "btnClose"},
                          {"PetSkillView", "btnLearn"},
                          {"ActSubType_117", "btnGet"},
                          {.page = "ActSubType_4", .button = "box.btnOpen", .day = 15},
                          {.page = "newMallBaseView", .button = "page.goods.1.btnBuy", .tab = 3},
                          {"LTimeTargetView2", "btnGoto"},
                          {.page = "FestivalType15", .button = "taskList.3.btnGo", .day = 2},
                          {"BossWantedView", "btnJump"},
                          {"ActSubType_49", "btnBuy"},
                          {.page = "PetBigGiftBaseView", .button = "page.btnBuy", .tab = 2},
                          {.page = "PetBaseView", .button = "page.guide_layer.act_btn", .tab = 1}};
  for (size_t n = size_t(GetParam()); n < std::size(ways); n += parts) {
    const auto& [page, button, tab, day] = ways[n];
    for (auto [across, down] : {std::pair(0.5f, 0.2f), {0.5f, 0.5f}, {0.5f, 0.8f}, {0.05f, 0.5f}, {0.95f, 0.5f}}) {
      SCOPED_TRACE(::text("%s %s", page, button));
      ServerCalendar calendar = today;
      calendar.openDay = day;
      begin(page, calendar);
      returnToTown();
      fillPockets(page);
      setModule(session(), MODULE_TYPE_EXP_COPY, EXP_COPY_EARNED, 1);  // some experience, which LyfmResultView offers
      closeAll();
      ASSERT_TRUE(tab ? openAt(page, std::array{tab}) : openSample(page));
      step(1);
      const Rect r = widget(page, button).getWorldRect();
      const auto touch = [&] {
        the<Screen>().touchBegan(r.x + r.width * across, r.y + r.height * down);
        step(0.05);
        the<Screen>().touchEnded(r.x + r.width * across, r.y + r.height * down);
        step(0.8);
      };
      touch();
      const Wealth before = wealthOf(session());
      const i64 map = the<MainPlayData>().mapId;
      touch();
      EXPECT_FALSE(hasPaid(before, wealthOf(session())));
      EXPECT_EQ(the<MainPlayData>().mapId, map);
    }
  }
  expectNoErrors(*this);
}
