#pragma once
#include "core/ask/corequestions.h"
#include "core/run/controller.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Item.h"

/// How a character looks: numbers of models, 0 for what is not worn.
struct RoleLook {
  i64 playerId = 0, job = 0, sex = 0, level = 0, fight = 0;  // level: in the form of a required level
  Written playerName;
  i64 bodyId = 0, weaponId = 0, wingId = 0;
  i64 longwenId = 0, longhunlv = 0;  // longwenId: dragon pattern; longhunlv: level of the dragon soul
  i64 douliId = 0, longdunId = 0;    // douliId: hat; longdunId: shield
  bool operator==(const RoleLook&) const = default;
};
Written nameOfCharacter(bool hero);                          // a hero without a name is called after the player
i64 wornLook(i64 item_type, i64 job);                        // the model of a piece on a character of that job
i64 ordinaryPieceAt(i64 place, Wearer wearer);               // what figures wear as weapon or armour if nothing is worn there
i64 bodyOf(const RoleLook& who);                             // the model of the body: without clothes a plain one
using WornIn = std::function<const Package&(PackageType)>;   // returns what the character wears in a package
void dress(RoleLook& who, bool hero, const WornIn& wornIn);  // fills in the models of all worn pieces that can be seen
struct TitleGained {
  std::string img_title_path, getPicPath, btnText;
  std::string words{};  // the title itself, shown while its picture is missing
  i64 attr_id = 0;
  i64 job = 0;
};
namespace Ask {
struct getSkinShow {  // the model of the skin that the hero of that player shows over its clothes; 0: none
  using Answer = i64;
  i64 owner = 0, type = 1;
};
struct getWingsShow {  // the look of the wings that the player or the hero bears; 0: none
  using Answer = i64;
  bool hero = false;
};
}  // namespace Ask
namespace Open {
struct GetTitleView {
  TitleGained title{};
};
}  // namespace Open

namespace s2c {
struct other_role_info {  // what another player wears, piece by piece
  i64 role_id;
  Written name;
  i64 job, sex, level, fight;
  List packages, positions, item_types;
};
}  // namespace s2c
namespace c2s {
struct query_player_info {
  i64 role_id;
  i64 type;  // 10: how the player looks, and what they wear
  i64 mode;  // 401 to 405: the player is this officer of the dragon city; 0: none
};
}  // namespace c2s

/// The player's, the hero's and other players' looks, and what they wear.
class RoleController : public BaseController {
 public:
  RoleController();
  void userInfoReset() override { others.clear(); }
  std::optional<RoleLook> dealTheNeedViewData(i64 playerId) const;  // nothing until the server has sent that player's look
  const Package& getTheNeedViewEquipData(i64 playerId, PackageType package) const;
  void queryRole(i64 playerId, i64 mode = 0);  // the answer comes as RoleInfoChange; mode: see query_player_info
  void showGetTitleView(TitleGained title);
  enum Age : i64 { Guest, Adult, Minor };
  i64 getFcmValue() const { return age; }  // the player's age group, for the limits that the law sets to minors

 private:
  void other_role_info(const s2c::other_role_info& m);
  void setFcmValue(const Ask::setFcmValue& q);
  i64 onFcm(const Ask::getFcmValue&) { return age; }
  Age age = Guest;
  struct Other {
    RoleLook look;
    std::map<PackageType, Package> worn;
  };
  std::map<i64, Other> others;
};

namespace Event {
struct RoleInfoChange {
  i64 playerId = 0;
};
}  // namespace Event
