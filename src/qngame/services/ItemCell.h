#pragma once
#include "core/composite.h"
#include "qngame/services/Item.h"

struct CellOptions {
  bool noEnable = false;  // takes no touches; else a click shows the item's tip
  bool not_showJob = false, hideLv = false, hidItemEffect = false;
  bool showName = false;                // below the cell
  std::function<void()> onClickFunc{};  // in place of the tip
};

/// An item as every window shows it, fitted to the widget that holds it.
class ItemCell : public Composite {
  struct {
    W icon, icontag, job_icon, topLabel, star, count, name;
  } ui = bound();

 public:
  explicit ItemCell(Widget& holder);
  void show(const Item& item, const CellOptions& options = {});  // no item_type: an empty place
  const Item& getItem() const { return item; }

 private:
  void showTags(const CellOptions& options);
  Item item;
};
/// Put once or again, a widget shows one item: addGloabItemToNode(row.icon, {.item_type = type, .item_num = 3});
inline ItemCell& addGloabItemToNode(W node, const Item& item = {}, const CellOptions& options = {}) {
  auto& cell = node->own<ItemCell>();
  cell.show(item, options);
  return cell;
}
int getShowEffectID(i64 item_type);  // the glow of good items, 0 for others

/// A list of awards in a layout, each row a cell:
///   struct { AwardList awards; } ui = bound();
///   ui.awards.show({{.item_type = 1, .item_num = 500}, ...});
class AwardList : public RowList<struct AwardRow, Item> {
 public:
  void show(std::vector<Item> awards, const CellOptions& options = {});
};
struct AwardRow {
  W self;
};
template <> inline constexpr reflect::Kind reflect::kindOf<AwardList> = reflect::Kind::Rows;
