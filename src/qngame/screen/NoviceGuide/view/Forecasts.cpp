#include "qngame/screen/NoviceGuide/Forecasts.h"
#include "core/ui/controls.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/growth/ZhuanSheng/Turn.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/AI/AllMapHunter.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Scene/orders.h"

/// Popups and pages that announce what opens today, on later days, or with the next turn of reincarnation.
namespace {
constexpr double newsStays = 60;  // seconds until the popup closes by itself; the hunt goes on behind it

/// The book that announces the next systems, each on a page of its own.
class guide_wanfa_notice2 : public BaseView {
  struct Page {
    W img1, imgIcon, openTxt, rlabRule, rlabGo;
  };
  struct {
    RowList<Page, Forecast> s_pagerView;
    W none, s_btn_back, s_btn_next;
  } ui = bound();

 public:
  guide_wanfa_notice2() {
    listen<&guide_wanfa_notice2::onDay>();
    ui.s_pagerView.onDraw([this](Page& page, const Forecast& f) { draw(page, f); });
  }
  void updateView(const Open::guide_wanfa_notice2& how) {
    const auto pages = the<ForecastController>().getNewPlayingNoticeDatas();
    the<ForecastController>().setWanFaYuGaoIsOpened(true);
    ui.s_pagerView.show(pages);
    ui.none->setVisible(pages.empty());
    const auto at = std::ranges::find(pages, how.forecast, [](auto& f) { return f.row->id; });
    if (at != pages.end()) ui.s_pagerView.scrollTo(size_t(at - pages.begin()));
    for (W button : {ui.s_btn_back, ui.s_btn_next}) button->setVisible(pages.size() > 1);
    bindPageButtons(ui.s_pagerView, ui.s_btn_back, ui.s_btn_next);
  }

 private:
  void onDay(const Event::IsOtherDayChange&) { updateView({}); }
  void draw(Page& page, const Forecast& f) {
    page.img1->setPictureName(text("ui/jpg/sys_open/a_yg_bg_%s.png", f.row->id));
    page.imgIcon->setPictureName(std::string(f.row->icon));
    page.openTxt->setText(f.day < f.row->open_day ? f.openTxt() : "");
    page.rlabRule->setText(std::string(f.row->desc));
    page.rlabGo->setVisible(!f.row->sys_id.empty() && TransportUtil::checkCanShowGetWay(f.row->sys_id));
    page.rlabGo->clicked = [this, command = f.row->sys_id] { TransportUtil::leave(*this, command); };
  }
};
const View<guide_wanfa_notice2> book{{.style = Style::Modal, .sys_id = {SYS_FORECASTS}, .red_dot = 4801}};

/// The popup on the day when a system opens.
class guide_wanfa_push : public BaseView {
  struct {
    W s_rule, s_icon, btn_go, btn_confirm;
  } ui = bound();
  Found<NewPlayingNotice> row;

 public:
  guide_wanfa_push() {
    onClick<&guide_wanfa_push::go>(ui.btn_go);
    onClick<&guide_wanfa_push::close>(ui.btn_confirm);
  }
  void updateView(const Open::guide_wanfa_push& how) {
    row = table<NewPlayingNotice>().find(how.forecast);
    if (!row) return;
    ui.s_rule->setText(std::string(row->desc));
    showWay(ui.btn_go, row->sys_id);
    ui.s_icon->setPictureName(std::string(row->icon));
    the<ForecastController>().setPushModuleTag(row->id);
  }
  void onClose() override { the<HudController>().checkOpen(); }

 private:
  void go() {
    if (row) TransportUtil::split_event_by_str(row->sys_id);
  }
};
const View<guide_wanfa_push> push{{.order = UI_ORDER_NEWS, .comes = Comes::InTurn, .stays = newsStays, .allwayAlive = true}};

/// Announces what the next turn of reincarnation opens, and shows ways to gain experience. Its button leads to the page of that turn or,
/// before the player has the level for it, to a hunt.
class zhuanshengTip : public BaseView {
  struct {
    W first, sys_icon1, sys_icon2, sys_icon3, opens, tip1, tip2, tip3, go;
  } ui = bound();
  enum Place : i64 { Dungeon = 13, Task = 16 };  // both lead to the keeper of the experience dungeon

 public:
  zhuanshengTip() {
    for (W icon : {ui.sys_icon1, ui.sys_icon2, ui.sys_icon3}) icon->clicked = [] { the<TipController>().showTip("转生后开启"); };
    onClick<&zhuanshengTip::travel>(ui.tip1, Task);
    onClick<&zhuanshengTip::travel>(ui.tip2, Dungeon);
    onClick<&zhuanshengTip::openBosses>(ui.tip3);
    onClick<&zhuanshengTip::goOn>(ui.go);
    listen<&zhuanshengTip::onMap>();
    on<Event::PlayerDataUpdate, ROLEATTRIB_METEM_LEVEL, &zhuanshengTip::close>();
  }
  void updateView() {
    const i64 turns = the<MainPlayData>().metemLevel;
    const bool isFirstTurn = turns == 0;
    ui.first->setVisible(isFirstTurn);
    ui.opens->setText(isFirstTurn ? "" : openedByTurns(turns + 1, OfPlayer));
    const bool isDungeonOpen = RiChangFuBenController::getExpFloors().canEnter();
    for (W wayToDungeon : {ui.tip1, ui.tip2}) wayToDungeon->grey = !isDungeonOpen;
    ui.go->flash(isReady());
    ui.go->setText(isReady() ? "前往转生" : text("前往%s打怪", getScene(myField()->mapid)->name));
  }

 private:
  void travel(Place place) {
    if (const auto floors = RiChangFuBenController::getExpFloors(); !floors.canEnter())
      return the<TipController>().showTip(text("%s开启", getReqLevelStr(table<ExpFuBenData>().find(floors.next)->req_zs)));
    close();
    the<SceneController>().onActivityTeleport(place);
  }
  static bool isReady() { return isDue(Turn({myself()}, Turn::kinds[0]).steps.front()); }
  void goOn() {
    if (isReady()) return TransportUtil::leave(*this, TransportUtil::wayTo(SYS_ROLE, 3));  // the page of reincarnation
    close();
    goHunting();
  }
  void openBosses() { the<ViewManager>().open("BossPanelView"); }
  void onMap(const Event::MapChange&) { close(); }  // the popup may have led the player there
};
const View<zhuanshengTip> turnTip{{.order = UI_ORDER_NEWS, .comes = Comes::InTurn, .stays = newsStays, .allwayAlive = true}};
}  // namespace
