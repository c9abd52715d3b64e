#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/character/CharacterData.h"

struct Might;

constexpr i64 lifePerLevel = 500;
constexpr i64 turnsAtStart(i64 level) { return level < 80 ? 0 : 8; }  // of a new character, which may begin high

i64 vipOf(Session& session);

/// Experience, and the levels that come with it.
void gainExperience(Session& session, i64 amount);  // the player, and the hero as much
void gainExperienceAlone(Session& session, bool hero, i64 amount);
void spendExperience(Session& session, bool hero, i64 amount);
i64 lessonOf(Session& session);                                           // what a monster of the player's level teaches
[[nodiscard]] bool raiseLevels(Session& session, bool hero, i64 levels);  // without experience; false: there are no more
i64 heroLevelOf(Session& session);      // the player's, less what the hero has paid with and not won back yet
void tellGrowth(Session& session);      // what follows from the level
void tellHeroGrowth(Session& session);  // of the hero alone, and what it casts
void tellFight(Session& session);       // attributes and combat power, from all that a character wears and has raised
Might mightOf(Session& session, bool hero);

/// What a feature adds to the attributes of the player or the hero, by the rows' ids. 3% are 300. tellFight follows each change of it; with
/// a new day it comes by itself:
///   const Gives soul{[](Session& s, bool hero) { return hero ? List{row->attr_id} : List(); }};
struct Gives : Registered<Gives> {
  explicit Gives(List (*ids)(Session&, bool hero)) : Registered(0), ids(ids) {}
  explicit Gives(Attributes (*set)(Session&, bool hero)) : Registered(0), set(set) {}  // what no row says
  List (*ids)(Session&, bool hero) = nullptr;
  Attributes (*set)(Session&, bool hero) = nullptr;
};

/// Whether tables have that row. A lookup that misses it may find another level's: only a 0 among the digits stands for the job.
bool hasAttributes(i64 id, int job);

/// What makes kills teach more, in percent:
///   const MoreExperience member{[](Session& s) { return 5 * levelOf(s); }};
struct MoreExperience : Registered<MoreExperience> {
  explicit MoreExperience(i64 (*percent)(Session&)) : Registered(0), percent(percent) {}
  i64 (*percent)(Session&);
};

/// The hero: its look is job * 10 + sex, 0 while the character has none.
i64 heroLookOf(Session& session);
void setHeroLook(Session& session, i64 look);
inline bool hasHero(Session& session) { return heroLookOf(session) != 0; }
/// What follows when a hero has come, or has another job.
struct OnHero : Registered<OnHero> {
  OnHero(void (*tell)(Session&)) : Registered(0), tell(tell) {}
  void (*tell)(Session&);
};

/// What is known of the player and the hero beside their packages and numbers. Unlike the client's copies, these tell nobody.
template <class C> struct Silent : C {
  void tell(RoleAttribute, i64, i64) const override {}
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
