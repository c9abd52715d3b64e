#pragma once
#include "core/run/controller.h"
#include "qngame/trade/Record/messages.h"

/// What the server keeps of draws, wishes and the like: who won what, the oldest first. A view clears its type when it opens,
/// asks for the records and takes them as Event::Record_Data_Change comes.
class RecordController : public BaseController {
 public:
  using Records = std::vector<s2c::record_info>;
  RecordController();
  void reset() override { records.clear(); }
  void queryRecordInfo(RecordType type);
  const Records& getRecordInfo(RecordType type) const;
  void clearRecordByType(RecordType type) { records[type].clear(); }

 private:
  void record_info(const s2c::record_info& m);
  std::map<i64, Records> records;
};
