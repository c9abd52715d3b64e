#pragma once
#include "qngame/contests/Guild/Guild.h"
#include "qngame/shared/character/Attributes.h"

/// A skill that members learn with their contribution.
struct GuildSkill {
  i64 type = 0, level = 0;
  i64 price = 0;  // of the next level, in contribution; 0: there is none
  Can can{};
  std::string_view name{}, icon{};
  Attributes gift(int job, i64 atLevel) const;  // what a level gives
  bool operator==(const GuildSkill&) const = default;
  bool isSame(const GuildSkill& o) const { return type == o.type; }
};
struct GuildSkills {
  explicit GuildSkills(const PlayerFacts& who);
  std::vector<GuildSkill> all{};  // empty without a guild
  i64 owned = 0;                  // the player's contribution
  bool operator==(const GuildSkills&) const = default;
};
