#include <regex>

#include "base/color.h"
#include "closeall.h"
#include "core/data/gamedata.h"
#include "core/ui/sample.h"
#include "core/ui/tabs.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "presses.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/growth/ChangeJob/ClassChange.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "seen.h"

namespace {
constexpr i64 weekCard = 1, monthCard = 2;
struct Person {
  std::string_view name;
  i64 level = 1, turns = 0, stage = 0, samsara = 0;
  i64 freeVip = 0, vip = 0, card = 0;  // card: weekCard, monthCard or 0
  i64 merges = 0;                      // how often the server was merged
  i64 day = 10;
};
constexpr Person people[] = {
    {.name = "newcomer"},
    {.name = "level80", .level = 80},
    {.name = "turns8", .level = 80, .turns = 8, .stage = 2, .freeVip = 5, .vip = 5},
    {.name = "turns15free", .level = 90, .turns = 15, .stage = 5, .samsara = 3, .card = weekCard, .merges = 1, .day = 40},
    {.name = "turns15vip", .level = 90, .turns = 15, .stage = 5, .samsara = 8, .vip = 10, .card = monthCard},
};
std::ostream& operator<<(std::ostream& out, const Person& who) { return out << who.name; }

/// A demand in a text, such as 轮回3重: 轮回 is its kind, 3 the amount, and 重 the unit.
struct Demand {
  std::string whole, kind, unit;
  i64 amount = 1;
};
/// How much the person has of what is demanded.
i64 amountOf(const Person& who, const Demand& d) {
  if (d.whole == "周卡") return who.card == weekCard;
  if (d.whole == "月卡") return who.card == monthCard;
  if (d.kind == "福利VIP") return who.freeVip;
  if (d.kind == "VIP") return std::max(who.vip, who.freeVip);
  if (d.kind == "轮回") return who.samsara;
  if (!d.kind.empty()) return 0;  // 境界, 套装 and 翅膀 always count as lacking
  if (d.unit == "阶") return who.stage;
  if (d.unit == "转") return who.turns;
  if (d.unit == "天") return who.day;
  return who.level;
}
std::vector<Demand> demandsIn(const std::string& words) {
  static const std::regex shape("(福利VIP|VIP|轮回|境界|套装|翅膀)?([0-9]+)(转|阶|重|级|天)?|周卡|月卡");
  std::vector<Demand> all;
  for (std::sregex_iterator at(words.begin(), words.end(), shape), end; at != end; ++at) {
    const std::string number = (*at)[2];
    Demand d{.whole = (*at)[0], .kind = (*at)[1], .unit = (*at)[3]};
    if (!number.empty()) d.amount = std::stoll(number);
    const bool isMereNumber = d.whole == number;  // asks for nothing
    if (!isMereNumber) all.push_back(d);
  }
  return all;
}
/// Whether the person lacks what `words` ask for; for "A或B" (A or B), whether they lack both. Nothing if the words don't ask for anything.
std::optional<bool> lacks(const Person& who, const std::string& words) {
  static const std::regex progress("([0-9]+)(级|转|阶|重)?/([0-9]+)\\2");
  static const std::regex levelOfBoss("\\[[0-9]+级\\]");
  const bool namesBoss = std::regex_search(words, levelOfBoss);     // such as 尸魔统领[26级]
  const bool saysWhenItOpens = words.find("后开启") != words.npos;  // such as 3天后开启
  if (namesBoss || saysWhenItOpens) return {};
  std::smatch part;
  if (std::regex_search(words, part, progress)) return std::stoll(part[1]) < std::stoll(part[3]);
  std::vector<bool> lacking;  // for each demand
  i64 turns = 0;              // a text may ask for turns before a level, as in 8转80级
  for (auto& d : demandsIn(words)) {
    const bool isLevel = d.kind.empty() && (d.unit == "级" || d.unit == "重");
    const bool isAnyLevelEnough = isLevel && who.turns > turns;
    lacking.push_back(!isAnyLevelEnough && amountOf(who, d) < d.amount);
    if (d.unit == "转") turns = d.amount;
  }
  if (lacking.empty()) return {};
  const bool isOneEnough = words.find("或") != words.npos;
  const auto lacksIt = [](bool is) { return is; };
  return isOneEnough ? std::ranges::all_of(lacking, lacksIt) : std::ranges::any_of(lacking, lacksIt);
}
/// Whether a refusal has another reason than the player's level and memberships, such as the hour.
bool hasOtherReason(const std::string& answer) {
  static const std::regex shape(
      "今日|活动未开启|非活动时间|击杀.+后开启|请通关前一关|请前往寻找|段位|(籍|令|灯|图|油)不足|穿戴整套|暂无BOSS|合服后|请再点一次|"
      "最多同时");
  return std::regex_search(answer, shape);
}
/// Whether a text shows that the player was allowed to do what they pressed: it announces a result, or asks whether to pay.
bool isOutcome(const std::string& answer) { return std::regex_search(answer, std::regex("成功|失败|是否花费|即可寻得")); }

/// Presses all buttons that lead to a fight, a map or another page, and checks that they let in every player who has what the page demands.
struct Doors : Playing, testing::WithParamInterface<Person> {
  using Open = std::function<void()>;
  using Path = std::vector<size_t>;  // from a window down to a widget: the index of each child
  Person who = GetParam();
  int entered = 0, refused = 0;
  bool ofEvents = false;  // whether the pages belong to events: then their buttons must work as long as the event lasts

  Doors() {
    login(Warrior, who.level);
    setDay();  // after the login, since a newcomer's login begins the server's first day
    grow();
    joinMemberships();
    giveTickets();
    step(0.3);
  }
  void setDay() {
    auto& calendar = getServer().calendar;
    calendar.openDay = who.day;
    calendar.mergeCount = who.merges;
    constexpr i64 daysSinceMerge = 8;
    calendar.mergeDay = who.merges ? daysSinceMerge : 0;
    getServer().sendCalendar();
  }
  /// Gives the player and the hero the turns and stages of the person.
  void grow() {
    auto& s = session();
    for (bool hero : {false, true}) {
      setTurns(s, hero, who.turns);
      setModule(s, ClassChange::kinds[hero].module, TURNPOST_STAGE, who.stage);
      setAttributes(s, hero, {ROLEATTRIB_TURNPOST_LEVEL}, {who.stage});
    }
    constexpr i64 levelsOfAStage = 6;
    setModule(s, MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, who.samsara * levelsOfAStage);
  }
  void joinMemberships() {
    auto& s = session();
    const auto tomorrow = i64(s.server.calendar.now()) + Time::day;
    setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, who.freeVip);
    setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_WEEK_CARD_END, who.card == weekCard ? tomorrow : 0);
    setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_MONTH_CARD_END, who.card == monthCard ? tomorrow : 0);
    setAttributes(s, OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {who.vip});
  }
  /// Gives the items that the maps of bosses take at the entrance.
  void giveTickets() {
    for (auto table : {"PersonalBossData", "HighBossData", "BossMapData"})
      for (auto& map : ::table<BossMapData>(table).all())
        if (map.req_itemtype && !myself().owned(map.req_itemtype)) Belongings(session()).give(map.req_itemtype, 99);
  }
  /// Restores the stamina and the visits to bosses that were used up today.
  void rest() {
    auto& s = session();
    for (i64 key : {BOSS_STAMINA, BOSS_TOKENS, BOSS_OTHERWORLD_STAMINA}) setModule(s, MODULE_TYPE_BOSS_COMMON, key, 60);
    for (i64 key : {HIGH_BOSS_VIP_USES, HIGH_BOSS_CARD_USES, HIGH_BOSS_USES}) setModule(s, MODULE_TYPE_HIGH_BOSS, key, 0);
    for (i64 tier : {1, 2, 3}) setModule(s, MODULE_TYPE_HIGH_BOSS, PRIVILEGE_BOSS_USES + tier, 0);
  }
  static bool isTravelling() { return !the<GameData>().isInScene || !the<MainPlayData>().mapId; }
  void arrive() {
    for (int tenths = 0; tenths < 100 && (isTravelling() || isOpen("FubenEnterEffect")); ++tenths) step(0.1);
  }
  BaseView* openAlone(const Open& open) {
    arrive();
    if (the<MainPlayData>().mapId != mainTown) {
      goToTown();
      rest();
    }
    closeAll();
    open();
    step(0.05);
    auto* front = the<ViewManager>().getFrontWindow();
    if (!front || front->getRow().onMain) return nullptr;
    unrollLists(front->root());
    return front;
  }

  struct Found {
    std::vector<Path> doors;  // buttons that lead somewhere, or flash
    std::vector<Path> rows;   // what else can be pressed in lists
  };
  static bool isDoor(const Widget& w) {
    static const std::regex words("进 *入|挑 *战|前 *往|击 *杀|试 *炼");
    static const std::regex names("btn_?([gG]o|[gG]oto|[eE]nter|[cC]hallenge2?|Name)|tiaozhan");  // btnName bears the name of a boss's map
    return std::regex_search(*w.text, words) || std::regex_match(w.name, names);
  }
  /// Adds the doors and rows in a widget, whose own path is `at`.
  static void addFound(Widget& w, Path& at, bool inList, Found& found) {
    if (!w.visible) return;
    if (w.clicked && w.isUsable()) {
      if (isDoor(w) || w.flashing)
        found.doors.push_back(at);
      else if (inList)
        found.rows.push_back(at);
    }
    for (size_t i = 0; i < w.children.size(); ++i) {
      at.push_back(i);
      addFound(*w.children[i], at, inList || w.kind == Widget::Kind::List, found);
      at.pop_back();
    }
  }
  static Found lookAround(BaseView& view) {
    Found found;
    Path at;
    constexpr bool inList = false;
    addFound(view.root(), at, inList, found);
    return found;
  }
  static Widget* find(Widget& root, const Path& at) {
    Widget* w = &root;
    for (size_t i : at) w = w && i < w->children.size() ? w->children[i].get() : nullptr;
    return w;
  }
  /// Collects all texts that are written in red. withLists: also those in lists.
  static void addReds(const Widget& w, std::vector<std::string>& reds, bool withLists) {
    if (!w.visible || (!withLists && w.kind == Widget::Kind::List)) return;
    static const std::regex font("<font[^>]*color *= *['\"]?(#[0-9a-fA-F]{6})[^>]*>([^<]*)");
    const auto isRed = [](Colour c) { return c.r > 200 && c.g < 100 && c.b < 100; };
    const std::string text = *w.text;
    if (isRed((*w.style).colour) && w.picture->empty()) reds.push_back(plainText(text));
    for (std::sregex_iterator at(text.begin(), text.end(), font), end; at != end; ++at)
      if (isRed(Color::parseStr((*at)[1].str()))) reds.push_back((*at)[2]);
    for (auto& c : w.children) addReds(*c, reds, withLists);
  }
  /// What the player reads after a press: messages and questions.
  std::string readNow() {
    std::string answer;
    for (auto& tip : tipsSeen(*this)) answer += plainText(tip) + " ";
    if (isOpen("QuestionView"))
      for (auto& line : linesOf("QuestionView")) answer += plainText(line) + " ";
    return answer;
  }
  /// What may say beside a door why it refuses: all red texts in its row of a list or, outside of lists, on the page. The door's own text
  /// counts, too, since some buttons name their requirement.
  static std::vector<std::string> hintsBeside(const Widget& door) {
    const Widget* row = &door;
    while (row->parent && row->parent->kind != Widget::Kind::List) row = row->parent;
    const bool isInList = row->parent != nullptr;
    std::vector<std::string> hints;
    addReds(*row, hints, isInList);
    hints.push_back(plainText(*door.text));
    return hints;
  }
  void press(Widget& door) {
    const auto hints = hintsBeside(door);
    const bool wasLit = door.flashing || door.redDot;
    const bool leadsSomewhere = isDoor(door);
    const i64 map = the<MainPlayData>().mapId;
    dropTips(*this);
    const auto press = door.clicked;  // a copy, since the press may close the window
    press();
    step(0.1);
    arrive();
    const std::string answer = readNow();
    const bool hasEntered = the<MainPlayData>().mapId != map;
    entered += hasEntered;
    if (hasEntered || answer.empty() || isOutcome(answer)) return;
    ++refused;
    EXPECT_FALSE(wasLit) << "a button flashes or has a badge, and then refuses the player: " << answer;
    EXPECT_TRUE(!ofEvents || answer.find("活动未开启") == answer.npos) << "the page of an event leads to something that isn't open";
    if (leadsSomewhere) expectReason(answer, hints);
  }
  /// A refusal must name what the player lacks. If it names nothing, a hint beside the door must do so.
  void expectReason(const std::string& refusal, const std::vector<std::string>& hints) {
    if (hasOtherReason(refusal)) return;
    const auto explains = [this](const std::string& hint) { return hasOtherReason(hint) || lacks(who, hint).value_or(false); };
    const auto lacking = lacks(who, refusal);
    EXPECT_TRUE(lacking ? *lacking : std::ranges::any_of(hints, explains))
        << "refuses a player who has what is asked for, or in words that lacks() and hasOtherReason() don't know: " << refusal;
  }
  /// A page may write in red only what the player lacks.
  void expectRedOnlyForLacks(const Widget& page) {
    constexpr bool withLists = true;
    std::vector<std::string> reds;
    addReds(page, reds, withLists);
    for (auto& red : reds) EXPECT_TRUE(lacks(who, red).value_or(true)) << "written in red, though the player has it: " << red;
  }
  /// Presses a row of the page. Returns false if that leads away from the page, or if the row has gone.
  bool choose(BaseView& page, const Path& row) {
    auto* choice = find(page.root(), row);
    if (!choice || !choice->clicked) return false;
    const auto press = choice->clicked;  // a copy, since the press may rebuild the row
    press();
    step(0.05);
    // If the server refuses the row, its message must come now. After the next press, it would look like the answer to that one.
    for (int tenths = 0; tenths < 5 && isAnswerAwaited(); ++tenths) step(0.1);
    if (the<ViewManager>().getFrontWindow() != &page) return false;
    unrollLists(page.root());
    return true;
  }
  static bool isInList(const Widget& widget) {
    for (auto* w = &widget; w; w = w->parent)
      if (w->kind == Widget::Kind::List) return true;
    return false;
  }
  /// Presses all doors of a page: as it opens, and after a press on each of its rows.
  void visit(const std::string& name, const Open& open) {
    SCOPED_TRACE(name);
    auto* page = openAlone(open);
    if (!page) return;
    expectRedOnlyForLacks(page->root());
    auto rows = lookAround(*page).rows;
    rows.insert(rows.begin(), Path());  // the page as it opens, before any row is pressed
    std::set<Path> triedInLists;        // these doors are the same whichever row is chosen
    for (auto& row : rows) {
      std::set<Path> tried = triedInLists;
      while (true) {
        page = openAlone(open);  // anew for each door, since a press may lead away
        if (!page) return;
        if (!row.empty() && !choose(*page, row)) break;
        const auto doors = lookAround(*page).doors;
        const auto next = std::ranges::find_if(doors, [&](auto& at) { return !tried.contains(at); });
        if (next == doors.end()) break;
        Widget& door = *find(page->root(), *next);
        tried.insert(*next);
        if (isInList(door)) triedInLists.insert(*next);
        SCOPED_TRACE(::text("%s of row %s", door.name, row.empty() ? 0 : row.back() + 1));
        press(door);
      }
    }
  }
  std::set<std::string_view> met;
  void visitPages(std::string_view view) {
    const auto* row = the<ViewManager>().rowOf(view);
    if (!row || (!row->sys_id.empty() && !TransportUtil::is_open_sys(row->sys_id))) return;
    const bool isNew = met.insert(row->name).second;
    if (!isNew) return;
    if (!row->tabs) return visit(std::string(row->name), [name = row->name] { openSample(name); });
    for (auto& tab : row->tabs->pages)
      if (tab.sys_id.empty() || TransportUtil::is_open_sys(tab.sys_id)) visitPages(tab.view);
  }
};

struct EventDoors : Doors {
  std::set<std::tuple<i64, i64, bool>> visited;  // the page's badge, its stage, and whether this was its first day
  EventDoors() { ofEvents = true; }
  /// Tries the pages of events on their first and last day, when the places behind their buttons may not be open yet, or no longer.
  void visitPagesThatBeginOrEnd() {
    const double today = Time::getZoreTime(getServer().calendar.now());
    for (const Act& act : std::vector(the<ActManagerController>().getActs())) {
      const bool begins = act.begin >= today;
      const bool ends = act.end <= today + Time::day;
      if (!act.open || !(begins || ends)) continue;
      const bool isNew = visited.insert({act.badge, act.stage, begins}).second;
      if (!isNew) continue;
      visit(::text("%s %s on day %s after %s merges", act.view, act.id, who.day, who.merges), [&act] {
        if (auto* page = dynamic_cast<ActPageBase*>(openSample(act.view))) page->showAct(act.badge);
      });
    }
  }
};
}  // namespace
INSTANTIATE_TEST_SUITE_P(People, Doors, testing::ValuesIn(people), [](auto& of) { return std::string(of.param.name); });

/// If the page says that a player may enter, the server must let them in. If it refuses a player, they must read what they lack, and only
/// that may be red.
TEST_P(Doors, letInWhoeverHasWhatThePageDemands) {
  for (auto& [name, row] : the<ViewManager>().all())
    if (!row->sys_id.empty()) visitPages(name);
  for (auto& npc : table<NpcData>().all())
    if (npc.id != NpcViewConst::dragonSmith)  // the smith's window has a badge for players with dragon stones, even before the event
      visit(::text("NPC %s", npc.id), [id = npc.id] { dispatch(Event::NPCClicked{id}); });
  EXPECT_GT(entered, 0);
  EXPECT_GT(refused, 0);
}

INSTANTIATE_TEST_SUITE_P(People, EventDoors, testing::Values(people[1], people[4]), [](auto& of) { return std::string(of.param.name); });

/// Lets the days pass from a server's first day until after its third merge.
TEST_P(EventDoors, leadToOpenPlaces) {
  auto& calendar = getServer().calendar;
  who.day = 1;
  constexpr i64 daysBeforeFirstMerge = 28, daysBetweenMerges = 35;
  for (const i64 merges : {0, 1, 2, 3})
    for (i64 day = 1; day <= (merges ? daysBetweenMerges : daysBeforeFirstMerge); ++day, ++who.day) {
      calendar.openDay = who.day;
      calendar.mergeCount = who.merges = merges;
      calendar.mergeDay = merges ? day : 0;
      getServer().sendCalendar();
      step(0.1);
      visitPagesThatBeginOrEnd();
      calendar.ahead += Time::day;
    }
  EXPECT_GT(visited.size(), 200u);
}
