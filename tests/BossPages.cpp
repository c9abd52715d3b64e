/*
 * Drives the boss windows of a logged-in test client: a test feeds in server messages, opens a
 * view, lets time run and reads the widgets back.
 */
#include <gtest/gtest.h>
#include "core/gamedata.h"
#include "core/time.h"
#include "give.h"
#include "localserver/testclient.h"
#include "qngame/BossSystem/BossSystemController.h"
#include "qngame/Scene/messages.h"
#include "qngame/services/WorldData.h"
#include "qngame/services/globalMessages.h"
#include "seen.h"

namespace {
struct BossPages : testing::Test, TestClient {
  BossPages() {
    login(Warrior, 300);
    takeSent();
  }
  // Runs after each test body, so a test also fails on errors it never checks for itself.
  ~BossPages() override { EXPECT_EQ(errors(), Lines()); }
  using Lines = std::vector<std::string>;

  void be(RoleAttribute what, i64 value) { server(s2c::role_attrib{false, {what}, {value}}); }
  void module(ModuleType type, i64 key, i64 value) { server(s2c::module_info{type, false, {key}, {value}}); }
  void stands(i64 boss, i64 state) { server(s2c::battle_boss_flush{{boss}, {state}, {getMapIdByBossId(boss)}}); }
  // Turns an offset into an absolute server time; a negative offset gives a moment already past.
  i64 in(i64 seconds) { return i64(the<GameData>().getServerTime()) + seconds; }
  // Sets all three fields, so age(5) also puts the merge count and merge day back to 0.
  void age(i64 openDay, i64 merges = 0, i64 mergeDay = 0) {
    auto& calendar = getServer().calendar;
    calendar.openDay = openDay, calendar.mergeCount = merges, calendar.mergeDay = mergeDay;
    getServer().sendCalendar();
    step(0.1);
  }
  void at(i64 date) {
    getServer().calendar.set(date);
    getServer().sendCalendar();
    step(0.1);
  }
  // ASSERT_TRUE leaves only this helper: a null view is never dereferenced, but the calling test
  // runs on.
  void open(std::string_view view, List jump = {}) {
    the<ViewManager>().close(view);
    auto* opened = the<ViewManager>().open(view);
    ASSERT_TRUE(opened) << view;
    if (!jump.empty()) opened->jump(jump);
  }
  std::string shown(std::string_view view, std::string_view path) { return plainText(text(view, path)); }
  bool isOpen(std::string_view view) { return the<ViewManager>().isOpened(view); }
};
}  // namespace

TEST_F(BossPages, aPersonalBossComesBackWithoutAMessage) {
  const i64 boss = getBossMapDataByBossType(GRBOSS).front()->monster_id;
  module(MODULE_TYPE_PERSSON_BOSS, boss, in(3));
  open("BossGRView", {getMonster(boss)->level});
  EXPECT_FALSE(widget("BossGRView", "btnChallenge").enabled);
  // The return lies 3 seconds ahead, so 4 seconds pass it; with no message sent in between, the
  // open view must update by itself.
  step(4);
  EXPECT_TRUE(widget("BossGRView", "btnChallenge").enabled);
  EXPECT_EQ(shown("BossGRView", "bossList.0.labTime"), "已刷新");
}
