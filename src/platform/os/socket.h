#pragma once
#include "platform/os/mainqueue.h"

/// The connection to a game server, which sends and receives whole messages. Its reports come on the main thread, never while it is being
/// called.
class GameSocket {
 public:
  enum Code : int {
    Arrived = 0,          // a message has come; the report holds its bytes
    Closed = 9000,        // the connection is gone; if the server has sent nonsense, the report says what was wrong with it
    TimedOut = 9001,      // the server can't be reached, or has sent nothing for too long
    ConnectEnded = 9003,  // the attempt to connect is over: getConnected() says whether it has succeeded, and the report why not
  };
  using Report = std::function<void(int code, std::string_view message)>;
  virtual ~GameSocket() = default;
  virtual void connect(const std::string& host, i64 port) = 0;  // ends the former connection, if there is one
  virtual void disconnect() = 0;                                // reports nothing
  virtual bool getConnected() const = 0;
  virtual void send(std::string message) = 0;
  // Seconds between two signs of life, and seconds of silence after which the connection counts as lost.
  virtual void setHeart(double interval, double timeout) = 0;
};

/// Opens the client's connection. Programs and tests that bring their own server put another function here.
struct Dialler {
  std::function<std::unique_ptr<GameSocket>(GameSocket::Report)> open;
};
std::unique_ptr<GameSocket> openTcpSocket(MainQueue& queue, GameSocket::Report report);

/// How messages travel on a stream: the length in four bytes, the lowest first, then the message. An empty message is a sign of life, which
/// the server answers by another one. If the server is silent for too long, it counts as gone.
namespace frames {
constexpr size_t longest = 4 << 20;
std::string pack(std::string_view message);
/// Takes the next whole message off the front of what has arrived. Throws if the bytes can't be a message.
std::optional<std::string> take(std::string& arrived);
}  // namespace frames
