/*
 * Maps a file read-only into memory; whatever fails on the way leaves `bytes` empty, and the
 * destructor then unmaps nothing.
 */
#include "platform/os/mappedfile.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

MappedFile::MappedFile(const std::filesystem::path& path) {
  const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return;
  struct stat info{};
  const size_t size = ::fstat(file, &info) == 0 ? size_t(info.st_size) : 0;
  // mmap refuses a length of 0, so an empty file gives no bytes either. The mapping outlasts the
  // descriptor.
  void* const memory = size ? ::mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0) : MAP_FAILED;
  ::close(file);
  if (memory == MAP_FAILED) return;
  ::madvise(memory, size, MADV_WILLNEED);  // begins to read from the disk, without waiting for it
  bytes = {static_cast<const char*>(memory), size};
}
MappedFile::~MappedFile() {
  if (!bytes.empty()) ::munmap(const_cast<char*>(bytes.data()), bytes.size());
}
