#pragma once
#include "base/base.h"

/// Makes form text (key=value&key=value), in which all calls of the web back-end travel.
namespace Url {
/// The value of a form's field. If it is empty, the field is left out.
using Value = std::variant<std::monostate, i64, double, std::string>;
using Fields = std::vector<std::pair<std::string, Value>>;

std::string toText(const Value& value);  // 6, 6.48: at most 14 digits, no trailing zeros
std::string urlEncode(const Value& value);
std::string urlDecode(std::string_view text);
std::string pathOf(std::string_view file);  // escapes a file's name for use in an address
std::string makeData(const Fields& fields);
std::string makeURL(std::string_view address, const Fields& fields);
std::map<std::string, std::string> parseURL(std::string_view address);

/// The fields as one text, with the time and a signature beside it.
std::string makeUrlData(const Fields& fields, std::string_view key, i64 time);
}  // namespace Url
