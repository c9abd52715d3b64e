#pragma once
#include "core/data/config.h"
#include "qngame/shared/character/CharacterData.h"

/// Systems open as the player rises and the server grows older. What is told of that, and which reward waits, follows from rows, levels and
/// flags alone, so that the client and the local server judge alike.
struct OpenSystemNotice {
  i64 id, req_start_days;
  i64 type, level;            // the level that it takes: the hero's for type 2, otherwise the player's
  const Value* effect;        // its preview: a picture, or the number of an effect; 0 keeps it out of the list
  i64 intension;              // how it is told: an Intension
  i64 jump_id, guide, hudId;  // guide: what follows the popup, an AfterPopup
  std::string_view guide_tips, name, icon, icon2, name_pic, des_pic;
  std::span<const i64> item_types, item_nums;
};
enum Intension : int { INTENSION_POPUP = 1, INTENSION_BUBBLE };
enum AfterPopup : int { AFTER_POPUP_FLY = 1, AFTER_POPUP_JUMP };  // it flies to the system's button, or leads into the system's window

/// A player, or what of them decides which systems are open.
struct Opener {
  i64 level = 0, heroLevel = 0, day = 1;  // in levels, each turn counts as 10000
  Numbers taken{};                        // the systems whose rewards were taken: flags, 32 in each number
};
using Notice = Found<OpenSystemNotice>;
namespace Openings {
const std::vector<Notice>& getNoticeCfg();  // in the order in which they are told
const std::vector<Notice>& listed();        // those with a preview
bool isReached(const OpenSystemNotice& notice, const Opener& opener);
bool isOpen(const OpenSystemNotice& notice, const Opener& opener);  // whether it is reached, and its day has come
bool isTaken(const OpenSystemNotice& notice, const Opener& opener);
struct Flag {
  i64 word, bit;  // both from 1
};
Flag flagOf(const OpenSystemNotice& notice);  // where its flag stands in `taken`
/// Of the listed ones, the first whose reward waits, or without any the first that is still to come.
std::optional<size_t> pick(const Opener& opener);
}  // namespace Openings
