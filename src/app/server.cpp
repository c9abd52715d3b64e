#include <fcntl.h>
#include <sys/file.h>

#include <csignal>
#include <fstream>

#include "base/trace.h"
#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/path/resmanager.h"
#include "localserver/accounts.h"
#include "localserver/gameport.h"
#include "localserver/listener.h"
#include "localserver/resourceserver.h"
#include "localserver/temporaryfolder.h"
#include "localserver/webbackend.h"
#include "platform/os/clock.h"
#include "platform/os/files.h"

static volatile std::sig_atomic_t over = 0;  // set by the signal handler, which may touch nothing else

/// Prints the line that says that clients can connect now. The program that has started this one waits for it.
static void sayReady() {
  std::puts("ready");
  std::fflush(stdout);
}
/// Only one server runs for each folder. If one is running already, clients use that one; this one says "ready" at once and waits to take
/// its place. The lock ends with the program.
static void waitForFormerServer(const std::filesystem::path& home) {
  const int lock = ::open((home / "server.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
  if (lock < 0) throw Error(text("%s can't be written", home.string()));
  if (::flock(lock, LOCK_EX | LOCK_NB) == 0) return;
  sayReady();
  ::flock(lock, LOCK_EX);
}
enum PortFor : int { Playing, Downloads, WebPages, PortCount };
/// A port that depends on the folder alone, so that clients find the server again after a restart. If another program uses that port,
/// returns 0, which means any free one.
static int portOf(const std::filesystem::path& home, PortFor service) {
  constexpr int first = 20000, folders = 4000;
  const int port = first + PortCount * int(hashOf(std::filesystem::absolute(home).string()) % folders) + service;
  try {
    const Listener attempt(port);  // throws if the port isn't free
    return port;
  } catch (const Error&) { return 0; }
}
/// Writes what a client needs to connect. Unchanged settings aren't written again, since the disk may be full.
static void writeSettings(const char* file, const std::string& key, const std::string& resources, const std::string& web) {
  std::string settings = text("WEB_KEY = %s\nUpdateURL = %s\nDownLoadURL = %s\nuiPack = true\n", key, resources, resources);
  for (auto name : {"WebUrl", "ServerWebUrl", "SdkWebUrl", "ChatVoiceServer"}) settings += text("%s = %s\n", name, web);
  if (Files::readAt(file) != settings) Files::write(file, settings);
}

/// The local server: game, web back-end and resources, on the loopback address. It writes the settings that a client needs to connect into
/// the file named on the command line, and then says "ready". Players are kept in the folder accounts/ beside that file. Clients fetch what
/// lies in server/update/, server/extension/ and server/ui/ beside it as an update: a changed table, for example, as
/// server/update/config/NAME.tsv.
int main(int count, char** arguments) try {
  traceFaults();
  if (count != 2) throw Error("usage: server SETTINGS-FILE");
  const std::string key = "local play";
  const auto home = std::filesystem::path(arguments[1]).parent_path();
  waitForFormerServer(home);
  for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { over = 1; });

  const TemporaryFolder folder;  // not a fixed name: such a folder may belong to another user of the machine
  Run run;
  run.add<Log>();
  run.add<Clock>();
  run.add<Files>("assets", folder.path);
  run.add<ConfigManager>();
  run.add<ResManager>();
  run.add<GameData>();
  GameServer game;
  Accounts accounts(game, home / "accounts");
  GamePort port(game, portOf(home, Playing));
  ResourceServer resources(resourcesFrom(home / "server"), portOf(home, Downloads));
  WebBackend web({key}, portOf(home, WebPages));
  web.setServers({{.port = port.getPort()}});
  web.setRoles([&](auto& account) { return accounts.rolesOf(account); });
  game.checkToken = [&](auto& account, auto& token) { return web.isToken(account, token); };
  writeSettings(arguments[1], key, resources.getUrl(), web.getUrl());
  sayReady();

  constexpr int wait = 20;  // milliseconds: how long the game may wait for messages before it goes on
  double last = the<Clock>().now();
  while (!over) {
    port.update(wait);
    const double now = the<Clock>().now();
    accounts.tick();
    the<GameData>().setServerTime(game.calendar.now());  // for the rules that client and server share
    the<GameData>().setCalendar(game.calendar.dates());
    game.tick(now - last);
    last = now;
    for (auto& order : web.takeCalls("/Pay/order/"))  // each order is delivered at once: nobody has to pay here
      protect("an order", [&] { accounts.deliver(order.fields["account_id"], std::atoll(order.fields["itemId"].c_str())); });
  }
} catch (const std::exception& e) {
  std::fprintf(stderr, "server: %s\n", e.what());
  return 1;
}
