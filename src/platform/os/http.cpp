/*
 * Runs HTTP requests through libcurl and hands each answer to its sender on the main thread.
 * Requests::send() wraps the request in a Call, keeps it in `running` and adds it to the Transfers
 * for short calls. take() then gathers the body, and end() completes the answer and posts
 * `answered` to the main queue.
 */
#include "platform/os/http.h"

#include "base/parts.h"
#include "platform/os/transfers.h"

static const Service<Http> service{Life::Process, 10, [](Run& run) { run.add<Http>(the<MainQueue>()); }};

namespace {
class Call : public Transfer {
 public:
  Call(HttpRequest asked, MainQueue& queue) : request(std::move(asked)), queue(queue) {}
  HttpAnswer answer;
  std::function<void()> answered;  // called on the main thread

 private:
  bool begin() override {
    setUrl(request.url);
    // A redirect must not make the client send a login's token without encryption.
    if (request.url.starts_with("https:")) set(CURLOPT_REDIR_PROTOCOLS_STR, "https");
    set(CURLOPT_TIMEOUT_MS, long(request.timeout * 1000));
    set(
        CURLOPT_WRITEFUNCTION,
        +[](char* bytes, size_t, size_t count, void* self) { return static_cast<Call*>(self)->take({bytes, count}); });
    set(CURLOPT_WRITEDATA, static_cast<void*>(this));
    if (!request.partFile.empty()) {
      form.reset(curl_mime_init(easy));
      auto* part = curl_mime_addpart(form.get());
      curl_mime_name(part, request.partName.c_str());
      curl_mime_filedata(part, request.partFile.c_str());
      set(CURLOPT_MIMEPOST, form.get());
    } else if (request.body) {
      set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body->size()));
      set(CURLOPT_POSTFIELDS, request.body->data());
    }
    return true;
  }
  size_t take(std::string_view bytes) {
    // Checked before the bytes are added, so the body never outgrows `longest`; one of exactly
    // that size still passes.
    if (dropped || answer.body.size() + bytes.size() > request.longest) return 0;  // ends the transfer, as it takes less than has come
    answer.body += bytes;
    return bytes.size();
  }
  void end(const char* error) override {
    // An error throws away what has come so far, so status 0 never goes with half a body.
    if (error)
      answer = {.status = 0, .body = {}, .error = error};
    else
      answer.status = status();
    queue.post(answered);
  }
  // libcurl reads the body from here without a copy, so it must stay unchanged until the transfer
  // ends.
  HttpRequest request;
  MainQueue& queue;
  struct Free {
    void operator()(curl_mime* m) { curl_mime_free(m); }
  };
  std::unique_ptr<curl_mime, Free> form;
};
}  // namespace

Http::Http(MainQueue& queue) : queue(queue) {
  curl_global_init(CURL_GLOBAL_DEFAULT);
  constexpr size_t callsAtOnce = 16, filesAtOnce = 6;
  calls = std::make_unique<Transfers>(callsAtOnce);
  files = std::make_unique<Transfers>(filesAtOnce);
}
Http::~Http() {
  // Both go before the global cleanup, as their transfers use libcurl.
  calls.reset();
  files.reset();
  curl_global_cleanup();
}

void Requests::send(HttpRequest request, Answered answered) {
  auto& http = the<Http>();
  const auto call = std::make_shared<Call>(std::move(request), http.queue);
  running[++serial] = call;
  // The Call stores this function, so it is held weakly: a shared pointer would keep both alive
  // forever.
  call->answered = [this, id = serial, answered = std::move(answered), call = std::weak_ptr(call)] {
    const auto ended = call.lock();
    // After cancel() the Requests may be gone, so this comes before any use of its members.
    if (!ended || ended->dropped) return;
    running.erase(id);
    if (answered) answered(ended->answer);
  };
  http.calls->add(call);
}
void Requests::cancel() {
  if (running.empty()) return;
  for (auto& [id, call] : running) call->dropped = true;
  if (auto* http = maybe<Http>()) http->calls->wake();
  running.clear();
}
