/*
 * Turns the server's forging messages into stored levels, and game changes into red dot flags. A
 * message handler writes its data to the state before it dispatches, so listeners that query the
 * controller read the new levels. Changes in the bags, currencies and character attributes go
 * through trigger tables, which name the flags that depend on each key. These and the message
 * handlers end in judge(), which rewrites the requested bits of state.red. Enhancement flags are
 * worked out by this controller's own checks, the others are put to OtherRules.
 */
#include "qngame/ForgingSystem/ForgingSystemController.h"

#include "qngame/ForgingSystem/OtherRules.h"
#include "qngame/TargetTask/Targets.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/item/BagController.h"

static const Module<ForgingSystemController> module{183};
static const HudNotice blessing{ChatViewTips::equip_lucky, "武器祝福", "ForgingBaseView"};

ForgingSystemController::ForgingSystemController() {
  using Me = ForgingSystemController;
  // Binds the server messages; the line below binds the client's own events. A new handler has to
  // be named in one of the two lists to be called.
  receive<&Me::addition_info, &Me::hero_addition_info, &Me::item_addtion_result, &Me::spirit_etc, &Me::hero_spirit_etc,
          &Me::item_merge_succ, &Me::user_sx_addition_info, &Me::hero_sx_addition_info>();
  listen<&Me::onPlayer, &Me::onHero, &Me::onSynchronised, &Me::onItems, &Me::onItemKind>();
}

// what the server says

List ForgingSystemController::store(Enhancement& e, const List& levels, i64 suitLevel) {
  // Part numbers start at 1 while list positions start at 0, hence the + 1: levels going from {1,
  // 4} to {2, 4} give {1}.
  List raised;
  // Comparison stops at the shorter list. Before the first message partLevels is empty, so the
  // first levels received count as a starting point and raise nothing.
  for (size_t i = 0; i < std::min(e.partLevels.size(), levels.size()); ++i)
    if (levels[i] > e.partLevels[i]) raised.push_back(i64(i) + 1);
  // Overwrites the old levels, so it has to follow the comparison.
  e = {levels, suitLevel};
  return raised;
}
void ForgingSystemController::addition_info(const s2c::addition_info& m) {
  the<FactsController>().keep(m);
  // store() runs while the event is being built, so listeners already read the new levels. The red
  // flags are judged afterwards and still hold the previous answer during this dispatch.
  dispatch(Event::EnhancedLevels{PACKAGE_TYPE_EQUIP_NORMAL, store(state.role, m.level, m.suit_level)});
  judge(Enhanced | EnhancedSuit);
  ask(Ask::updateTargetTaskInfo{TARGET_TASK_10});
  ask(Ask::updateTargetTaskInfo{TARGET_TASK_21});
}
void ForgingSystemController::hero_addition_info(const s2c::hero_addition_info& m) {
  dispatch(Event::EnhancedLevels{PACKAGE_TYPE_HERO_ZSZB, store(state.hero, m.level, m.suit_level)});
  judge(HeroEnhanced | HeroEnhancedSuit);
}
void ForgingSystemController::item_addtion_result(const s2c::item_addtion_result& m) { dispatch(Event::EnhancedResult{m.result}); }
void ForgingSystemController::spirit_etc(const s2c::spirit_etc& m) {
  // Kept by role_id, so records of several players can stand side by side; a later message for the
  // same player replaces that player's record.
  state.spiritEtcData[m.role_id] = m;
  // The facts take the player's own record and no one else's.
  if (m.role_id == the<MainPlayData>().playerId) the<FactsController>().keep(m);
  judge(BothSpirit);
  dispatch(Event::GET_SPIRIT_INOBJECTION{m});
  dispatch(Event::SpiritChanged{PACKAGE_TYPE_EQUIP_NORMAL});
  ask(Ask::updateTargetTaskInfo{TARGET_TASK_22});
  ask(Ask::updateTargetTaskInfo{TARGET_TASK_41});
}
void ForgingSystemController::hero_spirit_etc(const s2c::hero_spirit_etc& m) {
  state.heroSpiritEtcData = m;
  the<FactsController>().keep(m);
  judge(BothHeroSpirit);
  dispatch(Event::SpiritChanged{PACKAGE_TYPE_HERO_ZSZB});
}
void ForgingSystemController::item_merge_succ(const s2c::item_merge_succ&) {
  dispatch(Event::FusionDone{});
  dispatch(Event::TIP_NOVIECE{TIP_TYPE_RH});
}

void ForgingSystemController::user_sx_addition_info(const s2c::user_sx_addition_info& m) {
  // Replaces the whole map of that role, so a position the new message leaves out reads as 0 from
  // then on.
  state.userSxQhLevels[m.role_id] = levelsByPosition(m.poss, m.levels);
}
void ForgingSystemController::hero_sx_addition_info(const s2c::hero_sx_addition_info& m) {
  state.heroSxQhLevels[m.role_id] = levelsByPosition(m.poss, m.levels);
}

// Pairs the two lists by index. A position without a level gets 0: positions {3, 4} with levels
// {7} give 3 -> 7 and 4 -> 0.
ForgingSystemController::Levels ForgingSystemController::levelsByPosition(const List& poss, const List& levels) {
  Levels all;
  for (size_t i = 0; i < poss.size(); ++i) all[poss[i]] = valueAt(levels, i);
  return all;
}
// Looks up with find() rather than [], so asking about an unknown role or position gives 0 and
// adds no entry.
i64 ForgingSystemController::levelOf(const std::map<i64, Levels>& all, i64 role_id, i64 pos) {
  auto role = all.find(role_id);
  if (role == all.end()) return 0;
  auto level = role->second.find(pos);
  return level == role->second.end() ? 0 : level->second;
}
// Gives an empty shared record until the player's own has arrived, so callers need no null check.
// The reference points into the state, and reset() destroys the record, so it must not be kept
// across that.
const s2c::spirit_etc& ForgingSystemController::getSpirit_etc_data() const {
  static const s2c::spirit_etc none;
  auto own = state.spiritEtcData.find(the<MainPlayData>().playerId);
  return own == state.spiritEtcData.end() ? none : own->second;
}

// red dots: judged when something they depend on changes

template <class Key, size_t N> void ForgingSystemController::follow(const Trigger<Key> (&triggers)[N], Key key) {
  // The first row with the key wins and ends the search, so a key needs all its flags in one row.
  // A key without a row judges nothing.
  for (auto& t : triggers)
    if (t.key == key) return judge(t.judged);
}
void ForgingSystemController::judge(unsigned which) {
  // Starts the delayed judging instead of answering now; it comes back here later with the prop
  // and zodiac flags.
  if (which & LaterProps) judgeProps();
  // These two bits are passed on in one call and the answer is dropped, since they are not flags
  // to store.
  if (which & (KeepWeapon | LuckyTip)) the<OtherRules>().judge(which & (KeepWeapon | LuckyTip));
  // Walks the single-bit flags from 1 to HeroSpiritSuit, setting or clearing those requested and
  // leaving the rest as last judged. The request bits from 1 << 20 upwards lie beyond the loop.
  for (unsigned one = 1; one <= HeroSpiritSuit; one <<= 1)
    if (which & one) state.red = judgeOne(Red(one)) ? state.red | one : state.red & ~one;
  // Sent after the loop so that listeners read the new zodiac flags.
  if (which & BothZodiac) dispatch(Event::ZodiacJudged{});
}
bool ForgingSystemController::judgeOne(Red which) const {
  switch (which) {
    case Enhanced: return getMinCanEnhancedPart(PACKAGE_TYPE_EQUIP_NORMAL).part.has_value();
    case HeroEnhanced: return getMinCanEnhancedPart(PACKAGE_TYPE_HERO_ZSZB).part.has_value();
    case EnhancedSuit: return bool(checkSuitIsCanEnhanced(PACKAGE_TYPE_EQUIP_NORMAL));
    case HeroEnhancedSuit: return bool(checkSuitIsCanEnhanced(PACKAGE_TYPE_HERO_ZSZB));
    default: return the<OtherRules>().judge(which);
  }
}

void ForgingSystemController::onPlayer(const Event::PlayerDataUpdate& e) {
  // Gold judges zodiac twice: at once through BothZodiac, and again after the delay that
  // LaterProps starts.
  static constexpr Trigger<RoleAttribute> triggers[] = {
      {ROLEATTRIB_DIAMOND, BothSpirit},
      {ROLEATTRIB_DIAMOND_BIND, BothSpirit},
      {ROLEATTRIB_LEVEL, LaterProps},
      {ROLEATTRIB_METEM_LEVEL, LaterProps},
      {ROLEATTRIB_TURNPOST_LEVEL, LaterProps},
      {ROLEATTRIB_GOLD, BothZodiac | BothSpirit | LaterProps},
      {ROLEATTRIB_GOLD_BIND, BothZodiac | BothSpirit | LaterProps},
      {ROLEATTRIB_MONEY, BothHeroSpirit},
      {ROLEATTRIB_MONEY_BIND, BothHeroSpirit},
  };
  follow(triggers, e.key);
}
void ForgingSystemController::onHero(const Event::HeroDataUpdate& e) {
  if (e.key == ROLEATTRIB_DIAMOND || e.key == ROLEATTRIB_DIAMOND_BIND) judge(BothHeroSpirit);
}
void ForgingSystemController::onSynchronised(const Event::BagMoudel_SynchroEnd& e) {
  // Applies when a whole package has been synchronised. The rows differ from those of onItems, so
  // a new dependency has to be considered for both tables.
  static constexpr Trigger<PackageType> triggers[] = {
      {PACKAGE_TYPE_EQUIP_NORMAL, BothSpirit | BothHeroSpirit | Enhanced | Fusion | KeepWeapon | BothZodiac},
      {PACKAGE_TYPE_HERO_ZSZB, HeroEnhanced | HeroFusion},
      {PACKAGE_TYPE_GEM, Gem},
      {PACKAGE_TYPE_HERO_GEM, HeroGem},
      {PACKAGE_TYPE_GEM_STORAGE, Gem | HeroGem},
      {PACKAGE_TYPE_NORMAL, LaterProps | Fusion | HeroFusion},
      {PACKAGE_TYPE_SXZB, BothZodiac},
  };
  follow(triggers, e.package_type);
}
void ForgingSystemController::onItems(const Event::UpdateItemEnd& e) {
  static constexpr Trigger<PackageType> triggers[] = {
      {PACKAGE_TYPE_GEM, Gem},
      {PACKAGE_TYPE_HERO_GEM, HeroGem},
      {PACKAGE_TYPE_GEM_STORAGE, Gem | HeroGem},
      {PACKAGE_TYPE_EQUIP_NORMAL, Gem | Enhanced | Fusion | LuckyTip},
      {PACKAGE_TYPE_HERO_ZSZB, HeroGem | HeroEnhanced | HeroFusion},
      {PACKAGE_TYPE_NORMAL, LaterProps | Fusion | HeroFusion},
      {PACKAGE_TYPE_SXZB, BothZodiac},
      {PACKAGE_TYPE_HERO_SXZB, BothZodiac},
  };
  follow(triggers, e.package_type);
}
void ForgingSystemController::onItemKind(const Event::UpdateItemEventType& e) {
  // The PACKAGE_TYPE_NORMAL row of onItems carries no enhancement bits, so a change in the number
  // of enhancement stones reaches those flags through this handler.
  constexpr i64 spiritStone = 60280001;
  if (e.type == NEW_ITEM_TYPE_ITEM && e.value.item_type == spiritStone)
    judge(BothSpirit | BothHeroSpirit);
  else if (e.type == NEW_ITEM_TYPE_ITEM && e.value.item_type == enhancementStone)
    judge(Enhanced | HeroEnhanced);
  else if (judgeIsZsEquip(e.type))
    judge(Fusion | HeroFusion);
}
