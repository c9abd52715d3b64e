/*
 * Keeps numbers of the character in groups, by type and key, and passes them between server and
 * client. Requests from the client and calls of moduleValue() and setModule() work on the same
 * Modules part, so both see each other's changes. On entering the game, the player gets the values
 * that follow from the level, and then the stored groups.
 */
#include "localserver/modules.h"
#include "qngame/services/globalMessages.h"

i64 moduleValue(Session& s, ModuleType type, i64 key) { return s.character.part<Modules>().player[type][key]; }
// Stores first, then sends just this pair with the flag false, where tell() sends a whole group
// with true.
void setModule(Session& s, ModuleType type, i64 key, i64 value) {
  s.character.part<Modules>().player[type].set(key, value);
  s.send(s2c::module_info{type, false, {key}, {value}});
}

namespace {
void tell(Session& s, i64 type) {
  s2c::module_info m{type, true, {}, {}};
  for (auto& [key, value] : s.character.part<Modules>().player[type]) m.keys.push_back(key), m.values.push_back(value);
  s.send(m);
}
const Answer<c2s::query_module_info> query{[](Session& s, const c2s::query_module_info& m) { tell(s, m.type); }};
const Answer<c2s::set_module_data> set{[](Session& s, const c2s::set_module_data& m) {
  auto& numbers = s.character.part<Modules>().player[m.type];
  // Lists of unequal length count as far as the shorter one goes: three keys with two values
  // change two numbers.
  for (size_t i = 0; i < std::min(m.keys.size(), m.values.size()); ++i) numbers.set(m.keys[i], m.values[i]);
  s.send(s2c::module_info{m.type, false, m.keys, m.values});
}};
// Answers from server, a store apart from the player groups that the functions above read and
// change.
const Answer<c2s::query_system_info> querySystem{[](Session& s, const c2s::query_system_info& m) {
  s2c::system_info info{m.type, {}, {}, {}, {}};
  for (auto& [key, value] : s.character.part<Modules>().server[m.type]) info.keys.push_back(key), info.values.push_back(value);
  s.send(info);
}};

// At level 100 this sends 120000 combat power and 50000 life, and 80000 combat power for the hero.
// The hero's job differs from the player's: Mage beside a Warrior, Warrior beside the others.
const OnEnter growth{20, [](Session& s) {
                       const auto& c = s.character;
                       const i64 heroJob = c.job == Warrior ? Mage : Warrior;
                       s.send(s2c::role_attrib{false,
                                               {ROLEATTRIB_METEM_LEVEL, ROLEATTRIB_VIP_LEVEL, ROLEATTRIB_COMBAT_POWER, ROLEATTRIB_HP,
                                                ROLEATTRIB_MAX_HP, ROLEATTRIB_PK_MODE},
                                               {c.level < 80 ? 0 : 8, 5, c.level * 1200, c.level * 500, c.level * 500, PK_MODE_PEACE}});
                       s.send(s2c::hero_info{c.id + 1,
                                             "英雄",
                                             {ROLEATTRIB_LEVEL, ROLEATTRIB_JOB, ROLEATTRIB_SEX, ROLEATTRIB_LOOK, ROLEATTRIB_COMBAT_POWER,
                                              ROLEATTRIB_IS_FIGHT},
                                             {c.level, heroJob, Female, heroJob * 10 + Female, c.level * 800, 1},
                                             {},
                                             {}});
                     }};
// Comes after growth, as 30 follows 20. Each type is already in player, so the lookup in tell()
// adds no group during the loop.
const OnEnter modules{30, [](Session& s) {
                        for (auto& [type, numbers] : s.character.part<Modules>().player) tell(s, type);
                      }};
}  // namespace
