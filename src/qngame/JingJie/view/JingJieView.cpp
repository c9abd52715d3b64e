/*
 * Shows the realm of the role or the hero: the current level on the left, the next on the right,
 * and the demands between them. One page class serves both, and a Twin supplies what differs.
 * updateView reads the level and fills the panels, then showConditions works out whether a rise is
 * possible. The buttons send the request, and the page redraws when the changed level arrives as
 * an attribute event.
 */
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/JingJie/JingJieController.h"
#include "qngame/NoviceGuide/messages.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/item/Cost.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// What sets the hero's page apart from the role's.
struct Twin {
  bool hero;
  std::string_view power;
  i64 JingjieData::*required;
  i64 guide;
  int preview;
  // Both patterns must keep their %s, where the finished text is put in.
  std::string_view demands = "%s", attributes = "%s";  // around the texts
  const CharacterData& who() const { return characterOf(hero); }
};
constexpr Twin role{false, "角色战力", &JingjieData::req_user_combat, NoviceConst::guide_role_jingjie, 1};
constexpr Twin hero{true,
                    "英雄战力",
                    &JingjieData::req_hero_combat,
                    NoviceConst::guide_hero_jingjie,
                    2,
                    "<font align=center>%s</font>",
                    "<font align=center valign=center>%s</font>"};

/// A realm page: what the current and the next level give, and what it takes to get there.
class RealmPage : public BaseView {
  struct Panel {
    W self, name, stage, middleTitle, next_title, attrBG_1, attrBG_2, fightBG;
  };
  struct {
    W btnUp, act_btn, getPic, btnYL, guide_layer, roleNode, pic_6, req_value, req_item;
    Panel leftBG, rightBG;
  } ui = bound();
  // Empty at the top level; each use of its fields has to come after a test for that.
  Found<JingjieData> next;
  // Held by reference, so the Twin must outlive the page; the two constants above last as long as
  // the program.
  const Twin& twin;
  i64 level = 0;
  bool guiding = false;
  // Holds the reason why a rise is refused, or none when it may go ahead.
  Can can;

 public:
  explicit RealmPage(const Twin& twin) : twin(twin) {
    using Me = RealmPage;
    listen<&Me::onPlayer, &Me::onHero>();
    onClick<&Me::rise>(ui.btnUp);
    onClick<&Me::rise>(ui.act_btn);
    onClick<&Me::showSources>(ui.getPic);
    onClick<&Me::openPreview>(ui.btnYL);
  }
  void updateView() {
    level = twin.who().jingJieLevel;
    next = table<JingjieData>().find(level + 1);
    ui.guide_layer->setVisible(level == 0);
    // At level 0 the guide layer is up and btnUp is disabled; act_btn sends the same request.
    ui.btnUp->setEnabled(level > 0);
    if (level == 0) {
      // Remembered until closing, when the level tells whether the guided first rise took place.
      guiding = true;
      ask(Ask::startDoEvent{twin.guide});
    }
    showPanel(ui.leftBG, table<JingjieData>().find(level));
    showPanel(ui.rightBG, next);
    ui.rightBG.self->setVisible(bool(next));
    ui.pic_6->setVisible(bool(next));
    ui.roleNode->setVisible(bool(next));
    showRole(ui.roleNode, twin.who().playerId);
    // Without a next level the right panel is hidden and the left one moves to the middle: 1000
    // wide with a panel of 400 puts it at 300.
    if (!next) ui.leftBG.self->x = (root().width - ui.leftBG.self->width) / 2;
    // Comes last, because at the top level it disables btnUp again after the line above enabled
    // it.
    showConditions();
  }

 private:
  void onShow() override { showConditions(); }
  void onClose() override {
    // The guide counts as done just when it was started on this page and the level has left 0
    // since.
    if (!guiding || level == 0) return;
    ask(Ask::markNovice{twin.guide});
    ask(Ask::startToDoTask{});
  }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    // The same page class listens to both events, so each handler first checks that the event
    // concerns its own character.
    if (!twin.hero && e.key == ROLEATTRIB_JINGJIE_LEVEL) updateView();
  }
  void onHero(const Event::HeroDataUpdate& e) {
    if (twin.hero && e.key == ROLEATTRIB_JINGJIE_LEVEL) updateView();
  }

  // Also takes an empty row, as on the left at level 0 when the table has none: the effect id,
  // stage and attributes are then 0 and a text says nothing has been reached yet.
  void showPanel(Panel& p, Found<JingjieData> row) {
    const int job = int(twin.who().job);
    // Each job has its own block of 10000 attribute ids: id 500 for job 2 becomes 20500. An id of
    // 0 stays 0, so it still means no attributes.
    const i64 attributes = row && row->attribute_id ? row->attribute_id + job * 10000 : 0;
    p.name->setPictureName("");
    p.name->loop(int(JingJieController::getJingJieTitleEffectByType(row ? row->level : 0)));
    // Rounds up to the realm: levels 1 to 3 give 1, level 4 gives 2.
    p.stage->setText(std::to_string(row ? (row->level + 2) / 3 : 0));
    const auto lines = attributes ? getTheTwoAttrFormatStr(attributes, {.job = job}) : TwoTexts{"尚未突破", ""};
    p.attrBG_1->setText(textOf(twin.attributes, lines.first));
    p.attrBG_2->setText(textOf(twin.attributes, lines.second));
    p.fightBG->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(attributes, job), .hideBg = true});
  }
  void showConditions() {
    // Cleared first, so a reason from an earlier state does not linger once the demands are met.
    can = {};
    if (!next) {
      ui.req_value->setText("");
      ui.req_item->setText("");
      ui.btnUp->setEnabled(false);
      ui.btnUp->setText("已满级");
      return ui.leftBG.next_title->setPictureName("jingjie_text_3.png");
    }
    const Cost power{twin.who().fight, (*next).*twin.required};
    const auto reached = text("%s/%s", getFormatNum(power.have), getFormatNum(power.need));
    ui.req_value->setText(textOf(twin.demands, text("%s:%s", twin.power, power.coloured(reached))));
    if (!power.payable()) can = "不满足破境条件";
    const Cost items = Cost::item(next->req_item_type, next->req_item_num);
    const auto held = text("%s/%s", items.have, items.need);
    ui.req_item->setText(textOf(twin.demands, text("消耗%s:%s", getItemName(next->req_item_type), items.coloured(held))));
    // Set after the power check, so when both fall short the missing item is the reason given.
    if (!items.payable()) can = next->req_item_type;
    // Just the role's button flashes when a rise is possible; the hero's does not.
    ui.btnUp->flash(bool(can) && !twin.hero);
  }

  void rise() {
    // The button can be pressed with demands unmet; the player is then told the reason and nothing
    // is sent.
    if (!can) return refuse(can);
    if (twin.hero)
      send<c2s::hero_up_jing_jie_level>();
    else
      send<c2s::up_jing_jie_level>();
  }
  void showSources() {
    the<TipController>().showTipJumpView(
        {.parent = ui.getPic, .id = 10217, .offx = 142, .offy = 35, .callFunc = guard([this] { getWindow().close(); })});
  }
  void openPreview() { open(Open::JingJiePreview{.showType = twin.preview}); }
};
// Gives the shared page a default constructor with the role's Twin, so that it can be registered
// as a view of its own.
struct JingJieView : RealmPage {
  JingJieView() : RealmPage(role) {}
};
struct HeroJingJieView : RealmPage {
  HeroJingJieView() : RealmPage(hero) {}
};
const View<JingJieView> rolePage;
// Both entries use the hero's page with the role's layout; the second registers it under another
// name.
const View<HeroJingJieView> heroPage{{.layout = "JingJieView"}}, inTheHerosWindow{{.name = "HeroRealmView", .layout = "JingJieView"}};
// The tabs find their pages by view name, so these strings must match the names of the views
// above.
const TabWindow window{{.name = "JingJieBaseView", .sys_id = {SYS_JINGJIE}, .red_dot = 100160000},
                       Frame::Window,
                       "境    界",
                       {{"主角", "JingJieView", 100161000}, {"英雄", "HeroJingJieView", 100187000}}};
}  // namespace
