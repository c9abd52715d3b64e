#pragma once
#include "localserver/dungeon.h"
#include "localserver/testclient.h"

/// Closes the game and the local server, and enters the game again at `moment`, written as 20261224'200000. A test begins on 28 December
/// 2026, so 20261230'090000 is the day after tomorrow. The server's age stays as it is (calendar.openDay).
inline void playOn(TestClient& client, i64 moment) {
  auto& server = client.getServer();
  settleVictory(server);  // gives the prizes of a fight that the player has just won
  const std::string account = server.character.write();
  client.restart();
  server.calendar.set(moment);
  server.character = Character::read(account);
  client.login(server.character.job, server.character.level);
}
