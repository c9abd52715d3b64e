#include "qngame/growth/JuLingZhu/JuLingZhuController.h"

#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"

static const Controller<JuLingZhuController> controller{172};
static const HudNotice bead{ChatViewTips::JuLingZhu, "经验灵珠", "JuLingZhuView"};
static const HudNotice pill{ChatViewTips::JingyanZs1, "主角直升", "JingyanZsView"};
static const HudNotice heroPill{ChatViewTips::JingyanZs2, "英雄直升", "HeroJingyanZsView"};

JuLingZhuController::JuLingZhuController() {
  receive<&JuLingZhuController::exp_bead_trigger>();
  listen<&JuLingZhuController::onFacts>();
}
void JuLingZhuController::reset() {
  clock.stop();
  beadHiddenUntil = 0;
}
/// Hides the bead's icon for an hour, since the player has just looked at the bead.
void JuLingZhuController::resetJlzDelayRefreshTimer() {
  beadHiddenUntil = myself().now() + Time::hour;
  clock = every(Time::minute, [this] { updateIcons(); });  // shows the bead's icon again after that hour
  updateIcons();
}
void JuLingZhuController::updateIcons() {
  const auto show = [](HudIcon icon, bool on) {
    if (on)
      the<HudController>().addMainTipIcon(icon);
    else
      the<HudController>().removeMainTipIcon(icon);
  };
  const bool isBeadDue = myself().now() >= beadHiddenUntil;
  if (isBeadDue) clock.stop();
  show(ChatViewTips::JuLingZhu, isBeadDue && ExpBead(myself()).usesLeft);
  // pills that raise the level of the player, and of the hero
  show(ChatViewTips::JingyanZs1, bool(getCanUSeJingyanZsItem(myself(), OfPlayer)));
  show(ChatViewTips::JingyanZs2, the<MainHeroData>().exists() && getCanUSeJingyanZsItem(myself(), OfHero));
}
