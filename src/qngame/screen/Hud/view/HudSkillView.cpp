#include <cmath>

#include "core/run/game.h"
#include "core/ui/view.h"
#include "platform/os/device.h"
#include "platform/widget/screen.h"
#include "qngame/growth/LegendSkill/LegendSkillController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/AI/AllMapHunter.h"
#include "qngame/world/AI/SkillChoice.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/SkillController.h"

namespace {
/// The player's skills on the bar, the button for a plain blow, and the button for auto-battle.
class HudSkillView : public BaseView {
  struct Slot {
    W self, icon, tag, cd;
  };
  using Line = RowList<Slot, SkillSlot>;
  struct {
    Line skills, moreSkills;  // the first six, and all others above them
    W btnAttack, btnAuto, btnSummon, guaJi, guaJiText, anger;
  } ui = bound();
  std::array<Line*, 2> lines() { return {&ui.skills, &ui.moreSkills}; }
  Timer clock = every(0.1, [this] {
    for (auto* line : lines()) line->redraw();
    showAnger();
    strikeOn();
  });
  Timer held;                        // explains the skill on which the finger stays
  double lastVainBlow = 0;           // game time when the player last tried to strike without an enemy in sight
  std::optional<double> spaceSince;  // game time since when the space bar has been held

 public:
  HudSkillView() {
    listen<&HudSkillView::onBar, &HudSkillView::onHud, &HudSkillView::onAI, &HudSkillView::onKeyDown, &HudSkillView::onKeyUp>();
    for (auto* line : lines()) {
      line->onDraw([this](Slot& slot, const SkillSlot& thing) {
        draw(slot, thing);
        const i64 skill = thing.type == SKILL_BOX ? thing.id : 0;  // 0: the slot holds an item
        slot.self->touched = [this, skill](const Touch& touch) { explainIfHeld(skill, touch); };
      });
      line->onClick([](const SkillSlot& thing) {
        if (thing.type == SKILL_BOX)
          use(thing.id);
        else
          useItem(thing.id);
      });
    }
    onClick<&HudSkillView::attack>(ui.btnAttack);
    onClick<&HudSkillView::switchAuto>(ui.btnAuto);
    onClick<&HudSkillView::switchSummon>(ui.btnSummon);
    ui.guaJi->loop(EFFECT_ID_99951);
  }
  Widget* buttonOf(i64 index) {
    const auto skills = contents();
    return isShow() && hasPlace(skills, index) ? buttonOf(nth(skills, index)) : nullptr;
  }
  void updateView() {
    constexpr size_t firstLine = 6;
    auto skills = contents();
    const auto others = skills.begin() + i64(std::min(firstLine, skills.size()));
    ui.moreSkills.show({others, skills.end()});
    ui.moreSkills->setVisible(others != skills.end());  // an empty line would swallow touches of the map
    skills.erase(others, skills.end());
    ui.skills.show(std::move(skills));
    showBattle();
    showAnger();
  }

 private:
  static std::vector<SkillSlot> contents() {  // what stands on the bar, in its order
    std::vector<SkillSlot> skills;
    for (auto& [slot, thing] : the<SkillController>().getShrotCutList())
      if (thing.type == BAG_BOX || !table<MagicTypeData>().group(thing.id).empty()) skills.push_back(thing);
    return skills;
  }
  Widget* buttonOf(const SkillSlot& thing) {
    Widget* const button = ui.skills.rowOf(thing);
    return button ? button : ui.moreSkills.rowOf(thing);
  }
  static i64 advanceOf(i64 skill) { return the<LegendSkillController>().getAdvenceLevel(skill); }
  static void draw(Slot& slot, const SkillSlot& thing) {
    if (thing.type == BAG_BOX) {
      const i64 held = the<BagController>().getItemCount(thing.id);
      slot.icon->setPictureName(getItemIcon(thing.id));
      slot.icon->opacity = held ? 1.f : 0.4f;
      showMark(slot.tag, {});
      return slot.cd->setText(std::to_string(held));
    }
    slot.icon->setPictureName(std::string(getSkillData(thing.id)->icon));
    showMark(slot.tag, LegendSkillConst::markOfAdvance(advanceOf(thing.id)));
    const auto known = the<SkillController>().getSkillInfo(thing.id);
    const double left = known ? known->readyAt - gameTime() : 0;
    slot.icon->opacity = left > 0 ? 0.4f : 1.f;
    slot.cd->setText(left > 0 ? text("%s", i64(std::ceil(left))) : "");
  }
  /// Anger grows with each blow. When it is full, the player and the hero strike the next blow together.
  void showAnger() {
    constexpr i64 full = 100;
    const i64 anger = std::min(the<MainPlayData>().anger, full);
    ui.anger->setVisible(SkillChoice::isLegendSkillAvailable());
    ui.anger->setProgress(double(anger), double(full));
    ui.anger->setText(anger < full ? text("怒气 %s", anger) : "怒气已满");
  }
  /// Explains a skill when the finger stays on it.
  void explainIfHeld(i64 skill, const Touch& touch) {
    constexpr double patience = 0.5;
    constexpr float slack = 8;
    const Widget* const button = buttonOf({SKILL_BOX, skill});
    const auto isOnButton = [&] { return Rect{0, 0, button->width, button->height}.grown(slack).has(touch.x, touch.y); };
    if (touch.phase == Touch::Moved && button && isOnButton()) return;
    held.stop();
    const auto known = the<SkillController>().getSkillInfo(skill);
    if (touch.phase == Touch::Began && known)
      held = after(patience, [skill, level = known->level] {
        the<TipController>().showSkillTip(skill, level, LegendSkillConst::nameAt(skill, advanceOf(skill)));
      });
  }
  /// A skill that needs no enemy is cast at once, even during auto-battle. A touch during a blow takes effect after the blow.
  static void use(i64 skill) {
    constexpr double untilNextEnemy = 10;
    const auto known = the<SkillController>().getSkillInfo(skill);
    const auto* me = the<SceneController>().getMainPlayerSo();
    const bool needsEnemy = !isCastOnSelf(skill);
    if (!known || !me) return;
    if (needsEnemy && !the<AIController>().isNoAI()) return the<SkillChoice>().setNextSkillId(skill, untilNextEnemy);
    if (known->getIsCd()) return;
    if (me->isAttState()) return the<SceneController>().addMainCommandFunc([skill] { use(skill); });
    const i64 target = needsEnemy ? getTarget() : 0;
    if (needsEnemy && !target) return the<TipController>().showTip("附近没有可攻击的目标");
    the<SceneController>().playerSkillAttack(skill, target);
  }
  static i64 getTarget() {
    const auto& targets = the<TargetController>();
    const i64 chosen = the<SceneController>().getMainPlayerTargetId();
    if (targets.checkIsTargetIdCanAttack(chosen)) return chosen;
    const i64 monster = targets.getNearestMonster();
    return monster ? monster : targets.getNearestMirror();
  }
  static void useItem(i64 type) {
    const auto held = the<BagController>().getItemDataByTypeId(type);
    if (held.empty()) return the<TipController>().showQuickBuyTips(type, 1);
    the<BagController>().useItem(held.front());
  }
  /// Strikes as long as the player taps the button or holds it. A plain blow has no waiting time. When the anger is full, the player
  /// strikes together with the hero, but only once: a second tap may come before the server has taken the anger.
  void attack() {
    if (isRepeatedInVain()) return;
    auto& skills = the<SkillController>();
    const i64 combined = getTheLegendSkillId();
    const i64 plain = firstSkillOf(the<MainPlayData>().job);
    if (SkillChoice::canUseLegendSkill() && !skills.getSkillInfo(combined)->getIsCd()) return use(combined);
    skills.setCd(plain, 0);
    use(plain);
  }
  /// A held button tries to strike several times a second. While nobody is there, only the first try goes on to use(), which says so.
  bool isRepeatedInVain() {
    constexpr double pause = 1;  // after so many seconds without a try, the next one counts as the first
    const bool hasNobodyToStrike = the<AIController>().isNoAI() && !getTarget();
    return hasNobodyToStrike && std::exchange(lastVainBlow, gameTime()) + pause > gameTime();
  }
  /// Whether keys reach the bar: windows take them, but a popup at the side doesn't.
  bool hearsKeys() {
    if (the<Device>().isPhone() || !isShow() || !root().visible) return false;
    const auto& views = the<ViewManager>();
    const BaseView* const front = views.getFrontWindow();
    if (!front) return true;
    const bool isModalOrWindow = !front->getRow().isPopup() || front->getRow().isModal();
    if (isModalOrWindow) return false;
    const bool isBarCovered = views.isWindowOpen(root().getWorldRect());  // by a window behind the popup
    return !isBarCovered;
  }
  /// On a desktop, the digits cast the skills on the bar. The space bar strikes, and goes on while it is held.
  void onKeyDown(const Event::KeyPressed& e) {
    if (e.key == ' ') spaceSince = gameTime();
    Widget* const button = e.key == ' ' ? &*ui.btnAttack : buttonOf(e.key - '0');
    if (button && hearsKeys()) (void)the<Screen>().click(*button);
  }
  void onKeyUp(const Event::KeyReleased& e) {
    if (e.key == ' ') spaceSince.reset();
  }
  /// Strikes again and again while the space bar is held.
  void strikeOn() {
    constexpr double patience = 0.5;
    if (spaceSince && *spaceSince + patience < gameTime() && hearsKeys()) attack();
  }
  static void fight() { the<AIController>().setAIState(AI_STATA_KILLLMONSTER); }
  static bool isInTown() { return the<MainPlayData>().mapId == mainTown; }
  /// Whether there is nobody to fight, as in the town, or in a land whose boss has fallen.
  static bool isPeaceful() {
    return (isInTown() || myself().told<s2c::fight_state>().isOver) && !the<TargetController>().getNearestMonster();
  }
  /// Whether auto-battle is on. In a peaceful place, where it only waits, it counts as off.
  static bool isAutoBattleOn() { return !the<AIController>().isNoAI() && (the<HudController>().battle().guaJi || !isPeaceful()); }
  void switchAuto() {
    if (isAutoBattleOn()) {
      the<AIController>().setAIState(AI_STATA_NONE);
      the<SceneController>().clearMove();
    } else if (isInTown() || isPeaceful()) {
      offerToHunt();
    } else {
      fight();
    }
  }
  /// Asks whether to go hunting, since there are few monsters here, or none. The player may also stay: festivals bring bosses to the town.
  static void offerToHunt() {
    const auto field = getScene(myField()->mapid);
    const std::string_view here = isInTown() ? "城里" : "这里";
    const std::string_view noneOrFew = isPeaceful() ? "没有" : "少有";
    const auto stay = [] {
      fight();
      the<AIController>().stayHere();
    };
    const std::string there = Color::getOrangeTxt(std::string(field->name));
    the<TipController>().showConfirmHere({.text = text("%s%s怪物，前往%s打怪吗？", here, noneOrFew, there),
                                          .onFirst = goHunting,
                                          .onSecond = stay,
                                          .firstText = "前  往",
                                          .secondText = text("留在%s", here)});
  }
  void onAI(const Event::AIStateChange&) { showBattle(); }
  void onBar(const Event::ShortCutsInfo&) { updateView(); }
  void onHud(const Event::HudChange&) {
    root().setVisible(isShow() && !the<HudController>().getOpenState());  // the unfolded menu covers the skills
    showBattle();
  }
  void showBattle() {
    const bool fightsNow = the<HudController>().battle().guaJi;
    const bool waitsForEnemies = !fightsNow && isHunt(the<AIController>().getAIStata()) && isAutoBattleOn();
    ui.guaJi->setVisible(fightsNow || waitsForEnemies);
    ui.guaJiText->setText(fightsNow ? "自动战斗中" : "等待敌人");
    ui.btnAuto->setText(isAutoBattleOn() ? "停止" : "挂机");
    const auto& skills = the<SkillController>();
    ui.btnSummon->setVisible(skills.getSkillInfo(MAGICPRIST_ZHSS) || skills.getSkillInfo(MAGA_YUELING));
    ui.btnSummon->setText(SkillChoice::isCanAutoZH() ? "自动召唤：开" : "自动召唤：关");
  }
  void switchSummon() { the<HudController>().setSummonState(SkillChoice::isCanAutoZH() ? SUMMON_STATE_SLEEP : SUMMON_STATE_FIGHT); }
};
const View<HudSkillView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};

struct Buttons {
  Buttons() { replies<&Buttons::getSkillBtnPos>(this); }
  /// Returns the skill's button itself, not its position.
  Widget* getSkillBtnPos(const Ask::getSkillBtnPos& q) {
    auto* bar = openView<HudSkillView>();
    return bar ? bar->buttonOf(q.index) : nullptr;
  }
};
const Service<Buttons> buttons{Life::Game, 210};
}  // namespace
