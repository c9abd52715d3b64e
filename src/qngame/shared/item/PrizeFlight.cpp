#include "qngame/shared/item/PrizeFlight.h"

#include "core/ui/audio.h"
#include "qngame/shared/tips/Gains.h"

constexpr double flight = 0.18, untilNext = 0.05;  // seconds: how long each prize flies, and from its arrival to the next start

PrizeFlight::PrizeFlight(W chest, W start, std::span<const W> slots, const Rules& rules)
    : chest(chest), slots(slots.begin(), slots.end()), from{start->x, start->y}, rules(rules) {
  for (W slot : slots) homes.push_back({slot->x, slot->y});
  hide();
}
void PrizeFlight::hide() {
  timer.stop();
  landed = false;
  next = 0;
  prizes.clear();
  for (W slot : slots) {
    slot->stopAllActions();  // a rare prize that hasn't landed yet would still be shown
    slot->setVisible(false);
  }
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
  startAll();
}
void PrizeFlight::resume() {
  if (timer) return;  // the timer sends the next one
  if (!rules.stopsAlways) return startNextOrEnd();
  if (startAll()) waitForNext();
}
/// Sends off all prizes that are left. Returns false if a rare one has stopped the others.
bool PrizeFlight::startAll() {
  while (!hasEnded()) {
    const bool isRare = prizes[next].isRare;
    startNext(AllAtOnce);
    if (isRare && rules.stopsAlways) return false;
  }
  return true;
}
/// Where a prize lands. One that comes alone flies to the middle slot.
MapPoint PrizeFlight::placeOf(size_t prize) const {
  if (prizes.size() == 1) return homes[rules.middle];
  const auto nextLine = std::ranges::find_if(homes, [this](auto& home) { return home.y != homes.front().y; });
  const size_t inLine = size_t(nextLine - homes.begin());
  if (!rules.centresFew || prizes.size() >= inLine) return homes[prize];
  const auto free = homes[inLine - 1].x - homes[prizes.size() - 1].x;
  return {homes[prize].x + free / 2, homes[prize].y};
}
void PrizeFlight::startNext(Pace pace) {
  const Prize& prize = prizes[next];
  const MapPoint to = placeOf(next);
  const W slot = slots[next];
  ++next;
  addGloabItemToNode(slot, prize.item, {.showName = true, .icon_effect = getColorEffectID(prize.item.item_type)});
  slot->setVisible(true);
  slot->stopAllActions();
  slot->setPosition(float(from.x), float(from.y));
  const auto showRare = [this, item = prize.item, isRare = prize.isRare] {
    if (isRare && onRare) onRare(item);
  };
  const bool waits = rules.landsFirst && pace == OneByOne;
  const auto land = guard([this, waits, showRare] {
    landed = true;
    if (waits) showRare();
  });
  slot->runAction(Action::sequence({Action::moveTo(flight, to.x, to.y).smooth(), Action::call(land)}));
  if (!waits) showRare();
}
void PrizeFlight::waitForNext() {
  timer = after(flight + untilNext, [this] { startNextOrEnd(); });
}
void PrizeFlight::startNextOrEnd() {
  if (hasEnded()) {
    chest->runAction(Action::fadeOut(0.3));
    if (onEnd) onEnd();
    return;
  }
  const bool isRare = prizes[next].isRare;
  the<Audio>().playEffect("ui_tap");
  startNext(OneByOne);
  if (!isRare) waitForNext();  // after a rare prize, resume() sends the next one
}
