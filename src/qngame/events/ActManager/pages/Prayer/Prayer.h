#pragma once
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Experience.h"

/// Blessings sell experience to the player or the hero for diamonds. Their price rises with each blessing of the day, up to a limit.
struct Prayer {
  struct Conf {
    std::optional<i64> limit;  // without it, there are no blessings
    // For each blessing of the day; req_nums: its price; fixed_prize: its experience. The last entry counts for all further ones.
    List req_nums, fixed_prize;
    std::optional<i64> cd;  // for how many seconds the button rests after a blessing
    std::optional<List> vip_times;
  };
  struct Row : Deal {
    i64 left = 0, price = 0;
    i64 rest = 0;        // for how many seconds the button rests after the blessing
    i64 experience = 0;  // as the page promises it; the character gets at least as much
    i64 reaches = 0;     // the character's level after the blessing
    bool operator==(const Row&) const = default;
  };
  enum Places { Used };  // today's blessings: keys[Used] + 1 for the player, keys[Used] + 2 for the hero
  /// Blessings bring experience in whole units, and s2c::gs_pray_prize says how many. A unit grows with each turn of reincarnation.
  static i64 experiencePerUnit(const CharacterData& who) {
    const i64 turns = within(who.metemLevel, 0, 1000);
    return (20000 + 1000 * turns + 15 * turns * turns + turns * turns * turns) / 10;
  }
  std::vector<Row> rows;
  i64 diamonds;

  explicit Prayer(const Act& act) : diamonds(act.player->owned(Diamond)) {
    for (const bool forHero : {OfPlayer, OfHero}) rows.push_back(rowOf(act, forHero));
  }
  /// The next blessing of the player or the hero. Once all of the day are used up, this is the last one.
  static Row rowOf(const Act& act, bool forHero) {
    const auto& player = act.player->character(OfPlayer);
    const auto& hero = act.player->character(OfHero);
    const i64 operation = forHero ? 2 : 1;
    const auto& conf = literal<Conf>((*act.conf)[operation]);
    const i64 limit = conf.limit.value_or(0);
    const i64 key = act.keys[Used] + operation;
    const i64 used = act.number(key);
    const bool isThere = !forHero || hero.getAttr(ROLEATTRIB_LOOK) != 0;
    Row row{{.operation = operation, .claim = claimOf(isThere, used >= limit), .key = key, .value = used + 1}};
    row.left = std::max<i64>(0, limit - used);
    row.rest = conf.cd.value_or(0);

    const i64 blessing = std::min(used, std::max<i64>(0, limit - 1));  // from 0
    row.price = nearest(conf.req_nums, blessing + 1);
    row.cost = {{Diamond, row.price}};
    row.experience = nearest(conf.fixed_prize, blessing + 1);
    const i64 unit = experiencePerUnit(forHero ? hero : player);
    const i64 gained = (row.experience + unit - 1) / unit * unit;  // rounded up to whole units
    row.goods = {{forHero ? TASK_PRIZE_TYPE_HERO_EXP : TASK_PRIZE_TYPE_EXP, gained}};
    row.isExact = true;
    row.reaches = forHero ? heroReaches(player, hero, gained) : levelReached(player, gained);
    return row;
  }
  const auto& deals() const { return rows; }
  bool isRed(const Act&) const {
    return std::ranges::any_of(rows, [&](auto& row) { return isReady(row) && diamonds >= row.price; });
  }
  /// The level after gaining that much experience. For a gain beyond the last level, the page shows the present level.
  static i64 levelReached(const CharacterData& who, i64 more) {
    i64 sum = 0;
    for (i64 level = who.level; const i64 need = expToNextLevel(level); ++level) {
      sum += need;
      if (sum > who.exp + more) return level;
    }
    return who.level;
  }
  /// The hero's level after gaining that much experience. The hero can't pass the player: surplus experience raises the player first, and
  /// then the hero can follow.
  static i64 heroReaches(const CharacterData& player, const CharacterData& hero, i64 more) {
    const i64 surplus = more - expRoomOfHero(hero.level, hero.exp, player.level);
    const i64 lead = std::max<i64>(0, hero.level - player.level);  // a hero who is already above the player keeps this lead
    const bool raisesPlayer = surplus > 0;
    if (raisesPlayer) return levelReached(player, surplus) + lead;
    return std::min(levelReached(hero, more), player.level + lead);
  }
  bool operator==(const Prayer&) const = default;
};
