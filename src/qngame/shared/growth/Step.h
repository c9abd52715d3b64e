#pragma once
#include "core/ui/format.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

/// Steps by which players raise something with a press: a piece of gear, a mount, a skill. What a step costs, asks and gives is worked out
/// here, without a window, so that the page, its badge and the local server judge alike.

/// Who grows: the player, or the hero.
struct Grower {
  const PlayerFacts& player;
  bool hero = false;
  const CharacterData& data() const { return player.character(hero); }
  Wearer wearer() const { return {data().job, data().sex}; }
  Found<Item> worn(PackageType package, i64 position) const;
};

/// How a page writes a demand or a price, where it differs from the usual look:
///   ui.need->setText(step.cost().text({.enough = "#3ce50e", .name = "强化石"}));     强化石12/20, all of it in one colour
///   ui.level->setText("等级需求：" + step.levelAsked().text({.own = true}));         8转300级/4转
///   ui.price->setText(priceText(step.price()));                                      消耗元宝：, the picture of a coin, 500
///   ui.price->setText(priceText(step.price(), {.own = true, .number = getFormatNum}));  the same with 50万/12万
struct DemandLook {
  std::string_view enough = usualGreen, lacking = usualRed;  // the colours of a demand that is met, and of one that isn't
  std::string name{};                                        // stands before the numbers, in their colour
  std::optional<bool> own{};  // whether the number that the player has stands before the needed one; usually not for levels and prices
  std::string (*number)(i64) = nullptr;  // writes both numbers: getFormatNum in short, std::to_string in full
  std::string_view words{};              // priceText() alone: the colour of 消耗元宝：
  std::string coin{};                    // priceText() alone: a picture for the coin, if the owner has brought this file
};

/// One thing that a step takes from the player, such as an item, or only requires, such as a level.
struct Demand {
  i64 itemtype = 0;  // the item type or Money that the step takes; 0: the step takes nothing for this demand
  i64 have = 0, need = 0;
  Can refusal{};            // why the step is refused if the demand isn't met
  std::string levelText{};  // "2转80级" if a level is required
  i64 level_held = 0;       // the level that the character has, as LevelCheck::held
  i64 level_asked = 0;      // the required one, as LevelCheck::asked
  i64 risingPieces = 0;     // 1 if the piece that rises is itself among those that are needed: it counts, but isn't taken
  bool isPower = false;     // whether combat power is required
  bool met() const { return have >= need; }
  i64 paid() const { return need - risingPieces; }  // how many the step takes
  bool operator==(const Demand&) const = default;
  std::string text(const DemandLook& look = {}) const;  // "12/20" or the level; green if it is met, else red. "" if nothing is demanded
};
/// What a step costs, as most pages write it: 消耗元宝：, the picture of the money, and the price; "" for an empty Demand. A page that also
/// shows a price of 0 passes Demand{.itemtype = YuanBao} then.
std::string priceText(const Demand& price, const DemandLook& look = {});

/// The refusal for a lacking item: the player reads the words and, below them, the ways to get the item.
Can lackOf(i64 itemtype, std::string words);

struct Step {
  i64 place = 0;                  // which step of its page, from 1 on
  i64 level = 0;                  // the level before the step
  i64 attrId = 0;                 // id of the attributes that this level gives; 0: none
  i64 nextAttrId = 0;             // id of the attributes that the next level gives
  bool top = false;               // whether the highest level is reached
  bool recommended = true;        // false: the step can be taken, but no badge and no flashing button invites the player to it
  std::vector<Demand> demands{};  // the first one that isn't met says why the step is refused
  bool operator==(const Step&) const = default;

  // A page says with these functions what a step demands. A number of 0 demands nothing.
  /// The step takes items or money. words: what the player reads above the ways to get the item, if it is lacking.
  void takes(const Grower& who, i64 itemtype, i64 num, std::string words = {});
  void asksLevel(const Grower& who, i64 req_level, Can refusal);
  void asksPower(const Grower& who, i64 power, Can refusal);  // combat power
  void nameWhatIsLacking();                                   // refusals name the lacking item, instead of using the page's own words
  void refuses(Can why) { demands.push_back({.need = 1, .refusal = std::move(why)}); }  // the step can't be taken at all, for this reason
  void ends(Can why) {                                                                  // there is no next level
    top = true;
    refuses(std::move(why));
  }

  Can can() const;
  bool isReady() const { return bool(can()); }
  bool invites() const { return recommended && isReady(); }  // whether the badge is lit, and the page's button flashes
  /// These return an empty Demand if the step demands no such thing.
  const Demand& cost(size_t n = 0) const;  // the n-th item that the step takes, from 0
  const Demand& price() const;             // the money that the step takes
  const Demand& levelAsked() const;
  const Demand& powerAsked() const;
  bool isSame(const Step& o) const { return place == o.place; }
};
/// Shows the player why the step can't be taken. If the reason is the level, and the step costs money, a second message says which level is
/// required: most pages write the price in place of the level.
void refuse(const Step& step);

/// One window of a growth page: the player's, the hero's, or one of several that share a class.
struct GrowthKind {
  std::string_view view;
  i64 badge = 0;  // a row of RedDotConfig
  bool hero = false;
};

/// The step from a piece to the next one, as its row of ItemUpgradeData says. If it takes further pieces of the same type, the demand also
/// counts the rising piece itself, so it is one higher than what is taken.
Step stepOfPiece(const Grower& who, const Item& worn);
/// The step that makes an item by its formula, `times` of them at once.
Step stepOfFormula(const Grower& who, i64 itemtype, i64 times = 1);
