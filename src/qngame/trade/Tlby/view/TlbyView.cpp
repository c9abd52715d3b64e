/*
 * Shows the chapters that the whole server opens one after another, hands out the prize of a
 * finished one, and announces an unsealed chapter in a pop-up of its own. The page asks for the
 * shared chapter data once, when it is built; name and look of the unsealer come from there, kills
 * and claims from the hunt. Selecting an entry of the list leads through show(), which checks the
 * chapter and stores it, to showContent(), which draws everything else from that stored number. A
 * change of facts redraws both parts but keeps the selection.
 */
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/character/SystemData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Tlby/TlbyController.h"
#include "qngame/trade/Tlby/view/huntDraw.h"

/// The dragon-slaying chapters of the whole server.
namespace {
// The tags are taken out of the name, so that it can stand inside the markup of the labels below
// and take their colour.
Written unsealerOf(i64 chapter) { return removeHtml(the<SystemData>().getSystemStr(SYSTEMDATA_TYPE_TLBY_DATA, chapter).raw()); }
/// The look of the player who has unsealed the chapter; 0: nobody has yet.
i64 unsealersLook(i64 chapter) { return myself().shared(SYSTEMDATA_TYPE_TLBY_DATA)[chapter]; }
bool isSealed(i64 chapter) { return !unsealersLook(chapter); }

class TlbyView : public BaseView {
  struct Entry {
    W self, icon, name, flag;
  };
  struct {
    RowList<Entry, i64> menuList;
    AwardList awardList;
    W img1, imgFlag, isDone, btnJump, player_name, target, pro, lookIcon, condition;
  } ui = bound();

 public:
  TlbyView() {
    listen<&TlbyView::onFacts>();
    onClick<&TlbyView::act>(ui.btnJump);
    ui.menuList.onDraw([](Entry& row, i64 chapter) {
      const auto& data = rowOf(chapter);
      row.icon->setPictureName(text("tlby_icon_%s.png", chapter));
      row.name->setText(std::string(data.name));
      row.name->lettering = text("tlby_name_%s.png", chapter);
      const i64 lastOpen = hunt().getTlbyCurStage();
      // Chapters before the latest open one count as done without a look at their kills; the
      // latest is done when its kills equal its count. With chapter 3 open and a count of 50,
      // chapter 2 has the flag, chapter 3 gets it at 50 kills, and chapter 4 is grey.
      const bool isDone = chapter < lastOpen || (chapter == lastOpen && hunt().killsOf(data) == data.count);
      row.flag->setVisible(isDone);
      row.self->grey = chapter > lastOpen;
      row.self->redDot = hunt().stateOf(data) == Claim::Ready;
    });
    ui.menuList.onSelect([this](i64 chapter) { show(chapter); });
    the<GlobalController>().querySystemInfo(SYSTEMDATA_TYPE_TLBY_DATA);
  }
  void updateView() {
    std::vector<i64> chapters;
    for (auto& row : table<TlbyChapterData>().all()) chapters.push_back(row.chapter);
    ui.menuList.show(chapters);
    // The first chapter with a prize to collect goes before the latest open one. If no chapter has
    // opened, the stage of 0 is raised to 1, so that there is still an entry to select.
    const auto ready = std::ranges::find_if(chapters, [](i64 c) { return hunt().stateOf(rowOf(c)) == Claim::Ready; });
    const i64 latest = within(hunt().getTlbyCurStage(), 1, i64(chapters.size()));
    ui.menuList.select(ready != chapters.end() ? *ready : latest);  // sets `chapter`
    // This chapter is closed only if none has opened yet. Then the player reads when the first one does.
    if (const Can can = hunt().mayOpen(rowOf(chapter)); !can) refuse(can);
  }
  // Goes through the list, so a link to a closed chapter meets the same refusal in show() as a
  // touch does.
  void jump(std::span<const i64> path) override {
    if (!path.empty()) ui.menuList.select(path[0]);
  }

 private:
  // The chapter must have a row in the table, because the result is dereferenced unchecked.
  // Numbers from the list and the stored `chapter` fulfil this.
  static const TlbyChapterData& rowOf(i64 chapter) { return *table<TlbyChapterData>().find(chapter); }
  // The chapter on view, counted from 1. Only show() changes it, after its check.
  i64 chapter = 1;
  void onFacts(const Event::FactsChange&) {
    ui.menuList.redraw();
    showContent();
  }
  /// Refuses chapters that haven't opened, except the one that is already chosen: the page always shows one.
  void show(i64 wanted) {
    // The second condition also ends a recursion: select() below calls show() again with the
    // stored chapter, which has to pass even if it is closed. With chapter 2 on view and 5 closed,
    // show(5) refuses and selects 2, and show(2) draws the content.
    if (const Can can = hunt().mayOpen(rowOf(wanted)); !can && wanted != chapter) {
      refuse(can);
      // The list has already marked the refused entry, so the mark is moved back to the chapter on
      // view.
      return ui.menuList.select(chapter);
    }
    chapter = wanted;
    showContent();
  }
  void showContent() {
    const auto& row = rowOf(chapter);
    const bool sealed = isSealed(chapter);
    const Claim claim = hunt().stateOf(row);
    ui.img1->setPictureName(text("ui/jpg/tlby/tlby_chapter_%s.jpg", chapter));
    ui.awardList.show(awardsOf(row.item_types, row.item_nums));
    ui.isDone->setVisible(claim == Claim::Taken);
    ui.btnJump->setVisible(claim != Claim::Taken);
    ui.btnJump->setText(sealed ? "前往升级" : "前往击杀");
    // A waiting prize matters more than the way to growth or bosses, so this replaces the label
    // chosen above. act() tests the claim first for the same reason.
    if (claim == Claim::Ready) ui.btnJump->setText("领取奖励");
    ui.btnJump->flash(claim == Claim::Ready);
    if (sealed)
      showCondition(row);
    else
      showGoal(row);
    // Has to come last: showCondition() and showGoal() each set a flag of their own, which would
    // otherwise hide that the chapter is finished.
    if (claim != Claim::Locked) showFlag("tlby_ywc.png", "已完成");
  }
  void showFlag(const char* picture, const char* words) {
    ui.imgFlag->setPictureName(picture);
    ui.imgFlag->setText(words);
  }
  // Empties the labels that showGoal() fills, as showGoal() empties the condition. The widgets are
  // shared by all chapters and would keep the words of the one shown before.
  void showCondition(const TlbyChapterData& row) {
    showFlag("tlby_djf.png", "待解封");
    ui.condition->setText(text("<font align=center>本服首个玩家达到%s转</font>", row.req_zslv));
    for (W goal : {ui.player_name, ui.target, ui.pro}) goal->setText("");
    ui.lookIcon->setPictureName("");
  }
  void showGoal(const TlbyChapterData& row) {
    const i64 kills = hunt().killsOf(row);
    showFlag("tlby_jxz.png", "进行中");
    ui.condition->setText("");
    ui.player_name->setText(text("<font align=center>本章节由<font color='#4fb417'>%s</font>解封</font>", unsealerOf(chapter)));
    ui.target->setText(text("章节目标：全服击杀%s只%s级或以上合击神殿Boss", row.count, row.req_monster_lv));
    // The progress is red below the count and green from there on: 30 of 50 kills is red, 50 of 50
    // green.
    ui.pro->setText(text("目标进度：<font color=%s>%s/%s</font>", kills < row.count ? "#ff0000" : "#3ce50e", kills, row.count));
    ui.lookIcon->setPictureName(getRoleIconPath(unsealersLook(chapter)));
  }
  // One button with three uses: it collects a waiting prize, leads to growth while the chapter is
  // sealed, and to the bosses after that. A prize already taken needs no case, since showContent()
  // hides the button then.
  void act() {
    if (hunt().stateOf(rowOf(chapter)) == Claim::Ready) return request<c2s::take_tlby_prize>(ui.btnJump, chapter);
    const std::string toGrowth = TransportUtil::wayTo(SYS_DAILY, 3), toBosses = TransportUtil::wayTo(SYS_JIZHANBOSS, 4);
    TransportUtil::leave(getWindow(), isSealed(chapter) ? toGrowth : toBosses);
  }
};
const View<TlbyView> page;

// The news that a chapter has been unsealed, with the player who did it and a button that leads to
// the chapter.
class TlbyOpenTip : public BaseView {
  struct {
    W lab_name, imgDes, headicon, btnJump;
  } ui = bound();
  // Kept from the opening of the window, because go() needs it when the button is touched later.
  i64 chapter = 1;

 public:
  TlbyOpenTip() { onClick<&TlbyOpenTip::go>(ui.btnJump); }
  void updateView(const Open::TlbyOpenTip& how) {
    chapter = how.chapter;
    // Here the number comes from whoever opens the window, so a chapter without a row is allowed
    // for and just leaves the picture without words.
    const auto row = table<TlbyChapterData>().find(chapter);
    ui.lab_name->setText(text("<font align=center>%s</font>", unsealerOf(chapter)));
    ui.imgDes->setPictureName(text("tlby_tiptitle%s.png", chapter));
    ui.imgDes->setText(row ? text("解封%s", row->name) : "");
    // A look of 0 belongs to no player, so the icon is then asked for without a look.
    ui.headicon->setPictureName(isSealed(chapter) ? getRoleIconPath() : getRoleIconPath(unsealersLook(chapter)));
  }

 private:
  // The link names the first page of the hunt, and the chapter is the further number that the
  // jump() of that page passes on to the window with the chapters.
  void go() { TransportUtil::leave(*this, TransportUtil::wayTo(SYS_TLBY, 1, chapter)); }
};
constexpr double newsStays = 60;  // seconds; if it stayed longer, it would cover the hunt of a player who is away
const View<TlbyOpenTip> opened{{.order = UI_ORDER_TIP, .style = Style::Modal, .comes = Comes::InTurn, .stays = newsStays}};
}  // namespace
