#include "localserver/rumors.h"

#include "qngame/screen/HudTips/messages.h"

void spread(Session& s, PlayerRumor rumor, std::string what, i64 link) {
  constexpr auto server = "1";
  s.send(s2c::rumor{rumor, {s.character.name, server, std::to_string(s.character.id), std::move(what), std::to_string(link), ""}});
}
