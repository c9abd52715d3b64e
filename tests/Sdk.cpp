/*
 * Exercises the calls between the game and the phone's platform in both directions. On the way
 * out, a lambda in the bridge's platform slot writes each call down as text and gives a prepared
 * answer, so expectations are plain strings. On the way in, callBack hands the bridge a report,
 * and step must run a frame before that report has an effect. Settings, device and user record are
 * shared objects reached through the<>, so the fixture sets them up again for each test, and
 * within a test the order of the statements matters.
 */
#include "core/sdk/sdk.h"

#include <gtest/gtest.h>

#include "core/account/phone.h"
#include "core/account/sdkspeech.h"
#include "core/account/sdkuser.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/sdk/sdkinfo.h"
#include "core/sdk/sdkutil.h"
#include "core/update/places.h"
#include "localserver/testclient.h"
#include "platform/os/device.h"

namespace {
/// Replaces the phone: notes each call, and answers it from `answers`.
struct Sdks : testing::Test, TestClient {
  // One text per call in the order made, as class, method and arguments. callOn empties it first;
  // a test that starts an operation directly has to clear it itself.
  std::vector<std::string> calls;
  // The comparison std::less<> lets find take a string_view without building a string. A method
  // that has no entry here is answered with a null Json.
  std::map<std::string, Json, std::less<>> answers;  // by method
  // When set, each call is answered as failed, whatever answers holds for it.
  bool fails = false;
  Sdks() {
    auto& config = the<Config>();
    config.packName = "pack";
    config.clientVersion = 3;
    config.Recharge = {"23=gems.small"};
    auto& game = the<GameData>();
    game.account = "acc";
    game.payServerId = 7;
    game.serverInfo.name = "S7";
    // An empty value is assigned, so nothing put into the questions before this point carries over
    // into the test.
    the<Questions>() = {};
    // The lambda captures this fixture, so the bridge must not call it once the fixture is gone.
    // Android calls arrive with an array of arguments, iOS calls with an object or null, and the
    // recorded text shows the difference: login ends in [] on one and in null on the other.
    the<Bridge>().platform = [this](std::string_view cls, std::string_view method, const Json& arguments) {
      calls.push_back(::text("%s %s %s", cls, method, toJson(arguments)));
      const auto at = answers.find(method);
      // The first field tells whether the call succeeded, the second is the answer and the third
      // the text of the error, which is filled in even on success.
      return Bridge::Answer{!fails, at == answers.end() ? Json() : at->second, "no such method"};
    };
  }
  // Runs an operation as if on the given platform and returns its calls joined by "; ". No call
  // gives an empty text, and an unexpected second call makes the text longer, so one comparison
  // covers number, order and content. The platform stays set afterwards, and an exception from the
  // operation passes through to the caller.
  std::string callOn(Device::Platform platform, const std::function<void()>& operation) {
    the<Device>().platform = platform;
    calls.clear();
    operation();
    std::string all;
    for (auto& c : calls) all += (all.empty() ? "" : "; ") + c;
    return all;
  }
};
}  // namespace

// The rows run in order on the same shared objects, so a row can see what an earlier one left
// behind. That is why the notifyFCM row can expect silence: none of the rows feeds in a report.
// Structured data goes to Android as one argument holding a text of JSON, hence the escaped
// quotes, and to iOS as the object itself.
TEST_F(Sdks, eachOperationCallsBothPhonePlatforms) {
  auto& user = the<SdkUser>();
  auto& speech = the<SdkSpeech>();
  // Asked for instead of written out, so that the expected calls name whatever folder this run
  // uses.
  const std::string voices = ChatVoicePath();
  const struct {
    std::function<void()> operation;
    std::string android, ios;  // the expected calls; a desktop makes none
  } cases[] = {
      // clang-format off
      {[&] { user.login(); },                    "com/velmora/userSdk/UserSdk login []",           "pack_UserSdk pack_login null"},
      {[&] { user.switchAccount(); },            "com/velmora/userSdk/UserSdk switchAccount []",   "pack_UserSdk switchAccount null"},
      {[&] { user.callSdkOther(1); },            "",                                               R"(pack_UserSdk pack_callSdkOther {"ftype":1})"},
      {[&] { user.quit(); },                     "com/velmora/userSdk/UserSdk quit []",            "pack_UserSdk quit null"},
      {[&] { user.roleOut(); },                  "com/velmora/userSdk/UserSdk roleOut []",         "pack_UserSdk pack_roleOut null"},
      {[&] { user.showFCM(); },                  "com/velmora/userSdk/UserSdk showFCM []",         "pack_UserSdk showFCM null"},
      {[&] { user.notifyBackBefore(); },         "com/velmora/userSdk/UserSdk notifyBackBefore []", ""},
      {[&] { user.notifyEnterLoginView(); },     "com/velmora/userSdk/UserSdk enterLoginView []",  "pack_UserSdk pack_enterLoginView null"},
      {[&] { user.notifyFCM(2); },               "",                                               ""},  // before the platform has reported anything
      {[&] { user.initUserInfo("a", "t", "n"); }, R"(com/velmora/userSdk/UserSdk initUserInfo ["{\"account\":\"a\",\"token\":\"t\",\"userName\":\"n\"}"])",
                                                  R"(pack_UserSdk pack_loginRsp {"access_token":"t","user_id":"a","user_name":"n"})"},
      {[&] { SdkUtil::setClipboard("x"); },      R"(com/velmora/UtilSdk setClipboard ["x"])",      R"(pack_UtilSdk pack_setClipboard {"txtStr":"x"})"},
      {[&] { SdkUtil::openUrl("u"); },           R"(com/velmora/UtilSdk openUrl ["u"])",           R"(pack_UtilSdk pack_openUrl {"urlStr":"u"})"},
      {[&] { SdkUtil::getSignalPower(); },       "com/velmora/UtilSdk getOtherInfo []",            "pack_UtilSdk pack_getOtherInfo null"},
      {[&] { SdkPush::addMessage(5, "c", 9); },  R"(com/velmora/QorvAndroid pushMessage ["{\"longTime\":9,\"noticeId\":5,\"noticeStr\":\"c\"}"])",
                                                  R"(pushSdk pushMessage {"longTime":9,"noticeId":5,"noticeStr":"c"})"},
      {[&] { SdkPush::removeMessage(5); },       R"(com/velmora/QorvAndroid cancelMessage ["{\"noticeId\":5}"])", R"(pushSdk cancelMessage {"noticeId":5})"},
      {[&] { SdkCrash::setUserId(); },           R"(com/velmora/crashSdk/CrashSdk setUserId ["acc"])", R"(pack_CrashSdk pack_setUserId {"userId":"acc"})"},
      {[&] { SdkCrash::testCrash(); },           "com/velmora/crashSdk/CrashSdk testCrash []",     ""},
      {[&] { speech.stopSpeechRecognizer(); },   "com/velmora/speechSdk/SpeechSdk stopSpeechRecognizer []", "pack_SpeechSdk pack_stopSpeechRecognizer null"},
      {[&] { speech.setSpeechPath(); },          ::text(R"(com/velmora/speechSdk/SpeechSdk setSpeechPath ["%s"])", voices),
                                                  ::text(R"(pack_SpeechSdk pack_setSpeechPath {"path":"%s"})", voices)},
      {[&] { speech.hasRecordPermission(); },    "com/velmora/speechSdk/SpeechSdk hasRecordPermission []", ""},
      // clang-format on
  };
  for (auto& c : cases) {
    EXPECT_EQ(callOn(Device::Android, c.operation), c.android);
    EXPECT_EQ(callOn(Device::Ios, c.operation), c.ios);
    // A desktop is checked for each row too, since an operation has to stay silent there instead
    // of failing.
    EXPECT_EQ(callOn(Device::Windows, c.operation), "");
  }
}

TEST_F(Sdks, aPaymentContainsOrderGoodsAndPlayer) {
  const RechargeGoods goods{.item_id = "g1", .item_name = "元宝", .amount = 648, .attr1 = 1, .attr2 = 0, .gold = 60};
  // The token given here is what payGold sends as accessToken below, so this call has to come
  // first.
  the<SdkUser>().initUserInfo("a", "secret", "n");
  callOn(Device::Android, [&] { the<SdkUser>().payGold("o1", goods, "http://notify"); });
  // The recorded text is class, method and arguments. Neither name contains a bracket, so cutting
  // at the first one leaves just the array.
  const Json arguments = parseJson(calls.at(0).substr(calls[0].find('[')));
  const Json sent = parseJson(arguments.at(0).get<std::string>());  // the only argument is a text of JSON
  // Quotes matter here: goodNum, playerLevel and vip travel as texts, while price, rate and
  // serverId are numbers. The count 60 comes from gold and the price 648 from amount.
  EXPECT_EQ(toJson(sent), R"({"accessToken":"secret","ext":"","goldDes":"购买元宝","goldName":"元宝","goodNum":"60","goodsId":"g1",)"
                          R"("notifyUrl":"http://notify","orderId":"o1","playerId":"","playerLevel":"1","playerName":"","price":648,)"
                          R"("rate":100,"serverId":7,"serverName":"S7","vip":"0"})");
  // attr1 and attr2 are 2 and 3, for which the setting Recharge names the product: 23=gems.small
  const std::string ios = callOn(Device::Ios, [&] { the<SdkUser>().payGold("o1", {.item_id = "g1", .attr1 = 2, .attr2 = 3}, "u"); });
  EXPECT_NE(ios.find(R"("appleId":"gems.small")"), ios.npos) << ios;
  // The same server number that Android gets as 7 is the text "7" on iOS.
  EXPECT_NE(ios.find(R"("serverId":"7")"), ios.npos) << ios;
}

/// While isShowGZH is set, an owner's function takes payments on iOS, but not those for goods of kind 9.
TEST_F(Sdks, paymentsCanGoAnotherWayOnIos) {
  // Cuts the arguments off, leaving class and method. The owner's function below notes no
  // arguments, so find returns npos there and substr keeps the whole text.
  const auto methodFor = [this](i64 kind) {
    const auto call = callOn(Device::Ios, [kind] { the<SdkUser>().payGold("o1", {.item_id = "g1", .attr1 = kind}, "u"); });
    return call.substr(0, call.find(" {"));
  };
  EXPECT_EQ(methodFor(1), "pack_UserSdk pack_payGold");
  // The setting alone changes nothing. The function has to be present as well, so the three states
  // are tried one after the other.
  the<Config>().isShowGZH = true;
  EXPECT_EQ(methodFor(1), "pack_UserSdk pack_payGold");  // there is no such function yet
  the<Bridge>().reqReChargeBySdk = [this](std::string_view cls, std::string_view method, const Json&) {
    calls.push_back(::text("owner's way: %s %s", cls, method));
    return Bridge::Answer{};
  };
  EXPECT_EQ(methodFor(1), "owner's way: pack_UserSdk pack_payGold");
  // Kind 9 keeps the ordinary way even though both the setting and the function are now in place.
  EXPECT_EQ(methodFor(9), "pack_UserSdk pack_payGold");
}

TEST_F(Sdks, aFailedCallThrowsIfTheOperationMatters) {
  fails = true;
  // The failure surfaces as an Error that passes through callOn, while quit below ignores the same
  // failure.
  EXPECT_THROW(callOn(Device::Android, [] { the<SdkUser>().login(); }), Error);
  EXPECT_NO_THROW(callOn(Device::Android, [] { the<SdkUser>().quit(); }));
  // the list of operations in sdkuser.cpp lets this one fail on Android, but not on iOS
  EXPECT_NO_THROW(callOn(Device::Android, [] { the<SdkUser>().initUserInfo("", "", ""); }));
  EXPECT_THROW(callOn(Device::Ios, [] { the<SdkUser>().initUserInfo("", "", ""); }), Error);
}

TEST_F(Sdks, thePlatformsAnswersFillTheRecord) {
  // The answer is a text that has to be parsed. Its part_id of 9 differs from both 1 and 2, so it
  // is visible on either system that the number was replaced, while model and the nested radio are
  // kept.
  answers["getDeviceInfo"] = R"({"model":"m","part_id":9,"radio":{"x":1}})";
  answers["getInfo"] = R"({"channel":"42","pfName":"pf"})";  // on Android
  answers["pack_getInfo"] = Json{{"channel", "43"}};         // the same question on iOS
  callOn(Device::Android, Sdk::init);
  // part_id is the client's own number for the system, whatever the platform says: 1 for Android, 2 for iOS
  EXPECT_EQ(toJson(the<SdkInfo>().getDeviceInfo()),
            R"({"isShowOtherInfo":false,"model":"m","part_id":1,"radio":{"x":1},"versionCode":1,"versionName":0})");
  EXPECT_EQ(the<SdkInfo>().channel(), "42");
  // A second init replaces the record of the first: the channel turns from 42 into 43.
  callOn(Device::Ios, Sdk::init);
  EXPECT_EQ(the<SdkInfo>().channel(), "43");
  EXPECT_EQ(the<SdkInfo>().getDeviceInfo()["part_id"], 2);
  // Text that can't be parsed doesn't make init throw. The channel then comes from the settings,
  // not from the earlier answer.
  answers["getInfo"] = "{broken";
  callOn(Device::Android, Sdk::init);
  EXPECT_EQ(the<SdkInfo>().channel(), the<Config>().channel);
}

// The same number means different things on the two systems. State 2 is Wi-Fi on iOS but not on
// Android, and state 1 on iOS is a network without Wi-Fi.
TEST_F(Sdks, wifiCountsOnlyWhenItIsOn) {
  constexpr i64 wifiOnAndroid = 3, wifiOnIos = 2, offlineOnIos = 0;
  for (i64 state = 0; state < 4; ++state) {
    answers["getWifiState"] = answers["pack_getWifiState"] = state;
    // The expectation sits inside the operation because the question must be asked while this
    // platform is set.
    callOn(Device::Android, [&] { EXPECT_EQ(SdkUtil::isWifiEnabled(), state == wifiOnAndroid); });
    callOn(Device::Ios, [&] {
      EXPECT_EQ(SdkUtil::isWifiEnabled(), state == wifiOnIos);
      EXPECT_EQ(SdkUtil::getNetWorkState(), state != offlineOnIos);
    });
  }
}

TEST_F(Sdks, aLoginWaitsUntilThePlatformIsReady) {
  the<Device>().platform = Device::Android;
  // With this setting, login is held back until the platform reports that it is ready, and is then
  // carried out without being asked for again.
  the<Config>().isNeedInit = true;
  calls.clear();
  the<SdkUser>().login();
  EXPECT_TRUE(calls.empty());
  the<Bridge>().callBack("SdkUser.onInit", R"({"status":"1"})");
  EXPECT_TRUE(calls.empty());  // reports take effect in a later frame
  step(0.1);
  EXPECT_EQ(calls, std::vector<std::string>{"com/velmora/userSdk/UserSdk login []"});
}
TEST_F(Sdks, theGameFollowsThePlatformsReports) {
  /// Takes the place of the game's own answers, and notes what it is asked to do.
  struct Game : Owner {
    std::vector<std::string> asked;
    void back(const Ask::onBackLogin& b) { asked.push_back("back " + b.msg); }
    // A field that the report left out is noted as -1, which tells it apart from a reported 0.
    void fcm(const Ask::setFcmValue& f) { asked.push_back(::text("fcm %s %s", f.is_bind.value_or(-1), f.is_adult.value_or(-1))); }
  } game;
  // Must come before step, because that is when the waiting reports are turned into questions for
  // the game.
  replies<&Game::back, &Game::fcm>(&game);
  the<Device>().platform = Device::Android;
  auto& phone = the<Bridge>();
  phone.callBack("SdkUser.onLogout", R"({"status":0,"msg":"bye"})");
  phone.callBack("SdkUser.onLogout", R"({"status":1})");  // this logout has failed, so the game does nothing
  // The text "1" arrives as the number 1, and the missing is_adult as -1, which gives "fcm 1 -1".
  phone.callBack("SdkUser.onFCM", R"({"is_bind":"1"})");
  phone.callBack("SdkUser.onPay", "no json at all");  // does no harm
  // One frame handles all four reports in order, and the unreadable one doesn't hold up the
  // others.
  step(0.1);
  EXPECT_EQ(game.asked, (std::vector<std::string>{"back bye", "fcm 1 -1"}));
}
TEST_F(Sdks, noticesOfTheAntiAddictionRulesAreNumberedFromOneOnAndroid) {
  the<Device>().platform = Device::Android;
  the<Bridge>().callBack("SdkUser.onFCM", R"({"is_bind":"1"})");  // before this report, no notice is passed on
  step(0.1);
  calls.clear();
  // Kind 2 is sent as type 3, one higher. Reading with at(0) below makes a missing call an
  // exception instead of undefined behaviour.
  the<SdkUser>().notifyFCM(2);
  EXPECT_EQ(calls.at(0), R"(com/velmora/userSdk/UserSdk notifyFCM ["{\"type\":3}"])");
}
