#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Item.h"

/// What follows when something is put on or taken off. It is called just before the piece changes its place:
///   const OnWear bead{PACKAGE_TYPE_EXP_BEAD, [](Session& s) { ... }};
struct OnWear : Registered<OnWear> {
  OnWear(PackageType package, void (*before)(Session&)) : Registered(0), package(package), before(before) {}
  PackageType package;
  void (*before)(Session&);
};
