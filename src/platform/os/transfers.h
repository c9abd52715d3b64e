#pragma once
#include <curl/curl.h>

#include <atomic>
#include <mutex>
#include <thread>

#include "base/base.h"

/// One request to a server and its answer. A thread of Transfers calls its functions. Other threads may only use `dropped` meanwhile.
class Transfer {
 public:
  Transfer();
  virtual ~Transfer();
  virtual bool begin() = 0;                 // sets up the request; false if there is nothing to fetch any more
  virtual void end(const char* error) = 0;  // `error` is null when the whole answer has come; not called once the transfer is dropped
  virtual void tune() {}                    // called now and then while the transfer runs, and may change its speed
  std::atomic<bool> dropped = false;        // set by whoever has asked for the transfer: from then on it must change nothing

 protected:
  template <class V> void set(CURLoption option, V value) { curl_easy_setopt(easy, option, value); }
  void setUrl(const std::string& url);
  int status() const;
  CURL* easy;

 private:
  friend class Transfers;
  char details[CURL_ERROR_SIZE] = {};  // what libcurl says about an error, if it says more than the error's name
};

/// A thread that drives a few transfers at a time, in the order in which they were added.
class Transfers {
 public:
  explicit Transfers(size_t atOnce);
  ~Transfers();
  void add(std::shared_ptr<Transfer> transfer);  // to be called on the main thread
  void wake() { curl_multi_wakeup(multi); }      // to be called after a transfer was dropped

 private:
  void loop();
  void removeDropped();
  void beginWaiting();
  void endFinished();
  size_t atOnce;
  CURLM* multi;
  std::mutex mutex;
  std::vector<std::shared_ptr<Transfer>> added;  // shared with the main thread
  std::vector<std::shared_ptr<Transfer>> waiting, running;
  std::atomic<bool> ending = false;
  std::thread thread;
};
