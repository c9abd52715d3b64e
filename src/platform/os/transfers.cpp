#include "platform/os/transfers.h"

Transfer::Transfer() : easy(curl_easy_init()) {
  if (!easy) throw Error("libcurl can't be started");
  set(CURLOPT_ERRORBUFFER, details);
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_QUICK_EXIT, 1L);  // otherwise the end of a transfer would wait for a silent name server, and all others with it
  set(CURLOPT_PROTOCOLS_STR, "http,https");
  set(CURLOPT_CONNECTTIMEOUT, 10L);
  set(CURLOPT_USERAGENT, "client/1.0");  // many servers refuse requests without one
  set(CURLOPT_FOLLOWLOCATION, 1L);
  set(CURLOPT_MAXREDIRS, 5L);
  // A page that has moved is asked with the same form. Without this option, curl would leave the form out.
  set(CURLOPT_POSTREDIR, long(CURL_REDIR_POST_301 | CURL_REDIR_POST_302));
}
Transfer::~Transfer() { curl_easy_cleanup(easy); }
/// Servers on this machine are reached without the proxy that the environment may name: the proxy would look for them on its own machine.
void Transfer::setUrl(const std::string& url) {
  set(CURLOPT_URL, url.c_str());
  if (url.starts_with("http://127.0.0.1:")) set(CURLOPT_PROXY, "");
}
int Transfer::status() const {
  long code = 0;
  curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &code);
  return int(code);
}

Transfers::Transfers(size_t atOnce) : atOnce(atOnce), multi(curl_multi_init()) {
#if LIBCURL_VERSION_NUM >= 0x081400
  curl_multi_setopt(multi, CURLMOPT_QUICK_EXIT, 1L);  // newer versions of curl take this option here, older ones for each transfer
#endif
}
Transfers::~Transfers() {
  ending = true;
  wake();
  if (thread.joinable()) thread.join();
  for (auto& t : running) curl_multi_remove_handle(multi, t->easy);
  running.clear();
  curl_multi_cleanup(multi);
}
void Transfers::add(std::shared_ptr<Transfer> transfer) {
  {
    std::lock_guard lock(mutex);
    added.push_back(std::move(transfer));
  }
  if (!thread.joinable()) thread = std::thread([this] { loop(); });
  wake();
}

void Transfers::loop() {
  while (!ending) {
    {
      std::lock_guard lock(mutex);
      waiting.insert(waiting.end(), std::make_move_iterator(added.begin()), std::make_move_iterator(added.end()));
      added.clear();
    }
    removeDropped();  // before new transfers begin, which may write to the same file as a dropped one
    beginWaiting();
    for (auto& t : running) t->tune();
    int active = 0;
    curl_multi_perform(multi, &active);
    endFinished();
    const bool canBeginMore = !waiting.empty() && running.size() < atOnce;
    const int longest = canBeginMore ? 0 : 1000;  // milliseconds; the wait also ends when bytes come, and by wake()
    curl_multi_poll(multi, nullptr, 0, longest, nullptr);
  }
}
void Transfers::removeDropped() {
  std::erase_if(waiting, [](auto& t) { return t->dropped.load(); });
  std::erase_if(running, [this](auto& t) {
    if (!t->dropped) return false;
    curl_multi_remove_handle(multi, t->easy);
    return true;
  });
}
void Transfers::beginWaiting() {
  size_t taken = 0;
  for (; taken < waiting.size() && running.size() < atOnce; ++taken) {
    auto& t = waiting[taken];
    if (!t->begin()) continue;
    curl_multi_add_handle(multi, t->easy);
    running.push_back(t);
  }
  waiting.erase(waiting.begin(), waiting.begin() + std::ptrdiff_t(taken));
}
void Transfers::endFinished() {
  int messagesLeft = 0;
  while (const CURLMsg* message = curl_multi_info_read(multi, &messagesLeft)) {
    if (message->msg != CURLMSG_DONE) continue;
    const auto result = message->data.result;
    const auto at = std::ranges::find(running, message->easy_handle, [](auto& t) { return t->easy; });
    const auto transfer = *at;
    curl_multi_remove_handle(multi, transfer->easy);
    running.erase(at);
    if (transfer->dropped) continue;
    const char* error = transfer->details[0] ? transfer->details : curl_easy_strerror(result);
    transfer->end(result == CURLE_OK ? nullptr : error);
  }
}
