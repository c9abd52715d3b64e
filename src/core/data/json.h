#pragma once
#include <nlohmann/json.hpp>

#include "base/base.h"

using Json = nlohmann::json;

/// These read what comes from outside. A value of another kind than expected counts as missing; nothing throws.
Json parseJson(std::string_view text);                                   // null if the text is no JSON
const Json& member(const Json& object, std::string_view key);            // null if it has no such member
std::string asText(const Json& value, std::string_view otherwise = {});  // numbers as their digits
std::optional<i64> asInteger(const Json& value);                         // of a number, or of a text that is one
i64 asInteger(const Json& value, i64 otherwise);
std::string toJson(const Json& value);  // on one line; bytes that aren't UTF-8 are replaced
