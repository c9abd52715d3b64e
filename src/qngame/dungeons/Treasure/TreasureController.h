#pragma once
#include "core/path/mapgrid.h"
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/dungeons/Treasure/Treasure.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/Actor.h"
#include "qngame/world/Scene/orders.h"

/// Treasure maps, from their appraisal to the vault, and boxes whose prize is drawn on a wheel.
class TreasureController : public BaseController {
 public:
  TreasureController();
  void reset() override {
    state = {};
    digging.stop();
  }
  void gotoXB(i64 map, MapCell cell, i64 item_type);  // walks to the place and digs
  void ShowxunBaoAwardResult();                       // shows what the player has dug out
  void setIsAuToBuy(bool on);                         // whether openNextBox() pays without asking
  bool getIsAuToBuy() const { return state.autoBuy; }
  struct Box {
    Item item;
    bool is_take = false;
  };
  const std::vector<Box>& getAwardData() const { return state.boxes; }  // the boxes of the vault
  i64 getAwardTakeNum() const;                                          // how many boxes are open
  std::optional<i64> getConditionCount() const;                         // the price of the next box in diamonds; nothing if there is none
  /// Opens the next box of the vault. Asks before it pays, unless getIsAuToBuy() is true. of: the view that asks; sent: called after the
  /// request.
  void openNextBox(const BaseView* of = nullptr, std::function<void()> sent = [] {});
  void addTipsBox(const ActorVo& thing);  // if this is the box to open first, shows the hint there
  void removeTipsBox();                   // removes the hint; no box shows it until the player leaves the vault
  static constexpr i64 wasHinted = -1;
  i64 getTipsBox() const { return state.tipsBox; }  // the box with the hint; 0: none yet; wasHinted: none any more
  void setTipsBox(i64 box = 0) { state.tipsBox = box; }

 private:
  void identifi_treasure_map_result(const s2c::identifi_treasure_map_result& m);
  void open_treasure_map_flag(const s2c::open_treasure_map_flag& m);
  void treasure_map_trigger_result(const s2c::treasure_map_trigger_result& m);
  void treasure_map_show(const s2c::treasure_map_show& m);
  void treasure_map_open_box(const s2c::treasure_map_open_box& m);
  void gb_box_open(const s2c::gb_box_open& m) { open(Open::TreasureBoxView{m.item_id, asListed(m.itemtypes, m.nums), m.best_index}); }
  void view_box_item_list(const s2c::view_box_item_list& m) { open(Open::TreasureBoxView{m.item_id, asListed(m.item_types, m.item_nums)}); }
  void gb_box_prize_index(const s2c::gb_box_prize_index& m) { dispatch(Event::BoxDrawn{m.index}); }
  void open_sz_box_result(const s2c::open_sz_box_result& m) { dispatch(Event::BoxDrawn{m.index}); }
  void onThing(const Event::AddInteractiveEntity& e);
  void onMap(const Event::MapChange& e);
  void onEntered(const Event::EnterGameEnd&);
  bool hasBoxTips(const Ask::hasBoxTips& q) { return q.role_id == state.tipsBox; }
  void dig(i64 item_type);
  void endDig(std::vector<Item> found);          // shows what was found, and goes on with what the player did before
  void forgetDig() { state.mapsBeforeDig = 0; }  // after this, onEntered() doesn't continue the dig
  void goOn();
  Timer digging;
  struct State {
    i64 item_type = 0;      // the item type of the map that is being used
    i64 mapsBeforeDig = 0;  // how many such maps the player had before the dig; 0: no dig is under way
    i64 tipsBox = 0;        // as getTipsBox() returns it
    bool autoBuy = true;
    AIStata interrupted = AI_STATA_NONE;  // the state of auto-battle before the first map of a series
    i64 field = 0;                        // the field where the player has dug
    bool isInVault = false;
    std::vector<Item> found{};  // the prizes of the latest digs, until they are shown
    std::vector<Box> boxes{};
  } state;
};
