#pragma once
#include "core/net/message.h"
#include "core/ui/widget.h"

/// Whatever a press in a window sends, the player is told when the line hangs. A button also has to rest, or he would ask twice.
/// For requests that leave by another way, or not with a press: call it behind them. What has to be done with the answer runs once all of
/// it is there, and also after a refusal or a lost line: it judges by what has changed.
void restUntilAnswer(const std::vector<W>& buttons, std::function<void()> then = {});
bool isAnswerAwaited();  // to any of them

/// Asks the server. The button rests until it has answered, be it with a success or a refusal:
///   request<c2s::up_jing_jie_level>(ui.btnUp);
template <class M, class... A> void request(W button, const A&... fields) {
  send<M>(fields...);
  restUntilAnswer({button});
}
