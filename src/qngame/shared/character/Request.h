#pragma once
#include "core/net/message.h"
#include "core/ui/widget.h"

/// Lets buttons rest until the server has answered: otherwise players would send a request twice. request() does this by itself; call it
/// after requests that are sent in another way. `then` runs once the whole answer is there. It also runs after a refusal or a lost
/// connection, so it has to look at what has changed. Even without this function, players see when the connection hangs after a press in a
/// window.
void restUntilAnswer(const std::vector<W>& buttons, std::function<void()> then = {});
bool isAnswerAwaited();  // whether any button or press still waits for its answer

/// Sends a request. The button rests until the server has answered, be it with a success or a refusal:
///   request<c2s::up_jing_jie_level>(ui.btnUp);
template <class M, class... A> void request(W button, const A&... fields) {
  send<M>(fields...);
  restUntilAnswer({button});
}
