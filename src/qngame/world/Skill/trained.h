#pragma once
#include "qngame/shared/character/CharacterData.h"

/// What is known of skills, for rules and the features that raise them: the local server keeps all of it, the client the player's levels.
struct Trained {
  i64 level = 1, exp = 0;
};
struct Skills {
  std::map<i64, Trained> known;
  std::map<i64, std::pair<i64, i64>> bar;  // type and id by slot
  List off;
  i64 levelOf(i64 skill) const {  // 0: not learnt
    const auto at = known.find(skill);
    return at == known.end() ? 0 : at->second.level;
  }
};
struct HeroSkills {
  i64 job = 0;
  std::map<i64, Trained> known;
  std::map<i64, Trained> read;  // from books: of any job, and not trained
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
double powerOf(Session& session, i64 skill);         // how much more the player's skill does at its level and advance than at first
double playerHarm(Session& session);                 // how much harder his usual blow hits by what he has learnt, and by his suits
double heroHarm(Session& session);                   // how much harder the hero hits by what it has learnt
double harmToHero(Session& session);                 // what share of a blow upon it its other skills leave
i64 usualSkillOf(i64 job);                           // 0: a plain blow
i64 skillOfHero(Session& session);                   // that it strikes with now
void raisePractised(Session& session);               // skills that lacked nothing but the level, a turn, an advance or meridians
void teach(Session& session, i64 skill, i64 level);  // the player; the client hears of it
