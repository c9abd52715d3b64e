#include <gtest/gtest.h>

#include "base/color.h"

TEST(Text, placesTakeNumbersAndTextsInTheirForm) {
  EXPECT_EQ(text("%s/%s %s%%", 3, "五", 12.5), "3/五 12.5%");
  EXPECT_EQ(text("%02d:%02d:%02d", 7, 125, 5.9), "07:125:05");
  EXPECT_EQ(text("%03d|%3d|%d", -7, -7, -0.5), "-07| -7|0");
  EXPECT_EQ(text("%.2f %0.1f %f", 2.345, 3, 1e300).substr(0, 8), "2.35 3.0");
  EXPECT_EQ(text("%s", i64(1) << 53), "9007199254740992");
  EXPECT_EQ(textOf("提升10%，%d级", 4), "提升10%，4级");  // tables write a lone percent sign
  EXPECT_THROW(textOf("%s"), Error);
  EXPECT_THROW(textOf("%99999999999d%s", 1), Error);
}

TEST(Colours, textsInEitherFormAnywhere) {
  const Colour orange = rgb(0xff8c00);
  for (auto text : {"#ff8C00", "x #12 #ff8c00ff", "(255,140,0)", "1,2 255,140,0"}) EXPECT_EQ(Color::parseStr(text), orange) << text;
  for (auto text : {"", "#ff8c0", "255, 140, 0", "1,2"}) EXPECT_THROW(Color::parseStr(text), Error) << text;
  EXPECT_EQ(Color::COLOR_ITEM[6], rgb(0xff69a9));
  EXPECT_EQ(Color::COLOR_ITEM_VALUE[6], rgb(0xfcff00));
  EXPECT_EQ(Color::getItemNameTxt("剑", 12), "<font color='#ff0505'>剑</font>");
}
