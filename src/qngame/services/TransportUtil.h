#pragma once
#include "core/view.h"
#include "qngame/services/Can.h"

/// Which systems of the game are open for the player, and the commands that lead to them.
/// A gate is a system and, below it, its parts: {35}, {39, 0}, {5, 2, 1}.
namespace TransportUtil {
Can is_open_sys(const SysId& gate);
inline Can is_open_sys(int system) { return is_open_sys(SysId{system}); }
i64 get_open_level_by_sysId(const SysId& gate);  // a requirement level, 0 without one
i64 get_open_day_by_sysId(const SysId& gate);
i64 get_close_day_by_sysId(const SysId& gate);

/// "@use,3,35,66": system 35 on its page 66. "@use,1,16": the place or activity 16. What cannot be followed tells the player why.
bool split_event_by_str(std::string_view command);
bool checkCanShowGetWay(std::string_view command);  // a link to a closed system is left out
bool jumpLink(i64 link);                            // by the number of a row of JumplinkData
std::string_view jumpCommand(i64 link);
}  // namespace TransportUtil
