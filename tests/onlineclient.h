#pragma once
#include <gtest/gtest.h>

#include "core/account/webutil.h"
#include "core/run/process.h"
#include "core/ui/view.h"
#include "localserver/resourceserver.h"
#include "localserver/temporaryfolder.h"
#include "localserver/webbackend.h"
#include "platform/os/device.h"
#include "platform/os/files.h"

/// A client that starts as players' clients do, by looking for an update. It has its own web back-end and resource server.
class OnlineClient {
  const TemporaryFolder own;

 public:
  OnlineClient();
  ~OnlineClient();
  ResourceServer resources;
  WebBackend web{{"key of the tests"}};
  std::function<void(Config&)> configure;
  Device::Platform platform = Device::Linux;

  void start();  // the files on disk stay from one start to the next
  void stop() { process.reset(); }
  /// Runs frames until is() returns true; returns false if that takes more than two minutes. `step` is the game's time between two frames.
  /// The minutes are real ones, since the two servers answer in real time.
  bool until(const std::function<bool()>& is, double step = 0.05);
  void frames(int count, double step = 0.05);
  bool inGame() const { return process && maybe<WebUtil>(); }
  int starts() const { return runs; }  // how often the client has started since start(): 1, and one more for each restart

  std::filesystem::path package() const { return folder / "package"; }
  std::string read(const std::string& name) const { return Files::readAt(package() / name).value_or("none"); }
  std::string dialog() const;  // the text of the question that the update asks
  void confirm();
  std::vector<std::string>& errors() { return the<ErrorLog>().reports; }
  const std::filesystem::path& folder = own.path;

 private:
  std::unique_ptr<Run> process;
  double lastStart = -1;
  int runs = 0;
};
