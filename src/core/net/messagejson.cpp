/*
 * Converts between a JSON list of values and the bytes of a message, using the field descriptions
 * to choose the C++ type for each position. fromJson() reads each value into a variable of that
 * type and puts it into the bytes; toJson() goes the other way through wire::Reader.
 */
#include "core/net/messagejson.h"

#include "core/net/wire.h"

static void read(const Json& from, bool& v) { v = from.is_boolean() ? from.get<bool>() : asInteger(from).value() != 0; }
static void read(const Json& from, i64& v) { v = from.is_boolean() ? from.get<bool>() : asInteger(from).value(); }
static void read(const Json& from, std::string& v) {
  // null counts as primitive in this JSON library, so it has to be refused separately; lists and
  // objects fail the first test.
  if (!from.is_primitive() || from.is_null()) throw Error("not a text");
  v = asText(from);
}
static void read(const Json& from, Written& v) {
  std::string words;
  read(from, words);
  v = std::move(words);
}
static void to_json(Json& to, const Written& v) { to = v.raw(); }
template <class T> static void read(const Json& from, std::vector<T>& v) {
  if (!from.is_array()) throw Error("not a list");
  // Each element goes through the read() for its own type, so one bad element fails the whole
  // list.
  for (auto& e : from) read(e, v.emplace_back());
}

Bytes codec::fromJson(const MessageInfo& info, const Json& values) {
  const size_t count = values.is_array() ? values.size() : 0;
  // The array test isn't covered by the count: for a message without fields, a value that is no
  // list would also have the matching count of 0.
  if (!values.is_array() || count != info.fields.size())
    throw Error(text("%s needs a list of %s values, but %s were given", info.name, info.fields.size(), count));
  Bytes out;
  for (size_t i = 0; i < count; ++i)
    wire::withType(info.fields[i], [&]<class T>(std::type_identity<T>) {
      T value{};
      try {
        read(values[i], value);
      } catch (const std::exception&) {
        throw Error(text("%s is not a valid value for %s.%s", ::toJson(values[i]), info.name, info.fields[i].name));
      }
      wire::put(out, value);
    });
  return out;
}
Json codec::toJson(const MessageInfo& info, std::string_view bytes) {
  wire::Reader in(bytes);
  Json values = Json::array();
  for (auto& field : info.fields)
    wire::withType(field, [&]<class T>(std::type_identity<T>) {
      T value{};
      in.get(value);
      values.push_back(value);
    });
  return values;
}
