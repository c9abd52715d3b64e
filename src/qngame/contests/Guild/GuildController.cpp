/*
 * Keeps what the client knows of the player's own guild and answers questions about it. The
 * server's guild_info goes into the stored facts, from which the answers are read, and a
 * GuildMemberUpdate event tells the other features. News arrives as events and gathers in
 * LatestNews, which is emptied on a reset and on a change of guild.
 */
#include "core/run/controller.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/FeatureQuestions.h"

namespace {
const TargetRule membership{TARGET_GUILD_MEMBER,
                            [](const PlayerFacts& who, i64, i64) { return i64(who.told<s2c::guild_info>().guild_id != 0); }};
const Told<s2c::recommend_guilds> recommended;
const Told<s2c::recommended_members> recommendedMembers;
const Told<s2c::guild_members> members;
const Told<s2c::guild_funds> funds;
const Told<s2c::guild_task_to_help> toHelp;

/// Answers other features' questions about the player's guild, and collects its news.
class GuildController : public BaseController {
 public:
  GuildController() {
    using Me = GuildController;
    receive<&Me::guild_info>();
    listen<&Me::onNews>();
    replies<&Me::getUserGuildID, &Me::getGuildName, &Me::isLeader>(this);
  }
  void reset() override { the<FactsController>().keep(LatestNews{}); }
  void userInfoReset() override { reset(); }  // the server sends the latest news again

 private:
  void guild_info(const s2c::guild_info& m) {
    // Compare before the new message is kept, since own() reads the stored one. A new post or name
    // in the same guild leaves the news alone.
    if (m.guild_id != own().guild_id) the<FactsController>().keep(LatestNews{});  // news of the former guild
    the<FactsController>().keep(m);
    dispatch(Event::GuildMemberUpdate{});
  }
  void onNews(const Event::GuildNews& e) {
    constexpr size_t most = 20;
    auto latest = myself().told<LatestNews>();
    // The newest comes first, so the 21st entry pushes out the oldest at the back.
    latest.news.insert(latest.news.begin(), e);
    if (latest.news.size() > most) latest.news.pop_back();
    the<FactsController>().keep(latest);
  }
  static const s2c::guild_info& own() { return myself().told<s2c::guild_info>(); }
  i64 getUserGuildID(const Ask::getUserGuildID&) { return own().guild_id; }
  Written getGuildName(const Ask::getGuildName&) { return own().name; }
  // False for anyone but the player, even for the leader of their guild.
  bool isLeader(const Ask::isLeader& q) { return own().post == GUILD_LEADER && q.playerId == the<MainPlayData>().playerId; }
};
const Controller<GuildController> controller{58};
}  // namespace
