#include "core/tabs.h"
#include "qngame/JingJie/JingJieController.h"
#include "qngame/services/Ask.h"
#include "qngame/services/AttributeText.h"
#include "qngame/services/Cost.h"
#include "qngame/services/Figures.h"
#include "qngame/services/TipController.h"
#include "qngame/services/TransportUtil.h"

namespace {
constexpr i64 guide_role_jingjie = 31;

/// The role's realm page.
class JingJieView : public BaseView {
  struct Panel {
    W self, name, stage, middleTitle, next_title, attrBG_1, attrBG_2, fightBG;
  };
  struct {
    W btnUp, act_btn, getPic, btnYL, guide_layer, roleNode, pic_6, req_value, req_item;
    Panel leftBG, rightBG;
  } ui = bound();
  Found<JingjieData> next;
  i64 level = 0;
  bool guiding = false;
  Can can;

 public:
  JingJieView() {
    using Me = JingJieView;
    listen<&Me::onPlayer>();
    onClick<&Me::rise>(ui.btnUp);
    onClick<&Me::rise>(ui.act_btn);
    onClick<&Me::showSources>(ui.getPic);
    onClick<&Me::openPreview>(ui.btnYL);
  }
  void updateView() {
    level = the<MainPlayData>().jingJieLevel;
    next = table<JingjieData>().find(level + 1);
    ui.guide_layer->setVisible(level == 0);
    ui.btnUp->setEnabled(level > 0);
    if (level == 0) {
      guiding = true;
      ask(Ask::startDoEvent{guide_role_jingjie});
    }
    showPanel(ui.leftBG, table<JingjieData>().find(level));
    showPanel(ui.rightBG, next);
    ui.rightBG.self->setVisible(bool(next));
    ui.pic_6->setVisible(bool(next));
    ui.roleNode->setVisible(bool(next));
    showRole(ui.roleNode, the<MainPlayData>().playerId);
    if (!next) ui.leftBG.self->x = (root().width - ui.leftBG.self->width) / 2;
    showConditions();
  }

 private:
  void onShow() override { showConditions(); }
  void onClose() override {
    if (!guiding || level == 0) return;
    ask(Ask::markNovice{guide_role_jingjie});
    ask(Ask::startToDoTask{});
  }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (e.key == ROLEATTRIB_JINGJIE_LEVEL) updateView();
  }

  void showPanel(Panel& p, Found<JingjieData> row) {
    const int job = the<MainPlayData>().job;
    const i64 attributes = row && row->attribute_id ? row->attribute_id + job * 10000 : 0;
    p.name->setPictureName("");
    p.name->loop(int(JingJieController::getJingJieTitleEffectByType(row ? row->level : 0)));
    p.stage->setText(std::to_string(row ? (row->level + 2) / 3 : 0));
    const auto lines = attributes ? getTheTwoAttrFormatStr(attributes, {.job = job}) : TwoTexts{"尚未突破", ""};
    p.attrBG_1->setText(lines.first);
    p.attrBG_2->setText(lines.second);
    p.fightBG->setText(attributes ? text("战力 %s", fightCapacity(attributes, job)) : "");
  }
  void showConditions() {
    can = {};
    if (!next) {
      ui.req_value->setText("");
      ui.req_item->setText("");
      ui.btnUp->setEnabled(false);
      ui.btnUp->setText("已满级");
      return ui.leftBG.next_title->setPictureName("jingjie_text_3.png");
    }
    const Cost power{the<MainPlayData>().fight, next->req_user_combat};
    ui.req_value->setText(text("角色战力:%s", power.coloured(text("%s/%s", shortNumber(power.have), shortNumber(power.need)))));
    if (!power.payable()) can = "不满足破境条件";
    const Cost items = Cost::item(next->req_item_type, next->req_item_num);
    ui.req_item->setText(text("消耗%s:%s", getItemName(next->req_item_type), items.coloured(text("%s/%s", items.have, items.need))));
    if (!items.payable()) can = next->req_item_type;
    ui.btnUp->flash(bool(can));
  }

  void rise() {
    if (!can) return refuse(can);
    send<c2s::up_jing_jie_level>();
  }
  void showSources() {
    the<TipController>().showTipJumpView(
        {.parent = ui.getPic, .id = 10217, .offx = 142, .offy = 35, .callFunc = guard([this] { close(); })});
  }
  void openPreview() { open(Open::JingJiePreview{.showType = 1}); }
};
const View<JingJieView> view;
const TabWindow window{{.name = "JingJieBaseView", .sys_id = {SYS_JINGJIE}, .red_dot = 100160000},
                       Frame::Window,
                       "境    界",
                       {{"主角", "JingJieView", 100161000}}};
}  // namespace
