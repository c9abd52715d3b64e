/*
 * Works out the state of the guild's boss: which one it is, how far it has grown, and whether the
 * player may feed it, fight it or pray. Without a guild, all three carry that refusal and the rest
 * stays empty. Growth decides between the first two, since feeding ends where fighting begins.
 */
#include "qngame/contests/Guild/GuildBoss.h"

#include "core/data/config.h"
#include "core/data/time.h"

namespace {
struct GuildBossData {
  static constexpr std::string_view mayLack[] = {"boss_head"};
  i64 id, monster_type, req_exp, luck_prize_type, luck_prize_num;
  std::span<const i64> feed_prize_types, feed_prize_nums;
  std::string_view boss_head;
};
struct GiftItemTypeData {
  std::span<const i64> item_types, item_nums;
};
/// What the other members have fed to the boss since it came.
i64 fedByOthers(const PlayerFacts& who) {
  constexpr i64 eachDay = 200;
  // Others count as feeding 200 a day: 3 days after the boss came, that makes 600.
  const i64 since = who.numbers(MODULE_TYPE_GUILD)[GUILD_BOSS_SINCE];
  return since ? eachDay * std::max<i64>(0, Time::dayNumber(who.now()) - since) : 0;
}
}  // namespace

GuildBoss::GuildBoss(const PlayerFacts& who) {
  canFeed = canFight = canPray = hasGuild(who);
  if (!canFeed) return;
  const auto& numbers = who.numbers(MODULE_TYPE_GUILD);
  const auto all = table<GuildBossData>().all();
  // With 5 rows, 2 beaten bosses give stage 3, and 7 still give stage 5.
  stage = 1 + std::min<i64>(numbers[GUILD_BOSSES_BEATEN], std::ssize(all) - 1);  // the last one comes again and again
  const auto& row = nth(all, stage);
  monster = row.monster_type;
  picture = row.boss_head;
  fullExp = row.req_exp;
  // Capped, so that growth never shows more than full.
  exp = std::min(fullExp, numbers[GUILD_BOSS_FED] + fedByOthers(who));
  luckPrize = {.item_type = row.luck_prize_type, .item_num = row.luck_prize_num};
  feedPrizes = prizeAtLevel(who.character(OfPlayer).level, row.feed_prize_types, row.feed_prize_nums);
  if (const auto box = table<GiftItemTypeData>().find(row.luck_prize_type)) blessings = goodsIn(box->item_types, box->item_nums);

  feedingsLeft = std::max<i64>(0, feedingsADay - who.timesToday(feedingsOfTheDay));
  const bool isGrown = exp >= fullExp;
  canFight = isGrown ? Can() : "BOSS尚未成长完毕";
  tokens = who.owned(guildToken);
  canPray = tokens ? Can() : Can(guildToken);
  canFeed = {};
  if (isGrown)
    canFeed = "BOSS已成长完毕，可以挑战";
  else if (!feedingsLeft)
    canFeed = "今日喂养次数已用完";
  else if (who.owned(contribution) < feedingPrice)
    canFeed = contribution;
}
