#include "localserver/growth.h"

#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "qngame/shared/world/WorldData.h"

namespace {
struct LevelExpData {
  i64 exp;
};
struct Growth {
  i64 exp = 0;
};
i64 needOf(i64 level) {
  const auto row = table<LevelExpData>().find(level);
  return row ? row->exp : 0;
}

i64 fightOf(Session& s, PackageType package, i64 perLevel) {
  i64 fight = s.character.level * perLevel;
  const auto& packages = Belongings(s).packages();
  if (const auto worn = packages.find(package); worn != packages.end())
    for (auto& [position, item] : worn->second) fight += 300 * getEquipLevelByItemType(item.item_type);
  return fight;
}

/// What follows from the level. The hero keeps up with the player.
void tell(Session& s) {
  auto& c = s.character;
  const i64 life = c.level * lifePerLevel, mana = c.level * 200;
  const auto hero = heroOf(s);
  setAttributes(
      s, false,
      {ROLEATTRIB_EXP, ROLEATTRIB_LEVEL, ROLEATTRIB_METEM_LEVEL, ROLEATTRIB_HP, ROLEATTRIB_MAX_HP, ROLEATTRIB_MP, ROLEATTRIB_MAX_MP},
      {c.part<Growth>().exp, c.level, turnsOf(s, false), life, life, mana, mana});
  s.send(s2c::hero_info{c.id + 1,
                        "英雄",
                        {ROLEATTRIB_LEVEL, ROLEATTRIB_METEM_LEVEL, ROLEATTRIB_JOB, ROLEATTRIB_SEX, ROLEATTRIB_LOOK, ROLEATTRIB_IS_FIGHT},
                        {c.level, turnsOf(s, true), hero.job, hero.sex, hero.job * 10 + hero.sex, 1},
                        {},
                        {}});
}
const OnEnter enter{20, [](Session& s) {
                      tell(s);
                      s.send(s2c::role_attrib{false, {ROLEATTRIB_PK_MODE}, {PK_MODE_PEACE}});
                    }};
const OnEnter dressed{101, tellFight};

/// Some fifty kills of monsters of one's own level are worth a level; much stronger ones teach no more than a little stronger ones.
const OnKill kill{[](Session& s, i64 monster) {
  constexpr i64 ahead = 10;
  const auto row = getMonster(monster);
  if (row) gainExperience(s, needOf(std::min(row->level, s.character.level + ahead)) * (1 + 9 * row->type) / 50 + 1);
}};
}  // namespace

/// The attributes of the player and the hero, one by one.
template <> std::string kept::write(const Characters& both) {
  std::array<std::map<i64, i64>, 2> all;
  for (i64 key = 1; key < ROLEATTRIB_END; ++key) {
    if (const i64 value = both.role.getAttr(RoleAttribute(key))) all[0][key] = value;
    if (const i64 value = both.hero.getAttr(RoleAttribute(key))) all[1][key] = value;
  }
  return write(all);
}
template <> void kept::read(Characters& both, const Value& from) {
  std::array<std::map<i64, i64>, 2> all;
  read(all, from);
  for (bool hero : {false, true})
    for (auto [key, value] : all[hero]) both.of(hero).update(RoleAttribute(key), value);
}
void setAttributes(Session& s, bool hero, const List& keys, const List& values) {
  s.character.part<Characters>().of(hero).updateAll(keys, values);
  s.send(s2c::role_attrib{hero, keys, values});
}
void tellFight(Session& s) {
  setAttributes(s, false, {ROLEATTRIB_COMBAT_POWER}, {fightOf(s, PACKAGE_TYPE_EQUIP_NORMAL, 1200)});
  setAttributes(s, true, {ROLEATTRIB_COMBAT_POWER}, {fightOf(s, PACKAGE_TYPE_HERO_ZSZB, 800)});
}
void gainExperience(Session& s, i64 amount) {
  auto& exp = s.character.part<Growth>().exp;
  exp += amount;
  bool risen = false;
  for (i64 need; (need = needOf(s.character.level)) && exp >= need; risen = true) exp -= need, ++s.character.level;
  if (!risen) return s.send(s2c::role_attrib{false, {ROLEATTRIB_EXP}, {exp}});
  tell(s);
  tellFight(s);
  World(s).grow();
}
