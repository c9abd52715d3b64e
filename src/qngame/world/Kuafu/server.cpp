#include "localserver/bosses.h"
#include "localserver/world.h"
#include "qngame/world/Kuafu/messages.h"

/// Sends the camps: three servers meet, each with its own camp. On another server, players fight for the camp of their home server.
static const OnEnter camps{OnEnter::Features, [](Session& s) {
                             constexpr i64 homeCamp = 101;
                             s2c::kuafu_camps message{.servers = {1, 2, 3}, .camps = {homeCamp, 102, 103}};
                             if (s.crossServer) {
                               message.servers.push_back(s.crossServer);
                               message.camps.push_back(homeCamp);
                             }
                             s.send(message);
                           }};
static const Answer<c2s::enter_kuafu_camp_map> toCamp{[](Session& s, const c2s::enter_kuafu_camp_map&) {
  constexpr i64 camp = 2001;
  World(s).goToCrossServer(camp);
}};
static const Answer<c2s::enter_kuafu_dragon_map> toVilla{[](Session& s, const c2s::enter_kuafu_dragon_map&) {
  constexpr i64 villa = 2002;
  if (!warnOfLand(s, villa)) World(s).goToCrossServer(villa);
}};
