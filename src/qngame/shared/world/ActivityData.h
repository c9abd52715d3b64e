#pragma once
#include "core/data/config.h"

/// Activities of the activity hall with their days and hours. Which of them are held depends on how old the server is.

struct ActivityShowData {
  i64 type, id;
  std::span<const i64> time_day;  // Monday 1 to Sunday 7, 0 every day
  i64 time_start, time_end;       // 193000 is 19:30:00
  i64 liveness_id;
  std::span<const i64> prize_item, prize_num;
  i64 jump, level_limit;
  std::string_view name, outline, time_desc, desc, activity_icons;
  i64 priority;
  i64 mergeDay, mergeCnt;        // the first day: day mergeDay after merge number mergeCnt; after the server's opening if mergeCnt is 0
  i64 mergeDayMax, mergeCntMax;  // the last day: day mergeDayMax after merge number mergeCntMax, or after the server's opening
  std::optional<i64> show_time;
  i64 show_state;
  static constexpr std::string_view mayLack[] = {"outline", "activity_icons"};
};
/// An activity and its hours today.
struct Activity {
  Found<ActivityShowData> row;
  double startTamp = 0, endTamp = 0;  // the moments when it begins and ends today; 0 if the activity has no fixed hours
  List prize_item{};                  // those of its row, unless ActivitySettleData has others for this time
  const ActivityShowData* operator->() const { return &*row; }
  bool isSame(const Activity& o) const { return row == o.row; }
};
constexpr i64 Activity_Type_Limit = 1;  // the type of activities that are held at fixed hours
constexpr i64 crossServerSeason = 101;  // id of an activity without hours: it goes on for weeks

/// The moment and the server's age for which to look activities up. A field without a value means the present one.
struct ActivityAge {
  std::optional<double> curTime{};
  std::optional<i64> openDay{}, mergeDay{}, mergeCnt{};
  std::optional<bool> crossServer{};  // whether the season of wars across servers goes on
  bool onlyCompareDay = false;        // leaves the activities in the table's order, without startTamp and endTamp
};
/// The activities of that type that are held today; if they have fixed hours, sorted by their start.
std::vector<Activity> getActivityShowData(i64 type, const ActivityAge& age = {});
std::vector<Activity> getAllActivityShowData(i64 type);
/// These two functions look for the id of a row, even getActDataByLivenId(): all events of one kind share a liveness_id.
std::optional<Activity> getActivityShowDataById(i64 id, i64 type = Activity_Type_Limit);
std::optional<Activity> getActDataByLivenId(i64 type, i64 id);
/// The activities with these ids that are held today, sorted by their start.
std::vector<Activity> getLimmitDataByLiveId(i64 type, std::span<const i64> ids);
std::vector<Row> getLivenessData();  // today's tasks that give points for daily activity
