#pragma once
#include <limits>

#include "localserver/gameserver.h"
#include "platform/os/socket.h"

/// A connection to a server in the same process. Messages take the way over the main thread's queue, so each arrives a frame later.
class LocalSocket : public GameSocket {
 public:
  LocalSocket(GameServer& server, Report report) : server(server), report(std::move(report)) {}
  ~LocalSocket() override { disconnect(); }
  void connect(const std::string& host, i64 port) override;
  void disconnect() override;
  bool getConnected() const override { return session; }
  void send(std::string message) override;
  void setHeart(double, double) override {}
  void cut();     // ends the connection, as if the network had failed for a moment
  void unplug();  // until plugIn(), the server can't be reached
  void plugIn() { plugged = true; }
  /// How many messages arrive in one frame. Across a real network, those that follow a login take several frames.
  int atOnce = std::numeric_limits<int>::max();

 private:
  void later(std::function<void()> fn, int frames = 0);
  GameServer& server;
  Report report;
  Session* session = nullptr;
  bool plugged = true;
  int arriving = 0;                                        // messages that are on their way to the client
  std::shared_ptr<char> token = std::make_shared<char>();  // replaced when the connection ends, so that calls under way are dropped
};
