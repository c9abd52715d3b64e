/*
 * Checks how the game's tables are read, from text to C++ structs. Small sheets and literals are
 * written inline and handed to Sheet, readLiteral or ConfigManager::replace, then read back
 * through table, constants or literal and compared as text. Failures are compared as text too:
 * errorOf turns a thrown Error into its message, so a changed wording or position breaks a test.
 * Tests that use the ConfigManager create a TestClient first and replace a table before they read
 * it. Besides these samples, two tests run damaged input through both readers, and two others go
 * through the tables of the project itself.
 */
#include <gtest/gtest.h>
#include "core/data/levels.h"
#include "core/data/literal.h"
#include "damage.h"
#include "localserver/testclient.h"
#include "platform/os/files.h"

namespace {
// Fields are filled from the columns of the same name. The types matter for empty cells: an
// optional tells an empty price from a price of 0, and extra can be dereferenced even where the
// cell is empty, as describe does for each row.
struct Goods {
  i64 id;
  std::string_view name;
  std::optional<i64> price;
  std::span<const i64> maps;
  const Value* extra;
};
/// Describes a row, such as "3 铁剑, price 0, 4 maps, {n=2}".
std::string describe(const Goods& g) {
  return text("%s %s, price %s, %s maps, %s", g.id, g.name, g.price ? std::to_string(*g.price) : "none", g.maps.size(), g.extra->toText());
}
// Only Error is caught. Another exception, such as the std::out_of_range of a vector's at(),
// passes through and fails the test. The words "no error" are compared by restOf and by the test
// that loads all tables, so they must stay the same in all three places.
std::string errorOf(auto&& f) {
  try {
    f();
  } catch (const Error& e) { return e.what(); }
  return "no error";
}
/// What ./drive prints for that command.
std::string answerTo(std::vector<std::string_view> words) { return describeTable(words); }
struct GoodsSheet : testing::Test, TestClient {
  GoodsSheet() {
    the<ConfigManager>().replace("Goods",
                                 "# of the workshop\n"
                                 "id:i+\tname:s\tprice:i?\tmaps:l?\textra:v?\n"
                                 "*\t无\n"                                   // the defaults for all lines below
                                 "3-5 1\t铁剑\t0\t7,9-11\t{n = 2, {1}}\r\n"  // four rows in one line
                                 "\n"
                                 "4\t\" 木\\t剑\"\t\t{}\n"
                                 "-2--1\t\"\"\n"
                                 "9\n");
  }
};
}  // namespace

TEST_F(GoodsSheet, hasKeysRangesGroupsAndEmptyCells) {
  const auto goods = table<Goods>();
  std::vector<std::string> all;
  for (auto& g : goods.all()) all.push_back(describe(g));
  const std::string sword = " 铁剑, price 0, 4 maps, {[1],n=2}", nothingElse = ", price none, 0 maps, ";
  EXPECT_EQ(all, (std::vector<std::string>{"-2 " + nothingElse, "-1 " + nothingElse, "1" + sword, "3" + sword, "4" + sword,
                                           "4  木\t剑" + nothingElse, "5" + sword, "9 无" + nothingElse}));
  EXPECT_EQ(goods.size(), 7u);  // keys: two rows share the key 4
  EXPECT_EQ(goods.group(4).size(), 2u);
  EXPECT_EQ(goods.group(2).size(), 0u);
  EXPECT_FALSE(goods.find(2));
  EXPECT_TRUE(goods.group(4)[1].maps.data());  // {} is an empty list,
  EXPECT_FALSE(goods.find(9)->maps.data());    // while an empty cell is no list
}
TEST_F(GoodsSheet, isShownByCommands) {
  EXPECT_EQ(answerTo({"table", "Goods"}), "keys 7 rows 8");
  EXPECT_EQ(answerTo({"row", "Goods", "4"}),
            "at=Goods.tsv:4\tid=4\tname=铁剑\tprice=0\tmaps=[7,9,10,11]\textra={[1],n=2}\n"
            "at=Goods.tsv:6\tid=4\tname= 木\t剑\tmaps=[]");
  EXPECT_EQ(answerTo({"row", "Goods", "4", "price"}), "0\nabsent");
  EXPECT_EQ(answerTo({"row", "Goods", "2"}), "absent");
}
// The line that begins with * holds only defaults and isn't counted as a row.
TEST(Sheets, aTableWithoutRowsIsReportedByName) {
  TestClient c;
  the<ConfigManager>().replace("Goods", "id:i\tname:s\tprice:i?\tmaps:l?\textra:v?\n*\t无\n");
  EXPECT_EQ(errorOf([] { table<Goods>(); }), "Goods.tsv has no rows");
}
TEST(Sheets, readTextKeysAndRepeatedCells) {
  // The cell "cut burn" puts its line under two keys, and ^ lets an empty cell repeat the one
  // above. That makes five rows under three keys: aim at 0, burn at 1 and 2, cut at 3 and 4.
  const Sheet s("Named", "id:s+\tlevel:i\tdistance:i^\ncut burn\t1\t7\ncut burn\t2\t\naim\t1\t3\n");
  EXPECT_EQ(s.countKeys(), 3u);
  EXPECT_EQ(s.group("aim").first, 0u);  // groups are sorted by their keys
  const auto [first, count] = s.group("cut");
  ASSERT_EQ(count, 2u);
  // The place of a group counts rows in sorted order, so first + 1 is the row of cut with level 2.
  // Its key reads as "cut" alone, and its distance of 7 comes from the line above.
  const Row second(s, s.getRows()[first + 1]);
  EXPECT_EQ(std::string_view(second["id"]), "cut");
  EXPECT_EQ(i64(second["distance"]), 7);
  EXPECT_EQ(errorOf([&] { (void)second["distanz"]; }), "Named has no column distanz");
  EXPECT_EQ(errorOf([&] { (void)std::string_view(second["level"]); }), "Named.level has the type i, but the code reads it as s");
}
namespace {
/// The tables of another owner may lack most of these columns.
struct Skins {
  // A sheet without these columns is still accepted, and the fields stay zero or empty. An
  // optional field such as vip needs no entry here.
  static constexpr std::string_view mayLack[] = {"power", "maps", "extra"};
  // Names the field that gets the row's place within its group, counted from 1, instead of a
  // column's value.
  static constexpr std::string_view rowNumber = "level";
  i64 id, level, power;
  std::span<const i64> maps;
  const Value* extra;
  std::optional<i64> vip;
};
// Has no mayLack, so a sheet without a price is refused for this struct although the same sheet
// can be read as Skins.
struct SkinPrices {
  i64 id, price;
};
}  // namespace
TEST(Sheets, mayLackColumnsThatAStructNames) {
  TestClient c;
  the<ConfigManager>().replace("Skins", "id:i+\tname:s\n7\tred\n7\tblue\n8\tgreen\n7\tgrey\n");
  std::string levels;
  for (auto& skin : table<Skins>().all()) {
    levels += text("%s/%s ", skin.id, skin.level);
    EXPECT_TRUE(!skin.power && !skin.vip && skin.maps.empty() && !*skin.extra);
  }
  // The row "grey" stands below the one of key 8 but is the third of key 7, so it gets level 3:
  // places are counted per key, not per line.
  EXPECT_EQ(levels, "7/1 7/2 7/3 8/1 ");
  EXPECT_EQ(errorOf([] { table<SkinPrices>("Skins"); }), "Skins has no column price");
}
TEST(Sheets, areReportedOnceIfFaulty) {
  TestClient c;
  the<ConfigManager>().replace("Skins", "id:i\n1\n");
  // A window may ask for its table again in each frame. Three failures with the same message must
  // leave one entry in the list of errors, not three.
  for (int frame = 0; frame < 3; ++frame) protect("a window", [] { table<SkinPrices>("Skins"); });
  EXPECT_EQ(c.errors(), std::vector<std::string>{"a window: Skins has no column price"});
}
TEST(Sheets, anErrorNamesItsPlace) {
  // A place is written as sheet, line and cell, where the last number counts cells, not
  // characters. Mistakes inside a quoted text or a value add their own place within the cell, such
  // as text:1:3. The largest number allowed is 2 to the power of 53, so the case with one more is
  // refused.
  const std::pair<const char*, const char*> cases[] = {
      {"", "T:1:1: the line that names the columns is missing"},
      {"id\tname:s\n", "T:1:1: column \"id\" must end with its type: :i integer, :s text, :l list, :v any value"},
      {"id:i\ta:x\n", "T:1:2: column \"a:x\" must end with its type: :i integer, :s text, :l list, :v any value"},
      {"id:i\ta:i\ta:s\n", "T:1:3: two columns are named a"},
      {"id:i\ta:i\n1\t1\n2\tone\n", "T:3:2 (a): not a number: \"one\""},
      {"id:i\ta:i\n1\n", "T:2:2 (a): the cell is empty: fill it in, or write a:i? in the header"},
      {"id:i\ta:l\n1\t1,,2\n", "T:2:2 (a): not a number: \"\""},
      {"id:i\ta:i\n1\t9007199254740993\n", "T:2:2 (a): 9007199254740993 is too large a number: the limit is 9007199254740992"},
      {"id:i\ta:s\n1\tx\ty\n", "T:2:3: the row has more cells than the table has columns"},
      {"id:i\ta:s\n1\t\"x\n", "T:2:2 (a): text:1:3: the closing quote is missing"},
      {"id:i\ta:v\n1\t{1,\n", "T:2:2 (a): value:1:4: the text ends where a value is expected"},
      {"id:i\n5-3\n", "T:2:1 (id): the range ends before it begins"},
      {"id:i\n1-9000000000\n", "T:2:1 (id): the table has too many rows or numbers"},
      {"id:i\ta:i\n\t1\n", "T:2:1 (id): the row has no key in its first cell"},
      {"id:i\ta:i\n1-5\t1\n# else\n3\t2\n", "T:4: id 3 is already in line 2 (if a key may have several rows, begin the header with id:i+)"},
  };
  for (auto& [content, error] : cases) {
    std::string found;
    // Faults in rows are collected by the sheet, while a refused sheet throws, which leaves found
    // empty and the message in refused. If a sheet has no faults at all, at(0) throws something
    // that errorOf doesn't catch, and the test fails.
    const std::string refused = errorOf([&] { found = Sheet("T", content).getFaults().at(0); });
    EXPECT_EQ(found.empty() ? refused : found, error);  // a wrong line is left out; only a wrong header closes the table
  }
}
/// What is left of a sheet with mistakes: each row's key, price and line, such as "1:5@2", and how many mistakes there are. If the sheet is
/// refused, the error.
std::string restOf(std::string_view content) {
  std::string rest;
  const auto error = errorOf([&] {
    const Sheet s("T", std::string(content));
    for (const auto row : s.getRows()) rest += text("%s:%s@%s ", Cell(s, row, 0).toText(), i64(Row(s, row)["price"]), s.lineOf(row));
    rest += text("%s wrong", s.getFaults().size());
  });
  // When the sheet is refused, whatever had been gathered in rest is dropped and only the message
  // is returned.
  return error == "no error" ? rest : error;
}
TEST(Sheets, leaveOutOnlyTheRowsOfWrongKeys) {
  std::string manyWrong = "id:i\tprice:i\n";
  for (int line = 0; line < 21; ++line) manyWrong += "1\tx\n";
  const std::pair<std::string, const char*> cases[] = {
      {"id:i\tprice:i\n1\tx\n# b\n\n2\t6\n", "2:6@5 1 wrong"},
      {"id:i+\tprice:i\n1\t1\n2\t5\n1\tx\n1\t3\n", "2:5@3 1 wrong"},  // with +, a row's place in its group says which level it is
      {"id:i*\tprice:i\n1\t1\n2\t5\n1\tx\nx\t2\n1\t3\n", "1:1@2 1:3@6 2:5@3 2 wrong"},  // with *, the place means nothing
      {"id:i+\tprice:i^\n1\tx\n1\t\n2\t5\n2\t\n", "2:5@4 2:5@5 1 wrong"},
      {"id:s+\tprice:i\nb\t1\na c\tx\nc\t2\na\t3\nd\t4\n", "b:1@2 d:4@6 1 wrong"},
      {"id:i\tprice:i\n1-3 x\t1\n3\t2\n4\t5\n", "4:5@4 1 wrong"},
      {"id:i\tprice:i\n1\t5\n1\t6\n", "1:5@2 1 wrong"},
      {manyWrong, "more than 20 lines are wrong, the first at T:2:2 (price): not a number: \"x\""},
      // without knowing the key, nobody can tell which group lacks a row
      {"id:i+\tprice:i\n1\t1\nx\t2\n", "T:3:1 (id): not a number: \"x\""},
      {"id:i+\tprice:i\n1 x 2\t1\n2\t2\n", "T:2:1 (id): not a number: \"x\""},
      {"id:i\tprice:i\n*\tx\n1\t2\n", "T:2:2 (price): not a number: \"x\""},
  };
  for (auto& [content, rest] : cases) EXPECT_EQ(restOf(content), rest) << content;
  EXPECT_EQ(Sheet("T", "id:i\n1-50\n1-50\n").getFaults().size(), 1u);  // a line is one mistake, however many keys it repeats
}
namespace {
// The key of these rows is a level, which is how rowOfLevel looks them up.
struct Steps {
  i64 id, price;
};
}  // namespace
/// A player on a level whose line is wrong doesn't get what the highest level gives.
TEST(Sheets, aMissingLevelIsNotTheLast) {
  TestClient c;
  the<ConfigManager>().replace("Steps", "id:i\tprice:i\n1\t1\n2\tx\n3\t3\n");
  // A level for which rowOfLevel finds no row counts as 0, so that a missing row shows up in the
  // list below.
  const auto priceAt = [](i64 level) { return rowOfLevel(table<Steps>(), level) ? rowOfLevel(table<Steps>(), level)->price : 0; };
  // Level 0 lies below the first row and gets nothing. Level 2 was left out and gets nothing
  // either, rather than the price of 1 or 3. Level 9 lies above the last row and gets that row's
  // 3.
  EXPECT_EQ((List{priceAt(0), priceAt(1), priceAt(2), priceAt(3), priceAt(9)}), (List{0, 1, 0, 3, 3}));
  // isLeftOut tells a key whose line is wrong from one that the sheet never had, such as 4.
  EXPECT_TRUE(table<Steps>().isLeftOut(2) && !table<Steps>().isLeftOut(4));
}

// ADD_FAILURE doesn't stop the test, so one run lists the faults of all sheets.
TEST(Sheets, ofTheProjectHaveNoMistakes) {
  TestClient c;
  for (auto& [name, path] : the<Files>().byName("config", ".tsv"))
    for (auto& fault : the<ConfigManager>().sheet(name).getFaults()) ADD_FAILURE() << fault;
}

TEST(Sheets, canBeMadeFromExportedModules) {
  if (std::system("command -v python3 >/dev/null")) GTEST_SKIP() << "tools/sheet needs python3";
  const TemporaryFolder home;
  // The commands below name only the module, never the sheet. The tool is therefore copied to a
  // folder of its own, with assets/config beside tools, and the project's sheets aren't touched.
  const auto tool = home.path / "tools/sheet", module = home.path / "Goods.lua", sheet = home.path / "assets/config/Goods.tsv";
  Files::write(tool, Files::readAt("tools/sheet").value());
  const std::string before = "# of the workshop\nid:i\tname:s\tprice:i\tmaps:l?\tours:i\textra:v?\n1\t铁剑\t1\t\t1\t\n";
  // Each pair is a module and the lines expected below the sheet's first comment, or an empty text
  // if the tool must refuse. In the first case 100 + 2 * 7 becomes 114, true becomes 1, and the
  // (null) between 7 and 9 becomes 0. Key 4 has several rows, so the header gets id:i+, and they
  // are ordered by their inner keys, [1] before [2]. The column "ours" disappears because the
  // module lacks it.
  const std::pair<std::string, std::string> cases[] = {
      // single rows and groups; empty cells; a column that only the module has, and one that it lacks
      {"-- CfgGoods\nlocal Goods = {\n"
       "[3] = {id = 3, extra = {n = 2, {1}}, name = \"铁剑\", more = true, price = 100 + 2 * 7, maps = {7,(null),9}},\n"
       "[4] = {\n[2] = {id = 4, extra = (null), name = \"\", price = 5, maps = {8}},\n"
       "[1] = {id = 4, extra = (null), name = \" 木\\\"剑\", price = (null), maps = {(null)}},\n},\n}\nreturn Goods\n",
       "id:i+\tname:s\tprice:i\tmaps:l?\textra:v?\tmore:i?\n"
       "3\t铁剑\t114\t7,0,9\t{n = 2, [1] = {[1] = 1}}\t1\n4\t\" 木\\\"剑\"\t0\t{}\t\t\n4\t\t5\t8\t\t\n"},
      // a byte order mark and comments; a value in place of a row, and rows below a name
      {"\xef\xbb\xbf--[[ [1] = {} ]] return {[5] = \"a\\tb\", tasks = {[6] = {name = 'c', price = -1}}}",
       "id:i\tname:s\tprice:i\n5\t\"a\\tb\"\t0\n6\tc\t-1\n"},
      // what doesn't fit leaves the sheet as it was
      {"return {[3] = {name = \"x\", price = 0.5}}", ""},
      {"return {[3] = {name = \"x\" price = 1}}", ""},
  };
  for (auto& [content, rows] : cases) {
    // Each case starts from the same old sheet, so a refused module must leave exactly this text
    // behind.
    Files::write(sheet, before);
    Files::write(module, content);
    const bool isRead = std::system(text("python3 %s %s >/dev/null 2>&1", tool.string(), module.string()).c_str()) == 0;
    EXPECT_EQ(isRead, !rows.empty()) << content;
    EXPECT_EQ(Files::readAt(sheet), rows.empty() ? before : "# of the workshop\n" + rows);
  }
  // if the first of two modules is missing, the second one is still converted
  Files::write(sheet, before);
  Files::write(module, cases[1].first);
  // The exit code still reports the missing module, although the other one is converted.
  EXPECT_NE(std::system(text("python3 %s missing.lua %s >/dev/null 2>&1", tool.string(), module.string()).c_str()), 0);
  EXPECT_EQ(Files::readAt(sheet), "# of the workshop\n" + cases[1].second);
}

TEST(Literals, areReadInEveryForm) {
  const auto v = readLiteral(
      "local map = { -- of pages\n"
      "  5, 'it\\'s', [4] = \"d\", [3] = -0.5; name = {true, false}, ['a.b'] = {n = 1}, [0] = {} }\n"
      "return map\n",
      "T");
  // The list runs from key 1 to 4, whether a key was written out or follows from its position; key
  // 0 and the names aren't part of it.
  EXPECT_EQ(v.list().size(), 4u);
  EXPECT_EQ(v[3].fraction(), -0.5);
  EXPECT_EQ(v["a.b"]["n"].number(), 1);
  EXPECT_TRUE(v["name"][1].truth());
  EXPECT_TRUE(v[0].isTable());
  // Looking up a missing key gives an empty value that can be searched further, so a path needs no
  // check at each step.
  EXPECT_FALSE(v["none"]["deeper"]);
  // The fallback stands in for a missing value only; a text that is no number, as in the next
  // check, is an error.
  EXPECT_EQ(v["none"].number(7), 7);
  EXPECT_EQ(errorOf([&] { v[2].number(); }), "expected a whole number, but found a text");
  // The return after "local" may be missing, but if it is there, it must name the same variable,
  // as a case in anErrorNamesItsPlace shows.
  for (auto* seven : {"7", "return 7", "local return = 7"}) EXPECT_EQ(readLiteral(seven, "T").number(), 7) << seven;
}
TEST(Literals, takeWhatOtherTablesWrite) {
  const auto v = readLiteral("{look = 100000000 + 30058, days = 2 * 86400 - 0.5, \"a\", nil, {0, 0}, on = 1, off = 0, level = '12'}", "T");
  EXPECT_EQ(v["look"].number(), 100030058);
  EXPECT_EQ(v["days"].fraction(), 172799.5);
  // nil takes up a position without leaving a value, so the table after it has the key 3, not 2.
  EXPECT_FALSE(v[2]);
  EXPECT_EQ(v[3].list().size(), 2u);
  EXPECT_TRUE(v["on"].truth() && !v["off"].truth());
  EXPECT_EQ(v["level"].number(), 12);
}
namespace {
struct Gift {
  // The price may also be written as cost, as the second gift of the test does.
  static constexpr Also also[] = {{"price", "cost"}};
  i64 price;
  std::vector<i64> items;
  std::map<i64, i64> odds;
  // The underscore is there because double is a keyword of C++; the literal has the key without
  // it.
  std::optional<bool> double_;
  bool operator==(const Gift&) const = default;
};
struct Gifts {
  std::vector<Gift> list;
};
}  // namespace
TEST(Literals, fillStructsFromEveryForm) {
  TestClient c;
  const auto v = readLiteral(
      "{day = 3, [4] = {cost = 2, items = {[9] = 90, [3] = 30}, odds = {[7] = 1}}, {price = 1, items = 5, odds = {}, double = 1}}", "T");
  // The gifts are ordered by their keys, 1 before 4, although 4 is written first, and the named
  // key "day" isn't taken for a gift. Items follow the same rule: [9] = 90 and [3] = 30 give 30,
  // 90. A single 5 becomes a list of one.
  const std::vector<Gift> expected{{1, {5}, {}, true}, {2, {30, 90}, {{7, 1}}, {}}};
  EXPECT_EQ(literal<Gifts>(v).list, expected);
  EXPECT_EQ(literal<std::vector<Gift>>(v[4]), std::vector<Gift>{expected[1]});  // a single record is a list of one
}
TEST(Literals, anErrorNamesItsPlace) {
  // Here the last number of a place counts characters. In "{[2]=1, 5, 6}" the 5 takes key 1 and
  // the 6 would need key 2, which is taken, so the error points at the 6. The limit of 60 nested
  // tables stops the last case at its 61st brace.
  const std::pair<std::string, const char*> cases[] = {
      {"", "T:1:1: the text ends where a value is expected"},
      {"{1,\n 2", "T:2:3: a comma or } is missing"},
      {"{a=1, a=2}", "T:1:7: the table has this key already"},
      {"{[2]=1, 5, 6}", "T:1:12: the table has this key already"},
      {"{os.exit()}", "T:1:2: expected a number, a quoted text, true, false or a table"},
      {"{1..2}", "T:1:2: not a number"},
      {"{12a}", "T:1:2: not a number"},
      {"{'a\n'}", "T:1:4: the closing quote is missing"},
      {"{} {}", "T:1:4: there is more text after the end of the value"},
      {"local a = {} return b", "T:1:22: \"return a\" is missing at the end"},
      {std::string(1000, '{'), "T:1:61: more than 60 tables are inside one another"},
  };
  for (auto& [content, error] : cases) EXPECT_EQ(errorOf([&] { readLiteral(content, "T"); }), error);
}

namespace {
// The struct's name picks the table, and each field is looked up in its rows by name.
struct CfgEtc {
  i64 km_value_max;
  std::span<const i64> addition_pos_types;
};
}  // namespace
TEST(Constants, areReadByTheNamesOfAStruct) {
  TestClient c;
  EXPECT_EQ(constants<CfgEtc>().km_value_max, 100);
  EXPECT_EQ(constants<CfgEtc>().addition_pos_types[1], 2);
  // The new table must be used at once, although the old one has just been read.
  the<ConfigManager>().replace("CfgEtc", "name:s\tvalue:v\nkm_value_max\t{1,2}\naddition_pos_types\t{1}\n");
  EXPECT_EQ(errorOf([] { constants<CfgEtc>(); }), "CfgEtc: the value of km_value_max has another type than the code reads");
  the<ConfigManager>().replace("CfgEtc", "name:s\tvalue:v\nkm_value_max\t1\n");
  EXPECT_EQ(errorOf([] { constants<CfgEtc>(); }), "CfgEtc has no row addition_pos_types");
}

// Damaged tables must be refused, or read without any harm to the client.
TEST(Sheets, surviveDamage) {
  const std::string intact =
      "# of the workshop\n"
      "id:i+\tname:s\tprice:i?\tmaps:l?\textra:v?\tcd:i^\n"
      "*\t无\n"
      "3-5 1\t铁剑\t0\t7,8-9\t{n = 2, {1}}\t4\n"
      "4\t\"a\\tb\"\t\t{}\t'x'\n"
      "-2--1\t\"\"\t9007199254740992\t\t0.5\t1\n"
      "9\t\t\t1\t{{},{1,\"b\"}}\t-3\n";
  // These characters mean something in a sheet: separators, quotes, braces, signs of the header
  // and letters of column types. Damage made of them gets past the first checks more often than
  // arbitrary bytes would.
  Damage damage("\t\t\n\r\"{},-*#:?^0 \\islv");
  size_t read = 0;
  for (int round = 0; round < 20000; ++round) {
    const auto text = damage.of(intact);
    try {
      const Sheet s("T", text);
      // Damage may change the type of the key column, and only numbers can be looked up through
      // row.key.
      const bool hasNumbersAsKeys = s.getColumns()[0].type == 'i';
      for (const auto row : s.getRows()) {
        // Turning each cell into text reads it in full, so that a bad offset or length would come
        // to light here.
        for (size_t i = 0; i < s.getColumns().size(); ++i) (void)Cell(s, row, i).toText();
        const bool isFound = !hasNumbersAsKeys || s.group(row.key).count > 0;
        ASSERT_TRUE(isFound) << text;
      }
      ++read;
    } catch (const Error&) {}
  }
  // Without a minimum, the test would also pass if nearly every damaged sheet were refused and no
  // rows were ever walked through.
  EXPECT_GT(read, 1000u);
}
TEST(Literals, surviveDamage) {
  const std::string intact =
      "local t = { -- pages\n  5, 'it\\'s', [4] = \"d\", [-3] = -0.5; name = {true, false}, ['a.b'] = {n = 1e3}, [0] = {} }\nreturn t\n";
  Damage damage("{}[]=,;'\"\\-.e0 \nt");
  size_t read = 0;
  for (int round = 0; round < 20000; ++round) try {
      read += !readLiteral(damage.of(intact), "T").toText().empty();
    } catch (const Error&) {}
  EXPECT_GT(read, 500u);
}

// Every table that comes with the game must load.
TEST(Tables, allOfThemLoad) {
  TestClient c;
  size_t count = 0;
  const auto folder = the<Files>().find("config/CfgEtc.tsv")->parent_path();
  for (auto& file : std::filesystem::recursive_directory_iterator(folder)) {
    // Sheets in subfolders are named by their path below config, without the ending.
    const auto name = std::filesystem::relative(file.path(), folder).replace_extension().string();
    const auto error = errorOf([&] {
      // Faults in single rows don't throw, so this fails only for a sheet that is refused as a
      // whole; ofTheProjectHaveNoMistakes looks at the rows.
      if (file.path().extension() == ".tsv") the<ConfigManager>().sheet(name);
      if (file.path().extension() == ".table") the<ConfigManager>().handWrittenTable(name);
    });
    EXPECT_EQ(error, "no error");
    ++count;
  }
  // The count includes each entry of the walk, also folders, and is only a floor that shows that
  // the right folder was found.
  EXPECT_GT(count, 200u);
}
