/*
 * Reads and writes the player's settings and maps the recycling choices to equipment levels.
 * Writes go through GlobalController into the module data that reads consult first. Sound settings
 * have a second copy on the device, which is read while the module data lacks the key.
 */
#include "qngame/shared/common/setController.h"

#include "platform/os/userdefaults.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/common/Item.h"

static const Controller<setController> controller{67};

// Relies on the four sound keys standing side by side in SetKey, from 1000 to 1003.
static bool isOfSound(i64 key) { return key >= SET_TYPE_MUSIC && key <= SET_TYPE_EFFECT_VALUE; }
static std::string nameOnDevice(i64 key) { return text("setting_%s", key); }
static i64 defaultOf(i64 key) {
  switch (key) {
    case SET_TYPE_MUSIC:
    case SET_TYPE_EFFECT:
    case SET_TYPE_AUTO_LJ: return 1;
    case SET_TYPE_MUSIC_VALUE:
    case SET_TYPE_EFFECT_VALUE: return 100;
    case RUNE_RECYLE: return runeRecycleDefault;
    default: return 0;
  }
}

i64 setController::getValueByKey(i64 key) const {
  const auto& settings = the<MainPlayData>().getModuleData(NEW_SET_MODE_TYPE_1);
  // Asks whether the key exists, not whether its value is set: a stored 0, such as music turned
  // off, must win over a default of 1.
  if (settings.has(key)) return settings[key];
  return isOfSound(key) ? the<UserDefaults>().getInteger(nameOnDevice(key), defaultOf(key)) : defaultOf(key);
}
void setController::setSetValue(i64 key, i64 value) {
  setSetModuleValue(NEW_SET_MODE_TYPE_1, key, value);
  if (!isOfSound(key)) return;
  the<UserDefaults>().setInteger(nameOnDevice(key), value);  // so that the next login is as loud, before the server has sent the settings
  the<Audio>().updateSet();
}

i64 setController::getSetModuleValue(ModuleType type, i64 key) const { return the<MainPlayData>().getModuleData(type, key); }
void setController::setSetModuleValue(ModuleType type, i64 key, i64 value) { the<GlobalController>().remember(type, {key}, {value}); }

std::span<const RecycleChoice> recycleChoices() {
  // choiceOf finds a choice by its place, so each value must equal its index here.
  static constexpr RecycleChoice choices[] = {{0, "仅基础装备", 0},  {1, "1阶及以下", 1},   {2, "3阶及以下", 3},   {3, "5阶及以下", 5},
                                              {4, "10阶及以下", 10}, {5, "20阶及以下", 20}, {6, "40阶及以下", 40}, {7, "全部回收", 99}};
  return choices;
}
// Values count from 0 and places from 1, hence the + 1. Values outside 0 to 7 are held to the
// nearest choice: 12 gives the last one, with level 99.
static const RecycleChoice& choiceOf(i64 value) {
  const auto choices = recycleChoices();
  return nth(choices, within(value + 1, 1, std::ssize(choices)));
}
i64 setController::getRecycleValue(i64 key) const { return choiceOf(getValueByKey(key)).level; }
std::string_view getSetShow(i64 value) { return choiceOf(value).label; }
bool FORCE_RECYCLE(int item_sort) { return item_sort == ITEM_SORT_HORSE || item_sort == ITEM_SORT_WINGS; }
