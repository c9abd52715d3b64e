#include "platform/os/downloader.h"

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include "base/run.h"
#include "base/texts.h"
#include "platform/os/files.h"
#include "platform/os/md5.h"
#include "platform/os/transfers.h"
#include "platform/os/walk.h"

struct Downloader::Shared {
  // used by the main thread alone
  std::function<void(const Downloaded&)> ended;
  bool gone = false;  // the Downloader was destroyed
  std::vector<std::weak_ptr<Transfer>> pushed;
  // used by all threads
  std::atomic<i64> speed = 0;    // bytes a second of all files together; 0: no limit
  std::atomic<int> running = 0;  // files that are being loaded
};

/// While a file is being loaded, it is called NAME.PROCESS.part. PROCESS is the client's process number, so that two clients in one folder
/// never write to the same file.
static constexpr std::string_view ending = ".part";
static std::string partOf(const std::filesystem::path& file) { return text("%s.%s%s", file.string(), ::getpid(), ending); }
void Downloader::removeRemains(const std::filesystem::path& folder) {
  std::error_code none;
  std::vector<std::filesystem::path> remains;
  walkFolder(folder, [&](auto& entry) {
    if (entry.path().extension() != ending) return;
    const auto process = toNumber(entry.path().stem().extension().string().erase(0, 1));  // without the dot before it
    const bool isRunning = process && ::kill(pid_t(*process), 0) == 0;                    // signal 0 only asks
    if (!isRunning) remains.push_back(entry.path());
  });
  for (auto& file : remains) std::filesystem::remove(file, none);
}

/// The lower one of two speeds, of which 0 means no limit.
static i64 lowerSpeed(i64 one, i64 other) {
  if (!one) return other;
  if (!other) return one;
  return std::min(one, other);
}

namespace {
class FileTransfer : public Transfer {
 public:
  FileTransfer(Download asked, std::function<void(Downloaded)> report, std::atomic<i64>& speed, std::atomic<int>& running)
      : file(std::move(asked)), report(std::move(report)), allSpeed(speed), running(running) {}
  ~FileTransfer() override { close(); }

 private:
  bool begin() override {
    std::error_code error;
    // The file may have come in an earlier run, which ended before it could be recorded.
    if (!file.md5.empty() && md5OfFile(file.path) == file.md5) {
      report({.path = file.path, .arrived = true, .size = i64(std::filesystem::file_size(file.path, error)), .md5 = file.md5});
      return false;
    }
    std::filesystem::create_directories(file.path.parent_path(), error);
    part = partOf(file.path);
    fd = ::open(part.c_str(), O_RDWR | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (fd < 0) {
      report({.path = file.path, .error = part + " can't be written", .unsaved = true});
      return false;
    }
    ++running;
    setUrl(file.url);
    // With HTTP/2, all files share one connection, and libcurl 7.88 stops them all to slow down one.
    set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    set(CURLOPT_FAILONERROR, 1L);
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);  // the download fails after 20 seconds with less than a byte a second
    set(CURLOPT_LOW_SPEED_TIME, 20L);
    set(
        CURLOPT_WRITEFUNCTION,
        +[](char* bytes, size_t, size_t count, void* self) { return static_cast<FileTransfer*>(self)->take({bytes, count}); });
    set(CURLOPT_WRITEDATA, static_cast<void*>(this));
    return true;
  }
  void tune() override {  // all files together keep to the downloader's speed
    const i64 share = allSpeed ? std::max<i64>(allSpeed / std::max(running.load(), 1), 1) : 0;
    const i64 wanted = lowerSpeed(file.speed, share);
    if (wanted == speed) return;
    speed = wanted;
    set(CURLOPT_MAX_RECV_SPEED_LARGE, curl_off_t(speed));
  }
  size_t take(std::string_view bytes) {  // returning less than all bytes ends the transfer
    size += i64(bytes.size());
    if (dropped || (file.longest && size > file.longest)) return 0;
    sum.add(bytes);
    for (auto rest = bytes; !rest.empty();) {
      const ssize_t n = ::write(fd, rest.data(), rest.size());
      if (n <= 0) {
        unsaved = true;
        return 0;
      }
      rest.remove_prefix(size_t(n));
    }
    return bytes.size();
  }
  void end(const char* error) override {
    Downloaded out{.path = file.path, .arrived = false, .size = size, .md5 = sum.digits(), .error = error ? error : "", .unsaved = unsaved};
    if (!error && !file.md5.empty() && out.md5 != file.md5) out.error = "md5 file failed:" + file.path.string();
    if (!error && !isWhole()) out.error = "incomplete: " + file.path.string();
    if (out.error.empty()) {
      out.arrived = moveIntoPlace(fd, part, file.path);
      if (!out.arrived) {
        out.error = "can't be saved: " + file.path.string();
        out.unsaved = true;
      }
      part.clear();  // it has been moved, or removed if that has failed
    }
    close();
    report(out);
  }
  bool isWhole() const {
    if (file.whole == Download::Anything) return true;
    char head[18] = {}, tail[12] = {};
    if (size < 32 || ::pread(fd, head, sizeof head, 0) < 18 || ::pread(fd, tail, sizeof tail, size - 12) < 12) return false;
    if (file.whole == Download::Database) {  // its pages, whose size stands in its head, must all be there
      const i64 page = std::uint8_t(head[16]) * 256 + std::uint8_t(head[17]);
      return std::string_view(head, 16) == std::string_view("SQLite format 3", 16) && page > 0 && size % page == 0;
    }
    const std::string_view from(head, 8);
    const std::string_view to(tail, 12);
    const bool isJpeg = from.starts_with("\xff\xd8") && to.ends_with("\xff\xd9");
    const bool isPng = from == "\x89PNG\r\n\x1a\n" && to.substr(4).starts_with("IEND");
    return isJpeg || isPng;
  }
  void close() {  // also removes what has come of a file that isn't whole
    if (fd < 0) return;
    ::close(fd);
    fd = -1;
    if (!part.empty()) ::unlink(part.c_str());
    --running;
  }

  Download file;
  std::function<void(Downloaded)> report;
  std::atomic<i64>& allSpeed;  // the downloader's speed, which all its running transfers share
  std::atomic<int>& running;   // how many of its transfers run
  std::string part;            // the file's name while it is being loaded
  int fd = -1;
  i64 size = 0, speed = 0;
  bool unsaved = false;
  Md5 sum;
};
}  // namespace

Downloader::Downloader(std::function<void(const Downloaded&)> ended) : shared(std::make_shared<Shared>()) {
  shared->ended = std::move(ended);
}
Downloader::~Downloader() {
  shared->gone = true;
  for (auto& p : shared->pushed)
    if (auto transfer = p.lock()) transfer->dropped = true;
  if (auto* http = maybe<Http>()) http->files->wake();
}
void Downloader::setSpeed(i64 bytesPerSecond) { shared->speed = bytesPerSecond; }
void Downloader::pushFile(Download file) {
  auto& http = the<Http>();
  auto report = [shared = shared, &queue = http.queue](Downloaded d) {
    queue.post([shared, d = std::move(d)] {
      if (!shared->gone) shared->ended(d);
    });
  };
  const auto transfer = std::make_shared<FileTransfer>(std::move(file), std::move(report), shared->speed, shared->running);
  std::erase_if(shared->pushed, [](auto& p) { return p.expired(); });
  shared->pushed.push_back(transfer);
  http.files->add(transfer);
}
