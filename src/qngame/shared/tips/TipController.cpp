/*
 * Turns calls, Ask questions and events into views: most methods pack their arguments into an Open
 * struct and open it, some with a sound. Messages and plain confirmations end in showConfirm,
 * lacking things in showLack. Item updates pass through Gains, which adds up growth and later
 * calls showGain. `state` is lost on reset(), while a silence for the day stays on the device.
 */
#include "qngame/shared/tips/TipController.h"

#include "core/data/gamedata.h"
#include "core/ui/audio.h"
#include "core/ui/view.h"
#include "platform/os/userdefaults.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<TipController> controller{4};

TipController::TipController() {
  listen<&TipController::onItems, &TipController::onSuccess, &TipController::onPlayer>();
  using C = TipController;
  replies<&C::onTip, &C::onHelp, &C::onWait, &C::onWaited, &C::onMessage, &C::onConfirm>(this);
}

/// Opens the ways to get what is lacking, under the page's own words, or under the name of the thing.
static void showLack(i64 item_type, const std::string& words = {}) {
  // Codes of money must become item types first, since the name, the row and the view all go by
  // item type. An item without a row gets ways = 0.
  if (const auto money = moneyOfCode(item_type)) item_type = *money;
  const auto row = getItemData(item_type);
  open(Open::GetWayView{
      .title = words.empty() ? text("%s不足", getItemName(item_type)) : words, .item_type = item_type, .ways = row ? row->bottom_id : 0});
}
// Money goes before an item, and an item before plain words. For money can.why isn't shown; for an
// item it is the title, and if it is empty, the item's name is used.
void refuse(const Can& can) {
  if (can.money)
    showLack(*can.money);
  else if (can.item)
    showLack(can.item, can.why);
  else
    the<TipController>().showTip(can.why);
}

// ---- texts ----

void TipController::showTip(std::string text) {
  open(Open::FloatingTips{std::move(text)});
  the<Audio>().playEffect("notice");
}
void TipController::showTextTips(std::string text, std::string title) { open(Open::TextTipsView{std::move(text), std::move(title)}); }
// A message is a confirmation with an empty second label. It has to be given here, or TipConfirm
// would fill in its default label.
void TipController::showMessage(const BaseView* of, TipMessage m) {
  showConfirm(of, {.text = m.text, .onFirst = std::move(m.onOk), .firstText = m.okText, .secondText = "", .title = m.title});
}
void TipController::showConfirm(const BaseView* of, TipConfirm question) {
  open(Open::QuestionView{.question = std::move(question), .of = of});
}
void TipController::showConfirmHere(TipConfirm question) {
  open(Open::QuestionView{.question = std::move(question), .map = the<MainPlayData>().mapId});
}
void TipController::showWaitView(double seconds, std::string text) { open(Open::WaitView{std::move(text), seconds}); }
void TipController::closeWaitView() { the<ViewManager>().close("WaitView"); }
void TipController::showAutoConnectView() { open(Open::AutoConnectView{}); }
void TipController::closeAutoConnectView() { the<ViewManager>().close("AutoConnectView"); }
void TipController::showGlobalSelectTip(TipSelect list) { open(Open::SelectTipView{std::move(list)}); }
void TipController::onMessage(const Ask::showMessage& q) {
  showMessage({.text = q.text, .onOk = q.onOk, .okText = q.okText.empty() ? "确  定" : q.okText, .title = q.title});
}
void TipController::onConfirm(const Ask::showConfirm& q) {
  showConfirm({.text = q.text, .onFirst = q.onOk, .firstText = q.okText, .secondText = q.cancelText, .title = q.title});
}

/// Under this key the device keeps the day for which the player has silenced a question. On any other day it is asked again.
static std::string dayKey(std::string_view key) { return text("silent.%s.%s", the<MainPlayData>().playerId, key); }
/// Whether the player has silenced the question with that key, for this login or for today.
bool TipController::getInitTag(std::string_view key) const {
  // The list is emptied by reset(); the day on the device stops matching by itself when the day
  // changes. Its key holds the player's id, so one character's silence doesn't reach another.
  return std::ranges::find(state.silenced, key) != state.silenced.end() ||
         the<UserDefaults>().getInteger(dayKey(key)) == the<GameData>().getCurrentDay();
}
/// Silences the question with that key until the next login, or lets it be asked again.
void TipController::setInitTag(std::string_view key, bool silenced) {
  // Erasing first keeps a key in the list at most once. When the question may be asked again, the
  // day on the device has to go as well, or getInitTag() would still report it as silenced today.
  std::erase(state.silenced, key);
  if (silenced)
    state.silenced.emplace_back(key);
  else
    the<UserDefaults>().remove(dayKey(key));
}
/// Asks a question, unless the player has silenced it.
void TipController::showOnceAgainToday(const BaseView* of, TipOnce q) {
  if (q.key.empty()) throw Error(text("this question needs a .key of its own, under which the player can silence it: %s", q.des));
  const bool isSilenced = getInitTag(q.key);  // until the next login, or for today
  if (isSilenced) {
    // A silenced question counts as confirmed unless unShowCall is set. With neither call, nothing
    // happens.
    const Call& instead = q.unShowCall ? q.unShowCall : q.confirmCall;
    if (instead) instead();
    return;
  }
  const std::string usualLabel = q.hideLogin ? "本次登录不再提示" : "今日不再提示";
  // Copies the key and the flag, since the answer comes after this method has returned. The day is
  // read only then: a question opened before midnight and ticked after it is silenced for the new
  // day.
  const auto silenceIfTicked = [this, key = q.key, untilNextLogin = q.hideLogin](bool isTicked) {
    if (!isTicked) return;
    if (untilNextLogin)
      setInitTag(key, true);
    else
      the<UserDefaults>().setInteger(dayKey(key), the<GameData>().getCurrentDay());
  };
  open(Open::QuestionView{
      .question =
          {.text = q.des, .onFirst = q.confirmCall, .onSecond = q.cancleCall, .firstText = q.confirmText, .secondText = q.cancelText},
      .of = of,
      .checkText = q.labShow.empty() ? usualLabel : q.labShow,
      .checked = q.isCheck,
      .onAnswer = guard(silenceIfTicked)});
}
void TipController::showVipNotEnough(const BaseView* of) {
  showConfirm(of, {.text = "VIP等级不足，是否前往提升？", .onFirst = [] { TransportUtil::go(SYS_VIP, 1); }});
}
void TipController::showCZTips(const BaseView* of) {
  showConfirm(of, {.text = "钻石不足，是否前往充值？", .onFirst = [] { TransportUtil::goToRecharge(); }, .firstText = "前往充值"});
}

// ---- items, skills and where to get things ----

void TipController::showItemCommTips(const Item& item, ItemTipOptions options) { open(Open::ItemTipView{item, std::move(options)}); }
void TipController::showSkillTip(i64 magic_type, i64 level, std::string name) {
  open(Open::SkillTipView{magic_type, level, std::move(name)});
}
// The cast picks the overload for i64. Without it this method would call itself without end.
void TipController::showTipsGetItem(Money money) { showTipsGetItem(i64(money)); }
void TipController::showTipsGetItem(i64 item_type) { showLack(item_type); }
void TipController::showSources(i64 item_type) { showLack(item_type, "获取途径"); }
void TipController::showTipJumpView(JumpTip tip) { open(Open::GetWayView{.title = "获取途径", .ways = tip.id, .beside = std::move(tip)}); }
void TipController::showQuickBuyTips(i64 item_type, i64 count) {
  if (the<BagController>().getQuickBuyOffer(item_type).price)
    open(Open::QuickBuyView{item_type, count});
  else
    showTipsGetItem(item_type);
}
void TipController::showBoxAwards(TipAwards preview) { open(Open::AwardPreview{std::move(preview)}); }
void TipController::showSetBoss(List bosses) { open(Open::BossNoticeView{std::move(bosses)}); }

// ---- gains and effects ----

void TipController::onItems(const Event::UpdateItemEnd& e) {
  std::erase_if(state.expected, [](auto& expected) { return expected.until < gameTime(); });
  // Returns whether an item of this type was expected. From then on, none is: a second item of the type is a usual gain.
  const auto takeExpected = [this](i64 item_type) {
    return std::erase_if(state.expected, [&](auto& expected) { return expected.item_type == item_type; }) > 0;
  };
  for (auto& item : e.items) {
    const bool wasExpected = takeExpected(item.item_type);
    // Must run for expected items too, since it keeps the stack counts of Gains up to date. If a
    // known stack grew from 3 to 5 and this were skipped, a later growth to 6 would count as 3
    // instead of 1.
    const i64 gained = the<Gains>().countGrowth(e.package_type, item);
    if (wasExpected && item.type != ITEM_INFO_DELETE)
      showBagAddItem(item);  // shows it large
    else if (gained > 0)
      the<Gains>().add({item.item_type, gained});
  }
}
void TipController::showGain(ItemGain gain) { open(Open::GainTips{gain}); }
void TipController::showBagAddItem(const Item& item) { open(Open::GainedView{item}); }
/// Notes that such an item is expected. If it comes soon, it is shown large.
void TipController::addBagAddItemCach(i64 item_type) {
  constexpr double patience = 5;
  // Noted at 100, it still counts at 105 and is dropped by the first item update after that. A
  // type noted twice has two entries, but one item removes both.
  state.expected.push_back({item_type, gameTime() + patience});
}
void TipController::showEquipWearTip(i64 item_type) {
  auto& offers = the<changeTipController>();
  for (auto& item : the<BagController>().getItemDataByTypeId(item_type)) offers.dealOneTypeEquipData(item);
}
void TipController::showGetEffect(i64 item_type) { addImgFly(getItemIcon(item_type)); }
void TipController::showUserItemEffect(i64 item_type, i64 count) {
  addImgFly(getItemIcon(item_type));
  showTip(text("使用了%s×%s", getItemName(item_type), count));
}
void TipController::showUserItemEffectByAward_type(i64 award_type, i64 amount) {
  // A code of money becomes its item type; other numbers are taken as item types already. The gain
  // is shown at once, so neither the delay nor hideGain() of Gains applies.
  const auto money = moneyOfCode(award_type);
  showGain({money ? i64(*money) : award_type, amount});
}
void TipController::showPointFlyEffect(TipFly fly) { open(Open::EffectLayer{.fly = std::move(fly)}); }
void TipController::showItemScaleAndFly(i64 item_type, W to) { open(Open::EffectLayer{.show = TipPicture{getItemIcon(item_type), to}}); }
void TipController::addImgFly(std::string picture, std::string words) {
  open(Open::EffectLayer{.show = TipPicture{.picture = std::move(picture), .words = std::move(words)}});
}
void TipController::showEffect(i64 effect, int x, int y) { open(Open::EffectLayer{effect, x, y}); }
void TipController::showEffectOverMap(i64 effect, int x) {
  if (!the<ViewManager>().isWindowOpen()) showEffect(effect, x);
}
void TipController::onPlayer(const Event::PlayerDataUpdate& e) {
  // A `before` of 0 counts as no earlier value, so 0 to 5000 is passed over. 5000 to 5200 plays
  // the sound and is passed on; 5200 to 5000 is passed on without it.
  const bool isFirstValue = !e.before;  // at the login
  if (e.key != ROLEATTRIB_COMBAT_POWER || isFirstValue) return;
  if (e.value > e.before) the<Audio>().playEffect("forge_success");  // a sound for every rise, whatever has caused it
  playerFightChange(e.value, e.before);
}
void TipController::playerFightChange(i64 now, i64 before, bool hero) {
  // Asks even after a fall, so that the main screen can show it. Here only a rise gets a tip: 5000
  // to 5200 gives 200, under a name instead of an item type.
  const bool isShownOnMainScreen = ask(Ask::playerFightChange{now, before, hero});
  if (isShownOnMainScreen || now <= before) return;
  open(Open::GainTips{.gain = {.item_num = now - before}, .name = hero ? "英雄战斗力" : "战斗力"});
}
/// Announces attributes that have risen.
void TipController::playerAttrChange(std::vector<std::pair<std::string, i64>> gains, bool hero) {
  // Asked before the check for windows, so the main screen learns of the change even while one is
  // open.
  const bool isShownOnMainScreen = ask(Ask::playerAttrChange{gains, hero});
  if (isShownOnMainScreen || the<ViewManager>().isWindowOpen()) return;  // an open window shows attributes itself
  for (auto& [name, gain] : gains) open(Open::GainTips{.gain = {.item_num = gain}, .name = name, .isAttribute = true});
}
void TipController::showReachingTips(std::string_view goal) {
  constexpr i64 noNumber = 0;  // the tip consists of the name only
  open(Open::GainTips{.gain = {.item_num = noNumber}, .name = text("%s已完成", goal)});
}

void TipController::onSuccess(const Event::TIP_NOVIECE& e) {
  showEffectOverMap(successBurst);  // an open page puts a light on what has risen instead
  the<Audio>().playOpSucEffect(e.tip_type);
}

// ---- the way back ----

void TipController::rememberBackWin(std::string_view view) { state.backWins.emplace_back(view); }
void TipController::clearBackWin() { state.backWins.clear(); }
void TipController::openBackWin() {
  if (state.backWins.empty()) return;
  // Takes the name out before opening the view, so the list is already settled if opening changes
  // it. The last one comes first: after A and B were remembered, this opens B, and the next call
  // A.
  const auto view = std::move(state.backWins.back());
  state.backWins.pop_back();
  the<ViewManager>().open(view);
}
