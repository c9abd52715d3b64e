/*
 * Registers the tabbed achievement window and draws its medal page, with a popup for a single
 * condition. The page works from the Medal it is shown; pressing an unfinished condition opens the
 * popup and hands over that condition's table row. The popup then works out a new Medal from the
 * player and looks the row up in it, so its progress is current. Both draw a condition through
 * showCondition. Raising the medal only sends a message: the page changes when new facts are
 * shown.
 */
#include "core/ui/reddot.h"
#include "core/ui/stars.h"
#include "core/ui/tabs.h"
#include "qngame/growth/Achievement/Achievements.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// Requests the player's floor in the heaven pass, which decides how many slots for runes are open.
struct AchievementView : TabView {
  AchievementView() { the<GlobalController>().queryModuleInfo(MODULE_TYPE_HEAVEN_PASS); }
};
// clang-format off
const TabWindow window{{.name = "AchievementView", .sys_id = {SYS_CHENGJIU}, .red_dot = 100300000}, Frame::Window, "成    就", {
    {.title = "成就", .view = "MedalView", .red_dot = 100301000, .titlePath = "ui/title/MedalView.png"},
    {.title = "符文", .view = "RuneBaseView", .red_dot = 100303000, .titlePath = "ui/title/RuneBaseView.png", .numbers = {3}}}, madeOf<AchievementView>};
// clang-format on

struct ConditionRow {
  W title, proBg, pro, proBar, flag, itemImg;
};
// Fills a row for either the medal page's list or the popup. A finished condition swaps its
// progress for the flag, so each visibility is set on every call: list rows can be drawn again for
// another condition.
void showCondition(ConditionRow& row, const Medal::Condition& c) {
  // Forms the part of the picture names that tells conditions apart. A req_type of 5 with data 3
  // gives "5_3", so the title is achievenment_title_5_3.png; with data 0 it is just "5".
  const std::string kind = c.row->data > 0 ? text("%s_%s", c.row->req_type, c.row->data) : text("%s", c.row->req_type);
  row.title->setPictureName(text("achievenment_title_%s.png", kind));
  row.title->setText(std::string(c.row->desc));
  row.itemImg->setPictureName(text("achievenment_img_%s.png", kind));
  row.pro->setText(c.done() ? "已完成" : text("%s/%s", c.have, c.row->req_condition));
  row.proBg->setVisible(!c.done());
  row.proBar->setProgress(double(c.have), double(c.row->req_condition));
  row.flag->setVisible(c.done());
}

/// The page of the medal: what it gives, and the conditions of its next level.
class MedalView : public FactsView<Medal> {
  struct {
    W medalPic, medalDesc, wt1, attrData, next, nextPic, nextDesc, nextData, btnUp, btnPreview;
    RowList<ConditionRow, Medal::Condition> list;
  } ui = bound();

 public:
  MedalView() {
    ui.list.onDraw([](ConditionRow& row, const Medal::Condition& c) { showCondition(row, c); });
    ui.list.onClick([](const Medal::Condition& c) {
      // A finished condition ignores the press, as there is nothing left to go and do for it.
      if (!c.done()) open(Open::AchievementDesc{c.row});
    });
    onClick<&MedalView::rise>(ui.btnUp);
    ui.btnPreview->clicked = [] { the<ViewManager>().open("AchievementPreview"); };
    the<RedDotManager>().bandRedDot(100301100, ui.btnPreview);
  }

 private:
  void show(const Medal& now) override {
    ui.list.show(now.conditions);
    // Level 0 means no medal yet. It is raised to 1 here, so the page shows the first medal, while
    // attributesOf below is told to hide its values. The row is used directly, so the table needs
    // one for each level from 1 to the top.
    const auto medal = table<UpMedalLevelData>().find(within(now.level, 1, now.top));
    addGloabItemToNode(ui.medalPic, {.item_type = medal->item_type}, {.not_show_star = true});
    ui.medalDesc->setText(getItemName(medal->item_type));
    updataXingXing(
        ui.wt1,
        {.lit = starsOf(now.level), .count = levelsOfGrade, .litPicture = "common_xingxing3.png", .unlitPicture = "common_xingxing1.png"});
    ui.attrData->setText(attributesOf(*medal, now.level > 0));
    ui.next->setVisible(!now.isTop());
    // Each condition's row belongs to the next level and also holds that level's medal and
    // attributes, so the first one serves for the preview. At the top there is no next level,
    // hence the check before the row is read.
    if (!now.isTop()) showNext(*nth(now.conditions, 1).row, now.level + 1);
    ui.btnUp->setEnabled(!now.isTop());
    ui.btnUp->setText(now.isTop() ? "已满级" : "升  级");
    // The button flashes only when the medal can rise, but stays enabled below the top, so that a
    // press can still explain what is lacking.
    ui.btnUp->flash(bool(now.canRise()));
  }
  void showNext(const UpMedalLevelData& medal, i64 level) {
    addGloabItemToNode(ui.nextPic, {.item_type = medal.item_type}, {.not_show_star = true});
    ui.nextDesc->setText(text("%s %s星", getItemName(medal.item_type), starsOf(level)));
    ui.nextData->setText(attributesOf(medal));
  }
  // Stars run from 1 to levelsOfGrade within a grade, and level 0 has none. With 10 levels to a
  // grade, level 10 gives (10 - 1) % 10 + 1 = 10 stars and level 11 gives 1; a plain remainder
  // would show none at level 10.
  static i64 starsOf(i64 level) { return level ? (level - 1) % levelsOfGrade + 1 : 0; }
  /// What the medal gives. A player without a medal sees each value as 0.
  static std::string attributesOf(const UpMedalLevelData& medal, bool showsValues = true) {
    const auto block = [&](AttrGroup group, std::string_view name, std::string_view value) {
      AttrShow show{.group = group, .colorName = name, .colorValue = value};
      if (!showsValues) show.noValue = "0";  // stands in place of each value
      return getTheAttrFormatStr(medal.attribute_id, show);
    };
    const AttrText special = block(AttrGroup::Special, "#cf44e8", "#1ccd39");
    const AttrText normal = block(AttrGroup::Normal, "#aeaa8a", "#c8c6ba");
    std::string all = special.text;
    // This line belongs to the special block, so it is added only below other special lines.
    // drop_dec counts hundredths of a percent: 250 becomes 2.5.
    if (special.lines && medal.drop_dec)
      all += text("<br/><font color='#cf44e8'>死亡免爆：</font><font color='#1ccd39'>%s%%</font>",
                  showsValues ? double(medal.drop_dec) / 100 : 0);
    // The break is put in only between two blocks; without special lines the text would otherwise
    // start with an empty line.
    return all.empty() ? normal.text : all + "<br/>" + normal.text;
  }
  // Checks again at the moment of the press and passes the failed Can on to refuse, so nothing is
  // sent when the medal can't rise.
  void rise() {
    if (const Can can = shown().canRise(); !can) return refuse(can);
    send<c2s::up_achieve_medal_level>();
    // The effect is tied to a change of level, not to the answer alone. The level comes from a new
    // Medal each time, because the one shown may still be the old one.
    restUntilAnswer({ui.btnUp}, ifChanges([] { return Medal(myself()).level; }, [this] { shine(ui.medalPic); }));
  }
};
const View<MedalView> medals;

/// One condition of the next medal, with a button that leads to where it can be met.
class AchievementDesc : public BaseView {
  ConditionRow row = bound();
  struct {
    W desc, btnGoto;
  } ui = bound();

 public:
  void updateView(const Open::AchievementDesc& how) {
    // Binding the reference to a data member keeps the whole temporary Medal alive until this
    // method returns. If conditions became a function returning a reference, the list would be
    // gone before the search below.
    const auto& all = Medal(myself()).conditions;
    // Also ends without a match when the row belongs to a level the medal has since passed; the
    // first condition of the present next level is shown then.
    const auto asked = std::ranges::find(all, how.condition, &Medal::Condition::row);
    const auto& condition = asked == all.end() ? nth(all, 1) : *asked;  // the popup may be opened without one
    showCondition(row, condition);
    row.title->setText("");  // the title shows only its picture: the words stand below
    ui.desc->setText(std::string(condition.row->desc));
    // jump is copied because condition refers into the temporary Medal, which is gone by the time
    // the button is pressed.
    ui.btnGoto->clicked = [this, jump = condition.row->jump_id] { TransportUtil::leave(*this, jump, {"AchievementView"}); };
  }
};
const View<AchievementDesc> desc{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Prop}};
}  // namespace
