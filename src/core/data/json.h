#pragma once
#include <nlohmann/json.hpp>

#include "base/base.h"

using Json = nlohmann::json;

/// The functions below read data from outside. They never throw: a value of an unexpected kind counts as missing.
Json parseJson(std::string_view text);                                   // null if the text is no JSON
const Json& member(const Json& object, std::string_view key);            // null if it has no such member
std::string asText(const Json& value, std::string_view otherwise = {});  // a text, or the digits of a number
std::optional<i64> asInteger(const Json& value);                         // the value of a number, or of a text that is a number
i64 asInteger(const Json& value, i64 otherwise);
std::string toJson(const Json& value);  // writes it on one line; bytes that aren't UTF-8 are replaced
