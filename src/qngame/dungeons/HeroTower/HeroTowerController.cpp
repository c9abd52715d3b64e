#include "qngame/dungeons/HeroTower/HeroTowerController.h"

#include "core/ui/view.h"
#include "qngame/contests/Rank/RankController.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/leaving.h"

using namespace HeroTowerConst;
static const Controller<HeroTowerController> controller{195};
static constexpr i64 backToTower = 65000003;  // the number of a link

TowerProgress::TowerProgress(const PlayerFacts& who) {
  const auto& numbers = who.numbers(MODULE_TYPE_MONSTER_TOWER);
  highest = numbers[TOWER_HIGHEST];
  used = numbers[TOWER_SECRET_USED];
  killed = numbers[TOWER_SECRET_KILLED];
  top = i64(table<MonsterTowerData>().size());
  if (isSponsor(who, sponsorshipForMore)) ++maximum;
}
std::optional<bool> checkLevelCanChallenge(const PlayerFacts& who, i64 floor) {
  const auto row = table<MonsterTowerData>().find(floor);
  if (!row) return {};
  return getTargetTaskPro(who, row->req_type) >= row->req_value;
}
bool canClimb(const PlayerFacts& who) { return checkLevelCanChallenge(who, TowerProgress(who).highest + 1).value_or(false); }

/// Lit while the player can climb the next floor, or may still enter the secret area today.
static const Badges badges{[] {
  the<FactsController>().addBadge(100272000, [] {
    const TowerProgress now(myself());
    return canClimb(myself()) || (now.openLayers() > 0 && now.left() > 0);
  });
}};

HeroTowerController::HeroTowerController() {
  using Me = HeroTowerController;
  receive<&Me::pick_item_mail, &Me::chall_mt_result, &Me::sd_secret_area_result>();
}

void HeroTowerController::chall_mt_result(const s2c::chall_mt_result& m) {
  constexpr double timeToLoot = 3;
  if (m.is_succ) the<RankController>().query_my_rank_info(RANK_TYPE_MONSTER_TOWER);  // the player may have overtaken others with this floor
  presentation = after(m.is_succ ? timeToLoot : 0, [this, m] { showResult(m); });
}
void HeroTowerController::showResult(const s2c::chall_mt_result& m) {
  const auto row = table<MonsterTowerData>().find(m.level);
  if (the<MainPlayData>().mapId != towerMap || !row) return;
  the<ViewManager>().close("DeadView");
  constexpr i64 timeToRead = 60;  // seconds; after that the player is led home to hunt, even without a touch
  DungeonResult result{.success = m.is_succ,
                       .awards = itemsOf(row->prize_types, row->prize_nums),
                       .title = text("英雄塔·第%s层", m.level),
                       .exitText = "退  出",
                       .seconds = timeToRead,
                       .exitFunc = [] {
                         if (the<MainPlayData>().mapId == towerMap) send<c2s::leave_map>();
                         TransportUtil::jump(backToTower);
                       }};
  if (!m.is_succ || checkLevelCanChallenge(myself(), m.level + 1).value_or(false))
    result.nextFunc = [] { send<c2s::enter_monster_tower>(); };
  if (!m.is_succ) result.nextText = "再次挑战";
  if (m.is_succ && m.level == TowerProgress(myself()).top) {
    const i64 order = the<RankController>().getMyRankData(RANK_TYPE_MONSTER_TOWER).order;
    const auto rank = order >= 1 && order <= 10 ? text("<font color='#00ff00'>第%s名</font>", order) : "";
    result.bottom_txt = text("<font align='center' color='#e8cd80'>恭喜您%s登顶英雄塔!</font>", rank);
  }
  open(Open::DungeonResultView{std::move(result)});
}
void HeroTowerController::sd_secret_area_result(const s2c::sd_secret_area_result& m) {
  open(Open::DungeonResultView{{.awards = itemsOf(m.item_types, m.item_nums), .title = "英雄塔秘境", .exitFunc = [] {
                                  TransportUtil::jump(backToTower);
                                  the<ViewManager>().open("HeroMysteryView");
                                }}});
}

void HeroTowerController::quick_pick(Picked done) {
  picked = {{}, std::move(done), {}};
  send<c2s::quick_pick>();
}
void HeroTowerController::pick_item_mail(const s2c::pick_item_mail& m) {
  if (!picked) return;
  ++picked->tally[m.itemtype];
  picked->over = after(1, [this] {
    const auto all = std::exchange(picked, {});
    List types, nums;
    for (auto [type, num] : all->tally) {
      types.push_back(type);
      nums.push_back(num);
    }
    all->done(types, nums);
  });
}
