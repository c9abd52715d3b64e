#include "core/web/serverlist.h"

static constexpr i64 maintenance = 3;  // the state of a server that is closed for maintenance

bool isClosed(const ServerInfo& server) { return server.state == maintenance; }
ServerInfo readServer(const Json& o) {
  return {.sid = asInteger(member(o, "srv_id"), 1),
          .name = asText(member(o, "srv_name")),
          .ip = asText(member(o, "domain")),
          .port = asInteger(member(o, "client_port"), 0),
          .state = member(o, "status") == "0" ? maintenance : 0,
          .server_version = asText(member(o, "server_version"), "1"),
          .maintain_notice = asText(member(o, "maintain_notice")),
          .maintain_time = asInteger(member(o, "maintain_time"), 0),
          .open_time = asInteger(member(o, "open_time"), 0)};
}

// The back-end sends a single character, or several in a list or an object.
static std::vector<MyRole> rolesOf(const Json& server, i64 id) {
  std::vector<MyRole> roles;
  const auto add = [&](const Json& r) {
    if (r.contains("player_name"))
      roles.push_back({id, asText(member(r, "player_name")), asInteger(member(r, "level"), 0), asInteger(member(r, "sex"), 0),
                       asInteger(member(r, "profession"), 0), asInteger(member(r, "last_update_time"), 0)});
  };
  if (server.is_object() && server.contains("player_name"))
    add(server);
  else if (server.is_structured())
    for (auto& role : server) add(role);
  return roles;
}

ServerList readServerList(const Json& answer, const ServerFilter& filter) {
  constexpr i64 lastIndex = 9990;  // servers from this index on are never listed
  constexpr int mostLookedAt = 50;
  std::map<i64, const Json*, std::greater<>> all;
  for (auto& [key, server] : member(answer, "srv_list").items())
    if (const auto id = asInteger(Json(key))) all[*id] = &server;

  i64 recommended = 0;
  int looked = 0;
  for (auto& [id, server] : all) {
    if (looked++ == mostLookedAt) break;
    if (asInteger(member(*server, "is_recommend")) != 1) continue;
    recommended = asInteger(member(*server, "srv_id"), 0);
    break;
  }

  ServerList out;
  for (auto& [id, server] : all) {
    const i64 index = serverIndex(id);
    const bool listed =
        index < lastIndex && index >= filter.lowest && index <= filter.highest && (!filter.zhuanfu || id / 100000 == *filter.zhuanfu);
    if (!listed) continue;
    out.serverList[id] = readServer(*server);
    out.serverList[id].sid = id;
    if (recommended <= 0 || filter.is_white || index <= serverIndex(recommended)) out.serverListIndex.push_back(id);
  }
  if (!out.serverList.empty()) out.serverId = out.serverList.rbegin()->first;
  if (recommended > 0) out.serverId = recommended;
  if (out.serverList.contains(filter.lastServerId)) out.serverId = filter.lastServerId;

  for (auto& [key, roles] : member(member(answer, "data"), "my_srv_player_info").items()) {
    const auto id = asInteger(Json(key));
    if (!id || !out.serverList.contains(*id)) continue;
    if (!out.serverList.contains(out.serverId)) out.serverId = *id;
    std::ranges::move(rolesOf(roles, *id), std::back_inserter(out.myServerList));
  }
  std::ranges::stable_sort(out.myServerList, std::greater(), &MyRole::last_update_time);
  return out;
}
