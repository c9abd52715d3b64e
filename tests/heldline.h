#pragma once
#include "core/net/message.h"

/// While this object exists, nothing that the client sends reaches the server, as in a tunnel. All of it arrives when the object ends.
class HeldLine {
 public:
  HeldLine() {
    the<Network>().transmit = [this](const MessageInfo& info, Bytes bytes) { held.emplace_back(&info, std::move(bytes)); };
  }
  HeldLine(const HeldLine&) = delete;
  ~HeldLine() {
    the<Network>().transmit = onward;
    for (auto& [info, bytes] : held) onward(*info, std::move(bytes));
  }

 private:
  const decltype(Network::transmit) onward = the<Network>().transmit;
  std::vector<std::pair<const MessageInfo*, Bytes>> held;
};
