#pragma once
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/Festival/pages/Bosses/FestivalBosses.h"

/// A festival's boss, what it leaves, and the way to it.
class BossPage : public ActPage<FestivalBosses> {
  struct {
    W img1, img5, modelNode;
    AwardList dropList;
  } ui = bound();

 protected:
  void show(const FestivalBosses& now) override;
  void challenge(std::string whenNone);

 private:
  void goTo(const FestivalBosses::Boss& boss);
};
