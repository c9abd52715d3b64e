#pragma once
#include "core/data/gamedata.h"
#include "localserver/gameport.h"
#include "onlineclient.h"
#include "platform/widget/screen.h"

/// A client that starts as players' clients do. Its game server checks tokens with the web back-end.
struct OnlineGame : testing::Test, OnlineClient {
  GameServer game;
  std::optional<GamePort> port;
  OnlineGame() {
    game.checkToken = [this](auto& account, auto& token) { return web.isToken(account, token); };
    move();  // to its first address
  }
  void move() {  // the game server gets a new address
    port.reset();
    port.emplace(game);
  }
  void listServer() { web.setServers({{.port = port->getPort()}}); }
  void listServerAsClosed() { web.setServers({{.port = port->getPort(), .open = false}}); }  // for maintenance
  bool until(const std::function<bool()>& is) {
    return OnlineClient::until([&] {
      if (port) port->update(0);
      return is();
    });
  }
  bool opens(std::string_view view) {
    return until([&] { return maybe<ViewManager>() && the<ViewManager>().isOpened(view); });
  }
  bool click(std::string_view view, std::string_view button) {
    return until([&] {
      auto* const open = the<ViewManager>().getOpenedUI(view);
      if (!open) return false;
      const std::string whyImpossible = the<Screen>().click(open->root().child(button));
      return whyImpossible.empty();
    });
  }
  bool comesIntoGame() {
    return until([] { return the<GameData>().isInScene; });
  }
};
