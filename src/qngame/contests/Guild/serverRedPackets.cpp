/*
 * Pays shares of money from red packets, either the one waiting in GUILD_RED_PACKET or one used
 * from the bag. offerRedPacket puts a packet's type into that number and taking it resets the
 * number to 0, so zero means there is nothing to take. Both ways end in giveShare.
 */
#include "base/chance.h"
#include "core/data/config.h"
#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/serverplayer.h"
#include "localserver/useitem.h"
#include "qngame/contests/Guild/RedPacket.h"
#include "qngame/contests/Guild/server.h"

namespace {
constexpr i64 smallYuanbao = 60015101, greatYuanbao = 60015104, smallDiamonds = 60015111, greatDiamonds = 60015114;

void giveShare(Session& s, i64 packet) {
  const auto row = table<GuildRedData>().find(packet);
  // An average share of 500 brings 250 to 750, and the cast cuts off fractions. An unknown packet
  // brings nothing.
  if (row) Belongings(s).give(row->money(), i64(double(row->averageShare()) * between(0.5, 1.5)));
}
const Answer<c2s::guild_take_red_packet> take{[](Session& s, const c2s::guild_take_red_packet&) {
  if (const Can can = canTakeRedPacket(ServerPlayer(s)); !can) return s.refuse(can);
  const i64 packet = guildNumbers.get(s, GUILD_RED_PACKET);
  guildNumbers.set(s, GUILD_RED_PACKET, 0);
  giveShare(s, packet);
}};
/// A player who hands out a packet gets a share, too.
void handOut(Session& s, i64 packet) {
  giveShare(s, packet);
  tellGuild(s, GUILD_RED_PACKET_GIVEN, s.character.name);
}
const UseItem packets[] = {{smallYuanbao, greatYuanbao, [](Session& s, i64 n) { handOut(s, smallYuanbao + n - 1); }},
                           {smallDiamonds, greatDiamonds, [](Session& s, i64 n) { handOut(s, smallDiamonds + n - 1); }}};
}  // namespace

void offerRedPacket(Session& s) {
  constexpr i64 sunday = 7;
  guildNumbers.set(s, GUILD_RED_PACKET, Time::getweekday(s.server.calendar.now()) == sunday ? smallDiamonds : smallYuanbao);
}
void tellOfRedPacket(Session& s) {
  const auto comrades = presentComrades(s);
  if (!guildNumbers.get(s, GUILD_RED_PACKET) || comrades.empty()) return;
  // The test for empty comrades above also keeps this from dividing by zero. On day 7 with three
  // comrades, 1 + 7 % 3 picks the second.
  tellGuild(s, GUILD_RED_PACKET_GIVEN, nth(comrades, 1 + guildNumbers.get(s, GUILD_DAY) % std::ssize(comrades)).name);
}
