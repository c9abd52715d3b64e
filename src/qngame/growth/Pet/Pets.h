#pragma once
#include "qngame/growth/Pet/messages.h"
#include "qngame/shared/growth/Step.h"
#include "qngame/shared/growth/TierStar.h"

/// A god skill of the battle pet, which learns it from an item.
struct GodSkill {
  i64 skill, req_item_type;
  std::string_view picture;
  bool no_check = false;  // whether its item lights no badge
};
namespace PetConst {
constexpr GodSkill PET_GOD_SKILL_INDEX[] = {
    {2010005, 60061201, "pet_zckb.png"}, {1000203, 60061202, "pet_zcms.png"}, {2010006, 60061203, "pet_zcpx.png"}};
constexpr Job jobOfPet = Warrior;  // the battle pet fights like a warrior
}  // namespace PetConst

struct PetTypeData {
  static constexpr std::string_view mayLack[] = {"show_time"};
  std::string_view name, desc;
  // palsy_rate: the chance to stun, in hundredths of a percent; show_time: the effect with which a beast appears, or 0
  i64 name_color, look, palsy_rate, show_time;
  std::string_view tf_name, tf_desc, tf_icon;                  // of a spirit pet's talent
  std::string_view img_name, img_name2, tf_img_des, pet_icon;  // img_name2 and tf_img_des: for the popup about a new spirit pet
};
struct PetLevelData {
  static constexpr std::string_view mayLack[] = {"pet_type", "req_money", "req_level"};
  i64 pet_type, palsy_rate, owner_attr_id, pet_attr_id, req_money, req_level;
};
Found<PetTypeData> getPetType(i64 type);

struct GodSkillState {
  i64 index;     // in PET_GOD_SKILL_INDEX, from 1
  bool active;   // whether the pet has learned it
  bool offered;  // whether the pet can learn it now
  bool operator==(const GodSkillState&) const = default;
};

/// A player's battle pet and holy beasts, as far as the server has sent them. They give some attributes to the player and others to the pet
/// itself.
class PetFacts {
 public:
  explicit PetFacts(const PlayerFacts& who) : who(who) {}

  const s2c::user_pet_data& getPetInfo() const { return who.told<s2c::user_pet_data>(); }
  i64 getThePetLevel() const { return getPetInfo().level; }  // 0 if the player has none yet
  bool hasActiveAnyPet() const { return getThePetLevel() > 0; }
  i64 getCurNormalPetType() const;  // the pet's type at its current level
  Step getNextLevel() const;
  bool getThePetCanUpLv() const { return hasActiveAnyPet() && getNextLevel().isReady(); }

  bool petIsInFight() const { return attribute(ROLEATTRIB_PET_IS_FIGHT) > 0; }
  i64 getAttMode() const { return attribute(ROLEATTRIB_PET_ATK_MODE); }
  i64 getPetRebornCD() const { return getPetInfo().fight_cd; }
  bool isPetRebornInCD() const { return who.now() < double(getPetRebornCD()); }
  bool hasWeekCard() const;  // with it, a fallen pet can return by itself

  bool isPassivesActive(i64 index) const { return index > 0 && valueAt(getPetInfo().passives, size_t(index - 1)) == 1; }
  bool checkCanActPetSkill(i64 index) const;        // whether the pet lacks the skill and the item for it is in the bag
  std::vector<GodSkillState> getGodSkills() const;  // without those that the table of skills lacks

  i64 getPetSkinLv(i64 type) const;
  bool getPetIsActByType(i64 type) const { return getPetSkinLv(type) > 0; }
  Can canLookLike(i64 type) const { return getPetIsActByType(type) ? Can() : "需要先激活此战宠皮肤"; }  // type: that of a holy beast
  i64 getAppearPetType() const { return attribute(ROLEATTRIB_SELECT_PET_SKIN); }  // the holy beast whose looks the pet has; 0: none
  i64 getShownPetType() const { return getAppearPetType() ? getAppearPetType() : getCurNormalPetType(); }

  /// Ids of attributes, for the owner and for the pet itself.
  struct Gains {
    List owner{}, pet{};
    bool operator==(const Gains&) const = default;
  };
  Gains getPetAllAttr() const;                        // from the battle pet's level
  Gains getShengShouAllAttr() const;                  // from all holy beasts that the player has
  Gains getThePetAttrIncludePetAndShengShou() const;  // from both
  double getLifeInFight(double ownersLife) const;     // the pet's life, but no more than its owner's
  i64 getPetPlasyRate() const;                        // the chance to stun that comes with the battle pet's level
  i64 getShengShouAllPlasyRate() const;               // the highest chance to stun among the player's beasts
  i64 getPetAllPlasyRate() const { return std::max(getPetPlasyRate(), getShengShouAllPlasyRate()); }

 private:
  i64 attribute(RoleAttribute key) const { return who.character(OfPlayer).getAttr(key); }
  const PlayerFacts& who;
};

/// A holy beast or a spirit pet. Each is raised separately.
struct PetSkin : Step {
  i64 type = 0, look = 0;
  i64 petAttrId = 0;   // id of the attributes that a holy beast gives to the battle pet
  i64 ways = 0;        // where to get the item for the next level: a row of BottomData; 0: what the item's own row says
  bool shown = false;  // for a holy beast, whether the battle pet has its looks; for a spirit pet, whether it follows the player
  bool operator==(const PetSkin&) const = default;
};
struct HolyBeasts {
  using Kind = GrowthKind;
  static constexpr Kind kinds[] = {{"PetShengShouView"}};
  std::vector<PetSkin> steps;  // ordered by type
  bool isOut = false;          // whether the battle pet is in a fight
  HolyBeasts(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const HolyBeasts&) const = default;
};
struct SpiritPets {
  using Kind = GrowthKind;
  static constexpr Kind kinds[] = {{"SpritePetView"}};
  std::vector<PetSkin> steps;
  SpiritPets(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const SpiritPets&) const = default;
};
