/*
 * Shows a list of treasures beside the details of the chosen one, and lets the player wake it or
 * raise its level. A click in the list chooses a place, show() then fills both the list and the
 * details, and the button leads to raise(). Sleeping treasures are listed too, in grey.
 */
#include "core/ui/format.h"
#include "qngame/growth/Fabao/Lingbao.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemData.h"

namespace {
class LingbaoView : public GrowthPage<Lingbao> {
  using Treasure = Lingbao::Treasure;
  struct Row {
    W self, icon, name, level, select;
  };
  struct {
    RowList<Row, Treasure> list;
    AttributeRows now, next;
    W figure, name, level, price, btnUp, arrow;
  } ui = bound();

 public:
  LingbaoView() {
    raisesBy(ui.btnUp);
    ui.list.onClick([this](const Treasure& each) { choose(each.place); });
    ui.list.onDraw([this](Row& row, const Treasure& each) {
      row.icon->loop(int(each.look));
      constexpr float side = 76;
      // A layout width of 304 gives 76 / 304 = 0.25.
      row.icon->scale = side / row.icon->width;  // the layout's size is right for drawing the whole figure, but too large for the list
      row.icon->grey = !each.isAwake;
      row.self->redDot = each.invites();
      row.name->setText(std::string(each.name));
      row.level->setText(levelOf(each));
      row.select->setVisible(each.place == getStep().place);
    });
  }

 private:
  static std::string levelOf(const Treasure& each) { return each.isAwake ? text("%s级", each.level) : "未激活"; }
  void show(const Lingbao& now, const Treasure& chosen) override {
    ui.list.show(now.steps);
    ui.list.redraw();  // the mark of the chosen one may have moved
    ui.figure->loop(int(chosen.look));
    ui.figure->grey = !chosen.isAwake;
    ui.name->setText(std::string(chosen.name));
    ui.level->setText(levelOf(chosen));
    const int job = int(the<MainPlayData>().job);
    ui.now.showNow(chosen, job);
    ui.next.show(chosen.nextAttrId, job);
    // Without a next attrId there is nothing for the arrow to point to.
    ui.arrow->setVisible(chosen.nextAttrId);
    ui.price->setText(priceOf(chosen));
    ui.btnUp->setEnabled(!chosen.top);
    ui.btnUp->setText(buttonOf(chosen));
  }
  static std::string buttonOf(const Treasure& chosen) {
    if (chosen.top) return "已满级";
    return chosen.isAwake ? "升  级" : "激  活";
  }
  // Names the cost, or the price if there is no cost, when the step is possible or when this very
  // demand is not met. If the demand is met but something else forbids the step, the reason is
  // shown instead. A possible step without any demand gives an empty text.
  static std::string priceOf(const Treasure& chosen) {
    if (chosen.top) return "";
    const Can can = chosen.can();
    const auto& cost = chosen.cost().need ? chosen.cost() : chosen.price();
    if (cost.need && (can || !cost.met())) return text("消耗：%s %s", getItemNameTxt(cost.itemtype), cost.text());
    return can ? "" : can.why;
  }
  // Waking and raising send the same request; only the button's caption differs.
  void raise(const Treasure& chosen) override { send<c2s::up_lingbao>(chosen.place); }
};
const GrowthPages<LingbaoView> pages;
}  // namespace
