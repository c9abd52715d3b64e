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
  bool checkWFYGShow();                // marks the book as new if the number of its pages has changed; returns whether it is new
  bool getWanFaYuGaoIsOpened() const;  // whether the player has opened the book since its pages changed
  void setWanFaYuGaoIsOpened(bool opened);
  bool checkWanFaYuGao() { return !getWanFaYuGaoIsOpened() && hasPages(); }

  std::optional<Forecast> getSysTemPushData() const;  // a system that opened today and that the player hasn't seen announced
  bool checkPushSys() const { return bool(getSysTemPushData()); }
  void checkCanPushSys();               // opens the popup for the system of getSysTemPushData(); closes it without one, or below level 180
  i64 getPushModuleTag(i64 key) const;  // 1 once the player has seen the popup for the system of that row
  void setPushModuleTag(i64 key);

 private:
  void onFirstEntry(const Event::FirstEnterGameEnd&);
  void onEntry(const Event::EnterGameEnd&) { announceForecasts(); }
  void onDay(const Event::IsOtherDayChange&) { announceForecasts(); }
  void onViewClosed(const Event::UICloseEnd& e);
  void onBook() { checkWFYGShow(); }
  void updateHud();
  void announceForecasts();
  Judged hasPages{[] { return !the<ForecastController>().getNewPlayingNoticeDatas().empty(); }};
};
