#pragma once
#include "platform/os/mainqueue.h"

/// The line to a game server: whole messages out and in. Whatever it reports comes on the main thread, never inside a call.
class GameSocket {
 public:
  enum Code : int {
    Arrived = 0,          // a message, its bytes beside it
    Closed = 9000,        // the line is gone; beside it the nonsense that has ended it, if any
    TimedOut = 9001,      // the server can't be reached, or has not been heard of for too long
    ConnectEnded = 9003,  // the attempt is over: getConnected() tells how
  };
  using Report = std::function<void(int code, std::string_view message)>;
  virtual ~GameSocket() = default;
  virtual void connect(const std::string& host, i64 port) = 0;  // instead of what was
  virtual void disconnect() = 0;                                // reports nothing
  virtual bool getConnected() const = 0;
  virtual void send(std::string message) = 0;
  virtual void setHeart(double interval, double timeout) = 0;  // seconds
};

/// Makes the client's line; programs and tests that bring their own server put another one here.
struct Dialler {
  std::function<std::unique_ptr<GameSocket>(GameSocket::Report)> open;
};
std::unique_ptr<GameSocket> openTcpSocket(MainQueue& queue, GameSocket::Report report);

/// Messages on a stream: the length in four bytes, the lowest first, then the message. One of no length is a sign of life, and gets one
/// back: a server that is silent for too long counts as gone.
namespace frames {
constexpr size_t longest = 4 << 20;
std::string pack(std::string_view message);
/// Takes the next whole message off the front of what has arrived; throws when that can't be one.
std::optional<std::string> take(std::string& arrived);
}  // namespace frames
