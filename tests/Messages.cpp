#include <gtest/gtest.h>
#include <random>
#include "core/testclient.h"

// Well-formed messages with absurd contents, then plain noise, at every receiver, with every view open.
TEST(Messages, nothingFromOutsideDoesHarm) {
  TestClient c;
  for (auto& [name, row] : the<ViewManager>().all())
    if (!row->tabs) the<ViewManager>().open(name);
  c.errors().clear();
  std::mt19937 random(7);
  const auto number = [&]() -> i64 {
    const i64 some[] = {-1, 0, 1, 5, 11, 200, 1 << 30, i64(1) << 53, -(i64(1) << 53)};
    return some[random() % std::size(some)];
  };
  const auto list = [&] {
    List l(random() % 14);
    for (i64& n : l) n = number();
    return l;
  };
  for (auto& [id, handler] : the<Network>().all())
    for (int i = 0; i < 300; ++i) {
      Bytes bytes;
      for (auto& f : handler.fields) {
        struct One {
          i64 n;
        } one{number()};
        struct Many {
          List l;
        } many{list()};
        bytes += f.kind == reflect::Kind::Ints ? codec::encode(many) : codec::encode(one);
      }
      the<Network>().arrived(id, bytes);
      EXPECT_EQ(c.errors(), std::vector<std::string>()) << handler.name;
      for (char& b : bytes) b = char(random());
      the<Network>().arrived(id, bytes);  // may be refused, with a report
      c.errors().clear();
    }
}
