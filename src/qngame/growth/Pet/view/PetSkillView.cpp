/*
 * Lists the god skills of the battle pet and shows the chosen one with its effect, the item it
 * needs and a demonstration. select() ties these together: it settles on a valid index, redraws
 * the page and then starts the demonstration. show() draws from the record and from index, which
 * is the page's own state and no part of the record. Hiding the page stops the demonstration.
 */
#include "core/ui/format.h"
#include "qngame/growth/Pet/PetDemo.h"
#include "qngame/growth/Pet/Pets.h"
#include "qngame/growth/Pet/messages.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
constexpr bool anew = true;  // refresh(anew) draws the page even if its record is still the same

struct GodSkills {
  std::vector<GodSkillState> all;
  explicit GodSkills(const PlayerFacts& who) : all(PetFacts(who).getGodSkills()) {}
  // The result points into all, so it must not outlive this record. It is null if no skill has the
  // index.
  Found<GodSkillState> find(i64 index) const {
    const auto at = std::ranges::find(all, index, &GodSkillState::index);
    return at == all.end() ? nullptr : &*at;
  }
  bool operator==(const GodSkills&) const = default;
};

/// The god skills of the battle pet, each demonstrated on a stage.
class PetSkillView : public FactsView<GodSkills> {
  struct Row {
    W self, skill_icon, skill_name, select;
  };
  struct {
    W skill_icon, skill_name, skill_des_1, costItem, itemReq, btnLearn, fightContainer, showDamage, skillTitle;
    RowList<Row, GodSkillState> skillList;
  } ui = bound();
  // Must stay below ui, since members are initialized in the order of their declaration and this
  // one takes widgets from ui.
  PetDemo demo{PetDemoStages::skills, ui.fightContainer, ui.showDamage, ui.skillTitle};
  i64 index = 1;

 public:
  PetSkillView() {
    onClick<&PetSkillView::learn>(ui.btnLearn);
    ui.skillList.onClick([this](const GodSkillState& skill) {
      if (skill.index != index) select(skill.index);  // otherwise its demonstration would begin anew
    });
    ui.skillList.onDraw([this](Row& row, const GodSkillState& state) {
      drawSkill(row.skill_icon, row.skill_name, state);
      row.self->redDot = state.offered;
      row.select->setVisible(state.index == index);
    });
  }
  void jump(std::span<const i64> path) override {
    if (!path.empty()) select(path[0]);
  }
  void onShow() override { select(1); }
  void onHide() override { demo.stop(); }

 private:
  static const GodSkill& skillAt(i64 index) { return nth(PetConst::PET_GOD_SKILL_INDEX, index); }
  static void drawSkill(W icon, W name, const GodSkillState& state) {
    const auto skill = getSkillData(skillAt(state.index).skill);
    icon->setPictureName(std::string(skill->icon));
    icon->grey = !state.active;
    name->setText(std::string(skill->name));
  }
  // Falls back to the first known skill if the wanted one is missing: with skills 1 to 4, a wanted
  // 9 selects 1.
  void select(i64 wanted) {
    const GodSkills known(myself());
    if (known.all.empty()) return;
    index = known.find(wanted) ? wanted : known.all.front().index;
    // A new index leaves the record equal to the last one, so a plain refresh would keep the old
    // choice on the page.
    refresh(anew);
    demo.play(skillAt(index).skill);
  }
  void show(const GodSkills& now) override {
    constexpr i64 guard = 1000203;  // the page writes the number in this skill's text in green
    ui.skillList.show(now.all);
    if (!now.find(index)) return;
    const GodSkillState& state = *now.find(index);
    const auto& skill = skillAt(index);
    drawSkill(ui.skill_icon, ui.skill_name, state);
    ui.skill_des_1->setText(text("<font color=#b9995a>特技效果:%s</font>", skill.skill == guard
                                                                               ? "战宠受到的伤害减免<font color=#09c300>50%</font>！"
                                                                               : std::string(getSkillData(skill.skill)->desc)));
    const bool held = myself().owned(skill.req_item_type) > 0;
    addGloabItemToNode(ui.costItem, {.item_type = skill.req_item_type});
    ui.itemReq->setText(
        state.active ? "" : text("<font align=center>需要:%s</font>", setTextColorExp(getItemName(skill.req_item_type) + "*1", held)));
    // The button stays enabled without the item, and a click then calls learn() as well. Once the
    // skill is active, the button is disabled.
    ui.btnLearn->setText(state.active ? "已学习" : held ? "激活" : "前往获取");
    ui.btnLearn->setEnabled(!state.active);
    ui.btnLearn->flash(state.offered);
  }
  // Asks with the skill's id from the table, not with its index in the list.
  void learn() { ask(Ask::learnGodSkill{skillAt(index).skill}); }
};
// PetView's button for the skills goes to these same two numbers, so change them together.
const View<PetSkillView> view{{.style = Style::Modal, .sys_id = {SYS_PET, 3}}};
}  // namespace
