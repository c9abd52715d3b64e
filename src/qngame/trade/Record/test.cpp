#include <gtest/gtest.h>

#include "localserver/testclient.h"
#include "qngame/screen/Login/messages.h"
#include "qngame/trade/Record/RecordController.h"

struct RecordCache : testing::Test, TestClient {
  RecordController& records = the<RecordController>();
  void arrive(RecordType type, int times) {
    for (int i = 1; i <= times; ++i) server(s2c::record_info{type, "winner", {i, 1}});
  }
};

TEST_F(RecordCache, keepsEntriesByTypeOldestFirst) {
  struct Reader : BaseController {
    Reader() { listen<&Reader::onEntry>(); }
    void onEntry(const Event::Record_Data_Change& entry) { items.push_back(entry.data[0]); }
    List items;
  } reader;
  records.queryRecordInfo(RECORD_TYPE_LUCKY_SPIN);
  EXPECT_EQ(sent<c2s::query_record>().at(0).type, RECORD_TYPE_LUCKY_SPIN);
  arrive(RECORD_TYPE_LUCKY_SPIN, 25);
  arrive(RECORD_TYPE_SEND_GUILD_PRAY, 25);
  EXPECT_EQ(reader.items.size(), 50u);
  EXPECT_EQ(records.getRecordInfo(RECORD_TYPE_LUCKY_SPIN).size(), 25u);
  const auto& prayers = records.getRecordInfo(RECORD_TYPE_SEND_GUILD_PRAY);  // of this type, only the latest 19 are kept
  ASSERT_EQ(prayers.size(), 19u);
  EXPECT_EQ(prayers[0].data[0], 7);

  records.clearRecordByType(RECORD_TYPE_LUCKY_SPIN);
  EXPECT_TRUE(records.getRecordInfo(RECORD_TYPE_LUCKY_SPIN).empty());
  the<Game>().leaveScene();
  EXPECT_TRUE(records.getRecordInfo(RECORD_TYPE_SEND_GUILD_PRAY).empty());
}
/// After a lost connection, the client requests all logs again. So does a page that the player opens in that moment.
TEST_F(RecordCache, aNewConnectionBringsEachEntryOnce) {
  constexpr auto prayers = RECORD_TYPE_SEND_GUILD_PRAY;
  const auto openPage = [&] {
    records.clearRecordByType(prayers);
    records.queryRecordInfo(prayers);
  };
  login();
  openPage();
  step(0.2);
  const size_t before = records.getRecordInfo(prayers).size();
  ASSERT_GT(before, 0u);
  takeSent();
  line().atOnce = 20;  // messages in a frame, as across a real network
  line().cut();
  while (sent<c2s::enter_game>().empty()) step(0.05);
  openPage();
  step(3);
  EXPECT_EQ(records.getRecordInfo(prayers).size(), before);
}
