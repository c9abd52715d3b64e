#pragma once
#include "qngame/growth/Hero/Ride.h"
#include "qngame/shared/growth/PieceStep.h"

/// The pieces that mounts and wings wear: the page makes a piece for each empty place, and then raises the worn ones. Pieces of the combo
/// set can only be raised here.
struct AssistPieces {
  /// The title of the window that shows the ways to a missing material.
  enum LackTitle : bool { GeneralWords, NameOfMaterial };
  struct Kind : GrowthKind {
    const RideKind* ride;  // null for the combo set
    i64 help, sources;
    LackTitle lackTitle;
  };
  static constexpr Kind kinds[] = {
      {{"HeroHorseEquipView", 100042700, OfHero}, &rides[HeroMount], 440, 10232, GeneralWords},
      {{"HeroWingEquipView", 100042600, OfHero}, &rides[HeroWings], 441, 10233, GeneralWords},
      {{"MountSynthesis", 100041600}, &rides[RoleMount], 507, 10232, NameOfMaterial},
      {{"WingSynthesis", 100041500}, &rides[RoleWings], 508, 10233, NameOfMaterial},
      {{"WingSynthesis2", 0, OfHero}, &rides[HeroWings], 514, 10233, NameOfMaterial},
      {{"HjSynthesis"}, nullptr, 519, 10451, NameOfMaterial},
  };
  static constexpr i64 comboPlaces = 10;
  struct Piece : PieceStep {
    std::string opens{};  // what opens the place, such as "英雄翅膀2阶"
    bool isOpen = true;
    bool operator==(const Piece&) const = default;
  };
  std::vector<Piece> steps;  // never empty: if no piece of the combo set can rise, a single step with place 0 says why
  i64 full = 0;              // how many pieces of the combo set are at their top and so not listed
  AssistPieces(const Grower& who, const Kind& kind);
  bool operator==(const AssistPieces&) const = default;

 private:
  void addOfRide(const Grower& who, const RideKind& ride);
  void addOfComboSet(const Grower& who);
};
