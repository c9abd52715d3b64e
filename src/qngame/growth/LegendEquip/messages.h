#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/Item.h"

constexpr HudButton BUTTON_SHENZHUANG{9};
namespace c2s {
struct up_god_equip_star {  // raises a worn god weapon or armour by a star, or after the fifth star to the next tier
  i64 package_type, item_id;
};
}  // namespace c2s

/// Somebody's hot-blood pieces, which are god weapon, god armour and the like. Without `pieces`, they are the player's own.
struct HotBloodPieces {
  std::optional<Package> pieces{};
  Wearer wearer{};  // the player, unless a job is set
  i64 playerId = 0;
};
namespace Open {
struct ReXueEquipSuit {  // shows what the suits of hot-blood pieces or of military ranks give
  struct RankSuit {
    i64 suit = 0;
    std::string attributes{};
  };
  i64 suit_type = 1;  // a kind of suit, or a number that stands for several kinds
  HotBloodPieces of{};
  std::vector<RankSuit> ranks{};
};
struct LZLegendSkillView {  // shows the skill of god weapon and god armour
  HotBloodPieces of{};
};
struct LZSkillEffectView {  // shows one effect above everything else
  i64 effect = 99860;
  int x = 0, y = 0;
  std::function<void()> onEnd{};
};
struct ShowLZSZRoleView {  // shows the player or the hero in a new piece
  i64 item_type = 0;
  bool hero = false;
};
}  // namespace Open
