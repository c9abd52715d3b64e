#include "base/chance.h"
#include "localserver/belongings.h"
#include "localserver/fitted.h"
#include "localserver/goals.h"
#include "localserver/serverplayer.h"
#include "localserver/useitem.h"
#include "qngame/dungeons/Treasure/Treasure.h"
#include "qngame/trade/Record/server.h"

/// Boxes whose prize is drawn on a wheel. Using a box shows its possible prizes; the button at the wheel opens it.
namespace {
void openBox(Session& s, const Item& item) {
  const auto row = table<BoxItemData>().find(item.item_type);
  const i64 drawn = upTo(row->prize_types.size());  // the place of the prize on the wheel
  const i64 type = fittedTo(s, nth(row->prize_types, drawn), playerOf(s));
  const i64 num = valueAt(row->prize_nums, size_t(drawn - 1), 1);
  Belongings own(s);
  if (item.item_num > 1 && !own.freeCell()) return s.refuse("你背包已满，请整理");  // the last box of a stack leaves its cell free
  own.remove(item, 1);
  own.give(type, num, ITEM_GET_OPEN_TREASURE_BOX);
  countForEver(s, BoxesOpened);
  if (row->type == BOX_TYPE_GB)
    s.send(s2c::gb_box_prize_index{drawn});
  else
    s.send(s2c::open_sz_box_result{drawn});
  addToLog(s, row->log(), {type, num});
}
/// Shows what a box may hold. The button at the wheel then opens it: a box of god costumes by using it again, a mystery box by open_gb_box.
void useBox(Session& s, const Item& item, i64 num) {
  const auto row = table<BoxItemData>().find(item.item_type);
  if (!row) return s.refuse("该物品不能直接使用");
  const bool isAtWheel = !num;  // the button at the wheel asks for no number of boxes, the bag does
  if (row->type == BOX_TYPE_SZ && isAtWheel) return openBox(s, item);
  const List types(row->prize_types.begin(), row->prize_types.end());
  const List nums(row->prize_nums.begin(), row->prize_nums.end());
  if (row->type == BOX_TYPE_GB)
    s.send(s2c::gb_box_open{item.item_id, types, nums, row->best});
  else
    s.send(s2c::view_box_item_list{item.item_id, types, nums});
}
const UseUnspentItem boxes[] = {{60320004, useBox}, {60320009, useBox},           {60340005, useBox},
                                {60021041, useBox}, {60021050, 60021051, useBox}, {60016504, 60016505, useBox}};
const Answer<c2s::open_gb_box> openMystery{[](Session& s, const c2s::open_gb_box& m) {
  const Item* item = Belongings(s).find(m.item_id);
  const auto row = item ? table<BoxItemData>().find(item->item_type) : Found<BoxItemData>();
  if (!row || row->type != BOX_TYPE_GB || item->package_type != PACKAGE_TYPE_NORMAL) return s.refuse("物品不存在");
  openBox(s, Item(*item));
}};
}  // namespace
