/*
 * Stores the experience of a player and turns it into levels. Kills feed gainExperience(), which
 * sets the stored amount against the table's need for the current level, then sends the new amount
 * alone or everything that follows from a new level. The same full report goes out when the player
 * enters the game.
 */
#include "localserver/growth.h"

#include "core/config.h"
#include "localserver/world.h"
#include "qngame/services/WorldData.h"

namespace {
struct LevelExpData {
  i64 exp;
};
struct Growth {
  i64 exp = 0;
};
// A level without a row needs 0, which gainExperience() takes as the end of the table: no more
// levels, however much experience there is.
i64 needOf(i64 level) {
  const auto row = table<LevelExpData>().find(level);
  return row ? row->exp : 0;
}

/// What follows from the level. The hero keeps up with the player.
void tell(Session& s) {
  const auto& c = s.character;
  const i64 life = c.level * 500;
  s.send(s2c::role_attrib{false,
                          {ROLEATTRIB_EXP, ROLEATTRIB_LEVEL, ROLEATTRIB_METEM_LEVEL, ROLEATTRIB_VIP_LEVEL, ROLEATTRIB_COMBAT_POWER,
                           ROLEATTRIB_HP, ROLEATTRIB_MAX_HP},
                          {s.character.part<Growth>().exp, c.level, c.level < 80 ? 0 : 8, 5, c.level * 1200, life, life}});
  const i64 heroJob = c.job == Warrior ? Mage : Warrior;
  s.send(s2c::hero_info{c.id + 1,
                        "英雄",
                        {ROLEATTRIB_LEVEL, ROLEATTRIB_JOB, ROLEATTRIB_SEX, ROLEATTRIB_LOOK, ROLEATTRIB_COMBAT_POWER, ROLEATTRIB_IS_FIGHT},
                        {c.level, heroJob, Female, heroJob * 10 + Female, c.level * 800, 1},
                        {},
                        {}});
}
const OnEnter enter{20, [](Session& s) {
                      tell(s);
                      s.send(s2c::role_attrib{false, {ROLEATTRIB_PK_MODE}, {PK_MODE_PEACE}});
                    }};

/// Some fifty kills of monsters of one's own level are worth a level.
const OnKill kill{[](Session& s, i64 monster) {
  // The + 1 keeps a small need from dividing down to nothing. With a need of 5000, type 0 brings
  // 101 and type 1 brings 1001.
  if (const auto row = getMonster(monster)) gainExperience(s, needOf(row->level) * (1 + 9 * row->type) / 50 + 1);
}};
}  // namespace

void gainExperience(Session& s, i64 amount) {
  auto& exp = s.character.part<Growth>().exp;
  exp += amount;
  bool risen = false;
  // One gift may bring several levels: 250 with needs of 100 and then 120 gives two levels and
  // leaves 30.
  for (i64 need; (need = needOf(s.character.level)) && exp >= need; risen = true) exp -= need, ++s.character.level;
  if (!risen) return s.send(s2c::role_attrib{false, {ROLEATTRIB_EXP}, {exp}});
  tell(s);
  World(s).healAll();
}
