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
  beadRests = 0;
}
void JuLingZhuController::resetJlzDelayRefreshTimer() {
  beadRests = myself().now() + Time::hour;
  clock = every(Time::minute, [this] { offerAll(); });
  offerAll();
}
void JuLingZhuController::offerAll() {
  const auto show = [](HudIcon icon, bool on) {
    if (on)
      the<HudController>().addMainTipIcon(icon);
    else
      the<HudController>().removeMainTipIcon(icon);
  };
  const bool rested = myself().now() >= beadRests;
  if (rested) clock.stop();
  show(ChatViewTips::JuLingZhu, rested && ExpBead(myself()).usesLeft);
  show(ChatViewTips::JingyanZs1, bool(getCanUSeJingyanZsItem(myself(), OfPlayer)));
  show(ChatViewTips::JingyanZs2, the<MainHeroData>().exists() && getCanUSeJingyanZsItem(myself(), OfHero));
}
