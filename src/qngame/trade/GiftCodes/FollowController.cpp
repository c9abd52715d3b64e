/*
 * Offers a gift for entering a code, together with the name of a public account that the player
 * can copy. The gift's row is chosen by the SDK's channel, and canTakeFollowGift() tells from the
 * player's kept numbers whether it's still to be had. check_open() combines both for the button on
 * the screen, and the window uses them to show the gift and its state.
 */
#include "qngame/trade/GiftCodes/FollowController.h"

#include "base/texts.h"
#include "core/data/settings.h"
#include "core/sdk/sdkinfo.h"
#include "core/sdk/sdkutil.h"
#include "core/ui/view.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"

static const Controller<FollowController> controller{132};

// A channel that isn't a number is looked up as 0.
Found<FollowAccessData> getFollowGift() { return table<FollowAccessData>().find(toNumber(the<SdkInfo>().channel()).value_or(0)); }

// Sends the code under the given type, except for the payment code, which goes out as PAYMENT_CODE
// whatever the caller passed.
void FollowController::send_activity_code2(i64 type, const std::string& code) {
  const bool isPayment = code == "KPL827TB";  // this code opens another way to pay
  send<c2s::activity_code>(isPayment ? i64(PAYMENT_CODE) : type, code);
}
// An empty Can means yes; a text is the refusal that the player reads.
Can canTakeFollowGift(const PlayerFacts& who) {
  return who.numbers(MODULE_TYPE_TAKE_ACTIVE_CODE)[FOLLOW_GIFTS_TAKEN] ? "已经领取过了" : Can();
}
// The offer disappears while isShowGZH is set, if the channel has no gift, or once the gift is
// taken.
bool FollowController::check_open() const { return !the<Config>().isShowGZH && getFollowGift() && canTakeFollowGift(myself()); }

namespace {
/// The window where the player enters the code for the gift.
class follow : public BaseView {
  struct {
    W inputBox, nameLab, cImg, copyBtn, getBtn;
    std::array<W, 3> item;
  } ui = bound();

 public:
  follow() {
    onClick<&follow::copy>(ui.copyBtn);
    onClick<&follow::take>(ui.getBtn);
    listen<&follow::onFacts>();
  }
  void updateView() {
    const auto gift = getFollowGift();
    const auto awards = gift ? awardsOf(gift->award, gift->amount) : std::vector<Item>();
    // All three cells are set on each update, even if there is no gift and the list of awards is
    // empty.
    for (size_t i = 0; i < ui.item.size(); ++i) addGloabItemToNode(ui.item[i], valueAt(awards, i));
    ui.nameLab->setText(gift ? std::string(gift->public_account) : "");
    ui.cImg->setPictureName(gift ? text("ui/follow/%s.png", gift->res1) : "");
    showState();
  }

 private:
  // Only the button is renewed, so a code that is being typed stays in the box.
  void onFacts(const Event::FactsChange&) { showState(); }
  void showState() {
    const bool taken = !canTakeFollowGift(myself());
    ui.getBtn->setText(taken ? "已领取" : "领  取");
    ui.getBtn->grey = taken;
  }
  void copy() {
    SdkUtil::setClipboard(ui.nameLab->text);
    the<TipController>().showTip("复制成功");
  }
  void take() {
    const std::string code = ui.inputBox->text;
    // Only an empty box is refused here: with the reason from canTakeFollowGift() if the gift is
    // taken, or else with a request for a valid code. Any code that was entered is sent, even
    // after the gift was taken, because a code can also serve another purpose, such as payment.
    if (const Can can = canTakeFollowGift(myself()); code.empty()) return refuse(can ? "请输入正确的激活码" : can);
    the<FollowController>().send_activity_code(code);
  }
};
constexpr int SYS_FOLLOW = 197;
const View<follow> view{{.style = Style::Modal, .sys_id = {SYS_FOLLOW}}};
const HudOffer offer{HudButton{40}, SYS_FOLLOW, "关注有礼", [] { return the<FollowController>().check_open(); }};
}  // namespace
