/*
 * Turns the parallel lists of mail_list into letters, walking them from the back, since the oldest
 * comes first there but last here.
 */
#include "qngame/trade/Mail/Mailbox.h"

#include "qngame/trade/Mail/messages.h"

Mailbox::Mailbox(const PlayerFacts& who) {
  const auto& sent = who.told<s2c::mail_list>();
  for (size_t i = sent.ids.size(); i-- > 0;)
    letters.push_back({.id = sent.ids[i],
                       .goods = {.item_type = valueAt(sent.item_types, i), .item_num = valueAt(sent.item_nums, i)},
                       .time = valueAt(sent.times, i)});
}
