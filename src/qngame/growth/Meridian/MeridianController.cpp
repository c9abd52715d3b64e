/*
 * Keeps the channel levels, the blessing and the suit level from the server in the player's facts,
 * and shows how an attempt went. Handlers that change levels or the blessing edit a copy of the
 * known record and keep it whole, so what a message leaves out survives. The result of an attempt
 * changes only the blessing here; levels come in the other messages.
 */
#include "qngame/growth/Meridian/MeridianController.h"

#include "qngame/growth/Meridian/Meridian.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/TipController.h"

static const Controller<MeridianController> controller{184};
using Me = MeridianController;

// Builds the whole Meridian from the given player's facts, so each level is clamped before it is
// added up.
static const TargetRule total{TARGET_HERO_MERIDIANS, [](const PlayerFacts& who, i64, i64) { return Meridian({who, OfHero}).total; }};

Me::MeridianController() {
  receive<&Me::meridians_all_level_info, &Me::meridians_up_level_info, &Me::meridians_suit_info, &Me::meridians_up_result>();
}
static s2c::meridians_all_level_info known() { return myself().told<s2c::meridians_all_level_info>(); }
void Me::meridians_all_level_info(const s2c::meridians_all_level_info& m) {  // channels that aren't in the message keep their levels
  auto all = known();
  // The two lists run in parallel: orders 101 and 203 with levels 4 and 7 set channel 1 of tier 1
  // to 4, and channel 3 of tier 2 to 7.
  for (size_t i = 0; i < m.orders.size(); ++i) valueToChange(all.orders, all.levels, m.orders[i]) = valueAt(m.levels, i);
  all.bless = m.bless;
  the<FactsController>().keep(all);
}
void Me::meridians_up_level_info(const s2c::meridians_up_level_info& m) {
  auto all = known();
  valueToChange(all.orders, all.levels, m.order) = m.level;
  the<FactsController>().keep(all);
}
void Me::meridians_suit_info(const s2c::meridians_suit_info& m) { the<FactsController>().keep(m); }
void Me::meridians_up_result(const s2c::meridians_up_result& m) {
  auto all = known();
  all.bless = m.bless;
  the<FactsController>().keep(all);
  constexpr ScreenPlace channels{0, -165};
  // A flag outside the enum matches no case: the blessing is kept, and nothing is shown.
  switch (MeridianResult(m.flag)) {
    case MeridianResult::Risen: dispatch(Event::TIP_NOVIECE{TIP_TYPE_JM_UP, 1}); break;
    case MeridianResult::FailedAndPaid:  // the player sees the coins for the full blessing, and no word about the failure
      the<TipController>().showUserItemEffectByAward_type(GoldCoin, Meridian::coinsForFullBlessing());
      break;
    case MeridianResult::Failed:
      the<TipController>().showTip("<font color = '#ff0505'>升级失败</font>");
      showFailure(channels);
      break;
  }
}
