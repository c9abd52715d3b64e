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
  std::optional<Attr> chance;  // the attacker's attribute that is added to the chance, if there is one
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
    for (size_t attack = size_t(first); attack < size_t(first) + elements; ++attack) {
      const size_t defence = attack + elements;  // in Attr, five defences follow their five attacks
      harm += std::max(0., by[Attr(attack)] - victim[Attr(defence)]);
    }
  return harm;
}
/// The part of the harm that armour doesn't reduce.
double harmBeyondArmour(const Might& by, const Might& victim) {
  double harm = by.has[holy_atk] * (1 + by.share(holy_inc)) + harmOfElements(by.has, victim.has) +
                innerForce * (by.has[sp_atk] + by.has[base_sp_atk]) * (1 + by.share(sp_atk_addition));
  if (!victim.isPerson()) harm += by.has[boss_holy_atk] * (1 + by.share(qg_inc));
  return by.scale * harm;
}
/// All harm is multiplied by this.
double deepening(const Might& by, const Might& victim) {
  const double special = victim.isPerson() ? by.share(pk_damage_deepen_percent) + by.share(attributesOf(victim.job).suppression)
                                           : by.share(boss_damage_deepen_percent);
  return 1 + by.share(damage_deepen) + special;
}
/// All harm is divided by this.
double derating(const Might& by, const Might& victim) {
  const JobAttributes& attackersJob = attributesOf(by.job);
  const double special =
      by.isPerson() ? victim.share(pk_damage_derate_percent) + victim.share(attackersJob.resistance) : victim.share(boss_damage_derate);
  return 1 + victim.share(damage_derate_percent) + victim.share(attackersJob.derates) + special;
}
}  // namespace

double Might::life() const { return scale * (has[max_hp] + has[base_hp]) * (1 + share(hp_addition)); }
double Might::attack(double luck) const {
  const JobAttributes& of = attributesOf(job);
  const double least = has[of.least] + has[of.baseLeast];
  const double most = has[of.most] + has[of.baseMost];
  return scale * (least + luck * (most - least)) * (1 + share(atk_addition) + share(of.increase));
}
double Might::defence(i64 attackersJob) const {
  const double physical = (has[def_min] + has[def_max] + has[base_def_min] + has[base_def_max]) / 2 * (1 + share(def_addition));
  const double magic = (has[mdef_min] + has[mdef_max] + has[base_mdef_min] + has[base_mdef_max]) / 2 * (1 + share(mdef_addition));
  const bool isMonstersBlow = !attackersJob;
  if (isMonstersBlow) return scale * ((physical + magic) / 2);
  return scale * (attackersJob == Warrior ? physical : magic);
}

double Might::impact(const Might& victim, double luck) const {
  const double force = attack(luck);
  const double armour = victim.defence(job) * std::max(0., 1 - share(attributesOf(job).ignores));
  return force * force / std::max(1., force + armour) + harmBeyondArmour(*this, victim);
}
namespace {
struct Harm {
  double damage;
  DamageType type = DAMAGE_NORMAL;
};
double chanceToMiss(const Might& by, const Might& victim) {
  constexpr double most = 0.5;
  return within((victim.has[flee] - by.has[hit]) / 100, 0., most);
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
    const double more = damage * (kind.times - 1) + by.scale * by.has[kind.harm];
    damage += counts * more * (1 + by.share(kind.deepens)) / (1 + victim.share(kind.derates));
    if (kind.times > 1 || by.has[kind.harm] > 0) harm.type = DAMAGE_CRIT;
  }
  damage *= skill * deepening(by, victim) / derating(by, victim);
  const double takenOff = victim.scale * (victim.has[fixed_dmg_derate] + (by.isPerson() ? 0 : victim.has[boss_fixed_dmg_derate]));
  damage -= std::min(takenOff, damage / 2);
  return harm;
}
/// The harm of a blow on average, with all those that miss.
double averageHarm(const Might& by, const Might& victim) {
  constexpr double averageLuck = 0.5;
  const auto byChance = [](double chance) { return std::max(chance, 0.); };  // a third of the additional harm for a chance of one in three
  const double harmOfHit = harmOf(by, victim, averageLuck, by.usualHarm, byChance).damage;
  return (1 - chanceToMiss(by, victim)) * harmOfHit;
}
/// How many of the opponent's blows somebody withstands, counting what inner force absorbs, and the life that sucking blood brings back
/// meanwhile.
double endurance(const Might& who, const Might& other) {
  constexpr double blowsTaken = 4;     // how many blows hit `who` in a usual fight
  constexpr double secondsToNext = 2;  // from one of these blows to the next
  constexpr double strikesBack = 3;    // how many blows `who` strikes in that time
  const double blow = averageHarm(other, who);
  const Force force = forceOf(who);
  const double forceForEachBlow = force.most / blowsTaken + secondsToNext * force.recovery;
  const double absorbed = std::min(force.share * blow, forceForEachBlow);
  const double suckedBack = strikesBack * who.share(suck_rate) * (1 - other.share(suck_res)) * averageHarm(who, other);
  const double leastHarm = blow / 4;  // gets through, however much is absorbed
  return who.life() / std::max({1., leastHarm, blow - absorbed - suckedBack});
}
}  // namespace

/// The share of their harm that blows do in a duel, so that players withstand at least twelve blows of their equals. With full harm,
/// whoever strikes first would win from about the twentieth turn on, since players' attack grows faster than their life.
double shareOfHarmInDuel(const Might& player, double skill) {
  constexpr double fewestBlows = 12;
  const double harmOfBlow = std::max(1., skill * averageHarm(player, player));
  return std::min(1., player.life() / (fewestBlows * harmOfBlow));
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
  return {i64(within(damage, 1., 1e18)), type};
}
Blow combine(const Might& player, const Blow& own, const Blow& hero, const Might& victim) {
  const bool isPerson = victim.isPerson();
  const double increase = player.share(isPerson ? hj_pvp_inc : hj_pve_inc);
  const double decrease = victim.share(hj_pvp_dec);
  const double always = player.has[isPerson ? hj_pvp_dmg : hj_pve_dmg];  // the damage that is added to every joint blow
  const double damage = double(own.damage + hero.damage) * (1 + increase) / (1 + decrease) + always;
  return {i64(std::min(damage, 1e18)), damage > 0 ? DAMAGE_CRIT : DAMAGE_MISS};  // joint blows are shown like critical ones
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
/// The attack that ordinary equipment gives players with turns of reincarnation. It grows with the cube of their stature.
double attackWithTurns(double stature) {
  constexpr double begin = 55, rise = 0.0083;
  // Later turns take days, and each day brings gifts that make players stronger. So from there on, the attack grows even faster.
  constexpr double giftsBegin = 220, giftsRise = 0.0095, mostByGifts = 2.9;
  const double gifts = within(1 + giftsRise * (stature - giftsBegin), 1., mostByGifts);
  return gifts * rise * std::pow(stature - begin, 3);
}
/// The attack that ordinary equipment gives players of that stature. Monsters are measured by it. Players who also raise everything else
/// have about three times that attack.
double attackAt(double stature) {
  constexpr struct {
    double stature, attack;
  } course[] = {{1, 80}, {10, 140}, {20, 240}, {40, 520}, {52, 880}, {80, 1200}, {110, 1381}};  // the last one: at the first turn
  if (stature > std::end(course)[-1].stature) return attackWithTurns(stature);
  const auto* next = std::ranges::find_if(course + 1, std::end(course) - 1, [&](auto& point) { return stature <= point.stature; });
  const auto& last = next[-1];  // between two points, attack grows by the same factor with each step
  return last.attack * std::pow(next->attack / last.attack, (stature - last.stature) / (next->stature - last.stature));
}
constexpr i64 boss = 2;  // a monster's rank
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
  // "The player" is one of the stature for which the monster is made.
  constexpr struct {
    double blows;   // how many blows of the player the monster withstands
    double attack;  // as a share of the player's attack
  } ranks[] = {
      {6, 0.3},   // ordinary
      {18, 0.8},  // elite
      {60, 1.2},  // boss
  };
  const auto& ofRank = ranks[within(rank, 0, boss)];
  const double timesUsualLife = rank == boss ? toughness.life : 1;  // only a boss may have more life than usual
  const double blowsToBeat = timesUsualLife * ofRank.blows;
  const double playersAttack = attackAt(toughness.stature);
  const double defence = playersAttack / 2;
  Might monster;
  // One blow of the player does the harm playersAttack * playersAttack / (playersAttack + defence), as impact() works it out.
  monster.has[max_hp] = blowsToBeat * playersAttack * playersAttack / (playersAttack + defence);
  monster.has[atk_min] = 0.8 * ofRank.attack * playersAttack;
  monster.has[atk_max] = 1.2 * ofRank.attack * playersAttack;
  for (Attr armour : {def_min, def_max, mdef_min, mdef_max}) monster.has[armour] = defence;
  return monster;
}
/// wantedOdds: how many blows the player should withstand, as a multiple of those that the boss withstands.
/// Players' attack grows faster than their life. A boss that is strong enough to withstand it would fell them at once. So the boss only
/// gets so strong that the player withstands `fewestBlows`, and more life makes up for what its strength lacks.
Toughness toughnessFor(const Might& player, double wantedOdds) {
  const double fewestBlows = 22 * std::min(1., wantedOdds / fairOdds);  // fewer if the match isn't to be fair
  const auto blowsWithstood = [&](double stature) { return endurance(player, mightOfMonster(stature, boss)); };
  const auto blowsWanted = [&](double stature) { return wantedOdds * endurance(mightOfMonster(stature, boss), player); };
  const auto mayBeStronger = [&](double stature) {
    const double withstood = blowsWithstood(stature);
    const bool isPlayerSafe = withstood > fewestBlows;
    const bool isBossTooWeak = withstood > blowsWanted(stature);
    return isPlayerSafe && isBossTooWeak;
  };

  // Searches for the greatest stature at which the boss may still be stronger, by halving the range in which it lies.
  constexpr double precision = 0.1;
  double low = 1, high = 3000;
  while (high - low > precision) {
    const double middle = (low + high) / 2;
    if (mayBeStronger(middle))
      low = middle;
    else
      high = middle;
  }
  const double stature = low;
  const double timesUsualLife = std::max(1., blowsWithstood(stature) / blowsWanted(stature));
  return {stature, timesUsualLife};
}
