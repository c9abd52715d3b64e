#include <cmath>

#include "core/ui/format.h"
#include "core/ui/gamescene.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/RisingWords.h"
#include "qngame/world/Scene/view/SceneNames.h"
#include "qngame/world/Scene/view/SeenMap.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"

namespace {
using Place = Brush::Place;

/// Shows the effects of fights: flying spells, great moments such as a new level, and rising words for damage and gains.
class BattleEffects : public Owner {
 public:
  BattleEffects() {
    using Me = BattleEffects;
    listen<&Me::onMap, &Me::onFrame, &Me::onHurt, &Me::onSpeech, &Me::onDropRemoved, &Me::onPlayer, &Me::onKilled, &Me::onRevived>();
    auto& scene = the<GameScene>();
    scene.layer(GameScene::FrontEffects).paint = [this](Brush& b) {
      the<SpellsUnderway>().draw(b, SpellSide::InFront);
      for (auto& m : moments)
        if (m.age >= 0) shine(b, m.at, m.light.with(std::sin(3.14 * m.age / m.life)));
    };
    scene.layer(GameScene::Words).paint = [this](Brush& b) { words.draw(b); };
  }

 private:
  struct Moment {  // an actor gains a level or rises from the dead, or a boss falls
    i64 who;
    Place at;
    Colour light;
    double age = 0, life = 1.3;  // seconds; age: below 0 the light can't be seen yet
  };
  static bool isMine(Found<ActorVo> who) { return who && (who->isMainPlayerType() || who->isMine()); }
  void shineOn(i64 id, Colour light, double delay = 0) {
    if (const auto who = the<SceneController>().getActorVo(id))
      moments.push_back({.who = id, .at = footOf(*who), .light = light, .age = -delay});
  }
  void onMap(const Event::MapChange&) {
    moments.clear();
    words.clear();
  }
  void onFrame(const Event::SceneFrame& e) {
    for (auto& m : moments) m.age += e.delta;
    std::erase_if(moments, [](auto& m) { return m.age > m.life; });
    for (auto& m : moments)
      if (const auto who = the<SceneController>().getActorVo(m.who)) m.at = footOf(*who);
    words.pass(e.delta);
  }
  /// Shows only the blows that concern the player, since a war has too many others.
  void onHurt(const Event::Hurt& e) {
    auto& scene = the<SceneController>();
    const auto victim = scene.getActorVo(e.role_id);
    const auto attacker = scene.getActorVo(e.attacker);
    const bool isLoss = isMine(victim);
    if (!victim || !(isLoss || isMine(attacker))) return;
    if (e.type == DAMAGE_HEAL) {
      constexpr i64 worthShowing = 10;  // a tenth of the whole life; less can be seen at the life bar
      constexpr Colour healed = rgb(0x7be36a);
      if (-e.damage * worthShowing >= victim->getMaxHp()) words.showDamage(*victim, {"+" + getFormatNum2(-e.damage), healed}, 0);
      return;
    }
    const bool isByPlayer = attacker && attacker->isMainPlayerType();
    words.showDamage(*victim, wordsOf(e, isLoss, isByPlayer), the<SpellsUnderway>().secondsToStrike(e.attacker, e.role_id));
  }
  /// isLoss: whether the blow has hit the player, the hero or a summon of theirs.
  static RisingWords::Writing wordsOf(const Event::Hurt& blow, bool isLoss, bool isByPlayer) {
    if (blow.type == DAMAGE_MISS) return {"闪避", Skin::dim, 18};
    const bool isCritical = blow.type == DAMAGE_CRIT;
    const int usualSize = isLoss || isByPlayer ? 21 : 17;
    const int size = isCritical ? 30 : usualSize;
    const std::string damage = getFormatNum2(blow.damage);
    if (isLoss) return {"-" + damage, rgb(0xff6a55), size};
    if (isCritical) return {damage, rgb(0xffb02e), size};
    return {damage, isByPlayer ? Skin::paper : rgb(0xbfd4e6), size};
  }
  void onSpeech(const Event::Speech& e) {
    constexpr double timeToRead = 3;
    if (const auto who = the<SceneController>().getActorVo(e.role_id)) words.say(*who, {e.words, Skin::gold, 22}, timeToRead);
  }
  void onDropRemoved(const Event::DropRemoved& e) {
    if (e.taker != the<MainPlayData>().playerId) return;
    if (judge_is_equip(e.item_type)) return;  // equipment is shown among the gains instead
    the<Gains>().hideGain({e.item_type, e.count});
    const auto me = the<SceneController>().getActorVo(e.taker);
    if (!me) return;
    const auto name = getItemName(e.item_type);
    const double untilMonsterHasFallen = the<SpellsUnderway>().fallEndsIn();  // until then, its loot can't be seen either
    words.showGain(
        *me, {.text = e.count > 1 ? text("%s +%s", name, e.count) : name, .colour = SceneNames::colourOfItem(e.item_type), .size = 18},
        untilMonsterHasFallen);
  }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    constexpr double timeToEnjoy = 2;
    const bool levels = e.isRise(ROLEATTRIB_LEVEL);
    if (levels || e.isRise(ROLEATTRIB_METEM_LEVEL)) shineOn(the<MainPlayData>().playerId, Skin::gold);
    const auto me = the<SceneController>().getMainPlayerVo();
    if (levels && me) words.say(*me, {text("升到%s级", e.value), Skin::gold, 32}, timeToEnjoy);
  }
  void onRevived(const Event::Revived& e) {
    if (isMine(the<SceneController>().getActorVo(e.role_id))) shineOn(e.role_id, rgb(0xa8e8c0));
  }
  void onKilled(const Event::Killed& e) {
    const auto who = the<SceneController>().getActorVo(e.role_id);
    if (!who || !who->isMonster() || !who->isBoss()) return;
    shineOn(e.role_id, rgb(0xff9a48), the<SpellsUnderway>().secondsToStrike(e.killer, e.role_id));
    the<Gains>().waitAtLeast(the<SpellsUnderway>().fallEndsIn());  // gains from the boss are announced only when it lies on the ground
  }

  /// Draws a beam of light over the place, and rays far around it.
  static void shine(Brush& brush, Place foot, Colour light) {
    constexpr float far = 300, wide = 110, high = 320, chest = 40;
    brush.rays(light.with(0.4), {foot.x - far / 2, foot.y - chest - far / 2, far, far});
    brush.beam(light, {foot.x - wide / 2, foot.y + 12 - high, wide, high});
  }
  std::vector<Moment> moments;
  RisingWords words;
};
const Service<BattleEffects> service{Life::Game, 151};
}  // namespace
