/*
 * Keeps three flags for the red dots of skills and advances, and announces skills that are newly
 * learned or advanced. Changed facts, changed skills and new advance levels all call judge(),
 * which gathers bursts of changes into one run of judgeAll(). The red-dot checks merely return the
 * flags of the last run. Advance levels are stored by magic_advance_info() alone;
 * magic_advance_result() only announces.
 */
#include "qngame/growth/LegendSkill/LegendSkillController.h"

#include "core/data/config.h"
#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/growth/LegendSkill/SkillSteps.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Skill/trained.h"

static const Controller<LegendSkillController> controller{122};

LegendSkillController::LegendSkillController() {
  using C = LegendSkillController;
  receive<&C::magic_advance_info, &C::magic_advance_result>();
  listen<&C::onFacts, &C::onSkill, &C::onLearnt>();
  redDots<&C::check_skill_red, &C::check_skill_advence_red, &C::CheckHeroSkillRed>(this);
}

i64 LegendSkillController::getAdvenceLevel(i64 skill) const { return myself().told<Advances>().levelOf(skill); }
std::span<const MagicAdvance> LegendSkillController::getMagicAdvenceConf(i64 skill) const { return table<MagicAdvance>().group(skill); }
const MagicAdvance* LegendSkillController::getAdvanceRow(i64 skill, i64 ahead) const {
  const auto rows = getMagicAdvenceConf(skill);
  if (rows.empty()) return nullptr;
  // At advance 1 with `ahead` 1, this is 3, the row of advance 2. With four rows, advance 3 and
  // `ahead` 1 give 5, which is capped at 4, so the last row is returned again.
  const i64 number = getAdvenceLevel(skill) + ahead + 1;  // the first row stands for the time before any advance
  return &nth(rows, std::min(std::ssize(rows), number));
}

bool LegendSkillController::checkSkillCanUp(i64 skill) const {
  const auto state = getSkillState(skill, OfPlayer);
  // A skill that needs no books passes the count, since any number is at least 0.
  if (state.isTop() || !state.levelCheck || the<BagController>().getItemCount(state.book) < state.needBooks) return false;
  const List godSkills = LegendSkillConst::getGODSkillIDs(the<MainPlayData>().job);
  if (std::ranges::count(godSkills, skill)) return true;  // these need neither practice nor advances
  // An unlearned skill can't have been practised, so at level 0 the book and the character's level
  // are enough.
  const bool isPractised = !state.level || state.exp >= state.needExp;
  // With a limit of 3, a skill at level 3 stays false however much it is practised, until an
  // advance raises the limit.
  return state.level < state.limit && isPractised;
}
bool LegendSkillController::checkIsCanUpHeroSkill(i64 skill) const {
  const auto state = getSkillState(skill, OfHero);
  // An id of 0 stands for no skill and can't be raised.
  if (!skill || state.isTop()) return false;
  // Unlike for the player, practice counts even at level 0, and neither books nor advances are
  // looked at.
  return state.levelCheck && state.hasMeridians && state.exp >= state.needExp;
}
void LegendSkillController::send_advance_magic(i64 skill) { send<c2s::advance_magic>(skill); }

void LegendSkillController::judgeAll() {
  const i64 job = the<MainPlayData>().job;
  const List base = LegendSkillConst::getSkillIDs(job);
  red.skill = std::ranges::any_of(base, [this](i64 skill) { return checkSkillCanUp(skill); });
  red.advance = std::ranges::any_of(SkillAdvances({myself()}).steps, &SkillAdvances::Advance::IsCanAdcenceOne);
  setHeroSkillRed();
}
void LegendSkillController::setHeroSkillRed() {
  const auto& hero = the<MainHeroData>();
  // The hero must exist before its job is used to list skills; without one the flag goes out.
  red.hero = hero.exists() &&
             std::ranges::any_of(LegendSkillConst::HeroskillIdTab(hero.job), [this](i64 skill) { return checkIsCanUpHeroSkill(skill); });
}

/// Announces a newly learned base skill, and leads to the page where the player can put it on the bar.
void LegendSkillController::onLearnt(const Event::MainPlayerSkillUpdate& e) {
  const auto known = the<SkillController>().getSkillInfo(e.magic_type);
  // Level 1 without any practice marks the moment of learning. Later updates at level 1 carry
  // practice and so don't repeat the popup.
  const bool isNew = known && known->level == 1 && !known->exp;
  if (!isNew || !std::ranges::count(LegendSkillConst::getSkillIDs(the<MainPlayData>().job), e.magic_type)) return;
  the<changeTipController>().showTipView(
      {.kind = ChangeTip::Skill, .btnTxt = "设 置", .callFunc = [] { TransportUtil::go(SYS_SKILL, 1, 5); }, .skill_id = e.magic_type});
}
void LegendSkillController::magic_advance_info(const s2c::magic_advance_info& m) {
  // Starts from the stored levels, so skills that the message doesn't list keep theirs. The two
  // lists of the message run in parallel.
  Advances all = myself().told<Advances>();
  for (size_t i = 0; i < m.magic_types.size(); ++i) all.levels[m.magic_types[i]] = valueAt(m.levels, i);
  // Comes before the event, so that listeners who call getAdvenceLevel() read the new levels.
  the<FactsController>().keep(all);
  dispatch(Event::AdvanceLevels{});
  judge();
}
void LegendSkillController::magic_advance_result(const s2c::magic_advance_result& m) {
  // Without rows in the skill table, nameAt() below would have no name to read.
  if (table<MagicTypeData>().group(m.magic_type).empty()) return;
  // An open window or the unfolded menu would hold back the popup.
  the<ViewManager>().close("LegendSkillBaseView");
  if (the<HudController>().getOpenState()) the<HudController>().OpenMenu();  // folds the menu, since it is open
  // Name and mark come from the level in the message and not from the stored one, so they are
  // right even if magic_advance_info() hasn't run yet.
  the<changeTipController>().showTipView({.kind = ChangeTip::Skill,
                                          .btnTxt = "设 置",
                                          .skill_id = m.magic_type,
                                          .name = LegendSkillConst::nameAt(m.magic_type, m.level),
                                          .mark = LegendSkillConst::markOfAdvance(m.level)});
  dispatch(Event::TIP_NOVIECE{TIP_TYPE_SKILL_UPJIE});
  // A skill that isn't on the bar has no slot, and nothing needs drawing.
  if (const auto slot = the<SkillController>().getHaveSetSkill(m.magic_type))
    dispatch(Event::ShortCutsInfo{*slot, SKILL_BOX, m.magic_type});  // the bar draws the skill anew
}
