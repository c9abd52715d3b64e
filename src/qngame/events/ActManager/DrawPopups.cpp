/*
 * Holds what the pages of draws share: functions that draw a prize, its mark or a line of the
 * winners' log, and three popups. Pages call the functions directly, while a popup receives its
 * data through updateView() from the Open message of the same name. Two popups only display: one
 * shows the items it is given, the other looks up an act by badge and reads its groups of prizes
 * from the table. The third sends the player's choice to the server.
 */
#include "core/ui/motion.h"
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/DrawPrize.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/trade/Tlby/messages.h"

void showPrizesOf(const Event::PuzzleResult& won, int perLine) {
  Open::xunBaoAwardResult result{.awards = won.awards, .new_line_num = perLine};
  if (!won.part) result.title = "yctg_txt3.png";  // the great prize
  open(result);
}
void showDrawPrize(W icon, W mark, const DrawPrize& prize, const DrawMarks& marks) {
  const Goods goods{prize.itemtype, prize.num};
  addGloabItemToNode(icon, itemOf(goods));
  // A field that is absent from the table counts as false.
  const bool isGrand = prize.sure.value_or(false);
  const bool isRare = prize.double_.value_or(false);  // such a prize isn't doubled: tables mark rare prizes by a field with this name
  // Grand goes before doubled, and doubled before rare. With allDoubled, a prize with `sure` still
  // reads 大奖, and one marked rare reads 双倍. An ordinary prize also gets a text below, but its mark
  // stays hidden.
  mark->setVisible(isGrand || marks.allDoubled || isRare);
  mark->setPictureName(isGrand ? std::string(marks.grand) : "ops_pic_34.png");
  const char* special = marks.allDoubled ? "双倍" : "稀有";
  mark->setText(isGrand ? "大奖" : special);
}

// Works on its own copy of the log, which has the oldest entry first. Empty entries go first so
// that they take no place within `most`, and the reversal precedes the cut because resize() drops
// the end. With most = 2, the log a, empty, b, c becomes c, b.
DrawLog newestOf(DrawLog entries, size_t most) {
  std::erase_if(entries, [](auto& entry) { return entry.data.empty(); });
  std::ranges::reverse(entries);
  if (entries.size() > most) entries.resize(most);
  return entries;
}
void showWinner(W line, const s2c::record_info& entry, std::string_view did, bool withNumber, std::string_view itemColour) {
  // The entry's data holds the item's type first, then its number.
  const i64 item = valueAt(entry.data, 0);
  line->setText(
      text("<font color='#d5ba5c'>%s</font><font color='#cdcdb0'>%s</font>"
           "<font color='%s' underline = '1' touch = 'true' value =%s>%s%s</font>",
           entry.user_name, did, itemColour.empty() ? getItemTextColor(item) : std::string(itemColour), item, getItemName(item),
           withNumber ? text("*%s", valueAt(entry.data, 1, 1)) : ""));
  // The touched text passes on its `value`, the item's type written into the markup above. A value
  // that isn't a number is ignored.
  line->elementClicked = [](const std::string& value) {
    if (const auto type = toNumber(value)) the<TipController>().showItemCommTips(*type);
  };
}

namespace {
/// Shows the rare items among those just drawn.
class RXQBAwardTip : public BaseView {
  struct {
    AwardList awards;
    W btnSure;
  } ui = bound();

 public:
  RXQBAwardTip() {
    ui.btnSure->clicked = [this] { close(); };
  }
  void updateView(const Open::RXQBAwardTip& how) { ui.awards.show(how.awards); }
};
const View<RXQBAwardTip> rare{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample rareSample{Open::RXQBAwardTip{{{.item_type = 60021031, .item_num = 5}}}};

/// Lists everything that a draw can bring, in groups.
class ActSubType_QBAwardView : public BaseView {
  struct Group {
    W back, title;
    AwardList awards;
  };
  struct {
    RowList<Group, i64> groups;
  } ui = bound();
  // Points into the act's table. updateView() sets it before it shows the groups, because the
  // callbacks for height and drawing read it.
  const Value* offers = nullptr;

 public:
  ActSubType_QBAwardView() {
    constexpr float titleHeight = 46;
    // Must agree with the size that onDraw gives `back`, or groups would overlap or leave gaps.
    ui.groups.onHeight([this](i64 n) { return titleHeight + heightOfLines(prizesOf(n).size()); });
    ui.groups.onDraw([this](Group& row, i64 n) {
      const auto prizes = prizesOf(n);
      const float height = heightOfLines(prizes.size());
      row.title->setText(std::string((*offers)[n]["title"].text("奖励")));
      row.title->lettering = text("ops_titile_%s.png", pictureOfTitle(n));
      row.back->setSize(row.back->width, titleHeight + height);
      row.awards->setSize(row.awards->width, height);
      row.awards.show(itemsOf(prizes));
    });
  }
  void updateView(const Open::ActSubType_QBAwardView& how) {
    List groups;
    if (const Act* act = the<ActManagerController>().findAct(how.badge)) {  // each act has a badge of its own
      offers = &act->ofStageOrLast("all_show");
      // Groups count from 1 and end at the first missing number, so entries after a gap aren't
      // shown. If the act is unknown, the list stays empty.
      for (i64 n = 1; (*offers)[n]; ++n) groups.push_back(n);
    }
    ui.groups.show(std::move(groups));
  }

 private:
  std::vector<Goods> prizesOf(i64 group) const { return literal<std::vector<Goods>>((*offers)[group]["items"]); }
  static float heightOfLines(size_t prizes) {
    constexpr size_t perLine = 7;  // as in the layout
    constexpr float line = 100;
    // Rounds up to whole lines: 7 prizes give 100, 8 give (8 + 6) / 7 = 2 lines and so 200, and
    // none give 0.
    return line * float((prizes + perLine - 1) / perLine);
  }
  /// The number in the name of the owner's picture for a group's title.
  i64 pictureOfTitle(i64 group) const {
    constexpr i64 ofFour[] = {1, 4, 2, 3};
    // The count comes from the list being shown. Three groups use their own numbers, so the second
    // takes ops_titile_2.png; four follow the order in ofFour, and with any other count each group
    // takes picture 1.
    const size_t groups = ui.groups.data().size();
    if (groups == 3) return group;
    return groups == 4 ? nth(ofFour, group) : 1;
  }
};
const View<ActSubType_QBAwardView> all{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample allSample{Open::ActSubType_QBAwardView{.badge = 100350066}};

/// Lets a player who has drawn often enough choose one of several prizes.
class ActSubType_65_child_1 : public BaseView {
  struct Option {
    W icon, req_count;
  };
  struct {
    RowList<Option, Open::ActSubType_65_child_1::Option> options;
    W btnSure;
  } ui = bound();
  // Kept from the opening message, because the request must name it along with the choice.
  i64 group = 0;

 public:
  ActSubType_65_child_1() {
    ui.options.onDraw([](Option& row, const Open::ActSubType_65_child_1::Option& option) {
      addGloabItemToNode(row.icon, itemOf({option.itemtype, option.num}), {.noEnable = true});
      row.req_count->setText(text("%s次", option.req_times));
    });
    ui.options.onSelect([](auto&) {});  // a touch only marks the prize
    ui.btnSure->clicked = [this] { choose(); };
  }
  void updateView(const Open::ActSubType_65_child_1& how) {
    group = how.group;
    ui.options.show(how.options);
  }

 private:
  void choose() {
    const auto chosen = ui.options.selected();
    // Without a choice the window stays open, so the player can still pick.
    if (!chosen) return refuse("您还未选择好礼");
    // Sends the option's own index, not its position in the list. The window then closes without
    // waiting for an answer.
    send<c2s::choose_rxqb_prize>(group, chosen->index);
    close();
  }
};
const View<ActSubType_65_child_1> choice{{.order = UI_ORDER_TIP, .style = Style::Modal}};
const Sample choiceSample{Open::ActSubType_65_child_1{.options = {{1, 60021031, 5, 10}, {2, 60035001, 10, 10}, {3, 60012004, 3, 10}}}};
}  // namespace
