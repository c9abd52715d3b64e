#pragma once
#include "base/base.h"
#include "qngame/shared/world/MainTown.h"

/// The king contest (王者争霸), the arena of the player's own server.
namespace SuperKingRaceConst {
constexpr i64 CAN_HAVE_TIMES_LIMIT = 10;                                                // how many challenges can add up
constexpr std::array<i64, 10> BUY_COUNT_PRICE{20, 20, 30, 30, 40, 40, 50, 50, 60, 60};  // diamonds for each further challenge of a day
constexpr i64 CAN_BUY_TIMES_LIMIT = i64(BUY_COUNT_PRICE.size());

constexpr i64 SUPER_KING_MAP = 709, SUPREME_MAP = 711;
constexpr std::array<i64, 3> TIAOZHAN_MAP{101, mainTown, 505};  // the maps from which a player can go to a match
constexpr std::string_view TIAOZHAN_MAP_TIP = "请前往青石村、龙渊城或行会领地再进行匹配";
constexpr i64 TOWN = 32;         // the number of the place in the middle of 龙渊城
constexpr i64 CONTEST_PAGE = 4;  // the place of the contest's page in the window of SYS_CHALLENGE

constexpr i64 supremePlaces = 5;
constexpr i64 levelBeforeKings = 100;  // in tables of prizes, levels from 101 on are places on the supreme list, others are segments
constexpr i64 ZZDT_SCROLE = 3140;      // the score that is needed to challenge kings
constexpr std::string_view ZZDT_DUANWEI_TIP = "王者1阶";  // the segment of that score
constexpr i64 WZDT_OPEN_LEVEL = 12;                       // this many turns of reincarnation open the hall of kings, too

constexpr i64 RY_SHOP_JUMP_ID = 38000009;  // the link to the shop of the contest
constexpr i64 WZJF_TYPE = 116;             // the item that stands for score
/// RESULT_FUCHOU: the player was attacked and lost, and can take revenge. RESULT_FUCHOUSUC: the player has taken it.
enum Result : int { RESULT_DEFEAT = 1, RESULT_VICTOR, RESULT_FUCHOU, RESULT_FUCHOUSUC };
enum Battle : int { CHALLENGE = 1, REVENGE, SUPREME };
enum Attacker : int { PLAYER_ATTACKED = 1, OPPONENT_ATTACKED };

constexpr std::array<std::string_view, 5> DUANWEI_CONF{"青铜", "白银", "黄金", "钻石", "王者"};
constexpr std::array<std::string_view, 4> COLOR_CONF{"#ff0505", "#ed750b", "#ba26ed", "#2888ff"};  // colours of prize rows

struct LastWords {
  std::string_view winner, loser;
};
constexpr LastWords SayConf[] = {
    {"承让了！", "技不如人，佩服。"},   {"再练几年来找我吧。", "下次我一定赢回来！"}, {"王者之位，舍我其谁！", "今日之耻，来日必报！"},
    {"你的刀，太慢了。", "怎么可能……"}, {"好身手，可惜遇到了我。", "是我大意了。"},   {"胜负已分。", "我还没有倒下……"}};
}  // namespace SuperKingRaceConst
