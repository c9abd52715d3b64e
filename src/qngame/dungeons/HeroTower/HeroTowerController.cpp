#include "qngame/dungeons/HeroTower/HeroTowerController.h"

#include "core/ui/view.h"
#include "qngame/contests/Rank/RankController.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/leaving.h"

using namespace HeroTowerConst;
static const Controller<HeroTowerController> controller{195};
static constexpr i64 backToTower = 65000003;  // a link that opens the tower's page

TowerProgress::TowerProgress(const PlayerFacts& who) {
  const auto& numbers = who.numbers(MODULE_TYPE_MONSTER_TOWER);
  highest = numbers[TOWER_HIGHEST];
  entriesUsed = numbers[TOWER_SECRET_USED];
  beatenLayer = numbers[TOWER_SECRET_KILLED];
  lastFloor = i64(table<MonsterTowerData>().size());
  if (isSponsor(who, sponsorshipForMore)) ++entriesADay;
}
Can TowerProgress::canEnter(i64 layer) const {
  if (!entriesLeft()) return "次数不足";
  return layer >= 1 && layer <= openLayers() ? Can() : text("通关英雄塔%s层可挑战", HeroTowerConst::floorsPerLayer * layer);
}
std::optional<bool> checkLevelCanChallenge(const PlayerFacts& who, i64 floor) {
  const auto row = table<MonsterTowerData>().find(floor);
  if (!row) return {};
  return getTargetTaskPro(who, row->req_type) >= row->req_value;
}
Can canClimb(const PlayerFacts& who) {
  return checkLevelCanChallenge(who, TowerProgress(who).highest + 1).value_or(false) ? Can() : "不满足挑战条件";
}

/// Lit while the player can climb the next floor, or may still enter the secret area today.
static const Badges badges{[] {
  the<FactsController>().addBadge(100272000, [] {
    const TowerProgress now(myself());
    const bool canEnterSecretArea = now.openLayers() > 0 && now.entriesLeft() > 0;
    return canClimb(myself()) || canEnterSecretArea;
  });
}};

HeroTowerController::HeroTowerController() {
  using Me = HeroTowerController;
  receive<&Me::pick_item_mail, &Me::chall_mt_result, &Me::sd_secret_area_result>();
}

void HeroTowerController::chall_mt_result(const s2c::chall_mt_result& m) {
  constexpr double timeToLoot = 3;
  if (m.is_succ) the<RankController>().query_my_rank_info(RANK_TYPE_MONSTER_TOWER);  // the player may have overtaken others with this floor
  const auto row = table<MonsterTowerData>().find(m.level);
  if (!row) return;
  // Computed before the player gets them: the experience among them may raise the player's level, on which they depend.
  const auto awards = awardsOf(row->prize_types, row->prize_nums);
  presentation = after(m.is_succ ? timeToLoot : 0, [this, m, awards] { showResult(m, awards); });
}
/// Congratulates a player who has passed the last floor. Also names their place if they are among the first ten.
static std::string congratulation() {
  const i64 place = the<RankController>().getMyRankData(RANK_TYPE_MONSTER_TOWER).order;
  const auto rank = place >= 1 && place <= 10 ? text("<font color='#00ff00'>第%s名</font>", place) : "";
  return text("<font align='center' color='#e8cd80'>恭喜您%s登顶英雄塔!</font>", rank);
}
void HeroTowerController::showResult(const s2c::chall_mt_result& m, std::vector<Item> awards) {
  const bool hasLeft = the<MainPlayData>().mapId != towerMap;
  if (hasLeft) return;
  the<ViewManager>().close("DeadView");  // after a defeat, the result takes its place
  constexpr i64 timeToRead = 60;         // seconds; then the window closes by itself, and the player leaves the tower
  DungeonResult result{.success = m.is_succ,
                       .awards = std::move(awards),  // after a defeat, they are shown as missed
                       .title = text("英雄塔·第%s层", m.level),
                       .exitText = "退  出",
                       .outcomePicture = m.is_succ ? "fr_text_4.png" : "zhuansheng_img4.png",
                       .seconds = timeToRead,
                       .exitFunc = [] {
                         if (the<MainPlayData>().mapId == towerMap) send<c2s::leave_map>();
                         TransportUtil::jump(backToTower);
                       }};
  const bool canFightOn = !m.is_succ || checkLevelCanChallenge(myself(), m.level + 1).value_or(false);
  if (canFightOn) result.nextFunc = [] { send<c2s::enter_monster_tower>(); };
  if (!m.is_succ) result.nextText = "再次挑战";
  if (m.is_succ && m.level == TowerProgress(myself()).lastFloor) result.bottom_txt = congratulation();
  open(Open::DungeonResultView{std::move(result)});
}
void HeroTowerController::sd_secret_area_result(const s2c::sd_secret_area_result& m) {
  open(Open::DungeonResultView{{.awards = asListed(m.item_types, m.item_nums),
                                .title = "英雄塔秘境",
                                .outcomePicture = "fr_text_1.png",
                                .exitPicture = "fr_lqjl.png",
                                .exitFunc = [] {
                                  TransportUtil::jump(backToTower);
                                  the<ViewManager>().open("HeroMysteryView");
                                }}});
}

void HeroTowerController::quick_pick(Picked done) {
  picked.emplace().done = std::move(done);
  send<c2s::quick_pick>();
}
void HeroTowerController::pick_item_mail(const s2c::pick_item_mail& m) {
  if (!picked) return;
  ++picked->tally[m.itemtype];
  picked->over = after(1, [this] {  // each further item restarts the timer, so that all are reported together
    const auto picking = std::exchange(picked, {});
    List types, nums;
    for (auto [type, num] : picking->tally) {
      types.push_back(type);
      nums.push_back(num);
    }
    picking->done(types, nums);
  });
}
