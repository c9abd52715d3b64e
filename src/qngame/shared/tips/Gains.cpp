#include "qngame/shared/tips/Gains.h"

static const Service<Gains> service{Life::Game, 219};

void Gains::add(ItemGain gain) {
  constexpr double moment = 0.1;  // what shows it may hear of it later
  waiting.push_back(gain);
  if (!telling) tellIn(std::max(moment, shownUntil - gameTime()));
}
void Gains::waitFor(double seconds) {
  shownUntil = gameTime() + seconds;
  if (telling) tellIn(seconds);
}
void Gains::tellIn(double seconds) {
  telling = after(seconds, [this] {
    for (auto& gain : std::exchange(waiting, {})) the<TipController>().showGain(gain);
  });
}
