#include <gtest/gtest.h>
#include <random>
#include "core/testclient.h"

template <class F> struct Field1 { F value; };
template <class F> static Bytes encoded(const F& value) { return codec::encode(Field1<F>{value}); }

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
      for (auto& f : handler.info->fields) {
        const std::string word(random() % 40, 'x');
        switch (f.kind) {
          case reflect::Kind::Bool: bytes += encoded(random() % 2 == 0); break;
          case reflect::Kind::Int: bytes += encoded(number()); break;
          case reflect::Kind::Ints: bytes += encoded(list()); break;
          case reflect::Kind::Text: bytes += encoded(word); break;
          case reflect::Kind::Texts: bytes += encoded(std::vector(random() % 5, word)); break;
          default: FAIL() << handler.info->name << '.' << f.name;
        }
      }
      the<Network>().arrived(id, bytes);
      EXPECT_EQ(c.errors(), std::vector<std::string>()) << handler.info->name;
      for (char& b : bytes) b = char(random());
      the<Network>().arrived(id, bytes);  // may be refused, with a report
      c.errors().clear();
    }
}
