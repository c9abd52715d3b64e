#include "localserver/driver.h"

#include <gtest/gtest.h>

TEST(Driver, playsByWords) {
  Driver d;
  EXPECT_EQ(d.run("table JingjieData"), "keys 90 rows 90\n");
  EXPECT_EQ(d.run("row JingjieData 3 level"), "3\n");
  EXPECT_EQ(d.run("row JingjieData 3 nonsense"), "absent\n");
  d.run("login 2 80");
  d.run("open JingJieView");
  EXPECT_EQ(d.run("views").substr(0, 12), "JingJieView\n");
  EXPECT_THROW(d.run("click JingJieView btnUp"), Error);  // disabled while the guide is shown
  d.run("close JingJieView");
  EXPECT_THROW(d.run("read JingJieView btnUp"), Error);
  EXPECT_THROW(d.run("click"), Error);
  EXPECT_THROW(d.run("dance"), Error);
}
