#pragma once
#include "core/data/config.h"

/// What this server will open on a later day, told from some day on.
struct NewPlayingNotice {
  i64 id, level;    // a requirement level
  i64 merge_count;  // above 0: days count from that merge, and only until the next one
  i64 notice_day, open_day;
  std::string_view desc, icon, sys_id;  // sys_id: the command that leads there
};
struct Forecast {
  Found<NewPlayingNotice> row;
  i64 day = 0;  // that it is for this row
  std::string openTxt() const { return row->open_day - day <= 1 ? "明天开启" : text("%s天后开启", row->open_day - day); }
};

/// What begins with a main task of a new player: a map opens, a red packet comes, others write.
struct XinshouMoment {
  i64 task, map_id;  // 0: no map
  std::string_view path;
  i64 level;  // that the map asks for; 0: new players alone
  std::span<const i64> drop_show_item;
  i64 packet, messages;
  i64 trial;              // what is lent
  std::string_view view;  // that comes up
};
struct XinshouPacket {
  i64 id, rmd, bind_gold;
  std::string_view des;
};
struct XinshouMessage {  // groups: what is written at once
  i64 id;
  std::string_view name, text;
};
