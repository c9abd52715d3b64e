#include "core/web/json.h"

#include <charconv>

#include "core/web/url.h"

Json parseJson(std::string_view text) {
  Json value = Json::parse(text, nullptr, false);
  return value.is_discarded() ? Json() : value;
}
const Json& member(const Json& object, std::string_view key) {
  static const Json nothing;
  if (!object.is_object()) return nothing;
  const auto at = object.find(key);
  return at == object.end() ? nothing : *at;
}
std::string asText(const Json& value, std::string_view otherwise) {
  if (value.is_string()) return value.get<std::string>();
  if (value.is_number_integer()) return std::to_string(value.get<i64>());
  if (value.is_number()) return Url::toText(value.get<double>());
  return std::string(otherwise);
}
std::optional<i64> asInteger(const Json& value) {
  constexpr double most = 9007199254740992;  // beyond it a number is no longer exact
  if (value.is_number()) {
    const double d = value.get<double>();
    if (!(std::abs(d) <= most)) return {};
    return i64(d);
  }
  if (!value.is_string()) return {};
  const auto& s = value.get_ref<const std::string&>();
  i64 n = 0;
  const auto [end, error] = std::from_chars(s.data(), s.data() + s.size(), n);
  if (error != std::errc() || end != s.data() + s.size()) return {};
  return n;
}
i64 asInteger(const Json& value, i64 otherwise) { return asInteger(value).value_or(otherwise); }
std::string toJson(const Json& value) { return value.dump(-1, ' ', false, Json::error_handler_t::replace); }
