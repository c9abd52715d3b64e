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
  return (!menu.req_job || menu.req_job == who.data().job) && who.player.calendar().mergeCount >= menu.merge_cnt &&
         dayOf(who.player, menu.merge_cnt > 0) >= menu.day;
}
/// Whether the server is old enough for the formula. Some formulas open a few days after a merge; after further merges they are open at
/// once.
static bool isOldEnough(const ItemFormulaData& row, const Grower& who) {
  const i64 merges = who.player.calendar().mergeCount;
  if (!row.merge_days || merges > row.merge_times) return true;
  return merges == row.merge_times && dayOf(who.player, merges > 0) >= row.merge_days;
}
/// The god skill that a book teaches, or 0. Each skill has its own book, which is read once.
static i64 skillTaughtBy(i64 type, const Grower& who) {
  const List skills = LegendSkillConst::getGODSkillIDs(who.data().job);
  const auto skill = std::ranges::find_if(skills, [&](i64 id) { return getUserSkillData(id)[1]->req_itemtype == type; });
  return skill == skills.end() ? 0 : *skill;
}
/// Whether a badge may call the player to make a book that teaches a skill. A second copy, or a book that the player can't read yet, would
/// only use up common books, which advance skills.
static bool isWanted(i64 book, i64 skill, const Grower& who) {
  return !who.player.owned(book) && check_level(getUserSkillData(skill)[1]->level, who.data());
}
/// Whether the player needs common books: they advance skills, and the books of god skills are made of them. If neither is needed, more
/// common books would only fill the bag.
static bool areBooksOfUse(const Grower& who) {
  const auto rises = [](const Step& skill) { return !skill.top; };
  const auto waits = [](const Step& skill) { return !skill.top && !skill.level; };
  return std::ranges::any_of(SkillAdvances(who, SkillAdvances::kinds[0]).steps, rises) ||
         std::ranges::any_of(GodSkills(who, GodSkills::kinds[0]).steps, waits);
}

/// Whether the player already has two artifacts of that type. They can be merged into the next level, and more of them would fill the bag.
static bool waitsToRise(i64 type, const Grower& who) {
  const auto isSuch = [type](auto& at) { return at.second.item_type == type; };
  return risesInBag(type) &&
         who.player.owned(type) + std::ranges::count_if(who.player.package(PACKAGE_TYPE_BOSS_PRIZE_STORAGE), isSuch) > 1;
}

/// Whether the pills should be exchanged for pills of the hero's mount or wings: nothing else can use them now, and they suffice for the
/// hero's next level.
static bool areSpare(const ItemFormulaData& pill, const PlayerFacts& player) {
  const auto isTaken = [&](i64 type, i64 have, std::initializer_list<std::string_view> pages) {
    const auto takes = [&](const Step& s) {
      const auto isMet = [&](const Demand& d) { return d.itemtype == type ? d.need <= have : d.met(); };
      return !s.top && std::ranges::count(s.demands, type, &Demand::itemtype) && std::ranges::all_of(s.demands, isMet);
    };
    return std::ranges::any_of(pages, [&](auto page) { return std::ranges::any_of(stepsOfPage(player, page), takes); });
  };
  const i64 made = pill.itemtype, of = pill.req_id[0];
  return isTaken(made, player.owned(made) + player.owned(of) / pill.req_num[0], {"HeroHorseView", "HeroWingView"}) &&
         !isTaken(of, INT64_MAX, {"HorseView", "WingView", "HorseHuan", "WingHuan", "HeroHorseHuan", "HeroWingHuan"});
}

/// Whether a piece belongs to a job. Such pieces are made one at a time, for an empty place of the player or the hero. Artifacts don't
/// count, since two of them make the next level, nor do experience beads, which fit every job.
static bool isPieceOfJob(i64 type) { return getJobByItemType(type) && packageFor(type) && !risesInBag(type); }
static bool fitsJob(i64 type, const PlayerFacts& player) {
  const i64 job = getJobByItemType(type);
  return job == player.character(OfPlayer).job || job == player.character(OfHero).job;
}
static bool fillsPlace(i64 type, const PlayerFacts& player) {
  return !player.owned(type) && std::ranges::any_of(std::array{false, true}, [&](bool hero) {
    const Grower owner{player, hero};
    return mayWear(player, hero, {.item_type = type}) && !owner.worn(*packageFor(type, hero), getEquipPosByItemType(type));
  });
}

Props::Props(const Grower& who, Kind kind) {
  const bool areOfUse = kind != SkillBooks || areBooksOfUse(who);
  for (auto& row : table<PropMenuData>().group(kind)) {
    if (!isOpen(row, who)) continue;
    Menu menu{&row, {}};
    for (i64 type : row.item_types) {
      const auto formula = getItemFormulaData(type);
      const i64 skill = skillTaughtBy(type, who);
      if (!formula || !isOldEnough(*formula, who) || who.player.told<Skills>().levelOf(skill)) continue;
      if (isPieceOfJob(type) && !fitsJob(type, who.player)) continue;
      Product made{stepOfFormula(who, type), type, 0, levelCondition(formula->req_level, who.data())};
      made.place = type;
      const bool isOfUse = skill ? isWanted(type, skill, who) : areOfUse;
      const bool isQuiet = row.quiet && !(made.isReady() && areSpare(*formula, who.player));
      made.recommended = !isQuiet && !waitsToRise(type, who) && isOfUse && (!isPieceOfJob(type) || fillsPlace(type, who.player));
      if (made.isReady()) {
        made.count = INT64_MAX;
        for (auto& d : made.demands)
          if (d.itemtype && !isMoney(d.itemtype)) made.count = std::min(made.count, d.have / d.need);
        if (isPieceOfJob(type)) made.count = 1;
      }
      menu.products.push_back(std::move(made));
    }
    if (!menu.products.empty()) menus.push_back(std::move(menu));
  }
}
