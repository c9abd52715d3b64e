#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Item.h"

/// What happens when the player opens, drinks or reads one of a family of items. The item has been taken by then; n is its place in the
/// family, from 1.
///   const UseItem wine{60021046, 60021047, [](Session& s, i64 n) { ... }};
struct UseItem : Registered<UseItem> {
  enum Holds { Nothing, Things };  // things need room in the bag
  using Use = void (*)(Session& s, i64 n);
  UseItem(i64 first, i64 last, Use use, Holds holds = Nothing) : Registered(0), first(first), last(last), use(use), holds(holds) {}
  UseItem(i64 item_type, Use use, Holds holds = Nothing) : UseItem(item_type, item_type, use, holds) {}
  i64 first, last;
  Use use;
  Holds holds;
};
void givePieces(Session& session, ItemSort sort, i64 level);  // gives a whole set; a piece that the player already has, in the hero's form

/// For items whose use may still be refused: they stay until the rule itself takes them, one at each call. num: how many the player wants
/// to use in all; 0 if the item has a window where the player chooses that.
struct UseUnspentItem : Registered<UseUnspentItem> {
  using Use = void (*)(Session& s, const Item& item, i64 num);
  UseUnspentItem(i64 first, i64 last, Use use) : Registered(0), first(first), last(last), use(use) {}
  UseUnspentItem(i64 item_type, Use use) : UseUnspentItem(item_type, item_type, use) {}
  i64 first, last;
  Use use;
};

/// The UseItem or UseUnspentItem for an item; nullptr: none.
template <class Rule> const Rule* ruleFor(i64 item_type) {
  for (const Rule* rule : Rule::inOrder())
    if (item_type >= rule->first && item_type <= rule->last) return rule;
  return nullptr;
}
