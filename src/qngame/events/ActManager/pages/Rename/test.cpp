/*
 * Plays the merge page and the two popups through their widgets and compares the tips, the names
 * and the cards left with what is expected. Most tests give the player a card or a purchase, type
 * a name, press the button and let some time pass with step(), so that messages can travel between
 * client and server. Tips are dropped before the part under test where earlier ones could disturb
 * the comparison.
 */
#include "localserver/rivals.h"
#include "qngame/contests/Guild/messages.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/world/Scene/SceneController.h"

// Only a changed name may close the popup, because guild_info can also arrive for other reasons.
// The messages are sent by hand here, so no card is needed.
TEST_F(Hall, newGuildNameClosesItsPopup) {
  constexpr i64 leader = 1;
  const auto receiveName = [this](const std::string& name) {
    server(s2c::guild_info{.guild_id = 1, .name = name, .post = leader});
    step(0.1);
  };
  receiveName("龙腾四海");
  // The popup remembers the guild's name at the moment it opens, so the first guild_info has to
  // arrive before this.
  the<ViewManager>().open("GuildRenameView");
  dropTips(*this);
  receiveName("龙腾四海");
  EXPECT_TRUE(the<ViewManager>().isOpened("GuildRenameView"));
  receiveName("风云再起");
  EXPECT_FALSE(the<ViewManager>().isOpened("GuildRenameView"));
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"行会名字修改成功"});
}

/// For other members, the button that buys the guild a new name is grey. A touch on it shows why.
TEST_F(Hall, onlyTheLeaderCanBuyTheGuildANewName) {
  beDay(1, oneMerge);
  go(28);
  const Widget& button = widget("ActSubType_28", "itembase2.btn_buy");
  EXPECT_FALSE(button.grey);
  // Repeats the last guild_info with only the post changed, so that nothing but the lost
  // leadership can turn the button grey.
  auto info = myself().told<s2c::guild_info>();
  info.post = GUILD_MEMBER;
  server(info);
  step(0.1);
  EXPECT_TRUE(button.grey);
  // mayRename() asks for leadership only for the guild, so the character's button stays as it was.
  EXPECT_FALSE(widget("ActSubType_28", "itembase1.btn_buy").grey);
  dropTips(*this);
  click("ActSubType_28", "itembase2.btn_buy");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"只有行会会长可以改名"});
}
// One purchase has to last for all three attempts: rename() on the server returns before it stores
// Used when a name is refused, so the third name can still be set.
TEST_F(Hall, leaderRenamesTheGuildAfterAMerge) {
  constexpr i64 badge = badgeOf(28);
  constexpr i64 guild = 2;
  beDay(1, oneMerge);
  const Act page = *hall.findAct(badge);
  send<c2s::executeSpecialEvent>(page.script, page["new_index2"].number(), guild, std::string());  // buys the new name
  const auto renameTo = [this](const std::string& name) {
    go(28);
    widget("ActSubType_28", "itembase2.Editbox1").setText(name);
    click("ActSubType_28", "itembase2.btn_gm");
    step(0.2);
    return tipsSeen(*this);
  };
  step(0.1);
  dropTips(*this);
  const std::vector<std::string> taken{"名字重复，请重新输入行会名字"};
  // The page itself refuses the guild's present name. It doesn't know the names of other guilds,
  // so the next one is refused by the server.
  EXPECT_EQ(renameTo(ask(Ask::getGuildName{}).raw()), taken);
  EXPECT_EQ(renameTo("霸业山庄"), taken);  // the name of another guild
  EXPECT_EQ(renameTo("风云再起"), std::vector<std::string>{"行会名字修改成功"});
  EXPECT_EQ(ask(Ask::getGuildName{}), "风云再起");
  EXPECT_EQ(myself().told<s2c::recommend_guilds>().names.front(), "风云再起");
}

TEST_F(Hall, unusedNewNameBecomesACard) {
  constexpr i64 badge = badgeOf(28);
  constexpr i64 character = 1;
  const std::string noText;
  beDay(7, oneMerge);
  const Act page = *hall.findAct(badge);
  const i64 purchase = page["new_index2"].number();  // only pays for a new name; the player would choose it afterwards
  send<c2s::executeSpecialEvent>(page.script, purchase, character, noText);
  step(0.1);
  // handOutCards() stores Used along with the card, so the count must still be 1 on day 9.
  for (i64 day : {8, 9}) {  // the card comes once the page has closed, and no second one on the day after
    beDay(day, oneMerge);
    EXPECT_EQ(owned({ROLE_CHANGE_NAME_ITEM_TYPE, 1}), 1);
  }
}

TEST_F(Hall, newNameMustNotPretendToBeCustomerService) {
  Belongings(session()).give(ROLE_CHANGE_NAME_ITEM_TYPE, 1);
  step(0.1);
  the<ViewManager>().open("roleRenameView");
  dropTips(*this);
  // Four letters are within the limits of 3 and 7, so the refusal must come from isNameAllowed().
  widget("roleRenameView", "s_input_name").setText("客服小美");
  click("roleRenameView", "btn_left");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"名字不可用"});
}
// The popup compares the name only with the player's own, so this refusal comes from the server.
// useCard() takes a card only after a successful change, which is why one must be left.
TEST_F(Hall, newNameMustNotBelongToAnotherPlayer) {
  Belongings(session()).give(ROLE_CHANGE_NAME_ITEM_TYPE, 1);
  step(0.1);
  the<ViewManager>().open("roleRenameView");
  dropTips(*this);
  widget("roleRenameView", "s_input_name").setText(rivalAt(1).name);
  click("roleRenameView", "btn_left");
  step(0.1);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"名字重复，请重新输入角色名字"});
  EXPECT_EQ(owned({ROLE_CHANGE_NAME_ITEM_TYPE, 1}), 1) << "the refusal has used up the card";
}
TEST_F(Hall, newNameKeepsOnlyLettersThatCanBeDrawn) {
  Belongings(session()).give(ROLE_CHANGE_NAME_ITEM_TYPE, 1);
  step(0.1);
  the<ViewManager>().open("roleRenameView");
  // Four letters are typed and three remain without the emoji, which is just the least that a
  // character's name may have.
  widget("roleRenameView", "s_input_name").setText("风清\U0001F600扬");
  click("roleRenameView", "btn_left");
  step(0.1);
  EXPECT_EQ(session().character.name, "风清扬");
  EXPECT_EQ(the<SceneController>().getMainPlayerSo()->getName().raw(), "风清扬");
  EXPECT_EQ(owned({ROLE_CHANGE_NAME_ITEM_TYPE, 1}), 0);
}

/// If the connection breaks before the answer, players may press again. They must not be asked for another name, and use up a second card.
TEST_F(Hall, newNameIsConfirmedAfterALostConnection) {
  Belongings(session()).give(ROLE_CHANGE_NAME_ITEM_TYPE, 1);
  step(0.1);
  the<ViewManager>().open("roleRenameView");
  widget("roleRenameView", "s_input_name").setText("风清扬");
  dropTips(*this);
  line().atOnce = 20;  // messages in a frame, as across a real network
  click("roleRenameView", "btn_left");
  const auto serverHasRenamed = [this] { return session().character.name == "风清扬"; };
  // Waits at most 9 steps of 0.05 seconds and stops as soon as the server has changed the name, so
  // that the cut falls between the change and the arrival of its answer.
  for (int frames = 0; frames < 9 && !serverHasRenamed(); ++frames) step(0.05);
  ASSERT_NE(the<MainPlayData>().playerName, "风清扬") << "the answer has already come";
  line().cut();
  step(6);
  // The server's own tip was lost with the connection. This one comes from onEntered() in the
  // popup, which finds another name than before.
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"角色名字修改成功"});
}

TEST_F(Hall, newNameAppearsAtOnceWithoutItsEmoji) {
  beDay(1, oneMerge);
  go(28);
  click("ActSubType_28", "itembase1.btn_buy");
  step(0.2);
  widget("ActSubType_28", "itembase1.Editbox1").setText("风清\U0001F600扬");
  click("ActSubType_28", "itembase1.btn_gm");
  step(0.2);
  EXPECT_EQ(session().character.name, "风清扬");
  EXPECT_EQ(text("HudRoleView", "name"), "风清扬");
}

TEST_F(Hall, oldCardsStillBringANewName) {
  for (auto [card, window, name] :
       {std::tuple(60490016, "roleRenameView", "风清扬"), std::tuple(60490017, "GuildRenameView", "风云再起")}) {
    Belongings(session()).give(card, 1);
    // The client's bag has to learn of the card first, as the search below looks there and not at
    // the server.
    step(0.1);
    const auto bag = the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_NORMAL);
    const auto owned = std::ranges::find_if(bag, [&](auto& cell) { return cell.second.item_type == card; });
    ASSERT_NE(owned, bag.end());
    the<BagController>().useItem(owned->second);
    step(0.1);
    widget(window, "s_input_name").setText(name);
    click(window, "btn_left");
    step(0.1);
    // The old card is the second in its list, so useCard() reaches it only if the player has none
    // of the first kind.
    EXPECT_EQ(Belongings(session()).count(card), 0) << window;
  }
  EXPECT_EQ(session().character.name, "风清扬");
  EXPECT_EQ(ask(Ask::getGuildName{}), "风云再起");
}
