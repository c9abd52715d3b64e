#pragma once
#include <nlohmann/json.hpp>

#include "base/base.h"

using Json = nlohmann::json;

/// What comes from outside is read with these: a thing of another kind counts as missing, nothing throws.
Json parseJson(std::string_view text);                                   // null when it is none
const Json& member(const Json& object, std::string_view key);            // null when there is none
std::string asText(const Json& value, std::string_view otherwise = {});  // numbers as their digits
std::optional<i64> asInteger(const Json& value);                         // numbers, and texts that are one
i64 asInteger(const Json& value, i64 otherwise);
std::string toJson(const Json& value);  // on one line; bytes that are no text are replaced
