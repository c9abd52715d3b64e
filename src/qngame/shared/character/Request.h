#pragma once
#include "core/net/message.h"
#include "core/ui/widget.h"

/// Lets buttons rest until the server has answered: otherwise players would ask twice. request() does it by itself; call this behind
/// requests that are sent in another way. `then` runs once all of the answer is there, and also after a refusal or a lost connection, so it
/// has to look at what has changed. Even without this, players are told when the connection hangs after a press in a window.
void restUntilAnswer(const std::vector<W>& buttons, std::function<void()> then = {});
bool isAnswerAwaited();  // whether any such answer is awaited

/// Asks the server. The button rests until it has answered, be it with a success or a refusal:
///   request<c2s::up_jing_jie_level>(ui.btnUp);
template <class M, class... A> void request(W button, const A&... fields) {
  send<M>(fields...);
  restUntilAnswer({button});
}
