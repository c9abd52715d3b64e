#pragma once
#include "platform/os/mainqueue.h"

struct HttpRequest {
  std::string url{};
  std::optional<std::string> body{};   // with one it is a POST
  std::string partName{}, partFile{};  // or a POST of this one file as a form's part
  double timeout = 30;                 // seconds for the whole exchange
  size_t longest = size_t(32) << 20;   // a longer answer is none
};
struct HttpAnswer {
  int status = 0;  // 0: no answer at all, `error` says why
  std::string body, error;
};

/// Exchanges run on threads of their own; what comes of them reaches the main thread through its queue.
class Http {
 public:
  explicit Http(MainQueue& queue);
  ~Http();

 private:
  friend class Requests;
  friend class Downloader;
  MainQueue& queue;
  std::unique_ptr<class Transfers> calls, files;  // a long download never holds back a short call
};

/// The requests of one owner: what is still open when it goes is cancelled and never answered.
class Requests {
 public:
  using Answered = std::function<void(const HttpAnswer&)>;
  Requests() = default;
  Requests(const Requests&) = delete;
  ~Requests() { cancel(); }
  void send(HttpRequest request, Answered answered = {});
  void cancel();
  size_t open() const { return running.size(); }

 private:
  std::map<i64, std::shared_ptr<class Transfer>> running;
  i64 serial = 0;
};
