#pragma once
#include <filesystem>
#include <string_view>

/// A file's bytes where they lie, without a copy: for what is large and read here and there. They last as long as this, also when the file
/// is removed or another one takes its name; only one that is cut short in its place takes them away.
class MappedFile {
 public:
  explicit MappedFile(const std::filesystem::path& path);  // none where it can't be read
  ~MappedFile();
  MappedFile(const MappedFile&) = delete;
  std::string_view getBytes() const { return bytes; }

 private:
  std::string_view bytes;
};
