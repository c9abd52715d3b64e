/*
 * Keeps a character's letters as parallel lists and hands out their goods on request. sendLetter
 * appends to each list, and taking a letter erases the same position from each, so that one index
 * means one letter in all of them. The client gets the whole list again on entering and after
 * either change.
 */
#include "qngame/trade/Mail/server.h"

#include "localserver/belongings.h"
#include "localserver/fitted.h"
#include "localserver/serverplayer.h"
#include "qngame/trade/Mail/Mailbox.h"
#include "qngame/trade/Mail/messages.h"

namespace {
const Kept<s2c::mail_list> kept{"mail_list"};
void tell(Session& s) { s.send(s.character.part<s2c::mail_list>()); }
const OnEnter enter{OnEnter::Features, tell};

void removeLetter(Session& s, i64 id) {
  auto& all = s.character.part<s2c::mail_list>();
  const auto at = std::ranges::find(all.ids, id) - all.ids.begin();
  // The id must be in the list, or the erase would start at the end. The handler below takes its
  // ids from these same lists.
  for (List* field : {&all.ids, &all.item_types, &all.item_nums, &all.times}) field->erase(field->begin() + at);
}
const Answer<c2s::take_mail> take{[](Session& s, const c2s::take_mail& m) {
  auto letters = Mailbox(ServerPlayer(s)).letters;
  if (m.letter != allLetters) std::erase_if(letters, [&](auto& letter) { return letter.id != m.letter; });
  if (letters.empty()) return s.refuse("该邮件已领取");
  Belongings own(s);
  bool isBagFull = false;
  // letters is a vector of its own, so removeLetter can shrink the lists while this loop runs.
  for (auto& [id, goods, time] : letters) {
    const i64 item_type = fittedTo(s, goods.item_type, playerOf(s));  // the player's job may have changed since the letter was sent
    if (!own.hasRoomFor(item_type)) {
      isBagFull = true;  // the goods stay in the mailbox
      continue;
    }
    removeLetter(s, id);
    givePrizes(s, std::array{Item{.item_type = item_type, .item_num = goods.item_num}});
  }
  tell(s);
  if (isBagFull) s.refuse("你背包已满，请整理");
}};
const ReadyWith letters{[](Session& s, Belongings&) {
  constexpr i64 blessingOil = BAG_ITEM_TYPE_ID_ZFY, sword = 11010010;
  sendLetter(s, blessingOil, 3);
  sendLetter(s, sword, 1);
}};
}  // namespace

void sendLetter(Session& s, i64 item_type, i64 num) {
  auto& all = s.character.part<s2c::mail_list>();
  // last_id doesn't fall when letters are removed, so a repeated request for a taken letter can't
  // hit a newer one.
  all.ids.push_back(++all.last_id);
  all.item_types.push_back(fittedTo(s, item_type, playerOf(s)));
  all.item_nums.push_back(num);
  all.times.push_back(i64(s.server.calendar.now()));
  tell(s);
}
