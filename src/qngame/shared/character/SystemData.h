#pragma once
#include "base/run.h"
#include "qngame/shared/character/CharacterData.h"

/// What the whole server shares: numbers and texts by index.
struct SystemInfo {
  Numbers IntValues;
  std::map<i64, std::string> StrValues;
};
class SystemData {
 public:
  Found<SystemInfo> getSystemInfo(SystemType type) const;  // nothing before the server has sent it
  const Numbers& getSystemData(SystemType type) const;
  std::string getSystemStr(SystemType type, i64 index) const;
  void set(SystemType type, SystemInfo info);

 private:
  std::map<SystemType, SystemInfo> infos;
};
