/*
 * Packs a message's fields into bytes and back, and passes messages between the connection and
 * their receivers. The field descriptions drive both directions through each(), so encode() and
 * decode() walk the fields in the same order and nothing in the bytes names a field. Reader
 * consumes the input from the front and throws on anything that doesn't fit. Receivers have to be
 * registered by receive() before arrived() can find them by number.
 */
#include "core/message.h"

#include <cstring>

#include "base/parts.h"
#include "core/gamedata.h"
#include "core/gates.h"

static const Service<Network> service{Life::Run, 60};

namespace {
constexpr i64 largest = i64(1) << 53;  // leaves room to reckon with it

void put(Bytes& out, bool v) { out += char(v); }
void put(Bytes& out, i64 v) { out.append(reinterpret_cast<const char*>(&v), sizeof v); }
void put(Bytes& out, const std::string& v) {
  put(out, i64(v.size()));
  out += v;
}
// The numbers go out in one block, with the same bytes as if each had been put alone.
void put(Bytes& out, const List& v) {
  put(out, i64(v.size()));
  out.append(reinterpret_cast<const char*>(v.data()), v.size() * sizeof(i64));
}
void put(Bytes& out, const std::vector<std::string>& v) {
  put(out, i64(v.size()));
  for (auto& e : v) put(out, e);
}

class Reader {
 public:
  explicit Reader(std::string_view in) : in(in) {}
  size_t left() const { return in.size(); }
  // Any byte other than 0 reads as true.
  void get(bool& v) { v = *take(1); }
  void get(i64& v) {
    std::memcpy(&v, take(sizeof v), sizeof v);
    check(v);
  }
  void get(std::string& v) {
    const size_t n = count(1);
    v.assign(take(n), n);
  }
  void get(List& v) {
    const size_t n = count(sizeof(i64));
    v.resize(n);
    // An empty list skips the copy, as its data() may be null, which memcpy doesn't allow.
    if (n) std::memcpy(v.data(), take(n * sizeof(i64)), n * sizeof(i64));
    for (i64 e : v) check(e);
  }
  void get(std::vector<std::string>& v) {
    // Even an empty text takes eight bytes for its length, so with 24 bytes left at most 3 texts
    // are accepted.
    v.resize(count(sizeof(i64)));
    for (auto& e : v) get(e);
  }

 private:
  static void check(i64 v) {
    if (v > largest || v < -largest) [[unlikely]]
      throw Error("absurd number");
  }
  // The result points into the input and is valid only as long as those bytes are. The size is
  // tested before anything is removed.
  const char* take(size_t n) {
    if (n > in.size()) [[unlikely]]
      throw Error("cut short");
    const char* at = in.data();
    in.remove_prefix(n);
    return at;
  }
  size_t count(size_t each) {  // never more than bytes are left for
    i64 n;
    std::memcpy(&n, take(sizeof n), sizeof n);
    // Dividing avoids the overflow that n * each could have. With 20 bytes left and elements of 8,
    // 20 / 8 gives 2, so a length of 3 is refused before any memory is reserved for it.
    if (n < 0 || std::uint64_t(n) > in.size() / each) [[unlikely]]
      throw Error("absurd length");
    return size_t(n);
  }
  std::string_view in;
};

// Works on a const message for encode() and on a changeable one for decode(); f needs to accept a
// reference to each of the five field types.
template <class F> void each(auto* message, reflect::Fields fields, F&& f) {
  using namespace reflect;
  for (auto& field : fields) switch (field.kind) {
      case Kind::Bool: f(field, at<bool>(message, field)); break;
      case Kind::Int: f(field, at<i64>(message, field)); break;
      case Kind::Text: f(field, at<std::string>(message, field)); break;
      case Kind::Ints: f(field, at<List>(message, field)); break;
      case Kind::Texts: f(field, at<std::vector<std::string>>(message, field)); break;
      default: throw Error(text("%s cannot be sent", field.name));
    }
}
}  // namespace

Bytes codec::encode(const void* message, reflect::Fields fields) {
  Bytes out;
  each(message, fields, [&](auto&, const auto& v) { put(out, v); });
  return out;
}
void codec::decode(void* message, reflect::Fields fields, std::string_view name, std::string_view bytes) {
  Reader r{bytes};
  // Remembers the field being read, so that the error can name it.
  const reflect::Field* at = nullptr;
  try {
    each(message, fields, [&](auto& field, auto& v) { at = &field, r.get(v); });
  } catch (const Error& e) { throw Error(text("%s.%s: %s", name, at ? at->name : "", e.what())); }
  if (r.left()) throw Error(text("%s: %s bytes too many", name, r.left()));
}

void Network::receive(Handler handler) {
  // try_emplace leaves an existing entry alone, so the first receiver stays registered when a
  // second one is refused.
  const auto [at, fresh] = handlers.try_emplace(handler.info->id, handler);
  if (!fresh) throw Error(text("Repeat register packetId %s: %s and %s", handler.info->id, at->second.info->name, handler.info->name));
}
void Network::arrived(MsgId id, std::string_view bytes) {
  const auto h = handlers.find(id);
  if (h == handlers.end()) return report("network", Error(text("消息id=%d 没有注册接受函数", id)));
  protect(h->second.info->name, [&] { h->second.call(h->second.self, bytes); });
}

/// What would change the home server's guild and market while the player is away.
static bool isForbiddenAbroad(MsgId id) { return id == 6 || (id >= 10008 && id <= 10013); }
void Network::send(const MessageInfo& info, const void* message) {
  // Returns before encoding, so the player gets the tip and nothing is transmitted.
  if (isForbiddenAbroad(info.id) && the<GameData>().isKuaFu()) return ask(Ask::showTip{"跨服禁止此操作"});
  if (transmit) transmit(info, codec::encode(message, info.fields));
}
