#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/item/Item.h"

/// What follows when something has been put on. It is told before the piece takes its place:
///   const OnWear bead{PACKAGE_TYPE_EXP_BEAD, [](Session& s) { ... }};
struct OnWear : Registered<OnWear> {
  OnWear(PackageType package, void (*before)(Session&)) : Registered(0), package(package), before(before) {}
  PackageType package;
  void (*before)(Session&);
};
