#include "qngame/shared/world/TransportUtil.h"

#include "base/texts.h"
#include "core/ask/gates.h"
#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/ui/tabs.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/shared/world/ways.h"

namespace {
struct SystemOpenData {
  std::string_view name;
  i64 req_level, open_day, close_day;
};

struct BottomData {
  std::span<const i64> link_id;
};

/// The numbers of a gate one by one: {15301} is {153, 1}, and {39, 0} is {39}.
SysId splitUp(const SysId& gate) {
  SysId parts = gate;
  if (!parts.empty() && parts[0] >= 1000) {
    const int first = parts[0] / 100;
    const int second = parts[0] % 100;
    parts[0] = first;
    if (second) parts.insert(parts.begin() + 1, second);
  }
  while (!parts.empty() && !parts.back()) parts.pop_back();
  return parts;
}
constexpr const char* notYet = "该功能暂未开启";
using Gates = std::vector<Found<SystemOpenData>>;
/// Stands for a row that was left out because of a mistake: its system stays closed, as nobody knows when it opens.
constexpr SystemOpenData unreadable{.name = "", .req_level = greatestNumber, .open_day = greatestNumber, .close_day = 0};
/// The rows that must all be open for a gate: its own, and those of the gates above it.
Gates gateAndThoseAbove(const SysId& parts) {
  const auto systems = table<SystemOpenData>();
  Gates rows;
  i64 key = 0;
  for (int part : parts) {
    if (key && part >= 100) break;  // a number from 100 on says what a page shows, and names no system
    key = key * 100 + part;
    if (const auto row = systems.isLeftOut(key) ? &unreadable : systems.find(key)) rows.push_back(row);
  }
  return rows;
}
i64 greatest(const Gates& gates, i64 SystemOpenData::* field) {
  i64 n = 0;
  for (auto& row : gates) n = std::max(n, (*row).*field);
  return n;
}

/// Systems that have their place in the window of another.
struct Guest {
  int system;
  SysId place;
};
const std::array guests{Guest{SYS_TREASURE, {SYS_TLBY}},         Guest{SYS_PRACTICE_ROOM, {SYS_CHALLENGE, 3}},
                        Guest{SYS_FESTIVAL_2, {SYS_FESTIVAL_1}}, Guest{SYS_FESTIVAL_3, {SYS_FESTIVAL_1}},
                        Guest{SYS_SHACHENG, {SYS_LCZB}},     // both names mean the same siege
                        Guest{189, {SYS_LEGEND_EQUIP, 1}}};  // another number of the player's god equipment: @use,3,18901,2 is the armour
/// The path through the windows to a system. If the system has its place in another's window, the path leads through that window.
SysId pathTo(const SysId& system) {
  const auto guest = std::ranges::find(guests, system[0], &Guest::system);
  if (guest == guests.end()) return system;
  SysId path = guest->place;
  path.insert(path.end(), system.begin() + 1, system.end());  // what follows the system's own number leads on inside its page
  return path;
}
/// The gates of a system. If it has its place in another system's window, it opens once both systems are open. The gates of the system that
/// opens later come first, since players read what the first closed gate asks for.
Gates gatesOf(const SysId& parts) {
  Gates own = gateAndThoseAbove(parts);
  if (parts.empty()) return own;
  const SysId path = pathTo(parts);
  if (path == parts) return own;
  const auto whenOpen = [](const Gates& gates) {
    return std::pair(greatest(gates, &SystemOpenData::open_day), greatest(gates, &SystemOpenData::req_level));
  };
  Gates host = gateAndThoseAbove(path);
  if (whenOpen(host) > whenOpen(own)) std::swap(host, own);
  own.insert(own.end(), host.begin(), host.end());
  return own;
}

/// Which gates are closed. Badges ask for this all the time, but it seldom changes.
struct KnownGates {
  struct Hash {
    size_t operator()(const SysId& gate) const {
      size_t hash = 0;
      for (int part : gate) hash = 1000003 * hash + size_t(part);
      return hash;
    }
  };
  std::unordered_map<SysId, bool, Hash> closed;  // valid while asOf is the same
  std::array<i64, 3> asOf{};                     // the server's day, the player's level and stage of class change
};
struct GateKeeper {
  bool isSystemClosed(const Ask::isSystemClosed& q) {
    if (q.tell) {  // the player is to read the reason, which KnownGates doesn't keep
      const Can open = TransportUtil::is_open_sys(q.gate);
      if (!open) refuse(open);
      return !open;
    }
    auto& known = derived<KnownGates>();
    const auto& me = the<MainPlayData>();
    const std::array<i64, 3> now{the<GameData>().getServerStartDay(), me.getAllLevel(), me.zhuanZhiLevel};
    if (known.asOf != now) known.closed.clear();
    known.asOf = now;
    const auto [at, isNew] = known.closed.try_emplace(q.gate);
    if (isNew) at->second = !TransportUtil::is_open_sys(q.gate);
    return at->second;
  }
  i64 getPlayerLevel(const Ask::getPlayerLevel&) { return the<MainPlayData>().level; }
  GateKeeper() { replies<&GateKeeper::isSystemClosed, &GateKeeper::getPlayerLevel>(this); }
};
const Service<GateKeeper> keeper{Life::Game, 10};

enum Kind { Place = 1, Hunt = 2, Window = 3 };  // where a command leads
/// The numbers of a command such as "@use,3,39,1,1, 300": its Kind, where it leads, and perhaps more. Nothing if it isn't a command.
std::optional<List> numbersOf(std::string_view command) {
  constexpr std::string_view start = "@use,";
  if (const auto place = toNumber(command)) return List{Place, *place};  // a link may be nothing but the number of a place
  if (!command.starts_with(start)) return {};
  List numbers;
  for (auto word : split2(command.substr(start.size()), ",")) {
    const size_t spaces = std::min(word.find_first_not_of(' '), word.size());
    const auto n = toNumber(word.substr(spaces));
    if (!n) return {};
    numbers.push_back(*n);
  }
  if (numbers.size() < 2) return {};
  return numbers;
}
SysId gateOf(const List& numbers) { return {numbers.begin() + 1, numbers.end()}; }

struct Destination {
  const ViewRow* window = nullptr;
  List path;  // the rest of the path, inside the window
};
bool beginsWith(const SysId& path, const SysId& gate) {
  return gate.size() <= path.size() && std::ranges::equal(gate, std::span(path).first(gate.size()));
}
/// Whether the command names a tab that the window doesn't have.
bool lacksTab(const Destination& to) {
  if (!to.window || !to.window->tabs || to.path.empty()) return false;
  const auto& tabs = to.window->tabs->pages;  // empty if the window's class makes them
  return !tabs.empty() && !placeOfTab(tabs, to.path[0]);
}
/// Finds the window of a system. Systems and windows are numbered like the chapters of a book: {5, 2, 1} is in the window {5, 2} or, if
/// there is none, in {5}. The remaining numbers lead on inside the window.
Destination destinationOf(const SysId& system) {
  if (system.empty()) return {};
  const SysId wanted = pathTo(system);
  Destination destination;
  size_t longest = 0;
  for (auto& [name, row] : the<ViewManager>().all()) {
    const SysId window = splitUp(row->sys_id);
    if (window.size() <= longest || !beginsWith(wanted, window)) continue;
    longest = window.size();
    destination = {row, {wanted.begin() + i64(longest), wanted.end()}};
  }
  if (lacksTab(destination)) return {};
  return destination;
}
Can isOpen(const SysId& parts, i64 day, const CharacterData& who) {
  for (auto& row : gatesOf(parts)) {
    if (row == &unreadable) return notYet;
    if (row->close_day && day >= row->close_day) return text("%s已结束", row->name);
    if (day < row->open_day) return text("%s开服第%s天开启", row->name, row->open_day);
    if (const auto level = check_level(row->req_level, who); !level) return text("%s%s", row->name, level.opensAt());
  }
  return {};
}
Can isOpen(const SysId& parts) { return isOpen(parts, the<GameData>().getServerStartDay(), the<MainPlayData>()); }
/// Whether the tab at that path lets the player in: it may ask for more than its gate does.
Can mayEnterTab(const ViewRow* window, const SysId& path) {
  if (!window || !window->tabs) return {};
  for (auto& tab : window->tabs->pages) {
    const SysId gate = splitUp(tab.sys_id);
    const bool isMeant = !gate.empty() && beginsWith(path, gate);
    if (!isMeant || !tab.secondCheck) continue;
    if (const auto why = tab.secondCheck(); !why.empty()) return why;
  }
  return {};
}
/// Whether the command leads to a page that comes and goes, such as that of an event, and isn't there now.
bool isPageClosed(const List& numbers) {
  return numbers[0] == Window && numbers.size() > 2 && ask(Ask::isPageClosed{.system = numbers[1], .page = numbers[2]});
}
/// Whether the window to which the command leads is open, on the page that the command names: another one would only puzzle the player.
Can mayOpenWindow(const List& numbers) {
  const SysId parts = splitUp(gateOf(numbers));
  if (parts.empty()) return notYet;
  if (const Can open = isOpen({parts[0]}); !open) return open;
  if (isPageClosed(numbers)) return "活动未开启";
  const auto* window = destinationOf(parts).window;  // may belong to another system, which must be open, too
  if (!window) return notYet;
  if (const Can open = isOpen(splitUp(window->sys_id)); !open) return open;
  if (const Can open = isOpen(parts); !open) return open;
  return mayEnterTab(window, parts);
}
/// The lists of the boss hall begin with the weakest bosses, which have nothing for most players. A command that leads to such a list and
/// names no boss gets the level of the strongest one that the player can reach.
void nameBoss(List& numbers) {
  const bool leadsToPage = numbers.size() == 3 || numbers.size() == 4;  // the Kind, the system, the page and perhaps its tab
  if (!leadsToPage || numbers[1] != SYS_JIZHANBOSS) return;
  const i64 page = numbers[2];
  const i64 tab = valueAt(numbers, 3, 1);
  if (const i64 level = ask(Ask::getLevelWithinReach{page, tab})) numbers = {Window, SYS_JIZHANBOSS, page, tab, level};
}
void openWindow(List numbers) {
  nameBoss(numbers);
  Destination to = destinationOf(splitUp(gateOf(numbers)));
  if (!to.path.empty())  // puts zeros at the end back, which splitUp() has cut off: they may mean something to a page
    for (size_t i = numbers.size(); !numbers[i - 1]; --i) to.path.push_back(0);
  openAt(to.window->name, to.path);
}
/// Refuses a place that requires more turns of reincarnation than the player has made, or whose NPC would turn them away. Otherwise the
/// player would leave the hunt in vain.
Can mayLeaveFor(i64 id) {
  const auto place = getActivityTeleport(id);
  if (!place) return notYet;
  const auto level = check_level(place->level_req);
  if (!level && ReqLevel::of(place->level_req).turns) return text("%s%s", place->des, level.opensAt());
  constexpr size_t npc = 2;  // the place of the NPC in linkInfo()
  const i64 keeper = valueAt(linkInfo(place->linktext), npc);
  for (auto* door : Doorkeeper::inOrder())
    if (const std::string when = door->when(keeper); !when.empty()) return when;
  return {};
}
/// Whether a command with these numbers leads somewhere now. If not, says why, such as "练功房90级开启".
Can mayFollow(const List& numbers) {
  switch (numbers[0]) {
    case Place: return mayLeaveFor(numbers[1]);
    case Hunt: return {};
    case Window: return mayOpenWindow(numbers);
    default: return notYet;
  }
}
/// Runs the command, unless its way is closed. Closes the window from which the player goes there, unless only its page changes.
Can follow(std::string_view command, BaseView* from = nullptr, TransportUtil::Names behind = {}) {
  const auto numbers = numbersOf(command);
  if (!numbers) return notYet;
  if (const Can may = mayFollow(*numbers); !may) return may;
  const i64 kind = numbers->front();
  const bool mayBeKept = kind != Window && isActivityMap(the<MainPlayData>().mapId);  // the server may refuse to let the player go
  if (from && kind == Window && destinationOf(splitUp(gateOf(*numbers))).window == &from->getRow()) from = nullptr;
  if (from && mayBeKept) {
    closeOnArrival();
  } else if (from) {
    for (auto window : behind) the<ViewManager>().close(window);
    from->close();
  }
  if (kind == Window) openWindow(*numbers);
  if (kind == Hunt) ask(Ask::goHunting{});
  if (kind == Place) ask(Ask::gotoPlace{(*numbers)[1]});
  return {};
}
/// Whether there is such a place or window, open or not.
bool exists(const List& numbers) {
  if (numbers[0] == Place) return bool(getActivityTeleport(numbers[1]));
  return numbers[0] == Hunt || destinationOf(splitUp(gateOf(numbers))).window;
}
/// What a link runs: its own command or, while that way is closed and ClosedLinks names another that is open, the other one.
std::string_view commandOf(i64 link) {
  struct ClosedLinks {
    i64 link;
    std::string_view instead;
  };
  const auto row = table<JumplinkData>().find(link);
  const std::string_view own = row ? row->jump_id : "";
  const auto other = table<ClosedLinks>().find(link);
  const bool needsOther = other && !TransportUtil::checkCanShowGetWay(own) && TransportUtil::checkCanShowGetWay(other->instead);
  return needsOther ? other->instead : own;
}
}  // namespace

namespace TransportUtil {
Can is_open_sys(const SysId& gate) { return isOpen(splitUp(gate)); }
Can is_open_sys(const SysId& gate, const PlayerFacts& who) { return isOpen(splitUp(gate), who.openDay(), who.character(OfPlayer)); }
i64 get_open_level_by_sysId(const SysId& gate) { return greatest(gatesOf(splitUp(gate)), &SystemOpenData::req_level); }
i64 get_open_day_by_sysId(const SysId& gate) { return greatest(gatesOf(splitUp(gate)), &SystemOpenData::open_day); }
i64 get_close_day_by_sysId(const SysId& gate) { return greatest(gatesOf(splitUp(gate)), &SystemOpenData::close_day); }

/// Goes where the jump command leads, or shows the player why that isn't possible.
bool split_event_by_str(std::string_view command) {
  const Can went = follow(command);
  if (!went) refuse(went);
  return bool(went);
}
std::string whyClosed(std::string_view command) {
  const auto numbers = numbersOf(command);
  return numbers ? mayFollow(*numbers).why : notYet;
}
bool checkCanShowGetWay(std::string_view command) { return whyClosed(command).empty(); }

Found<JumplinkData> linkOf(i64 link) { return table<JumplinkData>().find(link); }
bool isOpenLink(i64 link) {
  const auto to = linkOf(link);
  return to && checkCanShowGetWay(to->jump_id);
}
bool leadsAnywhere(std::string_view command) {
  const auto numbers = numbersOf(command);
  return numbers && exists(*numbers);
}
bool leadsAnywhere(i64 link) {
  const auto row = linkOf(link);
  return row && leadsAnywhere(row->jump_id);
}
static bool isSoldAnotherDay(i64 link, i64 item_type) {
  const auto numbers = numbersOf(linkOf(link)->jump_id);
  if (!numbers || numbers->size() < 3) return false;
  const i64 kind = (*numbers)[0];
  const i64 system = (*numbers)[1];
  const i64 page = (*numbers)[2];
  return kind == Window && system == SYS_MALL && ask(Ask::isSoldAnotherDay{page, item_type});
}
/// Whether the link leads to a place for higher levels. Then it isn't listed as a way to get something, though the player may go there.
static bool isForHigherLevels(i64 link) {
  const auto numbers = numbersOf(linkOf(link)->jump_id);
  const auto place = numbers && (*numbers)[0] == Place ? getActivityTeleport((*numbers)[1]) : nullptr;
  return place && !check_level(place->level_req);
}
/// Returns why the first closed link in that row of BottomData is closed, such as "完成王者之路第三章开启"; "" if none is closed.
std::string whenLinksOpen(i64 bottom_id) {
  const auto row = table<BottomData>().find(bottom_id);
  if (!row) return "";
  for (i64 link : row->link_id) {
    const auto numbers = numbersOf(linkOf(link) ? linkOf(link)->jump_id : "");
    if (!numbers || !exists(*numbers) || isPageClosed(*numbers)) continue;  // a closed page of an event may never come again
    if (const Can open = mayFollow(*numbers); !open) return open.why;
  }
  return "";
}
/// Returns the links in that row of BottomData that the player can follow now.
List openLinks(i64 bottom_id, i64 item_type) {
  constexpr i64 sponsorship = 81100000;  // a link that is left out for players who have all tiers
  const auto row = table<BottomData>().find(bottom_id);
  if (!row) return {};
  List open;
  for (i64 link : row->link_id) {
    if (!isOpenLink(link) || isForHigherLevels(link)) continue;
    if (link == sponsorship && ask(Ask::isGetAllZanZu{})) continue;
    if (!isSoldAnotherDay(link, item_type)) open.push_back(link);
  }
  return open;
}
/// Goes where the link leads.
bool jump(i64 link) {
  const auto command = commandOf(link);
  return !command.empty() && split_event_by_str(command);
}
/// Goes from this window to where the command leads, or shows the player why that isn't possible.
void leave(BaseView& window, std::string_view command, Names behind) {
  if (const Can went = follow(command, &window, behind); !went) refuse(went);
}
/// Goes from this window to where the link leads, in the same way.
void leave(BaseView& window, i64 link, Names behind) {
  if (const auto command = commandOf(link); !command.empty()) leave(window, command, behind);
}
SysId gateOfLink(i64 link) {
  const auto row = linkOf(link);
  const auto numbers = row ? numbersOf(row->jump_id) : std::nullopt;
  return numbers && numbers->front() == Window ? gateOf(*numbers) : SysId();
}
}  // namespace TransportUtil
bool canFollow(i64 link) { return TransportUtil::checkCanShowGetWay(commandOf(link)); }
