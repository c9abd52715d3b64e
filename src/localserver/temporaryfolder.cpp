/*
 * Ties a uniquely named directory on disk to an object's lifetime.
 */
#include "localserver/temporaryfolder.h"

#include <cstdlib>

#include "base/base.h"

static std::filesystem::path make() {
  std::string name = std::filesystem::temp_directory_path() / "client-XXXXXX";
  // mkdtemp overwrites the X's in name itself.
  if (!::mkdtemp(name.data())) throw Error("can't create a temporary folder");
  return name;
}
TemporaryFolder::TemporaryFolder() : path(make()) {}
TemporaryFolder::~TemporaryFolder() {
  // Without it, a failed removal would throw and end the program.
  std::error_code ignored;
  std::filesystem::remove_all(path, ignored);
}
