#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"

namespace s2c {
/// The battle pet, and how far the holy beasts are: a client keeps those that a message leaves out as they were.
struct user_pet_data {
  i64 level = 0, fight_cd = 0;  // fight_cd: from when on it can go out again
  bool reborn_fight = false;    // and does so by itself
  List passives{};              // its god skills; 1: active
  List pet_skin_types{}, pet_skin_lvs{};
  bool operator==(const user_pet_data&) const = default;
};
struct pet_skin_active {
  i64 skin_type;
};
struct user_pet_info {  // all spirit pets
  static constexpr MsgId id{280};
  List pet_types{}, pet_lvs{};
  bool operator==(const user_pet_info&) const = default;
};
}  // namespace s2c

namespace c2s {
struct up_pet_level {};  // the first one makes it appear
struct pet_do {
  i64 fight_type;  // 1: out, 0: back
};
struct change_pet_att_mode {
  i64 mode;  // PetAttackMode
};
struct C2S_PET_REBORN_FIGHT {
  bool on;
};
struct pet_set_skin {
  i64 pet_type;  // 0: its own
};
struct up_pet_skin_level {  // of a holy beast or a spirit pet
  i64 pet_type;
};
struct set_cur_pet {
  i64 pet_type;  // the spirit pet that follows; 0: none
};
struct pet_magic_experience {};  // the trial of the pet's skills is over
}  // namespace c2s

enum PetAttackMode : int { PET_ATTACKS, PET_DEFENDS };

namespace Ask {
struct learnGodSkill {  // by its item, or the gift that has it is offered
  using Answer = void;
  i64 skill = 0;
};
}  // namespace Ask
namespace ChatViewTips {
constexpr HudIcon pet{7};
}
namespace Open {
/// A new tier of the battle pet, or a holy beast that has come.
struct PetUpTipView {
  enum What { Tier = 1, Beast } utype = Tier;
  i64 actSkinType = 0;
  std::string btnName = "确  定";
};
struct PetBigGiftTipView {  // a god skill of the battle pet, and what teaches it
  i64 index = 1;
};
struct PetFirstActTip {  // an item that makes a holy beast appear
  i64 item_type = 0;
};
}  // namespace Open
