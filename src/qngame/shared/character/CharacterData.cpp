/*
 * Keeps the attributes of the player and the hero, and the player's module values, and tells the
 * rest of the game when they change. An attribute message goes through updateAll, which writes the
 * raw numbers into attribs, lets the virtual store copy some of them into named fields, and then
 * calls the virtual announce. Module values take a separate path through setModuleInfo, with
 * events of their own. In both paths the new data is in place before the first event, so a
 * listener can read it from the object.
 */
#include "qngame/shared/character/CharacterData.h"

#include "base/parts.h"
#include "core/run/event.h"
#include "qngame/shared/common/Events.h"

static const Service<MainPlayData> player{Life::Game, 5};
static const Service<MainHeroData> hero{Life::Game, 6};

void CharacterData::update(RoleAttribute key, i64 value) { updateAll({key}, {value}); }
void CharacterData::updateAll(const List& keys, const List& values) {
  const size_t n = std::min(keys.size(), values.size());
  // Copied because the first loop overwrites attribs, while the events still need the old values.
  // A key that comes twice keeps its last value, and both its events carry the same old one.
  const auto before = attribs;
  const auto isKnown = [&](size_t i) { return keys[i] > 0 && keys[i] < ROLEATTRIB_END; };  // a newer server may send unknown keys
  for (size_t i = 0; i < n; ++i) {
    if (!isKnown(i)) continue;
    attribs[size_t(keys[i])] = values[i];
    store(RoleAttribute(keys[i]), values[i]);
  }
  for (size_t i = 0; i < n; ++i)
    if (isKnown(i)) announce(RoleAttribute(keys[i]), values[i], before[size_t(keys[i])]);
}
// Only the named fields are limited or checked here. For a level of 2,000,000, level becomes
// 1,000,000, but getAttr and the event still give 2,000,000.
void CharacterData::store(RoleAttribute key, i64 value) {
  // The limit is higher than any level in the tables. Without it, prizes and requirements that are computed from levels could overflow.
  const i64 limited = within(value, 0, 1'000'000);
  switch (key) {
    case ROLEATTRIB_LEVEL: level = limited; break;
    case ROLEATTRIB_JOB:
      // A job without a name leaves the previous one in the field.
      if (!JOB_NAME(value).empty()) job = value;
      break;
    case ROLEATTRIB_SEX:
      if (value == Male || value == Female) sex = value;
      break;
    case ROLEATTRIB_LOOK: look = value; break;
    case ROLEATTRIB_EXP: exp = value; break;
    case ROLEATTRIB_METEM_LEVEL: metemLevel = limited; break;
    case ROLEATTRIB_TURNPOST_LEVEL: zhuanZhiLevel = limited; break;
    case ROLEATTRIB_SUB_PROF: subProf = value; break;
    case ROLEATTRIB_COMBAT_POWER: fight = value; break;
    case ROLEATTRIB_JINGJIE_LEVEL: jingJieLevel = value; break;
    case ROLEATTRIB_NP_LEVEL: npLevel = value; break;
    case ROLEATTRIB_SPIRIT_LEVEL: spiritLevel = value; break;
    default: break;
  }
}

void MainPlayData::store(RoleAttribute key, i64 value) {
  CharacterData::store(key, value);
  switch (key) {
    case ROLEATTRIB_VIP_LEVEL: vipLevel = value; break;
    case ROLEATTRIB_ANGER: anger = value; break;
    case ROLEATTRIB_PK_MODE: pkMode = value; break;
    case ROLEATTRIB_CAMP: camp = value; break;
    case ROLEATTRIB_PET_ATK_MODE: petAttackMode = value; break;
    case ROLEATTRIB_CUR_PET_TYPE: curPetIndex = value; break;
    default: break;
  }
}
void MainPlayData::announce(RoleAttribute key, i64 value, i64 before) const { dispatch(Event::PlayerDataUpdate{key, value, before}); }

// Sums the raw attributes: 30 free and 20 bound make 50. A kind without a case counts as 0.
i64 MainPlayData::getPlayerMoneyByType(Money money) const {
  switch (money) {
    case YuanBao: return getAttr(ROLEATTRIB_GOLD) + getAttr(ROLEATTRIB_GOLD_BIND);
    case GoldCoin: return getAttr(ROLEATTRIB_MONEY) + getAttr(ROLEATTRIB_MONEY_BIND);
    case Diamond: return getAttr(ROLEATTRIB_DIAMOND) + getAttr(ROLEATTRIB_DIAMOND_BIND);
    case Badge: return getAttr(ROLEATTRIB_BADGE);
    case Honor: return getAttr(ROLEATTRIB_HONOR);
    case Merit: return getAttr(ROLEATTRIB_MERIT);
  }
  return 0;
}

const Numbers& MainPlayData::getModuleData(ModuleType type) const {
  // Shared empty result, so that a lookup can return a reference without adding an entry to
  // modules.
  static const Numbers none;
  const auto m = modules.find(type);
  return m == modules.end() ? none : m->second;
}
void MainPlayData::setModuleInfo(ModuleType type, const List& keys, const List& values, bool whole) {
  // A whole message starts from nothing, so keys it leaves out disappear; a partial one starts
  // from a copy and keeps them.
  Numbers fresh = whole ? Numbers() : getModuleData(type);
  for (size_t i = 0; i < std::min(keys.size(), values.size()); ++i) fresh.set(keys[i], values[i]);
  const Numbers old = std::exchange(modules[type], std::move(fresh));
  dispatch(Event::ModuleInfoChange{type});
  // Compares with the replaced values: if 5 and 7 were stored and 5 and 9 arrive, only the second
  // key gets an event.
  for (size_t i = 0; i < std::min(keys.size(), values.size()); ++i)
    if (old[keys[i]] != values[i]) dispatch(Event::ModuleSingleChange{type, keys[i]});
}
// Dispatches no event, unlike setModuleInfo.
void MainPlayData::setLocalModuleInfo(ModuleType type, i64 key, i64 value) { modules[type].set(key, value); }

void MainHeroData::store(RoleAttribute key, i64 value) {
  CharacterData::store(key, value);
  if (key == ROLEATTRIB_IS_FIGHT) is_fight = value;
}
void MainHeroData::announce(RoleAttribute key, i64 value, i64) const { dispatch(Event::HeroDataUpdate{key, value}); }

CharacterData& characterOf(bool hero) {
  if (hero) return the<MainHeroData>();
  return the<MainPlayData>();
}
