#pragma once
#include "core/ui/view.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/ItemCell.h"

/// Up to which quality items are ticked by themselves: what the player has set, or the usual one.
struct TickedQuality {
  i64 setting;  // its key in setController
  i64 usual = 1;
  bool redIsAll = false;  // whether the highest choice, red, also covers rarer items
  i64 get() const;
  bool covers(const Item& item) const;
};

/// A page on which the player ticks items, sees what recycling them gives, and does it with one press. Items that the quality setting
/// covers are ticked by themselves, also those that come later, but no doubtful ones. All other ticks are the player's own. Each page says
/// which items it is about, and names the layout that they all share:
///   const View<BagRecycleView> view{{.layout = "RecyclePage"}};
class RecyclePage : public BaseView {
  struct Cell {
    W node, tick;
  };
  struct {
    W quality, recyleSetBtn, btn_help, btn_huishou, chosen;
    RowList<Cell, Item> items;
    AwardList awards;
  } ui = bound();

 public:
  void updateView() { begin(); }
  void onShow() override { judgeAnew(); }

 protected:
  struct Rules {
    TickedQuality quality;
    i64 help;                             // a text of the language table
    std::string_view doubt;               // the question to the player before a doubtful item is ticked
    bool showsPlaces = false;             // whether empty places follow the items, as many as the bag has
    std::optional<std::string> bgPath{};  // the picture behind all icons, see CellOptions
  };
  explicit RecyclePage(Rules rules);
  virtual std::vector<Item> getItems() const = 0;
  virtual bool isDoubtful(const Item& item) const = 0;  // whether the player is asked before it is ticked
  virtual std::vector<Item> getAward(const std::vector<Item>& items) const;

 private:
  void begin();      // begins anew, with the ticks that the setting gives
  void judgeAnew();  // ticks anew by the setting, except what the player has unticked
  void readAgain();  // shows the items that there are now, and ticks those that are new by the setting
  void draw(Cell& cell, const Item& item);
  void toggle(const Item& item);
  void setTicked(i64 item_id, bool on);
  std::vector<Item> getTicked() const;
  void showAward();
  void chooseQuality();
  void recycle();
  void onResult(const Event::RecycleEquipResult& e);
  void onItems(const Event::UpdateItemEnd&) { changed(); }
  Rules rules;
  std::vector<i64> ticked;  // item_ids
  std::vector<i64> known;   // item_ids of all that was there at the last look
  std::vector<i64> spared;  // item_ids of those whose tick the player has taken away
  bool celebrated = false;  // whether the success has been shown: the server may report it twice
  Debounce changed{this, 0.3, [this] { readAgain(); }};
};
