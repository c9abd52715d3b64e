#pragma once
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/DrawPrize.h"
#include "qngame/trade/Record/RecordController.h"

/// What stands beside a draw: what it can bring, who has won what in two lists, help, and the box that skips what moves.
class DrawParts : public Composite {
 public:
  struct Log {
    RecordType type;
    size_t most;  // lines
    bool counts;  // how many of a thing were won, too
    std::string_view secondTab;
    DrawLog (*ofSecondTab)();
  };
  DrawParts(Widget& holder, const Log& log);
  void show(const Act& act);
  void showLog();
  void onShow();  // other pages have the same box
  static bool isSkipping();
  bool holdsBack = false;  // what has been won until it shows

 private:
  struct Prize {
    W icon, img3;
  };
  struct Line {
    W txt_item;
  };
  struct {
    RowList<Prize, DrawPrize> Reward_show;
    RowList<Line, s2c::record_info> list_record;
    W btn1, btn2, btn_help, btn_auto;
  } ui = bound();
  void onLog(const Event::Record_Data_Change& e);
  void chooseTab(bool second);
  const Log log;
  bool second = false;
  Timer later;
};
