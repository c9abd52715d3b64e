/*
 * Lists what the open stage may bring, names the piece whose chance is raised and tells how long
 * that lasts. All of it is read anew from the row of the stage when the window is updated and when
 * the day changes; without an open stage, labels and list stay as they were.
 */
#include "core/data/time.h"
#include "core/ui/view.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/trade/Tlby/view/huntDraw.h"

namespace {
/// What the open stage may bring, and which piece is likelier now.
class TlbyZZAwardTip : public BaseView {
  struct Cell {
    W self;
  };
  struct {
    W lab_des1, lab_des2;
    RowList<Cell, Item> awardlist;
  } ui = bound();

 public:
  TlbyZZAwardTip() {
    listen<&TlbyZZAwardTip::onDay>();
    ui.awardlist.onDraw([](Cell& cell, const Item& item, size_t place) {
      const auto row = hunt().row();
      // The place counts from 0, like the preview types. The row is fetched again for each cell
      // and may be a shorter one than the list was built from, hence the check of the size.
      const bool isLikelier = row && place < row->preview_types.size() && row->preview_types[place] == row->up_item_type;
      addGloabItemToNode(cell.self, item).showState(isLikelier ? "common_up.png" : "");
    });
  }
  void updateView() {
    const auto row = hunt().row();
    if (!row) return;
    ui.lab_des1->setText(text("<font align='center'>%s限时概率提升</font>", getItemNameTxt(row->up_item_type)));
    ui.lab_des2->setText(text("<font align='center'>还剩%s</font>", Time::getRemainTime5(hunt().getTlmbOverTime())));
    ui.awardlist.show(awardsOf(row->preview_types, row->preview_nums));
  }

 private:
  void onDay(const Event::IsOtherDayChange&) { updateView(); }
};
const View<TlbyZZAwardTip> preview{{.order = UI_ORDER_TIP, .style = Style::Prop}};
}  // namespace
