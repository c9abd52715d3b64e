#pragma once
#include <filesystem>

/// A folder of its own for a client that leaves nothing behind. Declared before what writes into it.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;
  const std::filesystem::path path;
};
