/*
 * Draws two modal windows about achievements: one turns points into levels and levels into medals,
 * the other lists the goals of one chapter with their prizes. Neither changes the player's
 * progress itself: a press sends a request, and the pages are drawn again from the player's facts
 * when these change. A tile of the first window opens the second at its chapter. There, the
 * chapter selected in the menu decides which of two lists is filled and which chapter a claim
 * names.
 */
#include "base/texts.h"
#include "core/ui/format.h"
#include "qngame/growth/Achievement/AchievementController.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/item/Cost.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The window where achievement points raise the level, and where the player claims the medals for it.
class AchievementPreview : public FactsView<AchievementPoints> {
  struct Tile {
    W back, prize, name;
  };
  // The widgets are bound by the names of these fields, as bound() is told nothing else. Renaming
  // a field therefore needs the same change in the layout.
  struct {
    W btnUp, btnGet, medalPic, img4, attrData, level, medalDesc, score, isMax;
    RowList<Tile, i64> list;
  } ui = bound();
  std::optional<i64> drawn;  // the level when the page was last drawn

 public:
  AchievementPreview() {
    listen<&AchievementPreview::onFacts>();
    constexpr int shine = 79271;
    ui.medalPic->loop(shine);
    ui.list.onDraw([this](Tile& tile, i64 chapter) {
      const auto& c = nth(chapters, chapter);
      constexpr i64 pictures = 4;  // how many backgrounds there are, which the chapters use in turn
      // Chapters 1 to 4 get pictures 1 to 4, then chapter 5 starts again with picture 1 and
      // chapter 6 gets picture 2.
      tile.back->setPictureName(text("achievement_item%s.png", (chapter - 1) % pictures + 1));
      tile.prize->setPictureName(std::string(c.prize));
      tile.name->setText(
          text("<font align=center>%s<br/>%s/%s</font>", c.name, nth(shown().reached, chapter), getChapterTaskNum(myself(), chapter)));
      tile.prize->redDot = the<AchievementController>().hasPrize(chapter);
    });
    ui.list.onClick([](i64 chapter) { open(Open::AchievementTarget{chapter}); });
    onClick<&AchievementPreview::rise>(ui.btnUp);
    onClick<&AchievementPreview::take>(ui.btnGet);
  }

 private:
  void show(const AchievementPoints& now) override {
    celebrateIfRisen(now.level);
    // These are places in chapters, counted from 1. A new chapter must be added here and in the
    // menu of AchievementTarget, or players won't see it.
    ui.list.show({1, 2, 3, 4, 5, 6});
    // Level 0 has no row of its own, so it borrows the row of level 1 for the names of the
    // attributes, and noValue puts "0" in place of the values.
    const auto row = table<AchievementData>().find(within(now.level, 1, now.top));
    AttrShow attributes;
    if (!now.level) attributes.noValue = "0";
    ui.attrData->setText(getTheAttrFormatStr(row->attr_id, attributes));
    ui.level->setText(text("%s", now.level));

    const bool isTop = now.level >= now.top;
    const auto* nextMedal = now.prize();  // null once the player has taken all medals; the page then shows the last one
    const auto* medal = nextMedal ? nextMedal : &*table<AchievementData>().find(now.top);
    addGloabItemToNode(ui.medalPic, itemOf({medal->prize_type, medal->prize_num}), {.hidItemEffect = true, .bgPath = ""});
    ui.btnGet->setVisible(now.canTakePrize());
    ui.btnGet->flash(now.canTakePrize());
    ui.medalDesc->setVisible(!now.canTakePrize());
    // prizeLevel is the level of the next unclaimed medal, not the player's level: once the medal
    // of level 10 is taken, the text names level 20.
    ui.medalDesc->setText(nextMedal ? text("成就%s可领取", Color::getRedTxt(text("%s级", now.prizeLevel))) : "已领取全部勋章");

    ui.isMax->setVisible(isTop);
    ui.btnUp->setVisible(!isTop);
    ui.btnUp->flash(bool(now.checkUpAchievement()));
    const Cost points{now.points, now.need};
    ui.score->setText("成就积分：" + (isTop ? text("%s", now.points) : points.coloured(text("%s/%s", now.points, now.need))));
  }
  // The red dots of the tiles come from the controller rather than from AchievementPoints, so they
  // are refreshed with each change of facts.
  void onFacts(const Event::FactsChange&) { ui.list.redraw(); }
  // The first drawing only notes the level, so opening the window celebrates nothing. If 3 was
  // drawn before and 4 comes now, the effect plays once; drawing 4 again returns early, as the
  // exchange has already stored it.
  void celebrateIfRisen(i64 level) {
    constexpr int risen = 79273;
    const auto before = std::exchange(drawn, level);
    if (!before || *before >= level) return;
    ui.img4->effect(risen);
    dispatch(Event::TIP_NOVIECE{TIP_TYPE_CHENJIU_UP});
  }
  void rise() { request<c2s::up_achievement_level>(ui.btnUp, shown().checkUpAchievement()); }
  // Names the level whose medal is due, which may be lower than the player's: someone at level 14
  // who hasn't taken the medal of level 10 sends 10.
  void take() { request<c2s::take_achievement_stage_prize>(ui.btnGet, shown().prizeLevel); }
};
const View<AchievementPreview> preview{{.style = Style::Modal}};

/// The goals of a chapter: each shows its current stage.
class AchievementTarget : public BaseView {
  struct Entry {
    W title, desc, btnEnter, isReach;
    AwardList awards;
  };
  struct SpecialEntry {  // has no button: the row itself flashes and can be pressed
    W self, title, desc, isReach;
    AwardList awards;
  };
  struct Menu {
    W back, select, name;
  };
  struct {
    W btnGetAll, titleDesc, titleImg, img5, total;
    RowList<Menu, i64> menuList;
    RowList<Entry, AchievementEntry> listTask;
    RowList<SpecialEntry, AchievementEntry> listSpTask;
  } ui = bound();

 public:
  AchievementTarget() {
    listen<&AchievementTarget::onChange>();
    // A special chapter gets a row of 60 + 40 = 100, and its parts are drawn 40 lower, which
    // leaves the gap empty above them.
    ui.menuList.onHeight([](i64 chapter) { return 60 + gapAbove(chapter); });
    ui.menuList.onDraw([](Menu& row, i64 chapter) {
      for (W part : {row.back, row.select}) part->setPosition(0, gapAbove(chapter));
      row.name->setPosition(0, gapAbove(chapter) + 16);
      row.name->setText(std::string(nth(chapters, chapter).name));
      row.name->redDot = the<AchievementController>().hasPrize(chapter);
    });
    ui.menuList.onSelect([this](i64 chapter) { showChapter(chapter); });
    ui.listTask.onDraw([this](Entry& row, const AchievementEntry& entry) { draw(row, entry); });
    ui.listSpTask.onDraw([this](SpecialEntry& row, const AchievementEntry& entry) { drawSpecial(row, entry); });
    onClick<&AchievementTarget::takeAll>(ui.btnGetAll);
  }
  // The menu must have its rows before one can be selected. Without a valid chapter, the page
  // looks for the first one with a prize to claim.
  void updateView(const Open::AchievementTarget& how) {
    ui.menuList.show({1, 2, 3, 4, 5, 6});
    if (hasPlace(chapters, how.chapter))
      ui.menuList.select(how.chapter);
    else
      ui.menuList.selectFirst([](i64 chapter) { return the<AchievementController>().hasPrize(chapter); });
  }
  void jump(std::span<const i64> path) override {  // "@use,3,13,2,4" leads to the fourth chapter
    if (!path.empty() && hasPlace(chapters, path[0])) ui.menuList.select(path[0]);
  }

 private:
  /// Special chapters stand apart from the others.
  static float gapAbove(i64 chapter) { return nth(chapters, chapter).isSpecial ? 40.f : 0.f; }
  // Needs a selected row in the menu, as the selection is dereferenced unchecked.
  i64 getChapter() const { return *ui.menuList.selected(); }
  // Refreshes the entries only. Going through showChapter would also scroll the list back to its
  // top whenever any fact changes.
  void onChange(const Event::FactsChange&) {
    ui.menuList.redraw();
    showEntries(getChapter());
  }

  void showChapter(i64 chapter) {
    const auto& c = nth(chapters, chapter);
    ui.titleDesc->setText(std::string(c.desc));
    ui.titleImg->setPictureName(std::string(c.title));
    ui.titleImg->setText(std::string(c.name));
    ui.img5->setPictureName(std::string(c.prize));
    ui.listTask->setVisible(!c.isSpecial);
    ui.listSpTask->setVisible(c.isSpecial);
    showEntries(chapter);
    // The hidden list still has the rows of a former chapter, and must not draw them again.
    if (c.isSpecial)
      ui.listSpTask.scrollTo(0);
    else
      ui.listTask.scrollTo(0);
  }
  void showEntries(i64 chapter) {
    ui.total->setText(text("已完成目标：%s/%s", nth(AchievementPoints(myself()).reached, chapter), getChapterTaskNum(myself(), chapter)));
    auto entries = getAchievementState(myself(), chapter);
    // Entries of equal state keep their order within the chapter. After sorting, the position in
    // the list no longer tells which achievement it is; entry.index still does.
    std::ranges::stable_sort(entries, std::greater(), &AchievementEntry::state);
    const bool hasPrize = std::ranges::count(entries, CANGET, &AchievementEntry::state) > 0;
    // Grey doesn't disable the button: a press still reaches takeAll, which then explains that
    // there is nothing to claim.
    ui.btnGetAll->grey = !hasPrize;
    ui.btnGetAll->flash(hasPrize);  // the claimable prizes may be far down the list
    if (nth(chapters, chapter).isSpecial)
      ui.listSpTask.show(std::move(entries));
    else
      ui.listTask.show(std::move(entries));
    ui.btnGetAll->wake();  // the list has changed, so the button needn't wait for an answer any longer
  }
  /// The attributes that a stage gives, two in each line, as the row has room for three lines.
  static std::string attributesOf(const AchievementTaskData& goal, std::string_view colour) {
    if (!goal.attr_id) return "";
    const AttrShow show{.colorName = colour, .colorValue = colour};
    std::string all;
    bool isSecond = false;
    for (auto& attribute : formatTheAttrTabToStrTab(getTheAttrFormatTable(goal.attr_id, show), show)) {
      all += attribute + (isSecond ? "<br/>" : "　　");
      isSecond = !isSecond;
    }
    return all + (isSecond ? "<br/>" : "");
  }
  static std::string describe(const AchievementEntry& entry) {
    const bool isReached = entry.state != UNDONE;
    const auto progress = text("(%s/%s)", getFormatNum2(entry.have), getFormatNum2(entry.goal->req_condition));
    return std::string(entry.goal->task_desc) + Color::getColorTxt(isReached ? "#3ce50e" : "#ff0000", progress);
  }
  /// A special goal gives attributes. What it asks for is a secret until the player has reached it.
  static std::string describeSpecial(const AchievementEntry& entry) {
    const bool isReached = entry.state != UNDONE;
    const auto colour = isReached ? "#c8af97" : "#8f8f8f";
    return attributesOf(*entry.goal, colour) + Color::getColorTxt(colour, isReached ? entry.goal->task_desc : "完成条件：未知");
  }
  void draw(Entry& row, const AchievementEntry& entry) {
    drawGoal(row, entry);
    row.desc->setText(describe(entry));
    row.btnEnter->setText(entry.state == CANGET ? "领取奖励" : "前  往");
    // A stage that is done, or that is undone and has no link, leaves nothing to press, so its
    // button is hidden.
    row.btnEnter->setVisible(setUpPress(row.btnEnter, entry));
  }
  void drawSpecial(SpecialEntry& row, const AchievementEntry& entry) {
    drawGoal(row, entry);
    row.desc->setText(describeSpecial(entry));
    setUpPress(row.self, entry);
  }
  void drawGoal(auto& row, const AchievementEntry& entry) const {
    const auto* goal = entry.goal;
    row.title->setText(
        text("%s·%s", nth(table<ChapTerData>().group(getChapter()), entry.index + 1).title_desc, toChineseNumber(goal->stage)));
    auto prizes = awardsOf(goal->prize_type, goal->prize_num);
    prizes.resize(std::min<size_t>(prizes.size(), 2));  // the row has room for two
    row.awards.show(std::move(prizes));
    row.isReach->setVisible(entry.state == DONE);
  }
  /// Lets a press claim the prize or lead to where the player can work on the goal. Returns false if there is neither.
  bool setUpPress(W button, const AchievementEntry& entry) {
    const auto* goal = entry.goal;
    const bool canClaim = entry.state == CANGET;
    const bool hasWay = entry.state == UNDONE && TransportUtil::leadsAnywhere(goal->jump_id);
    button->flash(canClaim);
    button->grey = false;
    if (hasWay) showWay(button, goal->jump_id);
    // The same widget is drawn again for other states and entries. Without this reset, a claimed
    // goal would keep the handler that claims it.
    button->clicked = nullptr;
    // The handlers run long after this call, so they copy the pointer to the goal instead of
    // referring to the entry, whose list is replaced by showEntries.
    if (canClaim)
      button->clicked = [this, goal, button] { request<c2s::take_achievement_task_prize>(button, getChapter(), List{goal->sub_type}); };
    else if (hasWay)
      button->clicked = [this, goal] { TransportUtil::leave(*this, goal->jump_id, {"AchievementView", "AchievementPreview"}); };
    return canClaim || hasWay;
  }
  void takeAll() {
    List taken;
    const bool isSpecial = nth(chapters, getChapter()).isSpecial;
    // Only the list of the current kind of chapter counts, as the hidden one may still hold
    // entries of another chapter, whose stages don't fit the chapter sent.
    for (auto& entry : isSpecial ? ui.listSpTask.data() : ui.listTask.data())
      if (entry.state == CANGET) taken.push_back(entry.goal->sub_type);
    if (taken.empty()) return refuse("暂无奖励可领取");
    request<c2s::take_achievement_task_prize>(ui.btnGetAll, getChapter(), taken);
  }
};
// With this sys_id, TransportUtil::go(SYS_CHENGJIU, 2, 4) finds the window, and the 4 is left as
// the path for jump.
const View<AchievementTarget> target{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal, .sys_id = {SYS_CHENGJIU, 2}}};
}  // namespace
