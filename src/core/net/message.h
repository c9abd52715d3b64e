#pragma once
#include <cstring>
#include <unordered_map>

#include "base/run.h"

using Bytes = std::string;
using MsgId = std::uint32_t;

/// A message is a plain struct: its name and the types of its fields are the protocol. It holds numbers, texts and lists of these; several
/// entries, such as players, travel as one list for each of their fields. Its number is its static `id`, or else is made from its name. If
/// the connection is lost before an answer, messages whose names begin with query_ are sent again: they only ask, and change nothing.
template <class M> constexpr MsgId messageId() {
  if constexpr (requires { requires std::is_same_v<decltype(&M::id), const MsgId*>; }) return M::id;  // a static id, not a mere field
  return hashOf(reflect::typeName<M>()) | 0x80000000u;                                                // above every given number
}

/// Describes a type of message.
struct MessageInfo {
  MsgId id;
  std::string_view name;
  reflect::Fields fields;
};
template <class M> inline constexpr MessageInfo messageInfo{messageId<M>(), reflect::typeName<M>(), reflect::fields<M>};

/// A number takes eight bytes, and a bool one. A text or list begins with its length.
namespace codec {
Bytes encode(const void* message, reflect::Fields fields);
void decode(void* message, reflect::Fields fields, std::string_view name, std::string_view bytes);
template <class M> Bytes encode(const M& m) { return encode(&m, reflect::fields<M>); }
/// Whether a message holds only numbers, as those about movement do: it is then sent as its struct lies in memory.
template <class M>
constexpr bool onlyNumbers =
    !reflect::fields<M>.empty() && std::ranges::all_of(reflect::fields<M>, [](auto& f) { return f.kind == reflect::Kind::Int; });
template <class M> M decode(std::string_view bytes) {
  M m{};
  if constexpr (onlyNumbers<M>) {
    bool isValid = bytes.size() == sizeof m;
    if (isValid) std::memcpy(&m, bytes.data(), sizeof m);
    for (i64 v : std::span(reinterpret_cast<const i64*>(&m), sizeof m / sizeof(i64)))
      isValid &= v <= greatestNumber && v >= -greatestNumber;
    if (isValid) return m;
  }
  decode(&m, reflect::fields<M>, reflect::typeName<M>(), bytes);  // throws an error that names the field if the bytes aren't valid
  return m;
}
/// A message as it travels: its number, then its fields.
Bytes seal(MsgId id, std::string_view bytes);
std::pair<MsgId, std::string_view> unseal(std::string_view message);  // throws if it is too short for a number
}  // namespace codec

/// The value of a key, where one list holds the keys and another their values, such as skins and their levels. An unknown key has 0. Lists
/// of a message that belong together can differ in length.
inline i64 valueBy(const List& keys, const List& values, i64 key) {
  const auto at = std::ranges::find(keys, key);
  return at == keys.end() ? 0 : valueAt(values, size_t(at - keys.begin()));
}
/// Like valueBy(), but the value can be changed: ++valueToChange(skins, levels, skin). An unknown key is added with 0.
inline i64& valueToChange(List& keys, List& values, i64 key) {
  const auto at = size_t(std::ranges::find(keys, key) - keys.begin());
  if (at == keys.size()) keys.push_back(key);
  values.resize(keys.size());
  return values[at];
}

/// Hands messages that arrive to their receivers, and sends others.
class Network {
 public:
  using Call = void (*)(void* self, std::string_view bytes);
  struct Handler {
    const MessageInfo* info;
    void* self;
    Call call;
  };
  void receive(Handler handler);  // throws if the message has a receiver already
  void forget(const void* self) {
    std::erase_if(handlers, [self](auto& each) { return each.second.self == self; });
  }
  const std::unordered_map<MsgId, Handler>& all() const { return handlers; }
  void arrived(MsgId id, std::string_view bytes);

  void send(const MessageInfo& info, const void* message);
  std::function<void(const MessageInfo&, Bytes)> transmit;  // what send() hands each message to: the connection
  i64 sent = 0;                                             // how many messages have been sent

 private:
  std::unordered_map<MsgId, Handler> handlers;
};
/// send<c2s::addition_equip_level>(part) sends a message with its fields in order.
template <class M, class... A> void send(const A&... fields) {
  static_assert(sizeof...(A) == reflect::fields<M>.size(), "send<>() needs a value for each field of the message");
  const M m{fields...};
  the<Network>().send(messageInfo<M>, &m);
}
