/*
 * Plays the mailbox through its window against the local server. The fixture starts each test in
 * town, with the mailbox emptied and its tips dropped. The tests then call sendLetter, press the
 * buttons or send take_mail themselves, and compare what the player owns, how many letters are
 * left and which tips came.
 */
#include "core/ui/reddot.h"
#include "localserver/belongings.h"
#include "playing.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/trade/Mail/Mailbox.h"
#include "qngame/trade/Mail/messages.h"
#include "qngame/trade/Mail/server.h"
#include "seen.h"

namespace {
constexpr i64 badge = 102302000, map = 60037005, sword = 11011010;
struct Mail : Playing {
  Mail() {
    login(Warrior, 300);
    goToTown();  // where nothing is picked up
    step(0.3);
    openMail();
    click("MailView", "btnGetAll");
    step(0.6);  // until badges are judged again
    the<ViewManager>().close("MailBaseView");
    dropTips(*this);
  }
  void openMail() {
    the<HudController>().OnTipIconClicked(ChatViewTips::mail);
    step(0.3);
  }
  static size_t letters() { return Mailbox(myself()).letters.size(); }
  i64 owned(i64 item_type) { return wealthOf(session())[item_type]; }  // also what the player wears
  static bool isAnnounced() { return std::ranges::count(the<HudController>().tipIcons(), ChatViewTips::mail); }
};
}  // namespace

TEST_F(Mail, waitsUntilItIsTaken) {
  const i64 before = owned(map);
  EXPECT_FALSE(isAnnounced());
  EXPECT_FALSE(the<RedDotManager>().isRedById(badge));
  // The map is sent first, so it becomes row 1 and the sword, as the newer letter, row 0.
  sendLetter(session(), map, 4);
  sendLetter(session(), sword, 1);
  step(0.6);
  EXPECT_TRUE(the<RedDotManager>().isRedById(badge));
  EXPECT_EQ(owned(map), before);

  openMail();
  click("MailView", "letters.1.btnGet");  // the older letter
  step(0.6);
  EXPECT_EQ(owned(map), before + 4);
  EXPECT_EQ(letters(), 1u);
  click("MailView", "btnGetAll");
  step(0.6);
  EXPECT_EQ(letters(), 0u);
  EXPECT_FALSE(isAnnounced());
}
TEST_F(Mail, staysWhileTheBagIsFull) {
  Belongings own(session());
  // This map starts a pile that later maps can join once the swords have filled the free cells.
  own.give(map);
  while (own.freeCell()) own.give(sword);
  sendLetter(session(), map, 2);
  sendLetter(session(), sword, 1);
  const i64 maps = owned(map);
  const i64 swords = owned(sword);
  openMail();
  // The sword is newer and tried first. That it finds no room must not keep the map behind it from
  // coming.
  click("MailView", "btnGetAll");
  step(0.6);
  EXPECT_EQ(owned(map), maps + 2) << "maps need no cell of their own";
  EXPECT_EQ(letters(), 1u);
  EXPECT_EQ(tipsSeen(*this).back(), "你背包已满，请整理");

  ASSERT_TRUE(own.take(sword, 1));
  click("MailView", "letters.0.btnGet");
  step(0.6);
  EXPECT_EQ(letters(), 0u);
  // One sword was taken out and one came with the letter, so the number is the same as before.
  EXPECT_EQ(owned(sword), swords);
}
/// The server may receive a request, and the client lose its answer. Then the player presses again.
TEST_F(Mail, comesOnceThoughTheLineBreaks) {
  const i64 before = owned(map);
  sendLetter(session(), map, 4);
  sendLetter(session(), map, 4);
  step(0.3);
  openMail();
  const i64 letter = Mailbox(myself()).letters.front().id;
  click("MailView", "letters.0.btnGet");
  line().cut();
  step(6);  // until the client is connected again
  // Whether or not the request of the click arrived, a repeat finds the letter gone: four maps
  // come in all, and the other letter stays although it holds the same goods.
  send<c2s::take_mail>(letter);
  send<c2s::take_mail>(letter);
  step(0.6);
  EXPECT_EQ(owned(map), before + 4);
  EXPECT_EQ(tipsSeen(*this).back(), "该邮件已领取");
  EXPECT_EQ(letters(), 1u);
}
