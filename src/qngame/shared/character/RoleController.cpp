#include "qngame/shared/character/RoleController.h"

#include "core/ui/view.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/RoleSkin.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"

static const Controller<RoleController> role{44};

RoleController::RoleController() {
  receive<&RoleController::other_role_info>();
  replies<&RoleController::setFcmValue, &RoleController::onFcm>(this);
}
/// Without is_bind, the player is a guest, whatever is_adult says.
void RoleController::setFcmValue(const Ask::setFcmValue& q) {
  if (!q.is_bind.value_or(0))
    age = Guest;
  else
    age = q.is_adult.value_or(0) ? Adult : Minor;
}
void RoleController::showGetTitleView(TitleGained title) { open(Open::GetTitleView{std::move(title)}); }
void RoleController::queryRole(i64 playerId, i64 mode) {
  constexpr i64 looksAndClothes = 10;
  send<c2s::query_player_info>(playerId, looksAndClothes, mode);
}

void RoleController::other_role_info(const s2c::other_role_info& m) {
  Other other;
  other.look = {.playerId = m.role_id, .job = m.job, .sex = m.sex, .level = m.level, .fight = m.fight, .playerName = m.name};
  for (size_t i = 0; i < std::min({m.packages.size(), m.positions.size(), m.item_types.size()}); ++i) {
    const auto package = PackageType(m.packages[i]);
    other.worn[package][m.positions[i]] = {.item_type = m.item_types[i], .grid = m.positions[i], .package_type = package};
  }
  others[m.role_id] = std::move(other);
  dispatch(Event::RoleInfoChange{m.role_id});
}

/// What that player or hero wears in this package; nothing for somebody whose pieces the server hasn't sent.
const Package& RoleController::getTheNeedViewEquipData(i64 playerId, PackageType package) const {
  static const Package none;
  if (playerId == the<MainPlayData>().playerId || playerId == the<MainHeroData>().playerId)
    return the<BagController>().getItemDatasByPackageType(package);
  const auto other = others.find(playerId);
  if (other == others.end()) return none;
  const auto worn = other->second.worn.find(package);
  return worn == other->second.worn.end() ? none : worn->second;
}

namespace {
/// Which packages can show something at a position. The first one with a piece there decides: what players earn later covers what they had
/// before.
struct Part {
  i64 RoleLook::* part;
  i64 position;
  std::array<PackageType, 4> player, hero;
};
// clang-format off
constexpr Part parts[] = {
    {&RoleLook::weaponId,  POSITION_WEAPON,      {PACKAGE_TYPE_PG_SZ, PACKAGE_TYPE_RXSZ, PACKAGE_TYPE_FS_TOTEM, PACKAGE_TYPE_EQUIP_NORMAL}, {PACKAGE_TYPE_HERO_SZ, PACKAGE_TYPE_HERO_ZSZB}},
    {&RoleLook::bodyId,    POSITION_ARMOR,       {PACKAGE_TYPE_PG_SZ, PACKAGE_TYPE_RXSZ, PACKAGE_TYPE_FS_TOTEM, PACKAGE_TYPE_EQUIP_NORMAL}, {PACKAGE_TYPE_HERO_SZ, PACKAGE_TYPE_HERO_ZSZB}},
    {&RoleLook::longwenId, 1,                    {PACKAGE_TYPE_LWZB},                                                                       {PACKAGE_TYPE_HERO_LWZB}},
    {&RoleLook::douliId,   POSITION_DRAGON_HAT,  {PACKAGE_TYPE_RXSZ},                                                                       {PACKAGE_TYPE_HERO_SZ}},
    {&RoleLook::longdunId, POSITION_DRAGON_BALL, {PACKAGE_TYPE_RXSZ},                                                                       {PACKAGE_TYPE_HERO_SZ}},
    {&RoleLook::wingId,    POSITION_DRAGON_JJ,   {PACKAGE_TYPE_RXSZ},                                                                       {PACKAGE_TYPE_HERO_SZ}},
};
// clang-format on
RoleLook lookOf(const CharacterData& who) {
  return {.playerId = who.playerId,
          .job = who.job,
          .sex = who.sex,
          .level = who.getAllLevel(),
          .fight = who.fight,
          .playerName = who.playerName};
}
/// The look of a piece on that job: weapons and clothes have a look for each job.
i64 asWornBy(i64 job, i64 look) {
  constexpr i64 weapons = 101, clothes = 102;
  const i64 kind = look / 10000;
  const i64 ownJob = look / 1000 % 10;
  return kind == weapons || kind == clothes ? look + (job - ownJob) * 1000 : look;
}
}  // namespace

Written nameOfCharacter(bool hero) {
  const Written& own = characterOf(hero).playerName;
  return hero && own.empty() ? Written(text("%s的英雄", the<MainPlayData>().playerName.raw())) : own;
}
i64 wornLook(i64 item_type, i64 job) {
  const auto row = getItemData(item_type);
  return row ? asWornBy(job, row->animation) : 0;
}
i64 ordinaryPieceAt(i64 place, Wearer wearer) {
  constexpr i64 blade = 1012610, armour = 1021611;  // 太虚, in the form of some job
  return getMainPlayerEquip(place == POSITION_WEAPON ? blade : armour, wearer);
}
i64 bodyOf(const RoleLook& who) { return who.bodyId ? lookOfClothes(who.bodyId, who.sex, who.job) : plainBody(who.job * 10 + who.sex); }
/// Dragon-slayer pieces lie over all others, though their package comes last: so the first round looks only for these.
void dress(RoleLook& who, bool hero, const WornIn& wornIn) {
  for (const bool takesAll : {false, true})
    for (auto& part : parts)
      for (auto package : hero ? part.hero : part.player) {
        if (who.*part.part || !package) continue;
        const auto& worn = wornIn(package);
        const auto item = worn.find(part.position);
        if (item != worn.end() && (takesAll || getNewItemType(item->second.item_type) == ITEM_SORT_DRAGON_SLAYER))
          who.*part.part = wornLook(item->second.item_type, who.job);
      }
}
/// How that player or hero looks now; nothing for somebody whose look the server hasn't sent.
std::optional<RoleLook> RoleController::dealTheNeedViewData(i64 playerId) const {
  const auto& player = the<MainPlayData>();
  const auto& ownHero = the<MainHeroData>();
  const bool hero = playerId && playerId == ownHero.playerId;
  const auto other = others.find(playerId);
  RoleLook look;
  if (hero) {
    look = lookOf(ownHero);
    look.bodyId = ask(Ask::getSkinShow{player.playerId});  // a hero's skin is asked for by the id of its player
    if (look.bodyId) return look;                          // a skin shows alone, without any pieces
  } else if (playerId == player.playerId) {
    look = lookOf(player);
    look.bodyId = ask(Ask::getRoleSkin{SKIN_CLOTHES});
    look.weaponId = ask(Ask::getRoleSkin{SKIN_WEAPON});
  } else if (other != others.end()) {
    look = other->second.look;
  } else {
    return {};
  }
  dress(look, hero, [&](PackageType package) -> const Package& { return getTheNeedViewEquipData(playerId, package); });
  const bool isOurs = other == others.end();  // the player or their hero, who may bear wings that aren't a worn piece
  if (!look.wingId && isOurs) look.wingId = ask(Ask::getWingsShow{hero});
  return look;
}
