/*
 * Ties three icons to conditions that are worked out anew from the player's facts. The bead's icon
 * also depends on a time kept here, which a look at the bead moves an hour ahead.
 */
#include "qngame/growth/JuLingZhu/JuLingZhuController.h"

#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"

static const Controller<JuLingZhuController> controller{172};
static const HudNotice bead{ChatViewTips::JuLingZhu, "经验灵珠", "JuLingZhuView", [] { return the<JuLingZhuController>().isBeadDue(); }};
// The player, or the hero, has a pill that raises the level.
static const HudNotice pill{ChatViewTips::JingyanZs1, "主角直升", "JingyanZsView",
                            [] { return bool(getCanUSeJingyanZsItem(myself(), OfPlayer)); }};
static const HudNotice heroPill{ChatViewTips::JingyanZs2, "英雄直升", "HeroJingyanZsView",
                                [] { return the<MainHeroData>().exists() && getCanUSeJingyanZsItem(myself(), OfHero); }};

JuLingZhuController::JuLingZhuController() { receive<&JuLingZhuController::exp_bead_trigger>(); }
void JuLingZhuController::resetJlzDelayRefreshTimer() {
  beadHiddenUntil = myself().now() + Time::hour;
  // Has the icons checked now; otherwise the bead's icon would linger until the next regular look
  // at the clock.
  the<FactsController>().change();
}
// Without a worn bead, usesLeft is 0, so this covers that case too.
bool JuLingZhuController::isBeadDue() const { return myself().now() >= beadHiddenUntil && ExpBead(myself()).usesLeft; }
