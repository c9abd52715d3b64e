#pragma once
#include "qngame/shared/growth/PieceStep.h"

/// Six souls that the player makes and then raises. Their levels are limited by god power.
struct GodSouls {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"PanGuShenHunChildView_2", 100622000}}};
  std::vector<PieceStep> steps;
  GodSouls(const Grower& who, const Kind&);
  bool operator==(const GodSouls&) const = default;
};
constexpr std::array<std::string_view, 6> godSoulPlaces{"东", "西", "南", "北", "天", "地"};
