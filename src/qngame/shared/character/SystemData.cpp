/*
 * Keeps one entry of shared numbers and texts per type, which set() replaces whole and the getters
 * look up without ever adding one.
 */
#include "qngame/shared/character/SystemData.h"

#include "base/parts.h"
#include "core/run/event.h"
#include "qngame/shared/common/Events.h"

static const Service<SystemData> service{Life::Game, 7};

Found<SystemInfo> SystemData::getSystemInfo(SystemType type) const {
  const auto info = infos.find(type);
  return info == infos.end() ? nullptr : &info->second;
}
// `none` is static because the result is a reference, which must outlive the call even for an
// unknown type.
const Numbers& SystemData::getSystemData(SystemType type) const {
  static const Numbers none;
  const auto info = getSystemInfo(type);
  return info ? info->IntValues : none;
}
Written SystemData::getSystemStr(SystemType type, i64 index) const {
  const auto info = getSystemInfo(type);
  if (!info) return "";
  const auto found = info->StrValues.find(index);
  return found == info->StrValues.end() ? "" : found->second;
}
// Stores before it dispatches, so that whoever handles the event already reads the new entry.
void SystemData::set(SystemType type, SystemInfo info) {
  infos[type] = std::move(info);
  dispatch(Event::SystemInfoChange{type});
}
