#pragma once
#include <filesystem>

/// Everything below a folder. Another client may clear it away meanwhile: then the walk ends.
template <class F> void walkFolder(const std::filesystem::path& folder, F&& visit) {
  std::error_code gone;
  for (std::filesystem::recursive_directory_iterator at(folder, gone), end; !gone && at != end; at.increment(gone)) visit(*at);
}
