#pragma once
#include "core/controller.h"
#include "qngame/services/CharacterData.h"
#include "qngame/services/Item.h"

/// How a character looks: model numbers, 0 for what is not worn.
struct RoleLook {
  i64 playerId = 0, look = 0, level = 0, fight = 0;
  std::string name;
  i64 bodyId = 0, weaponId = 0, wingId = 0, rideId = 0, longwenId = 0, longhunlv = 0, dragonHat = 0, dragonBall = 0, mask = 0, cloak = 0;
};
struct TitleGained {
  std::string img_title_path, getPicPath, btnText;
  i64 attr_id = 0;
  i64 job = 0;
};

namespace Open {
struct GetTitleView {
  TitleGained title{};
};
}  // namespace Open

/// The player's, the hero's and other players' looks, and what they wear.
class RoleController : public BaseController {
 public:
  RoleController();
  Found<RoleLook> dealTheNeedViewData(i64 playerId) const;  // nothing for somebody of whom nothing is known
  const Package& getTheNeedViewEquipData(i64 playerId, PackageType package) const;
  void queryRole(i64 playerId);  // asks the server for another player
  i64 getAttrValue(std::string_view attribute) const;
  void showGetTitleView(TitleGained title);
  i64 getFcmValue() const;
  void setFcmValue(i64 value);

 private:
  struct Other {
    RoleLook look;
    std::map<PackageType, Package> worn;
  };
  std::map<i64, Other> others;
  mutable RoleLook own, hero;
};
