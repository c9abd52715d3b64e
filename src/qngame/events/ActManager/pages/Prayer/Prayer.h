#pragma once
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Experience.h"

/// Blessings sell experience to the player or the hero for diamonds. Each one costs more than the last on that day.
struct Prayer {
  struct Conf {
    i64 limit;
    // For each blessing of the day; req_nums: its price; fixed_prize: its experience. The last entry counts for all further ones.
    List req_nums, fixed_prize;
    std::optional<List> vip_times;
  };
  struct Row : Deal {
    i64 left = 0, cost1 = 0, experience = 0, reaches = 0;  // reaches: the character's level after the blessing
    bool operator==(const Row&) const = default;
  };
  enum Places { Used };  // today's blessings: keys[Used] + 1 for the player, keys[Used] + 2 for the hero
  /// Blessings bring a whole number of measures of experience, which s2c::gs_pray_prize contains. A character's measure grows with each
  /// turn of reincarnation.
  static i64 measureOf(const CharacterData& who) {
    const i64 turns = std::clamp<i64>(who.metemLevel, 0, 1000);
    return (20000 + 1000 * turns + 15 * turns * turns + turns * turns * turns) / 10;
  }
  std::vector<Row> rows;
  i64 diamonds;

  explicit Prayer(const Act& act) : diamonds(act.player->owned(Diamond)) {
    constexpr i64 kinds[] = {TASK_PRIZE_TYPE_EXP, heroExperience};
    for (i64 n = 1; n <= 2; ++n) {
      const auto& conf = literal<Conf>((*act.conf)[n]);
      const i64 key = act.keys[Used] + n, used = act.number(key), turn = std::min(used, std::max<i64>(0, conf.limit - 1));
      const auto at = [&](const List& list) { return list[std::min(size_t(turn), list.size() - 1)]; };
      Row row{{.operation = n,
               .claim = claimOf(n == 1 || act.player->character(OfHero).getAttr(ROLEATTRIB_LOOK), used >= conf.limit),
               .key = key,
               .value = used + 1},
              std::max<i64>(0, conf.limit - used),
              at(conf.req_nums),
              at(conf.fixed_prize)};
      const auto &player = act.player->character(OfPlayer), &hero = act.player->character(OfHero);
      const i64 measure = measureOf(n == 1 ? player : hero), comes = (row.experience + measure - 1) / measure * measure;
      row.goods = {{kinds[n - 1], comes}};
      row.reaches = n == 1 ? levelReached(player, comes) : heroReaches(player, hero, comes);
      row.cost = {{Diamond, row.cost1}};
      rows.push_back(std::move(row));
    }
  }
  const auto& deals() const { return rows; }
  bool isRed(const Act&) const {
    return std::ranges::any_of(rows, [&](auto& row) { return isReady(row) && diamonds >= row.cost1; });
  }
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
    const i64 rest = more - expRoomOfHero(hero.level, hero.exp, player.level), ahead = std::max<i64>(0, hero.level - player.level);
    return rest > 0 ? levelReached(player, rest) + ahead : std::min(levelReached(hero, more), player.level + ahead);
  }
  static constexpr i64 heroExperience = 28;
  bool operator==(const Prayer&) const = default;
};
