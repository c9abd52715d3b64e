#include "core/message.h"

#include "base/parts.h"

static const Service<Network> service{Life::Run, 60};

namespace {
void put(Bytes& out, i64 v) {  // zigzag, seven bits a byte
  std::uint64_t u = (std::uint64_t(v) << 1) ^ std::uint64_t(v >> 63);
  for (; u > 127; u >>= 7) out += char(u | 128);
  out += char(u);
}
void put(Bytes& out, const std::string& v) {
  put(out, i64(v.size()));
  out += v;
}
template <class T> void put(Bytes& out, const std::vector<T>& v) {
  put(out, i64(v.size()));
  for (auto& e : v) put(out, e);
}

struct Reader {
  std::string_view in;
  void get(bool& v) {
    if (in.empty()) throw Error("cut short");
    v = in[0];
    in.remove_prefix(1);
  }
  void get(i64& v) {
    std::uint64_t u = 0;
    for (int shift = 0;; shift += 7) {
      if (in.empty() || shift > 63) throw Error("cut short");
      const auto b = std::uint8_t(in[0]);
      in.remove_prefix(1);
      u |= std::uint64_t(b & 127) << shift;
      if (b < 128) break;
    }
    v = i64(u >> 1) ^ -i64(u & 1);
    if (v > i64(1) << 53 || v < -(i64(1) << 53)) throw Error("absurd number");  // leaves room to reckon with it
  }
  size_t count() {  // never more than bytes are left
    i64 n;
    get(n);
    if (n < 0 || std::uint64_t(n) > in.size()) throw Error("absurd length");
    return size_t(n);
  }
  void get(std::string& v) {
    const size_t n = count();
    v = in.substr(0, n);
    in.remove_prefix(n);
  }
  template <class T> void get(std::vector<T>& v) {
    v.resize(count());
    for (T& e : v) get(e);
  }
};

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
  each(message, fields, [&](auto& field, auto& v) {
    try {
      r.get(v);
    } catch (const Error& e) { throw Error(text("%s.%s: %s", name, field.name, e.what())); }
  });
  if (!r.in.empty()) throw Error(text("%s: %s bytes too many", name, r.in.size()));
}

void Network::receive(MsgId id, Handler handler) {
  auto [at, fresh] = handlers.try_emplace(id, handler);
  if (!fresh) throw Error(text("Repeat register packetId %s: %s and %s", id, at->second.name, handler.name));
}
void Network::arrived(MsgId id, std::string_view bytes) {
  if (auto h = handlers.find(id); h != handlers.end())
    protect(h->second.name, [&] { h->second.call(h->second.self, bytes); });
  else
    report("network", Error(text("消息id=%d 没有注册接受函数", id)));
}
