#pragma once
#include <gtest/gtest.h>

#include "core/account/webutil.h"
#include "core/run/process.h"
#include "core/ui/view.h"
#include "localserver/resourceserver.h"
#include "localserver/temporaryfolder.h"
#include "localserver/webbackend.h"
#include "platform/os/files.h"
#include "platform/os/target.h"

/// A client that starts as players' do, through the update gate, with a web back-end and a resource server beside it.
class OnlineClient {
  const TemporaryFolder own;

 public:
  OnlineClient();
  ~OnlineClient();
  ResourceServer resources;
  WebBackend web{{"key of the tests"}};
  std::function<void(Config&)> configure;
  Target::Platform platform = Target::Linux;

  void start();  // what is on disk stays from one start to the next
  void stop() { process.reset(); }
  /// Frames of a stepped clock, until it is so; false after two real minutes. Answers from outside take real time.
  bool until(const std::function<bool()>& is, double step = 0.05);
  void frames(int count, double step = 0.05);
  bool inGame() const { return process && maybe<WebUtil>(); }
  int starts() const { return runs; }  // of the client's run since start(): 1, and one more for each restart

  std::filesystem::path package() const { return folder / "package"; }
  std::string read(const std::string& name) const { return Files::readAt(package() / name).value_or("none"); }
  std::string dialog() const;  // what the update's question says
  void confirm();
  std::vector<std::string>& errors() { return the<ErrorLog>().reports; }
  const std::filesystem::path& folder = own.path;

 private:
  std::unique_ptr<Run> process;
  double lastStart = -1;
  int runs = 0;
};
