#include <cstring>

#include "bench.h"
#include "core/testclient.h"

namespace {
struct rank_page {
  i64 rank_type, first, last;
  List orders, player_ids;
  std::vector<std::string> names;
  List values;
  std::string guild;
  bool whole;
};
struct position {
  i64 id, x, y;
};

/// Reads the same bytes without a look at what they say.
struct ByHand {
  const char* at;
  void get(bool& v) { std::memcpy(&v, at, 1), at += 1; }
  void get(i64& v) { std::memcpy(&v, at, 8), at += 8; }
  size_t size() {
    i64 n;
    return get(n), size_t(n);
  }
  void get(std::string& v) {
    const size_t n = size();
    v.assign(at, n), at += n;
  }
  void get(List& v) {
    const size_t n = size();
    v.resize(n), std::memcpy(v.data(), at, 8 * n), at += 8 * n;
  }
  void get(std::vector<std::string>& v) {
    v.resize(size());
    for (auto& s : v) get(s);
  }
};
i64 sum = 0;
struct Taker : BaseController {
  Taker() { receive<&Taker::onRanks, &Taker::onPosition>(); }
  void onRanks(const rank_page& m) { sum += m.orders.back() + m.whole; }
  void onPosition(const position& m) { sum += m.x; }
};

const Bench messages{
    "messages", [](Measure& m) {
      TestClient client;
      Taker taker;
      const List twenty(20, 100061110);
      const Bytes ranks =
                      codec::encode(rank_page{3, 1, 20, twenty, twenty, std::vector<std::string>(20, "云天河"), twenty, "天河盟", true}),
                  place = codec::encode(position{1001, 320, 4080});
      m.compare(
          "a page of ranks, decoded and handled", [&] { the<Network>().arrived(messageId<rank_page>(), ranks); }, "by hand with memcpy",
          [&] {
            ByHand in{ranks.data()};
            rank_page page;
            in.get(page.rank_type), in.get(page.first), in.get(page.last), in.get(page.orders), in.get(page.player_ids);
            in.get(page.names), in.get(page.values), in.get(page.guild), in.get(page.whole);
            taker.onRanks(page);
          },
          1.5);
      m.compare(
          "a position, decoded and handled", [&] { the<Network>().arrived(messageId<position>(), place); }, "by hand with memcpy",
          [&] {
            ByHand in{place.data()};
            position p;
            in.get(p.id), in.get(p.x), in.get(p.y);
            taker.onPosition(p);
          },
          1.5);
    }};
}  // namespace
