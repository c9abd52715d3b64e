#pragma once
#include "core/ui/composite.h"
#include "qngame/shared/common/Item.h"

struct CellOptions {
  bool noEnable = false;  // takes no touches; otherwise a click shows the item's tip
  bool not_showJob = false, hideLv = false, hidItemEffect = false;
  bool showName = false;    // below the cell
  bool isCircleBg = false;  // round, with another glow and without the mark of a job
  bool not_show_star = false;
  bool taken = false;            // the player has had this award already: 已领取 stands across the cell
  bool isCollected = false;      // the item is in use already, so it isn't marked as useless
  i64 starLv = 0;                // stars to show if the item itself doesn't have them
  int icon_effect = 0;           // an effect in place of the glow of good items
  std::span<const i64> glows{};  // in a list: for each item a code for glowOf() from a table, in place of its own glow
  std::string icon{};            // in place of the item's own
  /// The picture behind the icon; "": none. While the owner hasn't brought it, the cell has the usual background, in the colour of the
  /// item's quality.
  std::optional<std::string> bgPath{};
  std::function<void()> onClickFunc{};  // what a click does instead of showing the tip
};

/// An item as every window shows it, fitted to the widget that holds it.
class ItemCell : public Composite {
  struct {
    W item_bg2, icon, ttTag, icontag, icontagValue, icontag3, icontagWD, leftBottomPic, job_icon, topLabelBg, topLabel, useless, state,
        star, starWords, count, name, taken;
  } ui = bound();

 public:
  explicit ItemCell(Widget& holder);
  /// An item without an item_type leaves the place empty, with the same background.
  void show(const Item& item, const CellOptions& options = {});
  /// Shows a picture in the corner, until show() is called again.
  void showState(std::string_view picture) { ui.state->setPictureName(std::string(picture)); }

 private:
  void showIcon(const CellOptions& options);
  void showTags(const CellOptions& options);
  void showJob(const CellOptions& options);
  void showLevel(bool isWanted);
  void showStars(const CellOptions& options);
  Item item;
};
/// Shows an item in a widget, in place of one that it has shown before: addGloabItemToNode(row.icon, {.item_type = type, .item_num = 3});
inline ItemCell& addGloabItemToNode(W node, const Item& item = {}, const CellOptions& options = {}) {
  auto& cell = node->own<ItemCell>();
  cell.show(item, options);
  return cell;
}
/// Shows items in places that the layout has fixed, and hides the places for which there are none.
void showInPlaces(std::span<const W> places, std::span<const Item> items, const CellOptions& options = {});
/// Shows the icon of an item alone, without a cell around it. other: an icon in place of the item's own.
void showItemIcon(W node, const Item& item, const std::string& other = {});
/// Shows an item in the middle of a page: by this effect if it has pictures, or else by its icon. Returns whether it was the effect.
bool showByEffect(W node, const Item& item, i64 effect, const struct EffectHow& how);
int glowOf(i64 code);                      // the glow that tables name by this code, such as the icon_effect of an item; 0: none
int getShowEffectID(i64 item_type);        // the glow of good items, 0 for others
int getColorEffectID(i64 item_type);       // the glow of items that have just been found, 0 for most
int getShowCircleEffectID(i64 item_type);  // the glow of good items in round cells

/// A list of awards in a layout, each row a cell:
///   struct { AwardList awards; } ui = bound();
///   ui.awards.show({{.item_type = 1, .item_num = 500}, ...});
///   ui.cart.show(items, {.bgPath = ""}, 6);    without a background; if there are fewer than six items, empty places follow
/// Any other list of items gets its empty places by items.resize().
class AwardList : public RowList<struct AwardRow, Item> {
 public:
  void show(std::vector<Item> awards, const CellOptions& options = {}, size_t leastPlaces = 0);
};
struct AwardRow {
  W self;
};
template <> inline constexpr reflect::Kind reflect::kindOf<AwardList> = reflect::Kind::Rows;
