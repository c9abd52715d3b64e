#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/RechargeTiers/RechargeTiers.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/ItemData.h"

namespace {
using Tier = RechargeTiers::Tier;

std::vector<Tier> sorted(std::vector<Tier> tiers) {
  sortByClaim(tiers, &Tier::claim, &Tier::operation);
  return tiers;
}

/// The page 累计充值.
class ActSubType_54 : public ActPage<RechargeTiers> {
  struct Line {
    W lab_num, unit, btn, getFlag;
    AwardList awardList;
  };
  struct {
    W paid, my_value;
    std::array<W, 2> icon;  // the two best prizes
    RowList<Line, Tier> list;
  } ui = bound();

 public:
  ActSubType_54() {
    ui.list.onDraw([this](Line& line, const Tier& tier) {
      line.lab_num->setText(text("%s", tier.needed));
      line.unit->setText(inDiamonds() ? "钻石" : "元");
      const bool isGiftPage = getName() == "ActTypeLJCZ";  // there the button stays, and reads 已领取
      line.awardList.show(itemsOf(tier.goods), isGiftPage ? CellOptions{.bgPath = "common_item_bg_1.png"} : CellOptions());
      showPaidDeal(line.btn, tier);
      const bool hasMark = tier.claim == Claim::Taken && !isGiftPage;
      line.btn->setVisible(!hasMark);
      line.getFlag->setVisible(hasMark);
    });
  }

 private:
  bool inDiamonds() const { return RechargeTiers::countsDiamonds(getAct()); }
  void show(const RechargeTiers& now) override {
    ui.paid->setText(inDiamonds() ? "累计充值钻石：" : "累计充值:");
    ui.my_value->setText(inDiamonds() ? text("<font color = '#00bd16'>%s</font>", now.paid)
                                      : text("<font align=left>%s元</font>", now.paid));
    // The icons show the first prize of each of the highest tiers. If there are fewer tiers than icons, the first icons stay empty.
    const size_t count = std::min(ui.icon.size(), now.tiers.size());
    const auto icons = std::span(ui.icon).last(count);
    const auto highest = std::span(now.tiers).last(count);
    for (size_t i = 0; i < count; ++i) addGloabItemToNode(icons[i], nth(itemsOf(highest[i].goods), 1));
    ui.list.show(sorted(now.tiers));
  }
};
const ActView<ActSubType_54> hall, diamonds{{.name = "ActTypeLJCZ"}}, festival{{.name = "FestivalType02"}};

/// One button takes the next prize. Beside the list stands an effect from the table.
class ActSubType_56 : public ActPage<RechargeTiers> {
  struct Line {
    W amount, getFlag;
    AwardList awardList;
  };
  struct {
    W effectNode, btnGet;
    RowList<Line, Tier> list;
  } ui = bound();

 public:
  ActSubType_56() {
    ui.list.onDraw([this](Line& line, const Tier& tier) {
      const i64 paid = shown().paid;
      line.amount->setText(text("累计充值:<img src ='common_diamond.png' align = left color='#ffffff'></img>%s",
                                setTextColorExp(text("%s/%s", paid, tier.needed), paid >= tier.needed)));
      line.awardList.show(itemsOf(tier.goods));
      line.getFlag->setVisible(tier.claim == Claim::Taken);
    });
  }

 private:
  void show(const RechargeTiers& now) override {
    const auto tiers = sorted(now.tiers);
    ui.list.show(tiers);
    ui.btnGet->setVisible(!tiers.empty());
    if (tiers.empty()) return;
    showPaidDeal(ui.btnGet, tiers.front());
    if (const auto* figure = figureFor(tiers)) showFigure(ui.effectNode, *figure);
  }
  /// The table has figures for some places of the list. Returns the first one whose place holds a locked prize, or else the last one.
  const PrizeFigure* figureFor(const std::vector<Tier>& tiers) const {
    const PrizeFigure* last = nullptr;
    for (auto& [place, figure] : literal<std::map<i64, PrizeFigure>>(getAct()["left_effect_conf"])) {
      if (!hasPlace(tiers, place)) break;
      last = &figure;
      if (nth(tiers, place).claim == Claim::Locked) break;
    }
    return last;
  }
};
const ActView<ActSubType_56> gifts;

/// Shows the next prize and the one before it, or at first the first two, with the chosen one beside them. The very first prize is clothes,
/// shown on the player's own figure.
class ActTypeHCBZ : public ActPage<RechargeTiers> {
  struct Slot {
    W icon, need, getFlag;
  };
  struct {
    RowList<Slot, Tier> pair;
    W pro, sum, figure, effectNode, btnGet;
    AwardList awards;
  } ui = bound();
  const float pairBegins = ui.pair->x;

 public:
  ActTypeHCBZ() {
    ui.pair.onDraw([](Slot& slot, const Tier& tier) {
      addGloabItemToNode(slot.icon, nth(itemsOf(tier.goods), 1), {.noEnable = true, .bgPath = "common_item_high_bg_3.png"});
      slot.need->setText(text("累计充值%s", tier.needed));
      slot.getFlag->setVisible(tier.claim == Claim::Taken);
    });
    ui.pair.onSelect([this](const Tier& tier) { choose(tier); });
  }

 private:
  void show(const RechargeTiers& now) override {
    const auto& tiers = now.tiers;
    ui.btnGet->setVisible(!tiers.empty());
    if (tiers.empty()) return;
    const auto untaken = std::ranges::find_if(tiers, [](auto& tier) { return tier.claim != Claim::Taken; });
    const size_t last = tiers.size() - 1;
    const size_t next = std::min(last, size_t(untaken - tiers.begin()));
    // the two prizes that are shown
    const size_t left = next ? next - 1 : 0;
    const size_t right = std::min(last, left + 1);
    constexpr float placeOfSecond = 280;  // a single prize stands there
    ui.pair->x = pairBegins + (tiers.size() == 1 ? placeOfSecond : 0);
    ui.pair.show({tiers.begin() + i64(left), tiers.begin() + i64(right) + 1});
    ui.pro->setProgress(double(std::min(now.paid, tiers[right].needed)), double(tiers[right].needed));
    ui.sum->setText(text("已累计充值：<font color=#00bd16>%s</font>元", now.paid));
    ui.pair.select(tiers[next]);
  }
  void choose(const Tier& tier) {
    const auto& figures = getAct().table<PrizeFigure>("list");
    const size_t place = size_t(tier.operation - 1);        // of the prize, and of its figure
    const bool isClothes = place == 0 && !figures.empty();  // only the first prize; the player's own figure wears it here
    ui.figure->setVisible(isClothes);
    ui.effectNode->setVisible(!isClothes);
    if (isClothes) {
      showPlayerIn(inSizeOfPage(figures.front()));
    } else {
      const bool hasFigure = place < figures.size();  // otherwise the prize's icon is shown
      ui.effectNode->setPictureName(hasFigure ? "" : getItemIcon(nth(tier.goods, 1).itemtype));
      removeFigure(ui.effectNode);  // of the last choice
      if (hasFigure) showFigure(ui.effectNode, inSizeOfPage(figures[place]));
    }
    ui.awards.show(itemsOf(tier.goods), {.bgPath = "common_item_high_bg_8.png"});
    showPaidDeal(ui.btnGet, tier);
    const bool areAllTaken = std::ranges::all_of(shown().tiers, [](auto& t) { return t.claim == Claim::Taken; });
    ui.btnGet->setVisible(!areAllTaken);
  }
  static PrizeFigure inSizeOfPage(PrizeFigure figure) {
    figure.scale = 0.9 * figure.scale.value_or(1);
    return figure;
  }
  void showPlayerIn(const PrizeFigure& clothes) {
    const auto& me = the<MainPlayData>();
    const i64 itemType = clothes.effect.value_or(0);  // other figures have the number of an effect there
    const auto item = getItemData(getMainPlayerEquip(itemType));
    const auto look = the<RoleController>().dealTheNeedViewData(me.playerId);
    addRoleShowOnView(ui.figure, {.bodyId = item ? item->animation : 0,
                                  .weaponId = look ? look->weaponId : 0,
                                  .sex = me.sex,
                                  .BodyFlip = clothes.flipX.value_or(false),
                                  .offx = float(clothes.offx.value_or(0)),
                                  .offy = -float(clothes.offy.value_or(0)),  // tables count it upwards
                                  .scale = float(clothes.scale.value_or(1))});
  }
};
const ActView<ActTypeHCBZ> overlord;
}  // namespace
