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
struct Person {
  std::string_view name;
  i64 level = 1, turns = 0, stage = 0, samsara = 0;
  i64 freeVip = 0, vip = 0, card = 0;  // card: 1 for the week card, 2 for the month card
  i64 merges = 0;                      // how often the server was merged
  i64 day = 10;
};
constexpr Person people[] = {
    {.name = "newcomer"},
    {.name = "level80", .level = 80},
    {.name = "turns8", .level = 80, .turns = 8, .stage = 2, .freeVip = 5, .vip = 5},
    {.name = "turns15free", .level = 90, .turns = 15, .stage = 5, .samsara = 3, .card = 1, .merges = 1, .day = 40},
    {.name = "turns15vip", .level = 90, .turns = 15, .stage = 5, .samsara = 8, .vip = 10, .card = 2},
};
std::ostream& operator<<(std::ostream& out, const Person& who) { return out << who.name; }

/// Whether the person lacks what `words` ask for; for "A或B" (A or B), whether they lack both. Nothing if the words don't ask for anything.
std::optional<bool> lacks(const Person& who, const std::string& words) {
  static const std::regex progress("([0-9]+)(级|转|阶|重)?/([0-9]+)\\2"), name("\\[[0-9]+级\\]"),
      demand("(福利VIP|VIP|轮回|境界|套装|翅膀)?([0-9]+)(转|阶|重|级|天)?|周卡|月卡");
  std::smatch part;
  if (std::regex_search(words, name) || words.find("后开启") != words.npos) return {};
  if (std::regex_search(words, part, progress)) return std::stoll(part[1]) < std::stoll(part[3]);
  const bool either = words.find("或") != words.npos;
  std::optional<bool> all;
  i64 turns = 0;  // a text may ask for turns before a level, as in 8转80级
  for (std::sregex_iterator at(words.begin(), words.end(), demand), end; at != end; ++at) {
    const std::string whole = (*at)[0], kind = (*at)[1], unit = (*at)[3];
    const i64 asked = (*at)[2].matched ? std::stoll((*at)[2]) : 1;
    if ((*at)[2].matched && kind.empty() && unit.empty()) continue;
    const i64 has = whole == "周卡"     ? who.card == 1
                    : whole == "月卡"   ? who.card == 2
                    : kind == "福利VIP" ? who.freeVip
                    : kind == "VIP"     ? std::max(who.vip, who.freeVip)
                    : kind == "轮回"    ? who.samsara
                    : !kind.empty()     ? 0
                    : unit == "阶"      ? who.stage
                    : unit == "转"      ? who.turns
                    : unit == "天"      ? who.day
                    : who.turns > turns ? asked
                                        : who.level;
    if (unit == "转") turns = asked;
    const bool isLacking = has < asked;
    if (!all)
      all = isLacking;
    else
      all = either ? *all && isLacking : *all || isLacking;
  }
  return all;
}
/// Whether a refusal has another reason than the player's level and memberships, such as the hour.
bool isOfTheMoment(const std::string& told) {
  static const std::regex shape(
      "今日|活动未开启|非活动时间|击杀.+后开启|请通关前一关|请前往寻找|段位|(籍|令|灯|图|油)不足|穿戴整套|暂无BOSS|合服后|请再点一次");
  return std::regex_search(told, shape);
}
/// Whether a text announces the result of an action that the player was allowed to do.
bool isOutcome(const std::string& told) { return std::regex_search(told, std::regex("成功|失败|是否花费|即可寻得")); }

/// Presses all buttons that lead to a fight, a map or another page, and checks that they admit the players whom their page names.
struct Doors : Playing, testing::WithParamInterface<Person> {
  using Open = std::function<void()>;
  using Place = std::vector<size_t>;  // the path from a window down to a widget: the index of each child
  Person who = GetParam();
  int entered = 0, refused = 0;
  bool ofEvents = false;  // whether the pages belong to events: then their buttons must work as long as the event lasts

  Doors() {
    login(Warrior, who.level);
    auto& calendar = getServer().calendar;  // set after the login, since a newcomer's login begins the server's first day
    calendar.openDay = who.day;
    calendar.mergeCount = who.merges;
    calendar.mergeDay = 8 * who.merges;
    getServer().sendCalendar();
    auto& s = session();
    for (bool hero : {false, true}) {
      setTurns(s, hero, who.turns);
      setModule(s, ClassChange::kinds[hero].module, TURNPOST_STAGE, who.stage);
      setAttributes(s, hero, {ROLEATTRIB_TURNPOST_LEVEL}, {who.stage});
    }
    constexpr i64 starsOfAStage = 6;
    const auto end = i64(s.server.calendar.now()) + Time::day;
    setModule(s, MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, who.samsara * starsOfAStage);
    setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, who.freeVip);
    setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_WEEK_CARD_END, who.card == 1 ? end : 0);
    setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_MONTH_CARD_END, who.card == 2 ? end : 0);
    setAttributes(s, OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {who.vip});
    for (auto table : {"PersonalBossData", "HighBossData", "BossMapData"})
      for (auto& map : ::table<BossMapData>(table).all())
        if (map.req_itemtype && !myself().owned(map.req_itemtype)) Belongings(s).give(map.req_itemtype, 99);
    step(0.3);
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
    closeAllBut();
    open();
    step(0.05);
    auto* front = the<ViewManager>().getFrontWindow();
    if (!front || front->getRow().onMain) return nullptr;
    unrollLists(front->root());
    return front;
  }

  struct Found {
    std::vector<Place> doors, rows;
  };
  static bool isDoor(const Widget& w) {
    static const std::regex words("进 *入|挑 *战|前 *往|击 *杀|试 *炼"),
        names("btn_?([gG]o|[gG]oto|[eE]nter|[cC]hallenge2?|Name)|tiaozhan");
    return std::regex_search(*w.text, words) || std::regex_match(w.name, names);
  }
  static void look(Widget& w, Place& at, bool inList, Found& found) {
    if (!w.visible) return;
    if (w.clicked && w.isUsable()) {
      if (isDoor(w) || w.flashing)
        found.doors.push_back(at);
      else if (inList)
        found.rows.push_back(at);
    }
    for (size_t i = 0; i < w.children.size(); ++i) {
      at.push_back(i);
      look(*w.children[i], at, inList || w.kind == Widget::Kind::List, found);
      at.pop_back();
    }
  }
  static Found lookAround(BaseView& view) {
    Found found;
    Place at;
    look(view.root(), at, false, found);
    return found;
  }
  static Widget* find(Widget& root, const Place& at) {
    Widget* w = &root;
    for (size_t i : at) w = w && i < w->children.size() ? w->children[i].get() : nullptr;
    return w;
  }
  /// Collects all texts that are written in red.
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
  std::string toldNow() {
    std::string told;
    for (auto& tip : tipsSeen(*this)) told += plainText(tip) + " ";
    if (isOpen("QuestionView"))
      for (auto& line : linesOf("QuestionView")) told += plainText(line) + " ";
    return told;
  }
  void press(Widget& door) {
    Widget* row = &door;
    while (row->parent && row->parent->kind != Widget::Kind::List) row = row->parent;
    std::vector<std::string> reds;
    addReds(*row, reds, row->parent);
    reds.push_back(plainText(*door.text));  // some buttons name their requirement in their own text
    const bool calls = door.flashing || door.redDot, enters = isDoor(door);
    const i64 map = the<MainPlayData>().mapId;
    tipsSeen(*this);
    const auto press = door.clicked;  // a copy, since the press may close the window
    press();
    step(0.1);
    arrive();
    const std::string told = toldNow();
    if (told.empty() || the<MainPlayData>().mapId != map) {
      entered += the<MainPlayData>().mapId != map;
      return;
    }
    if (isOutcome(told)) return;
    ++refused;
    EXPECT_FALSE(calls) << "a button flashes or has a badge, and then refuses the player: " << told;
    EXPECT_TRUE(!ofEvents || told.find("活动未开启") == told.npos) << "the page of an event leads to something that isn't open";
    if (!enters || isOfTheMoment(told)) return;
    const auto named = lacks(who, told);
    EXPECT_TRUE(named ? *named
                      : std::ranges::any_of(reds, [this](auto& red) { return isOfTheMoment(red) || lacks(who, red).value_or(false); }))
        << "refuses a player who has what is asked for, or in words that lacks() and isOfTheMoment() don't know: " << told;
  }
  /// A page may write in red only what the player lacks.
  void expectTrue(const Widget& page) {
    std::vector<std::string> reds;
    addReds(page, reds, true);
    for (auto& red : reds) EXPECT_TRUE(lacks(who, red).value_or(true)) << "written in red, though the player has it: " << red;
  }
  void visit(const std::string& name, const Open& open) {
    SCOPED_TRACE(name);
    auto* page = openAlone(open);
    if (!page) return;
    expectTrue(page->root());
    auto rows = lookAround(*page).rows;
    rows.insert(rows.begin(), Place());  // the page as it opens, before any row is pressed
    std::set<Place> known;               // buttons outside of the rows are the same whichever row is chosen
    for (auto& row : rows)
      for (std::set<Place> tried;;) {
        page = openAlone(open);
        if (!page) return;
        if (!row.empty()) {
          auto* choice = find(page->root(), row);
          if (!choice || !choice->clicked) break;
          const auto choose = choice->clicked;
          choose();
          step(0.05);
          // Otherwise a refusal for the row would be taken for a refusal of the button.
          for (int tenths = 0; tenths < 5 && isAnswerAwaited(); ++tenths) step(0.1);
          if (the<ViewManager>().getFrontWindow() != page) break;
          unrollLists(page->root());
        }
        const auto doors = lookAround(*page).doors;
        const auto next = std::ranges::find_if(doors, [&](auto& at) { return !known.contains(at) && tried.insert(at).second; });
        if (next == doors.end()) break;
        Widget& door = *find(page->root(), *next);
        for (auto* w = &door; w; w = w->parent)
          if (w->kind == Widget::Kind::List) known.insert(*next);
        SCOPED_TRACE(::text("%s of row %s", door.name, row.empty() ? 0 : row.back() + 1));
        press(door);
      }
  }
  std::set<std::string_view> met;
  void visitPages(std::string_view view) {
    const auto* row = the<ViewManager>().rowOf(view);
    if (!row || (!row->sys_id.empty() && !TransportUtil::is_open_sys(row->sys_id)) || !met.insert(row->name).second) return;
    if (!row->tabs) return visit(std::string(row->name), [name = row->name] { openSample(name); });
    for (auto& tab : row->tabs->pages)
      if (tab.sys_id.empty() || TransportUtil::is_open_sys(tab.sys_id)) visitPages(tab.view);
  }
};

struct EventDoors : Doors {
  std::set<std::tuple<i64, i64, bool>> known;
  EventDoors() { ofEvents = true; }
  /// Tries the pages of events on their first and last day, when the places behind their buttons may not be open yet, or no longer.
  void visitPagesThatBeginOrEnd() {
    const double today = Time::getZoreTime(getServer().calendar.now());
    for (const Act& act : std::vector(the<ActManagerController>().getActs())) {
      const bool begins = act.begin >= today, ends = act.end <= today + Time::day;
      if (act.open && (begins || ends) && known.insert({act.badge, act.stage, begins}).second)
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
TEST_P(Doors, admitWhomTheirPageNames) {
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
  for (const i64 merges : {0, 1, 2, 3})
    for (i64 day = 1; day <= (merges ? 35 : 28); ++day, ++who.day) {
      calendar.openDay = who.day;
      calendar.mergeCount = who.merges = merges;
      calendar.mergeDay = merges ? day : 0;
      getServer().sendCalendar();
      step(0.1);
      visitPagesThatBeginOrEnd();
      calendar.ahead += Time::day;
    }
  EXPECT_GT(known.size(), 200u);
}
