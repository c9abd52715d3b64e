#pragma once
#include "core/data/json.h"
#include "core/net/message.h"

/// Messages as people write them: the values of the fields in order, [3, [1, 2], "text", true].
namespace codec {
Bytes fromJson(const MessageInfo& info, const Json& values);  // throws, naming the field that does not fit
Json toJson(const MessageInfo& info, std::string_view bytes);
}  // namespace codec
