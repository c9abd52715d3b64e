#pragma once
#include "qngame/growth/Pet/messages.h"
#include "qngame/shared/growth/Step.h"
#include "qngame/shared/growth/TierStar.h"

/// A god skill of the battle pet, which an item teaches it once.
struct GodSkill {
  i64 skill, req_item_type;
  std::string_view picture;
  bool no_check = false;  // its item lights no badge
};
namespace PetConst {
constexpr GodSkill PET_GOD_SKILL_INDEX[] = {
    {2010005, 60061201, "pet_zckb.png"}, {1000203, 60061202, "pet_zcms.png"}, {2010006, 60061203, "pet_zcpx.png"}};
}

struct PetTypeData {
  std::string_view name, desc;
  i64 name_color, look, palsy_rate, show_time;  // palsy_rate: hundredths of a percent
  std::string_view tf_name, tf_desc, tf_icon;   // the talent of a spirit pet
  std::string_view img_name, pet_icon;
};
struct PetLevelData {
  i64 pet_type, palsy_rate, owner_attr_id, pet_attr_id, req_money, req_level;
};
Found<PetTypeData> getPetType(i64 type);

struct GodSkillState {
  i64 index;  // from 1
  bool active, offered;
  bool operator==(const GodSkillState&) const = default;
};

/// What is known of a player's battle pet and holy beasts. They give attributes to their owner, and others to the pet itself.
class PetFacts {
 public:
  explicit PetFacts(const PlayerFacts& who) : who(who) {}

  const s2c::user_pet_data& getPetInfo() const { return who.told<s2c::user_pet_data>(); }
  i64 getThePetLevel() const { return getPetInfo().level; }  // 0: it hasn't come yet
  bool hasActiveAnyPet() const { return getThePetLevel() > 0; }
  i64 getCurNormalPetType() const;  // the type that the battle pet is at its level
  Step getNextLevel() const;
  bool getThePetCanUpLv() const { return hasActiveAnyPet() && getNextLevel().isReady(); }

  bool petIsInFight() const { return attribute(ROLEATTRIB_PET_IS_FIGHT) > 0; }
  i64 getAttMode() const { return attribute(ROLEATTRIB_PET_ATK_MODE); }
  i64 getPetRebornCD() const { return getPetInfo().fight_cd; }
  bool isPetRebornInCD() const { return who.now() < double(getPetRebornCD()); }
  bool hasWeekCard() const { return double(who.numbers(MODULE_TYPE_VIP_PRIVILEGE)[VIP_WEEK_CARD_END]) > who.now(); }

  bool isPassivesActive(i64 index) const { return index > 0 && valueAt(getPetInfo().passives, size_t(index - 1)) == 1; }
  bool checkCanActPetSkill(i64 index) const;  // the pet lacks it, and the item that teaches it is in the bag
  std::vector<GodSkillState> getGodSkills() const;

  i64 getPetSkinLv(i64 type) const;
  bool getPetIsActByType(i64 type) const { return getPetSkinLv(type) > 0; }
  i64 getAppearPetType() const { return attribute(ROLEATTRIB_SELECT_PET_SKIN); }  // the holy beast that the battle pet looks like; 0: none
  i64 getShownPetType() const { return getAppearPetType() ? getAppearPetType() : getCurNormalPetType(); }

  /// Ids of attributes: those that the owner gets, for their job, and those of the pet itself.
  struct Gains {
    List owner{}, pet{};
    bool operator==(const Gains&) const = default;
  };
  Gains getPetAllAttr() const;
  Gains getShengShouAllAttr() const;  // of all holy beasts that have come
  Gains getThePetAttrIncludePetAndShengShou() const;
  double getLifeInFight(double owners) const;  // the pet's life, never more than its owner's
  i64 getPetPlasyRate() const;
  i64 getShengShouAllPlasyRate() const;  // the highest of all beasts that have come
  i64 getPetAllPlasyRate() const { return std::max(getPetPlasyRate(), getShengShouAllPlasyRate()); }

 private:
  i64 attribute(RoleAttribute key) const { return who.who(OfPlayer).getAttr(key); }
  const PlayerFacts& who;
};

/// Holy beasts and spirit pets are raised alike, each on its own.
struct PetSkin : Step {
  i64 type = 0, look = 0, petNow = 0;  // petNow: the pet's own attributes
  bool shown = false;                  // the battle pet looks like it; the spirit pet follows
  bool operator==(const PetSkin&) const = default;
};
struct HolyBeasts {
  using Kind = GrowthKind;
  static constexpr Kind kinds[] = {{"PetShengShouView"}};
  std::vector<PetSkin> steps;  // ordered by type
  bool isOut = false;          // the battle pet is in the fight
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
