#pragma once
#include "base/run.h"
#include "qngame/shared/character/Attributes.h"

/// What a footprint gives: an attribute that grows with each kill that counts for it, whether the player shows the footprint or not.
struct FootmarkData {
  i64 id, prof, attr_type, attr_value, max_times;
  std::string_view desc;
  Attributes gainsAfter(i64 kills) const;
};
Found<FootmarkData> getFootmarkDataConfig(i64 skinId, i64 job);  // what it gives to that job, or the first row if the job has none
