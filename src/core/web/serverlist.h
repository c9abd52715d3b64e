#pragma once
#include "core/data/gamedata.h"
#include "core/data/json.h"

/// One server as the back-end describes it.
ServerInfo readServer(const Json& object);
constexpr i64 serverGroup(i64 id) { return id / 100000; }
constexpr i64 serverIndex(i64 id) { return id % 100000; }  // the server's number in its group, by which players know it
bool isClosed(const ServerInfo& server);                   // whether the server is closed for maintenance

/// The servers that the player may choose, worked out from the back-end's answer.
struct ServerList {
  std::map<i64, ServerInfo> serverList;
  List serverListIndex;              // the ids of the servers to show, the highest first
  i64 serverId = 0;                  // the server that is chosen at first
  std::vector<MyRole> myServerList;  // the player's characters, the latest first
};
struct ServerFilter {
  std::optional<i64> zhuanfu{};  // if set, only servers of this group are shown
  i64 lowest = 0, highest = 99999;
  bool is_white = false;  // whether to show also servers newer than the recommended one
  i64 lastServerId = 0;   // the server on which the player was last
};
ServerList readServerList(const Json& answer, const ServerFilter& filter);
