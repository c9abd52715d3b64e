/*
 * Parses JSON without throwing on bad input, which becomes null, and reads members and values
 * leniently, with a fallback where the type doesn't fit.
 */
#include "core/data/json.h"

#include <cmath>

#include "base/texts.h"

/// Writing or copying a value takes a nested call for each level: too many levels would crash the client.
static bool isTooDeep(std::string_view text) {
  constexpr int deepest = 100;
  int depth = 0;
  bool quoted = false;
  // Stops at the 101st open level; brackets within quotes don't count.
  for (size_t i = 0; i < text.size() && depth <= deepest; ++i) {
    const char c = text[i];
    if (quoted && c == '\\')
      ++i;  // the sign behind it, even a quote, belongs to the text
    else if (c == '"')
      quoted = !quoted;
    else if (!quoted && (c == '[' || c == '{'))
      ++depth;
    else if (!quoted && (c == ']' || c == '}'))
      --depth;
  }
  return depth > deepest;
}
Json parseJson(std::string_view text) {
  if (isTooDeep(text)) return {};
  // The last argument turns exceptions off, so that a syntax error gives a discarded value.
  Json value = Json::parse(text, nullptr, false);
  if (value.is_discarded()) return {};
  return value;
}
const Json& member(const Json& object, std::string_view key) {
  // Static, so that the returned reference stays valid. Calls can be nested, since a member of
  // null is null again.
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
    // The range is checked before the cast, which is undefined for a double that i64 can't hold.
    // Fractions are cut off: 3.9 becomes 3.
    return std::abs(d) <= double(greatestNumber) ? std::optional(i64(d)) : std::nullopt;
  }
  return value.is_string() ? toNumber(value.get_ref<const std::string&>()) : std::nullopt;
}
i64 asInteger(const Json& value, i64 otherwise) { return asInteger(value).value_or(otherwise); }
// Invalid UTF-8 is replaced, where dump() would throw by default.
std::string toJson(const Json& value) { return value.dump(-1, ' ', false, Json::error_handler_t::replace); }
