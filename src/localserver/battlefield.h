#pragma once
#include "localserver/additions.h"

/// Somebody who fights on a battlefield, and what they have achieved.
struct Combatant {
  i64 id = 0, score = 0, kills = 0, streak = 0;  // streak: kills since their last fall
  std::string name{};
};
/// A war (additions.h) in which fighters get points. All scores begin at 0 each time:
///   const Battlefield city{18, 2034, {.scored = [](Session& s, const Combatant& who, bool kill) { ... }, .ended = givePrizes}};
/// Flags are bosses of the map in BossPosition. Their `flag` in MonsterTypeData has the bit 2: otherwise they would walk and strike.
/// Whoever strikes a flag down wins it for their side, and it stands up again for that side.
struct Battlefield : War {
  struct Steps {
    void (*scored)(Session& session, const Combatant& who, bool kill) = nullptr;  // called while the player is there
    void (*ended)(Session& session, double when, bool wasThere) = nullptr;        // called even if the player is elsewhere by then
    std::string (*sideOf)(Session& session, i64 fighter) = nullptr;
    void (*flagTaken)(Session& session, i64 fighter, i64 flag) = nullptr;  // also called when the player takes the flag
    std::string_view defenders = "";  // the battle is over once all fighters of this side are out of lives
  };
  Battlefield(i64 activity, i64 map, Steps steps) : War(activity, map, steps.defenders), steps(steps) {}
  bool join(Session& session) const;  // if there is no battle or the player may not go, shows why and returns false
  void score(Session& session, i64 fighter, i64 points) const;   // adds points that aren't for a kill
  std::vector<Combatant> getRanks(Session& session) const;       // the best first
  static i64 rankOf(const std::vector<Combatant>& all, i64 id);  // 0 if the fighter has taken no part
  List getFighters(Session& session) const override;
  std::string sideOf(Session& session, i64 fighter) const override { return steps.sideOf ? steps.sideOf(session, fighter) : ""; }
  void countVictory(Session& session, i64 winner, i64 loser, bool playerHelped) const override;
  void takeFlag(Session& session, i64 fighter, i64 flag) const override;
  void giveFlag(Session& session, i64 fighter, i64 flag) const;  // gives the flag to the fighter's side without a blow
  std::string holderOf(Session& session, i64 flag) const override;
  Steps steps;
};
