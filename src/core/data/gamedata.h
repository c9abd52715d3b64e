#pragma once
#include "base/run.h"

/// A server that the player can choose.
struct ServerInfo {
  i64 sid = 0;
  std::string name{}, ip{};
  i64 port = 0, state = 0;  // 3: closed for maintenance
  std::string server_version{}, maintain_notice{};
  i64 maintain_time = 0, open_time = 0;
};
/// One of the player's characters.
struct MyRole {
  i64 id = 0;  // the character's number on its server
  std::string player_name;
  i64 level = 0, sex = 0, profession = 0, last_update_time = 0;
};
/// Lets the player enter another server. The server that they leave sends it.
struct SwitchTicket {
  std::string host;
  i64 port = 0, time = 0;
  std::string flag;
  i64 server_id = 0, role_id = 0;
  std::string cross_args;
};

/// The login, and the server with its clock and calendar. Its clock counts, not the device's.
class GameData {
 public:
  double getServerTime() const;     // seconds since 1970, 0 before the server has sent its time
  double getCurServerTime() const;  // the same, but by this device's clock until the server has sent its time
  void setServerTime(double seconds);

  i64 getServerStartDay() const { return calendar.openDay(getCurServerTime()); }
  i64 getServerStartDayWithZone() const { return getServerStartDay(); }
  i64 getServerMergetCnt() const { return calendar.mergeCount; }
  i64 getServerMergetDay() const { return calendar.mergeDay(getCurServerTime()); }
  i64 getKuaFuMergetCnt() const { return calendar.crossMergeCount; }
  i64 getCurrentDay() const;  // yyyymmdd
  i64 getOpenTime() const;    // yyyymmdd
  i64 getOpenTimeStamp() const { return calendar.open; }
  i64 getMergeTimeStamp() const { return calendar.merge; }
  i64 getCrossTime() const { return calendar.cross; }
  struct Calendar {
    i64 open = 0, mergeCount = 0, merge = 0, cross = 0, crossMergeCount = 0;  // open, merge, cross: moments in seconds
    i64 openDay(double now) const;                                            // 1 on the opening day, and one more after each midnight
    i64 mergeDay(double now) const;                                           // 1 on the day of the last merge, 0 before any
  };
  const Calendar& getCalendar() const { return calendar; }
  void setCalendar(const Calendar& told) { calendar = told; }

  bool isKuaFu() const { return crossServer != 0; }
  i64 getKuaFuServerID() const { return crossServer; }
  void setKuaFuServerID(i64 id) { crossServer = id; }
  const std::optional<SwitchTicket>& getSwithInfo() const { return ticket; }
  void setSwithInfo(SwitchTicket t) { ticket = std::move(t); }
  void clearSwithInfo() { ticket.reset(); }

  std::string account, token, ip;
  i64 fcm = 0, loginTime = 0, port = 0, curServerId = 0, serverId = 0, payServerId = 0, is_white = 0;
  /// The player's home server, also while they are on a cross server.
  i64 getPayServer() const { return payServerId ? payServerId : serverId; }
  std::string sdk_user_name;
  ServerInfo g_serverInfo;  // the server that the back-end recommends, known before the login
  ServerInfo serverInfo;    // the server that the player has chosen
  std::map<i64, ServerInfo> serverList;
  List serverListIndex;  // the ids of the servers to show, the highest first
  std::vector<MyRole> myServerList;

  /// isInScene: the player is in the game world. isRelogin: they were there before, or another account takes over. autoLogin: the client
  /// logs in by itself, after a lost connection or on the way back from a cross server.
  bool isInScene = false, isRelogin = false, autoLogin = false;

 private:
  double offset = 0;  // the server's time minus this device's
  bool knowsTime = false;
  Calendar calendar;
  i64 crossServer = 0;
  std::optional<SwitchTicket> ticket;
};
