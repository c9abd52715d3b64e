#pragma once
#include "core/run/controller.h"
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/growth/Step.h"

/// Blessing: a bottle of oil can raise the luck of the worn weapon. The higher the luck, the more often a blessing fails, and some failures
/// lower the luck.
struct Blessing {
  struct Kind : GrowthKind {
    PackageType worn;
  };
  static constexpr Kind kinds[] = {
      {{"LuckyView"}, PACKAGE_TYPE_EQUIP_NORMAL},
      {{"HeroLuckyView", 0, OfHero}, PACKAGE_TYPE_HERO_ZSZB},
  };
  static constexpr i64 maxLuck = 9;
  std::vector<Step> steps;  // always one, whose level is the luck
  Item weapon;              // without an item_type if no worn weapon can be blessed
  i64 price;                // diamonds for one bottle of oil
  i64 diamonds;             // how many diamonds the player has

  Blessing(const Grower& who, const Kind& kind);
  bool operator==(const Blessing&) const = default;
};

/// Announces that a new weapon can be blessed, by an icon on the main screen and the page's badge. Both stay until the player opens the
/// page or changes the weapon, even after a restart, since a setting remembers them.
class BlessingTip : public BaseController {
 public:
  BlessingTip() { listen<&BlessingTip::onSynchronised, &BlessingTip::onItems>(); }
  void init() override;
  void reset() override { weapon = 0; }
  void setMainEquipLucky(bool on);  // shows or hides the icon and the badge

 private:
  void onSynchronised(const Event::BagMoudel_SynchroEnd& e);
  void onItems(const Event::UpdateItemEnd& e);
  i64 weapon = 0;  // type of the weapon worn at the last check
};
