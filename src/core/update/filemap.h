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

/// Reads a server's map database; throws when it is none. A row that names what it must not is reported and left out.
enum class Naming { WithMd5, Plain };  // the file's digest stands in its server name, or not
FileMap readFileMap(const std::filesystem::path& database, Naming naming);

/// The maps that the client keeps of its own downloads, as text of this very form.
enum class Generated { Extension, Ui };
std::string generatedMapName(Generated kind);  // below package/
std::string writeGeneratedMap(Generated kind, const FileMap& map);
FileMap readGeneratedMap(Generated kind, std::string_view text);  // throws when it has another form
