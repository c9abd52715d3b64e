#pragma once
#include <set>

#include "core/run/controller.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/messages.h"

/// What auto-battle remembers of the player's surroundings, as the scene tells it: traps, the player's summons, corpses to dig. It begins
/// anew on each map.
class AIModel : public Owner {
 public:
  AIModel();
  bool havaTrap(MapCell cell) const { return traps.contains({cell.x, cell.y}); }
  bool havaSummon(i64 kind) const { return summons.contains(kind); }
  bool havaDSSummon() const;  // whether a taoist's summoned dog is there

  i64 getBoss() const { return boss.empty() ? 0 : *boss.begin(); }  // a corpse to dig, 0: none
  void deleteBoss(i64 id) { boss.erase(id); }
  double getDispearTime(i64 id) const;  // seconds that a corpse still lies there
  bool isCanNotWJ(i64 id) const;        // the corpse is there, but this player can't dig it, or has done so

 private:
  void onMap(const Event::MapChange&);
  void onTrap(const Event::TrapChange& e);
  void onSummon(const Event::SummonChange& e);
  void onCorpse(const Event::CorpseChange& e);
  struct Corpse {
    i64 disappearTime = 0;
    bool dug = false;
  };
  std::map<std::pair<i64, i64>, int> traps;  // how many there are on each cell
  std::set<i64> summons;                     // kinds of summons that the player has
  std::set<i64> boss;                        // corpses to dig
  std::map<i64, Corpse> grub;                // all corpses, also those that are dug
};
