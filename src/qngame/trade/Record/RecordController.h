#pragma once
#include "core/run/controller.h"
#include "qngame/trade/Record/messages.h"

/// What the server keeps of draws, wishes and the like: who won what, the oldest first. A view clears its type when it opens,
/// asks for the log and takes its entries as Event::Record_Data_Change comes.
class RecordController : public BaseController {
 public:
  RecordController();
  void reset() override { logs.clear(); }
  void disconnect() override;
  void reconnect() override;
  void queryRecordInfo(RecordType type);
  const DrawLog& getRecordInfo(RecordType type) const;
  void clearRecordByType(RecordType type) { logs[type].clear(); }

 private:
  void record_info(const s2c::record_info& m);
  std::map<i64, DrawLog> logs;
};
