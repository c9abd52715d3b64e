#pragma once
#include "core/data/config.h"
#include "core/net/message.h"
#include "core/run/controller.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

/// A floor of the hero tower.
struct MonsterTowerData {
  i64 level, req_type, req_value;
  std::span<const i64> prize_types, prize_nums;
};

namespace HeroTowerConst {
constexpr i64 towerMap = 436, secretMap = 437;
/// The bosses of the secret area, one on each layer.
constexpr std::array<i64, 10> X_SA_BOSS_LIST{4370001, 4370002, 4370003, 4370004, 4370005, 4370006, 4370007, 4370008, 4370009, 4370010};
constexpr i64 mostSeconds = 180;    // the time limit for a floor
constexpr i64 floorsPerLayer = 20;  // how many floors of the tower open one more layer of the secret area
constexpr i64 layers = i64(X_SA_BOSS_LIST.size());
/// Deeper bosses drop more of these essences, which raise gear. Of any other item they drop one.
constexpr std::array<i64, 3> essences{60032004, 60036101, 60036102};
constexpr i64 dropCount(i64 layer, i64 item) { return std::ranges::count(essences, item) ? layer : 1; }
}  // namespace HeroTowerConst
/// Keys of MODULE_TYPE_MONSTER_TOWER.
enum MonsterTower : int {
  TOWER_HIGHEST = 1,    // the highest floor that the player has passed
  TOWER_SECRET_USED,    // how often the player has entered the secret area today
  TOWER_SECRET_KILLED,  // the deepest layer of the secret area whose boss the player has beaten
  TOWER_SECONDS         // how many seconds the player needed for the highest floor
};

namespace s2c {
struct pick_item_mail {  // an item for which the full bag had no room
  static constexpr MsgId id{10231};
  i64 itemtype;
};
struct chall_mt_result {  // how the fight for a floor has ended
  static constexpr MsgId id{10226};
  i64 level;
  bool is_succ;
};
struct sd_secret_area_result {  // the loot of a boss in the secret area
  static constexpr MsgId id{10264};
  List item_types, item_nums;
};
}  // namespace s2c
namespace c2s {
struct enter_monster_tower {};  // begins the fight for the next floor
struct enter_mt_secret_area {   // begins the fight against the boss of a layer
  i64 layer;
};
struct sd_mt_secret_area {  // sweeps a boss that the player has beaten: its loot comes without a fight
  i64 layer;
};
struct quick_pick {};  // picks up all drops
}  // namespace c2s

/// A player's progress in the hero tower: for its pages and the server.
struct TowerProgress {
  static constexpr i64 sponsorshipForMore = 3;  // this tier of sponsorship gives one more entry into the secret area
  i64 highest = 0;                              // the highest floor that the player has passed
  i64 lastFloor = 0;                            // the floor at which the tower ends
  i64 entriesADay = 2, entriesUsed = 0;         // entries into the secret area: how many a day has, and how many were used today
  i64 beatenLayer = 0;                          // the deepest layer of the secret area whose boss the player has beaten
  explicit TowerProgress(const PlayerFacts& who);
  i64 entriesLeft() const { return std::max<i64>(entriesADay - entriesUsed, 0); }
  i64 openLayers() const { return std::min(highest / HeroTowerConst::floorsPerLayer, HeroTowerConst::layers); }
  Can canEnter(i64 layer) const;  // whether the player can enter this layer of the secret area
};
/// Whether the player meets the floor's requirement; nothing if there is no such floor.
std::optional<bool> checkLevelCanChallenge(const PlayerFacts& who, i64 floor);
Can canClimb(const PlayerFacts& who);  // whether the player can challenge the next floor

class HeroTowerController : public BaseController {
 public:
  HeroTowerController();
  void reset() override { picked.reset(); }
  using Picked = std::function<void(const List& types, const List& nums)>;
  void quick_pick(Picked done);  // picks up all drops; `done` gets the items for which the full bag had no room, if there are any

 private:
  void pick_item_mail(const s2c::pick_item_mail& m);
  void chall_mt_result(const s2c::chall_mt_result& m);
  void sd_secret_area_result(const s2c::sd_secret_area_result& m);
  void showResult(const s2c::chall_mt_result& m, std::vector<Item> awards);
  struct Picking {
    std::map<i64, i64> tally;  // how many of each item had no room
    Picked done;
    Timer over;  // runs out a second after the last of these items
  };
  std::optional<Picking> picked;
  Timer presentation;  // runs from the end of a fight until its result is shown
};
