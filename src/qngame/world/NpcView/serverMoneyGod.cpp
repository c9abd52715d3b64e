#include "base/chance.h"
#include "localserver/activities.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/population.h"
#include "localserver/rivals.h"
#include "localserver/world.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"

/// The god of money lets red packets fall in the town, one after the other. Players have to be quick: what they leave lying, another takes.
namespace {
using NpcViewConst::redPacketFall;
constexpr double betweenPackets = 20, lies = 8;  // seconds
/// A packet lies on the ground as the thing with this number plus its own. With one number for all, each packet would bring back those that
/// were gathered before.
constexpr i64 packetThing = 1039000;

struct RedPackets {
  double ends = 0;  // when the event ends to which these numbers belong
  i64 last = 0;     // the packet that came last, from 1
  i64 picked = 0;   // how many the player has got
};
const Kept<RedPackets> kept{"RedPackets"};
struct LyingPacket {
  i64 number = 0;  // 0: none
  MapCell at;
};

/// Lets a packet fall near the player.
void drop(Session& s, i64 number) {
  constexpr i64 within = 3;  // cells; further away, panels of the main screen would cover it
  const MapCell here = World(s).getCell();
  s.character.part<RedPackets>().last = number;
  s.character.temporary<LyingPacket>() = {number, {here.x + below(2 * within + 1) - within, here.y + below(2 * within + 1) - within}};
  Population(s).addThingsToGather();
}
void takeAway(Session& s) {
  s.character.temporary<LyingPacket>() = {};
  Population(s).removeThingsNoLongerOffered();
  s.send(s2c::server_tip{text("%s抢走了红包", rivalAt(upTo(rivals)).name)});
}
const OnTick packets{OnTick::Features, [](Session& s) {
                       const bool isLying = s.character.temporary<LyingPacket>().number;
                       const bool isThere = isHeld(s, redPacketFall) && World(s).getMap() == mainTown;
                       if (!isThere) {
                         if (isLying) s.character.temporary<LyingPacket>() = {};
                         return;
                       }
                       const Hours hours = hoursOf(s, redPacketFall);
                       auto& packets = s.character.part<RedPackets>();
                       if (packets.ends != hours.end) packets = {.ends = hours.end};
                       const double passed = s.server.calendar.now() - hours.begin;
                       const i64 number = i64(passed / betweenPackets) + 1;
                       const double age = passed - double(number - 1) * betweenPackets;
                       if (isLying && age >= lies) return takeAway(s);
                       constexpr double latest = 2;  // somebody who comes later than that waits for the next packet
                       if (number > packets.last && age < latest) drop(s, number);
                     }};

std::vector<Gathering::Thing> lyingOn(Session& s, i64 map) {
  const auto& packet = s.character.temporary<LyingPacket>();
  if (map != mainTown || !packet.number) return {};
  return {{packetThing + packet.number, "红包", packet.at}};
}
/// The first packet that a player gets in an event holds the most. All others hold a small sum or, very seldom, a thousand diamonds.
void open(Session& s, i64 thing) {
  constexpr i64 millionCoins = 60012003, hundredThousandCoins = 60012002, thousandDiamonds = 60013003, oneIn = 300;
  if (thing != packetThing + s.character.temporary<LyingPacket>().number) return;
  s.character.temporary<LyingPacket>() = {};
  const bool isFirst = !s.character.part<RedPackets>().picked++;
  const bool isLucky = upTo(oneIn) == 1;
  Belongings(s).give(isFirst ? millionCoins : isLucky ? thousandDiamonds : hundredThousandCoins);
}
const Gathering redPackets{lyingOn, open};
/// Players who have come from another event in the town aren't sent back to their hunt meanwhile.
const TownEvent stays{[](Session& s) { return isHeld(s, redPacketFall); }};
}  // namespace
