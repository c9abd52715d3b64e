#include <set>

#include "base/chance.h"
#include "core/data/config.h"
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
struct CfgEtc {
  std::span<const i64> mingwen_special_grid_open_num, mingwen_special_grid_open_quality;
};
struct GiftOfBosses {
  bool hasGift = false;  // whether the first boss has left its gift
};
const Kept<GiftOfBosses> giftOfBosses{"GiftOfBosses"};
i64 drawnOf(i64 quality) {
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
/// Sends the levels of all suits, with a 0 for suits that no longer exist, and says which pieces have their special hole open. A special
/// hole stays open for ever.
template <class M> void tell(Session& s, const InscriptionKind& kind) {
  auto& info = s.character.part<M>();
  const auto now = inscriptionsOf(s, kind);
  const List known = std::exchange(info.suit_types, {});
  info.suit_level.clear();
  for (auto& [type, suit] : getMWSuitData())
    if (const i64 level = getMWSuitLevel(now, type); level || std::ranges::count(known, type)) {
      info.suit_types.push_back(type);
      info.suit_level.push_back(level);
    }
  const auto& etc = constants<CfgEtc>();
  for (i64 index = 1; index <= pieces; ++index) {
    const i64 quality = valueAt(etc.mingwen_special_grid_open_quality, size_t(index - 1), 1);
    const i64 there = std::ranges::count(now.inlaid, quality, [](auto& i) { return getMWPZByItemType(i.item_type); });
    if (there >= valueAt(etc.mingwen_special_grid_open_num, size_t(index - 1))) info.special_active_info |= i64(1) << index;
  }
  s.send(info);
}
void tellAll(Session& s, const InscriptionKind& kind) {
  if (kind.hero)
    tell<s2c::hero_ming_wen_suit_info>(s, kind);
  else
    tell<s2c::mw_suit_info>(s, kind);
  tellFight(s);
}
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      tell<s2c::mw_suit_info>(s, ofRole);
                      tell<s2c::hero_ming_wen_suit_info>(s, ofHero);
                    }};

void inlay(Session& s, const InscriptionKind& kind, i64 equip, i64 hole, i64 item_id) {
  Belongings own(s);
  const Item* item = own.find(item_id);
  const auto now = inscriptionsOf(s, kind);
  const auto piece = std::ranges::find(now.all, equip, &Inscriptions::Piece::index);
  if (!item || item->package_type != PACKAGE_TYPE_NORMAL || getNewItemType(item->item_type) != ITEM_SORT_MWZB)
    return s.refuse("物品不存在");
  if (piece == now.all.end() || hole < 1 || hole > POSNUM || !nth(piece->holes, hole).open) return s.refuse("该孔位未开启");
  own.move(item_id, kind.inlaid, getEquipePos(equip, hole));
  tellAll(s, kind);
}
void takeOff(Session& s, const InscriptionKind& kind, i64 equip, i64 first, i64 last) {
  Belongings own(s);
  for (i64 hole = first; hole <= last; ++hole) {
    const auto inlaid = own.packages().find(kind.inlaid);
    if (inlaid == own.packages().end()) break;
    const auto item = inlaid->second.find(getEquipePos(equip, hole));
    if (item == inlaid->second.end()) continue;
    const auto cell = own.freeCell();
    if (!cell) {
      s.refuse("你背包已满，请整理");
      break;  // the client must still hear of those that were taken out before
    }
    own.move(item->second.item_id, PACKAGE_TYPE_NORMAL, *cell);
  }
  tellAll(s, kind);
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
  if (formula == HC_LIST_DATA().end() || m.item_ids.size() != 3 || std::set(m.item_ids.begin(), m.item_ids.end()).size() != 3)
    return s.refuse("请选择足够的材料");
  for (i64 id : m.item_ids) {
    const Item* item = own.find(id);
    if (!item || item->package_type != PACKAGE_TYPE_NORMAL || getNewItemType(item->item_type) != ITEM_SORT_MWZB ||
        getMWPZByItemType(item->item_type) != m.quality)
      return s.refuse("请选择足够的材料");
  }
  for (i64 id : m.item_ids) own.remove(*own.find(id), 1);
  const i64 count = moduleValue(s, MODULE_TYPE_MINGWEN_DATA, m.quality) + 1;
  const bool rises = !ColorName(m.quality + 1).empty();
  const bool lucky = rises && (count >= formula->black_times || below(8) == 0);
  setModule(s, MODULE_TYPE_MINGWEN_DATA, m.quality, lucky ? 0 : count);
  const i64 made = drawnOf(m.quality + lucky);
  own.give(made);
  countForEver(s, Exchanged);
  s.send(s2c::mwzb_formula_result{lucky, made});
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

/// Each boss leaves an inscription. The first boss of all leaves a gift from which the player can choose one.
const OnKill fromBosses{[](Session& s, i64 monster) {
  constexpr i64 gift = 60039101;
  if (isBoss(monster)) Belongings(s).give(std::exchange(s.character.part<GiftOfBosses>().hasGift, true) ? drawnOf(1) : gift);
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
