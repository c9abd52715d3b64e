#include <thread>

#include "core/account/sdkspeech.h"
#include "core/ask/corequestions.h"
#include "core/sdk/bridge.h"
#include "core/update/downloadextlogic.h"
#include "core/update/filemd5data.h"
#include "core/update/latepictures.h"
#include "core/update/places.h"
#include "core/update/updateversiondata.h"
#include "localserver/testclient.h"
#include "onlineclient.h"
#include "platform/os/files.h"
#include "platform/widget/screen.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/MapPictures.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"

namespace {
const std::string picture = "\xff\xd8 a tile that is long enough for a picture \xff\xd9";

/// Notes which files, map tiles and parts of maps have arrived.
struct Heard : Owner {
  Heard() { listen<&Heard::file, &Heard::tile, &Heard::pic>(); }
  void file(const Event::DownloadEnd& e) { files.push_back(e.name); }
  void tile(const Event::MapTileArrived& e) { tiles.push_back(e.name + (e.complete ? " complete" : "")); }
  void pic(const Event::MapPicReady& e) { pics.push_back(e.path); }
  std::vector<std::string> files, tiles, pics;
};

struct Downloads : testing::Test, OnlineClient {
  Downloads() {
    configure = [](Config& c) { c.uiPack = true; };
    resources.change([](Resources& r) {
      r.version["exitVersion"] = 5;
      r.version["uiVersion"] = 3;
      r.extension = {
          {"res_common/a.ogg", {"sound"}}, {"res_common/b.ogg", {"another"}}, {"maps/3.jpg", {.content = "whole map", .row = 2, .col = 3}}};
      r.ui = {{"ui/icon.png", {"icon"}}};
      for (int row = 0; row < 2; ++row)
        for (int column = 0; column < 3; ++column) r.loose[::text("maps/3.jpg/%s_%s.jpg", row, column)] = picture;
    });
  }
  void startAndAwaitList() {
    start();
    const auto hasListOfExtension = [] { return maybe<FileMd5Data>() && !the<FileMd5Data>().getExitInfo().empty(); };
    ASSERT_TRUE(until(hasListOfExtension));
  }
  /// Runs this many frames, and gives the servers time to answer, which frames() doesn't.
  bool passFrames(int many) {
    return until([many, frame = 0]() mutable { return ++frame > many; });
  }
  /// How many files with that part in their name the client has requested since the last call.
  int newRequests(std::string_view part) {
    return int(std::ranges::count_if(resources.server().takeLog(), [&](auto& a) { return a.find(part) != a.npos; }));
  }
};
}  // namespace

TEST_F(Downloads, packsArriveDuringTheGameAndStay) {
  startAndAwaitList();
  ASSERT_TRUE(
      until([&] { return read("res_common/b.ogg") == "another" && read("res_common/a.ogg") == "sound" && read("ui/icon.png") == "icon"; }));
  ASSERT_TRUE(until([] { return the<FileMd5Data>().getExitIsDown("res_common/a.ogg") && the<FileMd5Data>().haveLoadUI("ui/icon.png"); }));
  stop();  // the client notes what it has downloaded when it ends
  resources.server().takeLog();
  startAndAwaitList();
  ASSERT_TRUE(until([] { return the<FileMd5Data>().haveLoadUI("ui/icon.png"); }));
  frames(100);
  EXPECT_TRUE(the<DownloadExtLogic>().missing({"res_common/a.ogg", "res_common/b.ogg"}).empty());
  EXPECT_EQ(newRequests(".ogg"), 0);
}

TEST_F(Downloads, aDamagedFileIsDownloadedAgainAndNeverShown) {
  resources.server().failNext("a.ogg", Fault::Corrupt, 2);
  startAndAwaitList();
  while (!the<FileMd5Data>().getExitIsDown("res_common/a.ogg")) {
    const std::string seen = read("res_common/a.ogg");
    ASSERT_TRUE(seen == "none" || seen == "sound") << seen;
    ASSERT_TRUE(passFrames(3));
  }
  EXPECT_EQ(newRequests("a.ogg"), 3);
}

TEST_F(Downloads, failedDownloadsAreRepeatedLater) {
  // Two files arrive at the fourth request, and one never does.
  for (auto* file : {"a.ogg", "icon.png"}) resources.server().failNext(file, Fault::Refuse, 3);
  resources.server().failNext("b.ogg", Fault::Failure, 99);
  startAndAwaitList();
  std::string log;
  the<Log>().also = [&](Log::Level level, std::string_view line) {
    if (level >= Log::Release) log += line;
  };
  // At first, the client requests each file three times in a row, in vain. It is enough to wait until some of these tries have failed.
  constexpr int enoughRequests = 11;  // including those for the version and the lists of files, which come first
  int requests = 0;
  const auto haveSomeTriesFailed = [&] {
    constexpr std::string_view anyFile;
    requests += newRequests(anyFile);
    return requests >= enoughRequests;
  };
  ASSERT_TRUE(until(haveSomeTriesFailed));
  for (const auto* file : {"res_common/a.ogg", "ui/icon.png"}) EXPECT_EQ(read(file), "none");

  the<Game>().leaveScene();  // missing files are also downloaded after the player has returned to the login
  for (int minutes = 0; minutes < 40; ++minutes) {
    constexpr int framesOfAMinute = 1200;  // of the game's time; they take hardly any real time
    frames(framesOfAMinute);
    ASSERT_TRUE(passFrames(20));  // gives the servers time to answer
  }
  EXPECT_EQ(read("res_common/a.ogg"), "sound");
  EXPECT_EQ(read("ui/icon.png"), "icon");
  EXPECT_LE(newRequests("b.ogg"), 12) << "a file that always fails is requested for ever";
  EXPECT_NE(log.find("b.ogg"), log.npos) << "the log doesn't say what is missing on the server: " << log;
  the<Log>().also = nullptr;
}

/// Without wifi, each further file would use up the player's data plan.
TEST_F(Downloads, endSoonAfterAPhoneHasLeftItsWifi) {
  resources.change([](Resources& r) {
    for (int i = 0; i < 50; ++i) r.extension[::text("res_common/%s.ogg", i)] = {std::string(10000, 'x')};
  });
  resources.server().setSpeed(100000);
  platform = Device::Android;
  start();
  constexpr int wifiOn = 3, wifiOff = 1;
  int wifi = wifiOn;
  the<Bridge>().platform = [&](auto...) { return Bridge::Answer{.result = wifi}; };
  ASSERT_TRUE(until([&] { return newRequests(".ogg") > 0; }));
  wifi = wifiOff;
  const auto wait = [&] {
    for (int i = 0; i < 250; ++i) {
      frames(1);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  };
  wait();
  resources.server().takeLog();
  wait();
  EXPECT_EQ(newRequests(".ogg"), 0);
}
/// If the server answers with a web page instead of its list of files, the client must go on with the list that it has.
TEST_F(Downloads, aPageInsteadOfAListLeavesTheOldList) {
  startAndAwaitList();
  ASSERT_TRUE(until([] { return the<FileMd5Data>().haveLoadUI("ui/icon.png"); }));
  stop();
  resources.change([](Resources& r) {
    r.version["uiVersion"] = 4;
    r.ui["ui/more.png"] = {"more"};
  });
  resources.server().failNext("suifileMap.db", Fault::Page, 4);  // as often as the client tries
  startAndAwaitList();
  frames(100);
  EXPECT_TRUE(until([] { return !the<FileMd5Data>().getUIInfo().empty(); }));
  EXPECT_EQ(the<FileMd5Data>().getUIInfo().size(), 1u);
  stop();
  startAndAwaitList();
  EXPECT_TRUE(until([&] { return read("ui/more.png") == "more"; }));  // the client didn't take the page for the newest list of files
}

TEST_F(Downloads, aMapIsCompleteWithItsLastTile) {
  startAndAwaitList();
  Heard heard;
  resources.server().failNext("0_1.jpg", Fault::Corrupt, 1);  // only a pixel in the middle is wrong, which the client can't notice
  resources.server().failNext("1_1.jpg", Fault::Cut, 1);      // arrives incomplete the first time: the client must request it again
  the<DownloadExtLogic>().downMapPic("maps/3.jpg/0_0.jpg", "maps/3.jpg", tileKey(0, 0));
  the<DownloadExtLogic>().downMapPic("maps/3.jpg/0_2.jpg", "maps/3.jpg", tileKey(0, 2));
  the<DownloadExtLogic>().resortMapPicList({"maps/3.jpg/0_0.jpg", "maps/3.jpg/0_2.jpg", "maps/3.jpg/9_9.jpg"});  // the last doesn't exist
  ASSERT_TRUE(until([&] { return heard.pics.size() == 2; }));
  the<DownloadExtLogic>().addDown({"maps/3.jpg"});
  ASSERT_TRUE(until([&] { return std::ranges::find(heard.files, "maps/3.jpg") != heard.files.end(); }));
  EXPECT_EQ(heard.tiles.size(), 4u);  // the map has six tiles, and two were here already
  EXPECT_TRUE(heard.tiles.back().ends_with("complete"));
  EXPECT_TRUE(the<DownloadExtLogic>().isDownMapPic("maps/3.jpg", tileKey(1, 2)));
  EXPECT_TRUE(the<FileMd5Data>().getExitIsDown("maps/3.jpg"));
  for (int row = 0; row < 2; ++row)
    for (int column = 0; column < 3; ++column) EXPECT_EQ(read(::text("maps/3.jpg/%s_%s.jpg", row, column)).size(), picture.size());
}

TEST_F(Downloads, aTileThatIsNoPictureCountsAsMissing) {
  resources.change([](Resources& r) { r.loose["maps/3.jpg/0_0.jpg"] = "<html>a page that says that something is wrong</html>"; });
  startAndAwaitList();
  the<DownloadExtLogic>().downMapPic("maps/3.jpg/0_0.jpg", "maps/3.jpg", tileKey(0, 0));
  the<DownloadExtLogic>().resortMapPicList({"maps/3.jpg/0_0.jpg"});  // has the tile fetched
  ASSERT_TRUE(until([&] { return newRequests("0_0.jpg") > 0; }));
  frames(20);
  EXPECT_FALSE(the<DownloadExtLogic>().isDownMapPic("maps/3.jpg", tileKey(0, 0)));
  EXPECT_EQ(read("maps/3.jpg/0_0.jpg"), "none");
}

/// The maps of all players look for missing tiles twice a second. That must not cause as many requests to the resource server.
TEST_F(Downloads, aMissingTileIsNotRequestedAgainAtOnce) {
  const std::string tile = "maps/3.jpg/9_9.jpg";
  startAndAwaitList();
  the<DownloadExtLogic>().downMapPic(tile, "maps/3.jpg", tileKey(9, 9));
  const auto lookForTile = [&] {  // as the map does all the time; returns whether the client has requested the tile
    the<DownloadExtLogic>().resortMapPicList({tile});
    return newRequests(tile) > 0;
  };
  ASSERT_TRUE(until(lookForTile));
  constexpr int framesOfFirstPause = 200;  // the client waits for ten seconds; after each further failure, it waits longer
  for (int frame = 0; frame < framesOfFirstPause - 20; frame += 10) {
    EXPECT_FALSE(lookForTile());
    frames(10);
  }
  EXPECT_TRUE(until(lookForTile));

  const auto lookForAWhile = [&] {  // for 50 frames
    for (int looks = 0; looks < 50; ++looks) {
      if (lookForTile()) return true;
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
      frames(1);
    }
    return false;
  };
  EXPECT_FALSE(lookForAWhile());
  the<DownloadExtLogic>().lineIsBack();
  EXPECT_TRUE(lookForAWhile()) << "the tile isn't fetched when the line is back, though only the line may have been missing";
  EXPECT_FALSE(lookForAWhile());
  frames(framesOfFirstPause);
  EXPECT_TRUE(lookForAWhile()) << "after the line was back, the pauses should begin short again";
}

/// Pictures that no list of files names must be downloaded, too, and all who wait for one must be notified.
TEST_F(Downloads, aPictureThatNoListNamesIsDownloaded) {
  resources.change([](Resources& r) { r.loose["ui/new.jpg"] = r.loose["ui/next.jpg"] = picture; });
  startAndAwaitList();
  std::multiset<std::pair<std::string, bool>> notified;  // which pictures, and whether they have arrived
  for (std::string file :
       {"ui/new.jpg", "ui/none.jpg", "ui/new.jpg", "ui/no.jpg", "ui/next.jpg", "ui/next.jpg"})  // more than are downloaded at once
    the<DownloadExtLogic>().downUIFile(file, [&notified, file](bool arrived) { notified.insert({file, arrived}); });
  ASSERT_TRUE(until([&] { return notified.size() == 6; }));
  EXPECT_EQ(notified, (decltype(notified){{"ui/new.jpg", true},
                                          {"ui/new.jpg", true},
                                          {"ui/next.jpg", true},
                                          {"ui/next.jpg", true},
                                          {"ui/no.jpg", false},
                                          {"ui/none.jpg", false}}));
  EXPECT_TRUE(the<FileMd5Data>().haveLoadUI("ui/new.jpg"));
}

TEST_F(Downloads, onlyThePictureThatAViewHasAskedForLastIsShown) {
  startAndAwaitList();
  auto& screen = the<Screen>();
  Widget& node = screen.getRoot().add(std::make_unique<Widget>());
  node.setSize(40, 30);
  ASSERT_TRUE(screen.savePicture(folder / "late.png", &node));
  resources.change([&](Resources& r) { r.loose["ui/late.png"] = r.loose["ui/other.png"] = *Files::readAt(folder / "late.png"); });
  node.setSize(0, 0);
  std::vector<std::string> shown;
  for (std::string name : {"ui/other.png", "ui/late.png"}) setRoleImgAsync({&node}, name, [&shown, name] { shown.push_back(name); });
  EXPECT_EQ(*node.picture, "");
  ASSERT_TRUE(until([&] { return !shown.empty(); }));
  EXPECT_EQ(shown, std::vector<std::string>{"ui/late.png"});  // the view no longer waits for the other picture
  EXPECT_EQ(*node.picture, "ui/late.png");
  EXPECT_EQ(node.width, 40);
  bool isOtherShown = false;
  setRoleImgAsync({&node}, "ui/other.png", [&] { isOtherShown = true; });
  EXPECT_TRUE(until([&] { return isOtherShown; }));
  node.removeSelf();
}

/// Puts that version of a map onto the server, in 25 tiles that are all alike. Returns the content of a tile.
static std::string offerMap(ResourceServer& resources, const std::string& name, size_t version) {
  constexpr const char* endOfJpeg = "\xff\xd9";  // without it, the client would take the tile for a part of one
  const std::string tile = picture + std::string(version, ' ') + endOfJpeg;
  resources.change([&](Resources& r) {
    // The size of this file is the version. By it, the test sees which list of files the client has.
    r.extension = {{name, {.content = std::string(version, 'm'), .row = 5, .col = 5}}};
    for (int row = 0; row < 5; ++row)
      for (int column = 0; column < 5; ++column) r.loose[::text("%s/%s_%s.jpg", name, row, column)] = tile;
  });
  return tile;
}
/// The tile below the player must be downloaded, and once more when the server has a new version of the map.
TEST(MapPictures, showThePlayersPlaceInItsNewestVersion) {
  TestClient client;
  ResourceServer resources;
  const auto until = [&](const std::function<bool()>& is) {
    for (int i = 0; i < 20000 && !is(); ++i) {
      client.step(0.05);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return is();
  };
  client.login();
  const std::string name = ::text("map/%s.jpg", getScene(the<SceneController>().getCurMapId())->mapdoc);
  for (size_t version : {2, 3}) {
    const std::string tile = offerMap(resources, name, version);
    client.restart();
    the<Config>().DownLoadURL = resources.getUrl();
    the<UpdateVersionData>().setServerVersionInfo({{"exitVersion", version}, {"updataVersion", 1}});
    the<DownloadExtLogic>().loadExitDB();
    const auto hasListOfThisVersion = [&] {
      const i64 sizeInThisVersion = i64(version);  // offerMap() has made the file so large
      const auto map = the<FileMd5Data>().getExitServerInfo(name);
      return map && map->size == sizeInThisVersion;
    };
    ASSERT_TRUE(until(hasListOfThisVersion));

    client.login();
    const auto& shown = the<MapPictures>().getTiles();
    const auto isUnderfoot = [&](auto& piece) {
      const auto& scene = the<SceneController>();
      const auto stands = MapUtil::getMapConfigData(scene.getCurMapId()).flipped(scene.getMainPlayerVo()->getPosition());
      return piece.at.has(float(stands.x), float(stands.y));
    };
    ASSERT_TRUE(until([&] { return std::ranges::any_of(shown, isUnderfoot); }));
    EXPECT_EQ(Files::readAt(packagePath() / std::ranges::find_if(shown, isUnderfoot)->name), tile);
  }
}

TEST_F(Downloads, onlyThreeFilesAreDownloadedAtATime) {
  resources.change([](Resources& r) {
    for (int i = 0; i < 5; ++i) r.loose[::text("ui/new%s.jpg", i)] = picture;
  });
  startAndAwaitList();
  ASSERT_TRUE(until([&] { return the<FileMd5Data>().haveLoadUI("ui/icon.png"); }));
  resources.server().failNext("ui/new", Fault::Stall, 9);
  for (int i = 0; i < 5; ++i) the<DownloadExtLogic>().downUIFile(::text("ui/new%s.jpg", i));
  int all = 0;
  ASSERT_TRUE(until([&] {
    all += newRequests("ui/new");
    return all >= 3;
  }));
  ASSERT_TRUE(passFrames(200));
  EXPECT_EQ(all + newRequests("ui/new"), 3);
}

TEST_F(Downloads, voicesStayInTheirFolderAndFailuresAreReported) {
  startAndAwaitList();
  const auto voice = web.getUrl() + "/voice.ogg";
  Files::write(folder / "v.ogg", "a voice");
  bool uploaded = false;
  the<WebUtil>().uploadVoice(folder / "v.ogg", [&](bool ok) { uploaded = ok; }, "voice.ogg");
  ASSERT_TRUE(until([&] { return uploaded; }));
  auto& downloads = the<DownloadExtLogic>();
  std::map<int, bool> arrived;
  const auto fetch = [&](int number, const std::string& name, const std::string& url) {
    downloads.downYuyinFile(ChatVoicePath() / name, url, [&arrived, number](bool ok) { arrived[number] = ok; });
  };
  fetch(1, "1.ogg", voice);
  fetch(2, "2.ogg", web.getUrl() + "/none.ogg");
  fetch(3, "../package/version.json", voice);       // outside of the folder for voices
  fetch(4, "3.ogg", "http://127.0.0.2/voice.ogg");  // on another server
  ASSERT_TRUE(until([&] { return arrived.size() == 4; }));
  EXPECT_EQ(arrived, (std::map<int, bool>{{1, true}, {2, false}, {3, false}, {4, false}}));
  EXPECT_EQ(Files::readAt(ChatVoicePath() / "1.ogg"), "a voice");
  EXPECT_NE(read("version.json"), "a voice");
}
