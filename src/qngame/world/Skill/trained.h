#pragma once
#include "qngame/shared/character/CharacterData.h"

/// What is known of skills, for rules and the features that raise them: the local server keeps all of it, the client the player's levels.
struct Trained {
  i64 level = 1, exp = 0;
};
struct Skills {
  std::map<i64, Trained> known;
  std::map<i64, std::pair<i64, i64>> bar;  // type and id of what stands there, by slot
  List off;
  i64 levelOf(i64 skill) const {  // 0: not learnt
    const auto at = known.find(skill);
    return at == known.end() ? 0 : at->second.level;
  }
};
struct HeroSkills {
  i64 job = 0;
  std::map<i64, Trained> known;
  std::map<i64, Trained> read;  // skills from books, which can be of any job and aren't trained
};
struct Advances {
  std::map<i64, i64> levels;  // by skill
  i64 levelOf(i64 skill) const {
    const auto at = levels.find(skill);
    return at == levels.end() ? 0 : at->second;
  }
};
struct HeroSettings {
  static constexpr i64 skills = 5;
  Numbers off;  // 1: the hero doesn't cast the skill at that place of its list
};

class Session;
/// The hero reads a book: it learns the skill, or knows it a level better. False: there is no more to learn.
[[nodiscard]] bool readForHero(Session& session, i64 skill, i64 highest);
i64 levelOfBook(Session& session, i64 skill);        // as the hero knows it from books; 0: not at all
double powerOf(Session& session, i64 skill);         // how many times as strong as at first the player's skill is, by its level and advance
double playerHarm(Session& session);                 // how many times as hard the player hits, by skills and suits
double heroHarm(Session& session);                   // the same for the hero, by what it has learnt
double harmToHero(Session& session);                 // what share of a blow upon the hero its other skills leave
i64 usualSkillOf(i64 job);                           // what a job mostly casts; 0: a plain blow
i64 skillOfHero(Session& session);                   // the skill for its next blow
void raisePractised(Session& session);               // raises skills that lacked only a level, a turn, an advance or meridians
void teach(Session& session, i64 skill, i64 level);  // teaches the player, and tells the client
