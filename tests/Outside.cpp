#include <gtest/gtest.h>
#include <unistd.h>

#include "base/log.h"
#include "core/ui/sample.h"
#include "localserver/belongings.h"
#include "localserver/testclient.h"
#include "oddmessage.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/bagMessages.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Skill/skillMessages.h"
#include "veteran.h"

TEST(Outside, textsOfPlayersAreShownUnchanged) {
  TestClient client;
  client.login(1, 300);
  const std::string name = "<img src=ui/other/logo.png width=900 height=400>";
  const std::string escaped = "<lt>" + name.substr(1);  // markup writes the letter < as <lt>
  client.server(s2c::role_info{.role_id = the<MainPlayData>().playerId, .name = name, .server_id = 1});
  dispatch(Event::PlayerDataUpdate{ROLEATTRIB_LEVEL, 300});  // the main screen shows the player's name and level again
  client.step(0.5);
  EXPECT_EQ(client.text("HudRoleView", "name"), escaped);
  EXPECT_EQ(text("<font color=red>%s</font>", Written(name)), "<font color=red>" + escaped + "</font>");
}

/// A newer server may give players gear that this client's tables lack. All windows must still open.
TEST(Outside, allWindowsOpenWithUnknownGear) {
  constexpr i64 unknown = 1999999999;
  TestClient client;
  loginVeteran(client);
  for (auto& [package, worn] : Belongings(client.session()).packages()) {
    s2c::bag_synchro contents{.package_type = package};
    for (auto& [place, piece] : worn) {
      if (package == PACKAGE_TYPE_NORMAL) continue;  // the bag becomes empty
      contents.item_ids.push_back(piece.item_id);
      contents.item_types.push_back(unknown);
      contents.nums.push_back(1);
      contents.grids.push_back(place);
    }
    client.server(contents);
  }
  for (auto& [name, row] : the<ViewManager>().all()) {
    if (name == "Faulty") continue;  // this window fails on purpose, for another test
    openSample(name);
    client.step(0.1);
    the<ViewManager>().closeOtherView();
    EXPECT_EQ(std::exchange(client.errors(), {}), std::vector<std::string>()) << name;
  }
}

/// A server may send -1 for what a player doesn't have yet. The client may report errors then, but it must go on.
TEST(Outside, negativeNumbersDoNotEndTheClient) {
  TestClient client;
  loginVeteran(client);
  s2c::module_info negative{};
  for (i64 key = 0; key <= 100; ++key) {
    negative.keys.push_back(key);
    negative.values.push_back(-1);
  }
  constexpr i64 aboveAllModules = 300;
  for (negative.type = 1; negative.type < aboveAllModules; ++negative.type) client.server(negative);
  for (auto& [name, row] : the<ViewManager>().all()) {
    openSample(name);
    client.step(0.1);
    the<ViewManager>().closeOtherView();
  }
  client.errors().clear();
}

TEST(Outside, unknownNumbersAreNamedInTheLog) {
  constexpr i64 unknown = 1999999999;
  TestClient client;
  std::string log;
  the<Log>().also = [&](auto, std::string_view line) { log += text("%s\n", line); };
  client.server(s2c::enter_map{.map_id = unknown});
  client.server(s2c::bag_update{.package_type = PACKAGE_TYPE_NORMAL, .item_ids = {1}, .item_types = {unknown}, .nums = {1}, .grids = {1}});
  client.server(s2c::skill_update{.magic_type = unknown, .level = 1});
  the<Log>().also = nullptr;
  EXPECT_EQ(log, "enter_map: MapData has no map 1999999999\nItemTypeData has no item 1999999999\nMagicTypeData has no skill 1999999999\n");
}

/// A server that sends odd messages while the player opens windows. The client must neither crash nor hang. To search for long, run each
/// session in its own process:
///   for ((s = 0; s < 500; ++s)); do OUTSIDE_SEED=$s OUTSIDE_ROUNDS=2000 build/sanitizers/tests --gtest_filter='*/Babbling.*/0' || echo $s;
///   done
struct Babbling : testing::TestWithParam<unsigned>, TestClient {
  static unsigned numberInEnvironment(const char* name, unsigned otherwise) {
    const char* given = std::getenv(name);
    return given ? unsigned(std::atoi(given)) : otherwise;
  }
  std::mt19937 random{100 * GetParam() + numberInEnvironment("OUTSIDE_SEED", 0)};
  template <class All> auto& any(const All& all) { return *std::next(all.begin(), long(random() % all.size())); }
  Job anyJob() {
    constexpr Job jobs[] = {Warrior, Mage, Taoist};
    return jobs[random() % std::size(jobs)];
  }
  void openSomething() {
    constexpr size_t most = 4;  // windows that are open at the same time
    auto& views = the<ViewManager>();
    std::vector<std::string_view> windows;
    for (auto* top : views.getTopViews())
      if (!top->getRow().onMain) windows.push_back(top->getName());
    if (windows.size() >= most) views.close(any(windows));
    const auto name = any(views.all()).first;
    constexpr std::string_view beforeTheGame[] = {"HotUpdateView", "HotUpdateTips", "LoadingView", "LoginView"};
    if (std::ranges::find(beforeTheGame, name) == std::end(beforeTheGame)) openSample(name);
  }
};
TEST_P(Babbling, doesNotEndTheClient) {
  constexpr unsigned patience = 30;  // seconds for a round; a client that hangs longer is stopped
  login(anyJob(), 300);
  for (unsigned round = 0; round < numberInEnvironment("OUTSIDE_ROUNDS", 150); ++round) {
    ::alarm(patience);
    if (!the<GameData>().isInScene) {
      restart();
      login(anyJob(), 300);
    }
    openSomething();
    for (int n = 0; n < 5; ++n) {
      const auto& [id, handler] = any(the<Network>().all());
      the<Network>().arrived(id, oddMessage(*handler.info, random));
    }
    step(0.2);
    takeSent();
  }
  ::alarm(0);
  // Odd messages may cause errors, so these don't fail the test. A long search prints them.
  if (std::getenv("OUTSIDE_SEED"))
    for (auto& e : std::set(errors().begin(), errors().end())) std::cout << e << '\n';
  errors().clear();
}
INSTANTIATE_TEST_SUITE_P(Sessions, Babbling, testing::Range(0u, 3u));
