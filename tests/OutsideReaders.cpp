/*
 * Hands valid input to Noise, whose spoiled copies go to a callback that runs the readers of file
 * maps, generated maps, server lists and URLs on them. The callbacks catch nothing themselves, so
 * an Error thrown by a reader goes on to spoil. Fixed inputs also pin down what must be refused
 * and what must be read back unchanged.
 */
#include <gtest/gtest.h>

#include "core/update/filemap.h"
#include "core/web/call.h"
#include "core/web/serverlist.h"
#include "localserver/resourceserver.h"
#include "noise.h"
#include "platform/os/files.h"
#include "platform/os/md5.h"
#include "platform/os/sqlite.h"

// Whatever a server, a disk or another program delivers, its reader must return something harmless or throw an Error.
namespace {
// The ASSERT macros return from this function only: it stops at the first bad entry, and the
// calling test goes on.
void expectSafe(const FileMap& map) {
  for (auto& [name, file] : map) {
    ASSERT_TRUE(isResourceName(name)) << name;
    ASSERT_TRUE(isMd5(file.md5) && file.size >= 0 && file.row <= 999 && file.col <= 999) << name;
  }
}
}  // namespace

TEST(OutsideReaders, damagedFileMapsOfAServerDoNoHarm) {
  Resources offered;
  // The remainders cover all fifteen pairs of row 0 to 2 and column 0 to 4; file 7 gets row 1 and
  // column 2.
  for (int i = 0; i < 50; ++i)
    offered.update[text("res_common/folder/%s.png", i)] = {.content = std::to_string(i), .row = i % 3, .col = i % 5};
  ResourceServer server(offered);
  // The process id keeps tests that run at the same time in other processes from writing to the
  // same file.
  const auto file = std::filesystem::temp_directory_path() / text("map-%s.db", ::getpid());
  Noise().spoil(server.handle({"GET", "/sfileMap1.db", "", ""}).body, [&](const std::string& bytes) {
    Files::write(file, bytes);
    expectSafe(readFileMap(file, Naming::WithMd5));
  });
  // Reading one of these would never end, or would fill the memory.
  for (auto* endless : {"create view fileMap as with recursive n(i) as (select 1 union all select i + 1 from n) select i, i, i from n",
                        "create table fileMap(filename, md5, size as (length(hex(zeroblob(400000000)))))"}) {
    // Starts from a new database, because the second statement would fail if the view of the same
    // name from the first still existed.
    Sqlite::remove(file);
    Sqlite(file).excute(endless);
    EXPECT_THROW(readFileMap(file, Naming::WithMd5), Error);
  }
  Sqlite::remove(file);
}

TEST(OutsideReaders, theClientsOwnFileMapsAreReadSafelyAndAsWritten) {
  FileMap map;
  for (auto* name : {"a/b.png", "it's", "back\\slash", "中"}) map[name] = {name, name, md5(name), 5};
  for (auto kind : {Generated::Extension, Generated::Ui}) {
    const std::string written = writeGeneratedMap(kind, map);
    const FileMap read = readGeneratedMap(kind, written);
    ASSERT_EQ(read.size(), map.size());
    for (auto& [name, file] : map) EXPECT_EQ(read.at(name).md5, file.md5) << name;
    Noise().spoil(written, [&](const std::string& text) { readGeneratedMap(kind, text); });
  }
  EXPECT_EQ(writeGeneratedMap(Generated::Ui, {}), "local cuifileMap = {}\nreturn cuifileMap");
  EXPECT_EQ(writeGeneratedMap(Generated::Extension, {{"n", {"n", "n", "m", 5}}}),
            "local cexitfileMap = {['n']={md5 = 'm',size = 5,row = 0,col = 0},\n}\nreturn cexitfileMap");
  EXPECT_THROW(readGeneratedMap(Generated::Ui, "local cuifileMap = {}\nos.exit()\nreturn cuifileMap"), Error);
}

TEST(OutsideReaders, damagedWebAnswersDoNoHarm) {
  EXPECT_TRUE(parseJson(std::string(120000, '[') + std::string(120000, ']')).is_null())
      << "reads nested lists however deep they are, which would exhaust the stack";
  // The escaped quote doesn't end the text, so the outer list has two elements: the text with its
  // brackets, and [1].
  EXPECT_EQ(parseJson(R"(["[[\"[[{", [1]])").size(), 2u) << "takes brackets inside of a text for nested lists";
  const std::string answer = R"({"srv_list":{"1001":{"srv_id":"1001","srv_name":"a","client_port":1,"is_recommend":1}},"status":1,)"
                             R"("data":{"my_srv_player_info":{"1001":[{"player_name":"x","level":1}]}}})";
  Noise().spoil(answer, [&](const std::string& text) {
    const WebAnswer got{200, parseJson(text), text};
    got.isGood();
    readServerList(got.body, {});
    readServer(got.data());
    Url::parseURL(text);
  });
}
