#pragma once
#include "localserver/gameserver.h"
#include "localserver/webbackend.h"

/// The accounts of the local server, a file each. Whoever logs in for the first time begins at level 1 under the name that he typed;
/// the account "ready" has of everything. before/ keeps each as it was at its last login: it takes the place of one that can't be read,
/// which goes to unreadable/.
class Accounts {
 public:
  Accounts(GameServer& server, std::filesystem::path folder);
  ~Accounts() { letGo(); }
  void choose(const std::string& account);  // throws what the player is to know when he can't play
  void tick();
  /// What was paid for, at once or when the buyer enters the game again.
  void deliver(const std::string& account, i64 recharge);
  /// As they were saved last. Touches nothing but the file, so any thread may ask.
  std::vector<WebBackend::Role> rolesOf(const std::string& account) const;

 private:
  std::filesystem::path fileOf(const std::string& account) const;
  Character newcomer(const std::string& account) const;
  Character recall(const std::string& account) const;
  [[noreturn]] void bringBackFormer(const std::filesystem::path& file, std::string_view why) const;
  void letGo();  // of who has played
  bool save();   // false when the disk takes nothing: what was earned stays here, and is tried again
  void age();
  GameServer& server;
  const std::filesystem::path folder;
  std::string playing, saved;
  double nextSave = 0;
};
