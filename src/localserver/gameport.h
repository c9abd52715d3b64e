#pragma once
#include "localserver/gameserver.h"
#include "localserver/listener.h"

/// The game server on the loopback address, for clients in other processes. Everything happens in update().
class GamePort {
 public:
  explicit GamePort(GameServer& server, int port = 0);  // port 0: any free one
  ~GamePort();
  int getPort() const { return listener.getPort(); }
  void update(int milliseconds);  // waits at most that long for something to happen

 private:
  struct Guest {
    int socket;
    Session* session;
    std::string unread, unsent;  // bytes from the client, and for it
    bool gone = false;
  };
  void acceptGuest();
  void receiveFrom(Guest& guest);
  void sendTo(Guest& guest);
  GameServer& server;
  Listener listener;
  std::vector<std::unique_ptr<Guest>> guests;
};
