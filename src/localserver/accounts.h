#pragma once
#include "localserver/gameserver.h"
#include "localserver/webbackend.h"

/// The accounts of the local server, one file each. A new account has no file until the player has chosen a character, who begins at level
/// 1; the account "ready" has one who owns some of everything. before/ keeps each account as it was at its last login. If an account can't
/// be read, but its copy in before/ can, the account is moved to unreadable/, and the copy takes its place.
class Accounts {
 public:
  Accounts(GameServer& server, std::filesystem::path folder);
  ~Accounts() { closeAccount(); }
  void load(const std::string& account);  // loads the account to be played; if it can't, throws an error for the player
  void tick();
  /// Delivers what was paid for: at once, or when the buyer enters the game again.
  void deliver(const std::string& account, i64 recharge);
  /// The characters of an account as they were last saved. This only reads the file, so any thread may ask.
  std::vector<WebBackend::Role> rolesOf(const std::string& account) const;

 private:
  std::filesystem::path fileOf(const std::string& account) const;
  bool isNameTaken(const std::string& name) const;  // whether a character of another account has this name
  Character makeNewcomer(const std::string& account) const;
  Character readOrMake(const std::string& account) const;
  [[noreturn]] void restoreFormerAndThrow(const std::filesystem::path& file, std::string_view why) const;
  void closeAccount();  // gives the player what they are still owed, and saves
  bool save();          // false if the file can't be written: all progress stays in memory, and saving is tried again
  void updateServersAge();
  GameServer& server;
  const std::filesystem::path folder;
  std::string playing;  // the account whose character the server has; "": none
  std::string saved;    // what the file of that account holds
  double nextSave = 0;
};
