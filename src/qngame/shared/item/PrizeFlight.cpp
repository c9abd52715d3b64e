#include "qngame/shared/item/PrizeFlight.h"

#include "core/ui/audio.h"
#include "qngame/shared/tips/Gains.h"

constexpr double flight = 0.18, untilNext = 0.05;  // seconds: how long each prize flies, and from its arrival to the next start

PrizeFlight::PrizeFlight(W chest, W start, std::span<const W> slots, size_t middle)
    : chest(chest), slots(slots.begin(), slots.end()), from{start->x, start->y}, middle(middle) {
  for (W slot : slots) homes.push_back({slot->x, slot->y});
  hide();
}
void PrizeFlight::hide() {
  timer.stop();
  landed = false;
  next = 0;
  prizes.clear();
  for (W slot : slots) slot->setVisible(false);
  chest->setVisible(false);
}
void PrizeFlight::start(std::vector<Prize> all, double opening) {
  hide();
  prizes = std::move(all);
  the<Gains>().waitFor(opening + (flight + untilNext) * double(countFlights()));
  chest->setPictureName("ui/jpg/tlby/tlby_box_n.png");
  chest->setVisible(true);
  chest->stopAllActions();
  chest->opacity = 1;
  timer = after(opening, [this] {
    openChest();
    startNextOrEnd();
  });
}
void PrizeFlight::openChest() {
  constexpr int openedBox = 78779;
  chest->setPictureName("ui/jpg/tlby/tlby_box_s.png");
  chest->effect(openedBox);
  the<Audio>().playOpSucEffect();
}
void PrizeFlight::showAll(std::vector<Prize> all) {
  hide();
  prizes = std::move(all);
  the<Audio>().playOpSucEffect();
  while (!hasEnded()) startNext();
}
void PrizeFlight::resume() {
  if (!timer) startNextOrEnd();  // otherwise the timer sends the next one
}
/// Sends the next prize off. A prize that comes alone flies to the middle slot.
void PrizeFlight::startNext() {
  const Prize& prize = prizes[next];
  const size_t place = prizes.size() == 1 ? middle : next;
  const W slot = slots[place];
  ++next;
  addGloabItemToNode(slot, prize.item, {.showName = true});
  slot->setVisible(true);
  slot->stopAllActions();
  slot->setPosition(float(from.x), float(from.y));
  slot->runAction(
      Action::sequence({Action::moveTo(flight, homes[place].x, homes[place].y).smooth(), Action::call(guard([this] { landed = true; }))}));
  if (prize.isRare && onRare) onRare(Item(prize.item));
}
void PrizeFlight::startNextOrEnd() {
  if (hasEnded()) {
    chest->runAction(Action::fadeOut(0.3));
    if (onEnd) onEnd();
    return;
  }
  const bool isRare = prizes[next].isRare;
  the<Audio>().playEffect("ui_tap");
  startNext();
  if (!isRare)  // after a rare prize, resume() sends the next one
    timer = after(flight + untilNext, [this] { startNextOrEnd(); });
}
