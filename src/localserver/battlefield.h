#pragma once
#include "localserver/additions.h"

/// Somebody on a battlefield, and how he has done.
struct Combatant {
  i64 id = 0, score = 0, kills = 0, streak = 0;  // streak: kills since he fell last
  std::string name{};
};
/// An event of the day on whose map everybody fights everybody. Each time the scores begin anew:
///   const Battlefield city{18, 2034, {.scored = [](Session& s, const Combatant& who, bool kill) { ... }, .ended = givePrizes}};
/// Its flags are bosses of the map in BossPosition, whose `flag` in MonsterTypeData has the bit 2: without it they walk and strike. Whoever
/// strikes one down has it for his side, and it stands again as theirs.
struct Battlefield : War {
  struct Steps {
    void (*scored)(Session& session, const Combatant& who, bool kill) = nullptr;  // while the player is there
    void (*ended)(Session& session, double when, bool wasThere) = nullptr;        // wherever the player is by now
    std::string (*sideOf)(Session& session, i64 fighter) = nullptr;
    void (*flagTaken)(Session& session, i64 fighter, i64 flag) = nullptr;  // by the player, too
    std::string_view defenders = "";                                       // a side: once none of it come back any more, the battle is over
  };
  Battlefield(i64 activity, i64 map, Steps steps) : War(activity, map, steps.defenders), steps(steps) {}
  bool join(Session& session) const;                             // false, and he reads why: it isn't held, or he may not go
  void score(Session& session, i64 fighter, i64 points) const;   // for something else than a kill
  std::vector<Combatant> getRanks(Session& session) const;       // the best first
  static i64 rankOf(const std::vector<Combatant>& all, i64 id);  // 0: has taken no part
  List getFighters(Session& session) const override;
  std::string sideOf(Session& session, i64 fighter) const override { return steps.sideOf ? steps.sideOf(session, fighter) : ""; }
  void beat(Session& session, i64 winner, i64 loser, bool playerHelped) const override;
  void takeFlag(Session& session, i64 fighter, i64 flag) const override;
  void giveFlag(Session& session, i64 fighter, i64 flag) const;  // without a blow
  std::string holderOf(Session& session, i64 flag) const override;
  Steps steps;
};
