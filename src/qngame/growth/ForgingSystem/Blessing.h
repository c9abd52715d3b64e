#pragma once
#include "core/run/controller.h"
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/growth/Step.h"

/// Blessing: oil raises the luck of the weapon.
struct Blessing {
  struct Kind : GrowthKind {
    PackageType worn;
  };
  static constexpr Kind kinds[] = {
      {{"LuckyView"}, PACKAGE_TYPE_EQUIP_NORMAL},
      {{"HeroLuckyView", 0, true}, PACKAGE_TYPE_HERO_ZSZB},
  };
  static constexpr i64 maxLuck = 9;
  std::vector<Step> steps;  // always one; its level is the luck
  Item weapon;              // without a type: none that can be blessed
  i64 price, diamonds;      // price of one oil if it is bought along the way; the player's diamonds

  Blessing(const Grower& who, const Kind& kind);
  bool operator==(const Blessing&) const = default;
};

/// The icon on the main screen and the badge of the page, which tell that a new weapon can be blessed. A setting keeps them until the page
/// is opened.
class BlessingTip : public BaseController {
 public:
  BlessingTip() { listen<&BlessingTip::onSynchronised, &BlessingTip::onItems, &BlessingTip::onSettings>(); }
  void init() override;
  void reset() override { weapon = 0; }
  void setMainEquipLucky(bool state);

 private:
  void onSynchronised(const Event::BagMoudel_SynchroEnd& e);
  void onItems(const Event::UpdateItemEnd& e);
  void onSettings(const Event::ModuleInfoChange& e);
  i64 weapon = 0;  // the type of the worn weapon, as last seen
};
