#pragma once
#include "core/data/config.h"
#include "core/net/message.h"
#include "core/run/controller.h"
#include "qngame/shared/character/PlayerFacts.h"

struct MonsterTowerData {
  i64 level, req_type, req_value;
  std::span<const i64> prize_types, prize_nums;
};

namespace HeroTowerConst {
constexpr i64 towerMap = 436, secretMap = 437;
constexpr std::array<i64, 10> X_SA_BOSS_LIST{4370001, 4370002, 4370003, 4370004, 4370005, 4370006, 4370007, 4370008, 4370009, 4370010};
constexpr i64 mostSeconds = 180;  // the time limit for a floor
constexpr i64 floorsPerLayer = 20, layers = i64(X_SA_BOSS_LIST.size());
/// Deeper bosses leave more of these essences, which raise gear. Of any other item they leave one.
constexpr std::array<i64, 3> essences{60032004, 60036101, 60036102};
constexpr i64 leftBy(i64 layer, i64 item) { return std::ranges::count(essences, item) ? layer : 1; }
}  // namespace HeroTowerConst
/// Keys of MODULE_TYPE_MONSTER_TOWER.
enum MonsterTower : int {
  TOWER_HIGHEST = 1,
  TOWER_SECRET_USED,
  TOWER_SECRET_KILLED,
  TOWER_SECONDS  // how many seconds the player needed for the highest floor
};

namespace s2c {
struct pick_item_mail {  // an item for which the full bag had no room
  static constexpr MsgId id{10231};
  i64 itemtype;
};
struct chall_mt_result {
  static constexpr MsgId id{10226};
  i64 level;
  bool is_succ;
};
struct sd_secret_area_result {
  static constexpr MsgId id{10264};
  List item_types, item_nums;
};
}  // namespace s2c
namespace c2s {
struct enter_monster_tower {};
struct enter_mt_secret_area {
  i64 layer;
};
struct sd_mt_secret_area {
  i64 layer;
};
struct quick_pick {};
}  // namespace c2s

/// A player's progress in the hero tower: for its pages and the server.
struct TowerProgress {
  static constexpr i64 sponsorshipForMore = 3;  // this tier of sponsorship gives one more entry into the secret area
  i64 highest = 0, top = 0, used = 0, maximum = 2, killed = 0;
  explicit TowerProgress(const PlayerFacts& who);
  i64 left() const { return std::max<i64>(maximum - used, 0); }
  i64 openLayers() const { return std::min(highest / HeroTowerConst::floorsPerLayer, HeroTowerConst::layers); }
};
/// Whether the player meets the floor's requirement; nothing if there is no such floor.
std::optional<bool> checkLevelCanChallenge(const PlayerFacts& who, i64 floor);
bool canClimb(const PlayerFacts& who);  // whether the player can challenge the next floor

class HeroTowerController : public BaseController {
 public:
  HeroTowerController();
  void reset() override { picked.reset(); }
  using Picked = std::function<void(const List& types, const List& nums)>;
  void quick_pick(Picked done);  // picks up all drops; then calls `done` with the items for which the full bag had no room

 private:
  void pick_item_mail(const s2c::pick_item_mail& m);
  void chall_mt_result(const s2c::chall_mt_result& m);
  void sd_secret_area_result(const s2c::sd_secret_area_result& m);
  void showResult(const s2c::chall_mt_result& m);
  struct Picking {
    std::map<i64, i64> tally;
    Picked done;
    Timer over;
  };
  std::optional<Picking> picked;
  Timer presentation;
};
