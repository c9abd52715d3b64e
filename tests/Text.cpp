#include <gtest/gtest.h>

#include "base/color.h"
#include "base/texts.h"
#include "core/data/language.h"
#include "localserver/testclient.h"

TEST(Text, aNameConsistsOfVisibleLetters) {
  for (auto name : {"a", "风云", "player one", "é·1"}) EXPECT_TRUE(isName(name)) << name;
  for (auto name : {"", "   ", " a", "a ", "<br/>", "a&b", "风\n云", "\u3000", "a\u200b", "\u3164", "\xff"})
    EXPECT_FALSE(isName(name)) << name;
}
TEST(Text, placeholdersTakeNumbersAndTexts) {
  EXPECT_EQ(text("%s/%s %s%%", 3, "五", 12.5), "3/五 12.5%");
  EXPECT_EQ(text("%02d:%02d:%02d", 7, 125, 5.9), "07:125:05");
  EXPECT_EQ(text("%03d|%3d|%d", -7, -7, -0.5), "-07| -7|0");
  EXPECT_EQ(text("%.2f %0.1f %f", 2.345, 3, 1e300).substr(0, 8), "2.35 3.0");
  EXPECT_EQ(text("%s", i64(1) << 53), "9007199254740992");
  EXPECT_EQ(textOf("提升10%，%d级", 4), "提升10%，4级");  // some texts in tables have a plain percent sign
  EXPECT_THROW(textOf("%s"), Error);
  EXPECT_THROW(textOf("%99999999999d%s", 1), Error);
}

TEST(Colours, areFoundInTexts) {
  const Colour orange = rgb(0xff8c00);
  for (auto text : {"#ff8C00", "(255,140,0)"}) EXPECT_EQ(Color::parseStr(text), orange) << text;
  // Something else may stand before the colour, and an opacity behind it.
  for (auto text : {"x #12 #ff8c00ff", "1,2 255,140,0"}) EXPECT_EQ(Color::parseStr(text), orange) << text;
  for (auto text : {"", "#ff8c0", "255, 140, 0", "1,2"}) EXPECT_THROW(Color::parseStr(text), Error) << text;
}
TEST(Colours, ofItemsShowTheirQuality) {
  EXPECT_EQ(Color::COLOR_ITEM[6], rgb(0xff69a9));
  EXPECT_EQ(Color::COLOR_ITEM_VALUE[6], rgb(0xfcff00));
  EXPECT_EQ(Color::getItemNameTxt("剑", 12), "<font color='#ff0505'>剑</font>");
}

TEST(Text, isSplit) {
  EXPECT_EQ(split("a,,b:c", ",:"), Parts({"a", "b", "c"}));
  EXPECT_EQ(split("{x}{y}", "{}"), Parts({"x", "y"}));
  EXPECT_EQ(split2("a,,b,", ","), Parts({"a", "", "b", ""}));
  EXPECT_EQ(split2("a<>b<>c", "<>", 2), Parts({"a", "b"}));  // only the first two parts
  EXPECT_EQ(split2("abc", "&"), Parts({"abc"}));
}
TEST(Text, isANumberOnlyAsAWhole) {
  for (auto wrong : {"", "1 ", "12x", "99999999999999999999"}) EXPECT_FALSE(toNumber(wrong)) << wrong;
  EXPECT_EQ(toNumber("-7"), -7);
}
TEST(Text, lettersAreCountedNotBytes) {
  const std::string_view mixed = "ab中文1";
  EXPECT_EQ(GetMaxLenString(mixed, 3), "ab中");
  EXPECT_EQ(GetMaxLenStrWithDot(mixed, 3), "ab中......");
  EXPECT_EQ(GetMaxLenStrWithDot(mixed, 5), mixed);
  EXPECT_EQ(stringInsert("中文a", "\n"), "中\n文\na");
  EXPECT_EQ(StringToTable("\x80\xff中\xe4"), Parts({"中", "\xe4"}));  // bytes that begin no letter are skipped
  const auto n = GetStringWordNum(mixed);
  EXPECT_EQ(text("%s %s %s", n.letters, n.digits, n.latin), "5 1 2");
}
/// A Chinese letter is twice as wide as a Latin one. A letter that begins within the width counts whole. The first one always counts.
TEST(Text, aWidthIsFilledByWholeLetters) {
  const std::string_view mixed = "ab中文1";
  constexpr int unlimited = -1;
  for (auto [width, part] : {std::pair(0, "a"), {3, "ab中"}, {4, "ab中"}, {5, "ab中文"}, {unlimited, "ab中文1"}})
    EXPECT_EQ(GetUTFLenWithCount(mixed, width), std::string_view(part).size()) << width;
}
TEST(Text, placeholdersNameTheirValueByANumber) { EXPECT_EQ(strArgSub("{0}+{1}={2}{x}", 1, "{0}"), "1+{0}={2}{x}"); }
TEST(Text, numbersUpToTwentyHaveChineseWords) {
  EXPECT_EQ(getChineseNum(0) + getChineseNum(10) + getChineseNum(17) + getChineseNum(20) + getChineseNum(21), "零十十七二十");
}
TEST(Text, numbersAreRounded) {
  for (auto [number, whole] : {std::pair(2.5, 3), {2.4999, 2}, {-2.7, -2}}) EXPECT_EQ(getRounding(number), whole);
  EXPECT_EQ(getRounding(2.675, 2), 2.67);  // the computer stores a number that is a little less than 2.675
}

TEST(Text, comesFromTheLanguageTable) {
  TestClient c;
  the<ConfigManager>().replace("language", "id:i\ttext:s\n7\t共{0}件，{1}%\n");
  EXPECT_EQ(lang(7, 3, 50), "共3件，50%");
  EXPECT_EQ(lang(8), "");
}
