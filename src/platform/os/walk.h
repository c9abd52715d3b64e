#pragma once
#include <filesystem>

/// Visits everything below a folder. If another client removes the folder meanwhile, the walk ends.
template <class F> void walkFolder(const std::filesystem::path& folder, F&& visit) {
  std::error_code gone;
  for (std::filesystem::recursive_directory_iterator at(folder, gone), end; !gone && at != end; at.increment(gone)) visit(*at);
}
