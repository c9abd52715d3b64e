#pragma once
#include "platform/os/mainqueue.h"

struct HttpRequest {
  std::string url{};
  std::optional<std::string> body{};  // makes the request a POST
  std::string partName{};             // to post a file as part of a form: the part's name
  std::string partFile{};             // the path of that file
  double timeout = 30;                // seconds for the whole exchange
  size_t longest = size_t(32) << 20;  // bytes: a longer answer is an error
};
struct HttpAnswer {
  int status = 0;  // 0: no answer has come, and `error` says why
  std::string body, error;
};

/// Sends requests on threads of its own. Their answers reach the main thread through its queue.
class Http {
 public:
  explicit Http(MainQueue& queue);
  ~Http();

 private:
  friend class Requests;
  friend class Downloader;
  MainQueue& queue;
  std::unique_ptr<class Transfers> calls, files;  // kept apart, so that a long download never holds back a short call
};

/// The requests of one owner. Its destructor cancels those that are still open: their `answered` is never called.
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
