#include "core/sdk/bridge.h"
#include "qngame/screen/Login/LoginController.h"
#include "qngame/screen/Login/testOnline.h"
#include "qngame/shared/character/CharacterData.h"

namespace {
/// The game on a phone, from its start. The platform only does what the test tells it to.
struct Phones : OnlineGame {
  std::vector<std::string> asked;  // the game's requests to the platform; a report about a character as "about NAME"
  Phones() { platform = Device::Android; }
  void open(std::function<void(Config&)> settings = {}) {
    configure = [settings](Config& config) {
      config.channel = "1";
      if (settings) settings(config);
    };
    start();
    the<Bridge>().platform = [this](auto, std::string_view method, const Json& arguments) {
      asked.push_back(method == "notifyRoleInfo" ? "about " + asText(parseJson(asText(arguments[0]))["playerName"]) : std::string(method));
      return Bridge::Answer{};
    };
    ASSERT_TRUE(opens("LoginView"));
    listServer();
  }
  size_t count(std::string_view method) { return size_t(std::ranges::count(asked, method)); }
  void tell(std::string_view what, const Json& data) { the<Bridge>().callBack(what, data); }
  void logIn(const std::string& user) { tell("SdkUser.onLogin", {{"status", 0}, {"user_id", user}, {"authorize_code", "code"}}); }
  /// Waits until the login shows this player and the list of servers. Returns whether it does.
  bool reachesLoginAs(const std::string& user) {
    return until([&] { return the<GameData>().account == user && !the<GameData>().serverList.empty(); }) && !the<GameData>().isInScene;
  }
  void wait(int frames) {
    until([&frames] { return --frames < 0; });
  }
  void play() {
    ASSERT_TRUE(click("LoginView", "btnEnter"));
    ASSERT_TRUE(comesIntoGame());
  }
};
}  // namespace

TEST_F(Phones, askOnceForEachLogin) {
  open();
  EXPECT_EQ(count("login"), 1u);
  logIn("anna");
  ASSERT_TRUE(reachesLoginAs("anna"));
  play();

  // The player loses the connection to a cross server. The way home leads through the login, but they stay logged in.
  constexpr i64 crossServer = 77;
  the<GameData>().setKuaFuServerID(crossServer);
  the<Connection>().reconnection(true);
  EXPECT_TRUE(the<ViewManager>().isOpened("LoginView"));
  ASSERT_TRUE(comesIntoGame());
  the<ViewManager>().close("QuestionView");
  EXPECT_EQ(count("login"), 1u);

  // The player chooses another account in the platform's own menu.
  asked.clear();
  tell("SdkUser.onSwitch", {{"status", 0}, {"userId", "bert"}, {"token", "t"}});
  ASSERT_TRUE(reachesLoginAs("bert"));
  EXPECT_EQ(count("login"), 0u);
  constexpr std::string_view aboutNobody = "about ";
  EXPECT_EQ(count(aboutNobody), 1u) << "one report without a name, since nobody plays yet";
  play();

  // The player logs out there.
  tell("SdkUser.onLogout", {{"status", 0}});
  ASSERT_TRUE(until([&] { return count("login") == 1; }));
  frames(20);
  EXPECT_EQ(count("login"), 1u);
  EXPECT_EQ(errors(), std::vector<std::string>());
}
/// The platform gets reports of the choice of a character, and of the new character.
TEST_F(Phones, learnOfNewCharacters) {
  game.character.name.clear();
  open();
  logIn("anna");
  ASSERT_TRUE(reachesLoginAs("anna"));
  asked.clear();
  for (auto button : {"btnEnter", "btnBegin"}) ASSERT_TRUE(click("LoginView", button));
  ASSERT_TRUE(comesIntoGame());
  const std::string aboutPlayer = "about " + game.character.name;
  std::erase_if(asked, [](auto& call) { return !call.starts_with("about"); });
  EXPECT_EQ(asked, (std::vector<std::string>{"about ", aboutPlayer, aboutPlayer})) << "the last one reports the entry into the game";
}
TEST_F(Phones, returnToTheLoginWhenTheAccountChanges) {
  open();
  logIn("anna");
  ASSERT_TRUE(reachesLoginAs("anna"));
  play();
  logIn("anna");  // the platform reports the login twice
  wait(40);
  EXPECT_TRUE(the<GameData>().isInScene);
  logIn("bert");
  ASSERT_TRUE(reachesLoginAs("bert"));
  play();
}
TEST_F(Phones, cancelAnEntryWhenAnotherAccountLogsIn) {
  open();
  logIn("anna");
  ASSERT_TRUE(reachesLoginAs("anna"));
  logIn("");  // an answer without a name, which the back-end refuses
  ASSERT_TRUE(opens("QuestionView"));
  the<ViewManager>().close("QuestionView");
  ASSERT_TRUE(click("LoginView", "btnEnter"));  // anna begins to enter the game
  logIn("bert");
  EXPECT_TRUE(reachesLoginAs("bert"));
}
/// The platform may not be ready, for example without a connection at the start.
TEST_F(Phones, tryAgainIfThePlatformWasNotReady) {
  open([](Config& config) { config.isNeedInit = true; });
  tell("SdkUser.onInit", {{"status", 0}});  // not ready
  frames(5);
  EXPECT_EQ(count("enterLoginView"), 1u);
  ASSERT_TRUE(click("LoginView", "btnLogin"));
  EXPECT_EQ(count("enterLoginView"), 2u);
  EXPECT_EQ(count("login"), 0u);
  tell("SdkUser.onInit", {{"status", 1}});  // ready
  ASSERT_TRUE(until([&] { return count("login") == 1; }));
  logIn("anna");
  ASSERT_TRUE(reachesLoginAs("anna"));
  play();
  tell("SdkUser.onInit", {{"status", 1}});
  frames(5);
  EXPECT_EQ(count("login"), 1u) << "the platform's dialog would cover the game";
}
/// The answer for an account that has logged out must not show its servers to the next player.
TEST_F(Phones, ignoreTheAnswerForAnAccountThatHasLoggedOut) {
  open();
  logIn("anna");
  frames(2);
  tell("SdkUser.onLogout", {{"status", 0}});
  frames(2);
  EXPECT_FALSE(the<ViewManager>().isOpened("WaitView"));
  wait(100);  // long enough for the back-end's answer about anna
  EXPECT_EQ(the<GameData>().account, "");
}
