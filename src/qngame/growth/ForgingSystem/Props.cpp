#include "qngame/growth/ForgingSystem/Props.h"

#include "core/data/config.h"
#include "core/data/time.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"
#include "qngame/growth/LegendSkill/SkillSteps.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/world/Skill/trained.h"

static const Badges badges{[] {
  for (auto [badge, kind] : {std::pair{101315000, Props::Bag}, {100101400, Props::SkillBooks}})
    the<FactsController>().addBadge(badge, [kind] { return std::ranges::any_of(Props({myself()}, kind).menus, &Props::Menu::invites); });
}};

/// Days since the server was opened, or since its last merge if `merged` is true.
static i64 dayOf(const PlayerFacts& player, bool merged) { return merged ? player.mergeDay() : player.openDay(); }
static bool isOpen(const PropMenuData& menu, const Grower& who) {
  const bool isForJob = !menu.req_job || menu.req_job == who.data().job;
  const bool needsMerge = menu.merge_cnt > 0;  // if so, `day` counts from the last merge
  return isForJob && who.player.calendar().mergeCount >= menu.merge_cnt && dayOf(who.player, needsMerge) >= menu.day;
}
/// Whether the server is old enough for the formula. Some formulas open some days after the server was opened, or after its first or a
/// later merge. If the server is merged again, they open at once.
static bool isOldEnough(const ItemFormulaData& row, const Grower& who) {
  const i64 merges = who.player.calendar().mergeCount;
  if (!row.merge_days || merges > row.merge_times) return true;
  const bool wasMerged = merges > 0;
  return merges == row.merge_times && dayOf(who.player, wasMerged) >= row.merge_days;
}
/// The god skill that a book teaches, or 0. Each skill has its own book, which is read once.
static i64 skillTaughtBy(i64 type, const Grower& who) {
  const List skills = LegendSkillConst::getGODSkillIDs(who.data().job);
  const auto skill = std::ranges::find_if(skills, [&](i64 id) {
    const auto first = getUserSkillData(id)[1];
    return first && first->req_itemtype == type;
  });
  return skill == skills.end() ? 0 : *skill;
}
/// Whether a badge may invite the player to make a book that teaches a skill. A second copy, or a book that the player can't read yet,
/// would only use up common books, which advance skills.
static bool isWanted(i64 book, i64 skill, const Grower& who) {
  return !who.player.owned(book) && check_level(getUserSkillData(skill)[1]->level, who.data());
}
/// Whether the player needs common books: they advance skills, and the books of god skills are made of them. If neither is needed, more
/// common books would only fill the bag.
static bool needsCommonBooks(const Grower& who) {
  const auto canAdvance = [](const Step& skill) { return !skill.top; };
  const auto isUnlearned = [](const Step& skill) { return !skill.top && !skill.level; };
  return std::ranges::any_of(SkillAdvances(who).steps, canAdvance) || std::ranges::any_of(GodSkills(who).steps, isUnlearned);
}

/// Whether the player already has two artifacts of that type. They can be merged into the next level, and more of them would fill the bag.
static bool hasTwoToMerge(i64 type, const Grower& who) {
  const auto isOfType = [type](auto& at) { return at.second.item_type == type; };
  return isArtifact(type) &&
         who.player.owned(type) + std::ranges::count_if(who.player.package(PACKAGE_TYPE_BOSS_PRIZE_STORAGE), isOfType) > 1;
}

/// Whether the step costs this item, and the player could make the step with `have` of it.
static bool isPossibleWith(i64 item_type, i64 have, const Step& step) {
  const auto isMet = [&](const Demand& d) { return d.itemtype == item_type ? d.need <= have : d.met(); };
  const bool takesItem = std::ranges::count(step.demands, item_type, &Demand::itemtype) > 0;
  return !step.top && takesItem && std::ranges::all_of(step.demands, isMet);
}
/// Whether a step on one of these pages costs this item, and the player could make that step with `have` of it.
static bool isUsableOn(std::initializer_list<std::string_view> pages, const PlayerFacts& player, i64 item_type, i64 have) {
  const auto isPossible = [&](const Step& step) { return isPossibleWith(item_type, have, step); };
  return std::ranges::any_of(pages, [&](auto page) { return std::ranges::any_of(stepsOfPage(player, page), isPossible); });
}
/// Whether the player's pills should be exchanged for pills of the hero's mount or wings: nothing else can use them now, and they suffice
/// for the hero's next level.
static bool areSpare(const ItemFormulaData& exchange, const PlayerFacts& player) {
  const i64 heroPill = exchange.itemtype;
  const i64 pill = nth(exchange.req_id, 1);
  const i64 anyNumber = INT64_MAX;
  const i64 ownedAfterwards = player.owned(heroPill) + timesPaid(player.owned(pill), nth(exchange.req_num, 1));
  return isUsableOn({"HeroHorseView", "HeroWingView"}, player, heroPill, ownedAfterwards) &&
         !isUsableOn({"HorseView", "WingView", "HorseHuan", "WingHuan", "HeroHorseHuan", "HeroWingHuan"}, player, pill, anyNumber);
}

/// Whether a piece belongs to a job. Such pieces are made one at a time, for an empty place of the player or the hero. Artifacts don't
/// count, since two of them make the next level, nor do experience beads, which fit every job.
static bool isPieceOfJob(i64 type) { return getJobByItemType(type) && packageFor(type) && !isArtifact(type); }
static bool fitsJob(i64 type, const PlayerFacts& player) {
  const i64 job = getJobByItemType(type);
  return job == player.character(OfPlayer).job || job == player.character(OfHero).job;
}
/// Whether the player or the hero could wear such a piece in an empty place, and none is in the bag yet.
static bool fillsPlace(i64 type, const PlayerFacts& player) {
  return !player.owned(type) && std::ranges::any_of(std::array{OfPlayer, OfHero}, [&](bool hero) {
    const Grower owner{player, hero};
    return mayWear(player, hero, {.item_type = type}) && !owner.worn(*packageFor(type, hero), getEquipPosByItemType(type));
  });
}

/// Whether another item of that type would only fill the bag.
static bool hasEnough(i64 type, const Grower& who) {
  const bool shouldMergeFirst = hasTwoToMerge(type, who);
  return shouldMergeFirst || (isPieceOfJob(type) && !fillsPlace(type, who.player));
}
/// How many of the product the player has materials for; 0 if they can't make even one. They may lack the money for so many:
/// then a press on the button says so.
static i64 countOf(const Props::Product& made) {
  if (!made.isReady()) return 0;
  if (isPieceOfJob(made.item_type)) return 1;  // such pieces are made one at a time, each for an empty place
  i64 count = INT64_MAX;
  for (auto& d : made.demands)
    if (d.itemtype && !isMoney(d.itemtype)) count = std::min(count, d.have / d.need);
  return count;
}

/// Whether the skill can still rise by that book.
static bool raises(i64 book, i64 skill, const Grower& who) {
  const i64 level = who.player.told<Skills>().levelOf(skill);
  return std::ranges::any_of(getUserSkillData(skill).rows, [&](auto& row) { return row.magic_level > level && row.req_itemtype == book; });
}
/// Whether the menus list the product at all. skill: what it teaches, or 0.
static bool isListed(i64 type, i64 skill, const Grower& who, Props::Kind kind) {
  const auto formula = getItemFormulaData(type);
  if (!formula) return false;
  if (kind == Props::SkillBooks && !isOldEnough(*formula, who)) return false;
  if (skill && !raises(type, skill, who)) return false;
  return !isPieceOfJob(type) || fitsJob(type, who.player);
}
Step Props::stepFor(const Grower& who, i64 item_type, i64 times) {
  Step step = stepOfFormula(who, item_type, times);
  constexpr auto lacksMaterials = "材料不足";
  bool takesMaterials = false;
  for (auto& demand : step.demands) {
    if (!demand.itemtype || isMoney(demand.itemtype)) continue;
    demand.refusal.why = lacksMaterials;
    takesMaterials |= demand.need > 0;
  }
  if (!takesMaterials) step.refuses(lacksMaterials);
  return step;
}
Props::Props(const Grower& who, Kind kind) {
  const bool areOthersOfUse = kind != SkillBooks || needsCommonBooks(who);  // books that teach no skill themselves are common books
  for (auto& row : table<PropMenuData>().group(kind)) {
    if (!isOpen(row, who)) continue;
    Menu menu{&row, {}};
    for (i64 type : row.item_types) {
      const i64 skill = skillTaughtBy(type, who);
      if (!isListed(type, skill, who, kind)) continue;
      const auto formula = getItemFormulaData(type);
      Product made{stepFor(who, type)};
      made.place = type;
      made.item_type = type;
      made.count = countOf(made);
      made.condition = levelCondition(formula->req_level, who.data());
      // a quiet menu only invites to exchange spare pills
      const bool mayInvite = !row.quiet || (made.isReady() && areSpare(*formula, who.player));
      const bool isOfUse = skill ? isWanted(type, skill, who) : areOthersOfUse;
      made.recommended = isOfUse && mayInvite && !hasEnough(type, who);
      menu.products.push_back(std::move(made));
    }
    if (!menu.products.empty()) menus.push_back(std::move(menu));
  }
}
