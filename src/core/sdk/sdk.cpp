#include "core/sdk/sdk.h"

#include "base/log.h"
#include "core/data/settings.h"
#include "platform/os/device.h"

std::string Sdk::getOcName(std::string_view name) {
  const auto& package = the<Config>().packName;
  return package.empty() ? std::string(name) : text("%s_%s", package, name);
}

Json Sdk::call(const NativeClass& where, const NativeMethod& method, const Arguments& arguments) {
  const auto& target = the<Device>();
  const auto name = [](std::string_view n, IosName naming) { return naming == IosName::Prefixed ? getOcName(n) : std::string(n); };
  if (!target.isPhone()) {
    log_info(text("%s.%s", where.module, method.operation));
    return {};
  }
  const bool android = target.isAndroid();
  if ((android ? method.android : method.ios).empty()) return {};
  const auto& platform = the<Bridge>().platform;
  const auto answer = android ? platform(where.android, method.android, arguments.android)
                              : platform(name(where.ios, where.naming), name(method.ios, method.naming), arguments.ios);
  if (!answer.ok && (android ? method.onAndroid : method.onIos) == OnFailure::Assert)
    throw Error(text("%s.%s: %s", where.module, method.operation, answer.error));
  return answer.result;
}
Json Sdk::tableOf(const Json& answer) {
  Json table = answer.is_string() ? parseJson(answer.get_ref<const std::string&>()) : answer;
  return table.is_object() ? table : Json::object();
}
