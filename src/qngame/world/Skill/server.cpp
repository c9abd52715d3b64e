#include "base/chance.h"
#include "core/data/config.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/useitem.h"
#include "qngame/growth/Meridian/messages.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/SkillController.h"
#include "qngame/world/Skill/trained.h"

namespace {
const Kept<Skills> skills{"Skills"};
void tellBar(Session& s) {
  s2c::short_cuts m;
  for (auto& [slot, entry] : s.character.part<Skills>().bar) {
    m.slots.push_back(slot);
    m.types.push_back(entry.first);
    m.ids.push_back(entry.second);
  }
  s.send(m);
}
/// The first skills of the character's job. They also stand on the bar, in their order. Later ones come by skillsByLevel().
Skills firstSkills(i64 job) {
  constexpr i64 fromTheStart = 6;
  Skills skills;
  for (i64 n = 1; n <= fromTheStart; ++n) {
    const i64 skill = skillOfJob(job, n);
    if (table<MagicTypeData>().group(skill).empty()) continue;
    skills.known[skill] = {};
    skills.bar[n] = {SKILL_BOX, skill};
  }
  return skills;
}
/// Puts a new skill on the bar if there is room.
void placeOnBar(Skills& skills, i64 skill) {
  constexpr i64 places = 10;
  for (i64 slot = 1; slot <= places; ++slot)
    if (skills.bar.try_emplace(slot, SKILL_BOX, skill).second) return;
}
bool isCombined(Session& s, i64 skill) { return hasHero(s) && skill == comboSkillOf(heroOf(s).job, s.character.job); }
struct MagicAdvance {
  i64 level_limit;
};
struct Practice {
  i64 turns = 0;  // how many trainings there were: skills are trained in turn, and this says which is next
};
const Kept<Practice> practice{"Practice"};
const Kept<HeroSkills> heroSkills{"HeroSkills"};
/// How much practice the client shows for a skill. The hero's skills gather practice even at their last level, as if there were another
/// one. There, the client always gets what that level has taken, so that the bar is full.
i64 shownPractice(bool hero, i64 skill, const Trained& now) {
  if (!hero) return now.exp;
  const auto levels = table<HeroMagicData>().group(skill);  // none for a skill from a book
  const bool isAtLast = !levels.empty() && now.level >= levels.back().magic_level;
  return isAtLast ? levels.back().req_exp : now.exp;
}
void tell(Session& s, bool hero, const std::map<i64, Trained>& known) {
  s2c::skill_info m{};
  m.hero = hero;
  if (!hero) m.off = s.character.part<Skills>().off;
  for (auto& [skill, trained] : known) {
    m.magic_types.push_back(skill);
    m.levels.push_back(trained.level);
    m.exps.push_back(shownPractice(hero, skill, trained));
  }
  s.send(m);
}
void tellHeroSkills(Session& s) {
  const auto& skills = s.character.part<HeroSkills>();
  auto all = skills.known;
  all.insert(skills.read.begin(), skills.read.end());
  tell(s, OfHero, all);
}
/// When the job of the player's hero changes, the combined skill changes, too, but keeps its level.
void keepCombined(Session& s, i64 heroJob, i64 nextJob) {
  auto& known = s.character.part<Skills>().known;
  auto skill = known.extract(comboSkillOf(heroJob, s.character.job));
  if (!skill) return;
  skill.key() = comboSkillOf(nextJob, s.character.job);
  known.insert(std::move(skill));
  tell(s, OfPlayer, known);
}
/// Teaches the hero all skills that its level allows. If the hero has another job now, the new skills have the levels of the old ones.
void teachHero(Session& s) {
  if (!hasHero(s)) return;
  auto& skills = s.character.part<HeroSkills>();
  const i64 job = heroOf(s).job;
  if (skills.job && skills.job != job) {
    const i64 fromJobToJob = skillOfJob(job, 0) - skillOfJob(skills.job, 0);
    const auto old = std::exchange(skills.known, {});
    for (auto& [skill, trained] : old) skills.known[skill + fromJobToJob] = trained;
    keepCombined(s, skills.job, job);
  }
  skills.job = job;
  const ServerPlayer player(s);
  for (i64 n = 1; n <= HeroSettings::skills; ++n) {
    const i64 skill = skillOfHeroJob(job, n);
    const auto first = getHeroSkillData(skill)[1];
    if (first && !skills.known.contains(skill) && check_level(first->req_level, player.character(OfHero))) skills.known[skill] = {};
  }
  tellHeroSkills(s);
}
/// The last skills of a job, which the player learns by reaching a level.
List skillsByLevel(Session& s) {
  const ServerPlayer player(s);
  List skills;
  for (i64 n : {7, 8}) {
    const i64 skill = skillOfJob(s.character.job, n);
    const auto first = getUserSkillData(skill)[1];
    if (first && check_level(first->level, player.character(OfPlayer))) skills.push_back(skill);
  }
  return skills;
}
const OnHero newHero{teachHero};
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      auto& skills = s.character.part<Skills>();
                      if (skills.known.empty()) skills = firstSkills(s.character.job);
                      for (i64 skill : skillsByLevel(s))
                        if (skills.known.try_emplace(skill).second) placeOnBar(skills, skill);
                      tell(s, OfPlayer, skills.known);
                      teachHero(s);
                      tellBar(s);
                    }};

std::optional<i64> practiceForHerosSkill(Session& s, i64 skill, i64 level) {
  const ServerPlayer player(s);
  const auto row = getHeroSkillData(skill)[level];
  if (!row || !check_level(row->req_level, player.character(OfHero))) return {};
  const bool areMeridiansOpen = player.told<s2c::meridians_suit_info>().level >= row->req_meridians_suit_level.value_or(0);
  return areMeridiansOpen ? std::optional(row->req_exp) : std::nullopt;
}
std::optional<i64> practiceForPlayersSkill(Session& s, i64 skill, i64 level) {
  const auto row = getUserSkillData(skill)[level];
  const auto advances = table<MagicAdvance>().group(skill);
  if (!row || advances.empty() || !check_level(row->level, ServerPlayer(s).character(OfPlayer))) return {};
  const i64 advance = s.character.part<Advances>().levelOf(skill);
  const i64 highest = nth(advances, std::min<i64>(advance + 1, std::ssize(advances))).level_limit;
  return level <= highest ? std::optional(row->exp) : std::nullopt;
}
/// How much practice a skill needs for its next level; nothing if it can't rise at present.
std::optional<i64> practiceForNextLevel(Session& s, bool hero, i64 skill, const Trained& now) {
  return hero ? practiceForHerosSkill(s, skill, now.level + 1) : practiceForPlayersSkill(s, skill, now.level + 1);
}
std::map<i64, Trained>& skillsOf(Session& s, bool hero) {
  return hero ? s.character.part<HeroSkills>().known : s.character.part<Skills>().known;
}
/// The skills that can be trained: those of the player that can be advanced, and all that skillsOf() returns for the hero. The hero's
/// skills from books can't be trained, and aren't among them.
List trainableSkills(Session& s, bool hero) {
  List skills;
  for (auto& [skill, trained] : skillsOf(s, hero))
    if (hero || !table<MagicAdvance>().group(skill).empty()) skills.push_back(skill);
  return skills;
}
/// Adds practice, and raises the skill as far as its practice allows.
void train(Session& s, bool hero, i64 skill, i64 practice) {
  auto& trained = skillsOf(s, hero)[skill];
  trained.exp += practice;
  const i64 oldLevel = trained.level;
  while (const auto needed = practiceForNextLevel(s, hero, skill, trained)) {
    if (trained.exp < *needed) break;
    ++trained.level;
    trained.exp -= *needed;
  }
  if (trained.level > oldLevel || practice) s.send(s2c::skill_update{hero, skill, trained.level, shownPractice(hero, skill, trained)});
}
/// The skill to train after that many trainings: one after the other, and then again from the first.
i64 nextToTrain(const List& skills, i64 trainings) { return nth(skills, trainings % std::ssize(skills) + 1); }
void practise(Session& s, bool hero, i64 trainings, i64 practice) {
  const List skills = trainableSkills(s, hero);
  if (!skills.empty()) train(s, hero, nextToTrain(skills, trainings), practice);
}
/// Trains a skill of the player and one of the hero.
void practiseBoth(Session& s, i64 trainings, i64 practice) {
  practise(s, OfPlayer, trainings, practice);
  if (hasHero(s)) practise(s, OfHero, trainings, practice);
}
/// Counts a training, and returns how many there were before.
i64 countTraining(Session& s) { return s.character.part<Practice>().turns++; }
/// Each kill trains one skill of the player and one of the hero. The next kill trains their next skills.
const OnKill kill{[](Session& s, i64) {
  constexpr i64 practice = 100;
  practiseBoth(s, countTraining(s), practice);
}};
/// Gives a pill to the next skill that can still rise; without such a skill, the pill isn't used up.
void takePill(Session& s, bool hero, const Item& pill) {
  constexpr i64 practice = 2000;
  List skills = trainableSkills(s, hero);
  std::erase_if(skills, [&](i64 skill) { return !practiceForNextLevel(s, hero, skill, skillsOf(s, hero)[skill]); });
  if (skills.empty()) return s.refuse(hero ? "英雄技能暂时无法提升" : "技能需要进阶后才能继续提升");
  Belongings(s).remove(pill, 1);
  const i64 next = nextToTrain(skills, countTraining(s));
  train(s, hero, next, practice);
}
const UseUnspentItem pill{60060001, [](Session& s, const Item& taken, i64) { takePill(s, OfPlayer, taken); }};
const UseUnspentItem heroPill{60063001, [](Session& s, const Item& taken, i64) {
                                if (hasHero(s))
                                  takePill(s, OfHero, taken);
                                else
                                  s.refuse("英雄未激活");
                              }};
const Answer<c2s::set_short_cut> set{[](Session& s, const c2s::set_short_cut& m) {
  auto& bar = s.character.part<Skills>().bar;
  const std::pair thing{m.type, m.what};
  // removes the skill or item from its former slot
  std::erase_if(bar, [&](auto& slot) { return slot.first == m.slot || slot.second == thing; });
  if (m.what) bar[m.slot] = thing;
  tellBar(s);
}};
const Answer<c2s::reset_short_cuts> reset{[](Session& s, const c2s::reset_short_cuts&) {
  auto& skills = s.character.part<Skills>();
  const auto first = firstSkills(s.character.job);
  skills.bar = first.bar;
  for (auto& [skill, trained] : skills.known)
    if (!first.known.contains(skill) && !isCombined(s, skill)) placeOnBar(skills, skill);
  tellBar(s);
}};
const Answer<c2s::set_skill_status> status{[](Session& s, const c2s::set_skill_status& m) {
  auto& off = s.character.part<Skills>().off;
  std::erase(off, m.magic_type);
  if (!m.on) off.push_back(m.magic_type);
}};
}  // namespace
/// Updates the skills after the player has risen: teaches new ones, and raises those that had to wait.
void raisePractised(Session& s) {
  for (i64 skill : skillsByLevel(s))
    if (!s.character.part<Skills>().levelOf(skill)) teach(s, skill, 1);
  // Without further practice, this only raises the skills that already have enough of it, and had to wait.
  constexpr i64 mostSkills = 8, noPractice = 0;
  for (i64 number = 0; number < mostSkills; ++number) practiseBoth(s, number, noPractice);
}
void teach(Session& s, i64 skill, i64 level) {
  auto& skills = s.character.part<Skills>();
  const bool isNew = !skills.levelOf(skill);
  skills.known[skill] = {.level = level};
  s.send(s2c::skill_update{OfPlayer, skill, level, 0});
  if (!isNew || isCombined(s, skill)) return;
  placeOnBar(skills, skill);
  tellBar(s);
}
namespace {
/// Whether a skill of the hero weakens blows upon the hero. All others strengthen the hero's own blows.
bool isShielding(i64 skill) {
  constexpr i64 shielding[] = {12004, 22004, 32002, 32004};
  return std::ranges::count(shielding, skill) > 0;
}
enum HeroSkillKind { Striking, Shielding };
/// By which share the hero's skills of that kind change a blow.
double changeByHeroSkills(Session& s, HeroSkillKind kind) {
  const auto& settings = s.character.part<HeroSettings>();
  i64 levels = 0;
  for (auto& [skill, trained] : s.character.part<HeroSkills>().known)
    if (settings.isOn(skill) && isShielding(skill) == (kind == Shielding)) levels += trained.level;
  return double(levels) / 100;
}
struct Strength {
  std::optional<i64> power;  // in ten-thousandths
};
/// By what factor the n-th row of a skill in that table strengthens the skill. `usual`: the powers if the table has no such column.
double factorOf(std::string_view sheet, i64 skill, i64 row, std::span<const i64> usual = {}) {
  double factor = 1;
  protect("strength of skills", [&] {  // how tough monsters are depends on this: an error here would leave all maps without monsters
    const auto rows = table<Strength>(sheet).group(skill);
    if (row <= std::ssize(rows)) factor += double(nth(rows, row).power.value_or(valueAt(usual, size_t(row - 1)))) / 10000;
  });
  return factor;
}
}  // namespace
double strengthOfSkill(Session& s, i64 skill) {
  const i64 level = std::max<i64>(1, s.character.part<Skills>().levelOf(skill));
  const i64 advance = s.character.part<Advances>().levelOf(skill);
  static constexpr i64 powerOfAdvances[] = {0, 1000, 2000, 3500};  // the first row of MagicAdvance is for skills without an advance
  return factorOf("MagicTypeData", skill, level) * factorOf("MagicAdvance", skill, advance + 1, powerOfAdvances);
}
/// The factor by which skills and suits strengthen the player's blows, on average.
double blowFactorOfPlayer(Session& s) {
  const double suits = blowFactorOfSuits(ServerPlayer(s), OfPlayer);
  const i64 usual = usualSkillOf(playerOf(s).job);
  const bool isWarrior = !usual;
  if (!isWarrior) return suits * strengthOfSkill(s, usual);
  // Warriors mostly sweep or thrust; the sweep stands for both. From time to time, the fire sword makes a blow stronger.
  const double sweep = strengthOfSkill(s, MAGICWARRIOR_FAN);
  const double fire = strengthOfSkill(s, MAGICWARRIOR_FIRE);
  constexpr double others = 4;   // how many blows there are from one fire sword to the next
  constexpr double burning = 2;  // how many of these the fire sword is worth
  return suits * sweep * (others + burning * fire) / (others + burning);
}
double blowFactorOfHero(Session& s) { return 1 + changeByHeroSkills(s, Striking); }
double harmToHero(Session& s) { return 1 - changeByHeroSkills(s, Shielding); }
i64 usualSkillOf(i64 job) {
  constexpr i64 plainBlow = 0;  // warriors mostly strike without a spell
  constexpr i64 usual[] = {plainBlow, MAGICMAGA_THUNDER, MAGICPRIST_HF};
  return nth(usual, jobIndex(job));
}
/// The skill for the hero's next blow: mostly the usual one of its job, sometimes another that it has learnt and may cast.
i64 skillOfHero(Session& s) {
  constexpr i64 none = 0;
  constexpr i64 learnable[][3] = {{12001, 12002, 12003}, {22001, 22002, 22003}, {32001, 32003, none}};  // by job
  const i64 skill = oneOf(nth(learnable, jobIndex(heroOf(s).job)));
  const bool mayCast = s.character.part<HeroSkills>().known.contains(skill) && s.character.part<HeroSettings>().isOn(skill);
  if (mayCast && below(3) == 0) return skill;  // one blow in three
  return usualSkillOf(heroOf(s).job);
}
i64 levelOfBook(Session& s, i64 skill) {
  const auto& read = s.character.part<HeroSkills>().read;
  const auto known = read.find(skill);
  return known == read.end() ? 0 : known->second.level;
}
bool learnFromBook(Session& s, i64 skill, i64 highest) {
  auto& learnt = s.character.part<HeroSkills>().read;
  const auto known = learnt.find(skill);
  if (known == learnt.end())
    learnt[skill] = {};
  else if (known->second.level < highest)
    ++known->second.level;
  else
    return false;
  s.send(s2c::skill_update{OfHero, skill, learnt[skill].level, 0});
  return true;
}
