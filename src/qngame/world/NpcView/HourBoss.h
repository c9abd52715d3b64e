#pragma once
#include "base/base.h"

class PlayerFacts;

/// A boss who waits at one of the town's gatekeepers at fixed hours. Each player fights it alone, and beats it once each time.
struct HourBoss {
  enum Kind { OfPurgatory, OfForbiddenLand, OfMergedServers };
  i64 event;  // the id of its row in ActivityShowData, not the liveness_id
  i64 keeper;
  Kind kind;
  i64 monster(const PlayerFacts& who) const;  // which boss it is depends on the merges of the server
};
constexpr i64 keeperOfPurgatory = 10321, keeperOfForbiddenLand = 10322;
constexpr HourBoss hourBosses[] = {
    {71, keeperOfPurgatory, HourBoss::OfPurgatory},     {72, keeperOfPurgatory, HourBoss::OfPurgatory},
    {73, keeperOfPurgatory, HourBoss::OfPurgatory},     {75, keeperOfForbiddenLand, HourBoss::OfForbiddenLand},
    {76, keeperOfPurgatory, HourBoss::OfMergedServers}, {77, keeperOfPurgatory, HourBoss::OfMergedServers},
    {78, keeperOfPurgatory, HourBoss::OfMergedServers}};
