#include "core/data/config.h"
#include "core/ui/format.h"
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

class ActSubType_55 : public ActPage<RankBosses> {
  struct {
    W model, name, times, cost, btnGo, btnLeft, btnRight;
    AwardList awardList;
  } ui = bound();
  i64 place = 0;

 public:
  ActSubType_55() {
    onClick<&ActSubType_55::turn>(ui.btnLeft, -1);
    onClick<&ActSubType_55::turn>(ui.btnRight, 1);
    onClick<&ActSubType_55::challenge>(ui.btnGo);
  }

 private:
  i64 count() const { return std::ssize(shown().conf->list); }
  void show(const RankBosses& now) override {
    if (!place) place = now.next();
    const auto& boss = nth(now.conf->list, place);
    if (const auto row = getMonster(boss.monster_type)) {
      addModelInWidget(ui.model, row->look);
      ui.name->setText(std::string(row->name));
    }
    ui.awardList.show(itemsOf(boss.award));
    ui.times->setText(text("<font align=center>剩余次数：%s</font>", setTextColorExp(text("%s次", now.left), now.left > 0)));
    ui.cost->setText(text("<font align=center>再消耗<font color='#00ff55'>%s</font>钻石可获得1次挑战</font>", now.missing));
    ui.btnLeft->setVisible(place > 1);
    ui.btnRight->setVisible(place < count());
    ui.btnGo->flash(now.isRed(getAct()) && place <= now.beaten + 1);
  }
  void turn(int by) {
    place = std::clamp<i64>(place + by, 1, count());
    show(shown());
  }
  void challenge() {
    const auto& now = shown();
    if (const Can can = now.canFight(place); !can) return refuse(can);
    const auto rank = table<OfficialData>().find(nth(now.conf->list, place).official_level);
    if (!rank) return go();
    the<TipController>().showConfirm(  // nobody has a rank at court yet
        {.text =
             text("<font align=center>您的官职等级低于推荐官职:<font color='#ff0000'>%s</font><br/>挑战难度极高，确定要继续挑战吗？</font>",
                  rank->name),
         .onFirst = guard([this] { go(); })});
  }
  void go() {
    request(ui.btnGo, place);
    closeOnArrival();
  }
};
const ActView<ActSubType_55> page;
}  // namespace
