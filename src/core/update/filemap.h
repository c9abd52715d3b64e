#pragma once
#include <filesystem>

#include "base/base.h"

/// One file of a file map, the list of all files that the server offers.
struct FileEntry {
  std::string name;      // where the client keeps it, below package/
  std::string filename;  // what the resource server calls it
  std::string md5;
  i64 size = 0, row = 0, col = 0;  // row, col: how many rows and columns of tiles a map picture has; 0: it comes as one file
};
using FileMap = std::map<std::string, FileEntry, std::less<>>;

/// Whether the server may use this name for a file: a path below package/ that is none of the client's own files.
bool isResourceName(std::string_view name);

/// Reads a file map that the server has sent, which is a database. Throws if the file isn't one. A row with a name that the server may not
/// use is reported and left out.
enum class Naming { WithMd5, Plain };  // whether the server's name of a file contains its MD5
FileMap readFileMap(const std::filesystem::path& database, Naming naming);

/// The file maps that the client itself writes, as text, of what it has downloaded.
enum class Generated { Extension, Ui };
std::string generatedMapName(Generated kind);  // the path of that file map below package/
std::string writeGeneratedMap(Generated kind, const FileMap& map);
FileMap readGeneratedMap(Generated kind, std::string_view text);  // throws if the text isn't a file map
