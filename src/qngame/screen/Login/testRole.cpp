#include "core/account/connection.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "localserver/channel.h"
#include "localserver/testclient.h"
#include "platform/widget/screen.h"
#include "qngame/screen/Login/LoginController.h"
#include "qngame/shared/character/CharacterData.h"

namespace {
/// A player without a character, who has chosen a server and presses the button to enter.
struct Newcomers : testing::Test, TestClient {
  Newcomers() {
    getServer().character.name.clear();
    the<GameData>().serverList[1] = {.sid = 1, .name = "本地", .ip = "local", .port = 1};
    the<ViewManager>().open("LoginView");
    enter();
  }
  void enter() {
    click("LoginView", "btnEnter");
    step(1);
  }
  void begin() {
    click("LoginView", "btnBegin");
    step(3.5);  // after a refusal, the button can be pressed again
  }
  void choose(std::string_view job, std::string_view sex, std::string name) {
    click("LoginView", job);
    click("LoginView", sex);
    widget("LoginView", "name").text = std::move(name);
  }
  bool choosesRole() { return the<ViewManager>().isOpened("LoginView") && widget("LoginView", "rolePanel").visible; }
  std::string refusal() { return text("LoginView", "refusal"); }
  static bool isInGame() { return the<GameData>().isInScene; }
};
}  // namespace

TEST_F(Newcomers, beginWithOnePress) {
  ASSERT_TRUE(choosesRole());
  EXPECT_FALSE(the<Connection>().isConnected()) << "the server would wait for as long as the player chooses";
  const std::string drawn = text("LoginView", "name");
  begin();
  ASSERT_TRUE(isInGame());
  EXPECT_EQ(the<MainPlayData>().playerName, drawn);
  EXPECT_EQ(errors(), std::vector<std::string>());
}
TEST_F(Newcomers, beginAsTheyChoose) {
  click("LoginView", "jobBtnList.2");
  for (auto [button, sex] : {std::pair("btnSex_1", Male), {"btnSex_2", Female}}) {
    const std::string before = text("LoginView", "name");
    click("LoginView", button);
    click("LoginView", "btnDice");
    EXPECT_NE(text("LoginView", "name"), before);
    widget("LoginView", "name").text = " 明月 ";
  }
  click("LoginView", "btnSex_1");
  EXPECT_EQ(text("LoginView", "name"), " 明月 ") << "another sex has replaced the name that the player has typed";
  begin();
  ASSERT_TRUE(isInGame());
  EXPECT_EQ(the<MainPlayData>().playerName, "明月");
  EXPECT_EQ(the<MainPlayData>().look, Taoist * 10 + Male);
}
TEST_F(Newcomers, readWhatIsWrongWithAName) {
  getServer().isNameTaken = [](auto& name) { return name == "清风"; };
  for (auto [name, why] : {std::pair("  ", "请输入名字"),
                           {"天下第一剑客明月照", "名字太长，最多8个汉字或16个字母"},
                           {"明<b>月", "名字里不能有 < > & 和看不见的符号"},
                           {"明😀月", "名字里有无法显示的字，请换一个"},
                           {"清风", "这个名字已被使用，请换一个"}}) {
    widget("LoginView", "name").text = name;
    begin();
    EXPECT_EQ(refusal(), why) << name;
    EXPECT_TRUE(choosesRole()) << name;
  }
  click("LoginView", "btnDice");
  EXPECT_EQ(refusal(), "") << "the message was about another name";
  widget("LoginView", "name").text = "明月";
  begin();
  EXPECT_TRUE(isInGame());
}
TEST_F(Newcomers, areOfferedNoNamesThatLookBroken) {
  for (int draw = 0; draw < 300; ++draw) {
    click("LoginView", "btnDice");
    const std::string name = text("LoginView", "name");
    for (auto half : {"《", "】", "┐"}) ASSERT_EQ(name.find(half), name.npos) << name;
  }
}
/// The line may break at any moment after the press: before the server makes the character, or before its answer arrives.
TEST_F(Newcomers, comeIntoTheGameAfterALostConnection) {
  int choicesKept = 0;
  for (int frames = 0; !isInGame(); ++frames) {
    const std::string name = text("LoginView", "name");
    click("LoginView", "btnBegin");
    step(0.05 * frames);
    if (isInGame()) break;
    line().cut();
    step(3.5);
    ASSERT_TRUE(choosesRole()) << frames;
    EXPECT_TRUE(refusal().starts_with("无法连接服务器")) << frames;
    EXPECT_EQ(text("LoginView", "name"), name) << frames;
    ++choicesKept;
  }
  EXPECT_GT(choicesKept, 3);
  EXPECT_EQ(errors(), std::vector<std::string>());
}
/// The server has made the first character already when the player chooses another one.
TEST_F(Newcomers, enterAsTheyHaveChosenLast) {
  line().atOnce = 20;  // the client sends its first messages before all data of the player has arrived
  for (int frames = 1;; ++frames) {
    choose("jobBtnList.0", "btnSex_1", "清风");
    click("LoginView", "btnBegin");
    step(0.05 * frames);
    if (isInGame()) break;
    line().cut();
    step(3.5);
    choose("jobBtnList.2", "btnSex_2", "明月");
    begin();
    ASSERT_TRUE(isInGame()) << frames;
    EXPECT_EQ(the<MainPlayData>().playerName, "明月") << frames;
    EXPECT_EQ(the<MainPlayData>().look, Taoist * 10 + Female) << frames;
    ask(Ask::onBackLogin{});
    step(1);
    getServer().character = Character();
    getServer().character.name.clear();
    enter();
  }
}
/// The server doesn't know yet that the player has arrived.
TEST_F(Newcomers, areNotAskedAgainIfTheLineBreaksAtTheirArrival) {
  getServer().character.level = 1;
  choose("jobBtnList.2", "btnSex_2", "明月");
  click("LoginView", "btnBegin");
  while (!isInGame()) step(0.05);
  ASSERT_FALSE(getServer().character.hasArrived);
  line().cut();
  step(10);
  EXPECT_TRUE(isInGame());
  EXPECT_EQ(the<MainPlayData>().playerName, "明月");
  EXPECT_TRUE(getServer().character.hasArrived);
}
/// The gift for followers depends on the channel.
TEST_F(Newcomers, belongToTheChannelOfTheirClient) {
  constexpr i64 channel = 7;
  auto& server = getServer();
  auto& session = server.connect([](MsgId, const Bytes&) {});
  const auto receive = [&](const auto& m) { server.received(session, messageId<std::decay_t<decltype(m)>>(), codec::encode(m)); };
  for (auto name : {"清风", "明月"}) {  // the second choice replaces the first
    receive(c2s::auth{.platform = std::to_string(channel)});
    receive(c2s::create_role{.job = Warrior, .sex = Male, .name = name});
    EXPECT_EQ(server.character.name, name);
    EXPECT_EQ(server.character.temporary<Channel>().number, channel) << name;
  }
}
namespace {
struct Reports : Owner {
  Reports() { listen<&Reports::onCreated>(); }
  void onCreated(const Event::RoleCreated&) { ++created; }
  int created = 0;
};
}  // namespace
TEST_F(Newcomers, areReportedOnce) {
  const Reports reports;
  begin();
  EXPECT_EQ(reports.created, 1);
  dispatch(Event::BackToLogin{});  // as when a cross server closes: the client logs in again by itself
  step(10);
  ASSERT_TRUE(isInGame());
  EXPECT_EQ(reports.created, 1) << "the platform would count the character twice";
}
TEST_F(Newcomers, canGoBackToTheServers) {
  click("LoginView", "btnServers");
  EXPECT_FALSE(choosesRole());
  const std::string name = text("LoginView", "name");
  enter();
  EXPECT_TRUE(choosesRole());
  EXPECT_EQ(text("LoginView", "name"), name);
}
/// A server may have lost the character while the player was out of reach.
TEST_F(Newcomers, chooseAnewIfTheServerForgetsThem) {
  begin();
  getServer().character.name.clear();
  line().cut();
  step(10);
  EXPECT_FALSE(isInGame());
  EXPECT_TRUE(choosesRole());
}
