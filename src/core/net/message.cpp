#include "core/net/message.h"

#include "base/log.h"
#include "base/parts.h"
#include "core/ask/gates.h"
#include "core/data/gamedata.h"
#include "core/net/wire.h"

static const Service<Network> service{Life::Run, 60};

Bytes codec::encode(const void* message, reflect::Fields fields) {
  Bytes out;
  for (auto& field : fields) wire::withType(field, [&]<class T>(std::type_identity<T>) { wire::put(out, reflect::at<T>(message, field)); });
  return out;
}
void codec::decode(void* message, reflect::Fields fields, std::string_view name, std::string_view bytes) {
  wire::Reader in(bytes);
  const reflect::Field* at = nullptr;
  try {
    for (auto& field : fields) {
      at = &field;
      wire::withType(field, [&]<class T>(std::type_identity<T>) { in.get(reflect::at<T>(message, field)); });
    }
  } catch (const Error& e) { throw Error(text("%s.%s: %s", name, at->name, e.what())); }
  if (in.left()) throw Error(text("%s: %s bytes are left after the last field", name, in.left()));
}

Bytes codec::seal(MsgId id, std::string_view bytes) { return Bytes(reinterpret_cast<const char*>(&id), sizeof id).append(bytes); }
std::pair<MsgId, std::string_view> codec::unseal(std::string_view message) {
  MsgId id;
  if (message.size() < sizeof id) throw Error("a message is too short to hold its number");
  std::memcpy(&id, message.data(), sizeof id);
  return {id, message.substr(sizeof id)};
}

void Network::receive(Handler handler) {
  const auto [at, fresh] = handlers.try_emplace(handler.info->id, handler);
  if (!fresh) throw Error(text("Repeat register packetId %s: %s and %s", handler.info->id, at->second.info->name, handler.info->name));
}
void Network::arrived(MsgId id, std::string_view bytes) {
  const auto h = handlers.find(id);
  if (h == handlers.end()) {
    // The table that the text names doesn't exist: a controller receives a message by calling receive<>().
    const std::string line = text("消息id=%d 没有注册接受函数 到 ModuleDefine.ModuleData 添加", id);
    release_print(line);
    return the<ErrorLog>().note(line);  // no error of the client, so it isn't uploaded
  }
  protect(h->second.info->name, [&] { h->second.call(h->second.self, bytes); });
}

/// Messages that can't be sent from a cross server, as they would change the guild and the market of the player's home server.
static bool isForbiddenAbroad(MsgId id) { return id == 6 || (id >= 10008 && id <= 10013); }
void Network::send(const MessageInfo& info, const void* message) {
  if (isForbiddenAbroad(info.id) && the<GameData>().isKuaFu()) return ask(Ask::showTip{"跨服禁止此操作"});
  ++sent;
  if (transmit) transmit(info, codec::encode(message, info.fields));
}
