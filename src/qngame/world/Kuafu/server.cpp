#include "localserver/world.h"
#include "qngame/world/Kuafu/messages.h"

/// Three servers meet, each with a camp of its own.
static const OnEnter camps{OnEnter::Features, [](Session& s) { s.send(s2c::kuafu_camps{{1, 2, 3}, {101, 102, 103}}); }};
static const Answer<c2s::enter_kuafu_camp_map> toCamp{[](Session& s, const c2s::enter_kuafu_camp_map&) { World(s).goAbroad(2001); }};
static const Answer<c2s::enter_kuafu_dragon_map> toVilla{[](Session& s, const c2s::enter_kuafu_dragon_map&) { World(s).goAbroad(2002); }};
