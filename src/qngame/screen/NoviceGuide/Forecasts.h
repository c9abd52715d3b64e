#pragma once
#include "core/data/config.h"
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Events.h"

/// Something that this server opens on open_day, and announces from notice_day on.
struct NewPlayingNotice {
  i64 id, level;    // a requirement level: 10000 is a turn
  i64 merge_count;  // above 0: days count from that merge, and only until the next one
  i64 notice_day, open_day;
  std::string_view desc, icon, sys_id;  // sys_id: the command that leads there
};
struct Forecast {
  Found<NewPlayingNotice> row;
  i64 day = 0;  // today, as this row counts days
  std::string openTxt() const { return row->open_day - day <= 1 ? "明天开启" : text("%s天后开启", row->open_day - day); }
  bool operator==(const Forecast&) const = default;
};

/// The book of what opens next, and the popup on the day when something opens.
class ForecastController : public BaseController {
 public:
  ForecastController();
  std::vector<Forecast> getNewPlayingNoticeDatas() const;  // the pages of the book
  std::optional<Forecast> getSysNoticeCfg() const;         // the next one to open
  bool checkWFYGShow();                                    // whether the book has something new
  bool getWanFaYuGaoIsOpened() const;
  void setWanFaYuGaoIsOpened(bool opened);
  bool checkWanFaYuGao() { return !getWanFaYuGaoIsOpened() && hasPages(); }

  std::optional<Forecast> getSysTemPushData() const;  // something that opened today, and of which the player hasn't heard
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
