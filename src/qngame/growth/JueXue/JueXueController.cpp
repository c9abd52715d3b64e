#include "qngame/growth/JueXue/JueXueController.h"

#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/tipViews.h"

static const Controller<JueXueController> controller{167};

JueXueController::JueXueController() {
  using Me = JueXueController;
  receive<&Me::shenbing_info, &Me::shenbing_level_info, &Me::shenbing_skill_info>();
  redDots<&Me::checkJueXueRed>(this);
}
bool JueXueController::isActiveJueXueSkill(i64 line) const {
  constexpr i64 first = 1, lastWithSkill = 3;
  // A line without a skill counts as the first one, but no page asks for such a line.
  const i64 lineWithSkill = line >= first && line <= lastWithSkill ? line : first;
  return the<MainPlayData>().getModuleData(MODULE_TYPE_GOD_WEAPON, lineWithSkill) > 0;
}

/// Announces new essence and new levels. The first message about a line contains only what the player already had.
void JueXueController::shenbing_level_info(const s2c::shenbing_level_info& m) {
  const bool isFirstMessage = !known.levels.has(m.type);
  const i64 gain = m.data - known.essence[m.type];
  const i64 oldLevel = known.levels[m.type];
  known.levels.set(m.type, m.level);
  known.essence.set(m.type, m.data);
  the<FactsController>().keep(known);
  if (!isFirstMessage && gain > 0) open(Open::GainTips{{.item_num = gain}, getItemName(JueXueConst::JH_GET_ID(m.type))});
  if (!isFirstMessage && m.level != oldLevel) dispatch(Event::TIP_NOVIECE{TIP_TYPE_JUEXUE, m.level});
}
