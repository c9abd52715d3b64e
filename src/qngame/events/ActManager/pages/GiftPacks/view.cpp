#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/GiftPacks/GiftPacks.h"
#include "qngame/shared/item/BagController.h"

namespace {
/// The page 开服礼包, which comes back under other names.
class ActTypeKFLB : public ActPage<GiftPacks> {
  using Pack = GiftPacks::Pack;
  struct Line {
    W back, img_name, icon, flag, first, lab1, reqVip, blabPrice, kfth_lq;
    AwardList items;
  };
  struct {
    RowList<Line, Pack> partList;
  } ui = bound();

 public:
  ActTypeKFLB() {
    ui.partList.onDraw([this](Line& line, const Pack& pack) { draw(line, pack); });
  }

  void jump(std::span<const i64> path) override {  // scrolls to the pack with that number
    const auto& packs = ui.partList.data();
    const auto at = std::ranges::find_if(packs, [&](auto& pack) { return !path.empty() && pack.operation == path[0]; });
    if (at != packs.end()) ui.partList.scrollTo(size_t(at - packs.begin()));
  }

 private:
  static bool isOffered(const GiftPacks::Conf& conf) {
    const bool hasTurns = the<MainPlayData>().metemLevel >= conf.showLevel.value_or(0);
    // some packs ask for a hot-blood piece that is worn in the place showSB
    const i64 place = conf.showSB.value_or(0);
    const bool wearsPiece = place <= 0 || the<BagController>().getHasWearEquipByPos(place, PACKAGE_TYPE_RXSZ);
    return hasTurns && wearsPiece;
  }
  void show(const GiftPacks& now) override {
    auto packs = now.packs;
    std::erase_if(packs, [](auto& pack) { return !isOffered(*pack.conf); });
    sortByClaim(packs, &Pack::claim, [](auto& pack) { return pack.conf->index; });
    showInPlace(ui.partList, std::move(packs), &Pack::operation);
  }
  /// The pack's picture in that list; nothing if it has none.
  std::optional<std::string> pictureOf(std::string_view list, i64 pack) const {
    if (!getAct()[list]) return {};
    const auto& pictures = getAct().table<std::string>(list);
    return hasPlace(pictures, pack) ? std::optional(nth(pictures, pack)) : std::nullopt;
  }
  /// Whether the page marks the pack as open to this player. Packs that are limited in number are marked so for everybody, although the
  /// server refuses them to players below their VIP level.
  static bool isAllowedToBuy(const Pack& pack) {
    const auto& conf = *pack.conf;
    if (conf.req_count) return pack.left > 0;
    return the<MainPlayData>().vipLevel >= conf.req_vip.value_or(0);
  }
  void draw(Line& line, const Pack& pack) {
    const auto& conf = *pack.conf;
    drawPictures(line, conf);
    showItems(line, itemsOf(pack.goods, pack.forHero));

    const bool mayBuy = isAllowedToBuy(pack);
    const bool canBeBoughtOften = conf.req_count.value_or(1) > 1;
    line.lab1->setVisible(canBeBoughtOften);
    const i64 vip = conf.req_vip.value_or(0);
    line.reqVip->setText(conf.req_count ? text("%s/%s", pack.left, *conf.req_count) : vip > 0 ? text("VIP%s", vip) : "");
    setTextColor(line.reqVip, mayBuy);

    const bool hasDiamonds = shown().diamonds >= conf.req_diamond;
    line.blabPrice->setText(text("%s", conf.req_diamond));
    setTextColor(line.blabPrice, hasDiamonds);

    showDeal(line.kfth_lq, pack, getAct().festival ? ClaimTexts{"立即领取", "", "已领取"} : ClaimTexts{"立即购买", "", "已售完"});
    line.kfth_lq->flash(mayBuy && isTempting(myself(), pack));
  }
  /// The first item stands alone, the others side by side below it.
  static void showItems(Line& line, std::vector<Item> items) {
    const CellOptions plain{.bgPath = ""};
    addGloabItemToNode(line.first, items.empty() ? Item() : items.front(), plain);
    if (!items.empty()) items.erase(items.begin());
    line.items.show(std::move(items), plain);
  }
  void drawPictures(Line& line, const GiftPacks::Conf& conf) const {
    line.img_name->setPictureName(pictureOf("imgName", conf.index).value_or("kflb_title.png"));  // by default a blank board for the title
    line.img_name->setText(conf.title.value_or(""));
    line.icon->setPictureName(pictureOf("topIconPath", conf.index).value_or("kflb_s_6.png"));
    line.flag->setVisible(conf.kfbm.value_or(false));
    if (const Value& flag = getAct()["itemShowFlag"]) line.flag->setPictureName(flag.text());
    if (const Value& back = getAct()["itemShowPic"]) line.back->setPictureName(back.text());
  }
};
const ActView<ActTypeKFLB> hall, festival{{.name = "FestivalType09"}};
}  // namespace
