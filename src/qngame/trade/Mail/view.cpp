/*
 * Shows the mailbox in a tab of its window and tells the player when letters wait. The buttons
 * just send take_mail and change nothing on the page: a letter disappears when show gets a Mailbox
 * without it. The badge and the notice both ask isMailWaiting, which builds a Mailbox from the
 * player's facts each time.
 */
#include "core/data/time.h"
#include "core/ui/tabs.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Mail/Mailbox.h"
#include "qngame/trade/Mail/messages.h"

namespace {
class MailView : public FactsView<Mailbox> {
  struct Row {
    W goods, name, date, btnGet;
  };
  struct {
    W none, btnGetAll;
    RowList<Row, Letter> letters;
  } ui = bound();

 public:
  MailView() {
    ui.letters.onDraw([this](Row& row, const Letter& letter) {
      addGloabItemToNode(row.goods, letter.goods);
      row.name->setText(getItemNameTxt(letter.goods.item_type));
      row.date->setText(Time::getTimeStamp2(double(letter.time)));
      // The button is passed twice: first as what is pressed, then as the argument that take hands
      // on to request.
      onClick<&MailView::take>(row.btnGet, row.btnGet, letter.id);
    });
    onClick<&MailView::take>(ui.btnGetAll, ui.btnGetAll, allLetters);
  }

 private:
  void show(const Mailbox& now) override {
    // The hint and the button exclude each other: none is for an empty mailbox, btnGetAll for one
    // with letters.
    ui.none->setVisible(now.letters.empty());
    ui.btnGetAll->setVisible(!now.letters.empty());
    ui.btnGetAll->flash(!now.letters.empty());
    ui.letters.show(now.letters);
  }
  void take(W button, i64 letter) { request<c2s::take_mail>(button, letter); }
};
const View<MailView> view;
constexpr i64 windowBadge = 102300000, badge = 102302000;
const TabWindow window{{.name = "MailBaseView", .sys_id = {SYS_MAIL}, .red_dot = windowBadge},
                       Frame::Window,
                       "邮    件",
                       {{.title = "邮件", .view = "MailView", .red_dot = badge, .numbers = {2}}}};

const Told<s2c::mail_list> told;
bool isMailWaiting() { return !Mailbox(myself()).letters.empty(); }
const Badges badges{[] { the<FactsController>().addBadge(badge, isMailWaiting); }};

constexpr std::string_view toLetters = "@use,3,30,2";
// A waiting letter alone doesn't bring up the notice: its link has to pass checkCanShowGetWay,
// too.
const HudNotice notice{ChatViewTips::mail, "新邮件", toLetters,
                       [] { return isMailWaiting() && TransportUtil::checkCanShowGetWay(toLetters); }};
}  // namespace
