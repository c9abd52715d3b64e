#pragma once
#include "core/data/config.h"
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Events.h"

/// A system that this server opens on open_day, and announces from notice_day on.
struct NewPlayingNotice {
  i64 id, level;    // level: the level that it asks for; 10000 is a turn of reincarnation
  i64 merge_count;  // if set, the days count from this merge, and the row is only valid until the next merge
  i64 notice_day, open_day;
  std::string_view desc, icon, sys_id;  // sys_id: the command that opens the system
};
struct Forecast {
  Found<NewPlayingNotice> row;
  i64 day = 0;  // today's number, as this row counts days
  std::string openTxt() const { return row->open_day - day <= 1 ? "明天开启" : text("%s天后开启", row->open_day - day); }
  bool operator==(const Forecast&) const = default;
};

/// The book that announces the next systems, and the popup on the day when a system opens.
class ForecastController : public BaseController {
 public:
  ForecastController();
  std::vector<Forecast> getNewPlayingNoticeDatas() const;  // the pages of the book
  std::optional<Forecast> getSysNoticeCfg() const;         // the next system to open
  bool checkWFYGShow();                                    // whether the book has something new
  bool getWanFaYuGaoIsOpened() const;
  void setWanFaYuGaoIsOpened(bool opened);
  bool checkWanFaYuGao() { return !getWanFaYuGaoIsOpened() && hasPages(); }

  std::optional<Forecast> getSysTemPushData() const;  // a system that opened today and that the player hasn't seen announced
  bool checkPushSys() const { return bool(getSysTemPushData()); }
  void checkCanPushSys();
  i64 getPushModuleTag(i64 key) const;
  void setPushModuleTag(i64 key);

 private:
  void onFirstEntry(const Event::FirstEnterGameEnd&);
  void onEntry(const Event::EnterGameEnd&) { tellForecasts(); }
  void onDay(const Event::IsOtherDayChange&) { tellForecasts(); }
  void onViewClosed(const Event::UICloseEnd& e);
  void onBook() { checkWFYGShow(); }
  void updateHud();
  void tellForecasts();
  Judged hasPages{[] { return !the<ForecastController>().getNewPlayingNoticeDatas().empty(); }};
};
