#include "qngame/shared/character/SystemData.h"

#include "base/parts.h"
#include "core/run/event.h"
#include "qngame/shared/common/Events.h"

static const Service<SystemData> service{Life::Game, 7};

Found<SystemInfo> SystemData::getSystemInfo(SystemType type) const {
  const auto r = infos.find(type);
  return r == infos.end() ? nullptr : &r->second;
}
const Numbers& SystemData::getSystemData(SystemType type) const {
  static const Numbers none;
  const auto r = getSystemInfo(type);
  return r ? r->IntValues : none;
}
Written SystemData::getSystemStr(SystemType type, i64 index) const {
  const auto r = getSystemInfo(type);
  const auto s = r ? r->StrValues.find(index) : std::map<i64, Written>::const_iterator();
  return r && s != r->StrValues.end() ? s->second : "";
}
void SystemData::set(SystemType type, SystemInfo info) {
  infos[type] = std::move(info);
  dispatch(Event::SystemInfoChange{type});
}
