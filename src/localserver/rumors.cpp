#include "localserver/rumors.h"

#include "core/data/config.h"
#include "qngame/screen/HudTips/Rumor.h"
#include "qngame/screen/HudTips/messages.h"

void spread(Session& s, PlayerRumor rumor, std::string what, i64 link) {
  const auto row = table<RumorConfig>().find(rumor);
  if (!row || !isOnScreen(*row))
    throw Error(text("nobody would see rumor %s: RumorConfig needs a row for it, with a utype from 1 to 4", i64(rumor)));
  constexpr auto server = "1", noMoreArguments = "";
  // the values take the place of each %s in the row's text, in this order
  s.send(s2c::rumor{rumor,
                    {s.character.name, server, std::to_string(s.character.id), std::move(what), std::to_string(link), noMoreArguments}});
}
