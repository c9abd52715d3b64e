#pragma once
#include "core/data/config.h"

/// The timed activities of the hall, as a server of this age holds them.

struct ActivityShowData {
  i64 type, id;
  std::span<const i64> time_day;  // Monday 1 to Sunday 7, 0 every day
  i64 time_start, time_end;       // 193000 is 19:30:00
  i64 liveness_id;
  std::span<const i64> prize_item, prize_num;
  i64 jump, level_limit;
  std::string_view name, time_desc, desc;
  i64 priority;
  i64 mergeDay, mergeCnt, mergeDayMax, mergeCntMax;  // from and until which age; with a count of 0 days count from the opening
  std::optional<i64> show_time;
  i64 show_state;
};
/// A row, and what today makes of it.
struct Activity {
  Found<ActivityShowData> row;
  double startTamp = 0, endTamp = 0;  // today's moments, of limited-time activities
  List prize_item{};
  const ActivityShowData* operator->() const { return &*row; }
  bool isSame(const Activity& o) const { return row == o.row; }
};
constexpr i64 Activity_Type_Limit = 1;  // held at fixed hours
constexpr i64 crossServerSeason = 101;  // an activity without hours: it goes on for weeks

/// The server's own age and time where nothing else is given.
struct ActivityAge {
  std::optional<double> curTime{};
  std::optional<i64> openDay{}, mergeDay{}, mergeCnt{};
  std::optional<bool> crossServer{};  // the season of wars across servers goes on
  bool onlyCompareDay = false;        // in the table's order, without moments
};
std::vector<Activity> getActivityShowData(i64 type, const ActivityAge& age = {});  // those of today; limited ones by their start
std::vector<Activity> getAllActivityShowData(i64 type);
/// These go by the row's own id, whatever they are called; events of its kind share a liveness_id.
std::optional<Activity> getActivityShowDataById(i64 id, i64 type = Activity_Type_Limit);
std::optional<Activity> getActDataByLivenId(i64 type, i64 id);
std::vector<Activity> getLimmitDataByLiveId(i64 type, std::span<const i64> ids);  // by their start
std::vector<Row> getLivenessData();                                               // today's tasks of the activity meter
