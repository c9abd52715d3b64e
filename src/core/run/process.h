#pragma once
#include <filesystem>

#include "base/log.h"
#include "core/data/settings.h"
#include "core/run/game.h"
#include "platform/os/clock.h"

/// The options with which a program opens the client.
struct Setup {
  std::filesystem::path assets = "assets", writable = "user";
  bool screen = true;
  Clock::Kind clock = Clock::Kind::Real;
  Log::Level log = Log::Release;
};
/// Makes what lives as long as the process; the game then waits for boot().
///   Run process;
///   Game& game = openProcess(process, {.screen = false});
Game& openProcess(Run& process, const Setup& setup);
