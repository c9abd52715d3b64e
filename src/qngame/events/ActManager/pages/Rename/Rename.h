#pragma once
#include "core/ui/format.h"
#include "platform/draw/font.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/common/Item.h"

constexpr RequestNumber newName{"new_index2", 7};

/// Cards that give the character or the guild a new name. The last one in each list is no longer given out, but players may still have it.
constexpr i64 characterCards[] = {ROLE_CHANGE_NAME_ITEM_TYPE, 60490016}, guildCards[] = {GUILD_CHANGE_NAME_ITEM_TYPE, 60490017};

/// Whether the player has a card for a new name. `cards`: one of the lists above.
inline Can hasCardOf(const PlayerFacts& who, std::span<const i64> cards) {
  return std::ranges::any_of(cards, [&](i64 card) { return who.owned(card) > 0; }) ? Can() : "道具不足";
}
/// Whether the player may use a card for a new name of the guild.
inline Can mayUseGuildCard(const PlayerFacts& who) { return leadsGuild(who) ? Can() : "您不是行会会长"; }

/// How many letters a new name may have. The page for new names after a merge uses the limits of characters also for guilds.
struct Letters {
  size_t least, most;
};
constexpr Letters lettersOfCharacter{3, 7}, lettersOfGuild{2, 8};
inline Can canBeNewName(const std::string& name, Letters letters) {
  if (countLetters(name) < letters.least) return text("名字最少%s个字", letters.least);
  if (countLetters(name) > letters.most) return text("名字最多%s个字", letters.most);
  return isNameAllowed(name) ? Can() : "名字不可用";
}

/// After a merge of servers, two players or guilds may have the same name. Each player can then buy one new name for their character, and
/// each leader one for the guild.
struct Rename {
  struct Kind {
    std::string_view item, price, caption, hint;  // item, price: names of fields in the page's table
  };
  static constexpr Kind kinds[] = {{"_grItem_type", "req_GR_Price", "角色改名", "请先输入新的角色名字"},
                                   {"_hhItem_type", "req_HH_Price", "行会改名", "请先输入新的行会名字"}};
  enum Operation : i64 { ForCharacter = 1, ForGuild };
  enum State : int { NotBought, Bought, Used };
  struct Offer : Deal {
    bool bought = false, used = false;
    bool operator==(const Offer&) const = default;
  };
  std::vector<Offer> offers;
  i64 diamonds;
  bool isLeader;  // whether the player leads their guild

  explicit Rename(const Act& act) : diamonds(act.player->owned(Diamond)), isLeader(leadsGuild(*act.player)) {
    for (const i64 n : {ForCharacter, ForGuild}) {
      const i64 key = nth(act.keys, n);
      const i64 state = act.number(key);
      const bool bought = state >= Bought;
      const bool used = state >= Used;
      Offer offer{{.operation = n, .claim = state ? Claim::Taken : Claim::Ready, .key = key, .value = Bought}, bought, used};
      offer.cost = {{Diamond, act[nth(kinds, n).price].number()}};
      offers.push_back(std::move(offer));
    }
  }
  Can mayRename(i64 n) const { return n == ForCharacter || isLeader ? Can() : "只有行会会长可以改名"; }  // n: an Operation
  bool isRed(const Act&) const { return false; }
  bool operator==(const Rename&) const = default;
};
