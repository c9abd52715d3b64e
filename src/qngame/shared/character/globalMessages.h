#pragma once
#include "base/base.h"

/// Messages about the player, the hero and the server. Keys and their values travel as two lists.
namespace s2c {
struct role_info {  // who the player is; comes first after entering the game
  i64 role_id;
  Written name;
  i64 server_id;
  List keys, values;
};
struct role_attrib {  // attributes of the player or the hero; keys are RoleAttribute
  bool hero;
  List keys, values;
};
struct role_attributes {  // attack, defence and the like: keys are Attr, values as the tables have them
  bool hero;
  List keys, values;
};
struct hero_info {
  i64 role_id;
  Written name;
  List keys, values, setting_keys, setting_values;
};
struct module_info {  // numbers that the server keeps for the player; it sends all of them when the player enters the game
  i64 type;
  bool whole;  // false: only these keys have changed
  List keys, values;
};
struct system_info {
  i64 type;
  List keys, values, text_keys;
  std::vector<Written> texts;
};
struct server_info {  // moments in seconds since 1970; cross_server: where the player is now, 0 at home
  i64 time, open_time, merge_count, merge_time, cross_time, cross_merge_count, cross_server;
};
struct activity_status {
  i64 type;
  bool open;
};
struct server_tip {
  Written text;
};
struct option_suc {
  i64 opt_id, opt_value = 0;
};
}  // namespace s2c

namespace c2s {
/// Also sent after each request that a press makes: the server always answers it, which proves that it has handled the request.
struct query_module_info {
  i64 type;
};
struct query_systemdata {
  i64 type;
};
struct set_module_data {  // for modules that the client writes itself, such as settings
  i64 type;
  List keys, values, more_keys, more_values;
};
struct talk {
  i64 channel;  // 1000: a command for the development server
  std::string name, text;
  i64 type;
};
}  // namespace c2s
