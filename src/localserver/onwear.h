#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Item.h"

/// Runs just before something is put on or taken off:
///   const OnWear bead{PACKAGE_TYPE_EXP_BEAD, [](Session& s) { ... }};
struct OnWear : Registered<OnWear> {
  OnWear(PackageType package, void (*before)(Session&)) : Registered(0), package(package), before(before) {}
  PackageType package;
  void (*before)(Session&);
};
