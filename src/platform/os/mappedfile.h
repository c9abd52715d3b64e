#pragma once
#include <filesystem>
#include <string_view>

/// A file's bytes without a copy, for large files of which little is read. They last as long as this object, also when the file is removed
/// or another one takes its name, but not when it is made shorter in place.
class MappedFile {
 public:
  explicit MappedFile(const std::filesystem::path& path);  // without bytes where the file can't be read
  ~MappedFile();
  MappedFile(const MappedFile&) = delete;
  std::string_view getBytes() const { return bytes; }

 private:
  std::string_view bytes;
};
