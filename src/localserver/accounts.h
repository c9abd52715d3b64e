#pragma once
#include "localserver/gameserver.h"

/// The accounts of the local server, a file each. Whoever logs in for the first time begins at level 1 under the name that he typed;
/// the account "ready" has of everything.
class Accounts {
 public:
  Accounts(GameServer& server, std::filesystem::path folder);
  ~Accounts() { save(); }
  void choose(const std::string& account);
  void tick();

 private:
  std::filesystem::path fileOf(const std::string& account) const;
  Character newcomer(const std::string& account) const;
  void save();
  void age();
  GameServer& server;
  const std::filesystem::path folder;
  std::string playing, saved;
  double savedAt = 0;
};
