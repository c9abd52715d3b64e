#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_CHARGE_TYPE_2{113};  // under key 1, whether the player has a week card

namespace s2c {
/// The battle pet and the levels of the holy beasts. Beasts that aren't in the message keep their levels.
struct user_pet_data {
  i64 level = 0, fight_cd = 0;  // fight_cd: the server time at which it can fight again
  bool reborn_fight = false;    // whether it returns to the fight by itself at that time
  List passives{};              // for each god skill, 1 if the pet has learned it
  List pet_skin_types{}, pet_skin_lvs{};
  bool operator==(const user_pet_data&) const = default;
};
struct pet_skin_active {
  i64 skin_type;
};
struct user_pet_info {  // the levels of all spirit pets
  static constexpr MsgId id{280};
  List pet_types{}, pet_lvs{};
  bool operator==(const user_pet_info&) const = default;
};
}  // namespace s2c

namespace c2s {
struct up_pet_level {};  // raises the battle pet by a level; the first level brings it
struct pet_do {
  i64 fight_type;  // 1 calls the pet out, 0 calls it back
};
struct change_pet_att_mode {
  i64 mode;  // PetAttackMode
};
struct C2S_PET_REBORN_FIGHT {
  bool on;
};
struct pet_set_skin {
  i64 pet_type;  // the holy beast whose looks the battle pet takes; 0: its own
};
struct up_pet_skin_level {  // raises a holy beast or a spirit pet by a level
  i64 pet_type;
};
struct set_cur_pet {
  i64 pet_type;  // the spirit pet that follows the player; 0: none
};
struct pet_magic_experience {};  // the player has closed the popup about the first pet
}  // namespace c2s

enum PetAttackMode : int { PET_ATTACKS, PET_DEFENDS };

namespace Ask {
struct learnGodSkill {  // uses the item that teaches the skill, or shows the gift that sells it
  using Answer = void;
  i64 skill = 0;
};
}  // namespace Ask
namespace ChatViewTips {
constexpr HudIcon pet{7};
}
namespace Open {
/// Announces a new tier of the battle pet, or a new holy beast.
struct PetUpTipView {
  enum What { Tier = 1, Beast } utype = Tier;
  i64 actSkinType = 0;
  std::string btnName = "确  定";
};
struct PetBigGiftTipView {  // shows a god skill of the battle pet, and the item that teaches it
  i64 index = 1;
};
struct PetFirstActTip {  // offers to use an item that brings a holy beast
  i64 item_type = 0;
};
}  // namespace Open
