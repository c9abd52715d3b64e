/*
 * Lists the links that lead to an item and follows the one the player touches. updateView keeps
 * the links whose row exists and whose target may be shown, then sizes the list and places the
 * window beside the caller's widget. A touch goes to go, which closes this window, runs the
 * caller's callback and jumps.
 */
#include "core/config.h"
#include "core/view.h"
#include "qngame/services/ItemData.h"
#include "qngame/services/TransportUtil.h"
#include "qngame/services/tipViews.h"
#include "qngame/services/view/beside.h"
#include "qngame/services/view/fittedArea.h"

namespace {
struct BottomData {
  std::span<const i64> link_id;
};

/// The ways to get something, as far as they are open.
class GetWayView : public BaseView {
  struct Way {
    W icon, lab;
  };
  struct {
    W title, icon, none;
    RowList<Way, i64> ways;
  } ui = bound();
  // Must stay below ui, since members are built in order and this one uses ui.ways.
  FittedArea fitted{root(), *ui.ways.operator->()};

 public:
  void updateView(const Open::GetWayView& how) {
    beside = how.beside;
    ui.title->setText(how.title);
    ui.icon->setVisible(how.item_type);
    ui.icon->setPictureName(how.item_type ? getItemIcon(how.item_type) : "");
    ui.ways.onDraw([](Way& way, i64 link) {
      // Needs no test, as openLinks has dropped links without a row.
      const auto row = TransportUtil::linkOf(link);
      way.icon->setPictureName(std::string(row->icon));
      way.lab->setText(std::string(row->name));
    });
    ui.ways.onClick([this](i64 link) { go(link); });
    const auto links = openLinks(how.ways);
    ui.none->setVisible(links.empty());
    ui.ways.show(links);
    constexpr float row = 60;
    // Three links make 180.
    fitted.fit(row * float(links.size()));
    standBeside(root(), beside.parent, beside.offx, beside.offy);
  }

 private:
  // An unknown number gives an empty list, and the window then shows its "none" text.
  static List openLinks(i64 ways) {
    List open;
    if (const auto row = table<BottomData>().find(ways))
      for (i64 link : row->link_id)
        if (const auto to = TransportUtil::linkOf(link); to && TransportUtil::checkCanShowGetWay(to->jump_id)) open.push_back(link);
    return open;
  }
  static std::vector<std::string_view> windows() {
    std::vector<std::string_view> open;
    for (auto& [name, row] : the<ViewManager>().all())
      if (!row->sys_id.empty() && the<ViewManager>().isOpened(name)) open.push_back(name);
    return open;
  }
  void go(i64 link) {
    // Copied before close(), so the call does not depend on what closing does to this view.
    const auto call = beside.callFunc;
    close();
    const auto before = windows();
    if (call) call();  // as a rule the window that we stood beside closes
    // Windows that were open before the callback and are gone after it are remembered for going
    // back. This comes before the jump, so windows closed by the jump itself are not counted.
    for (auto name : before)
      if (!the<ViewManager>().isOpened(name)) the<TipController>().rememberBackWin(name);
    TransportUtil::jump(link);
  }
  JumpTip beside;
};
const View<GetWayView> view{{.order = UI_ORDER_TIP + 2, .style = Style::Prop}};
}  // namespace
