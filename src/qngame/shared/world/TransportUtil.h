#pragma once
#include "core/ui/view.h"
#include "qngame/shared/common/Can.h"

class PlayerFacts;

// clang-format off
/// Systems of the game. Jump commands, gates and windows (in the first number of their sys_id) name them.
enum SysConfig : int {
  SYS_ROLE = 1, SYS_PET = 2, SYS_SHANGGU = 4, SYS_DUANZAO = 5, SYS_RIDE = 6, SYS_JUEXUE = 7, SYS_TREASURE = 8, SYS_VIP = 12, SYS_CHENGJIU = 13,
  SYS_CHANGE_JOB = 15, SYS_JINGJIE = 16, SYS_SKILL = 17, SYS_LEGEND_EQUIP = 18, SYS_OWN_BOSS = 22, SYS_QMBZ = 23, SYS_PET_GIFT = 27, SYS_BAG = 31,
  SYS_DAILY = 34, SYS_ACTIVITY = 35, SYS_MALL = 38, SYS_JIZHANBOSS = 39, SYS_SHACHENG = 40, SYS_KUAFU_BOSS = 47, SYS_LEGEND_VIP = 60,
  SYS_CHALLENGE = 65, SYS_HERO = 66, SYS_FIRST_CHARGE = 69, SYS_BOSS_WANTED = 70, SYS_TULONG = 71, SYS_LIMITED_PACKS = 73, SYS_TLBY = 74,
  SYS_HEROENLIVENER = 75, SYS_LUNHUI = 79, SYS_SHENGWU = 80, SYS_SCZL = 81, SYS_PANGU = 83, SYS_BOSSBLAST = 89, SYS_GIFT_PACKS = 91,
  SYS_BOSSBLAST2 = 92, SYS_LCZB = 93, SYS_PRACTICE_ROOM = 94, SYS_SPRITE_PET = 99, SYS_FORECASTS = 126,
  SYS_FESTIVAL_1 = 145, SYS_FESTIVAL_2 = 146, SYS_FESTIVAL_3 = 147,
  SYS_RXQBCK = 148, SYS_XUNBAOTZ = 149, SYS_WZZF = 200,
};
// clang-format on

struct JumplinkData {
  std::string_view name, icon, jump_id;
};

/// Which systems are open for the player, and the commands that lead to them. A gate is a system, followed by the numbers of its parts:
/// {35}, {5, 2, 1}. A first number from 1000 on holds two of them: 15301 is {153, 1}.
namespace TransportUtil {
Can is_open_sys(const SysId& gate);
Can is_open_sys(const SysId& gate, const PlayerFacts& who);  // the answer for any player, as the local server needs it
inline Can is_open_sys(int system) { return is_open_sys(SysId{system}); }
i64 get_open_level_by_sysId(const SysId& gate);  // a required level (ReqLevel), 0: none
i64 get_open_day_by_sysId(const SysId& gate);
i64 get_close_day_by_sysId(const SysId& gate);  // 0: stays open

/// Follows a jump command, as tables have them: "@use,3,35,66" opens system 35 on its page 66, "@use,1,16" leads to the place or event 16.
/// If that isn't possible, shows the player why and returns false.
bool split_event_by_str(std::string_view command);
/// The same for code, which names the system: wayTo(SYS_ACTIVITY, 66) is "@use,3,35,66", and go(SYS_ACTIVITY, 66) follows it.
template <class... N> std::string wayTo(int system, N... path) {
  return "@use,3," + std::to_string(system) + (("," + std::to_string(path)) + ... + "");
}
template <class... N> bool go(int system, N... path) { return split_event_by_str(wayTo(system, path...)); }
inline std::string wayToPlace(i64 place) { return "@use,1," + std::to_string(place); }
inline bool goToPlace(i64 place) { return split_event_by_str(wayToPlace(place)); }
constexpr std::string_view toRecharge = "@use,3,12,2";  // where diamonds are bought
inline bool goToRecharge() { return split_event_by_str(toRecharge); }
/// Why the command can't be followed now, such as "练功房90级开启"; "" if it can. This one rule decides for commands, links and buttons.
std::string whyClosed(std::string_view command);
bool checkCanShowGetWay(std::string_view command);  // whether the command can be followed now: lists leave out those that can't

Found<JumplinkData> linkOf(i64 link);
/// Whether the link's own way is open, for lists that show its name. Buttons ask canFollow() in ways.h, since jump() may lead elsewhere
/// while that way is closed.
bool isOpenLink(i64 link);
bool leadsAnywhere(i64 link);  // whether there is such a place or window, open or not: if not, the link needs no button
bool leadsAnywhere(std::string_view command);
/// The links in that row of BottomData that the player can follow now, without shops that have the item only on other days.
List openLinks(i64 bottom_id, i64 item_type = 0);
std::string whenLinksOpen(i64 bottom_id);  // says when the first closed link in that row opens; "" if none is closed
bool jump(i64 link);
/// Follows a command or link from a window, and closes the window. It stays open if the way isn't open yet, or leads to another of its own
/// tabs. If the player must first leave an event or a dungeon, it closes on arrival. `behind` names windows that close together with it, as
/// they would hide what the link opens.
using Names = std::initializer_list<std::string_view>;
void leave(BaseView& window, std::string_view command, Names behind = {});
void leave(BaseView& window, i64 link, Names behind = {});
SysId gateOfLink(i64 link);  // the gate of the system to which it leads; empty if it leads to a place
}  // namespace TransportUtil
