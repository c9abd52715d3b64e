/*
 * Answers HTTP requests through a handler and can spoil chosen answers on purpose, to show how a
 * client copes with a bad network. One thread accepts connections and starts another for each,
 * which reads one request, logs its address, looks for a planned fault, sends the answer and
 * closes. The log and the planned faults are shared between these threads and the callers, under
 * one mutex. The destructor waits until all of the threads have finished.
 */
#include "localserver/httpserver.h"

#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <charconv>

#include "core/web/url.h"

static constexpr size_t mostHeader = 64 << 10, mostBody = 64 << 20;  // bytes
static constexpr std::string_view blankLine = "\r\n\r\n";            // stands between a header and its body

HttpServer::HttpServer(Handler handler, int port) : handler(std::move(handler)), listener(port), thread([this] { accept(); }) {}
HttpServer::~HttpServer() {
  // Must be set before the shutdown, which wakes the blocked accept4(): the loop in accept() then
  // sees it and ends.
  ending = true;
  ::shutdown(listener.getSocket(), SHUT_RDWR);
  // Joined before serving is checked, so that no new connection can raise the count afterwards.
  // The detached threads use this object until they lower it.
  thread.join();
  while (serving) std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

void HttpServer::failNext(std::string part, Fault fault, int times) {
  std::lock_guard lock(mutex);
  failing.push_back({std::move(part), fault, times});
}
void HttpServer::recover() {
  std::lock_guard lock(mutex);
  failing.clear();
}
std::vector<std::string> HttpServer::takeLog() {
  std::lock_guard lock(mutex);
  return std::exchange(log, {});
}
// The caller must hold the mutex. The earliest entry that fits and has times left wins, and one
// request uses up one of its times. Spent entries stay in the list without effect until recover().
std::optional<Fault> HttpServer::takeFault(const std::string& address) {
  for (auto& f : failing)
    if (f.times > 0 && address.find(f.part) != address.npos) {
      --f.times;
      return f.fault;
    }
  return {};
}

void HttpServer::accept() {
  while (!ending) {
    const int connection = ::accept4(listener.getSocket(), nullptr, nullptr, SOCK_CLOEXEC);
    if (connection < 0) continue;
    // Counted here and not in the new thread, or the destructor could find 0 before that thread
    // has begun.
    ++serving;
    std::thread([this, connection] {
      serve(connection);
      ::close(connection);
      --serving;
    }).detach();
  }
}

namespace {
/// Reads until `enough` says so; false when the other side ends first, sends too much or falls silent.
template <class F> bool readUntil(int connection, std::string& in, size_t most, const std::atomic<bool>& ending, F&& enough) {
  constexpr int wait = 100, mostWaits = 100;  // wait: in milliseconds
  char piece[16384];
  int silent = 0;  // how many waits have brought nothing since the last piece
  // Asks before reading, so a body that arrived together with its header needs no further bytes.
  while (!enough()) {
    pollfd waiting{connection, POLLIN, 0};
    if (::poll(&waiting, 1, wait) == 0) {
      ++silent;
      // Gives up after about ten seconds of silence, 100 waits of 100 ms, or at the next silent
      // wait once the server is ending.
      if (ending || silent > mostWaits) return false;
      continue;
    }
    const ssize_t n = ::recv(connection, piece, sizeof piece, 0);
    // Checks the size before appending, so the text never grows beyond the limit.
    if (n <= 0 || in.size() + size_t(n) > most) return false;
    in.append(piece, size_t(n));
    silent = 0;
  }
  return true;
}
std::string header(std::string_view head, std::string_view name) {  // name: in lower case
  // Starts at the first line end and so skips the request line. The last line end leads to an
  // empty line, which has no colon and matches nothing.
  for (size_t at = head.find("\r\n"); at != head.npos; at = head.find("\r\n", at)) {
    at += 2;
    const auto line = head.substr(at, head.find("\r\n", at) - at);
    const size_t colon = line.find(':');
    // Comparing the colon's place with the name's length rules out most lines cheaply: in
    // "Content-Length: 12" it stands at 14, the length of the name.
    if (colon != name.size() || !std::ranges::equal(line.substr(0, colon), name, {}, [](char c) { return std::tolower(c); })) continue;
    // A value of nothing but spaces gives npos, which min() turns into the line's end and so into
    // an empty text.
    return std::string(line.substr(std::min(line.find_first_not_of(' ', colon + 1), line.size())));
  }
  return {};
}
/// The address in a head that begins with "GET /address HTTP/1.1"; empty if it begins differently.
std::string addressIn(const std::string& head) {
  const size_t first = head.find(' ');
  const size_t second = head.find(' ', first + 1);
  // Without any space, first + 1 wraps round to 0 and second is npos, so this returns before head
  // is indexed. For "GET /a HTTP/1.1" the spaces are at 3 and 6, which gives "/a".
  if (second >= head.find("\r\n") || head[first + 1] != '/') return {};
  return head.substr(first + 1, second - first - 1);
}
/// The answer as it is sent, already with the damage that some faults do.
std::string bytesOf(const WebResponse& response, std::optional<Fault> fault) {
  // Content-Length is that of the whole body even if half is cut off below, so the client can tell
  // that bytes are missing.
  std::string bytes = text("HTTP/1.1 %s %s\r\nContent-Length: %s\r\nConnection: close\r\n", response.status,
                           response.status == 200 ? "OK" : "Failed", response.body.size());
  if (!response.location.empty()) bytes += text("Location: %s\r\n", response.location);
  bytes += "\r\n";
  const size_t middleOfBody = bytes.size() + response.body.size() / 2;
  bytes += response.body;
  // Changes one bit and keeps the length, so only a look at the content reveals it. An empty body
  // has no byte to change.
  if (fault == Fault::Corrupt && !response.body.empty()) bytes[middleOfBody] ^= 1;
  if (fault == Fault::Cut || fault == Fault::Stall) bytes.resize(middleOfBody);
  return bytes;
}
}  // namespace

void HttpServer::serve(int connection) {
  std::string in;
  const auto hasHead = [&] { return in.find(blankLine) != in.npos; };
  if (!readUntil(connection, in, mostHeader, ending, hasHead)) return;
  const size_t headEnds = in.find(blankLine);
  const size_t bodyBegins = headEnds + blankLine.size();
  const std::string head = in.substr(0, headEnds + 2);  // with the end of its last line
  const std::string length = header(head, "content-length");
  // Stays 0 if the header is missing or holds no number; the request then counts as one without a
  // body.
  size_t bodySize = 0;
  std::from_chars(length.data(), length.data() + length.size(), bodySize);
  // A client that sends this header may hold its body back until it gets the go-ahead.
  if (header(head, "expect") == "100-continue") {
    constexpr std::string_view goOn = "HTTP/1.1 100 Continue\r\n\r\n";
    ::send(connection, goOn.data(), goOn.size(), MSG_NOSIGNAL);
  }
  const auto hasBody = [&] { return in.size() >= bodyBegins + bodySize; };
  if (bodySize > mostBody || !readUntil(connection, in, bodyBegins + mostBody, ending, hasBody)) return;

  const std::string address = addressIn(head);
  // Comes before the log and the faults, so a malformed request appears in neither and uses up no
  // planned fault.
  if (address.empty()) return answer(connection, {400}, {});
  // Without a question mark this is the whole length. "/list?x=1" gives the path "/list" and the
  // query "x=1", which is passed on undecoded.
  const size_t mark = std::min(address.find('?'), address.size());
  const WebRequest request{.method = head.substr(0, head.find(' ')),
                           .path = Url::urlDecode(address.substr(0, mark)),
                           .query = mark < address.size() ? address.substr(mark + 1) : "",
                           .body = in.substr(bodyBegins, bodySize)};
  // Held while the handler runs, so handlers run one at a time. It is released before sending, or
  // one slow client would hold up the others.
  std::unique_lock lock(mutex);
  log.push_back(address);
  const auto fault = takeFault(address);
  // Leaves without sending a byte; the thread in accept() then closes the connection.
  if (fault == Fault::Refuse) return;
  const WebResponse response = responseTo(request, fault);
  lock.unlock();
  answer(connection, response, fault);
}
// Failure and Page replace the handler's answer, and the handler isn't called. Page comes with
// status 200, like a sign-in page of a public network, so the status alone doesn't give it away.
WebResponse HttpServer::responseTo(const WebRequest& request, std::optional<Fault> fault) {
  if (fault == Fault::Failure) return {500};
  if (fault == Fault::Page) return {200, "<!doctype html><html><body>Please sign in to use this network</body></html>"};
  return handler(request);
}

void HttpServer::answer(int connection, const WebResponse& response, std::optional<Fault> fault) {
  // Only a stalled answer goes on from here: half of the body is out, and the connection stays
  // open for up to a minute, 600 pauses of 100 ms. The other answers return at once and are
  // closed.
  if (!send(connection, bytesOf(response, fault)) || fault != Fault::Stall) return;
  constexpr int aMinute = 600;  // pauses of a tenth of a second
  for (int i = 0; i < aMinute && !ending; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(100));
}
bool HttpServer::send(int connection, std::string_view bytes) {
  constexpr int piecesPerSecond = 50;  // at a limited speed
  while (!bytes.empty() && !ending) {
    // A speed of 1000 gives 20 bytes every 20 ms. Below 50 the division gives 0, so at least one
    // byte is sent to make progress.
    const size_t piece = speed ? size_t(std::max<i64>(speed / piecesPerSecond, 1)) : bytes.size();
    const ssize_t sent = ::send(connection, bytes.data(), std::min(piece, bytes.size()), MSG_NOSIGNAL);
    if (sent <= 0) return false;
    bytes.remove_prefix(size_t(sent));
    if (speed) std::this_thread::sleep_for(std::chrono::milliseconds(1000 / piecesPerSecond));
  }
  return true;
}
