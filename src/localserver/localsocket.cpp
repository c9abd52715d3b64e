#include "localserver/localsocket.h"

/// Calls fn some frames later, unless its connection has ended by then.
void LocalSocket::later(std::function<void()> fn, int frames) {
  the<MainQueue>().post([this, fn = std::move(fn), frames, alive = std::weak_ptr(token)] {
    if (alive.expired()) return;
    if (frames)
      later(fn, frames - 1);
    else
      fn();
  });
}
void LocalSocket::connect(const std::string&, i64) {
  disconnect();
  if (plugged)
    session = &server.connect([this](MsgId id, Bytes bytes) {
      const auto arrive = [this, message = codec::seal(id, bytes)] {
        --arriving;
        report(Arrived, message);
      };
      const int frames = arriving / atOnce;  // only `atOnce` messages arrive in a frame: the others come some frames later
      ++arriving;
      later(arrive, frames);
    });
  later([this] { report(ConnectEnded, {}); });
}
void LocalSocket::disconnect() {
  token = std::make_shared<char>();  // later() drops the calls that began with the former one
  arriving = 0;
  if (auto* s = std::exchange(session, nullptr)) server.leave(*s);
}
void LocalSocket::cut() {
  disconnect();
  later([this] { report(Closed, {}); });
}
void LocalSocket::unplug() {
  plugged = false;
  cut();
}
void LocalSocket::send(std::string message) {
  if (!session) return;
  later([this, message = std::move(message)] {
    const auto [id, bytes] = codec::unseal(message);
    server.received(*session, id, bytes);
  });
}
