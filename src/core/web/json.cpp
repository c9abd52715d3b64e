/*
 * Reads JSON that may be broken or of another shape than expected. Bad text, missing fields and
 * unsuitable types end as null, nullopt or the caller's fallback, so lookups can be nested without
 * checks.
 */
#include "core/web/json.h"

#include <cmath>

#include "base/texts.h"

Json parseJson(std::string_view text) {
  Json value = Json::parse(text, nullptr, false);
  return value.is_discarded() ? Json() : value;
}
const Json& member(const Json& object, std::string_view key) {
  // Static, since a reference to it is returned. Any other result points into object and must not
  // outlive it.
  static const Json nothing;
  if (!object.is_object()) return nothing;
  const auto at = object.find(key);
  return at == object.end() ? nothing : *at;
}
std::string asText(const Json& value, std::string_view otherwise) {
  if (value.is_string()) return value.get<std::string>();
  if (value.is_number_integer()) return std::to_string(value.get<i64>());
  if (value.is_number()) return text("%s", value.get<double>());
  return std::string(otherwise);
}
std::optional<i64> asInteger(const Json& value) {
  if (value.is_number()) {
    const double d = value.get<double>();
    // The range is checked before the cast, which is undefined for a double beyond i64. A fraction
    // is cut off: 2.9 becomes 2.
    return std::abs(d) <= double(greatestNumber) ? std::optional(i64(d)) : std::nullopt;
  }
  return value.is_string() ? toNumber(value.get_ref<const std::string&>()) : std::nullopt;
}
i64 asInteger(const Json& value, i64 otherwise) { return asInteger(value).value_or(otherwise); }
std::string toJson(const Json& value) { return value.dump(-1, ' ', false, Json::error_handler_t::replace); }
