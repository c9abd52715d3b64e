/*
 * A popup for the skill of one art: it shows the book that the skill needs and uses one on a
 * click. Nothing is marked active here. The skill shows as active once the module value of the
 * line has changed, and the popup redraws on that event and when the items change.
 */
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/growth/JueXue/JueXueController.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// Activates the skill of a line, which then stays active.
class JueXueSkillView : public BaseView {
  struct {
    W bg, title, book, desc, need, btn;
  } ui = bound();

 public:
  JueXueSkillView() {
    listen<&JueXueSkillView::onModule, &JueXueSkillView::onItems>();
    onClick<&JueXueSkillView::activate>(ui.btn);
  }
  void updateView(const Open::JueXueSkillView& how) {
    constexpr i64 lastWithSkill = 3;
    line = within(how.line, 1, lastWithSkill);
    refresh();
  }

 private:
  i64 item() const { return JueXueConst::JXSKILL_REQ_ITEM(line); }
  void refresh() {
    const bool active = the<JueXueController>().isActiveJueXueSkill(line);
    ui.bg->setPictureName(text("juexue_skill_bg%s.png", line));
    ui.title->setText(text("%s绝技", nth(JueXueConst::JUEXUENAME, line)));
    ui.title->lettering = text("ui/title/juexue_skill%s.png", line);
    addGloabItemToNode(ui.book, {.item_type = item()});
    // Grey means that the book is still needed and missing; an active skill keeps its colours
    // without a book.
    ui.book->grey = !active && !the<BagController>().getItemCount(item());
    ui.desc->setText(getItemDesc(item()));
    ui.desc->lettering = text("juexue_skill_des%s.png", line);
    ui.need->setText(
        text("需要道具: %s", setTextColorExp(text("%s*1", getItemName(item())), the<BagController>().getItemCount(item()) > 0)));
    ui.need->setVisible(!active);
    ui.btn->setText(active ? "已激活" : "永久激活");
    // Once the skill is active, the button can't spend another book.
    ui.btn->setEnabled(!active);
    ui.btn->flash(canActivateSkill(myself(), line));
  }
  void activate() {
    const auto items = the<BagController>().getItemDataByTypeId(item());
    // Read before close(), as are the items, so that the rest doesn't depend on the state of a
    // closed view.
    const i64 wanted = item();
    close();
    if (items.empty()) return refuse(wanted);
    constexpr i64 oneUnannounced = 0;  // uses one book, whose use the client announces by itself
    // The effect plays only if useItem() reports success.
    if (the<BagController>().useItem(items.front(), oneUnannounced)) the<TipController>().showUserItemEffect(wanted, 1);
  }
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type == MODULE_TYPE_GOD_WEAPON) refresh();
  }
  void onItems(const Event::UpdateItemEnd&) { refresh(); }
  i64 line = 1;
};
const View<JueXueSkillView> view{{.style = Style::Prop}};
}  // namespace
