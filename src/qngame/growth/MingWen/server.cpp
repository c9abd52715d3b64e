#include <set>

#include "base/chance.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/growth/MingWen/Inscriptions.h"
#include "qngame/shared/item/ItemData.h"

/// Inscriptions on the local server: the player sets them into holes and takes them out, merges three into one, and gets new ones from
/// bosses.
namespace {
using namespace MingWenConst;
const Kept<s2c::mw_suit_info> suits{"mw_suit_info"};
const Kept<s2c::hero_ming_wen_suit_info> heroSuits{"hero_ming_wen_suit_info"};
struct GiftOfBosses {
  bool hasGift = false;  // whether the first boss has left its gift
};
const Kept<GiftOfBosses> giftOfBosses{"GiftOfBosses"};
/// The item type of an inscription of that quality, by chance.
i64 drawInscription(i64 quality) {
  List types;
  for (auto& [type, suit] : getMWSuitData())
    if (suit.quality == quality)
      for (auto& [order, member] : suit.members) types.push_back(member);
  return oneOf(types);
}

Inscriptions inscriptionsOf(Session& s, const InscriptionKind& kind) {
  const ServerPlayer player(s);
  return Inscriptions({player, kind.hero}, kind);
}
/// Works out the levels of all suits and which special holes are open, and sends both. A suit that has lost its members is sent with level
/// 0. A special hole stays open for ever.
template <class M> void updateSuits(Session& s, const InscriptionKind& kind) {
  auto& info = s.character.part<M>();
  const auto now = inscriptionsOf(s, kind);
  const List known = info.suit_types;
  info.suit_types.clear();
  info.suit_level.clear();
  for (auto& [type, suit] : getMWSuitData())
    if (const i64 level = getMWSuitLevel(now, type); level || std::ranges::count(known, type)) {
      info.suit_types.push_back(type);
      info.suit_level.push_back(level);
    }
  for (i64 equip = 1; equip <= pieces; ++equip) {
    const auto [quality, num] = specialHoleOf(equip);
    if (now.countOfQuality(quality) >= num) info.special_active_info |= i64(1) << equip;
  }
  s.send(info);
}
void updateAfterChange(Session& s, const InscriptionKind& kind) {
  if (kind.hero)
    updateSuits<s2c::hero_ming_wen_suit_info>(s, kind);
  else
    updateSuits<s2c::mw_suit_info>(s, kind);
  updateAttributes(s);
}
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      updateSuits<s2c::mw_suit_info>(s, ofRole);
                      updateSuits<s2c::hero_ming_wen_suit_info>(s, ofHero);
                    }};

void inlay(Session& s, const InscriptionKind& kind, i64 equip, i64 hole, i64 item_id) {
  Belongings own(s);
  const Item* item = own.find(item_id);
  const auto now = inscriptionsOf(s, kind);
  const auto piece = std::ranges::find(now.all, equip, &Inscriptions::Piece::index);
  if (!item || item->package_type != PACKAGE_TYPE_NORMAL || getNewItemType(item->item_type) != ITEM_SORT_MWZB)
    return s.refuse("物品不存在");
  if (piece == now.all.end() || hole < 1 || hole > POSNUM || !nth(piece->holes, hole).open) return s.refuse("该孔位未开启");
  own.move(item_id, kind.inlaid, getEquipePos(equip, hole));  // an inscription that is there already goes into the bag
  updateAfterChange(s, kind);
}
/// The inscription in a hole; null if there is none.
const Item* inscriptionIn(const Belongings& own, const InscriptionKind& kind, i64 equip, i64 hole) {
  const auto package = own.packages().find(kind.inlaid);
  if (package == own.packages().end()) return nullptr;
  const auto item = package->second.find(getEquipePos(equip, hole));
  return item == package->second.end() ? nullptr : &item->second;
}
/// Moves the inscriptions in the holes from first to last into the bag. Those for which the bag has no room stay in their holes.
void takeOff(Session& s, const InscriptionKind& kind, i64 equip, i64 first, i64 last) {
  Belongings own(s);
  for (i64 hole = first; hole <= last; ++hole) {
    const Item* item = inscriptionIn(own, kind, equip, hole);
    if (!item) continue;
    const auto cell = own.freeCell();
    if (!cell) {
      s.refuse("你背包已满，请整理");
      break;  // the inscriptions taken out before still change the suits
    }
    own.move(item->item_id, PACKAGE_TYPE_NORMAL, *cell);
  }
  updateAfterChange(s, kind);
}
const Answer<c2s::inlaid_mwzb> in{[](Session& s, const c2s::inlaid_mwzb& m) { inlay(s, ofRole, m.equip_pos, m.hole_pos, m.item_id); }};
const Answer<c2s::dismount_mwzb> out{
    [](Session& s, const c2s::dismount_mwzb& m) { takeOff(s, ofRole, m.equip_pos, m.hole_pos, m.hole_pos); }};
const Answer<c2s::one_key_dismount_mwzb> all{
    [](Session& s, const c2s::one_key_dismount_mwzb& m) { takeOff(s, ofRole, m.equip_pos, 1, POSNUM); }};
const Answer<c2s::inlaid_hero_mwzb> heroIn{
    [](Session& s, const c2s::inlaid_hero_mwzb& m) { inlay(s, ofHero, m.equip_pos, m.hole_pos, m.item_id); }};
const Answer<c2s::dismount_hero_mwzb> heroOut{
    [](Session& s, const c2s::dismount_hero_mwzb& m) { takeOff(s, ofHero, m.equip_pos, m.hole_pos, m.hole_pos); }};
const Answer<c2s::one_key_hero_dismount> heroAll{
    [](Session& s, const c2s::one_key_hero_dismount& m) { takeOff(s, ofHero, m.equip_pos, 1, POSNUM); }};

const Answer<c2s::mwzb_formula> compose{[](Session& s, const c2s::mwzb_formula& m) {
  Belongings own(s);
  const auto formula = std::ranges::find(HC_LIST_DATA(), m.quality, &Formula::pz);
  const bool areThree = m.item_ids.size() == 3 && std::set(m.item_ids.begin(), m.item_ids.end()).size() == 3;  // and none is listed twice
  const auto isMaterial = [&](i64 id) {
    const Item* item = own.find(id);
    const bool isInBag = item && item->package_type == PACKAGE_TYPE_NORMAL;
    return isInBag && getNewItemType(item->item_type) == ITEM_SORT_MWZB && getMWPZByItemType(item->item_type) == m.quality;
  };
  if (formula == HC_LIST_DATA().end() || !areThree || !std::ranges::all_of(m.item_ids, isMaterial)) return s.refuse("请选择足够的材料");
  // One of eight merges is lucky, and brings the next quality. After a row of unlucky ones, that is certain.
  const i64 mergesSinceLuck = moduleValue(s, MODULE_TYPE_MINGWEN_DATA, m.quality) + 1;
  const bool isCertain = mergesSinceLuck >= formula->black_times;
  const bool hasNextQuality = !ColorName(m.quality + 1).empty();
  const bool isLucky = hasNextQuality && (isCertain || below(8) == 0);
  const i64 made = drawInscription(isLucky ? m.quality + 1 : m.quality);
  for (i64 id : m.item_ids) own.remove(*own.find(id), 1);
  setModule(s, MODULE_TYPE_MINGWEN_DATA, m.quality, isLucky ? 0 : mergesSinceLuck);
  own.give(made);
  countForEver(s, Exchanged);
  s.send(s2c::mwzb_formula_result{isLucky, made});
}};
const Answer<c2s::use_optional_gift> choose{[](Session& s, const c2s::use_optional_gift& m) {
  Belongings own(s);
  const Item* gift = own.find(m.item_id);
  const auto entries = gift ? x_gift_cfg(gift->item_type) : std::span<const GiftEntry>();
  if (!hasPlace(entries, m.id_)) return s.refuse("物品不存在");
  if (gift->item_num > 1 && !own.freeCell()) return s.refuse("你背包已满，请整理");  // the last gift makes room for its contents
  own.remove(*gift, 1);
  countForEver(s, BoxesOpened);
  own.give(getMainPlayerEquip(nth(entries, m.id_).itemtype, playerOf(s)), nth(entries, m.id_).num);
}};

/// Each boss drops an inscription. The first boss of all drops a gift from which the player can choose one.
const OnKill fromBosses{[](Session& s, i64 monster) {
  constexpr i64 gift = 60039101, lowestQuality = 1;
  if (!isBoss(monster)) return;
  bool& hasGift = s.character.part<GiftOfBosses>().hasGift;
  const i64 loot = hasGift ? drawInscription(lowestQuality) : gift;
  hasGift = true;
  Belongings(s).give(loot);
}};
const GivesAttributes attributes{[](Session& s, bool hero) {
  List ids;
  const auto now = inscriptionsOf(s, hero ? ofHero : ofRole);
  for (auto& [type, suit] : getMWSuitData())
    for (auto& row : getMingWenSuitConf(type))
      if (now.countOf(type) >= row.req_num) ids.push_back(row.attr_id);
  return ids;
}};
}  // namespace
