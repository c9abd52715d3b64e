#include "core/ui/format.h"
#include "qngame/contests/YaBiao/YaBiaoController.h"
#include "qngame/world/CarAI/CarAIController.h"
#include "qngame/world/NpcView/view/NpcBaseView.h"

namespace {
/// The carts that one can take, or the one that is under way.
class yabiaoBaseView : public NpcBaseView {
 public:
  yabiaoBaseView() { listen<&yabiaoBaseView::onFacts>(); }
  void updateView() {
    const Escort now(myself());
    begin("押  镖", "yabiaoNpc");
    if (now.cart) {
      show(*now.cart);
      if (the<CarAIController>().isAutoRuteNow())
        addDefualBtn("停止护送", [this] { the<CarAIController>().stopAutoRoute(), close(); });
      else
        addDefualBtn("自动护送", [this] { the<YaBiaoController>().goOn(), close(); });
    } else {
      for (auto& cart : table<CarriageData>().all()) {
        show(cart);
        addDefualBtn(
            "开始押镖", [this, level = cart.level] { start(level); },
            text("<font align=center>消耗次数：%s</font>",
                 setTextColorExp(text("%s/%s", cart.consume, now.left), cart.consume <= now.left)));
      }
    }
    updateUI();
  }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }
  void show(const CarriageData& cart) {
    addATitleItem(cart.name);
    List types, nums;
    for (auto& prize : Escort(myself()).prizeOf(cart)) types.push_back(prize.item_type), nums.push_back(prize.item_num);
    addAwardItem(types, nums);
  }
  void start(i64 cart) {
    the<YaBiaoController>().start(cart);
    if (Escort(myself()).canTake(cart)) close();
  }
};
const View<yabiaoBaseView> carts{NpcBaseView::row};
}  // namespace
