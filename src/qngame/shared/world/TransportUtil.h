#pragma once
#include "core/ui/view.h"
#include "qngame/shared/common/Can.h"

class PlayerFacts;

// clang-format off
/// Systems of the game. Jump commands, gates and windows (as the first number of their sys_id) name them.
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

/// Which systems are open for the player, and the commands that lead to them. A gate is a system and, below it, its parts: {35},
/// {5, 2, 1}; one number from 1000 on holds the first two of them: 15301 is {153, 1}.
namespace TransportUtil {
Can is_open_sys(const SysId& gate);
Can is_open_sys(const SysId& gate, const PlayerFacts& who);  // as the server judges it
inline Can is_open_sys(int system) { return is_open_sys(SysId{system}); }
i64 get_open_level_by_sysId(const SysId& gate);  // a requirement level, 0 without one
i64 get_open_day_by_sysId(const SysId& gate);
i64 get_close_day_by_sysId(const SysId& gate);  // 0: stays open

/// "@use,3,35,66": system 35 on its page 66. "@use,1,16": to the place or event 16. When that cannot be, the player is told why.
bool split_event_by_str(std::string_view command);
constexpr std::string_view toRecharge = "@use,3,12,2";  // where diamonds are bought
bool checkCanShowGetWay(std::string_view command);      // links to closed systems are left out

Found<JumplinkData> linkOf(i64 link);
bool isWay(i64 link);          // to something that the player can open
bool leadsAnywhere(i64 link);  // perhaps only later: nothing else deserves a button
bool leadsAnywhere(std::string_view command);
List openLinks(i64 bottom_id, i64 item_type = 0);  // of a row of BottomData, those that lead somewhere now, and to that item
std::string whenLinksOpen(i64 bottom_id);          // what the first closed one waits for
bool jump(i64 link);
/// The same from a window, which closes; it stays where the way is still closed.
void leave(BaseView& window, std::string_view command);
void leave(BaseView& window, i64 link);
SysId gateOfLink(i64 link);  // of the system that it leads to; none for a place
}  // namespace TransportUtil
