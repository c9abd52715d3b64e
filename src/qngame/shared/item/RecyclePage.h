#pragma once
#include "core/ui/view.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/ItemCell.h"

/// Up to which quality items are ticked by themselves: what the player has set, or the usual one.
struct TickedQuality {
  i64 setting;  // of setController
  i64 usual = 1;
  bool redIsAll = false;  // also what is rarer
  i64 get() const;
  bool covers(const Item& item) const;
};

/// A page on which the player ticks what goes, sees what it gives, and recycles it with one press. What the quality setting allows is
/// ticked from the start, and what is new later on; every other tick is the player's own. A page says which items it is about; the layout
/// is RecyclePage.ui:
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
    i64 help;  // language entry
    std::string_view doubt;
  };
  explicit RecyclePage(Rules rules);
  virtual std::vector<Item> getItems() const = 0;
  virtual bool isDoubtful(const Item& item) const = 0;  // the player is asked before it is ticked
  virtual std::vector<Item> getAward(const std::vector<Item>& items) const;

 private:
  void begin();      // with the ticks that the setting gives
  void judgeAnew();  // nothing is known of any item but that he has spared it
  void readAgain();
  void draw(Cell& cell, const Item& item);
  void toggle(const Item& item);
  void tick(i64 item_id, bool on);
  std::vector<Item> getTicked() const;
  void showAward();
  void chooseQuality();
  void recycle();
  void onResult(const Event::RecycleEquipResult& e);
  void onItems(const Event::UpdateItemEnd&) { changed(); }
  Rules rules;
  std::vector<i64> ticked, known, spared;  // item ids; spared: he has taken the tick away
  bool celebrated = false;                 // the success may be told twice
  Debounce changed{this, 0.3, [this] { readAgain(); }};
};
