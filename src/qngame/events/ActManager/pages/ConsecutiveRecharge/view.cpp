/*
 * Shows a tab for each amount and, for the chosen tab, its great prize and its stages with their
 * buttons. show() fills the tabs and settles the choice, and choose() draws the rest for it. A
 * type is an index from 0 on this page, as in daysOf and Stage::type. The days are counted on the
 * server; the page only shows them.
 */
#include "qngame/events/ActManager/pages/ConsecutiveRecharge/ConsecutiveRecharge.h"

#include <numeric>

#include "qngame/events/ActManager/ActPage.h"

namespace {
/// The page 连续充值.
class ActSubType_2 : public ActPage<ConsecutiveRecharge> {
  using Stage = ConsecutiveRecharge::Stage;
  struct Type {
    W self, name;
  };
  struct Line {
    W item_title, price_num, btnGet;
    AwardList awardList;
  };
  struct {
    RowList<Type, size_t> type_list;
    RowList<Line, Stage> stage_list;
    W showItem, dayDes, my_cz_num, img_bottom_bg;
  } ui = bound();

 public:
  ActSubType_2() {
    ui.type_list.onDraw([this](Type& tab, size_t type) {
      const auto& conf = confOf(type);
      const auto chosen = ui.type_list.selected();
      tab.name->setPictureName(chosen && *chosen == type ? conf.title_show_s : conf.title_show_n);
      // Without req_recharge the amount isn't known here, so the text is emptied.
      tab.name->setText(conf.req_recharge ? text("每日%s元", *conf.req_recharge) : "");
      tab.self->redDot = hasReady(type);
    });
    ui.type_list.onSelect([this](size_t type) { choose(type); });
    ui.stage_list.onDraw([this](Line& line, const Stage& stage) {
      const auto& type = confOf(stage.type);
      line.item_title->setText(text("累计%s/%s天充值", shown().daysOf[stage.type], stage.days));
      line.price_num->setPictureName(type.price_num_pic);
      line.price_num->setText(type.req_recharge ? text("%s元", *type.req_recharge) : "");
      line.awardList.show(itemsOf(stage.goods));
      showPaidDeal(line.btnGet, stage);
      line.btnGet->lettering = captionOf(stage.claim);
    });
  }

 private:
  static const char* captionOf(Claim claim) {
    if (claim == Claim::Ready) return "ops_text_11.png";
    return claim == Claim::Locked ? "ops_text_12.png" : "ops_text_13.png";
  }
  bool hasReady(size_t type) const {
    return std::ranges::any_of(shown().stages, [&](auto& stage) { return stage.type == type && isReady(stage); });
  }
  void show(const ConsecutiveRecharge& now) override {
    ui.my_cz_num->setText(text("%s元", now.paid));
    ui.img_bottom_bg->setPictureName(std::string(getAct()["topimg"].text("")));
    std::vector<size_t> types(now.types->size());
    std::iota(types.begin(), types.end(), 0);
    ui.type_list.show(std::move(types));
    // Without amounts confOf() would have nothing to look up, so this returns before a tab is
    // chosen.
    if (now.types->empty()) return ui.stage_list.show({});
    // A tab chosen before is drawn again with the new numbers; a new choice is made only when
    // there is none.
    if (const auto chosen = ui.type_list.selected())
      choose(*chosen);
    else
      ui.type_list.selectFirst([this](size_t type) { return hasReady(type); });
  }
  // nth() counts from 1, so type 0 is entry 1.
  const ConsecutiveRecharge::Conf& confOf(size_t type) const { return nth(*shown().types, i64(type) + 1); }
  void choose(size_t type) {
    const auto& conf = confOf(type);
    if (conf.sp_txt_show) ui.dayDes->setText(*conf.sp_txt_show);
    addGloabItemToNode(ui.showItem, itemOf(conf.greatPrize()), {.bgPath = "common_item_high_bg_3.png"});
    std::vector<Stage> stages;
    std::ranges::copy_if(shown().stages, std::back_inserter(stages), [&](auto& stage) { return stage.type == type; });
    // Sorts only this copy. Each stage keeps its operation, such as 3 * 10 + 2 = 32 for index 3 of
    // the second amount, so it still stands for the same prize.
    sortByClaim(stages, [](auto& stage) { return stage.claim; });
    ui.stage_list.show(std::move(stages));
  }
};
const ActView<ActSubType_2> page;
}  // namespace
