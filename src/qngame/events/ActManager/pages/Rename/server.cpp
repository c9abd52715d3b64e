/*
 * Gives the character or the guild a new name, in two ways. On the merge page, buy() takes the
 * diamonds and stores Bought, and rename() later changes the name and stores Used; handOutCards()
 * turns a purchase left over into a card. Requests that come with a card go through useCard()
 * instead. Both ways share renameCharacter() and renameGuildTo(), and use up the purchase or the
 * card only after these have succeeded.
 */
#include "qngame/events/ActManager/server.h"
#include "localserver/belongings.h"
#include "localserver/rivals.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/contests/Guild/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/Rename/Rename.h"
#include "qngame/shared/character/globalMessages.h"

namespace {
Can renameCharacter(Session& s, const std::string& name) {
  if (const Can can = canBeNewName(name, lettersOfCharacter); !can) return can;
  // The player's present name is refused too, so that nobody pays for a name that changes nothing.
  if (name == s.character.name || isNameTaken(s.server, name)) return "名字重复，请重新输入角色名字";
  s.character.name = name;
  s.send(s2c::role_info{.role_id = s.character.id, .name = name, .server_id = 1});
  World(s).showName();
  s.send(s2c::server_tip{"角色名字修改成功"});
  return {};
}
Can renameGuildTo(Session& s, const std::string& name) {
  if (const Can can = canBeNewName(name, lettersOfGuild); !can) return can;
  return renameGuild(s, name);
}
Can buy(ActDesk desk, i64 n, const std::string&) {
  const Rename now(desk.act);
  if (!hasPlace(now.offers, n)) return "没有这个商品";
  const auto& offer = nth(now.offers, n);
  if (const Can can = now.mayRename(n); !can) return can;
  if (offer.bought) return "已经购买过了";
  if (const Can paid = desk.pay(offer.cost); !paid) return paid;
  // A state of 1 makes offer.bought true in the next Rename, so a repeated request is refused
  // above instead of paying twice.
  desk.set(offer.key, Rename::Bought);
  return {};
}
Can rename(ActDesk desk, i64 n, const std::string& name) {
  const Rename now(desk.act);
  if (!hasPlace(now.offers, n)) return "没有这个商品";
  const auto& offer = nth(now.offers, n);
  if (const Can can = now.mayRename(n); !can) return can;
  if (!offer.bought || offer.used) return "请先购买改名服务";
  const Can done = n == Rename::ForCharacter ? renameCharacter(desk.session, name) : renameGuildTo(desk.session, name);
  if (!done) return done;
  desk.set(offer.key, Rename::Used);
  if (n == Rename::ForGuild) desk.session.send(s2c::server_tip{"行会名字修改成功"});  // renameCharacter() has sent a tip of its own
  return {};
}
/// If a player has paid for a new name but not chosen one when the page closes, they get a card for it.
void handOutCards(ActDesk desk) {
  const Rename now(desk.act);
  for (auto& offer : now.offers) {
    if (!offer.bought || offer.used) continue;
    // With the state at Used, another call skips this offer and gives no second card.
    desk.set(offer.key, Rename::Used);
    desk.give({{{offer.operation == Rename::ForCharacter ? ROLE_CHANGE_NAME_ITEM_TYPE : GUILD_CHANGE_NAME_ITEM_TYPE, 1}}});
    desk.session.send(s2c::server_tip{"合服改名已结束，未使用的改名机会已换成改名卡"});
  }
}
const ActServer steps{{"ActSubType_28"}, {.answers = {{newName, buy}, {RequestNumber{}, rename}}, .closed = handOutCards}};

/// Uses up a card from the bag to change a name.
void useCard(Session& s, std::span<const i64> cards, Can (*rename)(Session&, const std::string&), const std::string& name) {
  if (const Can can = hasCardOf(ServerPlayer(s), cards); !can) return s.refuse(can);
  if (const Can done = rename(s, name); !done) return s.refuse(done);
  // Stops after the first card taken, so a new name costs one card. Players who have both kinds
  // lose the one listed first.
  for (i64 card : cards)
    if (Belongings(s).take(card, 1)) return;
}
const Answer<c2s::change_name> character{
    [](Session& s, const c2s::change_name& m) { useCard(s, characterCards, renameCharacter, m.name); }};
const Answer<c2s::C2S_GUILD_CHNAGE_NAME> guild{[](Session& s, const c2s::C2S_GUILD_CHNAGE_NAME& m) {
  if (const Can can = mayUseGuildCard(ServerPlayer(s)); !can) return s.refuse(can);
  useCard(s, guildCards, renameGuildTo, m.name);
}};
}  // namespace
