#include "core/ui/format.h"
#include "core/ui/stars.h"
#include "core/ui/tabs.h"
#include "qngame/growth/JueXue/JueXueController.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/FirstLevelGuide.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/TierPicture.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// clang-format off
const TabWindow window{{.name = "JueXueBaseView", .sys_id = {SYS_JUEXUE}, .red_dot = 100030000}, Frame::Window, "绝    学", {
        {"血牛", "JueXueView", 100031000, {SYS_JUEXUE, 1}},
        {"金刚", "JueXueView", 100032000, {SYS_JUEXUE, 2}},
        {"强攻", "JueXueView", 100033000, {SYS_JUEXUE, 3}},
        {"圣体", "JueXueView4", 100034000, {SYS_JUEXUE, 4}}}};
// clang-format on

constexpr std::string_view enough = "#38a72a", lacking = "#ff0000";

/// What the pages of all arts share: the price of the next level, the buttons for it, and a guide that leads new players to the first
/// level.
class ArtPage : public GrowthPage<JueXue> {
  struct {
    W btn_up, act_btn, btn_add, guide_layer, title, reqbg, lab_essence, lab_level, lab_max, chatBg;
  } ui = bound();

 public:
  ArtPage() {
    raisesBy(ui.btn_up);
    raisesBy(ui.act_btn);
    tellsToHold(ui.btn_up, ui.chatBg);
    ui.btn_add->clicked = [this] {
      constexpr i64 noUsualWays = 0;  // not needed: each kind of essence has ways of its own
      if (!offerEssence()) showSourcesOf(ui.btn_add, JueXueConst::JH_GET_ID(getStep().place), noUsualWays);
    };
  }
  void changPageIndex(i64 index) override { choose(within(index, kind.first, kind.last)); }
  void onClose() override {
    guide.end();
    if (guide.hasGuided()) ask(Ask::startToDoTask{});  // the guide made the player pause
  }

 protected:
  virtual void showArt(const Step& step) = 0;
  static std::string nameOf(const Step& step) { return std::string(nth(JueXueConst::JUEXUENAME, step.place)); }

 private:
  void show(const JueXue&, const Step& step) override {
    guide.show(NoviceConst::guide_juexue_xn + step.place - 1, step, ui.guide_layer);
    ui.title->setText(nameOf(step));
    ui.reqbg->setVisible(!step.top);
    ui.btn_up->setVisible(!step.top && step.level);  // the first level has a button of its own
    ui.lab_max->setVisible(step.top);
    if (!step.top) showDemands(step);
    showArt(step);
  }
  void showDemands(const Step& step) {
    const Demand& essence = step.demands.front();
    const auto held = text("%s/%s", getFormatNum(essence.have), getFormatNum(essence.need));
    ui.lab_essence->setText(text("%s精华：%s", nameOf(step), setTextColorExp(held, essence.met(), enough, lacking)));
    ui.lab_level->setText("需求等级：" + step.levelAsked().text({.enough = enough, .lacking = lacking, .own = true}));
  }

  /// Offers to use the essence in the bag before the player looks for more. Returns whether there is any.
  bool offerEssence() {
    const auto items = the<BagController>().getItemDataByTypeId(JueXueConst::JH_GET_ID(getStep().place));
    if (items.empty()) return false;
    const Item item = items.front();
    the<TipController>().showConfirm(this, {.text = text("背包中有%s×%s，是否全部使用？", getItemNameTxt(item.item_type), item.item_num),
                                            .onFirst = [item] { the<BagController>().useItem(item, item.item_num); }});
    return true;
  }
  void raise(const Step& step) override { send<c2s::up_god_weapon_level>(step.place); }
  void refused(const Step& step) override {
    const bool lacksEssence = !step.demands.empty() && !step.demands.front().met();
    if (lacksEssence && offerEssence()) return;
    GrowthPage::refused(step);
  }
  FirstLevelGuide guide;
};
void showPower(W holder, i64 attributes) {
  holder->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(attributes, int(the<MainPlayData>().job))});
}

/// An attribute at this level and at the next one.
struct Rise {
  std::string name, now, next;  // next: "" at the highest level
  bool operator==(const Rise&) const = default;
};
/// Before the first level, each attribute is 0.
std::vector<Rise> risesOf(const Step& step, i64 job) {
  const AttrShow names{.job = int(job), .noValue = ""};
  const AttrShow values{.job = int(job), .noName = ""};
  const auto entriesOf = [&](i64 id) { return id ? getTheAttrFormatTable(id, names) : AttrEntries(); };
  const auto now = entriesOf(step.attrId);
  const auto next = entriesOf(step.nextAttrId);
  const auto valueIn = [&](const AttrEntries& entries, Attr key) {
    const auto at = std::ranges::find(entries, key, &AttrEntry::key);
    return at == entries.end() ? "0" : nth(formatTheAttrTabToStrTab({*at}, values), 1);
  };
  std::vector<Rise> rises;
  for (auto& entry : next.empty() ? now : next)
    rises.push_back({.name = nth(formatTheAttrTabToStrTab({entry}, names), 1),
                     .now = valueIn(now, entry.key),
                     .next = next.empty() ? "" : valueIn(next, entry.key)});
  return rises;
}

/// The page that the first three arts share.
class JueXueView : public ArtPage {
  struct Row {
    W attrname, attrvalue, up, nextvalue;
  };
  struct {
    W title, pic_name, tier, btnSkill, art, stars, fightBg, reqbg, attributes;
    std::array<W, 10> line_;
    RowList<Row, Rise> curAtrrList, nextAtrrList;  // the player's attributes, and the hero's
  } ui = bound();

 public:
  JueXueView() {
    ui.btnSkill->clicked = [this] { open(Open::JueXueSkillView{getStep().place}); };
    for (auto* list : {&ui.curAtrrList, &ui.nextAtrrList})
      list->onDraw([](Row& row, const Rise& rise) {
        row.attrname->setText(rise.name);
        row.attrvalue->setText(rise.now);
        row.up->setVisible(!rise.next.empty());
        row.nextvalue->setText(rise.next);
      });
  }

 private:
  void showArt(const Step& step) override {
    const auto [tier, star] = getLvstr(step.level);
    ui.title->lettering = text("juexue_tname%s.png", step.place);
    ui.pic_name->setPictureName(text("juexue_namedes%s.png", step.place));
    ui.tier->setText(text("%s阶%s星", tier, star));
    ui.art->setPictureName(text("juexue_%s.png", step.place));
    ui.btnSkill->redDot = step.canActivateSkill;
    showStars(star, step.place);
    showPower(ui.fightBg, step.attrId);
    ui.reqbg->setText(nameOf(step) + "升级");
    ui.attributes->setText(nameOf(step) + "属性");
    ui.curAtrrList.show(risesOf(step, the<MainPlayData>().job));
    ui.nextAtrrList.show(risesOf(step, the<MainHeroData>().job));
  }
  /// A short line leads to each lit star.
  void showStars(i64 star, i64 art) {
    constexpr int glowOfLine = 79853, glowOfStar = 79856;
    updataXingXing(ui.stars, {.lit = star, .litEffect = ifPictured(glowOfStar), .raisedEffect = 79854, .side = 28, .of = art});
    for (i64 n = 1; n <= std::ssize(ui.line_); ++n) {
      nth(ui.line_, n)->setVisible(n <= star);
      nth(ui.line_, n)->loop(ifPictured(glowOfLine));
    }
  }
};

/// The page of the last art, which shows both levels side by side.
class JueXueView4 : public ArtPage {
  struct {
    W tier, art, stars, fightBg1, rise, fightBg2, arrow, heroArrow;
    AttributeRows curAtrrList1, nextAtrrList1;  // of this level: the player's attributes, and the hero's
    AttributeRows curAtrrList2, nextAtrrList2;  // of the next level, or of this one if it is the highest
  } ui = bound();

  void showArt(const Step& step) override {
    const auto [tier, star] = getLvstr(step.level);
    showTier(ui.tier, std::max<i64>(1, tier));
    ui.art->setPictureName(text("juexue_%s.png", step.place));
    updataXingXing(ui.stars, {.lit = star, .raisedEffect = 79459, .side = 34});
    const i64 next = step.top ? step.attrId : step.nextAttrId;
    showPower(ui.fightBg1, step.attrId);
    showPower(ui.fightBg2, next);
    for (W towardsNext : {ui.rise, ui.arrow, ui.heroArrow}) towardsNext->setVisible(!step.top);
    const int job = int(the<MainPlayData>().job);
    const int hero = int(the<MainHeroData>().job);
    ui.curAtrrList1.showNow(step, job);
    ui.nextAtrrList1.showNow(step, hero);
    ui.curAtrrList2.show(next, job);
    ui.nextAtrrList2.show(next, hero);
  }
};
const GrowthPages<JueXueView> firstThree{JueXue::kinds[0], {}};
const GrowthPages<JueXueView4> last{JueXue::kinds[1], {}};
}  // namespace
