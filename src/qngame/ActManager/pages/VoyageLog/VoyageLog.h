#pragma once
#include "qngame/ActManager/Act.h"

/// What the player has done on the voyage. Some goals begin anew each night.
struct VoyageLog {
  struct Conf {
    i64 id;
    std::string name, feat;
    i64 need;
    bool daily;
    std::vector<Goods> goods;
  };
  struct Goal : Deal {
    const Conf* conf = nullptr;
    i64 done = 0;
    bool operator==(const Goal&) const = default;
  };
  enum Feat { Kills, Bosses, Days };
  enum Keys { Taken, TakenTonight, Done, DoneTonight };  // of the latter two, the number of the first feat
  std::vector<Goal> goals;

  explicit VoyageLog(const Act& act);
  const auto& deals() const { return goals; }
  bool operator==(const VoyageLog&) const = default;
};
