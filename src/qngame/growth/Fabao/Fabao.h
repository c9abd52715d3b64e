#pragma once
#include "qngame/growth/Fabao/messages.h"
#include "qngame/shared/growth/PieceStep.h"

/// Magic weapons: the player wears up to five, and makes and raises each of them stage by stage. If several things are lacking, the refusal
/// names the level first, then yuanbao, then the material.
struct FabaoCraft {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"FabaoEquipeView", 100051610}}};
  static constexpr i64 places = 5;
  std::vector<PieceStep> steps;

  FabaoCraft(const Grower& who, const Kind&);
  bool operator==(const FabaoCraft&) const = default;
};

/// Refines worn magic weapons. Eleven levels of refinement make a grade.
struct FabaoRefining {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"FabaoJinglanView", 100051620}}};
  struct Piece : Step {
    Item item;
    bool operator==(const Piece&) const = default;
  };
  std::vector<Piece> steps;  // never empty: if nothing is worn, a single step with place 0

  explicit FabaoRefining(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const FabaoRefining&) const = default;
};
struct FabaoGrade {
  i64 grade = 0, star = 0;
  static constexpr FabaoGrade of(i64 level) { return level <= 0 ? FabaoGrade() : FabaoGrade{level / 11, level % 11}; }
};
std::string getlevelstr(i64 level);  // such as "中品+2"
