#pragma once
#include "qngame/shared/character/CharacterData.h"

/// The levels of skills, for rules and for features that raise them. The local server keeps all of these, the client only the player's
/// levels (Skills::known) and Advances.
struct Trained {
  i64 level = 1, exp = 0;
};
struct Skills {
  std::map<i64, Trained> known;
  std::map<i64, std::pair<i64, i64>> bar;  // by slot: the type and the id of the skill or item on the bar
  List off;
  i64 levelOf(i64 skill) const {  // 0: the player hasn't learnt the skill
    const auto at = known.find(skill);
    return at == known.end() ? 0 : at->second.level;
  }
};
struct HeroSkills {
  i64 job = 0;
  std::map<i64, Trained> known;
  std::map<i64, Trained> read;  // skills from books, which can belong to any job and can't be trained
};
struct Advances {
  std::map<i64, i64> levels;  // by skill: how far it has been advanced
  i64 levelOf(i64 skill) const {
    const auto at = levels.find(skill);
    return at == levels.end() ? 0 : at->second;
  }
};
struct HeroSettings {
  static constexpr i64 skills = 5;
  Numbers off;  // keyed by a skill's place in the hero's list; 1: the hero doesn't cast the skill
  bool isOn(i64 skill) const { return !off[skill % 10]; }
};

class Session;
/// Lets the hero read a book: the hero learns its skill, or raises it by a level. False if the skill can't rise any more.
[[nodiscard]] bool learnFromBook(Session& session, i64 skill, i64 highest);
i64 levelOfBook(Session& session, i64 skill);         // the hero's level in a skill from books; 0: not learnt
double strengthOfSkill(Session& session, i64 skill);  // by what factor level and advance strengthen the player's skill
double blowFactorOfPlayer(Session& session);          // by what factor skills and suits strengthen the player's blows
double blowFactorOfHero(Session& session);            // by what factor learnt skills strengthen the hero's blows
double harmToHero(Session& session);                  // what share of a blow upon the hero is left by the skills that protect it
i64 usualSkillOf(i64 job);                            // the skill that a job mostly casts; 0: a plain blow
i64 skillOfHero(Session& session);                    // the skill for the hero's next blow
// To be called when the player has risen in any way: teaches the skills of the new level, and raises those that had enough practice but had
// to wait for a level, a turn of reincarnation, an advance or meridians.
void raisePractised(Session& session);
void teach(Session& session, i64 skill, i64 level);  // teaches the player a skill, and sends it to the client
