/*
 * Looks up relative names in an ordered list of folders and reads the first match whole. Writing
 * goes the other way: the content goes to a neighbouring file, which moveIntoPlace syncs and
 * renames over the target, and a failure ends in an exception.
 */
#include "platform/os/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>
#include <fstream>

#include "base/texts.h"
#include "platform/os/walk.h"

namespace fs = std::filesystem;

Files::Files(fs::path assets, fs::path writablePath) : writable(std::move(writablePath)) {
  fs::create_directories(writable / "package");
  folders = {writable / "package", std::move(assets)};
}
void Files::addSearchPath(fs::path folder) {
  // A folder that is added again moves to the front instead of being listed twice.
  std::erase(folders, folder);
  folders.insert(folders.begin(), std::move(folder));
}
std::optional<fs::path> Files::find(std::string_view name) const {
  if (!isSafeName(name)) return {};
  for (auto& folder : folders)
    if (auto path = folder / name; fs::is_regular_file(path)) return path;
  return {};
}
std::map<std::string, std::string, std::less<>> Files::byName(const fs::path& folder, std::string_view ending) const {
  std::map<std::string, std::string, std::less<>> found;
  for (auto& root : folders)  // the first folder that has a name wins, as in find
    walkFolder(root / folder, [&](auto& entry) {
      // The ending needs its dot, as extension() keeps it: with ".ui", root/ui/A/B.ui is stored as
      // B with the path ui/A/B.ui, which find accepts.
      if (entry.path().extension() == ending) found.try_emplace(entry.path().stem(), entry.path().lexically_relative(root));
    });
  return found;
}
std::optional<std::string> Files::read(std::string_view name) const {
  const auto path = find(name);
  return path ? readAt(*path) : std::nullopt;
}
std::optional<std::string> Files::readAt(const fs::path& path) {
  std::ifstream in(path, std::ios::binary);
  if (!in) return {};
  std::error_code noFile;
  const auto size = fs::file_size(path, noFile);
  std::string content(noFile ? 0 : size, '\0');
  in.read(content.data(), std::streamsize(content.size()));
  // Cuts off what wasn't read, in case the file shrank after its size was taken.
  content.resize(size_t(in.gcount()));
  return content;
}

bool moveIntoPlace(int fd, const fs::path& from, const fs::path& to) {
  const int folder = ::open(to.parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  // The content must reach the disk before the rename, or a power cut could leave the real name on
  // an incomplete file. The caller still has to close `fd`.
  const bool moved = ::fsync(fd) == 0 && ::rename(from.c_str(), to.c_str()) == 0;
  if (!moved) ::unlink(from.c_str());
  if (folder >= 0) {
    ::fsync(folder);  // otherwise a power cut could bring the old file back
    ::close(folder);
  }
  return moved;
}

void Files::write(const fs::path& target, std::string_view content) {
  fs::create_directories(target.parent_path());
  const std::string beside = target.string() + ".new";
  const int file = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
  bool good = file >= 0;
  while (good && !content.empty()) {
    // It may take fewer bytes than offered: after 6 of 10, the next round writes the other 4.
    const ssize_t n = ::write(file, content.data(), content.size());
    good = n > 0;
    if (good) content.remove_prefix(size_t(n));
  }
  good = good && moveIntoPlace(file, beside, target);
  const int problem = errno;
  if (file >= 0) ::close(file);
  if (good) return;
  ::unlink(beside.c_str());
  throw Error(text("%s can't be written: %s", target.string(), std::strerror(problem)));
}

bool isSafeName(std::string_view name) {
  // The explicit length 2 makes the null character part of the search set; otherwise the literal
  // would end before it.
  if (name.empty() || name.front() == '/' || name.find_first_of(std::string_view("\\\0", 2)) != name.npos) return false;
  return std::ranges::none_of(split2(name, "/"), [](auto part) { return part.empty() || part == "." || part == ".."; });
}
