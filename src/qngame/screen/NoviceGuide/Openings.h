#pragma once
#include "core/data/config.h"
#include "qngame/shared/character/CharacterData.h"

/// Systems open as the player rises and the server grows older. Client and local server both decide from rows, levels and flags which
/// opening is announced, and which reward waits.
struct OpenSystemNotice {
  i64 id, req_start_days;
  i64 type;             // whose level counts; 2: the hero's; otherwise the player's
  i64 level;            // the level that it asks for
  const Value* effect;  // the preview: a picture, or the number of an effect; systems with 0 aren't listed
  i64 intension;        // an Intension, which says how the opening is announced
  i64 jump_id;          // the link to the system; the guide tags know this opening by it
  i64 guide;            // an AfterPopup, which says what follows the popup
  i64 hudId;            // the system to whose button the icon flies
  std::string_view guide_tips, name, icon, icon2, name_pic, des_pic;
  std::span<const i64> item_types, item_nums;
  bool hasPreview() const { return !effect->isNumber() || effect->number() != 0; }
};
enum Intension : int { INTENSION_POPUP = 1, INTENSION_BUBBLE };
enum AfterPopup : int { AFTER_POPUP_FLY = 1, AFTER_POPUP_JUMP };  // the icon flies to the system's button, or the system's window opens

/// The values of a player that decide which systems are open.
struct PlayerProgress {
  i64 level = 0, heroLevel = 0;  // each turn of reincarnation counts as 10000 levels
  i64 day = 1;                   // the server's day
  Numbers taken{};               // the systems whose rewards the player has taken: flags, 32 in each number
};
using Notice = Found<OpenSystemNotice>;
namespace Openings {
const std::vector<Notice>& getNoticeCfg();                                             // in the order in which the player reads them
const std::vector<Notice>& listed();                                                   // the systems that have a preview
constexpr bool isForHero(const OpenSystemNotice& notice) { return notice.type == 2; }  // whether the hero's level counts
bool isReached(const OpenSystemNotice& notice, const PlayerProgress& player);          // whether the level is reached
bool isOpen(const OpenSystemNotice& notice, const PlayerProgress& player);             // whether the level and the day are reached
bool isTaken(const OpenSystemNotice& notice, const PlayerProgress& player);
struct Flag {
  i64 word, bit;  // both from 1
};
Flag flagOf(const OpenSystemNotice& notice);  // the place of this system's flag in `taken`
/// Among the listed systems, the first whose reward waits or, if none does, the next one to open.
std::optional<size_t> firstToShow(const PlayerProgress& player);
}  // namespace Openings
