#include "localserver/blow.h"

#include <cmath>
#include <optional>

#include "base/chance.h"
#include "qngame/shared/common/GameConsts.h"

// How Might::strike() works out the harm of a blow. A new attribute takes effect where one of these steps reads it:
//   impact()                    the attack against the victim's armour, and harm that armour doesn't reduce
//   luckyBlows                  what makes some blows hit harder, such as critical ones
//   deepening(), derating()     percentages that the attacker and the victim have
//   fixed_dmg_derate            points that are taken off at the end
// Combat::hurt() then lets shields, mana and inner force absorb a part of the harm.

namespace {
using enum Attr;

/// The attributes that a job attacks with, and the attributes that defend against it.
struct JobAttributes {
  Attr least, baseLeast, most, baseMost, increase;
  Attr suppression, resistance, derates, ignores;
};
constexpr JobAttributes jobs[] = {
    {atk_min, base_atk_min, atk_max, base_atk_max, atk_inc, warr_sup, warr_res, atk_dec, def_ign},
    {matk_min, base_matk_min, matk_max, base_matk_max, matk_inc, maga_sup, maga_res, matk_dec, mdef_ign},
    {datk_min, base_datk_min, datk_max, base_datk_max, datk_inc, priest_sup, priest_res, datk_dec, mdef_ign},
};
const JobAttributes& attributesOf(i64 job) { return jobs[job ? jobIndex(job) - 1 : 0]; }  // monsters attack like warriors

/// Some blows hit harder, by chance. A chance of more than 100% makes them hit harder still.
constexpr struct LuckyBlow {
  double usual;                // the chance that everybody has
  double times;                // how many times as hard the blow hits
  std::optional<Attr> chance;  // what the attacker adds to the chance; none: nothing
  Attr harm;                   // what the attacker adds to the harm
  Attr resistance;             // what the victim takes from the chance
  Attr deepens, derates;       // the percentages by which the attacker and the victim change the additional harm
  bool onMonsters = false;     // whether the blow hits harder only against monsters
} luckyBlows[] = {
    {0.1, 2, critical, critical_damage, tenacity, cri_deepen, cri_derate},
    {0.1, 1, mon_critical, mon_critical_damage, tenacity, cri_deepen, cri_derate, true},
    {0.1, 1.5, rift_percent, rift_damage, rift_def, rift_deepen, rift_derate},
    {0.1, 1, {}, heart_beat_damage, heart_beat_def, heart_deepen, heart_derate},
    {0, 1, deadly_percent, deadly_atk, deadly_def_percent, deadly_deepen, deadly_derate},
};

constexpr double innerForce = 7;  // how many points of attack a point of inner force is worth

/// The harm by the five elements, and by the additional blow of each element: every one of these ten has its own defence.
double harmOfElements(const Attributes& by, const Attributes& victim) {
  constexpr size_t elements = 5;
  double harm = 0;
  for (const Attr first : {jx_atk, jx_atk_zj})
    for (size_t i = size_t(first); i < size_t(first) + elements; ++i) harm += std::max(0., by[Attr(i)] - victim[Attr(i + elements)]);
  return harm;
}
/// The part of the harm that armour doesn't reduce.
double harmBeyondArmour(const Might& by, const Might& victim) {
  double harm = by.has[holy_atk] * (1 + by.share(holy_inc)) + harmOfElements(by.has, victim.has) +
                innerForce * (by.has[sp_atk] + by.has[base_sp_atk]) * (1 + by.share(sp_atk_addition));
  if (!victim.isPerson()) harm += by.has[boss_holy_atk] * (1 + by.share(qg_inc));
  return harm;
}
/// The attacker's harm is multiplied by deepening(), and divided by the victim's derating().
double deepening(const Might& by, const Might& victim) {
  const double special = victim.isPerson() ? by.share(pk_damage_deepen_percent) + by.share(attributesOf(victim.job).suppression)
                                           : by.share(boss_damage_deepen_percent);
  return 1 + by.share(damage_deepen) + special;
}
double derating(const Might& by, const Might& victim) {
  const JobAttributes& job = attributesOf(by.job);
  const double special =
      by.isPerson() ? victim.share(pk_damage_derate_percent) + victim.share(job.resistance) : victim.share(boss_damage_derate);
  return 1 + victim.share(damage_derate_percent) + victim.share(job.derates) + special;
}
}  // namespace

double Might::life() const { return strength * (has[max_hp] + has[base_hp]) * (1 + share(hp_addition)); }
double Might::attack(double luck) const {
  const JobAttributes& of = attributesOf(job);
  const double least = has[of.least] + has[of.baseLeast], most = has[of.most] + has[of.baseMost];
  return strength * (least + luck * (most - least)) * (1 + share(atk_addition) + share(of.increase));
}
double Might::defence(i64 attacker) const {
  const double physical = (has[def_min] + has[def_max] + has[base_def_min] + has[base_def_max]) / 2 * (1 + share(def_addition)),
               magic = (has[mdef_min] + has[mdef_max] + has[base_mdef_min] + has[base_mdef_max]) / 2 * (1 + share(mdef_addition));
  if (!attacker) return strength * ((physical + magic) / 2);  // monsters have no job
  return strength * (attacker == Warrior ? physical : magic);
}

double Might::impact(const Might& victim, double luck) const {
  const double force = attack(luck), armour = victim.defence(job) * std::max(0., 1 - share(attributesOf(job).ignores));
  return force * force / std::max(1., force + armour) + strength * harmBeyondArmour(*this, victim);
}
namespace {
struct Harm {
  double damage;
  DamageType type = DAMAGE_NORMAL;
};
double chanceToMiss(const Might& by, const Might& victim) {
  constexpr double most = 0.5;
  return std::clamp((victim.has[flee] - by.has[hit]) / 100, 0., most);
}
/// `weigh` turns the chance of a lucky blow into the share of its additional harm that counts: all or nothing in a real blow, the chance
/// itself in an average one.
template <class Weigh> Harm harmOf(const Might& by, const Might& victim, double luck, double skill, Weigh weigh) {
  Harm harm{by.impact(victim, luck)};
  auto& damage = harm.damage;
  for (const LuckyBlow& kind : luckyBlows) {
    if (kind.onMonsters && victim.isPerson()) continue;
    const double counts = weigh(kind.usual + (kind.chance ? by.share(*kind.chance) : 0) - victim.share(kind.resistance));
    if (counts <= 0) continue;
    const double more = damage * (kind.times - 1) + by.strength * by.has[kind.harm];
    damage += counts * more * (1 + by.share(kind.deepens)) / (1 + victim.share(kind.derates));
    if (kind.times > 1 || by.has[kind.harm] > 0) harm.type = DAMAGE_CRIT;
  }
  damage *= skill * deepening(by, victim) / derating(by, victim);
  const double takenOff = victim.strength * (victim.has[fixed_dmg_derate] + (by.isPerson() ? 0 : victim.has[boss_fixed_dmg_derate]));
  damage -= std::min(takenOff, damage / 2);
  return harm;
}
double averageHarm(const Might& by, const Might& victim) {
  const auto onAverage = [](double chance) { return std::max(chance, 0.); };
  return (1 - chanceToMiss(by, victim)) * harmOf(by, victim, 0.5, by.practice, onAverage).damage;
}
/// How many of the opponent's blows somebody withstands, counting what inner force absorbs, and the life that sucking blood brings back
/// meanwhile.
double endurance(const Might& who, const Might& other) {
  constexpr double blows = 4;    // how many blows get through in a fight
  constexpr double pause = 2;    // seconds between two of them
  constexpr double answers = 3;  // how many blows `who` strikes for each of them
  const double blow = averageHarm(other, who);
  const Force force = forceOf(who);
  const double absorbed = std::min(force.share * blow, force.most / blows + pause * force.recovery),
               sucked = answers * who.share(suck_rate) * (1 - other.share(suck_res)) * averageHarm(who, other);
  const double leastHarm = blow / 4;  // gets through, however much is absorbed
  return who.life() / std::max({1., leastHarm, blow - absorbed - sucked});
}
}  // namespace

/// Players' attack grows faster than their life: without this share, whoever strikes first would win from about the twentieth turn on.
/// `skill`: how many times the harm of a plain blow their blows do.
double easeOfDuel(const Might& player, double skill) {
  constexpr double blows = 12;
  return std::min(1., player.life() / (blows * std::max(1., skill * averageHarm(player, player))));
}
double odds(const Might& one, const Might& other) {
  return one.life() * one.impact(other) / std::max(1., other.life() * other.impact(one));
}
/// Returns the harm of one blow, by chance. All fights use this.
Blow Might::strike(const Might& victim, double skill) const {
  constexpr double mostLuck = 10;  // with so much luck, every blow is the strongest
  const auto allOrNothing = [](double chance) {
    if (chance > 1) return chance;  // more than certain: the additional harm grows with the chance
    return between(0, 1) < chance ? 1. : 0.;
  };
  if (allOrNothing(chanceToMiss(*this, victim)) > 0) return {0, DAMAGE_MISS};
  const double luck = between(0, 1);
  const bool isStrongest = between(0, mostLuck) < has[lucky] - has[curse];
  const auto [damage, type] = harmOf(*this, victim, isStrongest ? 1 : luck, skill, allOrNothing);
  return {i64(std::clamp(damage, 1., 1e18)), type};
}
Blow combine(const Might& player, const Blow& own, const Blow& hero, const Might& victim) {
  const bool isPerson = victim.isPerson();
  const double deepens = 1 + player.share(isPerson ? hj_pvp_inc : hj_pve_inc), derates = 1 + victim.share(hj_pvp_dec);
  const double damage = double(own.damage + hero.damage) * deepens / derates + player.has[isPerson ? hj_pvp_dmg : hj_pve_dmg];
  return {i64(std::min(damage, 1e18)), damage > 0 ? DAMAGE_CRIT : DAMAGE_MISS};
}
/// The share of a blow that inner force really absorbs. What suits promise beyond three quarters counts only for a hundredth, so that life
/// always has to bear something.
static double borneByForce(double promised) {
  constexpr double usual = 0.75, most = 0.95, hundredth = 0.01;
  return std::min({promised, usual + hundredth * std::max(0., promised - usual), most});
}
Force forceOf(const Might& who) {
  return {.most = innerForce * (who.has[max_sp] + who.has[base_sp]) * (1 + who.share(sp_addition)),
          .recovery = innerForce * who.has[sp_recover],
          .share = borneByForce(who.share(sp_reduce))};
}

namespace {
/// The attack of monsters for players of that stature: as much as ordinary equipment gives. From the first turn of reincarnation on, it
/// grows with the cube of the turns. Players who raise everything have three times as much. Later turns take days, and each day brings
/// gifts that make players stronger: from there on, the attack grows even faster.
double attackAt(double stature) {
  constexpr struct {
    double stature, attack;
  } course[] = {{1, 80}, {10, 140}, {20, 240}, {40, 520}, {52, 880}, {80, 1200}, {110, 1381}};
  constexpr double begin = 55, rise = 0.0083, giftsBegin = 220, giftsRise = 0.0095, mostByGifts = 2.9;
  const double gifts = std::clamp(1 + giftsRise * (stature - giftsBegin), 1., mostByGifts);
  if (stature > std::end(course)[-1].stature) return gifts * rise * std::pow(stature - begin, 3);
  const auto* next = std::ranges::find_if(course + 1, std::end(course) - 1, [&](auto& point) { return stature <= point.stature; });
  const auto& last = next[-1];  // between two points, attack grows by the same factor with each step
  return last.attack * std::pow(next->attack / last.attack, (stature - last.stature) / (next->stature - last.stature));
}
}  // namespace

Attributes innerForceAt(double stature) {
  constexpr double most = 0.3, aSecond = 0.01, attack = 0.01;  // as shares of the attack that ordinary equipment has
  Attributes force;
  force[max_sp] = std::ceil(most * attackAt(stature));
  force[sp_recover] = std::ceil(aSecond * attackAt(stature));
  force[sp_atk] = std::ceil(attack * attackAt(stature));
  return force;
}
Might mightOfMonster(const Toughness& toughness, i64 rank) {
  constexpr struct {
    double blows, attack;  // blows: how many blows of such a player the monster withstands; attack: its attack, as a share of the player's
  } ranks[] = {{6, 0.3}, {18, 0.8}, {60, 1.2}};
  const auto& [blows, share] = ranks[std::clamp<i64>(rank, 0, 2)];
  const double equal = attackAt(toughness.stature), defence = equal / 2;
  Might monster;
  // The fraction is the harm of one blow by a player of that stature, as impact() works it out.
  monster.has[max_hp] = (rank == 2 ? toughness.life : 1) * blows * equal * equal / (equal + defence);
  monster.has[atk_min] = 0.8 * share * equal;
  monster.has[atk_max] = 1.2 * share * equal;
  for (Attr armour : {def_min, def_max, mdef_min, mdef_max}) monster.has[armour] = defence;
  return monster;
}
/// Players' attack grows faster than their life. A boss can strike only as hard as they can bear for a while, so it needs more life to last
/// that long.
Toughness toughnessFor(const Might& player, double wanted) {
  constexpr double precision = 0.1;
  constexpr i64 boss = 2;
  const double fewestBlows = 22 * std::min(1., wanted / fairOdds);
  double least = 1, most = 3000;
  const auto blowsBorne = [&](double stature) { return endurance(player, mightOfMonster(stature, boss)); };
  const auto blowsNeeded = [&](double stature) { return wanted * endurance(mightOfMonster(stature, boss), player); };
  while (most - least > precision) {
    const double middle = (least + most) / 2;
    const bool isTooWeak = blowsBorne(middle) > std::max(fewestBlows, blowsNeeded(middle));
    if (isTooWeak)
      least = middle;
    else
      most = middle;
  }
  return {least, std::max(1., blowsBorne(least) / blowsNeeded(least))};
}
