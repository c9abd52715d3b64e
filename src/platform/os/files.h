#pragma once
#include <filesystem>

#include "base/base.h"

/// Every file is read through one search path: what an update brought (the writable folder's package/) first, then what was installed.
class Files {
 public:
  Files(std::filesystem::path assets, std::filesystem::path writable);
  std::optional<std::string> read(std::string_view name) const;  // nothing when no folder has it
  std::optional<std::filesystem::path> find(std::string_view name) const;
  bool has(std::string_view name) const { return find(name).has_value(); }
  /// All files with that ending below a folder, by their names without it: {"JingJieView", "ui/JingJie/JingJieView.ui"}.
  std::map<std::string, std::string, std::less<>> byName(const std::filesystem::path& folder, std::string_view ending) const;
  const std::filesystem::path& getWritablePath() const { return writable; }
  const std::filesystem::path& getInstalledPath() const { return folders.back(); }
  void addSearchPath(std::filesystem::path folder);  // searched before all others

  /// Writes the file beside its target, and then renames it: readers see either the old file or the whole new one.
  static void write(const std::filesystem::path& target, std::string_view content);
  static std::optional<std::string> readAt(const std::filesystem::path& path);

 private:
  std::vector<std::filesystem::path> folders;  // in the order of the search; the installed files are last
  std::filesystem::path writable;
};

/// Whether a name from outside, such as a server's, may become a path below one of our folders: relative, no empty part, no "..", no
/// backslash.
bool isSafeName(std::string_view name);
/// Gives a finished file, still open as `fd`, its real name, so that it outlasts a power cut. When that fails it removes the file and
/// returns false.
bool moveIntoPlace(int fd, const std::filesystem::path& from, const std::filesystem::path& to);
