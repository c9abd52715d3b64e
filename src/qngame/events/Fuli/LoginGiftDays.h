#pragma once
#include "core/data/config.h"
#include "qngame/events/Fuli/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"

struct CumulativeLoginData {
  static constexpr std::string_view mayLack[] = {"show_resources", "show_effects"};
  std::string_view tab_text_resources;
  std::string_view show_resources;               // a large picture, and with it the effect show_effects
  i64 id, tab_item, show_effects;                // tab_item: the item on the day's tab
  std::span<const i64> prize_item, prize_num;    // for those who pay on that day
  std::span<const i64> prize_item2, prize_num2;  // for everybody
};
std::vector<Goods> giftOf(const CumulativeLoginData& day, LoginGift gift);

/// Two gifts for each of the first days on which the player plays: a free one, and one for those who pay something on that day. Days
/// without the player don't count, so a pause costs nobody a gift.
struct LoginGiftDays {
  i64 today;                                   // the number of today's gifts
  bool isOver;                                 // whether there are no more gifts to come
  std::map<i64, std::array<Claim, 2>> claims;  // by the number of the day, then by LoginGift

  explicit LoginGiftDays(const PlayerFacts& who);
  /// A day that the table lacks has no gifts: they can't be taken.
  Claim claimOf(i64 day, LoginGift gift) const { return claims.contains(day) ? claims.at(day)[gift] : Claim::Locked; }
  bool isReady(LoginGift gift) const { return !isOver && claimOf(today, gift) == Claim::Ready; }
  bool operator==(const LoginGiftDays&) const = default;
};
