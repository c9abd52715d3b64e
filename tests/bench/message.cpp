/*
 * Compares two ways from the bytes of a message to its handler. Each sample is encoded once. One
 * side hands the bytes to Network, which decodes them and calls the Taker method for that message.
 * The other finds a function by message id, copies the fields out with memcpy and calls the same
 * Taker method, so the difference between them lies in lookup and decoding.
 */
#include <cstring>

#include "bench.h"
#include "localserver/testclient.h"

namespace {
struct rank_page {
  i64 rank_type, first, last;
  List orders, player_ids;
  std::vector<Written> names;
  List values;
  Written guild;
  bool whole;
};
struct position {
  i64 id, x, y;
};
struct role_change {
  bool hero;
  List keys, values;
};

/// Reads the bytes of a message without checking them.
struct ByHand {
  // The next byte to read. Each get moves it past what it took, so the fields have to be fetched
  // in the order in which they were encoded.
  const char* at;
  void get(bool& v) {
    std::memcpy(&v, at, 1);
    at += 1;
  }
  void get(i64& v) {
    std::memcpy(&v, at, 8);
    at += 8;
  }
  // A length takes 8 bytes in front of its content. It counts bytes for a text but elements for a
  // list: 20 numbers take 8 + 20 * 8 = 168 bytes.
  size_t readSize() {
    i64 n;
    get(n);
    return size_t(n);
  }
  void get(Written& v) {
    const size_t n = readSize();
    v = std::string(at, n);
    at += n;
  }
  void get(List& v) {
    const size_t n = readSize();
    // The list needs its full size before the copy, since memcpy writes straight into its storage.
    v.resize(n);
    std::memcpy(v.data(), at, 8 * n);
    at += 8 * n;
  }
  void get(std::vector<Written>& v) {
    v.resize(readSize());
    for (auto& s : v) get(s);
  }
};
i64 sum = 0;
struct Taker : BaseController {
  Taker() { receive<&Taker::onRanks, &Taker::onPosition, &Taker::onChange>(); }
  // back() needs at least one entry, which the samples below provide. A page adds 100061110 + 1
  // here.
  void onRanks(const rank_page& m) { sum += m.orders.back() + m.whole; }
  void onPosition(const position& m) { sum += m.x; }
  void onChange(const role_change& m) { sum += m.values.back() + m.hero; }
};

using ById = std::unordered_map<MsgId, std::function<void(const char*)>>;

const Bench messages{"messages", [](Measure& m) {
                       TestClient client;
                       Taker taker;
                       ById byHand;
                       // The reads follow the order of the members in rank_page. Swapping two of
                       // them would still compile, but would put the wrong bytes into both fields.
                       byHand[messageId<rank_page>()] = [&](const char* bytes) {
                         ByHand in{bytes};
                         rank_page page;
                         in.get(page.rank_type);
                         in.get(page.first);
                         in.get(page.last);
                         in.get(page.orders);
                         in.get(page.player_ids);
                         in.get(page.names);
                         in.get(page.values);
                         in.get(page.guild);
                         in.get(page.whole);
                         taker.onRanks(page);
                       };
                       byHand[messageId<position>()] = [&](const char* bytes) {
                         ByHand in{bytes};
                         position p;
                         in.get(p.id);
                         in.get(p.x);
                         in.get(p.y);
                         taker.onPosition(p);
                       };
                       byHand[messageId<role_change>()] = [&](const char* bytes) {
                         ByHand in{bytes};
                         role_change c;
                         in.get(c.hero);
                         in.get(c.keys);
                         in.get(c.values);
                         taker.onChange(c);
                       };
                       const auto compare = [&](std::string_view what, const auto& message) {
                         // The parameter is a reference to const, so decay_t strips both to get
                         // the plain type under which byHand has its entry.
                         const MsgId id = messageId<std::decay_t<decltype(message)>>();
                         // Encoding happens once, outside the two timed functions, so only
                         // decoding and handling are compared.
                         const Bytes bytes = codec::encode(message);
                         m.compare(
                             what, [&] { the<Network>().arrived(id, bytes); }, "by hand with memcpy",
                             [&] { byHand.find(id)->second(bytes.data()); },
                             {.mostTimesAsLong = 2});  // since our decoder also checks each length and number
                       };
                       // One list serves as orders, player ids and values, so a page carries three
                       // lists of 20 numbers besides its 20 names.
                       const List twenty(20, 100061110);
                       compare("a page of ranks, decoded and handled", rank_page{.rank_type = 3,
                                                                                 .first = 1,
                                                                                 .last = 20,
                                                                                 .orders = twenty,
                                                                                 .player_ids = twenty,
                                                                                 .names = std::vector<Written>(20, "云天河"),
                                                                                 .values = twenty,
                                                                                 .guild = "天河盟",
                                                                                 .whole = true});
                       compare("a position, decoded and handled", position{1001, 320, 4080});
                       compare("a change of the player, decoded and handled", role_change{false, {5}, {1200}});
                     }};
}  // namespace
