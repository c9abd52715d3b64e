#include "core/data/gamedata.h"
#include "core/data/language.h"
#include "core/data/time.h"
#include "core/ui/reddot.h"
#include "core/ui/tabs.h"
#include "qngame/dungeons/BossSystem/BossEntry.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/dungeons/BossWanted/BossWantedController.h"
#include "qngame/growth/Qmbz/QmbzController.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The link to the page that lists this boss. The boss hall finds a boss by its level. Guards of the imperial tomb aren't listed there, but
/// on a page of their own.
std::string wayTo(const WantedBoss& boss) {
  const auto map = getMapDataByBossId(boss.monster);
  return map && map->kind() == HLBOSS ? TransportUtil::wayTo(SYS_KUAFU_BOSS, 3) : TransportUtil::wayTo(SYS_JIZHANBOSS, 1, 1, boss.level);
}

/// A window that shows its tabs only if both of its pages are open to the player.
struct BlastBaseView : TabView {
  BlastBaseView() {
    const auto isOpen = [](int page) { return bool(TransportUtil::is_open_sys(SysId{SYS_BOSSBLAST, page})); };
    root().child("fengye").setVisible(isOpen(1) && isOpen(2));  // a single page needs no tabs
  }
};
/// A window that never shows its tabs.
struct BlastBaseView2 : TabView {
  BlastBaseView2() { root().child("fengye").setVisible(false); }
};
// clang-format off
const TabWindow windows[] = {
    {{.name = "BlastBaseView", .sys_id = {SYS_BOSSBLAST}}, Frame::Window, "超级爆率", {
        {"福利", "fuliBlastView"},
        {"爆率", "BossBlast", 101890000}}, madeOf<BlastBaseView>},
    {{.name = "BlastBaseView2", .sys_id = {SYS_BOSSBLAST2}}, Frame::Window, "首爆福利", {
        {"福利", "fuliBlastView"},
        {"爆率", "BossBlast"}}, madeOf<BlastBaseView2>},
};
// clang-format on

/// The data that the page of first kills shows.
struct FirstKills : WantedList {
  i64 left;  // how many first kills still drop more
  explicit FirstKills(const PlayerFacts& who) : WantedList(who), left(who.numbers(MODULE_TYPE_VIP_PRIVILEGE)[VIP_BOSS_BLAST_LEFT]) {}
  bool operator==(const FirstKills&) const = default;
};
/// The page of wanted bosses that the player has never killed.
class fuliBlastView : public FactsView<FirstKills> {
  struct Row {
    W self, imgIcon, labBossName, titleName;
  };
  struct {
    W lab_count, btnWanted;
    RowList<Row, i64> bosslist;  // the bosses' ids
  } ui = bound();

 public:
  fuliBlastView() {
    ui.bosslist.onDraw([](Row& row, i64 id) {
      const auto& boss = bossOf(id);
      row.imgIcon->setPictureName(getMonsterCircleIcon(boss.monster));
      row.labBossName->setText(std::string(getMonster(boss.monster)->name));
      row.titleName->setText(text("%s级", boss.level));
      showWay(row.self, wayTo(boss));
    });
    ui.bosslist.onClick([this](i64 id) { TransportUtil::leave(getWindow(), wayTo(bossOf(id))); });
    ui.btnWanted->clicked = [] { the<ViewManager>().open("BossWantedView"); };
  }

 private:
  static const WantedBoss& bossOf(i64 id) { return *std::ranges::find(getWantedBosses(), id, &WantedBoss::id); }
  void show(const FirstKills& now) override {
    ui.bosslist.show(now.unbeaten);
    ui.lab_count->setText(text("%s", now.left));
  }
};
const View<fuliBlastView> welfare;

/// The page that explains big drops, and shows how many of them the player has left, and how many super drops.
class BossBlast : public BaseView {
  struct {
    W count, desc, superDrops, btnGoto, btnPrivilege;
  } ui = bound();

 public:
  BossBlast() {
    listen<&BossBlast::onFacts>();
    constexpr i64 rules = 520;
    ui.desc->setText(lang(rules));
    ui.btnGoto->clicked = [this] { TransportUtil::leave(getWindow(), wayToBosses()); };
    ui.btnPrivilege->clicked = [] { the<ViewManager>().open("BlastTequanView"); };
    constexpr i64 tierWaits = 101891000;  // a badge
    the<RedDotManager>().bandRedDot(tierWaits, ui.btnPrivilege);
  }
  void updateView() {
    const i64 super = DropsLeft(myself()).super;
    ui.count->setText(text("%s", the<BossWantedController>().getBossBlastCount()));
    ui.superDrops->setText(super ? text("另有超爆%s次，击杀BOSS时额外掉落", super) : "");
  }

 private:
  static std::string wayToBosses() {
    constexpr i64 fields = 1, rareBosses = 3, otherworlds = 2;
    if (the<GameData>().isKuaFu()) return TransportUtil::wayTo(SYS_KUAFU_BOSS, otherworlds);
    return TransportUtil::wayTo(SYS_JIZHANBOSS, canEnterAnyMap(ZSBOSS) ? rareBosses : fields);
  }
  void onFacts(const Event::FactsChange&) { updateView(); }
};
const View<BossBlast> drops;

/// The data that the button for big and super drops shows.
struct DropsButton : DropsLeft {
  bool isOpen;
  explicit DropsButton(const PlayerFacts& who) : DropsLeft(who), isOpen(TransportUtil::is_open_sys(SYS_BOSSBLAST)) {}
  bool operator==(const DropsButton&) const = default;
};
/// The button on the main screen with the number of big and super drops that are left; hidden if there are none.
class HudBlastView : public FactsView<DropsButton> {
  struct {
    W btnBlast;
  } ui = bound();

 public:
  HudBlastView() {
    ui.btnBlast->clicked = [] { TransportUtil::go(SYS_BOSSBLAST, 2); };
  }

 private:
  void show(const DropsButton& now) override {
    ui.btnBlast->setVisible(now.isOpen && now.big + now.super > 0);
    ui.btnBlast->setText(wordsFor(now));
  }
  static std::string wordsFor(const DropsLeft& left) {
    if (!left.super) return text("大爆 %s", left.big);
    return left.big ? text("爆%s 超%s", left.big, left.super) : text("超爆 %s", left.super);
  }
};
const View<HudBlastView> left{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};

/// A window with one picture. When the picture closes, so does the window.
class baseDbPicView : public BaseView {
  void onClose() override {
    if (auto* window = getParent()) window->close();
  }
};
const View<baseDbPicView> picture;

/// The page of wanted bosses by group, with the ones that the player has killed and each group's reward.
class BossWantedView : public FactsView<WantedList> {
  struct Menu {
    W name, flag;
  };
  struct Boss {
    W name, title, look, flag, flag1;
  };
  struct {
    W btnLeft, btnRight, touchNode, btnJump, refreshTime;
    AwardList awardList;
    RowList<Menu, i64> menuList;
    RowList<Boss, WantedBoss> bossList;
  } ui = bound();
  float touchedAt = 0;
  Timer clock = every(1, [this] { showTime(); });

 public:
  BossWantedView() {
    ui.menuList.onDraw([this](Menu& row, i64 group) {
      row.name->setText(getWantedGroup(group).name);
      row.name->lettering = text("bossWanted_name%s.png", group);
      row.flag->setVisible(nth(shown().groups, group) == Claim::Taken);
    });
    ui.menuList.onSelect([this](i64 group) { showGroup(group); });
    ui.bossList.onDraw([this](Boss& row, const WantedBoss& boss) {
      const auto monster = getMonster(boss.monster);
      const bool isKilled = !std::ranges::count(shown().unbeaten, boss.id);
      row.name->setText(text("%s(%s级)", monster->name, monster->level));
      row.title->setText(getWantedGroup(boss.group).name);
      row.look->setPictureName(getMonsterBigIcon(boss.monster));
      row.flag->setVisible(isKilled);
      row.flag1->setVisible(!isKilled);
    });
    onClick<&BossWantedView::move>(ui.btnLeft, -1);
    onClick<&BossWantedView::move>(ui.btnRight, 1);
    onClick<&BossWantedView::claimOrHunt>(ui.btnJump);
    ui.touchNode->touched = [this](const Touch& touch) { swipe(touch); };
    showTime();
  }
  void updateView() {
    FactsView::updateView();
    const auto& groups = shown().groups;
    const auto open = std::ranges::find_if(groups, [](Claim c) { return c != Claim::Taken; });
    const size_t row = open == groups.end() ? 0 : size_t(open - groups.begin());
    ui.menuList.selectAt(row);
    ui.menuList.scrollTo(row);
  }

 private:
  void showTime() { ui.refreshTime->setText(QmbzController::getTimeLeft()); }
  void show(const WantedList& now) override {
    List groups;
    for (size_t i = 0; i < now.groups.size(); ++i) groups.push_back(i64(i) + 1);
    ui.menuList.show(std::move(groups));
    if (const auto group = ui.menuList.selected()) showGroup(*group);
  }
  void showGroup(i64 group) {
    const auto bosses = bossesOf(group);
    ui.awardList.show(itemsOf(getWantedGroup(group).award));
    ui.bossList.show({bosses.begin(), bosses.end()});
    const Claim claim = nth(shown().groups, group);
    showClaim(ui.btnJump, claim, {"领取奖励", "前往击杀", "已领取"});
    if (claim == Claim::Locked) ui.btnJump->setEnabled(true);  // the button leads to the bosses then
  }
  void claimOrHunt() {
    const i64 group = *ui.menuList.selected();
    if (nth(shown().groups, group) == Claim::Ready) return request<c2s::take_monster_wanted_prize>(ui.btnJump, group);
    const auto bosses = bossesOf(group);
    const auto isLeft = [&](auto& boss) { return std::ranges::count(shown().unbeaten, boss.id) > 0; };
    if (const auto next = std::ranges::find_if(bosses, isLeft); next != bosses.end()) TransportUtil::split_event_by_str(wayTo(*next));
  }
  void move(int by) {
    const i64 last = i64(shown().groups.size());
    const i64 group = within(*ui.menuList.selected() + by, 1, last);
    ui.menuList.scrollInto(size_t(group - 1));
    if (group != *ui.menuList.selected()) ui.menuList.select(group);
  }
  void swipe(const Touch& touch) {
    constexpr float far = 100;
    if (touch.phase == Touch::Began) touchedAt = touch.x;
    const bool hasEnded = touch.phase == Touch::Ended || touch.phase == Touch::Leaved;
    const float way = touch.x - touchedAt;
    if (hasEnded && std::abs(way) >= far) move(way > 0 ? -1 : 1);
  }
};
const View<BossWantedView> wanted{{.style = Style::Modal}};
}  // namespace
