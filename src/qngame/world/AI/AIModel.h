#pragma once
#include <set>

#include "core/run/controller.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/messages.h"

/// The surroundings of the player as auto-battle needs them: traps, the player's summons, corpses to dig. They are cleared on each new map.
class AIModel : public Owner {
 public:
  AIModel();
  bool havaTrap(MapCell cell) const { return traps.contains({cell.x, cell.y}); }
  bool havaSummon(i64 kind) const { return summons.contains(kind); }
  bool havaDSSummon() const;  // whether a taoist's summoned dog is there

  i64 getBoss() const { return boss.empty() ? 0 : *boss.begin(); }  // a corpse that the player can dig; 0: none
  void deleteBoss(i64 id) { boss.erase(id); }
  double getDispearTime(i64 id) const;  // how many more seconds a corpse lies there
  bool isCanNotWJ(i64 id) const;  // whether the corpse is there but can't be dug by this player, perhaps because they have already done so

 private:
  void onMap(const Event::MapChange&);
  void onTrap(const Event::TrapChange& e);
  void onSummon(const Event::SummonChange& e);
  void onCorpse(const Event::CorpseChange& e);
  struct Corpse {
    i64 disappearTime = 0;
    bool dug = false;
  };
  std::map<std::pair<i64, i64>, int> traps;  // how many traps each cell has
  std::set<i64> summons;                     // the kinds of summons that the player has now
  std::set<i64> boss;                        // corpses that the player can dig
  std::map<i64, Corpse> grub;                // all corpses, including those that were dug
};
