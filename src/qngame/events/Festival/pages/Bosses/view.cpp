#include "core/data/time.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/events/Festival/FestivalController.h"
#include "qngame/events/Festival/pages/Bosses/BossPage.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/SceneController.h"

using Boss = FestivalBosses::Boss;

const Boss* FestivalBosses::findLastAlive() const {
  const Boss* found = nullptr;
  for (auto& boss : conf->monster_list)
    if (the<BossSystemController>().getBossRefreshTime(boss.monsterId) == BOSS_ALIVE) found = &boss;
  return found;
}

bool FestivalBosses::isQuizHour(const Act& act) {
  const Value& hours = act["dm_time"];  // only pages that show a quiz in the evening have them
  const double now = act.player->now();
  return hours && Time::getTimeStampByStr(hours[1].text()) <= now && now <= Time::getTimeStampByStr(hours[2].text());
}

/// If the player is on another map, uses the festival's teleport first and walks from there.
void BossPage::goTo(const Boss& boss) {
  auto& scene = the<SceneController>();
  if (scene.getCurMapId() == boss.mapid) {
    scene.orderToFight(boss.mapid, {boss.x, boss.y});
    return getWindow().close();
  }
  constexpr i64 festivalPlace = 25, toPlace = 1000, noNpc = 0;
  scene.onActivityTeleport(festivalPlace);
  scene.addLinkInfo({toPlace, 0, noNpc, boss.mapid, boss.x, boss.y});  // the player walks there after the teleport
  closeOnArrival();
}
/// Returns the boss whose turn it is, dead or alive, and lets the turn pass to the next. After each round, the first boss has two turns in
/// a row. This is intended.
static const Boss& takeTurn(const std::vector<Boss>& bosses) {
  auto& festivals = the<FestivalController>();
  const i64 place = festivals.getModule7FindIndex();
  const bool isRoundOver = place > std::ssize(bosses);
  if (isRoundOver) {
    festivals.setModule7FindIndex(1);
    return nth(bosses, 1);
  }
  festivals.setModule7FindIndex(place + 1);
  return nth(bosses, place);
}

/// In one festival, all drops stand in one row, for which the list has to begin further left.
void BossPage::showDrops(const std::vector<Goods>& drops) {
  constexpr i64 withOneRow = 4;
  if (getAct().festival == withOneRow) {
    constexpr float cell = 78, gap = 6, usual = 330;
    const float needed = float(drops.size()) * (cell + gap) - gap;
    ui.dropList->columns = int(std::max<size_t>(1, drops.size()));
    ui.dropList->width = std::max(usual, needed);
    ui.dropList->x = usual - ui.dropList->width;
  }
  ui.dropList.show(itemsOf(drops), {.bgPath = ""});
}
void BossPage::show(const FestivalBosses& now) {
  const Act& act = getAct();
  if (act["big_bg_path"]) ui.img1->setPictureName(std::string(act["big_bg_path"].text()));
  if (const Value& at = act["award_pos_fix"]) ui.img5->setPosition(float(at[1].number()), float(at[2].number()));
  showDrops(now.drops);
  const Value& off = act["model_pos_fix"];
  if (const auto monster = getMonster(now.conf->monster_type))
    addModelInWidget(ui.modelNode, monster->look,
                     {.x = float(off[1].number(0)), .y = float(off[2].number(0)), .scale = off[3] ? float(off[3].fraction()) : 1});
}
void BossPage::challenge(std::string textWithoutBoss) {
  const Boss* alive = shown().findLastAlive();
  if (!alive) return refuse(std::move(textWithoutBoss));
  const bool visitsInTurn = getAct()["need_find_by_index"].truth();  // then the player may be led to a dead boss whose turn it is
  goTo(visitsInTurn ? takeTurn(shown().conf->monster_list) : *alive);
}

namespace {
/// The page 灯灵来袭.
class FestivalType07 : public BossPage {
  struct {
    W btn_tiaozhan;
  } ui = bound();

 public:
  FestivalType07() {
    ui.btn_tiaozhan->clicked = [this] { challenge(std::string(getAct()["unborn_tip_str"].text("BOSS尚未出现"))); };
  }

 private:
  void show(const FestivalBosses& now) override {
    BossPage::show(now);
    const bool isOut = now.findLastAlive();
    ui.btn_tiaozhan->grey = !isOut;
    ui.btn_tiaozhan->flash(isOut);
  }
};
const ActView<FestivalType07> hunt;
}  // namespace
