#include "core/data/gamedata.h"
#include "core/ui/tabs.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Kuafu/messages.h"

namespace {
/// A resource that the player spends on the bosses of a page. The page shows how much of it the player has.
struct Resource {
  std::string_view name;
  BossGauge (*read)(const PlayerFacts&);
  i64 leastPrice;  // what the cheapest boss of these pages takes: whoever has less gets nothing from any of them
};
constexpr Resource stamina{"体力值", getTlData, 10}, otherworldStamina{"异界体力", getYJTLData, 10}, strength{"神力值", getSlData, 1};
class CostlyPage : public TabView {
  struct {
    W resource;
  } ui = bound();
  const Resource& shown;

 public:
  explicit CostlyPage(const Resource* shown) : shown(*shown) { listen<&CostlyPage::onModule>(); }
  void onShow() override { showResource(); }

 private:
  void onModule(const Event::ModuleInfoChange&) { showResource(); }
  void showResource() {
    const auto [current, maximum] = shown.read(myself());
    ui.resource->setText(text("%s：%s", shown.name, Color::getNeedTxt(current >= shown.leastPrice, text("%s/%s", current, maximum))));
  }
};

/// The page of the otherworlds. It is part of the boss hall and of the cross-server window, where its tabs have other badges.
class OtherworldPage : public CostlyPage {
  bool abroad = the<ViewManager>().getOpenedUI("kuafuBaseView");

 public:
  OtherworldPage() : CostlyPage(&otherworldStamina) {}

 private:
  i64 redDotOf(i64 index) const override { return abroad ? 100036200 + index * 10 : 100325000 + index * 100; }
};

/// A page with a tab for each camp of the cross-server war. It opens at the player's camp.
class CampPage : public CostlyPage {
  static constexpr i64 firstCamp = 101;
  const i64 camp = ask(Ask::getCamp{the<GameData>().getKuaFuServerID()});

 public:
  CampPage() : CostlyPage(&stamina) {}

 private:
  i64 getFirstPage() const override { return camp ? camp - firstCamp + 1 : 1; }
  std::string titleOf(i64 index) const override {
    return text("%s%s", KFCAMP_NAME(firstCamp + index - 1), index == getFirstPage() ? "(本服)" : "");
  }
  i64 redDotOf(i64 index) const override { return index == getFirstPage() ? TabView::redDotOf(index) : 0; }
};

/// The window for cross-server bosses. The first tab, the villa, is only for merged servers. Before the merge, the window opens at the
/// temple, whose bosses can already be fought.
class AcrossServersWindow : public TabView {
  i64 getFirstPage() const override {
    constexpr i64 temple = 4;
    const bool isVillaOpen = ask(Ask::getKuafuActivity{crossServerSeason});
    return isVillaOpen ? TabView::getFirstPage() : temple;
  }
};

// clang-format off
const TabWindow windows[] = {
    {{.name = "BossPanelView", .sys_id = {SYS_JIZHANBOSS}, .red_dot = 100320000}, Frame::Window, "BOSS大厅", {
        {"福利", "BossMysteryPage", 100322000},
        {"霸主", "BossFieldPageView", 100326000},
        {"稀有", "BossMapPage", 100323000},
        {"钻石", "BossHjView", 100324000},
        {"异界", "BossPage1", 100325000}}},
    {{.name = "kuafuBaseView", .sys_id = {SYS_KUAFU_BOSS}, .red_dot = 100036000}, Frame::Window, "跨服BOSS", {
        {"神龙山庄", "BossKfView", 100036100, {}, "跨服BOSS"},
        {"异界", "BossPage1", 100036200, {}, "跨服BOSS"},
        {"皇陵", "BossPage3", 0, {}, "皇陵BOSS", {}, "ui/title/hlBOSS.png"},
        {"神殿", "BossPage4", 100036400, {}, "跨服BOSS"}}, madeOf<AcrossServersWindow>},
    {{.name = "JunXianBaseView", .sys_id = {SYS_SHANGGU}, .red_dot = 100390000}, Frame::Window, "上古遗迹", {
        {.title = "上古", .view = "BossPage2", .red_dot = 100392000, .titlePath = "ui/title/title_sgyj.png", .numbers = {2}}}},
    {{.name = "BossOwnView", .sys_id = {SYS_OWN_BOSS}, .red_dot = 100220000}, Frame::Window, "个人BOSS", {
        {"个人", "BossGRView", 100221000},
        {"VIP", "BossTqView", 100222000}}},

    {{.name = "BossMysteryPage"}, Frame::Tabs, "", {
        {"等级BOSS", "BossMapView"},
        {"精英信息", "BossInfoView"},
        {"转职殿堂", "BossWelfareView"}}},
    {{.name = "BossFieldPageView"}, Frame::Tabs, "", {
        {"装备霸主", "BossFieldView_1"},
        {"生肖霸主", "BossFieldView_2"},
        {"神器霸主", "BossFieldView_3"},
        {"深渊霸主", "BossShenYuanView"},
        {"大陆主宰", "BossZhuZaiView", 100326100}}},
    {{.name = "BossMapPage"}, Frame::Tabs, "", {
        {"转生", "BossRareView", 100323100},
        {"合击", "BossHeJiView", 100323200}}, madeOf<CostlyPage, &stamina>},
    {{.name = "BossPage1"}, Frame::Tabs, "", {
        {"神域圣地", "BossSyView"},
        {"妖界禁地", "BossYjView"},
        {"轮回梦境", "BossLHView"}}, madeOf<OtherworldPage>},
    {{.name = "BossPage2"}, Frame::Tabs, "", {
        {"上古遗迹", "BossSGView"},
        {"混沌之初", "BossHDView", 100392200}}, madeOf<CostlyPage, &strength>},
    {{.name = "BossPage3"}, Frame::Tabs, "", {
        {"", "BossHLQinView"},
        {"", "BossHLHanView"},
        {"", "BossHLTanView"}}, madeOf<CampPage>},
    {{.name = "BossPage4"}, Frame::Tabs, "", {
        {"", "BossSDQinView", 100036410},
        {"", "BossSDHanView", 100036410},
        {"", "BossSDTanView", 100036410}}, madeOf<CampPage>},
};
// clang-format on
}  // namespace
