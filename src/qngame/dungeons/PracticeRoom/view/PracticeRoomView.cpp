#include "core/data/language.h"
#include "core/data/time.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "platform/widget/screen.h"
#include "qngame/dungeons/PracticeRoom/PracticeRoomController.h"
#include "qngame/dungeons/PracticeRoom/constData/PracticeRoomConst.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/orders.h"

namespace {
using namespace PracticeRoomConst;
PracticeRoomController& room() { return the<PracticeRoomController>(); }

/// The page of drill grounds, with those for about the player's level and the one for VIPs.
class PracticeRoomView : public BaseView {
  struct Ground {
    W scene, picture, img_ZS;
  };
  struct {
    RowList<Ground, const DrillGroundData*> pgvList;
    W btnGo, btn_help, btn_award, lab_award, btnGoGet, auto_red, lab_req, labSceneName, labValue;
  } ui = bound();
  size_t chosen = 0;
  static constexpr i64 sourcesOfPoints = 10027;  // a row of BottomData

 public:
  PracticeRoomView() {
    using Me = PracticeRoomView;
    listen<&Me::onModule, &Me::onPlayer, &Me::onDay>();
    onClick<&Me::go>(ui.btnGo);
    onClick<&Me::help>(ui.btn_help);
    onClick<&Me::openGift>(ui.btn_award);
    onClick<&Me::showSources>(ui.btnGoGet);
    onClick<&Me::toggleReminder>(ui.auto_red);
    ui.pgvList.onDraw([](Ground& row, const DrillGroundData* ground) {
      const std::string name(getScene(ground->map_id)->name);
      row.scene->setPictureName(text("practiceroom_%s.jpg", name));
      row.picture->setPictureName(text("practiceroom_%s.png", ground->name));
      row.picture->setText(name);
      row.img_ZS->setVisible(ground->req_vip_level > 0);
    });
    ui.pgvList.onSelect([this](const DrillGroundData* ground) { show(*ground); });
  }
  void updateView() {
    showGrounds();
    const bool canEnterVip{ui.pgvList.data().back()->admits(myself())};
    ui.pgvList.selectAt(canEnterVip ? ui.pgvList.data().size() - 1 : 0);
    ui.auto_red->checked = room().getIsLGFRedTips();
    showPoints();
    showGift();
  }

 private:
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type == MODULE_TYPE_VALUE_TYPE) showPoints();
    if (e.type == MODULE_TYPE_DAILY_VIM) showGift();
  }
  void onDay(const Event::IsOtherDayChange&) { showPoints(); }  // the event to which btnGoGet leads may be over
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (e.key == ROLEATTRIB_VIP_LEVEL) showPoints();  // the chosen ground may be the one for VIPs
    if (!isLevel(e.key)) return;
    showGrounds();
    ui.pgvList.selectAt(std::min(chosen, ui.pgvList.data().size() - 1));
    showGift();
  }
  /// Shows the highest ground that the player may enter, the next one, and the one for VIPs.
  void showGrounds() {
    const auto all = table<DrillGroundData>().all();
    const size_t vip = all.size() - 1;  // the place of the ground for VIPs
    size_t reached = 0;
    while (reached + 1 < vip && the<MainPlayData>().getAllLevel() >= all[reached + 1].req_min_level) ++reached;
    std::vector<const DrillGroundData*> grounds{&all[reached]};
    if (reached + 1 < vip) grounds.push_back(&all[reached + 1]);
    grounds.push_back(&all[vip]);
    ui.pgvList.show(std::move(grounds));
  }
  void show(const DrillGroundData& ground) {
    chosen = ui.pgvList.indexOf(&ground);
    const bool hasLevel = the<MainPlayData>().getAllLevel() >= ground.req_min_level;
    ui.lab_req->setText(text("<font align='center'>进入条件：<font color=%s>%s</font></font>", hasLevel ? "#00ff00" : "#ff0000",
                             getReqLevelStr(ground.req_min_level)));
    ui.labSceneName->setText(text("1练功点=%s经验", getFormatNum(room().getAwardExp(ground.base_exp))));
    showPoints();
  }
  void showPoints() {
    ui.btnGoGet->setVisible(!TransportUtil::openLinks(sourcesOfPoints).empty());
    ui.labValue->setText(std::to_string(the<MainPlayData>().getJingLi()));
    const auto& grounds = ui.pgvList.data();
    const bool isOpen = chosen < grounds.size() && grounds[chosen]->admits(myself());
    ui.btnGo->flash(room().isJiaoChangRed() && isOpen);
    ui.btnGo->grey = !isOpen || !the<MainPlayData>().getJingLi();
  }
  void showGift() {
    const bool taken = room().isgetRCAward();
    ui.btn_award->setVisible(the<MainPlayData>().metemLevel >= MRJL_OPEN_LEVEL);
    ui.lab_award->setVisible(ui.btn_award->visible);
    ui.lab_award->setText(taken ? "<font color='#d1b170'>明日可领取</font>" : "<font color='#00ff00'>可领取</font>");
    ui.btn_award->flash(!taken);
  }

  void go() {
    const DrillGroundData ground = **ui.pgvList.selected();
    if (const Can can = ground.canEnter(myself()); !can) return refuse(can);
    room().setCurMapId(ground.id);  // remembers the ground, not its map
    the<RiChangFuBenController>().showFubenEnterEffect({.func = [map = ground.map_id] { send<c2s::enter_drill_fround>(map); }});
  }
  void help() { the<TipController>().showTextTips(lang(446)); }
  void openGift() { the<ViewManager>().open("PracticeRoomAwardView"); }
  void showSources() {
    the<TipController>().showTipJumpView(
        {.parent = ui.btnGoGet, .id = sourcesOfPoints, .offx = 142, .offy = 0, .callFunc = guard([this] { getWindow().close(); })});
  }
  void toggleReminder() {
    room().setIsLGFRedTips(!room().getIsLGFRedTips());
    ui.auto_red->checked = room().getIsLGFRedTips();
    showPoints();
  }
};
const View<PracticeRoomView> page;
const TabWindow window{{.name = "PracticeRoomBaseView", .sys_id = {SYS_PRACTICE_ROOM}, .red_dot = 100273100},
                       Frame::Window,
                       "练功房",
                       {{"练功房", "PracticeRoomView"}}};

/// The window with the daily gift of drill points.
class PracticeRoomAwardView : public BaseView {
  struct {
    W icon, state, btn;
  } ui = bound();

 public:
  PracticeRoomAwardView() {
    listen<&PracticeRoomAwardView::onModule>();
    onClick<&PracticeRoomAwardView::take>(ui.btn);
  }
  void updateView() {
    addGloabItemToNode(ui.icon, {.item_type = AWARD_TYPE, .item_num = AWARD_NUM}, {.bgPath = ""});
    const bool taken = room().isgetRCAward();
    showClaim(ui.btn, taken ? Claim::Taken : Claim::Ready);
    ui.state->setText(taken ? "<font align=center color='#d1b170'>明日可领取</font>" : "<font align=center color='#00ff00'>可领取</font>");
  }

 private:
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type == MODULE_TYPE_DAILY_VIM) updateView();
  }
  void take() {
    if (the<MainPlayData>().getJingLi() < Max_JingLi) return request<c2s::take_daily_vim>(ui.btn);
    room().showLgdfullTip();
    close();
  }
};
const View<PracticeRoomAwardView> gift{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// Warns the player that there is hardly room for more drill points.
class JingLiFullView : public BaseView {
  struct {
    W value, btnCancel, btnConfirm;
  } ui = bound();

 public:
  JingLiFullView() {
    listen<&JingLiFullView::onModule, &JingLiFullView::onMap>();
    onClick<&JingLiFullView::close>(ui.btnCancel);
    onClick<&JingLiFullView::go>(ui.btnConfirm);
  }
  void updateView() {
    // The player has gone to a drill ground, a dungeon or a war while the warning waited. Nobody can jump from there to the practice room.
    if (isActivityMap(the<MainPlayData>().mapId)) {
      room().warnAfterwards();
      return close();
    }
    ui.value->setText(text("%s/%s", the<MainPlayData>().getJingLi(), Max_JingLi));
  }

 private:
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type == MODULE_TYPE_VALUE_TYPE) updateView();  // the drill points are among these numbers
  }
  void onMap(const Event::MapChange&) { updateView(); }
  void go() { TransportUtil::leave(*this, TransportUtil::wayToPlace(entranceOfDrillGrounds)); }
  /// Closes if nobody answers: otherwise the warning would stay until the morning. Its icon on the main screen remains.
  Timer watch = everySecondShown([this] {
    if (the<Screen>().getIdle() > unattended) close();
  });
};
const View<JingLiFullView> full{{.style = Style::Modal, .comes = Comes::InTurn}};

/// Shows how much experience a stay on a drill ground has brought.
class JiaoChangResultView : public BaseView {
  struct {
    W rlabSpend, blabExp;
  } ui = bound();

 public:
  void updateView(const Open::JiaoChangResultView& how) {
    const auto [day, hour, min, sec] = Time::getDHMSByTime(double(how.result.spend_time));
    std::string time = text("%s分%s秒", min, i64(sec));
    if (day || hour) time = text("%s时%s", hour, time);
    if (day) time = text("%s天%s", day, time);
    ui.rlabSpend->setText(
        text("<font align='center'>本次挂机<font color='#00ff00'>%s</font>,消耗<font "
             "color='#00ff00'>%s</font>练功点，获得以下奖励</font>",
             time, how.result.spend_value));
    ui.blabExp->setText(std::to_string(how.result.total_add_exp));
  }

 private:
  void onClose() override {
    constexpr i64 firstGround = 1;
    room().setCurMapId(firstGround);  // forgets which ground the player had chosen
    ask(Ask::startToDoTask{});        // ends the pause of a guide, if there is one
  }
};
const View<JiaoChangResultView> result{{.order = UI_ORDER_TIP, .style = Style::Modal, .stays = resultStays}};
}  // namespace
