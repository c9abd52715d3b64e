/*
 * Keeps the forging state of the player and the hero and answers what can be enhanced, at what
 * cost and with what gain. Queries take a package and pick the matching half of the state through
 * of(). Server messages and game events enter by the private handlers, which update the state and
 * have judge() recompute flags in one bit mask. The red dot getters mostly just read that mask, so
 * they are cheap and as fresh as the last judging.
 */
#pragma once
#include "core/data/config.h"
#include "core/run/controller.h"
#include "qngame/ForgingSystem/messages.h"
#include "qngame/shared/character/Attributes.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/Can.h"

// What one attempt needs and gives. The rate is in ten-thousandths: 9100 is shown as 91% and wins
// on a draw from 0 to 9999 that is below 9100.
struct ItemAdditionData {
  i64 req_num, rate, base_attr_id, inc_attr_id;
};
// One suit level: all ten parts must have reached req_level before the suit can rise to it, and
// attr_id leads to the attributes it gives.
struct AdditionSuitData {
  i64 level, req_level, attr_id;
};

// Item type of the stones that attempts consume; the controller, the pages and the local server
// have to agree on it.
constexpr i64 enhancementStone = 60020001;

/// Forging of the player and of the hero: what the server said, and what can be done next.
/// Where an operation takes a package, it is one of the two packages of worn equipment.
class ForgingSystemController : public BaseController {
 public:
  ForgingSystemController();
  // Clears the levels and the red flags together. As the part levels are empty again, the next
  // levels message raises no parts.
  void reset() override { state = {}; }

  // enhancement
  const List& getEnhancedPartList() const;
  i64 getEnhancedPartLevel(i64 part, PackageType package) const;
  Can checkPartIsCanEnhanced(i64 part, PackageType package) const;
  // Either a part that can be enhanced now, or the reason why there is none.
  struct Choice {
    std::optional<i64> part;
    Can refusal;
  };
  // Picks the worn part with the lowest level, the first one on a tie: with parts 2, 3 and 4 worn
  // at levels 5, 3 and 3 it gives 3.
  Choice getMinCanEnhancedPart(PackageType package) const;
  i64 getEnhancedSuitLevel(PackageType package) const { return of(package).suitLevel; }
  // Counts the parts that have reached the level: nine parts at 10 and one at 9 give 9 for level
  // 10.
  i64 getEnhancedNum(i64 level, PackageType package) const;
  Can checkSuitIsCanEnhanced(PackageType package) const;
  // Takes a level, not a table key. Callers ask for level + 1 to learn about the next attempt; no
  // row there means that the highest level is reached.
  Found<ItemAdditionData> getEnhancedPartConfig(i64 level) const;
  Found<AdditionSuitData> getEnhancedSuitConfig(i64 level) const;
  Attributes getEnhancedAttributeConf(i64 part, i64 level, PackageType package, int job_req = 0) const;
  // Part 0 asks for an attempt on everything worn; the package decides between the role's and the
  // hero's request.
  void sendEnhancedMsg(i64 part, PackageType package);
  i64 getEnhancedAllLevel(bool isHero) const;
  const List& getPartLevels() const { return state.role.partLevels; }

  // infusion and zodiac data
  const s2c::spirit_etc& getSpirit_etc_data() const;
  i64 getSxqhLevelByPos(i64 role_id, i64 pos) const { return levelOf(state.userSxQhLevels, role_id, pos); }
  i64 getHeroSxqhLevelByPos(i64 role_id, i64 pos) const { return levelOf(state.heroSxQhLevels, role_id, pos); }

  // red dots, as last judged
  bool checkEnhancedSystemRed() const { return state.red & (Enhanced | EnhancedSuit); }
  bool checkHeroEnhancedSystemRed() const { return state.red & (HeroEnhanced | HeroEnhancedSuit); }
  bool checkFusionSystemRed() const { return state.red & Fusion; }
  bool checkHeroFusionSystemRed() const { return state.red & HeroFusion; }
  bool checkSpiritInjectRed() const { return state.red & BothSpirit; }
  bool checkHeroSpiritInjectRed() const { return state.red & BothHeroSpirit; }
  // Unlike the getters around it, this one judges again before it answers, and so may also change
  // what checkSpiritInjectRed() returns.
  bool getSpiritSuitRedStatus() {
    judge(BothSpirit);
    return state.red & SpiritSuit;
  }
  bool getSpiritHeroSuitRedStatus() const { return state.red & HeroSpiritSuit; }
  bool checkGemRed() const { return state.red & Gem; }
  bool checkHeroGemRed() const { return state.red & HeroGem; }
  // Kind 1 reads Prop1; any other value reads Prop2.
  bool checkPropFusionRed(int kind) const { return state.red & (kind == 1 ? Prop1 : Prop2); }
  bool checkSxQhRed() const { return state.red & Zodiac; }
  bool checkSxQhRed2() const { return state.red & HeroZodiac; }

 private:
  // Values up to HeroSpiritSuit are single bits stored in state.red. judge() stops its loop at
  // HeroSpiritSuit, so a flag added after it needs that bound moved as well.
  enum Red : unsigned {
    Enhanced = 1,
    EnhancedSuit = 2,
    HeroEnhanced = 4,
    HeroEnhancedSuit = 8,
    Fusion = 16,
    HeroFusion = 32,
    Spirit = 64,
    HeroSpirit = 128,
    Gem = 256,
    HeroGem = 512,
    Prop1 = 1024,
    Prop2 = 2048,
    Zodiac = 4096,
    HeroZodiac = 8192,
    SpiritSuit = 16384,
    HeroSpiritSuit = 32768,
    BothSpirit = Spirit | SpiritSuit,
    BothHeroSpirit = HeroSpirit | HeroSpiritSuit,
    BothZodiac = Zodiac | HeroZodiac,
    // From here on the bits are requests to judge() and are not stored in state.red.
    LaterProps = 1 << 20,
    KeepWeapon = 1 << 21,
    LuckyTip = 1 << 22,  // not flags, but set off by the same changes
  };
  // One row of a trigger table: when the key changes, the flags in judged are computed anew.
  template <class Key> struct Trigger {
    Key key;
    unsigned judged;
  };
  template <class Key, size_t N> void follow(const Trigger<Key> (&triggers)[N], Key key);
  void judge(unsigned which);
  bool judgeOne(Red which) const;

  void addition_info(const s2c::addition_info& m);
  void hero_addition_info(const s2c::hero_addition_info& m);
  void item_addtion_result(const s2c::item_addtion_result& m);
  void spirit_etc(const s2c::spirit_etc& m);
  void hero_spirit_etc(const s2c::hero_spirit_etc& m);
  void item_merge_succ(const s2c::item_merge_succ&);
  void user_sx_addition_info(const s2c::user_sx_addition_info& m);
  void hero_sx_addition_info(const s2c::hero_sx_addition_info& m);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onHero(const Event::HeroDataUpdate& e);
  void onSynchronised(const Event::BagMoudel_SynchroEnd& e);
  void onItems(const Event::UpdateItemEnd& e);
  void onItemKind(const Event::UpdateItemEventType& e);

  using Levels = std::map<i64, i64>;
  static Levels levelsByPosition(const List& poss, const List& levels);
  static i64 levelOf(const std::map<i64, Levels>& all, i64 role_id, i64 pos);

  struct Enhancement {
    List partLevels;
    i64 suitLevel = 0;
  };
  // Any package other than the hero's worn one selects the role.
  const Enhancement& of(PackageType package) const { return package == PACKAGE_TYPE_HERO_ZSZB ? state.hero : state.role; }
  static List store(Enhancement& e, const List& levels, i64 suitLevel);  // gives the parts that rose

  // Everything that reset() has to forget belongs in here, as it clears by assigning an empty
  // State.
  struct State {
    Enhancement role, hero;
    std::map<i64, s2c::spirit_etc> spiritEtcData;
    s2c::hero_spirit_etc heroSpiritEtcData;
    std::map<i64, Levels> userSxQhLevels, heroSxQhLevels;
    unsigned red = 0;
  } state;
  // Each new request restarts the 0.2 second wait, so a burst of item changes is judged once,
  // after it has ended.
  Debounce judgeProps{this, 0.2, [this] { judge(Prop1 | Prop2 | BothZodiac); }};
};
