#include <csignal>
#include <fstream>

#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/path/resmanager.h"
#include "localserver/accounts.h"
#include "localserver/gameport.h"
#include "localserver/recharge.h"
#include "localserver/resourceserver.h"
#include "localserver/webbackend.h"
#include "platform/os/clock.h"
#include "platform/os/files.h"

static volatile std::sig_atomic_t over = 0;  // the one thing that a signal may touch

/// The servers of one player on the loopback address: game, web back-end and resources. The settings with which a client finds them
/// are written to the file that is named; accounts/ beside it keeps the players. What stands in server/update/, server/extension/ and
/// server/ui/ beside it comes to the client as an update would: a changed table as server/update/config/NAME.tsv.
int main(int count, char** arguments) try {
  if (count != 2) throw Error("usage: server SETTINGS-FILE");
  for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { over = 1; });
  const std::string key = "local play";
  const auto home = std::filesystem::path(arguments[1]).parent_path();

  Run run;
  run.add<Log>();
  run.add<Clock>();
  run.add<Files>("assets", std::filesystem::temp_directory_path() / "client-server");
  run.add<ConfigManager>();
  run.add<ResManager>();
  run.add<GameData>();
  GameServer game;
  Accounts accounts(game, home / "accounts");
  GamePort port(game);
  ResourceServer resources(resourcesFrom(home / "server"));
  WebBackend web({key});
  web.setServers({{.port = port.getPort()}});
  game.checkToken = [&](auto& account, auto& token) { return web.isToken(account, token); };

  std::string settings =
      text("WEB_KEY = %s\nUpdateURL = %s\nDownLoadURL = %s\nuiPack = true\n", key, resources.getUrl(), resources.getUrl());
  for (auto name : {"WebUrl", "ServerWebUrl", "SdkWebUrl", "ChatVoiceServer"}) settings += text("%s = %s\n", name, web.getUrl());
  Files::write(arguments[1], settings);

  constexpr int rest = 20;  // milliseconds
  double last = the<Clock>().now();
  while (!over) {
    port.update(rest);
    const double now = the<Clock>().now();
    accounts.tick();
    the<GameData>().setServerTime(game.calendar.now());  // rules that both sides share ask for the day
    the<GameData>().setCalendar(game.calendar.dates());
    game.tick(now - std::exchange(last, now));
    for (auto& order : web.takeCalls("/Pay/order/"))  // nobody has to pay here
      if (const auto buyer = std::ranges::find_if(game.getSessions(), [](auto& session) { return session->inGame; });
          buyer != game.getSessions().end())
        recharge(**buyer, std::atoll(order.fields["itemId"].c_str()));
  }
} catch (const std::exception& e) {
  std::fprintf(stderr, "server: %s\n", e.what());
  return 1;
}
