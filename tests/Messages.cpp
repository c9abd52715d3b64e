/*
 * Checks that messages keep their values between JSON, bytes and structs, and that bad bytes end
 * in a report instead of reaching a receiver. A local struct with five kinds of fields serves most
 * tests: its bytes are damaged at known places or by noise, then decoded directly or passed to the
 * network, which calls the receiver or adds to the client's errors. The last test feeds the
 * registered handlers of the client itself. Errors pile up in the client, so the tests clear them
 * between messages.
 */
#include <gtest/gtest.h>

#include "core/net/messagejson.h"
#include "localserver/testclient.h"
#include "noise.h"
#include "oddmessage.h"
#include "platform/os/socket.h"

namespace {
// The order of the fields counts: the JSON lists, the byte offsets and the expected reports below
// all follow it.
struct every_kind {
  bool whole;
  i64 id;
  Written name;
  List values;
  std::vector<Written> names;
};
struct Receiver : BaseController {
  Receiver() { receive<&Receiver::every_kind>(); }
  // The parameter needs the leading `::`, since inside this class the plain name means the method.
  // Encoding the message again lets the test count what got through.
  void every_kind(const ::every_kind& m) { heard.push_back(codec::encode(m)); }
  std::vector<Bytes> heard;
};
}  // namespace

// A faulty message must be reported with its name and its fault, and the next one must be handled.
TEST(Messages, withFaultsAreRefusedByName) {
  TestClient c;
  Receiver r;
  const Bytes good = codec::fromJson(messageInfo<every_kind>, Json::parse(R"([true, 7, "云", [1, -9007199254740992], ["a", ""]])"));
  // The good message, with `number` in the eight bytes that begin at `at`.
  const auto with = [&](size_t at, i64 number) { return Bytes(good).replace(at, 8, reinterpret_cast<const char*>(&number), 8); };
  // The flag takes 1 byte, and numbers, lengths and counts take 8 each. So the text's length is at
  // 1 + 8 = 9, its 3 bytes of UTF-8 follow at 17, and the list's count is at 20. Two numbers of 8
  // bytes lead to 44. Other values in `good` would move these places.
  constexpr size_t id = 1, name = 9, values = 20, names = 44;  // where the bytes of these fields begin
  struct Case {
    Bytes bytes;
    std::string report;
  };
  for (auto& [bytes, report] : {
           // An empty report means that the message must be accepted. Among the others, 2^53 + 1
           // is just out of range, while `good` holds -2^53. A count of 2^61 times 8 bytes would
           // wrap to 0 in 64 bits, so a check by multiplication would miss it. Five texts need at
           // least 40 bytes for their lengths, but only 17 follow the count.
           Case{good, ""},
           Case{"", "every_kind: every_kind.whole: the message ends too early"},
           Case{good.substr(0, id + 7), "every_kind: every_kind.id: the message ends too early"},
           Case{good.substr(0, names + 24), "every_kind: every_kind.names: the message ends too early"},
           Case{with(id, (i64(1) << 53) + 1), "every_kind: every_kind.id: the number is out of range"},
           Case{with(name, 1 << 30), "every_kind: every_kind.name: its length goes beyond the end of the message, or is negative"},
           Case{with(name, -1), "every_kind: every_kind.name: its length goes beyond the end of the message, or is negative"},
           Case{with(values, i64(1) << 61), "every_kind: every_kind.values: its length goes beyond the end of the message, or is negative"},
           Case{with(values + 8, INT64_MIN), "every_kind: every_kind.values: the number is out of range"},
           Case{with(names, 5), "every_kind: every_kind.names: its length goes beyond the end of the message, or is negative"},
           Case{good + "more", "every_kind: every_kind: 4 bytes are left after the last field"},
       }) {
    r.heard.clear();
    c.errors().clear();
    the<Network>().arrived(messageId<every_kind>(), bytes);
    EXPECT_EQ(c.errors(), report.empty() ? std::vector<std::string>() : std::vector{report});
    EXPECT_EQ(r.heard.size(), report.empty() ? 1u : 0u);
  }
  c.errors().clear();
  the<Network>().arrived(4711, good);
  EXPECT_EQ(c.errors(), std::vector<std::string>{"消息id=4711 没有注册接受函数 到 ModuleDefine.ModuleData 添加"});
  c.errors().clear();
}

TEST(Messages, theDecoderSurvivesNoise) {
  const Bytes good = codec::encode(every_kind{true, 7, "云", {1, 2, 3}, {"a", "", "bcd"}});
  size_t accepted = 0;
  Noise().spoil(good, [&](const Bytes& bytes) {
    const auto m = codec::decode<every_kind>(bytes);
    // A length or count that was believed without its bytes would make the message longer when it
    // is encoded again.
    ASSERT_LE(codec::encode(m).size(), bytes.size());  // nothing was added to it
    ++accepted;
  });
  // Without this, the test would also pass if no spoilt message were ever decoded.
  EXPECT_GT(accepted, 0u);
  Noise().spoil(frames::pack(good) + frames::pack("") + frames::pack(good), [](std::string stream) {
    while (frames::take(stream)) {}
  });
}

TEST(Messages, areDecodedAsTheyWereWritten) {
  const auto& info = messageInfo<every_kind>;
  const Json values = Json::parse(R"([false, 3, "x", [], ["云天"]])");
  EXPECT_EQ(codec::toJson(info, codec::fromJson(info, values)), values);
  for (auto [wrong, report] : {std::pair{R"([1, 2])", "every_kind needs a list of 5 values, but 2 were given"},
                               {R"([true, "x", "", [], []])", "\"x\" is not a valid value for every_kind.id"},
                               {R"([true, 1, "", [1, null], []])", "[1,null] is not a valid value for every_kind.values"},
                               {R"([true, 1, "", 5, []])", "5 is not a valid value for every_kind.values"}})
    try {
      codec::fromJson(info, Json::parse(wrong));
      ADD_FAILURE() << wrong;
    } catch (const Error& e) { EXPECT_STREQ(e.what(), report); }
}

void setLastWords(std::string_view what);  // in LastWords.cpp: what the program prints if it crashes
/// Each receiver gets messages with odd values, and then random bytes, while every window is open.
TEST(Messages, nothingFromOutsideDoesHarm) {
  TestClient c;
  for (auto& [name, row] : the<ViewManager>().all())
    if (!row->tabs) the<ViewManager>().open(name);
  // Opening the windows may have left reports, which would fail the first check below.
  c.errors().clear();
  // The fixed seed gives the same sequence in each run, so a failure can be repeated.
  std::mt19937 random(7);
  for (auto& [id, handler] : the<Network>().all()) {
    setLastWords(text("%s, received with odd values (Messages.nothingFromOutsideDoesHarm)", handler.info->name));
    for (int i = 0; i < 300; ++i) {
      Bytes bytes = oddMessage(*handler.info, random);
      the<Network>().arrived(id, bytes);
      // Odd values are still well formed, so here even a single report is a failure.
      EXPECT_EQ(c.errors(), std::vector<std::string>()) << handler.info->name;
      for (char& b : bytes) b = char(random());
      the<Network>().arrived(id, bytes);  // may be refused with a report
      c.errors().clear();
    }
  }
}
