#pragma once
#include "base/run.h"

using Bytes = std::string;
using MsgId = std::uint32_t;

/// A message is a plain struct: its name and field types are the protocol.
/// Its number is its `id` when it has one, else made from its name.
template <class M> constexpr MsgId messageId() {
  if constexpr (requires { M::id; }) return M::id;
  MsgId h = 2166136261u;
  for (char c : reflect::typeName<M>()) h = (h ^ std::uint8_t(c)) * 16777619u;
  return h | 0x80000000u;  // above every given number
}

namespace codec {
Bytes encode(const void* message, reflect::Fields fields);
void decode(void* message, reflect::Fields fields, std::string_view name, std::string_view bytes);
template <class M> Bytes encode(const M& m) { return encode(&m, reflect::fields<M>); }
template <class M> M decode(std::string_view bytes) {
  M m{};
  decode(&m, reflect::fields<M>, reflect::typeName<M>(), bytes);
  return m;
}
}  // namespace codec

class Network {
 public:
  using Call = void (*)(void* self, std::string_view bytes);
  struct Handler {
    std::string_view name;
    reflect::Fields fields;
    void* self;
    Call call;
  };
  void receive(MsgId id, Handler handler);
  const std::map<MsgId, Handler>& all() const { return handlers; }
  void arrived(MsgId id, std::string_view bytes);
  std::function<void(MsgId, Bytes)> transmit;

 private:
  std::map<MsgId, Handler> handlers;
};
/// send<c2s::addition_equip_level>(part): every field, in order
template <class M, class... A> void send(const A&... fields) {
  static_assert(sizeof...(A) == reflect::fields<M>.size(), "a message is sent with all its fields");
  const M m{fields...};
  the<Network>().transmit(messageId<M>(), codec::encode(m));
}
