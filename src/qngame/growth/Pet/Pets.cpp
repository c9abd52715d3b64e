#include "qngame/growth/Pet/Pets.h"

#include "core/data/levels.h"
#include "qngame/shared/character/SkillData.h"

namespace {
/// Rows with attr_id are spirit pets. Rows with owner_attr_id or pet_attr_id are holy beasts, which give attributes to the player and to
/// the battle pet. Rows without any of these are left out: such a pet would cost something and give nothing.
struct PetSkinLevelData {
  static constexpr std::string_view mayLack[] = {"owner_attr_id", "pet_attr_id", "attr_id"};
  i64 type, req_item_type, req_num, owner_attr_id, pet_attr_id, attr_id;
  std::optional<i64> bottomId;  // where to get the item: a row of BottomData; without it, what the item's own row says
  bool isSpirit() const { return attr_id != 0; }
  bool isHolyBeast() const { return !isSpirit() && (owner_attr_id || pet_attr_id); }
};
enum : bool { HolyBeast, SpiritPet };  // for parameters called `bool spirit`
Found<PetSkinLevelData> rowOf(i64 type, i64 level) {
  const auto rows = table<PetSkinLevelData>().group(type);
  return hasPlace(rows, level) ? &nth(rows, level) : nullptr;
}
List typesOf(bool spirit) {
  List types;
  for (auto& row : table<PetSkinLevelData>().all()) {
    const bool isWanted = spirit ? row.isSpirit() : row.isHolyBeast();
    if (isWanted && (types.empty() || types.back() != row.type)) types.push_back(row.type);
  }
  return types;
}
/// The table has ids of attributes without a job. Each job has ids of its own.
i64 forJob(i64 attributes, const CharacterData& who) { return attributes ? attributes + 10000 * who.job : 0; }

PetSkin skinOf(const Grower& who, i64 type, i64 level) {
  const i64 highest = std::ssize(table<PetSkinLevelData>().group(type));
  // level 0, before the activation, has no row of its own: the first one stands for it
  const auto now = rowOf(type, within(level, 1, highest));
  const auto next = rowOf(type, level + 1);
  const auto playersAttributes = [&](auto& row) { return forJob(row->isSpirit() ? row->attr_id : row->owner_attr_id, who.data()); };
  PetSkin skin{{.level = level, .attrId = playersAttributes(now), .nextAttrId = next ? playersAttributes(next) : 0}};
  skin.type = type;
  skin.look = getPetType(type)->look;
  skin.petAttrId = now->pet_attr_id;
  if (!next) {
    skin.ends("已满级");
    return skin;
  }
  constexpr auto nameOfItem = "";  // without words of its own, a refusal names the missing item
  skin.takes(who, next->req_item_type, next->req_num, next->isSpirit() ? "道具不足" : nameOfItem);
  skin.ways = next->bottomId.value_or(0);
  return skin;
}
/// All holy beasts or all spirit pets. shown: the type of the one whose looks can be seen.
std::vector<PetSkin> skinsOf(const Grower& who, bool spirit, i64 shown, const auto& getLevel) {
  std::vector<PetSkin> skins;
  for (i64 type : typesOf(spirit)) {
    skins.push_back(skinOf(who, type, getLevel(type)));
    skins.back().place = i64(skins.size());
    skins.back().shown = type == shown;
  }
  return skins;
}
}  // namespace

Found<PetTypeData> getPetType(i64 type) { return table<PetTypeData>().find(type); }

i64 PetFacts::getCurNormalPetType() const {
  const auto levels = table<PetLevelData>();
  const i64 type = rowOfLevel(levels, std::max<i64>(getThePetLevel(), 1))->pet_type;
  constexpr i64 firstType = 1;
  return getPetType(type) ? type : firstType;
}
Step PetFacts::getNextLevel() const {
  const i64 level = getThePetLevel();
  const auto next = table<PetLevelData>().find(level + 1);
  Step step{.place = 1, .level = level};  // the only step of its page
  if (next) {
    step.takes({who}, YuanBao, next->req_money);
    step.asksLevel({who}, next->req_level, "等级不足");
  } else {
    step.ends("已满级");
  }
  return step;
}
bool PetFacts::hasWeekCard() const {
  constexpr i64 ownsCard = 1;  // a key; servers send either this number or the end of the card
  return who.numbers(MODULE_TYPE_CHARGE_TYPE_2)[ownsCard] || double(who.numbers(MODULE_TYPE_VIP_PRIVILEGE)[VIP_WEEK_CARD_END]) > who.now();
}
bool PetFacts::checkCanActPetSkill(i64 index) const {
  if (!hasPlace(PetConst::PET_GOD_SKILL_INDEX, index) || isPassivesActive(index)) return false;
  const auto& skill = nth(PetConst::PET_GOD_SKILL_INDEX, index);
  const bool mayLightBadge = !skill.no_check;
  return mayLightBadge && who.owned(skill.req_item_type) > 0;
}
std::vector<GodSkillState> PetFacts::getGodSkills() const {
  std::vector<GodSkillState> all;
  for (i64 i = 1; i <= i64(std::size(PetConst::PET_GOD_SKILL_INDEX)); ++i)
    if (!table<MagicTypeData>().group(nth(PetConst::PET_GOD_SKILL_INDEX, i).skill).empty())
      all.push_back({i, isPassivesActive(i), checkCanActPetSkill(i)});
  return all;
}
i64 PetFacts::getPetSkinLv(i64 type) const { return valueBy(getPetInfo().pet_skin_types, getPetInfo().pet_skin_lvs, type); }

PetFacts::Gains PetFacts::getPetAllAttr() const {
  const auto row = rowOfLevel(table<PetLevelData>(), getThePetLevel());
  return row ? Gains{{forJob(row->owner_attr_id, who.character(OfPlayer))}, {row->pet_attr_id}} : Gains();
}
PetFacts::Gains PetFacts::getShengShouAllAttr() const {
  Gains all;
  for (auto& beast : HolyBeasts({who}).steps)
    if (beast.level) {
      all.owner.push_back(beast.attrId);
      all.pet.push_back(beast.petAttrId);
    }
  return all;
}
PetFacts::Gains PetFacts::getThePetAttrIncludePetAndShengShou() const {
  Gains all = getPetAllAttr();
  const Gains beasts = getShengShouAllAttr();
  all.owner.insert(all.owner.end(), beasts.owner.begin(), beasts.owner.end());
  all.pet.insert(all.pet.end(), beasts.pet.begin(), beasts.pet.end());
  return all;
}
double PetFacts::getLifeInFight(double ownersLife) const {
  return std::min(sumOfAttributes(getThePetAttrIncludePetAndShengShou().pet, PetConst::jobOfPet)[Attr::max_hp], ownersLife);
}
i64 PetFacts::getPetPlasyRate() const {
  const auto row = rowOfLevel(table<PetLevelData>(), getThePetLevel());
  return row ? row->palsy_rate : 0;
}
i64 PetFacts::getShengShouAllPlasyRate() const {
  i64 highest = 0;  // the chances of several beasts don't add up
  for (i64 type : typesOf(HolyBeast))
    if (getPetIsActByType(type)) highest = std::max(highest, getPetType(type)->palsy_rate);
  return highest;
}

HolyBeasts::HolyBeasts(const Grower& who, const Kind&) {
  const PetFacts pets(who.player);
  isOut = pets.petIsInFight();
  steps = skinsOf(who, HolyBeast, pets.getAppearPetType(), [&](i64 type) { return pets.getPetSkinLv(type); });
}
SpiritPets::SpiritPets(const Grower& who, const Kind&) {
  const auto& known = who.player.told<s2c::user_pet_info>();
  steps = skinsOf(who, SpiritPet, who.player.character(OfPlayer).getAttr(ROLEATTRIB_CUR_PET_TYPE),
                  [&](i64 type) { return valueBy(known.pet_types, known.pet_lvs, type); });
}
