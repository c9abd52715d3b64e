#pragma once
#include "core/ui/audio.h"
#include "qngame/shared/common/GameConsts.h"

/// The player's settings: numbers that the server keeps, so that they follow the player to every device.
/// Accounts hold each setting under its number: a new one goes to the end, otherwise the others would change places. It is 0 for everybody
/// unless defaultOf says otherwise. The window of settings shows it by a line in screen/Settings/view/SetView.cpp.
/// Features may also use keys of their own below 1000, as the suits of inscriptions do.
// clang-format off
enum SetKey : int {
  SET_TYPE_MUSIC = 1000, SET_TYPE_EFFECT, SET_TYPE_MUSIC_VALUE, SET_TYPE_EFFECT_VALUE,
  SET_TYPE_AUTO_LJ,                    // cast the legend skill automatically
  SET_TYPE_SET_VIEW_SO_SHOW_ZUJI,      // 1: only the player's own footprints show
  SET_TYPE_SET_VIEW_SQ_TREASURE,       // open treasure boxes while hunting
  SET_TYPE_SET_VIEW_EQUIP_LUCKY_VALUE, // 1: an icon offers to bless a weapon without luck
  SET_TYPE_TLCK_RECYCLE,               // what treasure storages recycle: the value of a RecycleChoice
  RUNE_RECYLE,
  SET_TYPE_SDXY_TGDH, SET_VIEW_SET_HFACT24_KEY, SET_TYPE_BXANI_SET, SET_TYPE_BXDM_SET,  // the first three: 1 skips an animation
  SET_TYPE_RXQB_CQYS, SET_TYPE_SOUL_BONE_UNLOCK_STAGE, SET_TYPE_REXUE_WEAR_SET, SET_TYPE_HERO_REXUE_WEAR_SET,
  SET_TYPE_WZZB_DROP_RANK_SET, SET_TYPE_WZZB_LEVEL_TIP, SET_TYPE_WZZB_MAX_SCORE, SET_TYPE_WZZB_SJ, SET_TYPE_WZZL_TASK,
  SET_TYPE_YCTG_FLAG,
  SET_TYPE_SUMMON,                     // a SummonState
  SET_TYPE_HUNTS,                      // 1: auto-battle hunted when the player left, and goes on when they are back
  SET_TYPE_PAID,                       // how many yuan of payments the player has seen arrive
  SET_TYPE_MISSED_SEEN,                // the date on which the player last saw what they can get back
};
// clang-format on
static_assert(SET_TYPE_MISSED_SEEN == 1027, "put a new setting last: accounts store settings by their numbers, which must stay");

constexpr i64 runeRecycleDefault = 2;  // for RUNE_RECYLE: runes of the lowest quality

class setController : public BaseController {
 public:
  setController() { replies<&setController::getSoundSettings>(this); }
  i64 getValueByKey(i64 key) const;  // as the player has set it, or its default
  void setSetValue(i64 key, i64 value);
  i64 getRecycleValue(i64 key) const;  // the equipment level that the choice under this key stands for

  // settings that a feature keeps in the data of its own module
  i64 getSetModuleValue(ModuleType type, i64 key) const;
  void setSetModuleValue(ModuleType type, i64 key, i64 value);

  bool isPlayMusic() const { return getValueByKey(SET_TYPE_MUSIC); }
  bool isPlayEffect() const { return getValueByKey(SET_TYPE_EFFECT); }
  double getMusicValue() const { return double(getValueByKey(SET_TYPE_MUSIC_VALUE)) / 100; }
  double getEffectValue() const { return double(getValueByKey(SET_TYPE_EFFECT_VALUE)) / 100; }
  std::optional<SoundSettings> getSoundSettings(const Ask::getSoundSettings&) {
    return SoundSettings{isPlayMusic(), isPlayEffect(), getMusicValue(), getEffectValue()};
  }
  bool isAutoReleaseLJ() const { return getValueByKey(SET_TYPE_AUTO_LJ); }
};

/// The player's choices for the level up to which storages recycle equipment, in the order of their values from 0.
struct RecycleChoice {
  i64 value;
  std::string_view label;
  i64 level;  // equipment up to this level is recycled
};
std::span<const RecycleChoice> recycleChoices();
std::string_view getSetShow(i64 value);  // the label of the choice with that value
bool FORCE_RECYCLE(int item_sort);       // whether this sort of item may be recycled whatever its level
