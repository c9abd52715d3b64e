#include "qngame/world/AI/AIModel.h"

#include "core/data/gamedata.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/Scene/SceneController.h"

static const Service<AIModel> service{Life::Game, 150};

AIModel::AIModel() { listen<&AIModel::onMap, &AIModel::onTrap, &AIModel::onSummon, &AIModel::onCorpse>(); }

void AIModel::onMap(const Event::MapChange&) {
  traps.clear();
  summons.clear();
  boss.clear();
  grub.clear();
}
void AIModel::onTrap(const Event::TrapChange& e) {
  const std::pair cell(e.cell.x, e.cell.y);
  if (e.on) {
    ++traps[cell];
    return;
  }
  const auto known = traps.find(cell);
  if (known == traps.end()) return;
  --known->second;
  if (known->second == 0) traps.erase(known);
}
void AIModel::onSummon(const Event::SummonChange& e) {
  if (e.owner != the<MainPlayData>().playerId) return;
  if (e.alive)
    summons.insert(e.kind);
  else
    summons.erase(e.kind);
}
/// `grub` has all corpses, `boss` only those that the player can still dig.
void AIModel::onCorpse(const Event::CorpseChange& e) {
  if (e.there && !e.dug)
    boss.insert(e.role_id);
  else
    boss.erase(e.role_id);
  if (e.there)
    grub[e.role_id] = {e.disappearTime, e.dug};
  else
    grub.erase(e.role_id);
}

bool AIModel::havaDSSummon() const {
  constexpr i64 dogs[] = {2, 3, 5, 6};
  return std::ranges::any_of(dogs, [this](i64 kind) { return havaSummon(kind); });
}
/// For how many more seconds the corpse lies there, not the moment when it disappears.
double AIModel::getDispearTime(i64 id) const {
  const auto corpse = grub.find(id);
  return corpse == grub.end() ? 0 : double(corpse->second.disappearTime) - the<GameData>().getCurServerTime();
}
/// Whether the corpse lies there, but the player can't dig it: they already have, or may dig no more today.
bool AIModel::isCanNotWJ(i64 id) const {
  const bool isThere = getDispearTime(id) > 0;
  const bool mayDigToday = the<MainPlayData>().setAndGetMainPlayerDigTimes() > 0;
  return isThere && (!mayDigToday || grub.at(id).dug);
}
