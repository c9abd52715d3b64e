#include "qngame/shared/character/FactsController.h"

#include "core/ui/reddot.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Judged.h"

static const Controller<FactsController> controller{9001};
namespace {
/// What the player and the hero look like. All open pages ask for it at each change of facts, so it is worked out once for each change.
struct OwnLooks {
  JudgedEach<std::optional<RoleLook>> of{[](i64 hero) { return the<RoleController>().dealTheNeedViewData(characterOf(hero).playerId); }};
};
const Service<OwnLooks> service{Life::Game, 7};
}  // namespace

FactsController::FactsController() {
  using C = FactsController;
  listen<&C::onModule, &C::onSystem, &C::onItems, &C::onDay, &C::onActivity, &C::onPlayer, &C::onHero>();
  for (auto* told : ToldMessage::inOrder()) {
    // receive() fails if a controller receives the same message. The log then begins with this text.
    const std::string advice = text("Told<%s> (if a controller receives this message, remove the Told and let the controller keep() it)",
                                    told->handler.info->name);
    protect(advice, [&] { the<Network>().receive({told->handler.info, this, told->handler.call}); });
  }
}
void FactsController::init() {
  Badges::callEach("red dots", [](auto& badges) { badges.add(); });
}
void FactsController::gameStartCallback() {
  constexpr double pause = 10;
  clock = every(pause, [this] { change(); });  // time is a fact, too
}
void FactsController::reset() {
  clock.stop();
  messages.clear();
  change();
}
void FactsController::change() {
  ++changes;
  announce();
}
Measures FactsController::getMeasures() const {
  auto& looks = the<OwnLooks>().of;
  return {the<MainPlayData>().fight, the<MainHeroData>().look, looks(OfPlayer), looks(OfHero)};
}
void FactsController::onCharacter(RoleAttribute key) {
  constexpr std::array alsoJudged{ROLEATTRIB_MAX_HP,         ROLEATTRIB_METEM_LEVEL,   ROLEATTRIB_VIP_LEVEL,    ROLEATTRIB_COMBAT_POWER,
                                  ROLEATTRIB_TURNPOST_LEVEL, ROLEATTRIB_JINGJIE_LEVEL, ROLEATTRIB_SPIRIT_LEVEL, ROLEATTRIB_NP_LEVEL};
  const bool isLevelOrMoney = key <= ROLEATTRIB_MERIT;
  if (isLevelOrMoney || std::ranges::count(alsoJudged, key)) change();
}
const void* FactsController::find(TypeKey message) const {
  const auto told = messages.find(message);
  return told == messages.end() ? nullptr : told->second.get();
}
void FactsController::addBadge(i64 badge, std::function<bool()> isLit) {
  the<RedDotManager>().addCheck(badge, [this, isLit = std::move(isLit), judgedAt = i64(0), lit = false]() mutable {
    if (judgedAt != changes) {
      judgedAt = changes;
      lit = isLit();
    }
    return lit;
  });
}
