#include "core/data/gamedata.h"
#include "core/run/game.h"
#include "core/update/filemd5data.h"
#include "core/update/updatefilemd5data.h"
#include "core/update/updateversiondata.h"
#include "onlineclient.h"
#include "platform/os/md5.h"
#include "platform/os/sqlite.h"

namespace {
struct Update : testing::Test, OnlineClient {
  Update() {
    resources.change([](Resources& r) {
      r.version["updataVersion"] = 2;
      r.update["config/New.tsv"] = {"new table"};
      r.update["res_common/a.png"] = {"a picture"};
      r.update["res_android/config/Phone.tsv"] = {"phone table"};
      r.update["res_ios/b.png"] = {"another phone's"};
    });
  }
  bool startToGame() {
    start();
    return until([this] { return inGame(); });
  }
  Json version() { return parseJson(read("version.json")); }
  /// From the next start on, this is a build for server 800001: the setting HIDE_SERVER_TAB forces it on this channel and version.
  void forceServer() {
    configure = [](Config& c) {
      c.channel = "8";
      c.clientVersion = 1600;
    };
  }
};
}  // namespace

TEST_F(Update, downloadsChangesRestartsOnceAndIsUpToDate) {
  ASSERT_TRUE(startToGame());
  EXPECT_EQ(starts(), 2);
  EXPECT_EQ(read("config/New.tsv"), "new table");
  EXPECT_EQ(the<Files>().read("config/New.tsv"), "new table");
  EXPECT_EQ(the<Files>().read("config/Phone.tsv"), "phone table");
  EXPECT_EQ(read("res_ios/b.png"), "none") << "a file for other devices was downloaded";
  EXPECT_EQ(version()["updataVersion"], 2);

  ASSERT_TRUE(startToGame());
  EXPECT_EQ(starts(), 1);

  resources.server().takeLog();
  resources.change([](Resources& r) {
    r.version["updataVersion"] = 3;
    r.update["res_common/a.png"] = {"a better picture"};
  });
  ASSERT_TRUE(startToGame());
  EXPECT_EQ(starts(), 2);
  EXPECT_EQ(read("res_common/a.png"), "a better picture");
  for (auto& address : resources.server().takeLog()) EXPECT_EQ(address.find("New.tsv"), address.npos) << address;
}

/// Many companies have a proxy for all outside addresses. It must not keep the client from servers on the same computer.
TEST_F(Update, aProxyDoesNotAffectServersOnThisComputer) {
  ::setenv("http_proxy", "http://127.0.0.1:9", 1);
  EXPECT_TRUE(startToGame());
  stop();  // ends the threads of the servers, which read the environment
  ::unsetenv("http_proxy");
}
/// The servers may switch from http to https, or move to another host. Players who haven't started the client for a long time only know the
/// old address.
TEST_F(Update, serversAreFoundByTheirFormerAddress) {
  HttpServer pages([this](auto& asked) { return WebResponse{301, "", web.getUrl() + asked.path}; });
  HttpServer files([this](auto& asked) { return WebResponse{301, "", resources.getUrl() + asked.path.substr(1)}; });
  configure = [&](Config& config) {
    config.ServerWebUrl = pages.getUrl();
    config.UpdateURL = files.getUrl() + "/";
  };
  EXPECT_TRUE(startToGame()) << dialog();
}
TEST_F(Update, aClientAloneStartsWithoutKeyAndServers) {
  configure = [](Config& config) { config.WEB_KEY = config.WEB_KEY2 = config.UpdateURL = ""; };
  start();
  EXPECT_TRUE(until([this] { return inGame(); }));
}
TEST_F(Update, survivesAllKindsOfFailures) {
  const struct {
    const char* part;
    Fault fault;
    int times;
  } cases[] = {
      {"version.json", Fault::Refuse, 3}, {"version.json", Fault::Failure, 1}, {"version.json", Fault::Cut, 1},
      {"New.tsv", Fault::Refuse, 2},      {"New.tsv", Fault::Cut, 3},          {"New.tsv", Fault::Corrupt, 3},
      {"a.png", Fault::Failure, 6},
  };
  int version = 2;
  for (auto& c : cases) {
    ++version;
    const std::string content = ::text("content %s", version);
    resources.change([&](Resources& r) {
      r.version["updataVersion"] = version;
      r.update["config/New.tsv"].content = r.update["res_common/a.png"].content = content;
    });
    resources.server().failNext(c.part, c.fault, c.times);
    ASSERT_TRUE(startToGame()) << "stopped by the fault " << int(c.fault) << " of " << c.part << ": " << dialog();
    EXPECT_EQ(read("config/New.tsv"), content);
    EXPECT_EQ(read("res_common/a.png"), content);
  }
}

constexpr int triesBeforeQuestion = 7;  // how often the client fetches a damaged file before it asks; for other faults, it tries less often
TEST_F(Update, asksWhetherToTryAgain) {
  const struct {
    const char* part;
    Fault fault;
    std::string says;
  } cases[] = {
      // The first number is the step that has failed. The second is the reason: 1 no answer, 2 an unreadable one, 0 unknown.
      {"version.json", Fault::Refuse, "更新失败，请检查网络(1)(1)"}, {"version.json", Fault::Page, "更新失败，请检查网络(1)(2)"},
      {"sfileMap", Fault::Cut, "更新失败，请检查网络(2)(0)"},        {"sfileMap", Fault::Page, "更新失败，请检查网络(2)(0)"},
      {"a.png", Fault::Corrupt, "下载失败： res_common/a.png "},
  };
  for (auto& c : cases) {
    resources.server().failNext(c.part, c.fault, triesBeforeQuestion);
    start();
    std::string log;
    the<Log>().also = [&](Log::Level level, std::string_view line) {
      if (level >= Log::Release) log += line;
    };
    ASSERT_TRUE(until([&] { return !dialog().empty(); })) << c.part;
    EXPECT_EQ(dialog(), c.says);
    EXPECT_NE(log.find(c.part), log.npos) << "the log doesn't name what has failed, for whoever runs the server: " << log;
    the<Log>().also = nullptr;
    EXPECT_FALSE(inGame());
    confirm();
    stop();
    resources.server().recover();
  }
}
TEST_F(Update, goesOnAfterTheQuestionWhereItStopped) {
  resources.server().failNext("a.png", Fault::Corrupt, triesBeforeQuestion);
  start();
  ASSERT_TRUE(until([&] { return !dialog().empty(); }));
  resources.server().takeLog();
  confirm();  // from now on, the file isn't damaged any more
  ASSERT_TRUE(until([&] { return inGame(); }));
  for (auto& address : resources.server().takeLog())
    EXPECT_EQ(address.find("New.tsv"), address.npos) << "a file that had already arrived is fetched again";
}

/// The page of the update only opens a second after the start. If the download has begun before, the page must show it from the first
/// moment.
TEST_F(Update, anEarlyDownloadIsShownAtOnce) {
  resources.server().failNext("New.tsv", Fault::Stall, 1);
  start();
  const auto isAsked = [](const std::string& address) { return address.find("New.tsv") != address.npos; };
  constexpr double timePerFrame = 0.0005;  // seconds; so short that the page doesn't open before the file is requested
  ASSERT_TRUE(until([&] { return std::ranges::any_of(resources.server().takeLog(), isAsked); }, timePerFrame));
  frames(25);  // until the page has opened
  auto* page = the<ViewManager>().getOpenedUI("HotUpdateView");
  ASSERT_TRUE(page);
  const std::string says = *page->root().child("lblRate").text;
  EXPECT_TRUE(says.starts_with("正在下载更新文件")) << says;
}

TEST_F(Update, aWrongListOfFilesDoesNotStopThePlayer) {
  resources.change([](Resources& r) { r.liesAboutMaps = true; });
  ASSERT_TRUE(startToGame());
  EXPECT_LE(starts(), 2);  // at most one restart, instead of one after another
  EXPECT_EQ(read("config/New.tsv"), "new table");
  EXPECT_NE(version()["updataVersion"], 2);  // without the announced list, the update doesn't count as complete
  ASSERT_TRUE(startToGame());
  EXPECT_EQ(starts(), 1);
}

/// If the server names another version each time, players must still get into the game.
TEST_F(Update, aVersionThatChangesEachTimeDoesNotStopThePlayer) {
  resources.change([](Resources& r) { r.alwaysChanges = true; });
  ASSERT_TRUE(startToGame());
  EXPECT_LE(starts(), 3);  // one restart for the new files, and one more for a version that has brought none
}
/// Two servers may share an address. While only one of them has the newest update, each start may reach the other one.
TEST_F(Update, serversOfDifferentVersionsDoNotStopThePlayer) {
  ResourceServer late;
  late.change([](Resources& r) { r.update["config/New.tsv"] = {"old table"}; });
  int turn = 0;
  HttpServer both([&](auto& asked) {
    if (asked.path == "/version.json") ++turn;
    return (turn % 2 ? late : resources).handle(asked);
  });
  configure = [&](Config& config) { config.UpdateURL = both.getUrl() + "/"; };
  start();
  EXPECT_TRUE(until([this] { return inGame() || starts() > 3; }));
  EXPECT_LE(starts(), 3);
}
TEST_F(Update, aFileCanBecomeAFolderAndTheReverse) {
  /// Offers a version that only has this file, and expects that the client downloads it.
  const auto expectUpdateTo = [&](int version, const std::string& name) {
    resources.change([&](Resources& r) {
      r.version["updataVersion"] = version;
      r.update = {{name, {"content"}}};
    });
    ASSERT_TRUE(startToGame()) << dialog();
    EXPECT_EQ(read(name), "content");
  };
  expectUpdateTo(3, "map/7.jpg");
  expectUpdateTo(4, "map/7.jpg/0_1.jpg");
  expectUpdateTo(5, "map/7.jpg");  // the same file as in version 3: the client must notice that it no longer has it
}

/// An update must work with any file names. Otherwise, a single copy among an artist's pictures, such as "item_1 (1).png", would keep all
/// players out.
TEST_F(Update, filesCanHaveAnyName) {
  constexpr const char* names[] = {"pictures/item_1 (1).png", "pictures/新图.png", "pictures/50%25 #1?+.png"};
  resources.change([&](Resources& r) {
    for (auto* name : names) r.update[name] = {name};
    r.extension["audio/a copy.ogg"] = {"fetched later"};
  });
  ASSERT_TRUE(startToGame()) << dialog();
  for (auto* name : names) EXPECT_EQ(read(name), name);
  EXPECT_TRUE(until([&] { return read("audio/a copy.ogg") == "fetched later"; }));
}
/// Of these empty files, 0 of 0 bytes have arrived from the beginning. The client must still see that the files are missing.
TEST_F(Update, failedFilesWithoutASizeAreFailures) {
  resources.change([](Resources& r) { r.update = {{"empty1", {""}}, {"empty2", {""}}, {"empty3", {""}}, {"empty4", {""}}}; });
  resources.server().failNext("empty", Fault::Failure, 100);  // more often than the client tries
  start();
  ASSERT_TRUE(until([&] { return !dialog().empty(); }));
  EXPECT_EQ(dialog(), "下载失败： empty1  empty2  empty3 等4个文件");
}

TEST_F(Update, writesNothingOutsideItsFolderNorOverItsRecords) {
  resources.change([](Resources& r) {
    for (auto* name : {"../outside", "a/../../outside", "/tmp/outside", "version.json", "cfileMap.db", "src/cexitfileMap.lua", "a//b"})
      r.update[name] = {"evil"};
  });
  ASSERT_TRUE(startToGame());
  EXPECT_EQ(read("config/New.tsv"), "new table");
  EXPECT_FALSE(std::filesystem::exists(folder / "outside"));
  EXPECT_EQ(version()["updataVersion"], 2);
  EXPECT_EQ(read("src/cexitfileMap.lua").find("evil"), std::string::npos);
}

TEST_F(Update, damagedRecordsCountAsMissing) {
  ASSERT_TRUE(startToGame());
  stop();
  for (auto* name : {"version.json", "cfileMap.db"}) {
    Files::write(package() / name, read(name).substr(0, 40));
    Sqlite::remove(package() / "cfileMap.db-wal");
    ASSERT_TRUE(startToGame()) << name;
    EXPECT_TRUE(errors().empty());
    EXPECT_EQ(version()["updataVersion"], 2);
    EXPECT_EQ(read("config/New.tsv"), "new table");
    stop();
  }
}

/// After an update that has broken all tables and windows, the client must still be able to download the next one.
TEST_F(Update, aBrokenUpdateCanBeReplaced) {
  resources.change([](Resources& r) {
    for (auto& entry : std::filesystem::recursive_directory_iterator("assets"))
      if (const auto ending = entry.path().extension(); ending == ".tsv" || ending == ".table" || ending == ".ui")
        r.update[std::filesystem::relative(entry.path(), "assets")] = {"broken\t{\"\n"};
    r.update["settings"] = {"newSettingOfTomorrow = 1"};
  });
  start();
  ASSERT_TRUE(until([&] { return starts() == 2; }));
  stop();
  resources.change([](Resources& r) {
    r.version["updataVersion"] = 3;
    r.update["config/New.tsv"].content = "a better table";
  });
  start();
  EXPECT_TRUE(until([&] { return read("config/New.tsv") == "a better table"; })) << dialog();
  errors().clear();
}

/// In each of these cases the client can't write one of its files, as if the disk was full.
TEST_F(Update, aFullDiskIsReportedAndTriedAgain) {
  ASSERT_TRUE(startToGame());
  stop();
  struct Case {
    std::function<void()> spoil, mend;
  };
  std::optional<Sqlite> otherUser;
  const Case lockedDatabase{[&] { otherUser.emplace(package() / "cfileMap.db").excute("begin immediate"); }, [&] { otherUser.reset(); }};
  /// The client can't write this file, since a folder of the same name is in its way.
  const auto blocked = [this](const std::string& name) {
    const auto folder = package() / name;
    return Case{[=] { std::filesystem::create_directories(folder / "it"); }, [=] { std::filesystem::remove_all(folder); }};
  };
  const Case blockedDatabase = blocked("cfileMap.db.new");
  const auto removeAndBlock = [&] {
    blockedDatabase.spoil();
    Sqlite::remove(package() / "cfileMap.db");  // so that the client makes a new one
  };
  const Case newDatabase{removeAndBlock, blockedDatabase.mend};
  const std::string loading = ::text(".%s.part", ::getpid());  // the ending of a file that is being downloaded
  int version = 2;
  for (auto& c :
       {lockedDatabase, blocked("version.json.new"), blocked("sfileMap1.db" + loading), blocked("config/New.tsv" + loading), newDatabase}) {
    ++version;
    const std::string content = ::text("table %s", version);
    resources.change([&](Resources& r) {
      r.version["updataVersion"] = version;
      r.update["config/New.tsv"].content = content;
    });
    c.spoil();
    start();
    ASSERT_TRUE(until([&] { return !dialog().empty(); }));
    EXPECT_EQ(dialog(), "下载失败：文件无法保存，请检查存储空间");
    errors().clear();
    c.mend();
    confirm();
    ASSERT_TRUE(until([&] { return inGame(); }));
    EXPECT_EQ(read("config/New.tsv"), content);
    stop();
  }
}

TEST_F(Update, aFolderOfChangedFilesIsAnUpdate) {
  const auto offered = folder / "server";
  Files::write(offered / "update/config/New.tsv", "changed by hand");
  Files::write(offered / "extension/res_common/a.ogg", "sound");
  Files::write(offered / "extension/map/7.jpg/1_2.jpg", "a tile");
  resources.change([&](Resources& r) { r = resourcesFrom(offered); });
  ASSERT_TRUE(startToGame());
  EXPECT_EQ(read("config/New.tsv"), "changed by hand");
  EXPECT_TRUE(until([&] { return read("res_common/a.ogg") == "sound"; }));
  const auto map = the<FileMd5Data>().getExitServerInfo("map/7.jpg");
  EXPECT_EQ(map->row, 2);  // how many rows and columns of tiles there are: 1_2 is the last one, counted from 0
  EXPECT_EQ(map->col, 3);
}

TEST_F(Update, asksBeforeALargeDownloadWithoutWifi) {
  platform = Device::Android;  // no phone answers the client's calls here, so wifi counts as off
  constexpr i64 large = 10 * 1024 * 1024;
  for (const i64 size : {large, large - 1}) {
    resources.change([&](Resources& r) { r.update = {{"large", {std::string(size_t(size), 'x')}}}; });
    start();
    const auto isDownload = [](const std::string& address) { return address.find("large") != address.npos; };
    ASSERT_TRUE(until([&] { return !dialog().empty() || std::ranges::any_of(resources.server().takeLog(), isDownload); }));
    EXPECT_EQ(dialog(), size == large ? "更新大小10.00MB,建议使用wifi下载" : "");
    stop();
  }
}

/// Builds of channel 0 and those for Windows only check the version. They must start without downloading an update.
TEST_F(Update, someBuildsOnlyCheckTheVersion) {
  configure = [](Config& c) { c.channel = "0"; };
  ASSERT_TRUE(startToGame());
  configure = {};
  platform = Device::Windows;
  ASSERT_TRUE(startToGame());
  for (auto& address : resources.server().takeLog()) EXPECT_EQ(address.find("sfileMap"), address.npos) << address;
  EXPECT_TRUE(web.takeCalls("").empty());
}

/// Game servers may need different versions of the files: whoever has looked at a test server and returns must get the former ones again.
TEST_F(Update, eachGameServerIsPlayedWithItsOwnFiles) {
  const struct {
    std::string serverVersion, table;
    bool isInterrupted = false;  // whether the player ends the client amid its update
  } visits[] = {{"1", "a table"}, {"1.7.1.0", "a better table"}, {"1", "a table"}, {"1.7.1.0", "a better table", true}, {"1", "a table"}};
  for (auto& v : visits) {
    web.setServers({{.version = v.serverVersion}});
    resources.change([&](Resources& r) { r.update["config/New.tsv"].content = v.table; });
    start();
    ASSERT_TRUE(until([&] { return v.isInterrupted ? read("config/New.tsv") == v.table : inGame(); }));
    EXPECT_EQ(read("config/New.tsv"), v.table) << v.serverVersion;
  }
}

/// A build for one server must forget the files of another server, download its own update, and connect to its server.
TEST_F(Update, aForcedServerStartsWithoutOldFiles) {
  ASSERT_TRUE(startToGame());
  // Lists two files that were downloaded while playing: one that belongs to the former server, and one that all servers share.
  Files::write(package() / "src/cexitfileMap.lua",
               "local cexitfileMap = {['res_common/x']={md5 = '900150983cd24fb0d6963f7d28e17f72',size = 3,row = 0,col = 0},\n"
               "['other/y']={md5 = '900150983cd24fb0d6963f7d28e17f72',size = 3,row = 0,col = 0},\n}\nreturn cexitfileMap");
  web.setServers({{.id = 1}, {.id = 800001, .recommended = false}});
  forceServer();
  web.takeCalls("");                                                           // forgets the calls so far
  resources.change([](Resources& r) { r.update.erase("res_common/a.png"); });  // the update for server 800001 lacks this file

  // The first attempt fails, since a folder is in the place of a file that the client has to write. The old files must be forgotten all the
  // same.
  const auto inTheWay = package() / "version.json.new";
  std::filesystem::create_directory(inTheWay);
  start();
  ASSERT_TRUE(until([&] { return !dialog().empty(); }));
  EXPECT_EQ(dialog(), "下载失败：文件无法保存，请检查存储空间");
  errors().clear();

  std::filesystem::remove(inTheWay);
  confirm();
  ASSERT_TRUE(until([&] { return inGame(); }));
  EXPECT_EQ(web.takeCalls("pfRecommendSrvSingle").at(0).fields.at("srv_id"), "800001");
  EXPECT_EQ(read("res_common/a.png"), "none") << "a file of the former server is still there";
  EXPECT_EQ(read("config/New.tsv"), "new table");
  const std::string map = read("src/cexitfileMap.lua");
  EXPECT_EQ(map.find("res_common/x"), map.npos);
  EXPECT_NE(map.find("other/y"), map.npos);
}

TEST_F(Update, aForcedServerGetsAllItsFilesAlsoWithoutAVersion) {
  resources.change([](Resources& r) { r.version["updataVersion"] = 0; });  // clients then only compare the MD5 of the file map
  ASSERT_TRUE(startToGame());
  forceServer();
  ASSERT_TRUE(startToGame());
  EXPECT_EQ(read("res_common/a.png"), "a picture");
}
/// After a merge, the back-end names the server that has taken the forced one's place. The client must not take its own downloads for those
/// of another server: it would fetch them and restart for ever. Then the player must be able to choose the new server.
TEST_F(Update, aMergedForcedServerLetsThePlayerIn) {
  constexpr i64 newServer = 800002;
  web.setServers({{.id = newServer}});
  forceServer();
  start();
  ASSERT_TRUE(until([&] { return inGame() || starts() > 2; }));
  EXPECT_EQ(starts(), 2);
  bool hasList = false;
  the<WebUtil>().requestServerList([&] { hasList = true; });
  ASSERT_TRUE(until([&] { return hasList; }));
  EXPECT_TRUE(the<GameData>().serverList.contains(newServer));
}

TEST_F(Update, theRecommendedServerIsRequestedElevenTimes) {
  constexpr int attempts = 11;  // the first one and ten repeats
  web.answerNext("pfRecommendSrvSingle", R"({"status":7,"errorcode":"busy"})", attempts);
  start();
  ASSERT_TRUE(until([&] { return !dialog().empty(); }));
  EXPECT_EQ(dialog(), "网络异常请重试(pfRecommendSrvSingle 返回错误(status=7)(code=busy))");
  EXPECT_EQ(web.takeCalls("pfRecommendSrvSingle").size(), size_t(attempts));
  confirm();
  EXPECT_TRUE(until([&] { return inGame(); }));
}
