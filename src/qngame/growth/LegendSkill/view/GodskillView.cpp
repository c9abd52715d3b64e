/*
 * Lists the god skills of the player's job and shows the chosen one's effects, price and button.
 * The page is built on GrowthPage, which keeps the choice; show() fills the page from the current
 * steps, and raise() only sends a request and changes nothing on the page itself. Between two
 * calls of show(), the page remembers the skill on its stage and that skill's level, and so
 * notices when a request has succeeded.
 */
#include "qngame/growth/LegendSkill/LegendSkillController.h"
#include "qngame/growth/LegendSkill/SkillSteps.h"
#include "qngame/growth/LegendSkill/view/ListedSkill.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/SkillShow.h"
#include "qngame/world/Skill/SkillConsts.h"

namespace {
/// The page of god skills, which are learned from books and then raised.
class GodskillView : public GrowthPage<GodSkills> {
  struct {
    W plane, lab_skillName, currentTitle, current, nextTitle, next, reqItem, uplevelBtn, img_max, get_from_des;
    RowList<ListedSkill, Step> skill_item_list;
  } ui = bound();

 public:
  GodskillView() {
    using Me = GodskillView;
    raisesBy(ui.uplevelBtn);
    on<Event::SkillInfoChange, MAGIC_SHENLI, &Me::castShield>();
    letButtonsShowSources(ui.get_from_des, ui.reqItem);
    ui.skill_item_list.onClick([this](const Step& step) { choose(step.place); });
    ui.skill_item_list.onDraw([this](ListedSkill& row, const Step& step) { draw(row, step); });
  }

 private:
  void draw(ListedSkill& row, const Step& step) {
    row.skill_pro->setVisible(false);
    row.self->redDot = step.isReady();
    row.select->setVisible(step.place == getStep().place);
    const bool isCombo = step.place == shown().combo;
    const auto name = LegendSkillConst::nameInLists(step.place, step.level);
    row.self->child("skill_lv").setText(isCombo ? "" : text("%s级", step.level));
    // The combined skill shows neither level nor status and has no switch, so its row is finished
    // here.
    if (isCombo) {
      drawSkill(row, step.place, step.level, std::string(name), "");
      showMark(row.tag, {"skill_hj.png", "合击"});
      return row.switch_btn->setVisible(false);
    }
    drawSkill(row, step.place, step.level, withLevel(name, step), statusOf(step));
    showMark(row.tag, {"skill_active.png", "主动"});  // there are no passive ones
    drawSkillSwitch(row, step.place, step.level > 0, [this, skill = step.place] { choose(skill); });
  }
  static std::string withLevel(std::string_view name, const Step& step) {
    return text("%s <font color='#e1e1e1'>LV.%s</font>", name, step.level);
  }
  // The first reason that applies wins: the highest level, then not learned, then the player's
  // level. A skill that lacks only items gets no text, as its price stands below the list.
  static std::string statusOf(const Step& step) {
    if (step.top) return "<font color='#17920b'>已满级</font>";
    if (!step.level) return "<font color='#d10404'>未学习</font>";
    const auto& level = step.levelAsked();
    return level.met() ? "" : text("需要角色等级达到%s", level.levelText);
  }
  void show(const GodSkills& now, const Step& step) override {
    ui.skill_item_list.show(now.steps);
    const bool isCombo = step.place == now.combo;
    if (isCombo)
      describeCombo(step);
    else
      describe(step);
    ui.reqItem->setText(step.cost().need ? "需要道具：" + textOfItem(step.cost()) : "");
    ui.uplevelBtn->setText(step.level ? "升  级" : "学  习");
    ui.uplevelBtn->setVisible(!step.top);
    ui.img_max->setVisible(step.top && !isCombo);
    // For the combined skill this title holds the name of the pair, so it stays even at the
    // highest level.
    ui.nextTitle->setVisible(!step.top || isCombo);
    // Levels are compared only while the same skill is shown. Going from one skill at level 1 to
    // another at level 5 is no rise; the same skill going from 1 to 2 is.
    const bool hasRisen = performed == step.place && step.level > levelBefore;
    // Stored before moveOn(), so that a redraw caused by it wouldn't take the same rise for a new
    // one.
    levelBefore = step.level;
    // Stays with a skill that can rise again at once, so that the player can go on pressing the
    // button.
    if (hasRisen && !step.isReady()) moveOn();
    // The demonstration starts only when another skill is shown. Other redraws would otherwise
    // start it again.
    if (performed == step.place) return;
    performed = step.place;
    ui.plane->own<SkillShow>().show(step.place);
  }
  void describe(const Step& step) {
    ui.currentTitle->setText("当前效果：");
    ui.nextTitle->setText("下级效果：");
    ui.lab_skillName->setText(withLevel(nameOf(step), step));
    ui.current->setText(step.level ? effectOf(getShownSkill(step.place, step.level)) : "<font color='#ff0000'>未学习</font>");
    // For a skill not yet learned this is the effect of level 1, as its level is 0.
    ui.next->setText(step.top ? "" : effectOf(getMagicByLv(step.place, step.level + 1)));
  }
  void describeCombo(const Step& step) {
    const auto pair = LegendSkillConst::LEGNED_HJ_DES(the<MainPlayData>().job, the<MainHeroData>().job);
    ui.currentTitle->setText("技能说明：");
    ui.nextTitle->setText(pair.name);
    ui.lab_skillName->setText(std::string(nameOf(step)));
    const auto row = getShownSkill(step.place, step.level);
    const auto special = row->getSpecial();
    ui.current->setText(std::string(row->desc) + (special.empty() ? "" : text("<br/>技能效果：%s", special)));
    ui.next->setText(std::string(pair.des));
  }
  static std::string_view nameOf(const Step& step) { return getShownSkill(step.place, step.level)->name; }
  // Gives an empty text if the tables have no such row.
  static std::string effectOf(const Found<MagicTypeData>& row) { return row ? text("%s%s", row->desc, row->getSpecial()) : ""; }
  /// Uses the skill's book to learn it. Requests the next level of a skill that is known already or needs no book.
  void raise(const Step& step) override {
    if (!step.level) {
      const auto books = the<BagController>().getItemDataByTypeId(step.cost().itemtype);
      constexpr i64 num = 0, param = 0;  // a book needs neither
      if (!books.empty()) return send<c2s::use_item>(books.front().item_id, num, param);
    }
    // The server accepts only the level after the present one: a skill at level 3 must ask for 4.
    // Without a book in the bag, an unlearned skill asks for level 1 here and leaves the refusal
    // to the server.
    send<c2s::learn_magic>(step.place, step.level + 1);
  }
  /// Casts the shield that was just learned or raised, as a demonstration.
  void castShield() {
    constexpr i64 noTarget = 0;
    const auto cast = [] { the<SceneController>().playerSkillAttack(MAGIC_SHENLI, noTarget); };
    // Null while the scene has no main player; then nothing is cast.
    const auto* me = the<SceneController>().getMainPlayerSo();
    if (me && me->isAttState())
      the<SceneController>().addMainCommandFunc(cast);  // after the present blow
    else if (me)
      cast();
  }
  i64 performed = 0;    // the skill that the stage shows
  i64 levelBefore = 0;  // its level when the page was last drawn
};
const GrowthPages<GodskillView> pages;
}  // namespace
