#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/growth/LegendSkill/LegendSkillController.h"
#include "qngame/growth/LegendSkill/view/ListedSkill.h"
#include "qngame/growth/Meridian/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Skill/SkillConsts.h"

namespace {
/// The skills of the player or the hero: their levels, their effect now and at the next level, and a switch for auto-battle.
class LegendSkillView : public BaseView {
  struct {
    W top1, descNodes1, descNodes2, img_max, lab_maxskill, btnShop, get_from_des;
    RowList<ListedSkill, i64> skill_item_list;
  } ui = bound();
  const bool hero;
  i64 firstChoice = 0;           // the hero's skill that was chosen when the page opened; 0 once one of the hero's skills has changed
  std::pair<i64, i64> levels{};  // of the player, and of the hero's meridian suit

 public:
  explicit LegendSkillView(bool hero) : hero(hero) {
    using Me = LegendSkillView;
    listen<&Me::onSkill, &Me::onAdvance, &Me::onHero, &Me::onItems, &Me::onFacts>();
    onClick<&Me::buyPills>(ui.btnShop);
    onClick<&Me::showSources>(ui.get_from_des);
    if (hero) the<GlobalController>().queryModuleInfo(MODULE_TYPE_LEGEND_ITEM);
    ui.skill_item_list.onDraw([this](ListedSkill& row, i64 skill, size_t index) { draw(row, skill, i64(index) + 1); });
    ui.skill_item_list.onSelect([this](i64 skill) { describe(getSkillState(skill, this->hero)); });
  }
  void updateView() {
    ui.skill_item_list.show(getSkills());
    selectReady();
    ui.btnShop->grey = areAllAtTop();
    if (hero) firstChoice = *ui.skill_item_list.selected();
  }
  void onShow() override { ui.skill_item_list.redraw(); }

 private:
  List getSkills() const {
    return hero ? LegendSkillConst::HeroskillIdTab(the<MainHeroData>().job) : LegendSkillConst::getSkillIDs(the<MainPlayData>().job);
  }
  bool canUp(i64 skill) const {
    const auto& rules = the<LegendSkillController>();
    return hero ? rules.checkIsCanUpHeroSkill(skill) : rules.checkSkillCanUp(skill);
  }
  void selectReady() {
    ui.skill_item_list.selectFirst([this](i64 skill) { return canUp(skill); });
    ui.skill_item_list.scrollInto(ui.skill_item_list.indexOf(*ui.skill_item_list.selected()));
  }
  /// Whether no skill can rise any more, not even after an advance. Then practice pills are of no use.
  bool areAllAtTop() const {
    return std::ranges::all_of(getSkills(), [this](i64 skill) { return getSkillState(skill, hero).isTop(); });
  }
  void refresh() {
    ui.skill_item_list.redraw();
    ui.btnShop->grey = areAllAtTop();
    if (const auto chosen = ui.skill_item_list.selected()) describe(getSkillState(*chosen, hero));
  }

  std::string statusOf(const SkillState& state) const {
    if (state.isTop()) return "<font color='#17920b'>已满级</font>";
    if (state.level >= state.limit)
      return text("<font color='#d10404'>需要进阶%s之%s</font>",
                  LegendSkillConst::SKIll_FRONT_ATTR(the<LegendSkillController>().getAdvenceLevel(state.id) + 1),
                  getMagicByLv(state.id)->name);
    if (!state.levelCheck) return text("需要%s等级达到%s", hero ? "英雄" : "角色", state.levelCheck.need);
    const bool waitsForMeridians = !state.hasMeridians && state.exp >= state.needExp;  // the skill has enough practice
    return waitsForMeridians ? text("需要%s阶经脉连锁", state.reqMeridians) : "";
  }
  /// place: the skill's place in the list, from 1. The server knows the switches of the hero's skills by it.
  void draw(ListedSkill& row, i64 skill, i64 place) {
    const auto state = getSkillState(skill, hero);
    const auto conf = getShownSkill(skill, state.level);
    const i64 advance = the<LegendSkillController>().getAdvenceLevel(skill);
    const auto name = LegendSkillConst::withPrefix(advance, hero ? conf->name : LegendSkillConst::nameInLists(skill, state.level));
    drawSkill(row, skill, state.level, text("%s <font color='#e1e1e1'>LV.%s</font>", name, state.level), statusOf(state));
    showMark(row.tag, LegendSkillConst::markOfAdvance(advance));
    const bool isPractised = state.level > 0 && state.level < state.limit && !state.isTop() && state.levelCheck;
    row.self->child("pro_bg").setVisible(isPractised);
    row.skill_pro->setVisible(hero || isPractised);
    row.skill_pro->setProgress(state.needExp ? double(std::min(state.exp, state.needExp)) : 1, double(std::max<i64>(state.needExp, 1)));
    row.skill_pro->setText(text("%s/%s", state.exp, state.needExp));
    const bool hasSwitch = hero ? place > 1 : isForAutoBattle(skill);  // the hero always casts the first skill
    row.switch_btn->setVisible(state.level > 0 && hasSwitch);
    row.switch_btn->checked = isSwitchedOn(skill, place);
    row.switch_btn->clicked = [this, skill, place] { toggle(skill, place); };
  }
  /// Whether auto-battle may cast the skill.
  bool isSwitchedOn(i64 skill, i64 place) const {
    return hero ? the<MainHeroData>().heroSettings[place] == 1 : the<SkillController>().isStatus(skill);
  }
  void toggle(i64 skill, i64 place) {
    const bool wasOn = isSwitchedOn(skill, place);
    ui.skill_item_list.select(skill);
    if (hero)
      send<c2s::C2S_HERO_SETTING>(place, !wasOn);
    else
      the<SkillController>().setStatus(skill, !wasOn);
    the<TipController>().showTip(text("%s%s挂机自动释放", wasOn ? "关闭" : "开启", hero ? "英雄" : ""));
    ui.skill_item_list.redraw();
  }

  /// Describes what the skill does at that level. row: the row of that level; without it, the text is empty.
  std::string effectAt(const SkillState& state, i64 level, const Found<MagicTypeData>& row) const {
    if (!row) return "";
    const auto line = [](std::string_view title, std::string_view words) {
      return words.empty() ? "" : text("<font color='#b4b08f'>%s</font>%s<br/>", title, words);
    };
    const auto pause = text("%s秒", double(row->cd_ms + row->intone_ms) / 1000);
    const bool isAdvanced = the<LegendSkillController>().getAdvenceLevel(state.id) > 0;
    const auto* advance = isAdvanced ? the<LegendSkillController>().getAdvanceRow(state.id) : nullptr;
    return text("<font color='#d17f2f'>%s</font><font color='#e1e1e1'> LV.%s</font><br/>", state.name(level), level) +
           line("技能冷却：", pause) + line("技能说明：", row->desc) + line("技能效果：", row->getSpecial()) +
           line("进阶效果：", advance ? advance->desc : "");
  }
  /// What the next level does, and what it needs.
  std::string nextLevelOf(const SkillState& state) const {
    std::string next = effectAt(state, state.level + 1, getMagicByLv(state.id, state.level + 1));
    if (hero) next += text("<font color='#b4b08f'>英雄等级：</font>%s", setTextColorExp(state.levelCheck.need, state.levelCheck.met));
    if (state.reqMeridians) next += "<br/>" + setTextColorExp(text("%s阶经脉连锁升级技能", state.reqMeridians), state.hasMeridians);
    return next;
  }
  std::string advanceNeededFor(i64 skill) const {
    const i64 advance = the<LegendSkillController>().getAdvenceLevel(skill) + 1;
    return text("<font align='center' color='#ff0000'>进阶%s之%s可继续升级</font>", LegendSkillConst::SKIll_FRONT_ATTR(advance),
                getMagicByLv(skill)->name);
  }
  void describe(const SkillState& state) {
    const bool canRise = !state.isTop() && state.level < state.limit;
    const bool needsAdvance = !state.isTop() && !canRise;
    ui.top1->setVisible(!state.level);  // says that the skill isn't learnt yet
    ui.descNodes1->setText(state.level ? effectAt(state, state.level, getShownSkill(state.id, state.level)) : "");
    ui.descNodes2->setText(canRise ? nextLevelOf(state) : "");
    ui.img_max->setVisible(state.isTop());
    ui.lab_maxskill->setText(needsAdvance ? advanceNeededFor(state.id) : "");
  }
  void onSkill(const Event::SkillInfoChange& e) {
    refresh();
    if (firstChoice && std::ranges::count(ui.skill_item_list.data(), e.magic_type)) leaveFirstChoice();
  }
  /// Moves on to a skill that can rise now. Only the first change does so, and not if the player has chosen another skill: otherwise each
  /// blow of the hero could take away what the player is reading.
  void leaveFirstChoice() {
    const i64 chosen = *ui.skill_item_list.selected();
    const bool isAnyReady = std::ranges::any_of(ui.skill_item_list.data(), [this](i64 skill) { return canUp(skill); });
    if (std::exchange(firstChoice, 0) == chosen && !canUp(chosen) && isAnyReady) selectReady();
  }
  void onAdvance(const Event::AdvanceLevels&) { refresh(); }
  void onHero(const Event::HeroDataUpdate& e) {
    if (hero && !isUsedUpInFights(e.key)) refresh();
  }
  /// Skills need levels of the player, and the hero's skills also levels of the meridian suit.
  void onFacts(const Event::FactsChange&) {
    const std::pair now(characterOf(OfPlayer).getAllLevel(), myself().told<s2c::meridians_suit_info>().level);
    if (std::exchange(levels, now) != now) refresh();
  }
  void onItems(const Event::UpdateItemEnd& e) {
    if (e.package_type == PACKAGE_TYPE_NORMAL) refresh();
  }
  i64 practicePill() const { return hero ? 60063001 : 60060001; }
  void buyPills() {
    if (areAllAtTop()) return the<TipController>().showTip("技能已全部满级");
    constexpr i64 pillsAtOnce = 9;
    the<TipController>().showQuickBuyTips(practicePill(), pillsAtOnce);
  }
  void showSources() {
    open(Open::GetWayView{.title = "获取途径",
                          .item_type = practicePill(),
                          .ways = skillSources,
                          .beside = {.parent = ui.get_from_des, .offx = 250, .offy = 20}});
  }
};
const View<LegendSkillView, OfPlayer> role;
const View<LegendSkillView, OfHero> hero{{.name = "heroSkillView", .layout = "LegendSkillView"}};

// clang-format off
const TabWindow windows[] = {
    {{.name = "LegendSkillBaseView", .sys_id = {SYS_SKILL}, .red_dot = 100100000}, Frame::Window, "技    能", {
        {"主角", "LegendSkillRoleView", 100101000},
        {"英雄", "LegendSkillHeroView", 100102000, {SYS_HERO}}}},
    {{.name = "LegendSkillRoleView"}, Frame::Tabs, "", {
        {"技 能", "LegendSkillView", 100101100},
        {"进 阶", "SkillAdvenceView", 100101200, {17, 1, 2}},
        {"神 技", "GodskillView", 100101300, {17, 1, 3}},
        {.title = "合 成", .view = "FurnacePropFusion2", .red_dot = 100101400, .sys_id = {17, 1, 4}, .titlePath = "ui/title/bagtitle5.png"},
        {"设 置", "LegendSkillSetView"}}},
    {{.name = "LegendSkillHeroView"}, Frame::Tabs, "", {
        {"技 能", "heroSkillView"}}},
};
// clang-format on
}  // namespace
