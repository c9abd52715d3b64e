#pragma once
#include "base/run.h"

/// A server that the player can choose.
struct ServerInfo {
  i64 sid = 0;
  std::string name{}, ip{};
  i64 port = 0, state = 0;  // state: 3 if the server is closed for maintenance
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
  double getCurServerTime() const;  // the server's time, or this device's until the server has sent its own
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
  /// Servers with few players are merged in time. All moments are in seconds since 1970.
  struct Calendar {
    i64 open = 0;                    // when the server was opened
    i64 mergeCount = 0;              // how many times it was merged with others
    i64 merge = 0;                   // the moment of the last merge; 0: none
    i64 cross = 0;                   // when its cross server began, on which players of several servers meet
    i64 crossMergeCount = 0;         // how many times that cross server was merged with others
    i64 openDay(double now) const;   // 1 on the opening day, and one more after each midnight
    i64 mergeDay(double now) const;  // 1 on the day of the last merge, 0 before any
  };
  const Calendar& getCalendar() const { return calendar; }
  void setCalendar(const Calendar& given) { calendar = given; }

  bool isKuaFu() const { return crossServer != 0; }
  i64 getKuaFuServerID() const { return crossServer; }
  void setKuaFuServerID(i64 id) { crossServer = id; }
  const std::optional<SwitchTicket>& getSwithInfo() const { return ticket; }
  void setSwithInfo(SwitchTicket t) { ticket = std::move(t); }
  void clearSwithInfo() { ticket.reset(); }

  std::string account, token;  // from the back-end's login; the game server checks them
  i64 loginTime = 0;           // when the back-end confirmed the login, in seconds since 1970
  i64 fcm = 0;                 // what the back-end says about the player's age
  i64 is_white = 0;            // 1: the player may also see servers that aren't recommended yet
  std::string ip;              // the address of the game server
  i64 port = 0;
  i64 curServerId = 0;  // the server that the player has chosen
  i64 serverId = 0;     // the server of the last connection, or before that the one that the list offers
  i64 payServerId = 0;  // the player's home server; 0 before the first connection
  /// The player's home server, also while they are on a cross server.
  i64 getPayServer() const { return payServerId ? payServerId : serverId; }
  std::string sdk_user_name;
  ServerInfo g_serverInfo;  // the server that the back-end recommends, known before the login
  ServerInfo serverInfo;    // the server that the player has chosen
  std::map<i64, ServerInfo> serverList;
  List serverListIndex;  // the ids of the servers to show, the highest first
  std::vector<MyRole> myServerList;

  bool isInScene = false;  // whether the player is in the game world
  bool isRelogin = false;  // whether this login follows a lost connection, a change of the server or a change of the account
  bool autoLogin = false;  // whether the client logs in by itself, after a lost connection or on the way back from a cross server

 private:
  double offset = 0;  // the server's time minus this device's
  bool knowsTime = false;
  Calendar calendar;
  i64 crossServer = 0;
  std::optional<SwitchTicket> ticket;
};
