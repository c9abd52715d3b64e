#include "core/run/controller.h"
#include "qngame/contests/Guild/messages.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/FeatureQuestions.h"

namespace {
const TargetRule membership{TARGET_GUILD_MEMBER,
                            [](const PlayerFacts& who, i64, i64) { return i64(who.told<s2c::guild_info>().guild_id != 0); }};

/// Answers other features' questions about the player's guild.
class GuildController : public BaseController {
 public:
  GuildController() {
    using Me = GuildController;
    receive<&Me::guild_info>();
    replies<&Me::getUserGuildID, &Me::getGuildName, &Me::isLeader>(this);
  }

 private:
  void guild_info(const s2c::guild_info& m) {
    the<FactsController>().keep(m);
    dispatch(Event::GuildMemberUpdate{});
  }
  static const s2c::guild_info& own() { return myself().told<s2c::guild_info>(); }
  i64 getUserGuildID(const Ask::getUserGuildID&) { return own().guild_id; }
  Written getGuildName(const Ask::getGuildName&) { return own().name; }
  bool isLeader(const Ask::isLeader& q) { return own().post == 1 && q.playerId == the<MainPlayData>().playerId; }
};
const Controller<GuildController> controller{58};
}  // namespace
