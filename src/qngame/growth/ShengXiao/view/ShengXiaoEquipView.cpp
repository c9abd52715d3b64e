#include "qngame/growth/ShengXiao/messages.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

namespace {
/// Makes a zodiac piece for each sign, and then raises it. The page's badge is lit while one of these steps can be taken. Pieces from level
/// 6 on can also be made anew, on a page with a badge of its own (LegendEquip/ZodiacLevels.h).
struct ZodiacCraft {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"ShengXiaoEquipView", 100051530}}, {{"ShengXiaoEquipView2", 100052430, true}}};
  i64 level, turns;  // of the wearer; the page shows them beside the level that a piece needs
  std::vector<PieceStep> steps;
  ZodiacCraft(const Grower& who, const Kind& kind)
      : level(who.data().level),
        turns(who.data().metemLevel),
        steps(stepsOfPlaces(who, ITEM_SORT_SXZB, zodiacPackage(kind.hero), zodiacSigns)) {
    // the level comes first, so that the button names it if the materials are lacking, too
    for (auto& step : steps) std::ranges::stable_partition(step.demands, [](auto& demand) { return !demand.levelText.empty(); });
  }
  bool operator==(const ZodiacCraft&) const = default;
};

class ShengXiaoEquipView : public GrowthPage<ZodiacCraft> {
  struct Row {
    W icon, labname, select;
  };
  struct Box {
    W self, icon, labnum;
  };
  struct {
    W equipBox, labname, needs, btnFusion, rlab1, getAccess;
    Box boxBg1, boxBg2;
    RowList<Row, PieceStep> lv_list;
  } ui = bound();

 public:
  ShengXiaoEquipView() {
    constexpr i64 sources = 10325;
    raisesBy(ui.btnFusion);
    celebratesBy(Success::BurstAndBlow);
    ui.getAccess->clicked = [this] { showSources(ui.getAccess, sources); };
    ui.lv_list.onClick([this](const PieceStep& piece) { choose(piece.place); });
    ui.lv_list.onDraw([this](Row& row, const PieceStep& piece) {
      addGloabItemToNode(row.icon, {.item_type = piece.made}, {.noEnable = true});
      row.icon->grey = !piece.isWorn();
      row.labname->setText(getItemNameTxt(piece.made));
      row.labname->redDot = piece.isReady();
      row.select->setVisible(piece.place == getStep().place);
    });
  }

 private:
  static void fill(Box& box, const Item& item, const std::string& count = "") {
    box.self->setVisible(item.item_type);
    addGloabItemToNode(box.icon, item);
    box.labnum->setText(count);
  }
  /// The level and the yuanbao that the step needs.
  std::string conditionsOf(const PieceStep& piece) const {
    if (piece.top) return "已达最高阶";
    const auto& price = piece.price();
    return levelOf(piece.levelAsked()) + (price.need ? text("<br/>消耗元宝：%s", price.text()) : "");
  }
  static std::string levelOf(const Demand& asked) {
    if (!asked.need) return "";
    if (const i64 stage = ReqLevel::of(asked.level_asked).stage)
      return text("转职等级:%s", setTextColorExp(text("%s级/%s级", asked.level_held, stage), asked.met()));
    return text("等级需求:%s", asked.text({.own = true}));
  }
  void show(const ZodiacCraft& now, const PieceStep& piece) override {
    ui.lv_list.show(now.steps);
    bringIntoSight(ui.lv_list);
    addGloabItemToNode(ui.equipBox, {.item_type = piece.made});
    ui.labname->setText(getItemNameTxt(piece.made));
    std::vector<std::pair<Item, std::string>> takes;  // what the step uses up, with the words below it
    if (piece.isWorn() && !piece.top) takes.push_back({piece.item, ""});
    for (size_t n = 0; n < 2; ++n)
      if (const Demand& material = piece.cost(n); material.itemtype) takes.push_back({{.item_type = material.itemtype}, material.text()});
    takes.resize(2);  // a box without an item is hidden
    fill(ui.boxBg1, takes[0].first, takes[0].second);
    fill(ui.boxBg2, takes[1].first, takes[1].second);
    ui.needs->setVisible(!piece.top);
    ui.rlab1->setText(conditionsOf(piece));
    ui.btnFusion->setEnabled(!piece.top);
    ui.btnFusion->setText(piece.top ? "已满级" : piece.isWorn() ? "升 级" : "合 成");
  }
  void raise(const PieceStep& piece) override { sendPieceStep(piece, kind.hero); }
};
const GrowthPages<ShengXiaoEquipView> pages;
}  // namespace
