#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Item.h"

/// What happens when the player opens, drinks or reads one of a family of items; n counts them from 1.
///   const UseItem wine{60021046, 60021047, [](Session& s, i64 n) { ... }};
struct UseItem : Registered<UseItem> {
  using Use = void (*)(Session& s, i64 n);
  UseItem(i64 first, i64 last, Use use) : Registered(0), first(first), last(last), use(use) {}
  UseItem(i64 item_type, Use use) : UseItem(item_type, item_type, use) {}
  i64 first, last;
  Use use;
};
void givePieces(Session& session, ItemSort sort, i64 level);  // a whole set, as the player wears it

/// What using an item of this family leads to, where it is more than that. The item stays until the answer takes it. num: how many the
/// player wants to use; 0 where he does so in a window of the item's own.
struct OnUseItem : Registered<OnUseItem> {
  using Use = void (*)(Session& s, const Item& item, i64 num);
  OnUseItem(i64 first, i64 last, Use use) : Registered(0), first(first), last(last), use(use) {}
  i64 first, last;
  Use use;
};
