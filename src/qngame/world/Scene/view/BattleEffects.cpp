#include <cmath>
#include <ranges>

#include "core/ui/format.h"
#include "core/ui/gamescene.h"
#include "platform/draw/font.h"
#include "platform/widget/brush.h"
#include "qngame/shared/character/Bodies.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/world/Scene/HeadTitle.h"
#include "qngame/world/Scene/view/SceneNames.h"
#include "qngame/world/Scene/view/SeenMap.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"

namespace {
constexpr size_t most = 80;      // at a time
constexpr float farthest = 130;  // that words rise
using Place = Brush::Place;

/// Blows, flying spells and the words that rise from those whom they concern.
class BattleEffects : public Owner {
 public:
  BattleEffects() {
    using Me = BattleEffects;
    listen<&Me::onMap, &Me::onFrame, &Me::onHurt, &Me::onSpeech, &Me::onDropRemoved, &Me::onPlayer, &Me::onKilled, &Me::onRevived>();
    auto& scene = the<GameScene>();
    scene.layer(GameScene::FrontEffects).paint = [this](Brush& b) {
      the<SpellsUnderway>().draw(b, SpellSide::Before);
      for (auto& m : moments)
        if (m.age >= 0) shine(b, m.at, m.light.with(std::sin(3.14 * m.age / m.life)));
    };
    scene.layer(GameScene::Names).paint = [this](Brush& b) {
      placeBlows();
      for (auto& w : words)
        if (w.age >= 0) draw(b, w);
    };
  }

 private:
  struct Moment {  // somebody rises a level or from the dead, or a boss falls
    i64 who;
    Place at;
    Colour light;
    double age = 0, life = 1.3;
  };
  struct Words {
    Place at;  // the middle of their lower edge
    std::string text;
    Colour colour;
    int size = 20;
    double life = 1, age = 0;
    i64 speaker = 0;  // of what is said; damage has none
    bool gained = false;
    float raised = 0, lift = 0;  // so far those above make room, and will
    float highest = farthest;    // that it may rise
    float wide() const { return float(the<Fonts>().width(text, size)); }
    float rise(double time) const {  // what takes longer to read stays nearer, and so does what has little room
      return std::min(60.f, highest / 2) * float(time / std::max(1.0, life));
    }
    float risen() const { return raised + rise(age); }
  };
  struct Blow {
    i64 victim;
    Words told;
    double age, life = 0.5;  // in which it is told, unless a window hides the map
  };
  static bool isMine(Found<ActorVo> who) { return who && (who->isMainPlayerType() || who->isMine()); }
  static constexpr float nameHigh = 38;
  static Place aboveName(const ActorVo& who) {
    const Place foot = footOf(who);
    const auto& title = the<HeadTitle>();
    if (who.isMainPlayerType() && !title.getWords().empty()) return {foot.x, foot.y - title.getHeight()};
    return {foot.x, foot.y - heightOf(who) - nameHigh};
  }
  template <class T> static void keep(std::vector<T>& all, T one) {
    if (all.size() >= most) all.erase(all.begin());
    all.push_back(std::move(one));
  }
  void shineOn(i64 id, Colour light, double in = 0) {
    if (const auto who = the<SceneController>().getActorVo(id)) keep(moments, {id, footOf(*who), light, -in});
  }
  void say(i64 id, std::string text, Colour colour, int size = 20, double life = 1) {
    const auto who = the<SceneController>().getActorVo(id);
    if (who) add({aboveName(*who), std::move(text), colour, size, life, 0, id});
  }
  void count(const ActorVo& who, double strikesIn, std::string text, Colour colour, int size = 20) {
    keep(blows, {who.getId(), {aboveName(who), std::move(text), colour, size, 0.9}, -strikesIn});
  }
  /// Numbers find room in the frame in which their blow strikes: only then it is known what else is on the screen.
  void placeBlows() {
    for (auto& blow : blows) {
      if (blow.age < 0) continue;
      if (const auto who = the<SceneController>().getActorVo(blow.victim)) findRoom(*who, blow.told);
      blow.told.age = blow.age;
      add(std::move(blow.told));
    }
    std::erase_if(blows, [](auto& blow) { return blow.age >= 0; });
  }
  /// Words of one place stand one above the other, the newest below. Who makes room lifts those above him.
  void add(Words told) {
    constexpr float apart = 1.35f;
    float line = told.at.y - apart * float(told.size);
    float left = told.at.x - told.wide() / 2, right = told.at.x + told.wide() / 2;
    for (auto& w : std::views::reverse(words)) {
      const float y = w.at.y - w.lift - w.rise(w.age - told.age), half = w.wide() / 2;
      if (w.at.x + half < left || w.at.x - half > right || y < line - 3 * float(told.size)) continue;
      left = std::min(left, w.at.x - half), right = std::max(right, w.at.x + half);
      w.lift += std::max(0.f, y - line);
      if (!w.speaker && w.lift > w.highest) w.age = w.life;  // no room is left for it
      line = std::min(line, y) - apart * float(w.size);
    }
    keep(words, std::move(told));
  }
  static constexpr float start = 16, fading = 30;  // words begin so far above their place, and fade on their last way up
  static Rect lineOf(const Words& w) {
    const float high = 1.2f * float(w.size), wide = w.wide();
    return {w.at.x - wide / 2, w.at.y - start - high, wide, high};
  }
  /// Above whom they concern or, where something would hide them or be hidden, beside his name; else on himself.
  static void findRoom(const ActorVo& who, Words& told) {
    constexpr float enough = 24, halfName = 88;
    const Place foot = footOf(who), over = aboveName(who);
    const float aside = (halfName + told.wide() / 2) / 2;
    const auto tryAt = [&](Place at) {
      told.at = at;
      told.highest = the<SceneNames>().roomAbove(lineOf(told), farthest);
      return told.highest >= enough;
    };
    const bool hasRoom = !the<SceneNames>().standsBelow(who.getId()) &&  // over his head is somebody else then
                         (tryAt(over) || tryAt({over.x + (isLeftInFight(who) ? -aside : aside), over.y}));
    if (!hasRoom) told.at = {foot.x, foot.y - heightOf(who) / 3}, told.highest = 2 * enough;
  }
  static bool isLeftInFight(const ActorVo& who) {
    const auto& scene = the<SceneController>();
    const auto player = scene.getMainPlayerVo(), target = scene.getActorVo(scene.getMainPlayerTargetId());
    if (!who.isMainPlayerType()) return player && footOf(who).x < footOf(*player).x;
    return target && footOf(who).x <= footOf(*target).x;
  }

  void onMap(const Event::MapChange&) { moments.clear(), words.clear(), blows.clear(); }
  void onFrame(const Event::SceneFrame& e) {
    const auto grow = [&](auto& all) { std::erase_if(all, [&](auto& one) { return (one.age += e.delta) > one.life; }); };
    grow(moments), grow(words), grow(blows);
    keepOffNames(float(e.delta));
    followActors();
    for (auto& w : words) w.raised += (w.lift - w.raised) * std::min(1.f, 40 * float(e.delta));
  }
  /// Light and speech go with whom they concern; damage stays where it was done.
  void followActors() {
    const auto& scene = the<SceneController>();
    for (auto& m : moments)
      if (const auto who = scene.getActorVo(m.who)) m.at = footOf(*who);
    for (auto& w : words)
      if (const auto who = scene.getActorVo(w.speaker)) w.at = aboveName(*who), w.at.x += w.gained ? aside : 0;
  }
  /// What the player gathers rises beside the names of those who go along with him.
  void keepOffNames(float delta) {
    constexpr float nameWide = 76, high = 260, quick = 8, usual = 110;
    const auto* me = the<SceneController>().getMainPlayerSo();
    if (!me) return;
    float wide = usual, wanted = 0;
    bool isSeen = false;
    for (auto& w : words)
      if (w.gained) wide = std::max(wide, w.wide()), isSeen = true;
    const Place mine = aboveName(*me);
    for (auto& fellow : the<SceneController>().getActors()) {
      if (!fellow->isMine() || fellow->isMainPlayerType() || fellow->isHidden()) continue;
      const Place name = aboveName(*fellow);
      const float right = name.x - mine.x, room = (wide + nameWide) / 2 - std::abs(right);
      if (room > 0 && name.y < mine.y + nameHigh && name.y > mine.y - high) wanted = right < 0 ? room : -room;
    }
    aside += (wanted - aside) * (isSeen ? std::min(1.f, quick * delta) : 1);
  }
  /// Only what concerns the player: a war has too many others.
  void onHurt(const Event::Hurt& e) {
    auto& scene = the<SceneController>();
    const auto victim = scene.getActorVo(e.role_id), attacker = scene.getActorVo(e.attacker);
    const bool mine = isMine(victim);
    const double strikesIn = the<SpellsUnderway>().strikesIn(e.attacker, e.role_id);
    if (!victim || !(mine || isMine(attacker))) return;
    constexpr i64 worthTelling = 50;  // a part of the whole life
    constexpr Colour taken = rgb(0xff6a55), critical = rgb(0xffb02e), healed = rgb(0x7be36a), ofOthers = rgb(0xbfd4e6);
    if (e.type == DAMAGE_MISS) return count(*victim, strikesIn, "闪避", Skin::dim, 18);
    if (e.type == DAMAGE_HEAL) {
      if (-e.damage * worthTelling >= victim->getMaxHp()) count(*victim, 0, "+" + getFormatNum2(-e.damage), healed);
      return;
    }
    const bool isCritical = e.type == DAMAGE_CRIT, own = attacker && attacker->isMainPlayerType();
    const Colour colour = mine ? taken : isCritical ? critical : own ? Skin::paper : ofOthers;
    count(*victim, strikesIn, (mine ? "-" : "") + getFormatNum2(e.damage), colour, isCritical ? 30 : own || mine ? 21 : 17);
  }
  void onSpeech(const Event::Speech& e) {
    constexpr double timeToRead = 3;
    say(e.role_id, e.words, Skin::gold, 22, timeToRead);
  }
  void onDropRemoved(const Event::DropRemoved& e) {
    if (e.taker != the<MainPlayData>().playerId) return;
    if (judge_is_equip(e.item_type)) return;  // told among the gains
    the<Gains>().isSeen({e.item_type, e.count});
    const auto name = getItemName(e.item_type);
    const auto me = the<SceneController>().getActorVo(e.taker);
    if (!me) return;
    add({.at = {aboveName(*me).x + aside, aboveName(*me).y},
         .text = e.count > 1 ? text("%s +%s", name, e.count) : name,
         .colour = Color::COLOR_ITEM[getItemColor(e.item_type)],
         .size = 18,
         .speaker = e.taker,
         .gained = true});
  }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    constexpr double timeToEnjoy = 2;
    const bool levels = e.isRise(ROLEATTRIB_LEVEL);
    if (levels || e.isRise(ROLEATTRIB_METEM_LEVEL)) shineOn(the<MainPlayData>().playerId, Skin::gold);
    if (!levels) return;
    say(the<MainPlayData>().playerId, text("升到%s级", e.value), Skin::gold, 32, timeToEnjoy);
  }
  void onRevived(const Event::Revived& e) {
    if (isMine(the<SceneController>().getActorVo(e.role_id))) shineOn(e.role_id, rgb(0xa8e8c0));
  }
  void onKilled(const Event::Killed& e) {
    const auto who = the<SceneController>().getActorVo(e.role_id);
    if (who && who->isMonster() && who->isBoss()) shineOn(e.role_id, rgb(0xff9a48), the<SpellsUnderway>().strikesIn(e.killer, e.role_id));
  }

  /// Light stands over the place, and reaches far.
  static void shine(Brush& brush, Place foot, Colour light) {
    constexpr float far = 300, wide = 110, high = 320, chest = 40;
    brush.rays(light.with(0.4), {foot.x - far / 2, foot.y - chest - far / 2, far, far});
    brush.beam(light, {foot.x - wide / 2, foot.y + 12 - high, wide, high});
  }
  /// A number leaps out, rises and fades. What stands too high is gone, too.
  static void draw(Brush& brush, const Words& w) {
    constexpr double leap = 0.07;
    const double left = std::min({1.0, 3 * (1 - w.age / w.life), w.speaker ? 1.0 : double((w.highest - w.risen()) / fading)});
    const double fade = std::round(6 * left) / 6;  // letters of each colour are pictures of their own
    if (fade <= 0) return;
    const int size = !w.speaker && w.age < leap ? w.size * 4 / 3 : w.size;
    const float line = 1.2f * float(size);
    brush.write(w.text, {.colour = w.colour.with(fade), .size = size, .align = Align::Center, .edge = Skin::ink.with(fade)},
                {w.at.x - 120, w.at.y - start - line - w.risen(), 240, line});
  }
  std::vector<Moment> moments;
  std::vector<Words> words;
  std::vector<Blow> blows;  // whose numbers aren't seen yet
  float aside = 0;          // so far what is gained keeps from the player's middle
};
const Service<BattleEffects> service{Life::Game, 151};
}  // namespace
