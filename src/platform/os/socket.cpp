#include "platform/os/socket.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstring>
#include <thread>

std::string frames::pack(std::string_view message) {
  const auto size = std::uint32_t(message.size());
  std::string out(sizeof size + message.size(), 0);
  std::memcpy(out.data(), &size, sizeof size);
  std::memcpy(out.data() + sizeof size, message.data(), message.size());
  return out;
}
std::optional<std::string> frames::take(std::string& arrived) {
  std::uint32_t size;
  if (arrived.size() < sizeof size) return {};
  std::memcpy(&size, arrived.data(), sizeof size);
  if (size > longest) throw Error(text("a message has %s bytes, but the limit is %s", size, longest));
  if (arrived.size() < sizeof size + size) return {};
  std::string message = arrived.substr(sizeof size, size);
  arrived.erase(0, sizeof size + size);
  return message;
}

namespace {
using Time = std::chrono::steady_clock;

/// An attempt to connect, and the connection that it leads to. It has a thread of its own, and may outlive the socket that has begun it.
class Line : public std::enable_shared_from_this<Line> {
 public:
  Line(MainQueue& queue, GameSocket::Report report, double interval, double timeout)
      : queue(queue), report(std::move(report)), interval(interval), timeout(timeout), wake(::eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {}
  ~Line() { ::close(wake); }

  void start(std::string host, i64 port) {
    std::thread([me = shared_from_this(), host = std::move(host), port] { me->run(host, port); }).detach();
  }
  void send(std::string message) {
    std::lock_guard lock(mutex);
    outgoing += frames::pack(message);
    wakeThread();
  }
  void drop() {  // from here on it neither reports nor touches the queue
    std::lock_guard lock(mutex);
    dropped = true;
    wakeThread();
  }
  std::atomic<bool> connected = false;

 private:
  void wakeThread() {
    const std::uint64_t one = 1;
    // This fails only if the thread has been woken already.
    [[maybe_unused]] const auto written = ::write(wake, &one, sizeof one);
  }
  void reportLater(int code, std::string message = {}) {  // the main thread calls `report`
    std::lock_guard lock(mutex);
    if (!dropped)
      queue.post([me = shared_from_this(), code, message = std::move(message)] {
        if (!me->dropped) me->report(code, message);
      });
  }
  void run(const std::string& host, i64 port) {
    const int socket = connectTo(host, port);
    connected = socket >= 0;
    if (!connected && hasTimedOut) reportLater(GameSocket::TimedOut);
    reportLater(GameSocket::ConnectEnded, connected ? "" : connectError);
    if (socket < 0) return;
    const int end = talk(socket);
    connected = false;
    ::close(socket);
    reportLater(end, serverFault);
  }
  /// Tries the host's addresses one after the other. Returns the connected socket, or -1.
  int connectTo(const std::string& host, i64 port) {
    addrinfo want{};
    addrinfo* found = nullptr;
    want.ai_socktype = SOCK_STREAM;
    if (const int problem = ::getaddrinfo(host.c_str(), std::to_string(port).c_str(), &want, &found)) {
      connectError = ::gai_strerror(problem);
      return -1;
    }
    int socket = -1;
    for (auto* a = found; a && socket < 0 && !dropped; a = a->ai_next) socket = connectTo(*a);
    ::freeaddrinfo(found);
    return socket;
  }
  int connectTo(const addrinfo& a) {
    const int socket = ::socket(a.ai_family, a.ai_socktype | SOCK_NONBLOCK | SOCK_CLOEXEC, a.ai_protocol);
    if (socket < 0) return -1;
    const int on = 1;
    ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    if (::connect(socket, a.ai_addr, a.ai_addrlen) == 0) return socket;
    // An address may lead nowhere, so the next one is tried soon. But the system lists IPv6 after IPv4 only where IPv6 doesn't work.
    const bool nextMayWork = a.ai_next && (a.ai_family == AF_INET6 || a.ai_next->ai_family == AF_INET);
    const int patience = nextMayWork ? 2000 : 10000;  // milliseconds
    const int problem = awaitConnection(socket, patience);
    if (!problem && !dropped) return socket;
    connectError += text("%s%s", connectError.empty() ? "" : ", ", std::strerror(problem));
    ::close(socket);
    return -1;
  }
  /// To be called right after connect(), whose errno says whether there is anything to wait for. Returns the number of the error; 0 if
  /// there is none, or if drop() has ended the wait.
  int awaitConnection(int socket, int milliseconds) {
    hasTimedOut = false;
    if (errno != EINPROGRESS) return errno;
    pollfd watched[] = {{socket, POLLOUT, 0}, {wake, POLLIN, 0}};
    const int answered = ::poll(watched, 2, milliseconds);
    if (answered < 0) return errno;
    hasTimedOut = answered == 0;
    if (hasTimedOut) return ETIMEDOUT;
    int problem = 0;
    socklen_t size = sizeof problem;
    ::getsockopt(socket, SOL_SOCKET, SO_ERROR, &problem, &size);
    return problem;
  }

  /// Sends and receives until the connection ends. Returns the code that says why it has ended.
  int talk(int socket) {
    const auto since = [](Time::time_point t) { return std::chrono::duration<double>(Time::now() - t).count(); };
    auto lastRound = Time::now();
    auto lastSignOfLife = lastRound;
    double silence = 0;  // seconds without a byte from the server; time in which the computer slept doesn't count
    std::string arrived, leaving;
    while (!dropped) {
      silence += std::min(since(lastRound), 1.);
      lastRound = Time::now();
      if (silence >= timeout) return GameSocket::TimedOut;

      if (since(lastSignOfLife) >= interval) {
        lastSignOfLife = Time::now();
        leaving += frames::pack("");
      }
      if (!sendWaiting(socket, leaving)) return GameSocket::Closed;

      const auto wanted = short(leaving.empty() ? POLLIN : POLLIN | POLLOUT);
      pollfd watched[] = {{socket, wanted, 0}, {wake, POLLIN, 0}};
      const pollfd& server = watched[0];
      const pollfd& woken = watched[1];
      ::poll(watched, 2, 200);
      std::uint64_t ignored;
      if (woken.revents && ::read(wake, &ignored, sizeof ignored) < 0) return GameSocket::Closed;
      if (!server.revents) continue;

      char buffer[16384];
      const auto n = ::recv(socket, buffer, sizeof buffer, 0);
      if (n == 0 || (n < 0 && errno != EAGAIN)) return GameSocket::Closed;
      if (n > 0) {
        silence = 0;
        arrived.append(buffer, size_t(n));
      }
      if (!reportMessages(arrived)) return GameSocket::Closed;
    }
    return GameSocket::Closed;
  }
  /// Adds what the main thread wants to send to `leaving`, and sends as much of it as the network takes now. False if the connection has
  /// ended.
  bool sendWaiting(int socket, std::string& leaving) {
    {
      std::lock_guard lock(mutex);
      leaving += std::exchange(outgoing, {});
    }
    if (leaving.empty()) return true;
    const auto sent = ::send(socket, leaving.data(), leaving.size(), MSG_NOSIGNAL);
    if (sent <= 0) return errno == EAGAIN;
    leaving.erase(0, size_t(sent));
    return true;
  }
  /// Reports each whole message that has arrived. False if the server has sent nonsense: it isn't known then where the next message begins.
  bool reportMessages(std::string& arrived) {
    try {
      while (auto message = frames::take(arrived))
        if (!message->empty()) reportLater(GameSocket::Arrived, std::move(*message));
      return true;
    } catch (const Error& e) {
      serverFault = e.what();
      return false;
    }
  }

  MainQueue& queue;
  const GameSocket::Report report;
  const double interval, timeout;  // as in GameSocket::setHeart()
  const int wake;                  // a file to which other threads write, so that this one ends its wait
  std::atomic<bool> dropped = false;
  bool hasTimedOut = false;  // whether the attempt to connect has failed because nobody answered
  std::mutex mutex;
  std::string outgoing;      // bytes to send, added by the main thread
  std::string connectError;  // why the attempt to connect has failed, for each address
  std::string serverFault;   // what was wrong with the server's bytes; empty if nothing was
};

class TcpSocket : public GameSocket {
 public:
  TcpSocket(MainQueue& queue, Report report) : queue(queue), report(std::move(report)) {}
  ~TcpSocket() override { disconnect(); }
  void connect(const std::string& host, i64 port) override {
    disconnect();
    line = std::make_shared<Line>(queue, report, interval, timeout);
    line->start(host, port);
  }
  void disconnect() override {
    if (line) line->drop();
    line.reset();
  }
  bool getConnected() const override { return line && line->connected; }
  void send(std::string message) override {
    if (line) line->send(std::move(message));
  }
  void setHeart(double i, double t) override {
    interval = i;
    timeout = t;
  }

 private:
  MainQueue& queue;
  Report report;
  double interval = 5, timeout = 30;
  std::shared_ptr<Line> line;
};
}  // namespace

std::unique_ptr<GameSocket> openTcpSocket(MainQueue& queue, GameSocket::Report report) {
  return std::make_unique<TcpSocket>(queue, std::move(report));
}
