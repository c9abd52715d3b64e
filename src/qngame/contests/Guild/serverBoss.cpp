/*
 * Runs the boss of the player's guild on the server: feeding, the fight and the prayers. Each
 * request builds a fresh GuildBoss from the player's numbers and refuses with its reason if the
 * step isn't open. Feeding raises the experience in GUILD_BOSS_FED, and a won fight starts the
 * next boss from zero. Prayers cost a guildToken and are logged and told to the guild, as are
 * those that other members are made to say.
 */
#include "base/chance.h"
#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/dungeon.h"
#include "localserver/goals.h"
#include "localserver/serverplayer.h"
#include "localserver/useitem.h"
#include "qngame/contests/Guild/GuildBoss.h"
#include "qngame/contests/Guild/server.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/trade/Record/server.h"

/// The guild's boss, and the prayers for what it leaves.
namespace {
const CountedGoal bossesBeaten{313};

void beginToGrow(Session& s) {
  guildNumbers.set(s, GUILD_BOSS_FED, 0);
  guildNumbers.set(s, GUILD_BOSS_SINCE, Time::dayNumber(s.server.calendar.now()));
}
// The day is 0 only until a first boss has been set up, so later logins leave its growth alone.
const OnEnter firstBoss{OnEnter::Growth, [](Session& s) {
                          if (!guildNumbers.get(s, GUILD_BOSS_SINCE)) beginToGrow(s);
                        }};
const Answer<c2s::guild_boss_feed> feed{[](Session& s, const c2s::guild_boss_feed&) {
  const GuildBoss now(ServerPlayer{s});
  if (!now.canFeed) return s.refuse(now.canFeed);
  const Item& prize = oneOf(now.feedPrizes);
  if (!Belongings(s).pay({{contribution, GuildBoss::feedingPrice}})) return;
  countToday(s, feedingsOfTheDay);
  // Ten feedings, for example, cost 10000 contribution and add 200 experience.
  guildNumbers.raise(s, GUILD_BOSS_FED, GuildBoss::feedingExp);
  givePrizes(s, {&prize, 1});
}};
// A lost fight changes none of the boss's numbers, so the experience fed to it stays. Either way
// the player is led back.
void endFight(Session& s, const DungeonEnd& end) {
  if (end.won) {
    // Read the prize before the numbers change, since a GuildBoss built after them describes the
    // next boss.
    const Item prize = GuildBoss(ServerPlayer{s}).luckPrize;
    guildNumbers.raise(s, GUILD_BOSSES_BEATEN);
    beginToGrow(s);
    Belongings(s).give(prize.item_type, prize.item_num);
    countGoal(s, bossesBeaten);
  }
  leadBack(s, end);
}
const Answer<c2s::guild_boss_fight> fight{[](Session& s, const c2s::guild_boss_fight&) {
  const GuildBoss now(ServerPlayer{s});
  if (!now.canFight) return s.refuse(now.canFight);
  s.refuseUnless(enterDungeon(s, {.map = landOfGuildBoss,
                                  .foes = {{.monster = now.monster, .odds = fairOdds}},
                                  .seconds = 300,
                                  .toLoot = timeToLoot,
                                  .ended = endFight}));
}};

/// Logs what a member has won by a prayer, and sends it as news of the guild.
void announcePrayer(Session& s, const std::string& member, const Goods& won) {
  addToLog(s, RECORD_TYPE_SEND_GUILD_PRAY, {won.itemtype, won.num}, member);
  tellGuild(s, GUILD_PRAYER, member, {getItemName(won.itemtype)});
}
const Answer<c2s::guild_pray> pray{[](Session& s, const c2s::guild_pray&) {
  const GuildBoss now(ServerPlayer{s});
  if (!now.canPray) return s.refuse(now.canPray);
  Belongings own(s);
  // The empty list is checked first, so that no token is taken when there is nothing to win.
  if (now.blessings.empty() || !own.take(guildToken, 1)) return;
  const Goods& prize = oneOf(now.blessings);
  // The log and the news name what wonBy makes of the prize for this player, while giveGoods gets
  // the prize itself.
  const Goods won = wonBy(s, prize);
  giveGoods(s, {&prize, 1});
  announcePrayer(s, s.character.name, won);
}};
constexpr i64 wood = 60015001, contributionForWood = 100;
const UseItem timber{wood, [](Session& s, i64) { Belongings(s).give(contribution, contributionForWood); }};
/// Nobody can wear the treasures of the first two bosses. The player gets contribution for each instead.
constexpr i64 contributionForTreasure = 1000;
const UsedOnce treasures{26011010, 26014100, [](Session&, i64) { return i64(0); }, contribution, contributionForTreasure};
}  // namespace

// Only writes log entries and news: no token is taken and nothing is given. Each of the three
// draws is independent, so one member may pray twice.
void letOthersPray(Session& s) {
  constexpr int prayers = 3;
  const GuildBoss now(ServerPlayer{s});
  const auto comrades = presentComrades(s);
  if (comrades.empty() || now.blessings.empty()) return;
  for (int n = 0; n < prayers; ++n) announcePrayer(s, oneOf(comrades).name, oneOf(now.blessings));
}
