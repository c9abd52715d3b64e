#include "localserver/blow.h"

#include <cmath>

#include "qngame/shared/common/GameConsts.h"

/// The rule of all fights.
Blow Might::strike(const Might& victim, double skill, std::mt19937& dice) const {
  const auto upTo = [&](double most) { return most * double(dice()) / double(dice.max()); };
  if (upTo(1) < victim.flee - hit) return {0, DAMAGE_MISS};
  const double attack = least + upTo(most - least);
  double damage = attack * attack / std::max(1., attack + victim.defence) + cutting;
  const bool isCritical = upTo(1) < critical, isDeadly = upTo(1) < deadly;
  if (isCritical) damage = 2 * damage + criticalHarm;
  if (isDeadly) damage += deadlyHarm;
  damage *= skill * (1 + deepens) / (1 + victim.derates);
  damage -= std::min(victim.absorbs, damage / 2);
  return {i64(std::clamp(damage, 1., 1e18)), isCritical || isDeadly ? DAMAGE_CRIT : DAMAGE_NORMAL};
}

namespace {
/// What a player who keeps up with the game attacks with when he first meets monsters of that level: those up to 100 stand in the fields of
/// that level, the bosses from 3000 on behind doors that ask for two turns and two more for each hundred levels.
constexpr struct {
  double level, attack;
} course[] = {{1, 100}, {40, 750}, {50, 3000}, {100, 4000}, {3000, 9000}, {3300, 90'000}, {6000, 20'000'000}, {9999, 60'000'000}};

double attackAt(double level) {
  const auto* next = std::ranges::find_if(course + 1, std::end(course) - 1, [&](auto& point) { return level <= point.level; });
  const auto& [from, attack] = next[-1];
  return attack * std::pow(next->attack / attack, (level - from) / (next->level - from));
}
constexpr double usualLuck = 0.1;  // of everybody's blows
}  // namespace

Might mightOfMonster(i64 level, i64 rank) {
  constexpr struct {
    double blows, attack;  // that a player of its level needs; beside his own
  } ranks[] = {{4, 0.3}, {10, 0.6}, {20, 0.9}};
  const auto& [blows, share] = ranks[std::clamp<i64>(rank, 0, 2)];
  const double equal = attackAt(double(level)), defence = equal / 2;
  return {.life = blows * equal * equal / (equal + defence),
          .least = 0.8 * share * equal,
          .most = 1.2 * share * equal,
          .defence = defence,
          .critical = usualLuck};
}
Might mightOf(const Attributes& shown, i64 job) {
  using enum Attr;
  const auto share = [&](Attr a) { return shown[a] / 10000; };
  const auto raised = [&](Attr a, Attr base, Attr addition) { return (shown[a] + shown[base]) * (1 + share(addition)); };
  struct Attack {
    Attr least, baseLeast, most, baseMost;
  };
  const auto [least, baseLeast, most, baseMost] = job == Mage     ? Attack{matk_min, base_matk_min, matk_max, base_matk_max}
                                                  : job == Taoist ? Attack{datk_min, base_datk_min, datk_max, base_datk_max}
                                                                  : Attack{atk_min, base_atk_min, atk_max, base_atk_max};
  return {.life = raised(max_hp, base_hp, hp_addition),
          .least = raised(least, baseLeast, atk_addition),
          .most = raised(most, baseMost, atk_addition),
          .defence = (raised(def_min, base_def_min, def_addition) + raised(def_max, base_def_max, def_addition) +
                      raised(mdef_min, base_mdef_min, mdef_addition) + raised(mdef_max, base_mdef_max, mdef_addition)) /
                     4,
          .cutting = shown[boss_holy_atk] * (1 + share(qg_inc)) + shown[holy_atk] * (1 + share(holy_inc)),
          .critical = usualLuck + share(critical),
          .criticalHarm = shown[critical_damage] + shown[mon_critical_damage],
          .deadly = share(deadly_percent),
          .deadlyHarm = shown[deadly_atk],
          .hit = shown[hit] / 100,
          .flee = shown[flee] / 100,
          .deepens = share(damage_deepen) + share(boss_damage_deepen_percent),
          .derates = share(damage_derate_percent) + share(boss_damage_derate),
          .absorbs = shown[fixed_dmg_derate] + shown[boss_fixed_dmg_derate]};
}
Might Might::operator*(double share) const {
  Might other = *this;
  for (double* figure :
       {&other.life, &other.least, &other.most, &other.defence, &other.cutting, &other.criticalHarm, &other.deadlyHarm, &other.absorbs})
    *figure *= share;
  return other;
}
