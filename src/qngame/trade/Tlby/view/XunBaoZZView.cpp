/*
 * Shows the prize for the next number of draws, how far the player has come towards it, and their
 * figure in divine equipment. Each update starts from the next tier whose prize hasn't been taken,
 * and prize, progress and button follow from it. Since a change of facts runs the whole update,
 * the following tier moves up by itself once a prize is taken. In between, a timer renews only the
 * time left.
 */
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/trade/Tlby/view/huntDraw.h"

namespace {
/// The next tier's prize, and a figure of the player. Where they wear no divine piece, the figure wears the first one.
class XunBaoZZView : public BaseView {
  struct {
    W spAward, lab_name, fight, probar, lab_pro2, btn, lab_finish, lastTime, roleNode, btnPreview;
  } ui = bound();
  Timer clock = every(1, [this] { ui.lastTime->setText(huntTimeLeft()); });

 public:
  XunBaoZZView() {
    listen<&XunBaoZZView::onFacts>();
    onClick<&XunBaoZZView::take>(ui.btn);
    onClick<&XunBaoZZView::preview>(ui.btnPreview);
  }
  void updateView() {
    ui.lastTime->setText(huntTimeLeft());
    ui.btnPreview->setVisible(hunt().stage());
    showFigure();
    const auto tiers = hunt().tiers();
    const i64 next = hunt().getNotHaveGetTLMBStage();
    // A next tier of 0 has two meanings. If there are tiers, all prizes are taken, and the last
    // one stays on view with the note that the player has finished; if there are none, neither
    // note nor prize is set.
    const bool areAllTaken = !next && !tiers.empty();
    ui.lab_finish->setVisible(areAllTaken);
    ui.btn->setVisible(next);
    ui.probar->setVisible(next);
    if (next) {
      // Tiers are counted from 1 here, which leaves 0 free to mean none.
      showPrize(nth(tiers, next));
      showProgress(nth(tiers, next));
    } else {
      ui.lab_pro2->setText("");
      if (areAllTaken) showPrize(tiers.back());
    }
  }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }
  void showPrize(const TlbyTierData& tier) {
    const Item prize = nth(awardsOf(tier.prize_types, tier.prize_nums), 1);
    addGloabItemToNode(ui.spAward, prize, {.bgPath = ""});
    ui.lab_name->setText(getItemNameTxt(prize.item_type));
    const auto data = getItemData(prize.item_type);
    // Only items with attributes have a fight value. The widget is hidden for others, or it would
    // keep the value of the prize shown before.
    const bool hasAttributes = data && !data->attribute_id.empty();
    ui.fight->setVisible(hasAttributes);
    if (hasAttributes)
      ui.fight->own<widgetFightValue>().updateFight({.attrIds = List(data->attribute_id.begin(), data->attribute_id.end())});
  }
  void showProgress(const TlbyTierData& tier) {
    const i64 draws = hunt()[HUNT_DRAWS];
    // Never below 0, as draws go on counting past a tier. With 130 draws for a tier of 100, 0 are
    // left, the bar is full at 100 and its text reads 130/100; with 70 draws, 30 are left and the
    // button is grey.
    const i64 left = std::max<i64>(tier.req_times - draws, 0);
    ui.probar->setProgress(double(std::min(draws, tier.req_times)), double(tier.req_times));
    ui.probar->setText(text("%s/%s", draws, tier.req_times));
    ui.lab_pro2->setText(text("<font align='center' color = %s>再寻宝%s次可领取</font>", left ? "#ff0000" : "#00ff00", left));
    ui.btn->setText(left ? "未达成" : "领取奖励");
    ui.btn->flash(!left);
    ui.btn->grey = left;
  }
  void showFigure() {
    RoleShow figure = roleShowOf(the<MainPlayData>().playerId);
    figure.wingId = 0;
    figure.pf = LONGWEN_EFFECT;
    figure.scale = 0.9f;
    // A worn divine weapon or armour isn't put on again: the player may have chosen another look for it.
    for (i64 pos : {POSITION_WEAPON, POSITION_ARMOR})
      if (!hunt().isWorn(pos)) putOn(figure, divinePieceAt(pos));
    constexpr i64 hat = 11, shield = 12, dragonWings = 14, cape = 15;
    // Dragon wings and cape appear from this day of the server on, or earlier if the player wears
    // them already; hat and shield are always put on. The test below relies on the numbers, as 11
    // and 12 lie below 14.
    const bool showsLaterPieces = myself().openDay() >= TlbyConst::SHOW_OPEN_DAY;
    for (i64 pos : {hat, shield, dragonWings, cape})
      if (pos < dragonWings || showsLaterPieces || hunt().isWorn(pos)) putOn(figure, divinePieceAt(pos));
    addRoleShowOnView(ui.roleNode, figure);
  }
  void take() {
    // Looked up again on the click, so that the request names the tier that is next now.
    const i64 next = hunt().getNotHaveGetTLMBStage();
    request<c2s::take_xb_times_prize>(ui.btn, hunt().canTake(next), next);
  }
  void preview() { the<ViewManager>().open("TlbyZZAwardTip"); }
};
const View<XunBaoZZView> supreme;
}  // namespace
