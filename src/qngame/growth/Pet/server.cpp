#include "core/data/config.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/growth.h"
#include "localserver/steps.h"
#include "localserver/useitem.h"
#include "localserver/world.h"
#include "qngame/growth/Pet/Pets.h"
#include "qngame/growth/Pet/SpritePetController.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/messages.h"

/// The battle pet, the holy beasts and the spirit pets on the local server.
namespace {
const Kept<s2c::user_pet_data> pets{"user_pet_data"};
const Kept<s2c::user_pet_info> spiritPets{"user_pet_info"};
constexpr i64 restsFor = 20;           // seconds that a fallen pet has to rest
enum : i64 { RAGE = 1, GUARD, ROAR };  // god skills of the battle pet

struct ServerPets : ServerPlayer, PetFacts {
  explicit ServerPets(Session& s) : ServerPlayer(s), PetFacts(static_cast<const PlayerFacts&>(*this)) {}
};
s2c::user_pet_data& recordOf(Session& s) { return s.character.part<s2c::user_pet_data>(); }
void set(Session& s, RoleAttribute key, i64 value) { setAttributes(s, OfPlayer, {key}, {value}); }
void sendChange(Session& s) {
  s.send(recordOf(s));
  updateAttributes(s);
}

// ---- the battle pet ----

const Answer<c2s::up_pet_level> rise{[](Session& s, const c2s::up_pet_level&) {
  const ServerPets pets(s);
  const i64 before = pets.getShownPetType();
  if (!payStep(s, pets.getNextLevel())) return;
  ++recordOf(s).level;
  sendChange(s);
  if (pets.getShownPetType() != before) World(s).showFollowers();
}};
const Answer<c2s::pet_do> callOutOrBack{[](Session& s, const c2s::pet_do& m) {
  const ServerPets pets(s);
  if (!pets.hasActiveAnyPet()) return s.refuse("尚未激活战宠");
  if (m.fight_type && pets.isPetRebornInCD()) return s.refuse("战宠正在休息");
  set(s, ROLEATTRIB_PET_IS_FIGHT, m.fight_type ? 1 : 0);
  World(s).showFollowers();
}};
const Answer<c2s::change_pet_att_mode> mode{[](Session& s, const c2s::change_pet_att_mode& m) {
  set(s, ROLEATTRIB_PET_ATK_MODE, m.mode == PET_DEFENDS ? PET_DEFENDS : PET_ATTACKS);
}};
const Answer<c2s::C2S_PET_REBORN_FIGHT> switchReturnAfterRest{[](Session& s, const c2s::C2S_PET_REBORN_FIGHT& m) {
  if (m.on && !ServerPets(s).hasWeekCard()) return s.refuse("开通周卡特权后战宠可自动出战");
  recordOf(s).reborn_fight = m.on;
  s.send(recordOf(s));
}};
/// The popup about the first pet has closed. The server has nothing to do then.
const Answer<c2s::pet_magic_experience> trialOver{[](Session&, const c2s::pet_magic_experience&) {}};

std::optional<s2c::actor_info> petOf(Session& s) {
  const ServerPets pets(s);
  if (!pets.petIsInFight()) return {};
  const auto type = getPetType(pets.getShownPetType());
  return s2c::actor_info{.name = std::string(type->name), .level = s.character.level, .look = type->look};
}
/// The pet fights with a part of its attributes. The stronger the player, the larger that part. The pet never has more life than the
/// player.
Might mightOfPet(Session& s) {
  const ServerPets pets(s);
  Might pet{sumOfAttributes(pets.getThePetAttrIncludePetAndShengShou().pet, PetConst::jobOfPet), PetConst::jobOfPet};
  if (pets.isPassivesActive(GUARD)) {
    // Damage is divided by 1 + this attribute / 10000. Twice that divisor halves the damage.
    double& derate = pet.has[Attr::damage_derate_percent];
    derate = 2 * derate + 10000;
  }
  const Might owner = mightOf(s, OfPlayer);
  pet.scale = owner.attack() / (owner.attack() + pet.attack());
  pet.has[Attr::max_hp] = pets.getLifeInFight(owner.life()) / pet.scale;  // Might::life() multiplies it by the scale again
  return pet;
}
Follower::Temper temperOf(Session& s) {
  const ServerPets pets(s);
  return {.hunts = pets.getAttMode() == PET_ATTACKS,
          .power = pets.isPassivesActive(ROAR) ? 1.5 : 1,
          .pause = pets.isPassivesActive(RAGE) ? 0.5 : 1,
          .stuns = pets.getPetAllPlasyRate()};
}
/// The pet has fallen, and rests before it can fight again.
void rest(Session& s) {
  recordOf(s).fight_cd = i64(s.server.calendar.now()) + restsFor;
  s.send(recordOf(s));
  set(s, ROLEATTRIB_PET_IS_FIGHT, 0);
}
const Follower battlePet{petOf, mightOfPet, temperOf, rest};
/// After its rest, a fallen pet may return to the fight by itself, on whatever map the player is.
const OnTick rested{OnTick::Features, [](Session& s) {
                      auto& pet = recordOf(s);
                      const double left = double(pet.fight_cd) - s.server.calendar.now();
                      const bool isResting = left > 0 && left <= restsFor;  // if more is left, the clock was wrong when the pet fell
                      if (!pet.fight_cd || isResting) return;
                      pet.fight_cd = 0;
                      s.send(pet);
                      if (!pet.reborn_fight || !ServerPets(s).hasWeekCard()) return;
                      set(s, ROLEATTRIB_PET_IS_FIGHT, 1);
                      World(s).showFollowers();
                    }};
/// Teaches the battle pet the god skill of a book.
void teachPet(Session& s, const Item& book, i64) {
  const auto skill = std::ranges::find(PetConst::PET_GOD_SKILL_INDEX, book.item_type, &GodSkill::req_item_type);
  const size_t place = size_t(skill - std::begin(PetConst::PET_GOD_SKILL_INDEX));
  auto& learned = recordOf(s).passives;
  learned.resize(std::size(PetConst::PET_GOD_SKILL_INDEX));
  if (learned[place]) return s.refuse("战宠已学会该特技");
  Belongings(s).remove(book, 1);
  learned[place] = 1;
  sendChange(s);
  World(s).showFollowers();
}
const UseUnspentItem books{std::begin(PetConst::PET_GOD_SKILL_INDEX)->req_item_type,
                           std::rbegin(PetConst::PET_GOD_SKILL_INDEX)->req_item_type, teachPet};

// ---- holy beasts and spirit pets ----

/// Raises a pet by a level. Returns false if it can't rise.
template <class Pets> bool raise(Session& s, i64 type, List& types, List& levels) {
  const ServerPlayer player(s);
  const auto all = Pets({player}).steps;
  const auto pet = std::ranges::find(all, type, &PetSkin::type);
  if (pet == all.end() || !payStep(s, *pet)) return false;
  ++valueToChange(types, levels, type);
  return true;
}
const Answer<c2s::up_pet_skin_level> raisePet{[](Session& s, const c2s::up_pet_skin_level& m) {
  auto& spirits = s.character.part<s2c::user_pet_info>();
  const ServerPets pets(s);
  if (std::ranges::count(SpiritPets({pets}).steps, m.pet_type, &PetSkin::type)) {
    if (!raise<SpiritPets>(s, m.pet_type, spirits.pet_types, spirits.pet_lvs)) return;
    s.send(spirits);
    updateAttributes(s);
    const bool isNew = valueBy(spirits.pet_types, spirits.pet_lvs, m.pet_type) == 1;
    s.send(s2c::option_suc{isNew ? OP_PET_ACT : OP_PET_UP, m.pet_type});
  } else if (raise<HolyBeasts>(s, m.pet_type, recordOf(s).pet_skin_types, recordOf(s).pet_skin_lvs)) {
    sendChange(s);
    if (pets.getPetSkinLv(m.pet_type) == 1) s.send(s2c::pet_skin_active{m.pet_type});
  }
}};
const Answer<c2s::pet_set_skin> takeLooks{[](Session& s, const c2s::pet_set_skin& m) {
  const bool keepsOwnLooks = m.pet_type == 0;
  if (const Can can = ServerPets(s).canLookLike(m.pet_type); !can && !keepsOwnLooks) return s.refuse(can);
  set(s, ROLEATTRIB_SELECT_PET_SKIN, m.pet_type);
  World(s).showFollowers();
}};

Found<PetTypeData> followerOf(Session& s) {
  const i64 type = ServerPlayer(s).character(OfPlayer).getAttr(ROLEATTRIB_CUR_PET_TYPE);
  return type ? getPetType(type) : nullptr;
}
const Answer<c2s::set_cur_pet> follow{[](Session& s, const c2s::set_cur_pet& m) {
  const ServerPlayer player(s);
  const auto all = SpiritPets({player}).steps;
  if (m.pet_type && std::ranges::none_of(all, [&](auto& pet) { return pet.type == m.pet_type && pet.level; }))
    return s.refuse("灵宠未激活");
  set(s, ROLEATTRIB_CUR_PET_TYPE, m.pet_type);
  World(s).showFollowers();
}};
const Follower spiritPet{[](Session& s) -> std::optional<s2c::actor_info> {
  const auto type = followerOf(s);
  if (!type) return {};
  return s2c::actor_info{.name = std::string(type->name), .level = s.character.level, .look = type->look};
}};

/// Whether the player has that spirit pet: its talent works even if it doesn't follow the player.
bool hasTalent(Session& s, i64 pet) {
  const auto& spirits = s.character.part<s2c::user_pet_info>();
  return valueBy(spirits.pet_types, spirits.pet_lvs, pet) > 0;
}
constexpr i64 giverOfLife = 2, teacher = 3;  // types of spirit pets
const LootComes toOwners{[](Session& s) { return hasTalent(s, SpritePetConst::AUTO_SQ_PET_TYPE); }};
const GivesAttributes talentForLife{[](Session& s, bool hero) {
  Attributes given;
  constexpr double moreLife = 500;  // in ten-thousandths
  if (!hero && hasTalent(s, giverOfLife)) given[Attr::hp_addition] = moreLife;
  return given;
}};
const MoreExperience lessons{[](Session& s) -> i64 { return hasTalent(s, teacher) ? 10 : 0; }};

const GivesAttributes attributes{[](Session& s, bool hero) {
  if (hero) return List();
  const ServerPets pets(s);
  List all = pets.getThePetAttrIncludePetAndShengShou().owner;
  for (auto& pet : SpiritPets({pets}).steps)
    if (pet.level) all.push_back(pet.attrId);
  return all;
}};
constexpr i64 growth = 60061110;  // the item that raises holy beasts and spirit pets
/// The items that bring a new pet: six for holy beasts, three for spirit pets.
constexpr i64 eggs[] = {60061102, 60061103, 60061104, 60061105, 60061106, 60061107, 60061301, 60061302, 60061303};
/// How many pets that come from this egg the player still lacks.
i64 lackingFrom(Session& s, i64 egg) {
  const ServerPets pets(s);
  const auto isLacking = [egg](const PetSkin& pet) { return !pet.level && pet.cost().itemtype == egg; };
  return std::ranges::count_if(HolyBeasts({pets}).steps, isLacking) + std::ranges::count_if(SpiritPets({pets}).steps, isLacking);
}
constexpr i64 growthInEgg = 100;
const UsedOnce beastEggs{eggs[0], eggs[5], lackingFrom, growth, growthInEgg};
/// Each boss and elite on ordinary maps drops items that raise pets. Each also has one of the eggs, and drops it if the player has
/// neither this egg nor its pet. Only the egg that is sold never comes from monsters.
const OnKill petItems{[](Session& s, i64 monster) {
  constexpr i64 sold = 60061107;
  const auto row = getMonster(monster);
  const bool isBossOrElite = row && row->type != 0;
  if (!isBossOrElite || isActivityMap(World(s).getMap())) return;
  Belongings own(s);
  const i64 egg = eggs[size_t(monster) % std::size(eggs)];
  if (egg != sold && !own.count(egg) && lackingFrom(s, egg)) own.give(egg);
  own.give(growth, 2);
}};
const ReadyWith food{[](Session&, Belongings& own) { own.give(growth, 200); }};
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      const auto& me = ServerPlayer(s).character(OfPlayer);
                      const List keys{ROLEATTRIB_PET_ATK_MODE, ROLEATTRIB_PET_IS_FIGHT, ROLEATTRIB_SELECT_PET_SKIN,
                                      ROLEATTRIB_CUR_PET_TYPE};
                      List values;
                      for (i64 key : keys) values.push_back(me.getAttr(RoleAttribute(key)));
                      s.send(s2c::role_attrib{OfPlayer, keys, values});
                      s.send(recordOf(s));
                      s.send(s.character.part<s2c::user_pet_info>());
                    }};
}  // namespace
