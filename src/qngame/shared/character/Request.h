#pragma once
#include "core/net/message.h"
#include "core/ui/widget.h"

/// For requests that leave by another way: call it behind them.
void restUntilAnswer(const std::vector<W>& buttons);

/// Asks the server. The button rests until it has answered, be it with a success or a refusal:
///   request<c2s::up_jing_jie_level>(ui.btnUp);
template <class M, class... A> void request(W button, const A&... fields) {
  send<M>(fields...);
  restUntilAnswer({button});
}
