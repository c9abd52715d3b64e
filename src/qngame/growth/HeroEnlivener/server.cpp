#include <ranges>

#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/steps.h"
#include "localserver/useitem.h"
#include "qngame/growth/HeroEnlivener/MartialSoul.h"
#include "qngame/growth/HeroEnlivener/SoulBones.h"
#include "qngame/growth/HeroEnlivener/messages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Skill/trained.h"

namespace {
using namespace HeroEnlivenerConst;

const Kept<BoneLevels> boneLevels{"BoneLevels"};
const Answer<c2s::hero_up_yuanshen_level> raise{[](Session& s, const c2s::hero_up_yuanshen_level&) {
  const Step step = MartialSoul({ServerPlayer(s), OfHero}).steps.front();
  if (!payStep(s, step)) return;
  setAttributes(s, OfHero, {ROLEATTRIB_NP_LEVEL}, {step.level + 1});
  updateAttributes(s);
}};
/// Sets the level of the soul to what it already is, which sends it to the client.
void sendSoul(Session& s) {
  if (hasHero(s)) setAttributes(s, OfHero, {ROLEATTRIB_NP_LEVEL}, {ServerPlayer(s).character(OfHero).npLevel});
}
const OnEnter soul{OnEnter::Features, sendSoul};
const OnHero newHero{sendSoul};
constexpr i64 firstBook = 60090012, lastBook = 60090014;
const UseUnspentItem books{firstBook, lastBook, [](Session& s, const Item& book, i64) {
                             if (!hasHero(s)) return s.refuse("英雄未激活");
                             const auto skill = std::ranges::find(HEROENLIVENER_GOD_SKILL_INDEX, book.item_type, &SoulSkill::req_item_type);
                             if (!learnFromBook(s, skill->skill, SOUL_SKILL_MAX_LEVEL)) return s.refuse("该技能已满级");
                             Belongings(s).remove(book, 1);
                           }};

void sendBones(Session& s) {
  s2c::S2C_BONE_INFO m{s.character.id, {}, {}};
  for (auto& [key, level] : s.character.part<BoneLevels>().levels) {
    m.keys.push_back(key);
    m.lvs.push_back(level);
  }
  s.send(m);
}
const OnEnter enter{OnEnter::Features, sendBones};
const Answer<c2s::up_bone_equip> cast{[](Session& s, const c2s::up_bone_equip& m) {
  if (m.stage < 1 || m.stage > SOUL_BONE_EQUIP_MAX_LEVEL) return s.refuse("没有这一阶的魂骨");
  auto& levels = s.character.part<BoneLevels>().levels;
  List raised;
  auto order = getSoulBones(ServerPlayer(s), m.stage);
  std::ranges::stable_sort(order, {}, [](auto& bone) { return bone.step.level; });  // the lowest levels get the stones first
  for (i64 part : order | std::views::transform(&SoulBone::part)) {
    const auto bone = nth(getSoulBones(ServerPlayer(s), m.stage), part);  // calculated again, since the last casting has used up stones
    if (!bone.isCastable() || !payStep(s, bone.step)) continue;
    levels.set(BoneLevels::keyOf(m.stage, part), bone.step.level + 1);
    raised.push_back(part);
  }
  if (raised.empty()) return s.refuse("没有可铸魂的魂骨");
  sendBones(s);
  s.send(s2c::bone_result{raised});
  updateAttributes(s);
}};

/// How many bones bosses have left behind for the player.
struct BonesLeft {
  i64 count = 0;
};
const Kept<BonesLeft> bonesLeft{"BonesLeft"};
/// A boss whose shown drops include a bone drops a bone of that stage. The eight parts come in turn, but those that the player owns are
/// left out: otherwise a player who alternates between bosses of two stages would always get the same ones.
const OnKill bonesFromBosses{[](Session& s, i64 monster) {
  const auto shown = getDropShowData(monster, playerOf(s));
  const List things = shown ? shown->drop_show_item : List();
  const auto bone = std::ranges::find(things, ITEM_SORT_BONE, getNewItemType);
  if (bone == things.end()) return;
  Belongings own(s);
  const auto pieceOf = [&](i64 number) {
    return getTheLegendEquipIdByRules(ITEM_SORT_BONE, 1 + number % SOUL_BONE_PARTS, getEquipLevelByItemType(*bone), playerOf(s));
  };
  const auto isOwned = [&](i64 piece) {
    return std::ranges::any_of(own.packages(), [&](auto& package) {
      return std::ranges::any_of(package.second, [&](auto& place) { return place.second.item_type == piece; });
    });
  };
  const i64 bonesBefore = s.character.part<BonesLeft>().count++;
  i64 next = bonesBefore;
  while (next < bonesBefore + SOUL_BONE_PARTS && isOwned(pieceOf(next))) ++next;  // if all eight are owned, it ends where it began
  own.give(pieceOf(next));
}};
const ReadyWith outfit{[](Session& s, Belongings& own) {
  constexpr i64 essence = 60205001, stage = 1;
  own.give(essence, 200);
  for (i64 part = 1; part <= SOUL_BONE_PARTS; ++part)
    own.put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_BONE, part, stage, playerOf(s)),
             .grid = part,
             .package_type = getSoulBoneEquipPackageByEquipStage(stage)});
}};
/// The soul strengthens the hero. The bones, which the player wears, strengthen both.
const GivesAttributes attributes{[](Session& s, bool hero) {
  List ids;
  const ServerPlayer player(s);
  if (hero) ids.push_back(MartialSoul({player, OfHero}).steps.front().attrId);
  for (i64 stage = 1; stage <= SOUL_BONE_EQUIP_MAX_LEVEL; ++stage)
    for (auto& bone : getSoulBones(player, stage)) {
      if (!bone.isWorn()) continue;
      if (bone.step.attrId) ids.push_back(bone.step.attrId);
      if (!hero) continue;  // what the player wears gives the player its own attributes anyway
      if (const auto row = getItemData(bone.worn.item_type)) std::ranges::copy(row->attribute_id, std::back_inserter(ids));
    }
  return ids;
}};
}  // namespace
