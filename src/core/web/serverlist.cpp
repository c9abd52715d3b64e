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

/// The player's characters on a server. The back-end sends a single one, or several in a list or an object.
static std::vector<MyRole> rolesOf(const Json& server, i64 id) {
  std::vector<MyRole> roles;
  const auto add = [&](const Json& r) {
    if (r.contains("player_name"))
      roles.push_back({.id = id,
                       .player_name = asText(member(r, "player_name")),
                       .level = asInteger(member(r, "level"), 0),
                       .sex = asInteger(member(r, "sex"), 0),
                       .profession = asInteger(member(r, "profession"), 0),
                       .last_update_time = asInteger(member(r, "last_update_time"), 0)});
  };
  if (server.is_object() && server.contains("player_name"))
    add(server);
  else if (server.is_structured())
    for (auto& role : server) add(role);
  return roles;
}

/// All servers by their ids, the highest first.
using AllServers = std::map<i64, const Json*, std::greater<>>;
/// The id of the newest server that the back-end recommends; 0 if it recommends none of the newest ones.
static i64 recommendedServer(const AllServers& all) {
  constexpr int mostLookedAt = 50;
  for (auto& [id, server] : all | std::views::take(mostLookedAt))
    if (asInteger(member(*server, "is_recommend")) == 1) return asInteger(member(*server, "srv_id"), 0);
  return 0;
}
static bool isListed(i64 id, const ServerFilter& filter) {
  constexpr i64 hidden = 9990;  // servers from this index on are never listed
  if (filter.zhuanfu && serverGroup(id) != *filter.zhuanfu) return false;
  const i64 index = serverIndex(id);
  return index < hidden && index >= filter.lowest && index <= filter.highest;
}
struct Candidates {
  i64 last;         // the server on which the player was last
  i64 recommended;  // 0: none
  const List& own;  // listed servers where the player has characters
};
/// The server that is chosen at first: the player's last one, otherwise the recommended one, or the newest if none is recommended.
static i64 firstChoice(const std::map<i64, ServerInfo>& listed, const Candidates& from) {
  if (listed.contains(from.last)) return from.last;
  const i64 newest = listed.empty() ? 0 : listed.rbegin()->first;
  const bool isAnyRecommended = from.recommended > 0;
  if (!isAnyRecommended) return newest;
  // If the recommended server isn't listed, only new players begin there; others go to a server where they have a character.
  const bool isNewPlayer = from.own.empty();
  return listed.contains(from.recommended) || isNewPlayer ? from.recommended : from.own.front();
}
ServerList readServerList(const Json& answer, const ServerFilter& filter) {
  AllServers all;
  for (auto& [key, server] : member(answer, "srv_list").items())
    if (const auto id = asInteger(Json(key))) all[*id] = &server;
  const i64 recommended = recommendedServer(all);

  ServerList out;
  for (auto& [id, server] : all) {
    if (!isListed(id, filter)) continue;
    out.serverList[id] = readServer(*server);
    out.serverList[id].sid = id;
    // Servers newer than the recommended one aren't shown to everybody yet, but only to accounts on the white list.
    const bool isNewer = recommended > 0 && serverIndex(id) > serverIndex(recommended);
    if (!isNewer || filter.is_white) out.serverListIndex.push_back(id);
  }

  List ownServers;  // where the player has characters
  for (auto& [key, roles] : member(member(answer, "data"), "my_srv_player_info").items()) {
    const auto id = asInteger(Json(key));
    if (!id || !out.serverList.contains(*id)) continue;
    ownServers.push_back(*id);
    std::ranges::move(rolesOf(roles, *id), std::back_inserter(out.myServerList));
  }
  std::ranges::stable_sort(out.myServerList, std::greater(), &MyRole::last_update_time);
  out.serverId = firstChoice(out.serverList, {.last = filter.lastServerId, .recommended = recommended, .own = ownServers});
  return out;
}
