#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/item/Item.h"

/// What using an item of this family does, where it is more than opening it. The item stays unless the answer takes it.
struct OnUseItem : Registered<OnUseItem> {
  OnUseItem(i64 first, i64 last, void (*use)(Session&, const Item&)) : Registered(0), first(first), last(last), use(use) {}
  i64 first, last;
  void (*use)(Session&, const Item&);
};
