#include "core/data/config.h"
#include "core/data/time.h"
#include "core/ui/format.h"
#include "core/ui/sample.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/NpcView/HourBoss.h"
#include "qngame/world/NpcView/NpcViewController.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/NpcView/view/NpcBaseView.h"

/// The windows of NPCs who lead into events.
namespace {
template <class M> bool sendIfIdIs(i64 id) {
  if (i64(M::id) != id) return false;
  send<M>();
  return true;
}
/// Sends the request among M that has this id. Returns false if none has.
template <class... M> bool sendOneOf(i64 id) { return (sendIfIdIs<M>(id) || ...); }
/// Requests of events that only another server knows. Network refers to these objects after they have been sent, so they are kept.
struct ForeignRequests {
  std::map<i64, MessageInfo> byId;
};
/// Sends the request with this number. It has no fields.
void join(i64 client_id) {
  using namespace c2s;
  if (sendOneOf<join_quiz, join_maya_event, join_diamond_feast, join_passion_points, join_night_battle>(client_id)) return;
  const auto [at, isNew] = derived<ForeignRequests>().byId.try_emplace(client_id, MessageInfo{MsgId(client_id), "join_event", {}});
  the<Network>().send(at->second, nullptr);
}

/// Describes an event, and has a button to join it. The texts come from a row of activeEnterDate.
class activityPopupView : public NpcBaseView {
  Found<activeEnterDate> row;
  bool isOpen = false;
  EnterButton button;

 public:
  activityPopupView() { listen<&activityPopupView::onSyncActivity>(); }
  void updateView(const Open::activityPopupView& how) {
    row = table<activeEnterDate>().find(how.npcId);
    const auto npc = getNpc(how.npcId);
    if (!row || !npc) return close();
    isOpen = ask(Ask::getActIsOpen{event()});
    button = {};
    begin(how.npcId, npc->name, row->title);
    if (!row->dest1.empty()) addNewAlable(std::string(row->dest1));
    if (!row->dest2.empty()) {
      addATitleItem("活动规则");
      addALabItem(std::string(row->dest2));
    }
    if (!row->award.empty()) {
      addNullItem(20);
      addATitleItem("活动奖励");
      addAwardItem(row->award, row->amount);
    }
    if (row->client_id) button = addDefualBtn("参加活动", [this] { enter(); });
    refrushBtn();
    updateUI();
  }

 private:
  i64 event() const { return row->liveness_id.value_or(0); }  // 0: players can join at any time
  bool canJoin() const { return isOpen || event() < 1; }
  void refrushBtn() {
    if (!button.btnEnter.widget) return;
    button.lab_state->setVisible(!canJoin());
    button.btnEnter->flash(canJoin());
    button.btnEnter->grey = !canJoin();
  }
  void onSyncActivity(const Event::SYNC_ACTIVITY_STATUS& e) {
    if (!row || e.type != event()) return;
    isOpen = e.status;
    refrushBtn();
  }
  void enter() {
    if (!canJoin()) return the<TipController>().showTip("活动未开启");
    join(*row->client_id);
    closeOnArrival();  // also closes the window whose link has led to this NPC
    close();
  }
};
const View<activityPopupView> popup{NpcBaseView::row};
const NpcSpeaker heralds{[](i64 npc) {
                           const auto event = table<activeEnterDate>().find(npc);
                           if (!event) return false;
                           const auto window = event->viewName.value_or("");
                           if (window.empty() || window == "activityPopupView") return talk<Open::activityPopupView>(npc);
                           the<ViewManager>().open(window);
                           return true;
                         },
                         NpcSpeaker::OfEvents};
/// While red packets fall, the god of money has no window: it would cover the ground where they lie.
const NpcSpeaker moneyGod{[](i64 npc) {
  if (npc != NpcViewConst::moneyGod || !ask(Ask::getActIsOpen{NpcViewConst::redPacketFall})) return false;
  the<TipController>().showTip("红包即将落下，手快有！");
  return true;
}};

using NpcViewConst::mayaTemple, NpcViewConst::mayaFloors;

/// The floor of the Maya temple whose keeper this NPC is: 0 the entrance, 7 the last floor; nothing for other NPCs.
std::optional<i64> templeFloorOf(i64 npcId) {
  if (npcId == NpcViewConst::templeEntrance) return 0;
  for (auto& floor : table<FuBenMYSDMap>().all())
    if (floor.npc && floor.npc == npcId) return floor.id;
  return {};
}

/// The window of the keepers of the Maya temple, at its entrance and on each floor.
class activityEnterMaYa : public NpcBaseView {
  i64 floor = 0;                     // the keeper's
  Found<FuBenMYSDMap> playersFloor;  // none outside of the temple
  EnterButton entrance;

 public:
  activityEnterMaYa() { listen<&activityEnterMaYa::onActivity, &activityEnterMaYa::onItems>(); }
  void updateView(const Open::activityEnterMaYa& how) {
    const auto row = table<activeEnterDate>().find(how.npcId);
    floor = templeFloorOf(how.npcId).value_or(0);
    playersFloor = NpcViewConst::getTempleFloor(the<MainPlayData>().mapId);
    begin(how.npcId, getNpc(how.npcId)->name, row->title);
    if (floor == 0)
      showEntrance(*row);
    else if (floor == mayaFloors)
      showLastFloor(*row);
    else
      showFloor(*row);
    updateUI();
  }

 private:
  /// When the temple closes, its keeper has nothing left to offer. Players who wait at the entrance see that it opens.
  void onActivity(const Event::SYNC_ACTIVITY_STATUS& e) {
    if (e.type != mayaTemple) return;
    if (!e.status) return close();
    if (floor == 0) showState();
  }
  /// At the entrance, says whether the temple is open.
  void showState() {
    entrance.refreshTime->setText(ask(Ask::getActIsOpen{mayaTemple}) ? "" : "<font color='#ff0000' align=center>活动未开启</font>");
    entrance.btnEnter->grey = !mayGoDownOrTakePrize();
  }
  void showEntrance(const activeEnterDate& row) {
    constexpr i64 rules = 650;
    addATitleItem("活动规则");
    addALabItem(std::string(row.dest1));
    addALabItem(std::string(table<ActivityRuleLanguageData>().find(rules)->desc));
    addATitleItem("奖励预览");
    addAwardItem(row.award, row.amount);
    entrance = addDefualBtn(
        "参与活动", [this] { goDownOrTakePrize(); },
        text("<font align=center>参与等级:%s</font>", getReqLevelStr(NpcViewConst::firstTurn)));
    showState();
  }
  void showFloor(const activeEnterDate& row) {
    const auto scene = playersFloor ? getScene(mapBelow(*playersFloor)) : nullptr;
    addATitleItem("活动描述");
    addALabItem(std::string(row.dest1));
    addATitleItem("活动说明");
    addALabItem(text("下层地图:%s", scene ? scene->name : ""));
    if (playersFloor) {  // its row has the prize for players who go down from it
      addALabItem("下层奖励");
      addAwards(awardsOf(playersFloor->award, playersFloor->amount));
    }
    entrance = addDefualBtn("进入下层", [this] { goDownOrTakePrize(); }, wantedScrolls());
  }
  static i64 mapBelow(const FuBenMYSDMap& floor) {
    for (auto& other : table<FuBenMYSDMap>().group(floor.fb_type))
      if (other.id == floor.id + 1) return other.mapid;
    return 0;
  }
  bool hasPassed() const { return numberOf(MAYA_DEEPEST) > floor; }
  i64 needed() const { return playersFloor && !hasPassed() ? playersFloor->req_num : 0; }
  static i64 owned() { return the<BagController>().getItemCount(NpcViewConst::templeScroll); }
  std::string wantedScrolls() const {
    if (hasPassed()) return "";
    return text("<font align=center>玛雅卷轴:%s</font>", setTextColorExp(text("%s/%s", owned(), needed()), owned() >= needed()));
  }
  /// Scrolls that had to wait for room in the bag may come while the window is open.
  void onItems(const Event::UpdateItemEnd&) {
    if (floor && floor < mayaFloors) entrance.condition->setText(wantedScrolls());
  }
  void showLastFloor(const activeEnterDate& row) {
    addATitleItem("排名奖励");
    addALabItem(std::string(row.dest2));
    addDefualBtn("领取奖励", [this] { goDownOrTakePrize(); });
  }
  static i64 numberOf(MayaKey key) { return the<MainPlayData>().getModuleData(MODULE_TYPE_MAYA_TEMPLE, key); }
  bool checkKillAllNeedBoss() const {
    return std::ranges::all_of(playersFloor->bossId, [](i64 boss) { return ask(Ask::isBossBeaten{boss}); });
  }
  Can mayGoDownOrTakePrize() const {
    if (!check_level(NpcViewConst::firstTurn)) return "等级不足";
    const bool isAtEntrance = !floor;
    if (isAtEntrance) return ask(Ask::getActIsOpen{mayaTemple}) ? Can() : Can("活动未开启");
    if (floor == mayaFloors) return numberOf(MAYA_PRIZE_TAKEN) == 1 ? Can("奖励已领取") : Can();
    if (!checkKillAllNeedBoss()) return "击杀完当层所有boss开启";
    if (owned() >= needed()) return {};
    // whether scrolls are waiting, since the bag was full
    const bool isKept = the<BagController>().getItemCount(NpcViewConst::templeScroll, PACKAGE_TYPE_BOSS_PRIZE_STORAGE);
    return isKept ? "玛雅卷轴在BOSS奖励仓库中，请整理背包后取出" : "玛雅卷轴不足";
  }
  /// Leads the player down to the next floor or, on the last one, brings the prize.
  void goDownOrTakePrize() {
    const bool isKeeperElsewhere = floor && !playersFloor;  // the keeper stands on a floor, but the player is outside of the temple
    if (isKeeperElsewhere) return;
    if (const auto may = mayGoDownOrTakePrize(); !may) return refuse(may);
    const bool isLastFloor = floor == mayaFloors;
    if (isLastFloor) {
      send<c2s::take_maya_temple_prize>();
    } else {
      send<c2s::join_maya_temple>();
      closeOnArrival();  // also closes other windows, such as one whose link has led to this NPC
    }
    close();
  }
};
const View<activityEnterMaYa> temple{NpcBaseView::row};
const NpcSpeaker keepers{[](i64 npc) { return templeFloorOf(npc) && talk<Open::activityEnterMaYa>(npc); }};

constexpr double aroundHours = 3;  // seconds: the server may say a little before or after its hours that an event begins or ends
/// Whether the player has won the event: then the server closes it for them, while its hours go on. For players below the event's level, a
/// server may close it at any time.
bool isWon(const Activity& event) {
  const double now = myself().now();
  const bool isInHours = event.startTamp + aroundHours < now && now < event.endTamp - aroundHours;
  return isInHours && check_level(event->level_limit) && !ask(Ask::getActIsOpen{event->id});
}
/// The window of an NPC at the entrance of an event. Its last part is the button that leads in.
class EntranceView : public NpcBaseView {
  EnterButton button;
  Timer clock = every(1, [this] { onTime(); });  // no message tells players who have won that the event's hours are over

 public:
  EntranceView() { listen<&EntranceView::onActivity>(); }

 protected:
  virtual std::vector<Activity> getEvents() const = 0;  // today's events to which the entrance leads
  virtual const char* getWonText() const = 0;           // what the player reads once they have won the present one
  virtual Can canEnter() const = 0;
  virtual void sendRequest() = 0;
  void addEntrance() {
    button = addDefualBtn("参加活动", [this] { enter(); });
    showState();
    updateUI();
  }

 private:
  bool hasWon() const { return std::ranges::any_of(getEvents(), isWon); }
  void showState() {
    const bool isOpen = bool(canEnter());
    button.lab_state->setVisible(!isOpen);
    button.lab_state->setText(hasWon() ? getWonText() : "未开启");
    button.btnEnter->flash(isOpen);
    button.btnEnter->grey = !isOpen;
  }
  void onActivity(const Event::SYNC_ACTIVITY_STATUS&) { onTime(); }
  void onTime() {
    if (button.btnEnter.widget) showState();
  }
  void enter() {
    if (const Can can = canEnter(); !can) return refuse(hasWon() ? Can(getWonText()) : can);
    sendRequest();
    closeOnArrival();  // also closes the window whose link has led to this NPC
    close();
  }
};

class NpcMazeView : public EntranceView {
 public:
  void updateView(const Open::NpcMazeView& how) {
    constexpr i64 rules = 656, dust = 60042001;
    begin(how.npcId, getNpc(how.npcId)->name);
    addATitleItem("活动规则");
    addALabItem(std::string(table<ActivityRuleLanguageData>().find(rules)->desc));
    addATitleItem("活动奖励");
    addAwardItem(List{dust}, List{1});
    addEntrance();
  }

 private:
  std::vector<Activity> getEvents() const override {
    return getLimmitDataByLiveId(Activity_Type_Limit, std::array{NpcViewConst::abyssMaze});
  }
  const char* getWonText() const override { return "今日已通关"; }
  Can canEnter() const override {
    if (const auto level = check_level(NpcViewConst::firstTurn); !level) return text("深渊迷宫%s", level.opensAt());
    return ask(Ask::getActIsOpen{NpcViewConst::abyssMaze}) ? Can() : Can("活动未开启");
  }
  void sendRequest() override { send<c2s::join_abyss_maze>(); }
};
const View<NpcMazeView> maze{NpcBaseView::row};
const NpcSpeaker mazeKeeper{[](i64 npc) { return npc == NpcViewConst::mazeKeeper && talk<Open::NpcMazeView>(npc); }};

/// The window of a gatekeeper: which boss is there or comes next, and what it may leave.
class NpcHourBossView : public EntranceView {
 public:
  NpcHourBossView() { listen<&NpcHourBossView::onNewDay, &NpcHourBossView::onBoss>(); }
  void updateView(const Open::NpcHourBossView& how) {
    shown = how;
    const auto row = table<activeEnterDate>().find(how.npcId);
    begin(how.npcId, getNpc(how.npcId)->name, row->title);
    addATitleItem("活动规则");
    addALabItem(std::string(row->dest2));
    addNext();
    addEntrance();
  }

 private:
  Open::NpcHourBossView shown;
  const HourBoss* next = nullptr;  // null: none comes today any more

  void onNewDay(const Event::IsOtherDayChange&) { updateView(shown); }
  /// A boss comes or goes: the next one may be another.
  void onBoss(const Event::SYNC_ACTIVITY_STATUS& e) {
    if (std::ranges::count(hourBosses, e.type, &HourBoss::event)) updateView(shown);
  }
  std::vector<Activity> getEvents() const override {
    List events;
    for (auto& boss : hourBosses)
      if (boss.keeper == shown.npcId) events.push_back(boss.event);
    return getLimmitDataByLiveId(Activity_Type_Limit, events);
  }
  const char* getWonText() const override { return "本场已战胜"; }
  void addNext() {
    next = nullptr;
    for (auto& event : getEvents()) {
      const double now = myself().now();
      const bool hasJustEnded = event.endTamp - aroundHours < now && !ask(Ask::getActIsOpen{event->id});
      const bool isOver = event.endTamp <= now || hasJustEnded || isWon(event);
      if (isOver || next) continue;
      next = std::ranges::find(hourBosses, event->id, &HourBoss::event);
      const i64 monster = next->monster(myself());
      addATitleItem(text("%s %s", getMonster(monster)->name, Time::getTimeByString2(event->time_start)));
      addALabItem("可能留下：");
      if (const auto drops = getDropShowData(monster)) addAwardItem(drops->drop_show_item, List{});
    }
    if (!next) addATitleItem("今日不再有BOSS现身");
  }
  Can canEnter() const override {
    if (const auto level = check_level(NpcViewConst::firstTurn); !level) return text("挑战%s", level.opensAt());
    return next && ask(Ask::getActIsOpen{next->event}) ? Can() : Can("活动未开启");
  }
  void sendRequest() override { send<c2s::challenge_hour_boss>(); }
};
const View<NpcHourBossView> gatekeeper{NpcBaseView::row};
const NpcSpeaker gatekeepers{
    [](i64 npc) { return std::ranges::count(hourBosses, npc, &HourBoss::keeper) && talk<Open::NpcHourBossView>(npc); }};

/// Shows what the player has earned in the passion-point event.
class PassionPointResultView : public BaseView {
  struct {
    W rlab_str, btn_sure;
    AwardList lv_reward;
  } ui = bound();

 public:
  PassionPointResultView() { onClick<&PassionPointResultView::close>(ui.btn_sure); }
  void updateView(const Open::PassionPointResultView& how) {
    const auto& r = how.result;
    ui.rlab_str->setText(
        text("<font align = 'center' color = '#fcf7a5'>本次活动您累计杀敌<font color = '#00ff00'>%s名</font></font>", r.kill_count));
    ui.lv_reward.show(asListed(r.prize_types, r.prize_nums));
  }
};
const View<PassionPointResultView> result{{.layout = "activityResultView", .style = Style::Modal, .stays = resultStays}};
const Sample sample{Open::PassionPointResultView{{.prize_types = {60020001}, .prize_nums = {5}}}};
}  // namespace
