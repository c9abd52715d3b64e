#pragma once
#include <atomic>
#include <mutex>
#include <thread>

#include "base/base.h"
#include "localserver/listener.h"

struct WebRequest {
  std::string method, path, query, body;
};
struct WebResponse {
  int status = 200;
  std::string body{}, location{};  // location: the new address of a page that has moved
};

/// Faults that a test can choose for an answer.
enum class Fault {
  Refuse,   // the connection closes without an answer
  Failure,  // status 500
  Page,     // somebody else answers, such as the login page of a hotel's network
  Cut,      // the connection closes after half of the answer
  Corrupt,  // one byte is wrong
  Stall,    // after half of the answer, nothing more comes, but the connection stays open for a minute
};

/// A small HTTP server on the loopback address. Each exchange has a thread, but the handler runs in only one of them at a time.
class HttpServer {
 public:
  using Handler = std::function<WebResponse(const WebRequest&)>;
  explicit HttpServer(Handler handler, int port = 0);  // port 0: any free one
  ~HttpServer();
  int getPort() const { return listener.getPort(); }
  std::string getUrl() const { return text("http://127.0.0.1:%s", getPort()); }

  /// The next `times` answers to addresses that contain this text go wrong.
  void failNext(std::string part, Fault fault, int times = 1);
  void recover();                                                // from now on no answer goes wrong
  void setSpeed(i64 bytesPerSecond) { speed = bytesPerSecond; }  // for each answer; 0: no limit
  std::vector<std::string> takeLog();                            // the addresses asked for since the last call, in their order

 private:
  struct Failing {
    std::string part;
    Fault fault;
    int times;
  };
  void accept();
  void serve(int connection);
  WebResponse responseTo(const WebRequest& request, std::optional<Fault> fault);
  void answer(int connection, const WebResponse& response, std::optional<Fault> fault);
  bool send(int connection, std::string_view bytes);           // at the limited speed, if there is one; false if the connection was lost
  std::optional<Fault> takeFault(const std::string& address);  // the fault for the next answer; it is used up by that
  Handler handler;
  Listener listener;
  std::mutex mutex;
  std::vector<Failing> failing;
  std::vector<std::string> log;
  std::atomic<i64> speed = 0;
  std::atomic<bool> ending = false;
  std::atomic<int> serving = 0;
  std::thread thread;
};
