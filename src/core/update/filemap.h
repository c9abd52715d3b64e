#pragma once
#include <filesystem>

#include "base/base.h"

/// One resource of a file map.
struct FileEntry {
  std::string name;      // where the client keeps it, below package/
  std::string filename;  // what the resource server calls it
  std::string md5;
  i64 size = 0, row = 0, col = 0;  // rows and columns of a map picture that comes as tiles, else 0
};
using FileMap = std::map<std::string, FileEntry, std::less<>>;

/// Whether the server may name a resource so: a path below package/ that is none of the client's own files.
bool isResourceName(std::string_view name);

/// Reads a server's map database; throws when the file is none. A row with a name that the server may not use is reported and left out.
enum class Naming { WithMd5, Plain };  // whether the server's name of a file contains its MD5
FileMap readFileMap(const std::filesystem::path& database, Naming naming);

/// The maps that the client keeps of what it has downloaded, as text.
enum class Generated { Extension, Ui };
std::string generatedMapName(Generated kind);  // below package/
std::string writeGeneratedMap(Generated kind, const FileMap& map);
FileMap readGeneratedMap(Generated kind, std::string_view text);  // throws when it has another form
