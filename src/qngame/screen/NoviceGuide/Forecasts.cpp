#include "qngame/screen/NoviceGuide/Forecasts.h"

#include "core/data/gamedata.h"
#include "core/sdk/sdkutil.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/screen/NoviceGuide/NoviceController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Privileges/tequanController.h"

/// What comes next on this server, and what new players are offered on their way.
using Me = NoviceController;

static const HudOffer offer{BUTTON_WFYG, SYS_FORECASTS, "玩法预告", [] { return !the<Me>().getNewPlayingNoticeDatas().empty(); }};
enum BookKey : i64 { BOOK_OPENED = 100, BOOK_ROWS = 101 };  // of MODULE_TYPE_YSBK_POS

/// The rows that count for this player on this server, each with its own day.
static std::vector<Forecast> getForecasts() {
  std::vector<Forecast> all;
  if (SdkUtil::isShenHe()) return all;
  const auto& server = the<GameData>();
  for (auto& row : table<NewPlayingNotice>().all()) {
    const bool merged = row.merge_count > 0;
    if (the<MainPlayData>().getAllLevel() < row.level || (merged && row.merge_count != server.getServerMergetCnt())) continue;
    all.push_back({&row, merged ? server.getServerMergetDay() : server.getServerStartDay()});
  }
  return all;
}
std::vector<Forecast> Me::getNewPlayingNoticeDatas() const {
  auto all = getForecasts();
  std::erase_if(all, [](auto& f) { return f.day < f.row->notice_day || f.day > f.row->open_day; });
  return all;
}
std::optional<Forecast> Me::getSysNoticeCfg() const {
  for (auto& f : getNewPlayingNoticeDatas())
    if (f.day < f.row->open_day) return f;
  return {};
}
std::optional<Forecast> Me::getSysTemPushData() const {
  for (auto& f : getForecasts())
    if (f.day == f.row->open_day && !getPushModuleTag(f.row->id)) return f;
  return {};
}

void Me::remember(ModuleType type, const List& keys, const List& values) {
  the<GlobalController>().setModuleData(type, keys, values);
  for (size_t i = 0; i < keys.size(); ++i) the<MainPlayData>().setLocalModuleInfo(type, keys[i], values[i]);
}
i64 Me::getPushModuleTag(i64 key) const { return SdkUtil::isShenHe() ? 1 : the<MainPlayData>().getModuleData(MODULE_TYPE_SYSPUSHTAG, key); }
void Me::setPushModuleTag(i64 key) { remember(MODULE_TYPE_SYSPUSHTAG, {key}, {1}); }
void Me::checkCanPushSys() {
  constexpr i64 least = 180;
  const auto today = getSysTemPushData();
  if (today && the<MainPlayData>().getAllLevel() >= least)
    open(Open::guide_wanfa_push{today->row->id});
  else
    the<ViewManager>().close("guide_wanfa_push");
}

bool Me::getWanFaYuGaoIsOpened() const { return the<MainPlayData>().getModuleData(MODULE_TYPE_YSBK_POS, BOOK_OPENED) == 1; }
void Me::setWanFaYuGaoIsOpened(bool opened) { remember(MODULE_TYPE_YSBK_POS, {BOOK_OPENED}, {opened}); }
/// Whether the book has something new. It has when its pages are not as many as they were.
bool Me::checkWFYGShow() {
  if (!the<MainPlayData>().hasModuleData(MODULE_TYPE_YSBK_POS)) return false;
  const i64 rows = i64(getNewPlayingNoticeDatas().size());
  if (rows && rows != the<MainPlayData>().getModuleData(MODULE_TYPE_YSBK_POS, BOOK_ROWS))
    remember(MODULE_TYPE_YSBK_POS, {BOOK_OPENED, BOOK_ROWS}, {0, rows});
  return rows && !getWanFaYuGaoIsOpened();
}

bool Me::checkShouChongIsShow() const {
  return the<MainPlayData>().hasModuleData(MODULE_TYPE_TOTAL_FIRST_CHARGE) && TransportUtil::is_open_sys(SYS_FIRST_CHARGE) &&
         !ask(Ask::IsgetSCAwardByType{1}) && !firstChargeShown;
}

/// The boss feast has a bubble at the button of the opening activities, in the first week.
void Me::showBSSYTipView(bool show) {
  constexpr i64 week = 7;
  if (!show && !std::exchange(feast.wanted, show).value_or(true)) return;
  feast.wanted = show;
  feast.shown = show && TransportUtil::is_open_sys({SYS_ACTIVITY, 1}) && the<GameData>().getServerStartDayWithZone() <= week;
  if (feast.shown)
    ask(Ask::openADView{BUTTON_KFHD});
  else
    ask(Ask::closeADView{BUTTON_KFHD});
}

void Me::onMapOpenCallBack(i64 task) {
  const auto moment = table<XinshouMoment>().find(task);
  if (moment && moment->map_id && the<MainPlayData>().getModuleData(MODULE_TYPE_KILL_NEW_SW_CL, moment->map_id) != 1)
    showGuideMapOpen(task);
}
void Me::showGuideMapOpen(i64 task) { open(Open::guide_map_open{task}); }
void Me::showRedPacketView(i64 packet) {
  if (table<XinshouPacket>().find(packet)) open(Open::guide_redPacket_view{packet});
}
void Me::showNewTopMsg(i64 messages) { open(Open::guide_top_message{messages}); }
/// Nobody is led to what he has.
static bool isOfUse(std::string_view view) {
  if (view == "guide_recommend_guild") return !ask(Ask::getUserGuildID{});
  if (view == "guide_equip_gift_tip") return !ask(Ask::IsgetSCAwardByType{1});
  return !view.empty();
}
void Me::beginMoment(i64 task) {
  const auto moment = table<XinshouMoment>().find(task);
  if (!moment) return;
  onMapOpenCallBack(task);
  if (moment->messages) showNewTopMsg(moment->messages);
  if (moment->packet && the<MainPlayData>().getModuleData(MODULE_TYPE_DALAO_RED_PACKAGE, moment->packet) != RED_PACKET_TAKEN)
    showRedPacketView(moment->packet);
  if (moment->trial && !the<MainPlayData>().getModuleData(MODULE_TYPE_TRIALS, moment->trial)) send<c2s::begin_trial>(moment->trial);
  if (isOfUse(moment->view)) the<ViewManager>().open(moment->view);
}
