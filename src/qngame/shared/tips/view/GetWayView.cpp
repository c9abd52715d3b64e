#include "core/data/config.h"
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/FittedArea.h"
#include "qngame/shared/tips/view/beside.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/ways.h"

namespace {
/// The ways to get something, as far as they are open.
class GetWayView : public BaseView {
  struct Way {
    W icon, lab;
  };
  struct {
    W title, name, icon, none;
    RowList<Way, i64> ways;
  } ui = bound();
  FittedArea fitted{root(), *ui.ways};

 public:
  GetWayView() {
    ui.ways.onDraw([](Way& way, i64 link) { draw(way, link); });
    ui.ways.onClick([this](i64 link) { go(link); });
  }
  void updateView(const Open::GetWayView& how) {
    beside = how.beside;
    item = how.item_type;
    ui.title->setText(how.title);
    const bool isMissingInTitle = item && how.title.find(getItemName(item)) == std::string::npos;
    ui.name->setVisible(isMissingInTitle);
    ui.name->setText(getItemNameTxt(item));
    ui.icon->setVisible(item);
    ui.icon->setPictureName(item ? getItemIcon(item) : "");
    showWays(how.ways);
    standBeside(root(), beside.parent, beside.offx, beside.offy);
  }

 private:
  void showWays(i64 ways) {
    List links = TransportUtil::openLinks(ways, sought());
    if (the<BagController>().getQuickBuy(item).left) links.insert(links.begin(), quickBuy);
    if (the<BagController>().getItemCount(item, PACKAGE_TYPE_BOSS_PRIZE_STORAGE)) links.insert(links.begin(), store);
    if (the<BagController>().getItemCount(item, PACKAGE_TYPE_EXP_BEAD)) links.insert(links.begin(), worn);
    const std::string later = TransportUtil::whenLinksOpen(ways);
    ui.none->setVisible(links.empty());
    ui.none->setText(later.empty() ? "暂无获取途径" : later);
    ui.ways.show(links);
    constexpr float row = 60;
    fitted.fit(row * float(links.size()));
  }
  /// Three ways that are no links. quickBuy: the quick purchase; store: the storage where the item waits for room in the bag; worn: taking
  /// off the experience bead, since the workshop only improves one in the bag.
  static constexpr i64 quickBuy = 0, store = -1, worn = -2;
  static void draw(Way& way, i64 link) {
    if (link == quickBuy) {
      way.icon->setPictureName("common_diamond.png");
      return way.lab->setText("快捷购买");
    }
    if (link == store) {
      way.icon->setPictureName("main_icon_背包.png");
      return way.lab->setText("从BOSS奖励中取出");
    }
    if (link == worn) {
      way.icon->setPictureName("main_icon_角色.png");
      return way.lab->setText("卸下佩戴中的灵珠");
    }
    const auto row = TransportUtil::linkOf(link);
    way.icon->setPictureName(std::string(row->icon));
    way.lab->setText(std::string(row->name));
  }
  static std::vector<std::string_view> namesOfOpenWindows() {
    std::vector<std::string_view> open;
    for (auto& [name, row] : the<ViewManager>().all())
      if (!row->sys_id.empty() && the<ViewManager>().isOpened(name)) open.push_back(name);
    return open;
  }
  /// Closes tips and lists that would stand in front of the window to which the way leads. A window without a button to close it stays: it
  /// waits for an answer.
  static void closeWhatCoversWindows() {
    for (auto* top : std::vector(the<ViewManager>().getTopViews())) {  // a copy, since close() changes the list
      const auto& row = top->getRow();
      const bool covers = row.isModal() && row.order >= UI_ORDER_FRAME_CHILD;
      if (covers && (row.style == Style::Prop || closeButton(top->root()))) top->close();
    }
  }
  static void takeBeadOff() {
    constexpr i64 onlyPlace = 1;
    if (const auto bead = the<BagController>().getHasWearEquipByPos(onlyPlace, PACKAGE_TYPE_EXP_BEAD))
      the<BagController>().equipPutOff(*bead);
  }
  void go(i64 link) {
    const auto call = beside.callFunc;
    close();
    if (link == quickBuy) return the<TipController>().showQuickBuyTips(item, 1);
    if (link == store) {
      the<ViewManager>().open("BossEqAwardCKView");
      return;
    }
    if (link == worn) return takeBeadOff();
    const auto before = namesOfOpenWindows();
    if (call) call();  // mostly closes the window beside which this list stood
    closeWhatCoversWindows();
    if (TransportUtil::jump(link) && sought()) dispatch(Event::WayTaken{sought()});
    for (auto name : before)  // a window that the jump has closed comes back later
      if (!the<ViewManager>().isOpened(name)) the<TipController>().rememberBackWin(name);
  }
  /// What the mall must have. A page that raises a piece needs the material for it, not another such piece.
  i64 sought() const { return beside.material ? beside.material : item; }
  JumpTip beside;
  i64 item = 0;
};
const View<GetWayView> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::GetWayView{.title = "强化石不足", .item_type = 60020001}};
}  // namespace
