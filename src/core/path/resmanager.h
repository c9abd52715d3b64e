#pragma once
#include "base/run.h"
#include "core/path/mapconfigdata.h"

/// The documents of maps, each read on first use.
class ResManager {
 public:
  const MapConfigData& getMapConfigData(i64 document);

 private:
  std::map<i64, std::unique_ptr<MapConfigData>> maps;
};
