#pragma once
#include "localserver/additions.h"

/// Somebody who fights on a battlefield, and what they have achieved.
struct Combatant {
  i64 id = 0, score = 0, kills = 0, streak = 0;  // streak: kills since their last fall
  std::string name{};
};
/// An event of the day on whose map everybody fights everybody. Each time the scores begin anew:
///   const Battlefield city{18, 2034, {.scored = [](Session& s, const Combatant& who, bool kill) { ... }, .ended = givePrizes}};
/// Its flags are bosses of the map in BossPosition whose `flag` in MonsterTypeData has the bit 2: without that bit they would walk and
/// strike. Whoever strikes a flag down wins it for their side, and it stands again as theirs.
struct Battlefield : War {
  struct Steps {
    void (*scored)(Session& session, const Combatant& who, bool kill) = nullptr;  // while the player is there
    void (*ended)(Session& session, double when, bool wasThere) = nullptr;        // wherever the player is by now
    std::string (*sideOf)(Session& session, i64 fighter) = nullptr;
    void (*flagTaken)(Session& session, i64 fighter, i64 flag) = nullptr;  // also when the player takes it
    std::string_view defenders = "";  // a side: the battle is over once all its fighters are out of lives
  };
  Battlefield(i64 activity, i64 map, Steps steps) : War(activity, map, steps.defenders), steps(steps) {}
  bool join(Session& session) const;                             // false: it isn't held, or the player may not go; they read which
  void score(Session& session, i64 fighter, i64 points) const;   // adds points that aren't for a kill
  std::vector<Combatant> getRanks(Session& session) const;       // the best first
  static i64 rankOf(const std::vector<Combatant>& all, i64 id);  // 0: has taken no part
  List getFighters(Session& session) const override;
  std::string sideOf(Session& session, i64 fighter) const override { return steps.sideOf ? steps.sideOf(session, fighter) : ""; }
  void beat(Session& session, i64 winner, i64 loser, bool playerHelped) const override;
  void takeFlag(Session& session, i64 fighter, i64 flag) const override;
  void giveFlag(Session& session, i64 fighter, i64 flag) const;  // makes the flag the fighter's without a blow
  std::string holderOf(Session& session, i64 flag) const override;
  Steps steps;
};
