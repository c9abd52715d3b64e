#pragma once
#include "core/net/message.h"
#include "core/ui/widget.h"
#include "qngame/shared/common/Can.h"

/// Lets buttons rest, so that they can't be pressed, until the server has answered: otherwise players would send a request twice. request()
/// does this by itself; call it after requests that are sent in another way. If no answer comes, the buttons can be pressed again after 30
/// seconds, or as soon as the player is back in the game after a lost connection.
/// `then` runs once the whole answer is there, also after a refusal or a lost connection. If the buttons are gone by then, as in a closed
/// window, it doesn't run.
void restUntilAnswer(const std::vector<W>& buttons, std::function<void()> then = {});
/// For restUntilAnswer(): how a page learns whether its request has succeeded. The server doesn't say whether it has refused a request, but
/// a refused one changes nothing. So `then` runs if the answer has changed what look() returns; otherwise `refused` does.
///   restUntilAnswer({ui.btnUp}, ifChanges([] { return Medal(myself()).level; }, [this] { shine(ui.medalPic); }));
std::function<void()> ifChanges(auto look, std::function<void()> then, std::function<void()> refused = {}) {
  return [look, before = look(), then = std::move(then), refused = std::move(refused)] {
    const auto& next = look() == before ? refused : then;
    if (next) next();
  };
}
/// Covers the screen with a waiting sign if the server hasn't answered within a second. Call it after requests that are sent without a
/// press, or by a press on the main screen. After all other presses this happens by itself. If the connection is lost before the server has
/// answered, `ifLost` runs once the player is back in the game: the request may not have arrived.
void showIfConnectionHangs(std::function<void()> ifLost = {});
bool isAnswerAwaited();  // whether any button or press still waits for its answer

/// Sends a request. The button rests until the server has answered, be it with a success or a refusal:
///   request<c2s::up_jing_jie_level>(ui.btnUp);
template <class M, class... A> void request(W button, const A&... fields) {
  send<M>(fields...);
  restUntilAnswer({button});
}
/// Sends the request if `can` allows it; otherwise shows the player why not:
///   request<c2s::guild_pray>(ui.btnPray, shown().canPray);
template <class M, class... A> void request(W button, const Can& can, const A&... fields) {
  if (!can) return refuse(can);
  request<M>(button, fields...);
}
