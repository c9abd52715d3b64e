#include "core/web/url.h"

#include <gtest/gtest.h>

#include "platform/os/md5.h"

TEST(Url, encodesAndDecodes) {
  // Forms end their lines by "\r\n". Each "\n" gets a "\r", even if it has one already.
  const std::pair<Url::Value, const char*> cases[] = {
      {"a b", "a+b"},
      {"a+b", "a%2Bb"},
      {"~-_.", "~-_."},
      {"*", "%2A"},
      {"é", "%C3%A9"},
      {"中", "%E4%B8%AD"},
      {"\n", "%0D%0A"},
      {"\r\n", "%0D%0D%0A"},
      {i64(6), "6"},
      {6.48, "6.48"},
      {6.0, "6"},
      {0.01, "0.01"},
      {i64(1) << 53, "9007199254740992"},
  };
  for (auto& [value, encoded] : cases) EXPECT_EQ(Url::urlEncode(value), encoded);
  EXPECT_EQ(Url::urlDecode("a%2Bb+c"), "a+b c");
  EXPECT_EQ(Url::urlDecode("%0D%0A%e4%B8%AD"), "\n中");
  EXPECT_EQ(Url::urlDecode("100%"), "100%");
  EXPECT_EQ(Url::urlDecode("%zz%4"), "%zz%4");
}
TEST(Url, formLeavesOutWhatIsMissing) { EXPECT_EQ(Url::makeData({{"a", "x y"}, {"none", {}}, {"b", i64(2)}}), "a=x+y&b=2"); }
TEST(Url, parsesAnAddress) {
  using Map = std::map<std::string, std::string>;
  EXPECT_EQ(Url::parseURL("x?a=1&b=%E4%B8%AD"), (Map{{"a", "1"}, {"b", "中"}}));
  // A field without a value is left out. A second "=" ends a value, and a second "?" ends the fields.
  EXPECT_EQ(Url::parseURL("x?a=1&bare&c=2=3?d=4"), (Map{{"a", "1"}, {"c", "2"}}));
}
TEST(Url, signsTheInnerForm) {
  const auto sent = Url::parseURL(Url::makeUrlData({{"a", "x y"}, {"b", i64(2)}}, "secret", 1700000000));
  const std::string form = "a=x+y&b=2", time = "1700000000", key = "secret";
  EXPECT_EQ(sent.at("data"), form);
  EXPECT_EQ(sent.at("time"), time);
  EXPECT_EQ(sent.at("sign"), md5(form + time + key));
  EXPECT_THROW(Url::makeUrlData({}, "", 0), Error);
}
