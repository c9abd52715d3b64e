#pragma once
#include "qngame/shared/common/GameConsts.h"

namespace s2c {
struct record_info {  // type: a RecordType; data: mostly {item type, count, unused, 1 for a big prize}
  i64 type;
  Written user_name;
  List data;
  bool operator==(const record_info&) const = default;
};
}  // namespace s2c
using DrawLog = std::vector<s2c::record_info>;
namespace c2s {
struct query_record {  // each entry comes as a record_info
  i64 type;
};
}  // namespace c2s
namespace Event {
struct Record_Data_Change : s2c::record_info {};  // one more entry
}  // namespace Event
