/*
 * Carries one call from the game to the phone and its answer back. Sdk::call() takes the Android
 * or iOS half of class, method and arguments, sends it through Bridge::platform and settles
 * whether a failure throws; tableOf() and logged() then shape the answer for the caller.
 */
#include "core/sdk/sdk.h"

#include "base/log.h"
#include "core/data/settings.h"
#include "platform/os/device.h"

/// The prefixed name of a class or method in Objective-C (Oc). It begins with the name of the app's package, if that has one.
std::string Sdk::getOcName(std::string_view name) {
  const auto& package = the<Config>().packName;
  return package.empty() ? std::string(name) : text("%s_%s", package, name);
}

static std::string iosName(std::string_view name, IosName naming) {
  return naming == IosName::Prefixed ? Sdk::getOcName(name) : std::string(name);
}
Json Sdk::call(const NativeClass& where, const NativeMethod& method, const Arguments& arguments) {
  const auto& device = the<Device>();
  if (!device.isPhone()) {
    log_info(text("%s.%s", where.module, method.operation));
    return {};
  }
  const bool android = device.isAndroid();
  const bool hasMethod = !(android ? method.android : method.ios).empty();
  // Null without an error, as a method may exist on one phone only.
  if (!hasMethod) return {};
  const auto& platform = the<Bridge>().platform;
  const auto answer = android ? platform(where.android, method.android, arguments.android)
                              : platform(iosName(where.ios, where.naming), iosName(method.ios, method.naming), arguments.ios);
  const OnFailure onFailure = android ? method.onAndroid : method.onIos;
  if (!answer.ok && onFailure == OnFailure::Assert) throw Error(text("%s.%s: %s", where.module, method.operation, answer.error));
  return answer.result;
}
Json Sdk::logged(Json answer) {
  log_info(toJson(answer));
  return answer;
}
Json Sdk::tableOf(const Json& answer) {
  // Text is parsed and other values are copied; a list, a number or null ends as an empty object,
  // so callers can look up keys.
  Json table = answer.is_string() ? parseJson(answer.get_ref<const std::string&>()) : answer;
  return table.is_object() ? table : Json::object();
}
