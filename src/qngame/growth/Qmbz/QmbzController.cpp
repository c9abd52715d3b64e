#include "qngame/growth/Qmbz/QmbzController.h"

#include "core/data/time.h"
#include "core/ui/reddot.h"
#include "qngame/growth/Qmbz/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/trade/SourceTip/SourceTipController.h"

static const Controller<QmbzController> controller{201};

static bool hasSuitToClaim() {
  for (auto* collection : collectionsOf(QmbzConst::SUIT))
    for (i64 job : {Warrior, Mage, Taoist})
      if (suitOf(myself(), *collection, job).claim == Claim::Ready) return true;
  return false;
}
QmbzController::QmbzController() : suits(hasSuitToClaim) {
  using Me = QmbzController;
  receive<&Me::collection_equip_recent_names, &Me::collection_suit_recent_names, &Me::collection_info>();
  redDots<&Me::checkQmbzZs, &Me::checkQmbzYb, &Me::checkQmbzTz, &Me::checkQmbzAll>(this);
}
const Written* QmbzController::getCollector(i64 id, i64 bit) const {
  const auto at = collectors.find({id, bit});
  return at == collectors.end() ? nullptr : &at->second;
}
std::string QmbzController::getTimeLeft() {
  const double end = Time::getEndTime2(QmbzConst::QMBZ_OPEN_DAY);
  return end > Time::now() ? "活动倒计时：" + Time::getRemainTime5(end) : "";  // only the countdown ends; prizes can still be claimed
}
/// Whether any prize is still unclaimed, even if its piece isn't found yet.
bool QmbzController::checkQmbzAllSign() const {
  const auto isUnclaimed = [](const CollectionPiece& piece) { return piece.claim != Claim::Taken; };
  return std::ranges::any_of(QmbzConst::ALL_LIST, [&](auto& collection) {
    return std::ranges::any_of(piecesOf(myself(), collection, QmbzConst::ALL), isUnclaimed);
  });
}
/// Monsters drop only pieces that the player or their present hero can wear. For any other piece, shows a tip that names the hero to
/// choose.
void QmbzController::showNeededHero(Wearer whose) {
  const auto fits = [&](const CharacterData& who) { return who.job == whose.job && (!whose.sex || who.sex == whose.sex); };
  if (fits(the<MainPlayData>()) || (the<MainHeroData>().exists() && fits(the<MainHeroData>()))) return;
  const auto sex = whose.sex == Female ? "女" : whose.sex == Male ? "男" : "";
  the<TipController>().showTip(text("怪物只留下主角与英雄能穿的装备，选择%s%s英雄即可寻得", sex, JOB_NAME(whose.job)));
}

void QmbzController::collection_equip_recent_names(const s2c::collection_equip_recent_names& m) {
  for (size_t i = 0; i < std::min(m.equip_pos.size(), m.names.size()); ++i)
    collectors[{CollectionKey{m.equip_level, m.is_ex}.id(), m.equip_pos[i]}] = m.names[i];
  dispatch(Event::CollectorsChange{});
}
void QmbzController::collection_suit_recent_names(const s2c::collection_suit_recent_names& m) {
  suitCollectors[{m.equip_level, m.equip_prof}] = m.names;
  dispatch(Event::CollectorsChange{});
}
/// Lets the picture of a piece that was found for the first time fly to the button of the wanted bosses.
void QmbzController::collection_info(const s2c::collection_info& m) {
  constexpr auto firstDrops = QUEUE_2;
  the<SourceTipController>().addSource(firstDrops, {.item_type = m.itemtype, .button = BUTTON_BOSSWANTED});
}
