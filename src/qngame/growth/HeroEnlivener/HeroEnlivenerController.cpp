/*
 * Looks after the hero's martial soul: its skills from books, its stages and the soul bones.
 * init() ties the red dots to questions that this class answers, and events and messages supply
 * what they need. Bone levels from the server are stored per role in roleBoneInfo, while the
 * highest unlocked bone stage lives in the player's settings. reset() forgets the stage, the
 * waiting gift packs and all bone levels.
 */
#include "qngame/growth/HeroEnlivener/HeroEnlivenerController.h"

#include "core/ui/tabs.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/Guides.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Skill/SkillController.h"

static const Controller<HeroEnlivenerController> controller{212};
using namespace HeroEnlivenerConst;

void showSoul(W node, i64 stage) {
  node->loop(0);  // removes the effect of the stage that was shown before
  // Stages count from 1, so stage 1 gets the first effect. Stages above the tenth keep the last
  // one, and stage 0 leaves the node empty.
  if (stage) addEffect(node, nth(JIE_TO_MODEL, std::min<i64>(stage, std::ssize(JIE_TO_MODEL))));
}

HeroEnlivenerController::HeroEnlivenerController() {
  using C = HeroEnlivenerController;
  receive<&C::S2C_BONE_INFO, &C::bone_result>();
  listen<&C::onHero, &C::onPack>();
}
void HeroEnlivenerController::init() {
  auto& facts = the<FactsController>();
  facts.addBadge(100331000, [this] {  // also lit while the bag holds the book of a skill that the hero lacks
    // The numbers are places in HEROENLIVENER_GOD_SKILL_INDEX, counted from 1; a skill added there
    // must be added here as well.
    return the<MainHeroData>().exists() &&
           std::ranges::any_of(std::array{1, 2, 3}, [this](i64 i) { return checkCanActHeroEnlivenerSkill(i); });
  });
  constexpr i64 firstStage = 1;
  // Lit when any closed stage can be unlocked. Starting from 1 covers them all, because
  // getUnlockable() skips those already open.
  facts.addBadge(100332100, [this] { return getSoulBoneRefusal().empty() && getUnlockable(firstStage); });
  facts.addBadge(100332200, [this] { return getSoulBoneRefusal().empty() && getHighestCastable(myself()); });
}
void HeroEnlivenerController::reset() {
  // A lastStage of 0 means that none is known yet, which keeps onHero() quiet at the next first
  // level.
  lastStage = packsToReopen = 0;
  roleBoneInfo.clear();
}

/// When the player has bought a book of the soul, opens the page where it is read. When that window closes, the gift packs open again.
void HeroEnlivenerController::onPack(const Event::GiftPackBought& e) {
  const auto& skills = HEROENLIVENER_GOD_SKILL_INDEX;
  const auto isInPack = [&](const SoulSkill& skill) { return std::ranges::count(e.item_types, skill.req_item_type) > 0; };
  const auto bought = std::ranges::find_if(skills, isInPack);
  // Packs without a book change nothing, nor does a book while the feature is still closed to the
  // player.
  if (bought == skills.end() || !TransportUtil::is_open_sys(SYS_HEROENLIVENER)) return;
  the<ViewManager>().close("GiftPackBaseView");
  const i64 tabOfSoul = 1;
  // Places count from 1 here, so the second skill in the table opens with the path 1, 2.
  const i64 index = bought - skills.begin() + 1;
  openAt("HeroEnlivenerBaseView", List{tabOfSoul, index});
  setIsOpenBFLB(e.page);
}
void HeroEnlivenerController::reopenPacks() {
  const i64 page = packsToReopen;
  // Cleared before leaving, so each request reopens the packs only once.
  packsToReopen = 0;
  if (page) TransportUtil::go(SYS_GIFT_PACKS, page);
}

/// Celebrates a new stage of the soul, once even if it has risen by several. The first level from the server isn't new.
void HeroEnlivenerController::onHero(const Event::HeroDataUpdate& e) {
  if (e.key != ROLEATTRIB_NP_LEVEL) return;
  const i64 stage = getTheJieAndStar().tier;
  const i64 old = std::exchange(lastStage, stage);
  // From stage 2 to 5 the window opens once; with an old stage of 0, or at stage 1, it stays
  // closed.
  if (old && old != stage && stage >= 2) the<ViewManager>().open("HeroEnlivenerUpView");
}
bool HeroEnlivenerController::isPassivesActive(i64 index) const {
  // The place is checked first, so an index outside the table gives false and never reaches nth().
  return hasPlace(HEROENLIVENER_GOD_SKILL_INDEX, index) &&
         the<SkillController>().getHeroSkillInfo(nth(HEROENLIVENER_GOD_SKILL_INDEX, index).skill);
}
bool HeroEnlivenerController::checkCanActHeroEnlivenerSkill(i64 index) const {
  return hasPlace(HEROENLIVENER_GOD_SKILL_INDEX, index) && !isPassivesActive(index) &&
         myself().owned(nth(HEROENLIVENER_GOD_SKILL_INDEX, index).req_item_type) > 0;
}
void HeroEnlivenerController::firstActive() const { ask(Ask::markNovice{NoviceConst::guide_WuHun}); }

std::string HeroEnlivenerController::getSoulBoneRefusal() const {
  // An empty text means that the bones are open; otherwise the first unmet condition is the
  // answer. At stage 2 of the soul it is "武魂达到3阶开放".
  if (getTheJieAndStar().tier < SOUL_BONE_REQ_JIE) return text("武魂达到%s阶开放", SOUL_BONE_REQ_JIE);
  if (the<GameData>().getServerMergetDay() < SOUL_BONE_OPEN_DAY) return text("合服第%s天开放", SOUL_BONE_OPEN_DAY);
  return "";
}
/// The highest open stage of soul bones. The first ones are open from the start.
i64 HeroEnlivenerController::getSoulBoneHaveUnlockStage() const {
  // A setting of 0 still gives 3, and a setting of 5 gives 5.
  return std::max(SOUL_BONE_EQUIP_UNLOCK_LIMIT, the<setController>().getValueByKey(SET_TYPE_SOUL_BONE_UNLOCK_STAGE));
}
std::optional<i64> HeroEnlivenerController::getUnlockable(i64 from) const {
  // Begins above the stages that are open: with 3 open, from 1 starts at 4, while from 7 starts at
  // 7. The lowest stage that qualifies is returned, or nothing if none does.
  for (i64 stage = std::max(from, getSoulBoneHaveUnlockStage() + 1); stage <= SOUL_BONE_EQUIP_MAX_LEVEL; ++stage)
    if (getSoulBoneEquipIsCanUnlockByStage(myself(), stage)) return stage;
  return {};
}
void HeroEnlivenerController::unlock(i64 stage) {
  // Only the highest stage is stored, so storing 6 makes 4 and 5 count as open too.
  the<setController>().setSetValue(SET_TYPE_SOUL_BONE_UNLOCK_STAGE, stage);
  // The setting feeds the red dots for bones, so the facts are told that something has changed.
  the<FactsController>().change();
}
i64 HeroEnlivenerController::getRoleBoneLevelByRoleIdStagePos(i64 role, i64 stage, i64 part) const {
  const auto known = roleBoneInfo.find(role);
  // A role whose bones were never received reads as level 0 everywhere.
  return known == roleBoneInfo.end() ? 0 : known->second.levels[BoneLevels::keyOf(stage, part)];
}
void HeroEnlivenerController::S2C_BONE_INFO(const s2c::S2C_BONE_INFO& m) {
  // Creates the role's entry on its first message. Later messages change only the bones they name;
  // the others keep their levels.
  auto& bones = roleBoneInfo[m.roleid];
  for (size_t i = 0; i < m.keys.size(); ++i) {
    const i64 stage = BoneLevels::stageOf(m.keys[i]);
    const i64 part = BoneLevels::partOf(m.keys[i]);
    const bool isBone = stage >= 1 && stage <= SOUL_BONE_EQUIP_MAX_LEVEL && part >= 1 && part <= SOUL_BONE_PARTS;
    // Keys outside stages 1 to 10 or parts 1 to 8 are skipped, so only real bones are stored.
    if (isBone) bones.levels.set(m.keys[i], valueAt(m.lvs, i));
  }
  // Only the player's own bones are handed on to the facts; those of other roles stay in
  // roleBoneInfo.
  if (m.roleid == the<MainPlayData>().playerId) the<FactsController>().keep(bones);
}
