#pragma once
#include "qngame/growth/LegendTuLong/messages.h"
#include "qngame/shared/growth/PieceStep.h"

/// Dragon-slayer pieces are worn over ordinary pieces, which they are said to carry: the attributes of both count.
namespace LegendTuLongConst {
struct Part {
  i64 bagPos;
  std::string_view name;
  int lang;  // number of the text that explains the part
};
constexpr std::array<Part, 10> TL_EQUIP_FUSION_LIST{{{1, "屠龙之刃", 601},
                                                     {2, "屠龙战甲", 602},
                                                     {3, "屠龙战盔", 603},
                                                     {4, "屠龙项链", 604},
                                                     {5, "屠龙腰带", 605},
                                                     {6, "屠龙手镯", 606},
                                                     {7, "屠龙护腕", 607},
                                                     {8, "屠龙战靴", 608},
                                                     {9, "屠龙戒指", 609},
                                                     {10, "屠龙指环", 610}}};
constexpr std::array<std::string_view, 3> TL_BTN_TIT{"打造神剑", "打造神甲", "升 阶"};  // to make a weapon, to make armour, to raise either
/// The ways to the material.
constexpr i64 TL_ACCESS_ID = 10543;
/// The texts for the three numbers of a piece, in the order of splitStr().
constexpr std::array<const char*, 3> TULONG_SP_ATTR_TAB{"<font color='#cf44e8'>%s祝福：</font><font color='#1ccd39'>%s</font>",
                                                        "<font color='#cf44e8'>%s贪婪：</font><font color='#1ccd39'>%s</font>",
                                                        "<font color='#cf44e8'>%s传承：</font><font color='#1ccd39'>%s</font>"};
}  // namespace LegendTuLongConst
std::array<i64, 3> splitStr(i64 value);  // splits the value into three numbers of three digits, the last digits first

/// Whether a badge may invite the player to raise a piece of that level. Without a badge, the piece can be raised all the same.
bool checkCanUpLvel(const PlayerFacts& player, i64 position, i64 level);
constexpr PackageType dragonPackage(bool hero) { return hero ? PACKAGE_TYPE_HERO_ZSZB : PACKAGE_TYPE_EQUIP_NORMAL; }
Found<Item> wornDragon(const Grower& who, i64 place);
List getMakeablePlaces(const PlayerFacts& player);  // where the smith makes first pieces; more places after a merge of the server

struct DragonPiece : PieceStep {
  bool flashes = false;  // whether its button flashes and its entry has a badge
  bool operator==(const DragonPiece&) const = default;
};
DragonPiece stepOfFirstDragon(const Grower& who, i64 place);  // the step that makes a piece of the first level, whatever is worn
DragonPiece stepOfDragon(const Grower& who, i64 place);       // the step that raises the worn piece, or else makes the first one

/// The smith has two pages: one raises the worn pieces, the other makes first pieces.
struct DragonForge {
  struct Kind : GrowthKind {
    bool makes;
  };
  static constexpr Kind kinds[] = {{{"LegendTLUpView"}, false}, {{"LegendTLHCView"}, true}};
  static constexpr const Kind &raising = kinds[0], &making = kinds[1];
  std::vector<DragonPiece> steps;
  DragonForge(const Grower& who, const Kind& kind);
  bool operator==(const DragonForge&) const = default;
  bool isRed() const { return std::ranges::any_of(steps, &DragonPiece::flashes); }
};

/// The page of weapon and armour, with the next step of each.
struct DragonArms {
  struct Kind : GrowthKind {
    int help;  // number of the page's help text
  };
  static constexpr Kind kinds[] = {{{"LegendTuLongView"}, 496}, {{"HeroTulongView", 0, true}, 111}};
  std::vector<DragonPiece> steps;
  DragonArms(const Grower& who, const Kind& kind);
  bool operator==(const DragonArms&) const = default;
};

/// The player's page of all ten places, with the next step of each. If no such piece is worn in a place, the best one in the bag rises.
struct DragonSet {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"LegendTLsynthesis"}}};
  std::vector<DragonPiece> steps;
  DragonSet(const Grower& who, const Kind& kind);
  bool operator==(const DragonSet&) const = default;
};

/// The hero's page of all ten places, with the steps to all ten stages of each.
struct DragonStages : Chained {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"HeroLegendTLsynthesis", 0, true}}};
  std::vector<PieceStep> steps;  // `level` is 1 for the stages that the best piece for the hero has reached, worn or in the bag
  DragonStages(const Grower& who, const Kind& kind);
  bool operator==(const DragonStages&) const = default;
};
