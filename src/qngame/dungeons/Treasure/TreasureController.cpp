#include "qngame/dungeons/Treasure/TreasureController.h"

#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/trade/Tlby/messages.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/AI/AllMapHunter.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Task/taskController.h"

static const Controller<TreasureController> controller{190};

Found<TreasureMapData> treasureMap(i64 item_type, i64 serverDay) {
  Found<TreasureMapData> now;
  for (auto& row : table<TreasureMapData>().group(item_type))
    if (row.from_day <= serverDay) now = &row;
  return now;
}

Can canAppraise(const PlayerFacts& who) {
  using namespace TreasureConst;
  if (!who.owned(unknownMap)) return text("%s不足", getItemName(unknownMap));
  const i64 price = priceOfNext(who.numbers(MODULE_TYPE_TREASURE_MAP)[TREASURE_TODAY]);
  return who.owned(YuanBao) >= price ? Can() : "元宝不足！";
}

TreasureController::TreasureController() {
  using Me = TreasureController;
  receive<&Me::identifi_treasure_map_result, &Me::open_treasure_map_flag, &Me::treasure_map_trigger_result, &Me::treasure_map_show,
          &Me::treasure_map_open_box, &Me::gb_box_open, &Me::view_box_item_list, &Me::gb_box_prize_index, &Me::open_sz_box_result>();
  listen<&Me::onThing, &Me::onMap, &Me::onEntered>();
  replies<&Me::hasBoxTips>(this);
}
/// Celebrates the map that an appraisal has brought, unless it is an ordinary one.
void TreasureController::identifi_treasure_map_result(const s2c::identifi_treasure_map_result& m) {
  if (m.itemtype != TreasureConst::ordinaryMap) open(Open::TreasureAwardShowView{m});
}
/// Opens a window that says where the map leads, but only for the first map of a series. With the next maps, the player sets out at once.
void TreasureController::open_treasure_map_flag(const s2c::open_treasure_map_flag& m) {
  if (m.is_continue) return gotoXB(m.map_id, {valueAt(m.pos, 0), valueAt(m.pos, 1)}, m.item_type);
  state.interrupted = the<AIController>().getPlan();
  open(Open::TreasureGuideView{m});
}
void TreasureController::gotoXB(i64 map, MapCell cell, i64 item_type) {
  // Players who leave a vault lose its unopened boxes. So no treasure map leads them away: they have to leave by themselves first.
  if (the<RiChangFuBenController>().refuseToTravel()) return;
  the<ViewManager>().closeOtherView();
  state.item_type = item_type;
  the<SceneController>().orderTo(map, cell, guard([this, item_type](bool) { dig(item_type); }));
}
void TreasureController::dig(i64 item_type) {
  constexpr double takes = 1.2;
  state.field = the<MainPlayData>().mapId;
  state.mapsBeforeDig = the<BagController>().getItemCount(item_type);
  dispatch(Event::GatheringChange{takes});
  digging = after(takes, [item_type] {
    dispatch(Event::GatheringChange{});
    send<c2s::dig_treasure>(item_type);
  });
}
void TreasureController::treasure_map_trigger_result(const s2c::treasure_map_trigger_result& m) {
  forgetDig();
  if (m.is_enter_fb)
    return the<RiChangFuBenController>().showFubenEnterEffect(
        {.func = guard([this] {
           setIsAuToBuy(true);  // in each new vault, boxes are at first paid without a question
           send<c2s::enter_treasure_map>(state.item_type);
         })});
  endDig(asListed(m.itemtypes, m.nums));
}
void TreasureController::endDig(std::vector<Item> found) {
  state.found = std::move(found);
  ShowxunBaoAwardResult();
  const bool hasChosenAnotherWay = isSettingOut();
  if (!hasChosenAnotherWay) goOn();
}
/// If the connection was lost during a dig, the player continues it, or sees what the server has found meanwhile. If the map leads to a
/// vault, the server itself takes them there.
void TreasureController::onEntered(const Event::EnterGameEnd&) {
  const i64 mapsBefore = state.mapsBeforeDig;
  const bool wasDigging = mapsBefore != 0;
  if (!wasDigging) return;
  state.mapsBeforeDig = 0;
  const bool hasServerTakenMap = the<BagController>().getItemCount(state.item_type) != mapsBefore;
  if (!hasServerTakenMap) return dig(state.item_type);
  const auto map = treasureMap(state.item_type, the<GameData>().getServerStartDay());
  endDig(awardsOf(map->dig_types, map->dig_nums));
}
/// Continues the hunt or the task that the treasure map has interrupted. Otherwise the player would stand idle at the place of the dig.
void TreasureController::goOn() {
  const i64 task = state.interrupted == AI_STATA_TASK ? the<taskController>().getMainTaskId() : 0;
  if (task)
    ask(Ask::setAIState{.state = AI_STATA_TASK, .task_id = task});
  else if (state.interrupted == AI_STATA_TASK || isHunt(state.interrupted))
    returnToHunt();
}
void TreasureController::onMap(const Event::MapChange& e) {
  setTipsBox();  // so that the next vault shows its hint
  digging.stop();
  const bool isInFieldOfDig = e.mapId == state.field;
  if (!isInFieldOfDig) forgetDig();
  const bool wasInVault = std::exchange(state.isInVault, TreasureConst::firstBoxOn(e.mapId) != nullptr);
  if (wasInVault && isInFieldOfDig) goOn();  // not on other maps: there, the player has chosen something else to do
}
void TreasureController::ShowxunBaoAwardResult() {
  if (state.found.empty() || the<ViewManager>().getOpenedUI("xunBaoAwardResult")) return;
  open(Open::xunBaoAwardResult{.awards = std::exchange(state.found, {}), .treasure = true});
}

// ---- the vault

void TreasureController::setIsAuToBuy(bool on) {
  state.autoBuy = on;
  send<c2s::use_diamond_open_treasure_box>(on);
  dispatch(Event::VaultChange{});
}
void TreasureController::treasure_map_show(const s2c::treasure_map_show& m) {
  state.boxes.clear();
  const auto items = asListed(m.itemtypes, m.nums);
  for (size_t i = 0; i < items.size(); ++i) state.boxes.push_back({items[i], valueAt(m.is_takes, i) == 1});
  the<ViewManager>().open("TreasureVaultPanel");
  dispatch(Event::VaultChange{});
}
void TreasureController::treasure_map_open_box(const s2c::treasure_map_open_box& m) {
  send<c2s::use_diamond_open_treasure_box>(state.autoBuy);  // opens no box: by the protocol, the setting is sent again after each box
  if (!hasPlace(state.boxes, m.index)) return;
  auto& box = nth(state.boxes, m.index);
  box.is_take = true;
  removeTipsBox();
  dispatch(Event::VaultChange{});
  const bool areAllOpen = getAwardTakeNum() >= std::ssize(state.boxes);
  if (!areAllOpen) return open(Open::TreasureResultView{box.item});
  std::vector<Item> all;
  for (auto& each : state.boxes) all.push_back(each.item);
  open(Open::TreasureAward{
      .title = "满载而归", .desc = "宝库中的宝箱已全部开启", .awards = all, .light = true, .callfunc = [] { send<c2s::leave_map>(); }});
}

// ---- the hint on the first box of a vault

void TreasureController::onThing(const Event::AddInteractiveEntity& e) {
  if (const auto thing = the<SceneController>().getActorVo(e.role_id)) addTipsBox(*thing);
}
/// Puts the hint on the vault's first box, unless a box has or had the hint already.
void TreasureController::addTipsBox(const ActorVo& thing) {
  const auto* first = TreasureConst::firstBoxOn(the<MainPlayData>().mapId);
  if (!first || thing.getConfigID() != first->config || thing.getGridPos() != first->at) return;
  if (!state.tipsBox) state.tipsBox = thing.getId();
}
void TreasureController::removeTipsBox() {
  if (state.tipsBox) state.tipsBox = wasHinted;  // not 0: addTipsBox() would show the hint again
}

// ---- the boxes of the vault

i64 TreasureController::getAwardTakeNum() const { return std::ranges::count(state.boxes, true, &Box::is_take); }
/// The map that has led to this vault.
static Found<TreasureMapData> vaultHere() {
  for (const i64 item : TreasureConst::maps)
    if (const auto map = treasureMap(item, the<GameData>().getServerStartDay()))
      if (map->vault && map->map_id == the<MainPlayData>().mapId) return map;
  return {};
}
/// The price of the next box in diamonds; nothing if there is none.
std::optional<i64> TreasureController::getConditionCount() const {
  const auto map = vaultHere();
  const auto taken = size_t(getAwardTakeNum());
  if (!map || taken >= std::min(map->prices.size(), state.boxes.size())) return {};
  return map->prices[taken];
}
void TreasureController::openNextBox(const BaseView* of, std::function<void()> sent) {
  const auto price = getConditionCount();
  if (!price) return;  // no box is left
  if (!the<MainPlayData>().has(Diamond, *price)) return the<TipController>().showTipsGetItem(Diamond);
  const auto buy = [sent = std::move(sent)] {
    send<c2s::open_treasure_box>();
    sent();
  };
  const bool isFree = *price == 0;
  if (state.autoBuy || isFree) return buy();
  the<TipController>().showConfirm(of, {.text = text("<font align=center>是否花费%s钻石开启下一个宝箱？</font>", *price), .onFirst = buy});
}
