/*
 * Lets players wake and raise their treasures for the price in the matching step, and hands out an
 * artifact for the first boss of a day.
 */
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/steps.h"
#include "qngame/growth/Fabao/Lingbao.h"

namespace {
const KeptNumbers numbers{MODULE_TYPE_LINGBAO};
const Answer<c2s::up_lingbao> up{[](Session& s, const c2s::up_lingbao& m) {
  const ServerPlayer player(s);
  if (!payStep(s, Lingbao({player}).steps, m.place)) return;
  // The same raise wakes an artifact, from 0 to 1, and lifts its level later.
  numbers.raise(s, m.place);
  updateAttributes(s);
}};
const GivesAttributes power{[](Session& s, bool hero) {
  List ids;
  if (!hero)
    for (auto& each : Lingbao({ServerPlayer(s)}).steps) ids.push_back(each.attrId);
  return ids;
}};
/// The first boss of a day leaves an artifact.
const OnKill found{[](Session& s, i64 monster) {
  const ServerPlayer player(s);
  if (!isBoss(monster) || numbers.get(s, LINGBAO_FOUND) == player.today()) return;
  const i64 artifact = nextArtifactFor(player);
  if (!artifact) return;
  // The day is marked only when there is an artifact to give.
  numbers.set(s, LINGBAO_FOUND, player.today());
  Belongings(s).give(artifact);
}};
}  // namespace
