#pragma once
#include "base/base.h"

struct RumorConfig {
  i64 id, utype;  // utype: a RumorPlace; other numbers are for the chat alone
  std::string_view msg;
};
/// Where players read a rumour, apart from the chat.
enum RumorPlace : int { RUMOR_BANNER = 1, RUMOR_BANNER_ITEM, RUMOR_BANNER_AND_MARQUEE };
constexpr bool isRead(const RumorConfig& row) { return row.utype >= RUMOR_BANNER && row.utype <= RUMOR_BANNER_AND_MARQUEE; }

/// The rich text of a row's `msg`: "{%s|8|1|1051|%s|%s|}到了{|%s|6|0|1051|%s|}级". Braces hold a text, the number of its colour, and a
/// link; the link is left out, since nobody can touch a text that passes by. Each "%s" takes the next value.
std::string rumorText(std::string_view msg, std::span<const Written> values);
