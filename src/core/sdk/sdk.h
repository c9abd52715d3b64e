#pragma once
#include "core/sdk/bridge.h"

/// A native class as each phone calls it. A prefixed iOS name carries the package's name before it.
enum class IosName { Prefixed, Plain };
struct NativeClass {
  std::string_view module, android, ios;
  IosName naming = IosName::Prefixed;
};
/// What happens when a call fails: an error, or nothing.
enum class OnFailure { Assert, Ignore };
struct NativeMethod {
  std::string_view operation;     // the game's name for the method
  std::string_view android, ios;  // empty: that platform has no such method
  IosName naming = IosName::Prefixed;
  OnFailure onAndroid = OnFailure::Assert, onIos = OnFailure::Assert;
};
constexpr NativeMethod everywhere(std::string_view name) { return {name, name, name}; }
struct Arguments {
  Json android = Json::array(), ios;
  static Arguments table(const Json& keys) { return {Json::array({toJson(keys)}), keys}; }  // Android takes the table as text
  static Arguments one(std::string_view iosKey, const std::string& value) { return {Json::array({value}), {{iosKey, value}}}; }
};

namespace Sdk {
std::string getOcName(std::string_view name);  // the prefixed iOS name
/// Calls the phone's method and returns its answer. On a desktop it writes the operation's name to the log, and the answer is null.
Json call(const NativeClass& where, const NativeMethod& method, const Arguments& arguments = {});
/// An answer as a table, also if it is text, as on Android. Empty if it is neither.
Json tableOf(const Json& answer);
Json logged(Json answer);  // writes the answer to the debugging log, and returns it
}  // namespace Sdk
