#pragma once
#include "localserver/accounts.h"
#include "localserver/testclient.h"

/// Runs the client by commands, one a line, so that developers and checks can use it without a screen.
class Driver {
 public:
  using Words = std::span<const std::string_view>;
  Driver();
  ~Driver();
  std::string run(std::string_view line);  // returns the command's answer; throws if the command fails
  static std::string help();

 private:
  struct Command;
  static std::span<const Command> commands();
  TestClient& client();      // booted with the first command that needs it
  void boot() { client(); }  // for commands that then use the client's services
  void endClient();
  std::string settle(double seconds);  // lets the client run on; what most commands end with

  std::string login(Words words);
  std::string account(Words words);
  std::string step(Words words);
  std::string restart(Words);
  std::string platform(Words words);
  std::string time(Words words);
  std::string openday(Words words);
  std::string merge(Words words);
  std::string open(Words words);
  std::string close(Words words);
  std::string jump(Words words);
  std::string views(Words);
  std::string tree(Words words);
  std::string read(Words words);
  std::string click(Words words);
  std::string dots(Words);
  std::string type(Words words);
  std::string scroll(Words words);
  std::string touch(Words words);
  std::string slide(Words words);
  std::string wheel(Words words);
  std::string mouse(Words words);
  std::string key(Words words);
  std::string map(Words words);
  std::string sendToClient(Words words);
  std::string sent(Words);
  std::string module(Words words);
  std::string gm(Words words);
  std::string tables(Words words);
  std::string errors(Words);
  std::string shot(Words words);
  std::string scale(Words words);
  std::string showAll(Words words);

  std::unique_ptr<TestClient> running;
  std::unique_ptr<Accounts> accounts;  // the accounts of the running client's server, after `account FILE`
  Device::Platform device = Device::Linux;
};
