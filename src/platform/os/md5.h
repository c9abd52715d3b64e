#pragma once
#include <filesystem>

#include "base/base.h"

/// The digest of bytes that come piece by piece, as 32 hexadecimal digits in lower case.
class Md5 {
 public:
  Md5();
  Md5(Md5&&) = delete;
  ~Md5();
  void add(std::string_view bytes);
  std::string digits();  // once, at the end

 private:
  struct evp_md_ctx_st* context;
};
std::string md5(std::string_view bytes);
std::string md5OfFile(const std::filesystem::path& path);  // empty when the file can't be read
/// Whether a text from outside has the form of a digest.
bool isMd5(std::string_view digits);
