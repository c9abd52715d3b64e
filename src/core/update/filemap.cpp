/*
 * Converts file maps between their stored forms and FileMap. The server's map is an SQLite table,
 * read row by row: a bad row is logged and skipped, while an unusable table throws. The client's
 * own map is Lua source that is parsed here as plain text and never run. Its reader accepts only
 * the exact layout that the writer produces, down to spaces and line ends, so both must change
 * together, and maps already on disk must stay readable.
 */
#include "core/update/filemap.h"

#include <charconv>

#include "base/log.h"
#include "platform/os/files.h"
#include "platform/os/md5.h"
#include "platform/os/sqlite.h"

bool isResourceName(std::string_view name) {
  if (!isSafeName(name)) return false;
  if (name.starts_with("src/")) name.remove_prefix(4);  // the client keeps two file maps of its own there
  // Own names are refused only at the top level or directly in src/. "src/cuifileMap.lua" is cut
  // to "cuifileMap.lua" and refused, but "ui/fileMap.png" still has a folder and passes.
  const bool isInFolder = name.find('/') != name.npos;
  const bool isOwnName = name.starts_with("version.json") || name.find("fileMap") != name.npos;
  return isInFolder || !isOwnName;
}

static std::string without(std::string s, std::string_view part) {
  // An empty part would be found at the same place for ever.
  if (part.empty()) return s;
  for (size_t at = s.find(part); at != s.npos; at = s.find(part, at)) s.erase(at, part.size());
  return s;
}

FileMap readFileMap(const std::filesystem::path& database, Naming naming) {
  constexpr i64 mostTiles = 999;
  constexpr i64 mostBytes = i64(1) << 40;
  Sqlite db;
  if (!db.openReadOnly(database)) throw Error(text("%s can't be opened", database.string()));
  constexpr size_t mostRows = 1'000'000;
  size_t rows = 0;
  // Reads only a plain table: anything else may have endless rows, or columns that take endless time to compute.
  if (db.excute("select 1 from sqlite_master where name = 'fileMap' and type = 'table' and sql like 'create table%' and "
                "not exists (select 1 from pragma_table_xinfo('fileMap') where hidden)")
          .empty())
    throw Error(text("%s has no plain table fileMap", database.string()));
  FileMap map;
  db.each("select * from fileMap", {}, [&](const Sqlite::Row& row) {
    if (++rows > mostRows) throw Error(text("%s: too many rows", database.string()));
    if (row.size() < 3) throw Error(text("%s: too few columns", database.string()));
    FileEntry e{.name = {},
                .filename = row.text(0),
                .md5 = row.text(1),
                .size = row.number(2),
                .row = row.size() > 3 ? row.number(3) : 0,
                .col = row.size() > 4 ? row.number(4) : 0};
    // Cutting out the MD5 can yield a different path, so the checks below take both names. Two
    // rows may also end up with the same name; the later one then replaces the earlier.
    e.name = naming == Naming::WithMd5 ? without(e.filename, e.md5) : e.filename;
    const bool hasValidTiles = e.row >= 0 && e.col >= 0 && e.row <= mostTiles && e.col <= mostTiles;
    const bool hasValidSize = e.size >= 0 && e.size < mostBytes;
    if (isMd5(e.md5) && isResourceName(e.name) && isSafeName(e.filename) && hasValidSize && hasValidTiles)
      map.insert_or_assign(e.name, std::move(e));
    else
      log_error(text("%s: ignored the entry \"%s\", whose name, md5 or size is invalid", database.filename().string(), e.filename));
  });
  return map;
}

// ---- the file maps that the client writes ----

static std::string_view nameOf(Generated kind) { return kind == Generated::Extension ? "cexitfileMap" : "cuifileMap"; }
std::string generatedMapName(Generated kind) { return text("src/%s.lua", nameOf(kind)); }
// Escapes just what quoted() undoes: a'b becomes 'a\'b'. Other characters, even line breaks, stay
// as they are.
static std::string luaString(std::string_view s) {
  std::string out = "'";
  for (char c : s) {
    if (c == '\\' || c == '\'') out += '\\';
    out += c;
  }
  return out + "'";
}
std::string writeGeneratedMap(Generated kind, const FileMap& map) {
  std::string out = text("local %s = {", nameOf(kind));
  // Each entry of the extension pack's file map also has a row and a col: readGeneratedMap() expects them.
  const char* end = kind == Generated::Extension ? ",row = 0,col = 0},\n" : "},\n";
  // The server's filename isn't stored, and row and col are written as 0 whatever the entry holds.
  // An empty map gives no entries, which readGeneratedMap() accepts.
  for (auto& [name, e] : map) out += text("[%s]={md5 = %s,size = %s%s", luaString(name), luaString(e.md5), e.size, end);
  return out + text("}\nreturn %s", nameOf(kind));
}

namespace {
// A cursor over the text: each call consumes what it has read from the front of rest, or throws.
struct MapReader {
  std::string_view rest;
  void expect(std::string_view what) {
    if (!rest.starts_with(what)) throw Error(text("the file map has \"%s\" where \"%s\" is expected", rest.substr(0, 20), what));
    rest.remove_prefix(what.size());
  }
  std::string quoted() {
    expect("'");
    std::string out;
    for (size_t i = 0; i < rest.size(); ++i) {
      if (rest[i] == '\'') {
        rest.remove_prefix(i + 1);
        return out;
      }
      if (rest[i] == '\\') ++i;  // the next character is meant as it stands
      // After a backslash at the very end, i equals the size, and rest[i] would read past the
      // text.
      if (i == rest.size()) break;
      out += rest[i];
    }
    throw Error("the file map ends too early");
  }
  i64 number() {
    i64 n = 0;
    const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), n);
    // from_chars() reports an overflow or missing digits as an error but accepts a minus sign,
    // hence the second test.
    if (error != std::errc() || n < 0) throw Error("the file map has an invalid number");
    rest.remove_prefix(size_t(end - rest.data()));
    return n;
  }
};
}  // namespace

FileMap readGeneratedMap(Generated kind, std::string_view content) {
  MapReader in{content};
  FileMap map;
  in.expect("local ");
  in.expect(nameOf(kind));
  in.expect(" = {");
  while (in.rest.starts_with('[')) {
    FileEntry e;
    in.expect("[");
    e.name = in.quoted();
    in.expect("]={md5 = ");
    e.md5 = in.quoted();
    in.expect(",size = ");
    e.size = in.number();
    if (kind == Generated::Extension) {
      in.expect(",row = ");
      e.row = in.number();
      in.expect(",col = ");
      e.col = in.number();
    }
    in.expect("},\n");
    // Here filename stays empty, unlike in entries from readFileMap().
    map.insert_or_assign(e.name, std::move(e));
  }
  in.expect("}\nreturn ");
  in.expect(nameOf(kind));
  while (in.rest.ends_with('\n')) in.rest.remove_suffix(1);
  if (!in.rest.empty()) throw Error("the file map has more text after its end");
  return map;
}
