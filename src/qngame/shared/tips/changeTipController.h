#pragma once
#include "core/ask/ask.h"
#include "core/run/controller.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/BagController.h"

/// Items that players keep until they need them, such as those that work for an hour. Other items that can be used are offered for use when
/// they come.
///   const KeptForLater potions{60015201, 60015202};
struct KeptForLater : Registered<KeptForLater> {
  KeptForLater(i64 first, i64 last) : Registered(0), first(first), last(last) {}
  explicit KeptForLater(i64 item_type) : KeptForLater(item_type, item_type) {}
  i64 first, last;
};

/// An offer to wear or use what has just come, or the news that a piece or a skill has become better.
struct ChangeTip {
  enum Kind { Wear, Use, Raised, Skill } kind = Wear;
  Item item{};                       // the piece to wear, or the one that was raised
  std::string btnTxt{};              // text of the button; if empty, what fits the kind, such as "穿  戴"
  std::function<void()> callFunc{};  // what a press does instead of putting the piece on
  i64 skill_id = 0, skill_lv = 1;
  std::string name{};  // the new name of a skill, if it has changed
  SkillMark mark{};    // on the icon
  bool offersTheSameAs(const ChangeTip& other) const;
};
namespace Open {
struct ChangeTipView {
  ChangeTip tip{};
  bool operator==(const ChangeTipView& other) const { return tip.offersTheSameAs(other.tip); }
};
/// The news that a piece has risen. It answers the player, and so doesn't wait for its turn as offers do.
struct RaisedTipView {
  ChangeTip tip{};
  bool operator==(const RaisedTipView& other) const { return tip.offersTheSameAs(other.tip); }
};
}  // namespace Open
namespace Ask {
struct offerToCarry {  // offers to let a worn dragon-slayer piece carry this one; false if none can
  using Answer = bool;
  const Item& item;
};
}  // namespace Ask

/// Makes the offers of ChangeTip. Leaves out an offer that no longer makes sense when its turn comes.
class changeTipController : public BaseController {
 public:
  changeTipController() {
    using Me = changeTipController;
    listen<&Me::onEntry, &Me::onItems, &Me::onPlayer, &Me::onHero, &Me::onMap>();
    on<Event::BagMoudel_SynchroEnd, PACKAGE_TYPE_NORMAL, &Me::onBag>();
  }
  void reset() override {
    gathering.stop();
    offered.clear();
    lastCounts.clear();
    toOpen.clear();
    reached = {};
  }
  void dealOneTypeEquipData(const Item& item);  // offers the piece if the player or the hero would be better off with it
  void offerAll(i64 item_type);                 // offers what the bag holds of that type, to wear or to use
  void showTipView(ChangeTip tip);
  bool makesSense(const ChangeTip& tip) const;
  void accept(const ChangeTip& tip);
  void decline(const ChangeTip& tip);
  std::vector<Item> getOffered(const ChangeTip& tip) const;  // all that one press wears or uses, the best first
  i64 getGain(const ChangeTip& tip, bool hero) const;        // how much combat power all pieces of the offer bring the player, or the hero
  /// Returns whether the offer may be shown now, and notes it as the last one of its sort if so. After that one, others of the sort rest
  /// for some minutes, unless they are worth much more. An offer that something larger has interrupted comes back at once.
  bool admit(const ChangeTip& tip);
  bool admit(i64 sort, i64 item_id, i64 worth);
  static bool isWornByItself(const ChangeTip& tip);  // whether the piece is put on by itself if the player doesn't answer
  void onUnanswered(const ChangeTip& tip);
  void offerTheRest(const ChangeTip& lapsed);  // for an offer that makes no sense any more: offers other pieces of its sort that are better
  void noteTimeout(i64 sort) {                 // for an offer that nobody has answered
    if (const auto last = offered.find(sort); last != offered.end()) last->second.hasTimedOut = true;
  }
  void forgetOffer(i64 sort) { offered.erase(sort); }  // lets the next offer of that sort come at once
  void remind(i64 sort = toWear);                      // offers better pieces again that the player has declined
  static bool isOfferedForUse(i64 item_type);          // whether to offer it for use now; players save up some items first
  static bool isUsedUpByOnePress(i64 item_type);       // whether one press uses up all of it
  /// Sorts of offers: for pieces to be worn, the ItemSort; for items to be used, the item type.
  static constexpr i64 toWear = ITEM_SORT_NORMAL_EQUIPMENT, toCarry = 0;

 private:
  void onBag();
  void onEntry(const Event::FirstEnterGameEnd&);
  void onItems(const Event::UpdateItemEnd& e);
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (isLevel(e.key)) onLevel(OfPlayer);
  }
  void onHero(const Event::HeroDataUpdate& e) {
    if (isLevel(e.key)) onLevel(OfHero);
  }
  void onLevel(bool hero);
  void onMap(const Event::MapChange& e);
  struct Fitting {
    Item item;
    BagController::Use where;
  };
  /// The best piece for each place where one is better than the worn one, the strongest first.
  static std::vector<Fitting> bestForEachPlace(const std::vector<Item>& strongestFirst);
  std::vector<Fitting> getOutfit(const Item& offered) const;  // the pieces of its sort that are put on together with it
  std::vector<Item> getToOpen() const;
  void offerPieces();
  void offerToOpen(const Item& item);
  void showOfferToOpen();  // for all that is in toOpen
  void openAll();
  void gatherFinds();
  struct Offered {
    i64 item_id, worth;
    double restsUntil;
    bool hasTimedOut = false;  // whether the offer has stayed for its whole time, and nobody has answered it
    bool letsPass(bool isToWear, i64 nextItem, i64 nextWorth) const;  // whether the next offer of that sort may be shown now
  };
  std::map<i64, Offered> offered;  // the last offer of each sort
  std::array<i64, 2> reached{};    // levels of the player and of the hero, with their turns of reincarnation
  std::map<i64, i64> lastCounts;   // how many items of each type there were: if more have come, all are offered, also the old ones
  List toOpen;                     // types that were offered, and neither used nor declined
  i64 map = 0;                     // where the player is
  Timer gathering;                 // runs while finds aren't offered at once
  bool hasGathered = false;        // whether anything was found since it started
};
