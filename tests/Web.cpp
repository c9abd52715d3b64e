/*
 * Runs the client's web requests for logins, server lists, orders, forms and voice uploads against
 * a local backend, and compares what the player would see with the expected texts. The fixture
 * starts a whole client, then takes over the game's questions, so that each text shown lands in a
 * list. A test usually prepares the backend's next answer, calls a request and runs the client
 * until a certain text arrives. Taking the texts empties the list, so the next comparison starts
 * afresh. The last test needs no client: it passes made-up lists straight to the function that
 * filters servers.
 */
#include "core/account/sdkspeech.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/run/loader.h"
#include "core/sdk/bridge.h"
#include "core/sdk/sdkinfo.h"
#include "core/update/places.h"
#include "core/web/serverlist.h"
#include "onlineclient.h"
#include "platform/os/clock.h"
#include "platform/os/userdefaults.h"

namespace {
/// The game's side of the web requests: notes what the player would see.
struct Player : Owner {
  std::vector<std::string> seen;
  std::function<void()> pressOk;  // the button of the last message
  void wait(const Ask::showWaitView& w) { seen.push_back(w.text); }
  void message(const Ask::showMessage& m) {
    seen.push_back(m.text);
    // Kept so that a test can press the button later. The next message replaces it.
    pressOk = m.onOk;
  }
  void confirm(const Ask::showConfirm& c) { seen.push_back(c.text); }
  void loggedIn(const Ask::onLoginSuccess&) { seen.push_back("logged in"); }
  void anew(const Ask::requestLogin&) { seen.push_back("login anew"); }
  static constexpr auto id = "77";
  PlayerInfo info(const Ask::getPlayerInfo&) { return {.playerId = id, .playerName = "名", .level = 12}; }
  std::vector<std::string> take() { return std::exchange(seen, {}); }
};
using Seen = std::vector<std::string>;

struct Web : testing::Test, OnlineClient {
  // Empty until the constructor has brought the client into the game.
  std::optional<Player> player;
  Web() {
    start();
    EXPECT_TRUE(until([this] { return inGame() && !the<Loader>().isLoading(); }));
    player.emplace();
    the<Questions>() = {};  // otherwise the game's own windows would answer
    using P = Player;
    // This must come after the reset above, which would otherwise drop these handlers too.
    replies<&P::wait, &P::message, &P::confirm, &P::loggedIn, &P::anew, &P::info>(&*player);
    the<SdkInfo>().userId = "acc";
    web.takeCalls("");  // forgets the calls of the start
  }
  /// Everything that the player sees until a text contains `last`.
  Seen seenUntil(std::string_view last) {
    // Only the newest text is compared, so `last` must be part of the final text that a test waits
    // for. The texts before it are returned as well.
    EXPECT_TRUE(until([&] { return !player->seen.empty() && player->seen.back().find(last) != std::string::npos; })) << last;
    return player->take();
  }
};
}  // namespace

TEST_F(Web, aLoginReturnsAnAccountAndAListOfServers) {
  // The second name contains quotes and brackets as JSON itself uses them. It must arrive
  // unchanged, and must not end its entry early.
  web.setServers({{.id = 100001}, {.id = 100002, .name = "a}},{\"b", .recommended = false}});
  // The later character bears the name of the account that the backend was asked about. So the
  // check of the first name below covers both the order by time and the account that was sent.
  web.setRoles([](auto& account) {
    return std::vector<WebBackend::Role>{{.server = 100001, .player_name = "old", .last_update_time = 5},
                                         {.server = 100001, .player_name = account, .last_update_time = 9}};
  });
  the<WebUtil>().requestLogin();
  EXPECT_EQ(seenUntil("logged in"), Seen({"登录验证中", "logged in"}));
  auto& game = the<GameData>();
  EXPECT_EQ(game.account, "acc");
  EXPECT_TRUE(web.isToken("acc", game.token));
  // Shows that the backend's check can fail, so the line above means something.
  EXPECT_FALSE(web.isToken("acc", ""));
  bool listed = false;
  the<WebUtil>().requestServerList([&] { listed = true; });
  ASSERT_TRUE(until([&] { return listed; }));
  EXPECT_EQ(game.serverList.at(100002).name, "a}},{\"b");
  EXPECT_EQ(game.serverListIndex, List{100001});  // the newer server isn't shown before it is recommended
  EXPECT_EQ(game.serverId, 100001);
  ASSERT_EQ(game.myServerList.size(), 2u);
  EXPECT_EQ(game.myServerList[0].player_name, "acc") << "the account's last character should come first";
}

TEST_F(Web, eachFailureOfALoginIsExplained) {
  const std::string notJson = "<html>";
  const std::string withoutToken = R"({"status":1,"data":{"account_id":"a","time":1}})";
  // Error codes may be texts, as here, or numbers, as in the next answer. Both are shown in the
  // brackets as they came.
  const std::string refusal = R"({"status":5,"errorcode":"E5"})";
  const std::string otherRefusal = R"({"status":1012,"errorcode":9})";
  const struct {
    std::string answer, shown;
  } cases[] = {
      {notJson, "网络异常请重试(102)"},
      {refusal, "网络异常请重试(E5)"},
      {withoutToken, "网络异常请重试(103)"},
      {otherRefusal, "网络异常请重试(9)"},
  };
  for (auto& c : cases) {
    web.answerNext("/User/Login", c.answer);
    the<WebUtil>().requestLogin();
    EXPECT_EQ(seenUntil("网络异常").back(), c.shown);
  }
}
/// The same login would be refused again, so the player has to log in anew. A request that was lost is repeated.
TEST_F(Web, aLostLoginIsRepeatedButNotARefusedOne) {
  const std::string refusal = R"({"status":1012,"errorcode":9})";
  const std::string lost;
  web.answerNext("/User/Login", refusal);
  the<WebUtil>().requestLogin();
  seenUntil("网络异常");
  player->pressOk();
  EXPECT_EQ(seenUntil("login anew"), Seen{"login anew"});

  // Drops the button of the refusal, so that the press below can only belong to the new message.
  player->pressOk = nullptr;
  web.answerNext("/User/Login", lost);
  the<WebUtil>().requestLogin();
  seenUntil("网络异常");
  player->pressOk();
  EXPECT_EQ(seenUntil("logged in").back(), "logged in");
}

TEST_F(Web, onlyTheLatestLoginCounts) {
  // No frame runs between the two requests, so the second begins while the first is still
  // unanswered.
  for (const char* name : {"slow", "quick"}) {
    the<SdkInfo>().userId = name;
    the<WebUtil>().requestLogin();
  }
  EXPECT_EQ(seenUntil("logged in"), Seen({"登录验证中", "登录验证中", "logged in"}));
  // Gives the answer to the first login time to arrive. It must neither be shown nor replace the
  // account.
  frames(20);
  EXPECT_EQ(player->take(), Seen{});
  EXPECT_EQ(the<GameData>().account, "quick");
}

TEST_F(Web, requestsAreRepeatedWhileAttemptsAreLeft) {
  auto& util = the<WebUtil>();
  util.requestTimes = 1;  // this is the first of three attempts
  // The failures must outlast both logins below: the first uses three, one for each attempt, and
  // the second uses one more.
  web.server().failNext("/User/Login", Fault::Failure, 9);
  util.requestLogin();
  // Each attempt shows the waiting text again, but the error appears only after the last one.
  EXPECT_EQ(seenUntil("网络异常"), Seen({"登录验证中", "登录验证中", "登录验证中", "网络异常请重试(dl_500)"}));
  util.requestTimes.reset();  // a failed request isn't repeated
  util.requestLogin();
  EXPECT_EQ(seenUntil("网络异常"), Seen({"登录验证中", "网络异常请重试(dl_500)"}));
}

/// Status 303 is different: the server has taken the form, and its answer is at another address.
TEST_F(Web, aFormIsSentAgainIfItsPageHasMoved) {
  for (const int status : {301, 302, 303, 307, 308}) {
    const HttpServer pages([&](auto& asked) {
      if (asked.path == "/old") return WebResponse{status, "", "/new"};
      // The answer repeats the method and the body, which shows how the request reached the new
      // address.
      return WebResponse{200, asked.method + " " + asked.body};
    });
    // Declared before `requests` and so destroyed after it, since the callback writes to it.
    std::optional<std::string> answer;
    Requests requests;
    requests.send({.url = pages.getUrl() + "/old", .body = "form"}, [&](const HttpAnswer& got) { answer = got.body; });
    ASSERT_TRUE(until([&] { return answer.has_value(); }));
    EXPECT_EQ(*answer, status == 303 ? "GET " : "POST form") << status;
  }
}
TEST_F(Web, anOrderNamesThePriceAndThePlayer) {
  the<WebUtil>().requestPayGold({.item_id = "g", .amount = 648});
  seenUntil("获取商品信息");  // the player must read this until the order is answered
  std::vector<WebBackend::Call> orders;
  ASSERT_TRUE(until([&] {
    // Taking the calls also forgets them, so the loop must stop at the first result that isn't
    // empty.
    orders = web.takeCalls("/Pay/order");
    return !orders.empty();
  }));
  // The amount is in hundredths: 648 becomes "6.48".
  EXPECT_EQ(orders[0].fields.at("money"), "6.48");
  EXPECT_EQ(orders[0].fields.at("player_id"), Player::id);
}
TEST_F(Web, theFailureOfAnOrderIsExplained) {
  const auto order = [] { the<WebUtil>().requestPayGold({.item_id = "g", .amount = 600}); };
  web.answerNext("/Pay/order", R"({"status":1,"data":{"order_id":5}})");  // lacks the address to pay at
  order();
  EXPECT_EQ(seenUntil("订单").back(), "获取订单失败(303)");

  web.answerNext("/Pay/order", R"({"status":0})");
  order();
  EXPECT_EQ(seenUntil("订单").back(), "获取订单失败");

  the<GameData>().setKuaFuServerID(9);  // the player is on a cross server, where nobody can pay
  order();
  // No frame has run since the order, so the refusal has to come at once.
  EXPECT_EQ(player->take(), Seen{"跨服中无法进行充值操作。是否返回本服进行充值？"});
}

TEST_F(Web, nothingSecretIsLogged) {
  std::string log;
  the<Log>().also = [&](auto, std::string_view line) { log += line; };
  the<SdkInfo>().loginToken = "sid-of-the-platform";
  the<WebUtil>().requestLogin();
  seenUntil("logged in");
  bool listed = false;
  the<WebUtil>().requestServerList([&] { listed = true; });
  the<WebUtil>().requestPayGold({.item_id = "goods-of-a-payment"});
  ASSERT_TRUE(until([&] { return listed; }));
  frames(20);
  // The hook refers to the local `log`, so it has to go before the test ends.
  the<Log>().also = nullptr;
  // Proves that requests were logged at all. Without this, an empty log would pass the checks
  // below.
  EXPECT_NE(log.find("getPfSrvList"), log.npos);
  for (const std::string& secret :
       {std::string("sid-of-the-platform"), the<GameData>().token, std::string("goods-of-a-payment"), the<Config>().WEB_KEY})
    EXPECT_EQ(log.find(secret), log.npos) << secret;
}

TEST_F(Web, aRecordingIsReportedOnceOthersCanHearIt) {
  Seen said;
  the<SdkSpeech>().startSpeechRecognizer([&](const std::string& name, const std::string& words) { said.push_back(name + " " + words); });
  const auto speak = [&](double seconds) {
    Files::write(ChatVoicePath() / "r.pcm", std::string(16000, '\1'));
    the<Bridge>().callBack("SdkSpeech.onBeginOfSpeech", "");
    // The recording's length is the time between its beginning and its upload, so the clock moves
    // on here.
    the<Clock>().step(seconds);
    const std::string words = " A & B \n";
    const std::string unused = "x";
    const std::string file = ChatVoicePath() / "r.pcm";
    const std::string name = "77";
    // The words contain a "&" themselves, so the message has more separators than fields. The
    // words must still arrive whole, without the spaces and the line break around them.
    the<Bridge>().callBack("SdkSpeech.onStartUploadFile", ::text("%s&%s&%s&%s", words, unused, file, name));
  };
  web.server().failNext("upload.php", Fault::Failure);
  speak(1);
  const auto isUpload = [](auto& address) { return address.find("upload.php") != std::string::npos; };
  ASSERT_TRUE(until([&] { return std::ranges::any_of(web.server().takeLog(), isUpload); }));
  // Time for the client to handle the failed upload. The words must not be reported, as nobody
  // could hear the recording.
  frames(20);
  EXPECT_TRUE(said.empty());
  // 3.456 seconds are 345.6 hundredths, which are rounded to 346 and filled up to four digits.
  speak(3.456);
  ASSERT_TRUE(until([&] { return !said.empty(); }));
  EXPECT_EQ(said, Seen{"770346.ogg A & B"});  // 77 is the recording's name, and 0346 its length in hundredths of a second
}

TEST(ServerList, showsTheServersForTheBuildAndTheAccount) {
  const auto listOf = [](const std::vector<i64>& ids, i64 recommended) {
    Json answer;
    for (i64 id : ids)
      answer["srv_list"][std::to_string(id)] = {{"srv_id", std::to_string(id)}, {"is_recommend", id == recommended ? 1 : 0}};
    return answer;
  };
  // The last five digits are a server's number in its group. Numbers from 9990 on are never shown.
  const std::vector<i64> ids = {1001, 1003, 1002, 109989, 109990, 800005};
  // Stands both for "no server is recommended" and for "no server is chosen", as no id is 0.
  constexpr i64 none = 0;
  const struct {
    const char* rule;
    ServerFilter filter;
    i64 recommended;
    List shown;
    // Needn't be among those shown: the player's last server, 1003, is chosen although the
    // recommended number 1002 hides it. 800005 stays visible then, because its number is only 5.
    i64 chosen;
  } cases[] = {
      {"the newest server is chosen", {}, none, {800005, 109989, 1003, 1002, 1001}, 800005},
      {"a build may show only one group", {.zhuanfu = 8}, none, {800005}, 800005},
      {"that group may be empty", {.zhuanfu = 9}, none, {}, none},
      {"a build may show only some numbers", {.lowest = 1002, .highest = 1003}, none, {1003, 1002}, 1003},
      {"servers above the recommended number are hidden", {}, 1002, {800005, 1002, 1001}, 1002},
      {"accounts on the white list see them", {.is_white = true}, 1002, {800005, 109989, 1003, 1002, 1001}, 1002},
      {"the player's last server is chosen, though hidden", {.lastServerId = 1003}, 1002, {800005, 1002, 1001}, 1003},
      {"a last server that is never shown isn't chosen", {.lastServerId = 109990}, 1002, {800005, 1002, 1001}, 1002},
  };
  for (auto& c : cases) {
    const ServerList list = readServerList(listOf(ids, c.recommended), c.filter);
    EXPECT_EQ(list.serverListIndex, c.shown) << c.rule;
    EXPECT_EQ(list.serverId, c.chosen) << c.rule;
  }
}
