#pragma once
#include "core/data/json.h"
#include "localserver/httpserver.h"

/// A small web back-end: which server to play on, who the player is, orders, notices, voices, and what clients report.
class WebBackend {
 public:
  struct Server {
    i64 id = 1;
    std::string name = "本地", host = "127.0.0.1";
    i64 port = 0;
    std::string version = "1";
    bool recommended = true, open = true;
  };
  struct Role {
    i64 server = 1;
    std::string player_name;
    i64 level = 1, sex = 1, profession = 1, last_update_time = 0;
  };
  using Fields = std::map<std::string, std::string>;
  struct Call {
    std::string path;
    Fields fields;
  };

  explicit WebBackend(std::vector<std::string> keys, int port = 0);  // keys: those that calls may be signed with
  std::string getUrl() const { return http.getUrl(); }
  HttpServer& server() { return http; }

  void setServers(std::vector<Server> all);
  void setRoles(std::function<std::vector<Role>(const std::string& account)> of);  // called for each server list, on the server's threads
  /// The next `times` answers to this path, instead of the usual ones.
  void answerNext(std::string path, std::string body, int times = 1);
  std::vector<Call> takeCalls(std::string_view path);                    // the correctly signed calls since the last time
  bool isToken(std::string_view account, std::string_view token) const;  // whether this is the account's token

 private:
  struct Planned {
    std::string path, body;
    int times;
  };
  WebResponse handle(const WebRequest& request);
  std::string answer(const std::string& path, const Fields& fields);
  WebResponse voice(const WebRequest& request);
  Json recommendedServer(i64 wanted) const;
  std::string serverList(const std::string& account) const;
  Json login(const Fields& fields);
  std::string tokenOf(std::string_view account) const;
  std::vector<std::string> keys;
  std::mutex mutex;
  std::vector<Server> servers{{}};
  std::function<std::vector<Role>(const std::string& account)> rolesOf;
  std::vector<Planned> planned;
  std::vector<Call> calls;
  std::map<std::string, std::string> voices;
  HttpServer http;
};
