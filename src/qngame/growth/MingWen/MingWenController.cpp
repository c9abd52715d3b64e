#include "qngame/growth/MingWen/MingWenController.h"

#include "core/ui/view.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/setController.h"

static const Controller<MingWenController> controller{185};

MingWenController::MingWenController() {
  using C = MingWenController;
  receive<&C::mw_suit_info, &C::mw_suit_active_info, &C::hero_ming_wen_suit_info, &C::hero_ming_wen_suit_active_info,
          &C::mwzb_formula_result>();
  replies<&C::chooseFromGift>(this);
}
void MingWenController::init() {
  the<FactsController>().addBadge(100061310, [] { return Inscriptions({myself()}, ofRole).checkMWred(); });
  the<FactsController>().addBadge(100062310,
                                  [] { return the<MainHeroData>().exists() && Inscriptions({myself(), OfHero}, ofHero).checkMWred(); });
}

/// Takes in the levels of many suits. Suits that aren't in the message keep theirs.
template <class All> void MingWenController::keepAll(bool hero, const All& m) {
  auto all = myself().told<All>();
  for (size_t i = 0; i < m.suit_types.size(); ++i) {
    celebrateIfComplete(hero, m.suit_types[i], valueAt(m.suit_level, i));
    valueToChange(all.suit_types, all.suit_level, m.suit_types[i]) = valueAt(m.suit_level, i);
  }
  all.special_active_info = m.special_active_info;
  isFirstMessage[hero] = false;
  the<FactsController>().keep(all);
}
/// Takes in the new level of one suit.
template <class All> void MingWenController::keepOne(bool hero, i64 suit, i64 level, i64 special) {
  celebrateIfComplete(hero, suit, level);
  isFirstMessage[hero] = false;  // suits that are completed from now on are celebrated
  auto all = myself().told<All>();
  valueToChange(all.suit_types, all.suit_level, suit) = level;
  all.special_active_info = special;
  the<FactsController>().keep(all);
}
void MingWenController::mw_suit_info(const s2c::mw_suit_info& m) { keepAll(OfPlayer, m); }
void MingWenController::hero_ming_wen_suit_info(const s2c::hero_ming_wen_suit_info& m) { keepAll(OfHero, m); }
void MingWenController::mw_suit_active_info(const s2c::mw_suit_active_info& m) {
  keepOne<s2c::mw_suit_info>(OfPlayer, m.suit_types, m.suit_level, m.special_active_info);
}
void MingWenController::hero_ming_wen_suit_active_info(const s2c::hero_ming_wen_suit_active_info& m) {
  keepOne<s2c::hero_ming_wen_suit_info>(OfHero, m.type, m.suit_level, m.special_active_info);
}
void MingWenController::mwzb_formula_result(const s2c::mwzb_formula_result& m) {
  const bool isOfNextQuality = m.flag;
  if (isOfNextQuality) open(Open::MingWenGetTips{m.item_type});
}

/// Celebrates a complete suit, only once for ever. A setting remembers this by the suit's number, or for the hero by that number + 100. It
/// also remembers suits that were complete at the login, which aren't celebrated.
void MingWenController::celebrateIfComplete(bool hero, i64 suit, i64 level) {
  const auto rows = getMingWenSuitConf(suit);
  if (rows.empty() || level != rows.back().level) return;
  const i64 setting = suit + (hero ? 100 : 0);
  auto& settings = the<setController>();
  if (settings.getValueByKey(setting) == 1) return;
  if (!isFirstMessage[hero]) {
    open(Open::MingWenSuitActView{suit, hero});
    if (!the<ViewManager>().isOpened("MingWenSuitActView")) return;  // it can't be shown now, so the next message tries again
  }
  settings.setSetValue(setting, 1);
}
namespace {
/// How many suits are complete and have a quality for which isWanted() is true.
template <class M, class F> i64 completeSuits(const PlayerFacts& who, F isWanted) {
  const auto& info = who.told<M>();
  i64 n = 0;
  for (size_t i = 0; i < info.suit_types.size(); ++i) {
    const auto rows = getMingWenSuitConf(info.suit_types[i]);
    if (!rows.empty() && valueAt(info.suit_level, i) >= rows.back().level && isWanted(rows.back().color)) ++n;
  }
  return n;
}
i64 completeSuitsOfBoth(const PlayerFacts& who, i64 quality, i64) {
  const auto isEnough = [quality](i64 colour) { return colour >= quality; };
  return completeSuits<s2c::mw_suit_info>(who, isEnough) + completeSuits<s2c::hero_ming_wen_suit_info>(who, isEnough);
}
const TargetRule targets[] = {
    {TARGET_INSCRIPTIONS, [](const PlayerFacts& who, i64 quality, i64) { return Inscriptions({who}, ofRole).getMinWenEquipNum(quality); }},
    {TARGET_FULL_INSCRIPTION_SUITS, completeSuitsOfBoth}};
}  // namespace
bool MingWenController::IsActiveMWSuitByColor(i64 quality, bool hero) const {
  const auto isWanted = [quality](i64 colour) { return !quality || colour == quality; };
  if (hero) return completeSuits<s2c::hero_ming_wen_suit_info>(myself(), isWanted) > 0;
  return completeSuits<s2c::mw_suit_info>(myself(), isWanted) > 0;
}
bool MingWenController::checkCanHC(const MingWenConst::Formula& row) const {
  constexpr i64 materials = 3;
  const auto bag = Inscriptions({myself()}, ofRole).bag;
  return std::ranges::count(bag, row.pz, [](auto& item) { return getMWPZByItemType(item.item_type); }) >= materials;
}
bool MingWenController::chooseFromGift(const Ask::chooseFromGift& q) {
  if (MingWenConst::x_gift_cfg(q.item_type).empty()) return false;
  open(Open::MingWenSelfSelectionView{q.item_id, q.item_type});
  return true;
}
