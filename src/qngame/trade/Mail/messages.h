#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"

constexpr int SYS_MAIL = 30;
constexpr i64 allLetters = 0;  // in place of a letter's number

namespace ChatViewTips {
constexpr HudIcon mail{39};
}  // namespace ChatViewTips

namespace s2c {
/// The letters that the player hasn't taken yet, the oldest first, with one list for each of their fields.
struct mail_list {
  List ids, item_types, item_nums, times;  // times: when each was sent, in seconds since 1970
  i64 last_id;                             // of the latest letter, even if it was taken since: no number comes twice
};
}  // namespace s2c
namespace c2s {
struct take_mail {
  i64 letter;  // its number, or allLetters
};
}  // namespace c2s
