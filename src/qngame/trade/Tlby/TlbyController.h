#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/trade/Tlby/TreasureHunt.h"

/// The treasure hunt: what the server sends about it, the log of what was found since the start, and the extra prizes of activities.
class TlbyController : public BaseController {
 public:
  TlbyController();
  void reset() override {
    log.clear();
    actId = 0;
  }
  const std::vector<Item>& getTlbyAwardList() const { return log; }

  struct ExtraPool {
    std::vector<Item> items;
    std::string link;  // a jump command to what adds them
  };
  ExtraPool getExtraPool() const;  // the prizes that are added now

  /// Adds something that was in a box to the popup of prizes, and opens that if need be.
  void insertXbAward(const Item& item);

  // badges
  bool checkTlbyViewRed() const;  // a chapter's prize can be taken
  bool checkTlmbViewRed() const;  // a draw is free, or there are tokens for it
  bool checkCkRed() const;        // prizes wait in the storage
  bool rxdrRed() const;           // a prize for the score of bosses can be taken
  bool checkXBZZRed() const;      // a prize for draws can be taken

 private:
  void open_tlby_stage(const s2c::open_tlby_stage& m);
  void xunbao_draw_result(const s2c::xunbao_draw_result& m);
  void xunbao_box_result(const s2c::xunbao_box_result& m) { open(Open::TlbyBoxView{m.prize}); }
  void xunbao_times_result(const s2c::xunbao_times_result& m);
  void sync_aty_xunbao_pool(const s2c::sync_aty_xunbao_pool& m) { actId = m.state == 1 ? m.aty_id : 0; }
  void fest_xunbao_result(const s2c::fest_xunbao_result& m) { dispatch(Event::HuntExtra{{.item_type = m.itemtype, .item_num = m.num}}); }
  std::vector<Item> log;
  i64 actId = 0;  // the activity that adds prizes now; 0: none
};
