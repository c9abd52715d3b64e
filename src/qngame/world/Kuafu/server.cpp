#include "localserver/bosses.h"
#include "localserver/world.h"
#include "qngame/world/Kuafu/messages.h"

/// Sends the camps: three servers meet, each with its own camp. On another server, players fight for the camp of their home server.
static const OnEnter camps{OnEnter::Features, [](Session& s) {
                             s2c::kuafu_camps camps{.servers = {1, 2, 3}, .camps = {101, 102, 103}};
                             if (s.crossServer) {
                               camps.servers.push_back(s.crossServer);
                               camps.camps.push_back(camps.camps.front());
                             }
                             s.send(camps);
                           }};
static const Answer<c2s::enter_kuafu_camp_map> toCamp{[](Session& s, const c2s::enter_kuafu_camp_map&) {
  constexpr i64 camp = 2001;
  World(s).goToCrossServer(camp);
}};
static const Answer<c2s::enter_kuafu_dragon_map> toVilla{[](Session& s, const c2s::enter_kuafu_dragon_map&) {
  constexpr i64 villa = 2002;
  if (!warnOfLand(s, villa)) World(s).goToCrossServer(villa);
}};
