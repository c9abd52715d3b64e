#include "core/run/process.h"

#include "platform/os/audio.h"
#include "platform/os/files.h"
#include "platform/os/mainqueue.h"

Game& openProcess(Run& process, const Setup& setup) {
  if (!std::filesystem::is_directory(setup.assets))  // without assets the window would stay black
    throw Error(
        text("%s is missing: start the program in the folder that contains assets/", std::filesystem::absolute(setup.assets).string()));
  process.add<Setup>(setup);
  process.add<Log>(setup.log);
  process.add<Clock>(setup.clock);
  process.add<MainQueue>();
  auto& files = process.add<Files>(setup.assets, setup.writable);
  auto& config = process.add<Config>();
  // Reads the installed settings, not those of an update: if an update brought wrong ones, they could keep the next update from coming.
  if (const auto installed = Files::readAt(files.getInstalledPath() / "settings")) readSettings(config, *installed);
  if (const auto own = Files::readAt(setup.writable / "settings")) readSettings(config, *own);
  readEnvironment(config);
  if (config.Debug && setup.log == Log::Release) the<Log>().lowest = Log::Debug;
  for (auto* service : ServiceBase::inOrder())
    if (service->life == Life::Process) service->make(process);
  the<AudioPlayerManager>().silent = !setup.screen;
  return process.add<Game>();
}
