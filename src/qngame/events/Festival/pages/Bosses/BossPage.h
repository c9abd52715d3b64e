#pragma once
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/Festival/pages/Bosses/FestivalBosses.h"

/// A page with a festival's boss, its loot, and a button that leads to it.
class BossPage : public ActPage<FestivalBosses> {
  struct {
    W img1, img5, modelNode;
    AwardList dropList;
  } ui = bound();

 protected:
  void show(const FestivalBosses& now) override;
  void challenge(std::string textWithoutBoss);  // leads the player to a boss; if none is alive, shows this text

 private:
  void showDrops(const std::vector<Goods>& drops);
  void goTo(const FestivalBosses::Boss& boss);
};
