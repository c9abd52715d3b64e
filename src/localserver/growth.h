#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/character/CharacterData.h"

constexpr i64 lifePerLevel = 500, heroLifePerLevel = 400;
constexpr i64 turnsOf(i64 level) { return level < 80 ? 0 : 8; }  // of reincarnation

i64 vipOf(Session& session);

/// Experience, and the levels that come with it.
void gainExperience(Session& session, i64 amount);
void tellFight(Session& session);  // the combat power, from level and equipment

/// What is known of the player and the hero beside their packages and numbers. Unlike the client's copies, these tell nobody.
template <class C> struct Silent : C {
  void tell(RoleAttribute, i64) const override {}
};
struct Characters {
  Silent<MainPlayData> role;
  Silent<MainHeroData> hero;
  CharacterData& of(bool isHero) {
    if (isHero) return hero;
    return role;
  }
};
template <> std::string kept::write(const Characters& both);
template <> void kept::read(Characters& both, const Value& from);
void setAttributes(Session& session, bool hero, const List& keys, const List& values);  // and the client hears of it
