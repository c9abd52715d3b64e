#include <numeric>

#include "core/data/config.h"
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/RankBosses/RankBosses.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/WorldData.h"

namespace {
struct OfficialData {
  std::string_view name;
};

/// The page 官位擂台.
class ActSubType_55 : public ActPage<RankBosses> {
  struct Figure {
    W model;
  };
  struct {
    RowList<Figure, i64> bosses;  // one boss on each page, by its place on the ladder
    W name, times, cost, btnUp, btnGo, btnLeft, btnRight;
    AwardList awardList;
  } ui = bound();
  i64 place = 0;  // the place of the visible boss, from 1; 0 until the page shows one

 public:
  ActSubType_55() {
    ui.bosses.onDraw([this](Figure& figure, i64 n) {
      const auto row = getMonster(nth(shown().conf->list, n).monster_type);
      if (!row) return;
      const auto at = BossSystemConst::MODEL_POS(row->look);
      addModelInWidget(figure.model, row->look, {.x = float(at.x), .y = float(at.y)});
    });
    onClick<&ActSubType_55::challenge>(ui.btnGo);
    ui.btnUp->clicked = [this] {
      constexpr i64 shopOfMerit = 80000004;
      leadTo(shopOfMerit);
    };
  }

 private:
  void show(const RankBosses& now) override {
    showLadder(now);
    ui.times->setText(text("<font align=center>剩余次数：%s</font>", setTextColorExp(text("%s次", now.left), now.left > 0)));
    ui.cost->setText(text("<font align=center>再消耗<font color='#00ff55'>%s</font>钻石可获得1次挑战</font>", now.diamondsToNext));
  }
  /// Opens at the boss that the player has to beat next. Later updates leave the boss to which the player has turned.
  void showLadder(const RankBosses& now) {
    List places(now.conf->list.size());
    std::iota(places.begin(), places.end(), 1);
    ui.bosses.show(std::move(places));
    const bool hasJustOpened = !place;
    if (hasJustOpened) ui.bosses.scrollTo(size_t(now.next() - 1));
    bindPageButtons(ui.bosses, ui.btnLeft, ui.btnRight, AtEnds::Hide, [this](i64 page, i64) {
      place = page;
      showBoss();
    });
  }
  void showBoss() {
    const RankBosses& now = shown();
    const auto& boss = nth(now.conf->list, place);
    if (const auto row = getMonster(boss.monster_type)) ui.name->setText(std::string(row->name));
    ui.awardList.show(hasPlace(*now.prizes, place) ? itemsOf(nth(*now.prizes, place)) : std::vector<Item>());
    ui.btnGo->flash(now.isRed(getAct()) && place <= now.beaten + 1);
    ui.btnGo->grey = !now.canFight(place);
  }
  void challenge() {
    const auto& now = shown();
    if (const Can can = now.canFight(place); !can) return refuse(can);
    const auto recommendedRank = table<OfficialData>().find(nth(now.conf->list, place).official_level);
    if (!recommendedRank) return go();
    // This warns all players, without a look at their own rank: players can't have a rank at court yet.
    the<TipController>().showConfirm(
        this,
        {.text =
             text("<font align=center>您的官职等级低于推荐官职:<font color='#ff0000'>%s</font><br/>挑战难度极高，确定要继续挑战吗？</font>",
                  recommendedRank->name),
         .onFirst = [this] { go(); }});
  }
  void go() {
    request(ui.btnGo, place);
    closeOnArrival();
  }
};
const ActView<ActSubType_55> page;
}  // namespace
