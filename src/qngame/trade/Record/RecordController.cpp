#include "qngame/trade/Record/RecordController.h"

static const Controller<RecordController> controller{89};

RecordController::RecordController() { receive<&RecordController::record_info>(); }

/// Entries that were on their way are lost, such as what the player has just won. So all logs are requested again. The requests leave once
/// the connection is back.
void RecordController::disconnect() {
  for (auto& [type, log] : logs) queryRecordInfo(RecordType(type));
}
void RecordController::reconnect() {
  for (auto& [type, log] : logs) log.clear();  // the answers bring all entries again
}
void RecordController::queryRecordInfo(RecordType type) { send<c2s::query_record>(type); }
const DrawLog& RecordController::getRecordInfo(RecordType type) const {
  static const DrawLog none;
  const auto list = logs.find(type);
  return list == logs.end() ? none : list->second;
}
void RecordController::record_info(const s2c::record_info& m) {
  constexpr size_t mostPrayers = 19;  // the lists of other types grow until a view clears them
  auto& list = logs[m.type];
  list.push_back(m);
  if (m.type == RECORD_TYPE_SEND_GUILD_PRAY && list.size() > mostPrayers) list.erase(list.begin());
  dispatch(Event::Record_Data_Change{m});
}
