#include "localserver/additions.h"
#include "localserver/blow.h"
#include "localserver/growth.h"

#include "core/data/config.h"
#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/combat.h"
#include "localserver/turns.h"
#include "localserver/useitem.h"
#include "localserver/world.h"
#include "qngame/shared/character/Attributes.h"
#include "qngame/shared/character/Experience.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Skill/trained.h"

template <> void kept::listFields<Characters>(std::string&) {}  // their attributes are written by number, not by name

namespace {
constexpr i64 manaPerLevel = 200, heroLifePerLevel = 400;
struct Growth {
  i64 exp = 0, heroExp = 0;
  i64 behind = 0;  // how many levels the hero has spent and not won back; negative if pills have raised the hero above the player
};
const Kept<Growth> growth{"Growth"};
const Kept<Characters> characters{"Characters"};
constexpr i64 levelOfLastField = 158;  // of the monsters on the last hunting field
/// How much experience fifty monsters of a level give. Up to the level of the last hunting field, that is as much as a player of that level
/// needs for the next one. Above that level, it grows more slowly than what players need.
i64 expOfFiftyKills(i64 level) {
  return level <= levelOfLastField ? expToNextLevel(level)
                                   : expToNextLevel(levelOfLastField) * level * level / (levelOfLastField * levelOfLastField);
}

Attributes ofLevel(i64 level, i64 life) {
  using enum Attr;
  Attributes set;
  set[max_hp] = double(level * life);
  set[max_mp] = double(level * manaPerLevel);
  for (Attr least : {atk_min, matk_min, datk_min, def_min, mdef_min}) set[least] = double(level);
  for (Attr most : {atk_max, matk_max, datk_max, def_max, mdef_max}) set[most] = double(2 * level);
  return set;
}
i64 levelOf(Session& s, bool hero) { return hero ? heroLevelOf(s) : s.character.level; }
Attributes attributesFromLevelAndTurns(Session& s, bool hero) {
  const i64 level = levelOf(s, hero);
  return ofLevel(level, hero ? heroLifePerLevel : lifePerLevel) + innerForceAt(stature(level, turnsOf(s, hero)));
}
/// What all worn pieces of a character give, with those that dragon-slayer pieces carry.
struct Outfit {
  List pieces;      // attribute ids
  i64 skills = 0;   // the combat power of their skills
  Attributes more;  // what fusion and levels add to the pieces
};
Outfit outfitOf(Session& s, bool hero, int job) {
  Outfit outfit;
  for (auto& [package, items] : Belongings(s).packages())
    for (auto& [cell, item] : items)
      if (isHeroPackage(package) == hero && judge_is_ondress_equip(item)) {
        const List gains = attributeIdsOf(item);
        outfit.pieces.insert(outfit.pieces.end(), gains.begin(), gains.end());
        outfit.skills += skillPowerOf(item);
        const double beyondOnce = attributeTimes(item) - 1;  // outfit.pieces counts the attributes once
        if (beyondOnce) outfit.more = outfit.more + sumOfAttributes(gains, job) * beyondOnce;
      }
  return outfit;
}
Attributes givenBy(const List& ids, int job) {
  for (i64 id : ids)
    if (id > 0 && !hasAttributes(id, job)) report("attributes", Error(text("there is no set of attributes %s", id)));
  return sumOfAttributes(ids, job);
}
void sendAttributes(Session& s, bool hero, Attributes all) {
  all[Attr::sp_reduce] = 10000 * forceOf({all}).share;  // the share of each blow that inner force really absorbs
  s2c::role_attributes m{hero, {}, {}};
  for (size_t i = 0; i < attrCount; ++i) {
    m.keys.push_back(i64(i));
    const double stored = all[Attr(i)] / getAttributeShowValue2(Attr(i), 1);  // messages hold the values as tables do
    m.values.push_back(i64(stored));
  }
  s.send(m);
}
/// Works out the attributes and the combat power of the player or the hero, and sends them.
void updateAttributesOf(Session& s, bool hero) {
  const int job = int((hero ? heroOf(s) : playerOf(s)).job);
  const Outfit outfit = outfitOf(s, hero, job);
  Attributes gained = sumOfAttributes(outfit.pieces, job) + outfit.more;
  GivesAttributes::callEach("attributes", [&](auto& feature) {
    const Attributes gift = feature.set ? feature.set(s, hero) : givenBy(feature.ids(s, hero), job);
    gained = gained + gift;
  });
  const Attributes all = attributesFromLevelAndTurns(s, hero) + gained;
  s.character.part<Characters>().of(hero).attributes = all;
  sendAttributes(s, hero, all);
  const i64 powerOfLevel = (hero ? 800 : 1200) * levelOf(s, hero);
  setAttributes(s, hero, {ROLEATTRIB_COMBAT_POWER}, {powerOfLevel + outfit.skills + fightCapacity(gained, all, job)});
}
}  // namespace

/// Whether the tables have a set of attributes with this id, for all jobs or for this one. The set for one job has a larger id: the job's
/// number is added to one of the digits. Mages, whose job is 2, have the set 1210020001 for `id` 1210000001, which is 20000 more.
bool hasAttributes(i64 id, int job) {
  const auto found = getAttributeData(id, job);
  if (!found) return false;
  const bool isForAllJobs = found->id == id;
  if (isForAllJobs) return true;
  // getAttributeData() has added the job's number to one of the digits. If that wasn't 0, it has found the set of another level.
  const i64 placeValue = (found->id - id) / job;  // of that digit: 1, 1000 or 10000
  const i64 digit = id / placeValue % 10;
  return digit == 0;
}
/// Sends who the hero is, how far it has grown, and which skills it uses.
void tellHeroGrowth(Session& s) {
  if (!hasHero(s)) return;
  const auto& c = s.character;
  const auto hero = heroOf(s);
  List places, cast;
  for (i64 place = 1; place <= HeroSettings::skills; ++place) {
    places.push_back(place);
    cast.push_back(!s.character.part<HeroSettings>().off[place]);
  }
  s.send(s2c::hero_info{.role_id = c.heroId(),
                        .name = "",  // windows then call it after the player
                        .keys = {ROLEATTRIB_EXP, ROLEATTRIB_LEVEL, ROLEATTRIB_METEM_LEVEL, ROLEATTRIB_JOB, ROLEATTRIB_SEX, ROLEATTRIB_LOOK,
                                 ROLEATTRIB_IS_FIGHT},
                        .values = {s.character.part<Growth>().heroExp, heroLevelOf(s), turnsOf(s, OfHero), hero.job, hero.sex, lookOf(hero),
                                   s.character.part<Characters>().hero.is_fight},
                        .setting_keys = places,
                        .setting_values = cast});
}
Might mightOf(Session& s, bool hero) {
  const auto& shown = s.character.part<Characters>().of(hero).attributes;
  const bool isKnown = shown[Attr::max_hp] > 0;  // false until the attributes have been sent to the client
  return {isKnown ? shown : attributesFromLevelAndTurns(s, hero), (hero ? heroOf(s) : playerOf(s)).job};
}
/// Sends experience, levels and life of the player, then those of the hero, who rises with the player.
void tellGrowth(Session& s) {
  auto& c = s.character;
  const i64 life = i64(mightOf(s, OfPlayer).life());  // sent as full, since a login and a rise heal the player
  setAttributes(s, OfPlayer, {ROLEATTRIB_EXP, ROLEATTRIB_LEVEL, ROLEATTRIB_METEM_LEVEL, ROLEATTRIB_HP, ROLEATTRIB_MAX_HP},
                {c.part<Growth>().exp, c.level, turnsOf(s, OfPlayer), life, life});
  tellHeroGrowth(s);
}

namespace {
/// Only a login has to send the PK mode: it stays when a character grows, so tellGrowth() leaves it out.
const OnEnter enter{OnEnter::Growth, [](Session& s) {
                      tellGrowth(s);
                      const i64 mode = s.character.part<Characters>().role.getAttr(ROLEATTRIB_PK_MODE);
                      s.send(s2c::role_attrib{OfPlayer, {ROLEATTRIB_PK_MODE}, {mode}});
                    }};
/// Some things strengthen a character only for a day, so the client is sent the attributes again when a day begins. If that happens during
/// a login, it has to wait until the client knows the character: otherwise the whole strength would be announced as a gain.
struct NewDay {
  bool areAttributesDue = false;
};
const OnDay newDay{OnDay::Counts, [](Session& s) { s.character.temporary<NewDay>().areAttributesDue = true; }};
const OnTick attributesOfNewDay{OnTick::Features, [](Session& s) {
                                  auto& areAttributesDue = s.character.temporary<NewDay>().areAttributesDue;
                                  if (!areAttributesDue) return;
                                  areAttributesDue = false;
                                  updateAttributes(s);
                                }};
const OnEnter attributesAtLogin{OnEnter::Features, [](Session& s) {  // after everything has been loaded that strengthens a character
                                  s.character.temporary<NewDay>().areAttributesDue = false;
                                  updateAttributes(s);
                                }};

/// For an hour, kills give four times as much experience. Further charms prolong it.
struct ExperienceCharm {
  double until = 0;
};
const Kept<ExperienceCharm> experienceCharm{"ExperienceCharm"};
const UseItem charm{60011101, [](Session& s, i64) {
                      const double now = s.server.calendar.now();
                      auto& until = s.character.part<ExperienceCharm>().until;
                      until = std::max(until, now) + Time::hour;
                      s.send(s2c::server_tip{text("四倍经验还剩%s分钟", i64(until - now) / Time::minute)});
                    }};
/// Shows the charm over the player's head, on each new map, too.
const OnTick shownCharm{OnTick::Features, [](Session& s) {
                          constexpr i64 moreExperience = 9;  // a row of StatusData
                          const double left = s.character.part<ExperienceCharm>().until - s.server.calendar.now();
                          Combat combat(s);
                          if (left > 0 && !combat.hasStatus(s.character.id, moreExperience))
                            combat.setStatus(s.character.id, moreExperience, left);
                        }};

/// Some fifty kills of monsters of the player's level are worth a level. Much stronger monsters give no more than slightly stronger ones:
/// from level 60 on, each level requires far more than the last, so that a boss would bring several levels at once.
/// The level of elites, and of bosses that are back within minutes, counts only up to that of the last field: players who hunt them would
/// otherwise reach the end of the game within days.
const OnKill kill{[](Session& s, i64 monster) {
  constexpr i64 steepFrom = 60, elite = 1;
  const auto row = getMonster(monster);
  if (!row) return;
  const i64 mostForPlayer = s.character.level + (s.character.level < steepFrom ? 10 : 2);
  const i64 mostForMonster = row->type == elite || isSoonBack(monster) ? levelOfLastField : row->level;
  const i64 level = std::min({row->level, mostForPlayer, mostForMonster});
  const i64 worth = 1 + 9 * row->type;  // how many common monsters it is worth: an elite 10, a boss 19
  i64 percent = s.server.calendar.now() < s.character.part<ExperienceCharm>().until ? 400 : 100;
  MoreExperience::callEach("experience", [&](auto& more) { percent += more.percent(s); });
  constexpr i64 atLeast = 1;
  gainExperience(s, expOfFiftyKills(level) * worth / 50 * percent / 100 + atLeast);
}};
}  // namespace

/// Saves the attributes that aren't 0 by their numbers: first the player's, then the hero's.
template <> std::string kept::write(const Characters& both) {
  std::array<std::map<i64, i64>, 2> all;
  for (i64 key = 1; key < ROLEATTRIB_END; ++key) {
    if (const i64 value = both.role.getAttr(RoleAttribute(key))) all[0][key] = value;
    if (const i64 value = both.hero.getAttr(RoleAttribute(key))) all[1][key] = value;
  }
  return write(all);
}
template <> void kept::read(Characters& both, const Value& from) {
  std::array<std::map<i64, i64>, 2> all;
  read(all, from);
  for (bool hero : {false, true})
    for (auto [key, value] : all[hero]) both.of(hero).update(RoleAttribute(key), value);
}
void setAttributes(Session& s, bool hero, const List& keys, const List& values) {
  s.character.part<Characters>().of(hero).updateAll(keys, values);
  s.send(s2c::role_attrib{hero, keys, values});
}
void updateAttributes(Session& s) {
  updateAttributesOf(s, OfPlayer);
  if (hasHero(s)) updateAttributesOf(s, OfHero);
}
i64 heroLevelOf(Session& s) { return std::max<i64>(1, s.character.level - s.character.part<Growth>().behind); }
/// Sends new levels of the player or the hero, and all that depends on them.
static void tellLevels(Session& s) {
  tellGrowth(s);
  updateAttributes(s);
  World(s).levelUp();  // shows the new levels on the map, and gives full life
  raisePractised(s);   // skills that have had enough practice may have waited for this level
}
bool raiseLevels(Session& s, bool hero, i64 levels) {
  if (!expToNextLevel(levelOf(s, hero) + levels)) return false;  // there aren't that many levels
  if (hero)
    s.character.part<Growth>().behind -= levels;  // the hero's level is kept as its distance from the player's
  else
    s.character.level += levels;
  tellLevels(s);
  return true;
}
/// Raises the levels for which there is enough experience. This happens at the next tick, not as soon as experience comes: many prizes grow
/// with the level, so all prizes of one answer must count for the same level, whatever their order.
static const OnTick rise{OnTick::World + 1, [](Session& s) {
                           auto& [exp, heroExp, behind] = s.character.part<Growth>();
                           bool hasRisen = false;
                           while (behind > 0 && heroExp >= expToNextLevel(heroLevelOf(s))) {
                             heroExp -= expToNextLevel(heroLevelOf(s));
                             --behind;
                             hasRisen = true;
                           }
                           while (expToNextLevel(s.character.level) && exp >= expToNextLevel(s.character.level)) {
                             exp -= expToNextLevel(s.character.level);
                             ++s.character.level;
                             hasRisen = true;
                           }
                           if (hasRisen) tellLevels(s);
                         }};
/// Gives the hero experience. Returns how much of it the hero has no room for.
static i64 giveToHero(Session& s, i64 amount) {
  i64& exp = s.character.part<Growth>().heroExp;
  const i64 taken = within(expRoomOfHero(heroLevelOf(s), exp, s.character.level), 0, amount);
  exp += taken;
  return amount - taken;
}
static void giveToPlayer(Session& s, i64 amount) {
  auto& growth = s.character.part<Growth>();
  growth.exp += amount;
  s.send(s2c::role_attrib{OfPlayer, {ROLEATTRIB_EXP}, {growth.exp}});
  if (hasHero(s)) s.send(s2c::role_attrib{OfHero, {ROLEATTRIB_EXP}, {growth.heroExp}});
}
i64 expPerKill(Session& s) { return expOfFiftyKills(s.character.level) / 50; }
void gainExperience(Session& s, i64 amount) {
  giveToHero(s, amount);
  giveToPlayer(s, amount);
}
void gainExperienceAlone(Session& s, bool hero, i64 amount) { giveToPlayer(s, hero ? giveToHero(s, amount) : amount); }
/// Takes experience, with which some things are paid. That may cost levels.
void spendExperience(Session& s, bool hero, i64 amount) {
  auto& growth = s.character.part<Growth>();
  auto& exp = hero ? growth.heroExp : growth.exp;
  exp -= amount;
  while (exp < 0 && levelOf(s, hero) > 1) {
    if (hero)
      ++growth.behind;  // the hero's level is kept as its distance from the player's
    else
      --s.character.level;
    exp += expToNextLevel(levelOf(s, hero));
  }
  exp = std::max<i64>(exp, 0);
  tellLevels(s);
}
