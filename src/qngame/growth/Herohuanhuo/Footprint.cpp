/*
 * Finds a footprint's row for a job and turns counted kills into attributes.
 */
#include "qngame/growth/Herohuanhuo/Footprint.h"

#include "core/data/config.h"

Found<FootmarkData> getFootmarkDataConfig(i64 skinId, i64 job) {
  const auto rows = table<FootmarkData>().group(skinId);
  if (rows.empty()) return nullptr;
  const auto ofJob = std::ranges::find(rows, job, &FootmarkData::prof);
  return ofJob == rows.end() ? &rows.front() : &*ofJob;
}
Attributes FootmarkData::gainsAfter(i64 kills) const {
  Attributes gains;
  // Kills beyond max_times add nothing: with attr_value 5 and max_times 100, 130 kills give 500.
  for (const Attr attribute : attributesOfType(attr_type)) gains[attribute] = double(attr_value * std::min(kills, max_times));
  return gains;
}
