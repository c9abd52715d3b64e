#pragma once

/// A port of this computer that only its own programs can reach.
class Listener {
 public:
  explicit Listener(int port, int flags = 0);  // port 0: any free one; throws if the port is taken
  ~Listener();
  Listener(const Listener&) = delete;
  int getSocket() const { return socket; }
  int getPort() const { return port; }

 private:
  int socket, port;
};
