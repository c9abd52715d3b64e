#pragma once
#include <filesystem>

/// A new folder that is removed at the end, with all that is in it. Declare it before whatever writes into it.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;
  const std::filesystem::path path;
};
