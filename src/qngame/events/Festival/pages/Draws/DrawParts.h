#pragma once
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/DrawPrize.h"
#include "qngame/trade/Record/RecordController.h"

/// The common parts of pages with draws: a list of prizes, a log of winners with two tabs, help, and a checkbox that turns animations off.
class DrawParts : public Composite {
 public:
  struct Log {
    RecordType type;
    size_t maxLines;
    bool showsCounts;  // whether the log also shows how many of an item were won
    std::string_view secondTab;
    DrawLog (*ofSecondTab)();
  };
  DrawParts(Widget& holder, const Log& log);
  void show(const Act& act);
  void showLog();
  void onShow();  // updates the checkbox, as another page may have changed the setting
  static bool isSkipping();
  bool holdsBack = false;  // whether the log waits until the page has shown the prize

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
  void chooseTab(int number);
  const Log log;
  int tab = 1;
  Timer later;
};
