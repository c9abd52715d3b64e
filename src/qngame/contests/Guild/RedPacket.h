#pragma once
#include "qngame/contests/Guild/Guild.h"

/// A packet of money that a member hands out to the guild, and of which the others take shares.
struct GuildRedData {
  i64 itemtype, red_type, total_money, num;  // num: how many shares there are
  Money money() const { return red_type ? YuanBao : Diamond; }
  i64 averageShare() const { return total_money / std::max<i64>(1, num); }
};
Can canTakeRedPacket(const PlayerFacts& who);  // whether a packet waits for the player
