/*
 * Sets up the window with the tabs for the battle pet and the holy beasts, and fills the first of
 * them. BattlePet gathers the pet's state into one comparable record, and show() passes it on to
 * the parts for the pet, its level and its attributes. Clicks send requests through the controller
 * or directly, and the page takes its new state from a later record. The countdown of a fallen pet
 * runs beside this and updates its own label and button.
 */
#include "core/data/config.h"
#include "core/ui/format.h"
#include "core/ui/stars.h"
#include "core/ui/tabs.h"
#include "qngame/growth/Pet/PetController.h"
#include "qngame/growth/Pet/view/lines.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/growth/FirstLevelGuide.h"
#include "qngame/shared/growth/TierPicture.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// clang-format off
const TabWindow window{{.name = "PetBaseView", .sys_id = {SYS_PET}, .red_dot = 100020000}, Frame::Window, "战    宠", {
        {"战宠", "PetView", 100021000},
        {"圣兽", "PetShengShouView", 100022000, {}, "圣    兽", nullptr, "ui/title/PetShengShouView.png"}}};
// clang-format on

/// What the page shows of the battle pet.
struct BattlePet {
  Step step;  // the step to its next level
  i64 type;
  i64 palsy;       // its chance to stun, in hundredths of a percent
  i64 mode;        // a PetAttackMode
  i64 restsUntil;  // the server time at which a fallen pet can fight again
  i64 life;        // its life in a fight
  bool isOut;      // whether it is in a fight
  bool comesBack;  // whether it returns to the fight by itself after its rest
  std::vector<GodSkillState> skills;
  PetFacts::Gains gains;

  // Reads at once what the page compares and draws. A value that the page shows but this record
  // lacks would not cause a redraw when it changes.
  explicit BattlePet(const PlayerFacts& who) {
    const PetFacts pets(who);
    step = pets.getNextLevel();
    type = pets.getCurNormalPetType();
    // This chance and the gains below both include the holy beasts, so they belong together.
    // PetAttrDetail uses the same two for its sum.
    palsy = pets.getPetAllPlasyRate();
    mode = pets.getAttMode();
    restsUntil = pets.getPetRebornCD();
    isOut = pets.petIsInFight();
    comesBack = pets.getPetInfo().reborn_fight;
    skills = pets.getGodSkills();
    gains = pets.getThePetAttrIncludePetAndShengShou();
    // Depends on the player's maximum life, so the record also changes when that does.
    life = i64(pets.getLifeInFight(double(who.character(OfPlayer).getAttr(ROLEATTRIB_MAX_HP))));
  }
  bool operator==(const BattlePet&) const = default;
};

/// The page of the battle pet.
class PetView : public FactsView<BattlePet> {
  struct Skill {
    W self, skill_icon;
  };
  struct Mode {
    W self, imgSelected;
  };
  struct {
    W petName, petModel, labFightCD, btnFight, autoCheck, imgPetJie, xxBG, reqStr, btnLevelUp, attrText_1, attrText_2, lifeInFight, fightBG,
        guide_layer, act_btn, btnAttrDetail, btnSkills;
    Mode btnAttackType1, btnAttackType2;
    RowList<Skill, GodSkillState> skill_act_list;
  } ui = bound();
  PetController& pets = the<PetController>();
  FirstLevelGuide guide;

 public:
  PetView() {
    using Me = PetView;
    onClick<&Me::raise>(ui.btnLevelUp);
    // This is the button for the first level. It shares raise() because the message is the same at
    // level 0 and above.
    onClick<&Me::raise>(ui.act_btn);
    onClick<&Me::sendOutOrBack>(ui.btnFight);
    onClick<&Me::switchReturn>(ui.autoCheck);
    ui.btnAttrDetail->clicked = [] { the<ViewManager>().open("PetAttrDetail"); };
    ui.btnSkills->clicked = [] { TransportUtil::go(SYS_PET, 3, 1); };
    // Each button carries its attack mode in its own parameter aMode, read once here. showPet()
    // marks the second button for PET_DEFENDS, so its aMode has to be that mode.
    for (auto& button : {ui.btnAttackType1, ui.btnAttackType2})
      button.self->clicked = [this, mode = button.self->getIntParam("aMode")] { pets.change_hero_mode(mode); };
    ui.skill_act_list.onDraw([](Skill& row, const GodSkillState& skill) {
      const auto& known = nth(PetConst::PET_GOD_SKILL_INDEX, skill.index);
      row.skill_icon->setPictureName(std::string(known.picture));
      row.skill_icon->setText(std::string(getSkillData(known.skill)->name));
      row.skill_icon->grey = !skill.active;
      row.self->flash(skill.offered);
    });
    ui.skill_act_list.onClick([](const GodSkillState& skill) { open(Open::PetBigGiftTipView{skill.index}); });
    if (!pets.hasWeekCard()) send<c2s::C2S_PET_REBORN_FIGHT>(false);  // without a week card, a fallen pet can't return by itself
  }
  void onClose() override {
    guide.end();
    if (!guide.hasGuided()) return;
    ask(Ask::startToDoTask{});  // the guide made the player pause
    // The popup says that the pet comes along and attacks, so it is left out if the pet isn't in a
    // fight or is set to defend.
    const bool isPetBeside = pets.petIsInFight() && shown().mode != PET_DEFENDS;
    if (isPetBeside) the<ViewManager>().open("guide_pet_skill");
  }

 private:
  void show(const BattlePet& now) override {
    showPet(now);
    showLevel(now);
    showGains(now);
  }
  void showPet(const BattlePet& now) {
    const auto type = getPetType(now.type);
    ui.skill_act_list.show(now.skills);
    ui.petName->setPictureName(text("pet_type_name_1_%s.png", now.type));
    ui.petName->setText(std::string(type->name));
    addModelInWidget(ui.petModel, type->look);
    ui.btnFight->setText(now.isOut ? "召  回" : "出  战");
    ui.btnFight->lettering = now.isOut ? "pet_att_state_2_2.png" : "pet_att_state_2_1.png";
    showRest(double(now.restsUntil));
    ui.btnFight->grey = !now.step.level;
    ui.btnAttackType1.imgSelected->setVisible(now.mode != PET_DEFENDS);
    ui.btnAttackType2.imgSelected->setVisible(now.mode == PET_DEFENDS);
    ui.autoCheck->checked = now.comesBack;
  }
  // Passes itself on as the callback of the countdown, so that the label disappears and the button
  // works again without a new record. Each call asks the controller whether the pet still rests,
  // and end serves just for the countdown.
  void showRest(double end) {
    const bool isResting = pets.isPetRebornInCD();
    ui.labFightCD->setVisible(isResting);
    ui.btnFight->setEnabled(!isResting);
    if (isResting) setItemRefreshTime(ui.labFightCD, end, "%s秒后可出战", [this, end] { showRest(end); });
  }
  void showLevel(const BattlePet& now) {
    // One level number holds both parts: the tier picks the picture, and the star says how many
    // stars are lit.
    const auto [tier, star] = getLvstr(now.step.level);
    guide.show(NoviceConst::guide_Pet, now.step, ui.guide_layer);
    showTier(ui.imgPetJie, tier);
    updataXingXing(ui.xxBG,
                   {.lit = star, .litPicture = "pet_star.png", .unlitPicture = "pet_star_a.png", .raisedEffect = 79459, .side = 36});
    ui.btnLevelUp->setVisible(now.step.level > 0);  // the first level has a button of its own
    ui.btnLevelUp->setText(now.step.top ? "已满级" : "升  级");
    ui.btnLevelUp->setEnabled(!now.step.top);
    ui.btnLevelUp->flash(pets.getThePetCanUpLv());
    ui.reqStr->setText(now.step.top ? "" : demandsOf(now.step));
  }
  // Leaves out a demand whose need is 0: a step that costs 100 gold and asks for no player level
  // lists the gold alone.
  static std::string demandsOf(const Step& step) {
    std::string demands;
    if (step.price().need)
      demands += text("<font color='#c8af97'>消耗元宝:</font><img src ='common_gold.png'  valign = center></img>%s     ",
                      step.price().text({.number = getFormatNum}));
    if (step.levelAsked().need) demands += text("<font color='#c8af97'>主角等级:</font>%s", step.levelAsked().text({.own = true}));
    return text("<font align=center>%s</font>", demands);
  }
  void showGains(const BattlePet& now) {
    constexpr std::string_view grey = "#6c6c6c";
    ui.attrText_2->setText(now.gains.owner.empty() ? text("<font color='%s'>尚未激活</font>", grey) : ownerText(now.gains.owner));
    // At level 0 the line with the chance stays on the page, but in grey.
    ui.attrText_1->setText(petText(now.gains.pet, now.step.level ? palsyLine(now.palsy) : palsyLine(now.palsy, grey, grey)));
    ui.lifeInFight->setText(now.life ? text("出战生命：%s", now.life) : "");
    // Counts the attributes for the player. Those of the pet itself are left out.
    ui.fightBG->own<widgetFightValue>().updateFight({.attrIds = now.gains.owner});
  }

  void raise() {
    send<c2s::up_pet_level>();  // the server answers with the reason why it can't rise
    // Both buttons rest, so that a second click can't send another request before the answer. The
    // level is read afresh from the player, and the model shines if it has changed. After a
    // refusal the level is the same, so nothing shines.
    restUntilAnswer({ui.btnLevelUp, ui.act_btn}, ifChanges([] { return BattlePet(myself()).step.level; }, [this] { shine(ui.petModel); }));
  }
  void sendOutOrBack() {
    constexpr i64 back = 0, out = 1;
    // Decides by the record on the page, from which the button also got its text, so a click does
    // what the text says.
    pets.sendPetDo(shown().isOut ? back : out);
    restUntilAnswer({ui.btnFight});
  }
  /// Turns on or off whether a fallen pet returns to the fight by itself. Only players with a week card can turn it on.
  void switchReturn() {
    // The box has already switched when this runs, so checked is what the player wants. Turning it
    // off is sent with or without a week card.
    const bool on = ui.autoCheck->checked;
    if (!on || pets.hasWeekCard()) return send<c2s::C2S_PET_REBORN_FIGHT>(on);
    // Nothing has been sent in this case, so the tick must go, or the page would claim a setting
    // that the player doesn't have.
    ui.autoCheck->checked = false;
    the<TipController>().showConfirm(
        this, {.text = "<font align=center>开通<font color='#00ff00'>周卡特权</font>，战宠死亡后自动出战！<br/>是否前往开通？</font>",
               .onFirst = [] { TransportUtil::go(SYS_VIP, 3); }});
  }
};
// The first tab of the window above refers to this view by its class name as text, so rename both
// together.
const View<PetView> view;
}  // namespace
