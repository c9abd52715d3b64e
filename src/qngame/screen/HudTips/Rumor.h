#pragma once
#include "base/base.h"

struct RumorConfig {
  i64 id, utype;  // utype: a RumorPlace; with any other number, the rumour only appears in the chat
  std::string_view msg;
};
/// Where players read a rumour, a short text of news for everybody, apart from the chat.
enum RumorPlace : int { RUMOR_BANNER = 1, RUMOR_BANNER_ITEM, RUMOR_BANNER_AND_MARQUEE, RUMOR_BANNER_MEMBER, RUMOR_GUILD };
constexpr bool isOnScreen(const RumorConfig& row) { return row.utype >= RUMOR_BANNER && row.utype <= RUMOR_BANNER_MEMBER; }

/// Returns the rich text for a row's `msg`, such as "{%s|8|1|1051|%s|%s|}到了{|%s|6|0|1051|%s|}级". Braces hold a text, the number of its
/// colour, and a link. The link is left out, since players can't touch a moving text. Each "%s" takes the next value.
std::string rumorText(std::string_view msg, std::span<const Written> values);
