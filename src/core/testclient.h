#pragma once
#include "core/config.h"
#include "core/view.h"

/// A client without a screen: stepped clock, the server's side of the wire, widgets by view and name.
class TestClient {
 public:
  explicit TestClient(const std::string& assets = "assets");
  ~TestClient();
  void step(double seconds);
  template <class M> void server(const M& m) { the<Network>().arrived(messageId<M>(), codec::encode(m)); }
  /// What the client sent of this kind since the last call.
  template <class M> std::vector<M> sent() {
    std::vector<M> all;
    std::erase_if(outbox, [&](auto& m) { return m.first == messageId<M>() && (all.push_back(codec::decode<M>(m.second)), true); });
    return all;
  }
  Widget& widget(std::string_view view, std::string_view path);
  std::string text(std::string_view view, std::string_view path) { return widget(view, path).text; }
  void click(std::string_view view, std::string_view path);
  std::vector<std::string>& errors() { return the<ErrorLog>().reports; }

 private:
  Run run;
  std::vector<std::pair<MsgId, Bytes>> outbox;
};
