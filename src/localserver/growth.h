#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/character/CharacterData.h"

struct Might;

constexpr i64 lifePerLevel = 500;
constexpr i64 turnsAtStart(i64 level) { return level < 80 ? 0 : 8; }  // turns of reincarnation; a new character may begin at a high level

i64 vipOf(Session& session);

/// Experience. The levels that it brings follow at the next tick.
void gainExperience(Session& session, i64 amount);                  // gives it to the player, and as much to the hero
void gainExperienceAlone(Session& session, bool hero, i64 amount);  // to one of them; what the hero has no room for goes to the player
void spendExperience(Session& session, bool hero, i64 amount);
i64 expPerKill(Session& session);                                         // the experience that a monster of the player's level brings
[[nodiscard]] bool raiseLevels(Session& session, bool hero, i64 levels);  // without experience; false if there aren't that many levels
i64 heroLevelOf(Session& session);        // the player's level, less levels that the hero has spent, plus those from pills
void tellGrowth(Session& session);        // sends experience, level, turns and life of the player, and then tellHeroGrowth()
void tellHeroGrowth(Session& session);    // sends the hero's experience, level and turns, and which skills it uses
void updateAttributes(Session& session);  // works out attributes and combat power of player and hero anew, and sends them
Might mightOf(Session& session, bool hero);

/// What a feature adds to the attributes of the player or the hero: ids of attribute rows, or attributes themselves, where 3% are 300. Call
/// updateAttributes() after each change; when a day begins, it is called anyway:
///   const GivesAttributes soul{[](Session& s, bool hero) { return hero ? List{row->attr_id} : List(); }};
struct GivesAttributes : Registered<GivesAttributes> {
  explicit GivesAttributes(List (*ids)(Session&, bool hero)) : Registered(0), ids(ids) {}
  explicit GivesAttributes(Attributes (*set)(Session&, bool hero)) : Registered(0), set(set) {}  // for attributes that no row has
  List (*ids)(Session&, bool hero) = nullptr;
  Attributes (*set)(Session&, bool hero) = nullptr;
};

/// Whether the tables have attributes with that id, in which a 0 may stand for the job. Ask before using an id that may not exist: a lookup
/// of such an id can find the row of another level.
bool hasAttributes(i64 id, int job);

/// What adds to the experience for kills, in percent:
///   const MoreExperience member{[](Session& s) { return 5 * levelOf(s); }};
struct MoreExperience : Registered<MoreExperience> {
  explicit MoreExperience(i64 (*percent)(Session&)) : Registered(0), percent(percent) {}
  i64 (*percent)(Session&);
};

/// The hero's look is job * 10 + sex, or 0 while the player has no hero.
i64 heroLookOf(Session& session);
void setHeroLook(Session& session, i64 look);
inline bool hasHero(Session& session) { return heroLookOf(session) != 0; }
/// Runs when the player has got a hero, or their hero has another job.
struct OnHero : Registered<OnHero> {
  OnHero(void (*tell)(Session&)) : Registered(0), tell(tell) {}
  void (*tell)(Session&);
};

/// What the server knows of the player and the hero, apart from their packages and numbers. Unlike the client's copies, these dispatch no
/// events.
template <class C> struct Silent : C {
  void announce(RoleAttribute, i64, i64) const override {}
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
void setAttributes(Session& session, bool hero, const List& keys, const List& values);  // also sends them to the client
