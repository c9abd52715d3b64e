#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "qngame/dungeons/BossWanted/BossWantedController.h"
#include "qngame/growth/LegendSkill/LegendSkillConst.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/Guides.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Scene/FightStage.h"

namespace {
/// A small scene that shows again and again how much loot a boss drops with the privilege: the hero strikes the boss, and the loot falls
/// in waves. The last waves have a picture each.
class LootShow : public Owner {
 public:
  LootShow(Widget& plane, W picture) : plane(plane), picture(picture) { build(); }

 private:
  struct Wave {
    double atSecond;  // of the scene
    std::vector<i64> items;
    i64 picture = 0;  // 0: none
  };
  /// The waves in which the loot falls. The first two fall together.
  static std::span<const Wave> waves() {
    static const Wave all[] = {{.atSecond = 1.5, .items = {60036801, 60012004, 60035001}},
                               {.atSecond = 1.5, .items = {60012005, 60036801, 60035001}},
                               {.atSecond = 2.5, .items = {60017005, 60036801, 60012004}, .picture = 2},
                               {.atSecond = 3.5, .items = {60035001, 60012005, 60036801}, .picture = 3},
                               {.atSecond = 4.5, .items = {60012004, 60017005, 60035001}, .picture = 4},
                               {.atSecond = 5.5, .items = {60036801, 60012005, 60017005}, .picture = 5}};
    return all;
  }
  static constexpr double strikesAt = 0.3, fallsAt = strikesAt + 0.8, beginsAgainAt = 8;  // seconds since the scene has begun
  void build() {
    const auto look = the<RoleController>().dealTheNeedViewData(the<MainPlayData>().playerId);
    constexpr i64 bossLook = 3104;
    auto& stage = plane.own<FightStage>();
    hero = stage.add({.body = look ? bodyOf(*look) : plainBody(the<MainPlayData>().look),
                      .weapon = look ? look->weaponId : 0,
                      .x = 130,
                      .y = 110,
                      .direction = DIRECTION_RIGHT});
    boss = stage.add({.body = bossLook, .x = 350, .y = 110, .direction = DIRECTION_LEFT});
    constexpr float wide = 104, high = 50;  // wide enough for the longest name
    for (size_t w = 0; w < waves().size(); ++w)
      for (size_t i = 0; i < waves()[w].items.size(); ++i) {
        auto icon = std::make_unique<Widget>(Widget::Kind::Holder, "loot");
        icon->setSize(44, 44);
        icon->setPosition(210 + float(i) * wide + float(w % 2) * wide / 2, 20 + float(w) * high);
        icon->visible = false;
        const i64 item = waves()[w].items[i];
        addGloabItemToNode({icon.get()}, {.item_type = item}, {.noEnable = true, .icon_effect = getColorEffectID(item)});
        nameLoot(*icon, item);
        loot.push_back({w, &plane.add(std::move(icon))});
      }
  }
  static void nameLoot(Widget& icon, i64 item) {
    auto& name = icon.add(std::make_unique<Widget>(Widget::Kind::Label, "name"));
    name.setSize(104, 20);
    name.setPosition((icon.width - name.width) / 2, icon.height - 14);
    name.setFontSize(17);
    name.setAlign(Align::Center);
    name.setText(getItemNameTxt(item));
  }
  void tick() {
    constexpr double beat = 0.1;
    const double lastElapsed = elapsed;
    elapsed += beat;
    const auto isDue = [&](double at) { return lastElapsed < at && at <= elapsed; };
    auto& stage = plane.own<FightStage>();
    if (isDue(strikesAt)) stage.cast(hero, boss, LegendSkillConst::getSkillIDs(the<MainPlayData>().job).front());
    if (isDue(fallsAt)) stage.setAction(boss, Actions::Die);
    for (size_t w = 0; w < waves().size(); ++w)
      if (isDue(waves()[w].atSecond)) drop(w);

    if (elapsed < beginsAgainAt) return;
    elapsed = 0;
    stage.setAction(boss, Actions::Stand);
    for (auto& [wave, icon] : loot) icon->setVisible(false);
  }
  void drop(size_t wave) {
    for (auto& [waveOfIcon, icon] : loot)
      if (waveOfIcon == wave)
        icon->runAction(Action::sequence({Action::delay(0.1), Action::show(true), Action::moveBy(0.12, 0, -20), Action::moveBy(0.13, 0, 20),
                                          Action::moveBy(0.12, 0, -20), Action::moveBy(0.13, 0, 20)}));
    if (const i64 n = waves()[wave].picture) fly(n);
  }
  void fly(i64 n) {
    auto& shown = plane.add(picture->clone());
    shown.visible = true;
    shown.scale = 3;
    shown.setPictureName(text("ui/jpg/bossWanted/bossWanted_%s.png", n));
    shown.setText(text("%s连爆", n));
    shown.runAction(Action::sequence({Action::scaleTo(0.1, 1), Action::delay(0.2),
                                      Action::together({Action::fadeOut(0.8), Action::moveBy(0.8, 0, -50)}),
                                      Action::call([&shown] { shown.removeSelf(); })}));
  }
  Widget& plane;
  W picture;
  i64 hero = 0, boss = 0;
  double elapsed = 0;
  std::vector<std::pair<size_t, Widget*>> loot;  // the icons, each with its wave
  Timer clock = every(0.1, [this] { tick(); });
};

/// The free tiers of the super-drop privilege, one after the other.
class BlastTequanView : public FactsView<SuperDropTiers> {
  struct Menu {
    W lab_name, bg;
  };
  struct {
    W lab_des, btnGet, ActionPlane, effectNode;
    AwardList awardList;
    RowList<Menu, i64> menuList;
  } ui = bound();
  LootShow loot{*ui.ActionPlane, ui.effectNode};
  bool isGuiding = false;         // whether the player still had to take the first tier when the page opened
  std::optional<i64> takenSoFar;  // how many tiers were taken when the page was last shown; nothing if it has just opened

 public:
  BlastTequanView() {
    ui.menuList.onDraw([](Menu& row, i64 tier) {
      row.lab_name->setText(text("特权%s", changeNumShow(tier)));
      row.bg->setPictureName(text("bossWanted_icon%s.png", tier));
    });
    ui.menuList.onSelect([this](i64 tier) { showTier(tier); });
    ui.btnGet->clicked = [this] { request<c2s::take_cbtq_prize>(ui.btnGet, *ui.menuList.selected()); };
  }
  void updateView() {
    const auto taken = SuperDropTiers(myself()).taken;
    isGuiding = !taken.empty() && !taken.front();  // until the first tier is taken, a finger points to the button
    takenSoFar.reset();                            // so that nothing is celebrated now: these tiers were taken earlier
    FactsView::updateView();
  }
  void onClose() override {
    if (!isGuiding) return;
    if (shown().taken.front()) ask(Ask::markNovice{NoviceConst::guide_cbtq});
    ask(Ask::startToDoTask{});  // ends the pause of a guide, if there is one
  }

 private:
  void show(const SuperDropTiers& now) override {
    ui.btnGet->setVisible(!now.taken.empty());
    if (now.taken.empty()) return;
    List tiers;
    for (auto& row : getSuperDropTiers())
      if (hasPlace(now.taken, row.tier)) tiers.push_back(row.tier);
    const auto chosen = ui.menuList.selected() ? std::optional(*ui.menuList.selected()) : std::nullopt;
    ui.menuList.show(std::move(tiers));
    const i64 count = std::ranges::count(now.taken, true);
    const bool hasJustOpened = !takenSoFar;
    const bool hasTakenTier = takenSoFar && *takenSoFar != count;
    takenSoFar = count;
    if (!hasJustOpened && !hasTakenTier) return showTier(*chosen);  // once the page has been shown, a tier is always chosen
    if (hasTakenTier && chosen) celebrate(*chosen);
    ui.menuList.select(now.nextTier());
    constexpr i64 seenFromTheLeft = 6;  // tiers beyond this one are seen from the right end of the list
    ui.menuList.scrollTo(now.nextTier() <= seenFromTheLeft ? 0 : now.taken.size() - 1);
  }
  /// The effect that celebrates a tier with this many super drops; 0: none.
  static int effectFor(i64 drops) {
    constexpr int forUpToThree = 78863, forFour = 78862, forFive = 78861;
    if (drops < 1 || drops > 5) return 0;
    if (drops <= 3) return forUpToThree;
    return drops == 4 ? forFour : forFive;
  }
  void celebrate(i64 tier) {
    constexpr int ring = 78864, toTheLeft = -140, lower = 56;
    const auto row = table<SuperPrivilegeData>().find(tier);
    const int effect = effectFor(row ? row->big_bang_times : 0);
    if (!effect) return;
    for (int one : {ring, effect}) the<TipController>().showEffect(one, toTheLeft, lower);
  }
  void showTier(i64 tier) {
    constexpr int finger = 79389;
    const auto row = table<SuperPrivilegeData>().find(tier);
    ui.lab_des->setText(std::string(row->desc));
    auto prizes = awardsOf(row->prize_types, row->prize_nums);
    if (row->big_bang_times) prizes.push_back({.item_type = superDropItem, .item_num = row->big_bang_times});
    ui.awardList.show(std::move(prizes));
    showClaim(ui.btnGet, nth(shown().taken, tier) ? Claim::Taken : Claim::Ready, {"免费领取", "", "已领取"});
    const bool hasTakenFirstTier = shown().taken.front();
    if (hasTakenFirstTier)
      removeEffect(ui.btnGet, finger);
    else
      addEffect(ui.btnGet, finger);
  }
};
const View<BlastTequanView> view{{.style = Style::Modal}};
}  // namespace
