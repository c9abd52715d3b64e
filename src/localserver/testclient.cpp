#include "localserver/testclient.h"

#include "base/log.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "platform/os/files.h"
#include "platform/widget/screen.h"
#include "qngame/screen/Login/LoginController.h"

namespace {
/// Errors as the log has them, with the lines of code that they came from.
struct Traces {
  std::vector<std::string> lines;
  void add(std::string_view line) {
    constexpr size_t many = 100;
    if (lines.size() < many) lines.emplace_back(line);
  }
  /// Returns what the log says after this error, such as where it arose. Only once: an error that comes in each frame would bury all
  /// others.
  std::string takeDetails(const std::string& error) {
    const auto logged = std::ranges::find_if(lines, [&](auto& line) { return line.find(error + "\n") != line.npos; });
    if (logged == lines.end()) return "";
    const std::string line = std::exchange(*logged, "");
    return line.substr(line.find(error) + error.size() + 1);
  }
};
}  // namespace

TestClient::TestClient(Device::Platform platform) {
  openProcess(process, {.writable = writable.path, .screen = false, .clock = Clock::Kind::Stepped, .log = Log::Silent});
  process.add<Traces>();
  the<Log>().also = [](Log::Level level, std::string_view line) {
    if (auto* traces = maybe<Traces>(); traces && level == Log::Error) traces->add(line);
  };
  constexpr i64 quietHour = 20261228'090000;  // a Monday on which no event is held yet, whatever day it is here
  the<Clock>().setWallTime(Time::getTimeByString(quietHour));
  the<Device>().platform = platform;
  the<Config>().channel = "0";  // no account platform, and nobody to report to
  gameServer = std::make_unique<GameServer>();
  the<Dialler>().open = [this](GameSocket::Report report) {
    auto line = std::make_unique<LocalSocket>(*gameServer, std::move(report));
    socket = line.get();
    return line;
  };
  begin();
}
TestClient::~TestClient() {
  for (auto& e : errors()) std::fprintf(stderr, "unexpected: %s\n%s", e.c_str(), the<Traces>().takeDetails(e).c_str());
  the<Network>().transmit = [](const MessageInfo&, Bytes) {};  // nobody needs what closing views still send
}
void TestClient::begin() {
  the<Game>().bootReady();
  the<Network>().transmit = [this, onward = the<Network>().transmit](const MessageInfo& info, Bytes b) {
    outbox.emplace_back(&info, b);
    onward(info, std::move(b));
  };
}
void TestClient::bringArt() {
  std::error_code none;
  std::filesystem::create_directory_symlink(std::filesystem::absolute("user/art"), the<Files>().getWritablePath() / "art", none);
}
void TestClient::restart() {
  outbox.clear();
  begin();
}
void TestClient::login(i64 job, i64 level) {
  gameServer->character.job = job;
  gameServer->character.level = level;
  constexpr i64 serverId = 1;
  the<GameData>().serverInfo = {.sid = serverId, .name = "本地", .ip = "local", .port = 1};
  the<LoginController>().login(serverId);
  for (int frames = 0; !the<GameData>().isInScene; ++frames) {
    if (frames == 100) throw Error("the login didn't lead into the game");
    step(0.05);
  }
  step(0.2);
  if (!errors().empty())
    std::fprintf(stderr, "error during the login: %s\n", errors().front().c_str());  // a later failure may come from this
}
Session& TestClient::session() {
  auto& all = gameServer->getSessions();
  if (all.empty() || !all.front()->inGame) throw Error("log in first");
  return *all.front();
}
/// Midnight makes the server a day older.
static void passTime(ServerCalendar& calendar, double seconds) {
  const double before = calendar.now();
  the<Clock>().step(seconds);
  const i64 days = Time::daysBetween(before, calendar.now());
  calendar.openDay += days;
  if (calendar.mergeCount) calendar.mergeDay += days;
}
void TestClient::step(double seconds) {
  constexpr double frame = 0.05;
  for (; seconds > 1e-9; seconds -= frame) {
    passTime(gameServer->calendar, frame);
    gameServer->tick(frame);
    the<Game>().frame();
  }
}

Widget& TestClient::widget(std::string_view view, std::string_view path) {
  auto* v = the<ViewManager>().getOpenedUI(view);
  if (!v) throw Error(::text("%s is not open", view));
  Widget* w = &v->root();
  while (!path.empty()) {
    const size_t dot = std::min(path.find('.'), path.size());
    const auto part = path.substr(0, dot);
    path.remove_prefix(std::min(dot + 1, path.size()));
    if (part.empty()) throw Error(::text("%s: the path of a widget has two dots in a row, or begins with one", view));
    if (part[0] >= '0' && part[0] <= '9') {
      const size_t place = std::stoul(std::string(part));
      const char* const which = w->scrolling ? " in sight (scroll to reach others)" : "";  // only rows in sight have widgets
      if (place >= w->children.size())
        throw Error(::text("%s: %s has no row %s. It has %s%s, counted from 0", view, w->name, place, w->children.size(), which));
      w = w->children[place].get();
    } else {
      w = &w->child(part);
    }
  }
  return *w;
}
List TestClient::effects(std::string_view view, std::string_view path) { return widget(view, path).getEffects(); }
void TestClient::click(std::string_view view, std::string_view path) {
  Widget& w = widget(view, path);
  // Touches pass through a view that has only just opened. A test needn't wait for that.
  the<ViewManager>().getOpenedUI(view)->getWindow().root().setIntParam("letsTouchesThrough", false);
  if (const auto why = the<Screen>().click(w); !why.empty()) { throw Error(::text("%s.%s %s", view, path, why)); }
}
