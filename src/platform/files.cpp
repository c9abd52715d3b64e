/*
 * Finds files by relative name in an ordered list of folders, reads them whole, and replaces them
 * in one step. find() refuses names that isSafeName() rejects, then takes the first folder with a
 * match, and read() builds on it. readAt() and write() take full paths and check no name.
 */
#include "platform/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

Files::Files(fs::path assets, fs::path writablePath) : writable(std::move(writablePath)) {
  fs::create_directories(writable / "package");
  folders = {writable / "package", std::move(assets)};
}
// A folder that is listed already moves to the front, so it never stands in the list twice.
void Files::addSearchPath(fs::path folder) {
  std::erase(folders, folder);
  folders.insert(folders.begin(), std::move(folder));
}
std::optional<fs::path> Files::find(std::string_view name) const {
  if (!isSafeName(name)) return {};
  for (auto& folder : folders)
    if (auto path = folder / name; fs::is_regular_file(path)) return path;
  return {};
}
std::optional<std::string> Files::read(std::string_view name) const {
  const auto path = find(name);
  return path ? readAt(*path) : std::nullopt;
}
std::optional<std::string> Files::readAt(const fs::path& path) {
  std::ifstream in(path, std::ios::binary);
  if (!in) return {};
  std::ostringstream content;
  content << in.rdbuf();
  return std::move(content).str();
}

// The content goes to a new file in the target's own folder, as a rename replaces a file in one
// step only within one file system. On failure the old target stays.
void Files::write(const fs::path& target, std::string_view content) {
  fs::create_directories(target.parent_path());
  std::string beside = target.string() + ".XXXXXX";
  const int file = ::mkstemp(beside.data());
  const auto fail = [&](const char* what) {
    if (file >= 0) ::close(file), ::unlink(beside.c_str());
    throw Error(text("%s: %s", target.string(), what));
  };
  if (file < 0) fail("can't be written");
  for (size_t done = 0; done < content.size();) {
    const ssize_t n = ::write(file, content.data() + done, content.size() - done);
    if (n <= 0) fail("not written whole");
    done += size_t(n);
  }
  // The data must be on the disk before the rename, or a crash could leave the target's name on an
  // incomplete file.
  if (::fsync(file) != 0) fail("not written whole");
  ::fchmod(file, 0644);
  ::close(file);
  fs::rename(beside, target);
}

bool isSafeName(std::string_view name) {
  if (name.empty() || name.front() == '/' || name.find_first_of(std::string_view("\\\0", 2)) != name.npos) return false;
  // The loop also runs at name.size(), so that "a/" is refused: after "a", at is 2 and the last
  // part is empty.
  for (size_t at = 0; at <= name.size();) {
    const size_t end = std::min(name.find('/', at), name.size());
    const auto part = name.substr(at, end - at);
    if (part.empty() || part == "." || part == "..") return false;
    at = end + 1;
  }
  return true;
}
