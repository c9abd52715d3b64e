#pragma once
#include "core/ask/ask.h"
#include "core/run/controller.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/BagController.h"

/// What one keeps until it is needed, as what works for an hour. Else all that he has of it is offered, and used up, at one press:
///   const KeptForLater potions{60015201, 60015202};
struct KeptForLater : Registered<KeptForLater> {
  KeptForLater(i64 first, i64 last) : Registered(0), first(first), last(last) {}
  explicit KeptForLater(i64 item_type) : KeptForLater(item_type, item_type) {}
  i64 first, last;
};

/// An offer to wear or use what has just come, or the popup of something that is better now.
struct ChangeTip {
  enum Kind { Wear, Use, Raised, Skill } kind = Wear;
  Item item{};                       // to wear, or raised
  std::string btnTxt{};              // "穿  戴" and the like without one
  std::function<void()> callFunc{};  // instead of wearing
  i64 skill_id = 0, skill_lv = 1;
  std::string name{}, mark{};  // of a skill that is called otherwise now; a picture
  bool offersTheSameAs(const ChangeTip& other) const;
};
namespace Open {
struct ChangeTipView {
  ChangeTip tip{};
  bool operator==(const ChangeTipView& other) const { return tip.offersTheSameAs(other.tip); }
};
}  // namespace Open
namespace Ask {
struct offerToCarry {  // whether the piece was offered to one that is worn over its place
  using Answer = bool;
  const Item& item;
};
}  // namespace Ask

/// Makes these offers. What has lost its sense when its turn comes is left out.
class changeTipController : public BaseController {
 public:
  changeTipController() {
    using Me = changeTipController;
    listen<&Me::onEntry, &Me::onItems, &Me::onPlayer, &Me::onHero>();
    on<Event::BagMoudel_SynchroEnd, PACKAGE_TYPE_NORMAL, &Me::onBag>();
  }
  void reset() override { gathering.stop(), justUsed.clear(), offered.clear(), openable.clear(), toOpen.clear(), reached = {}; }
  void dealOneTypeEquipData(const Item& item);  // offered if it suits somebody and is better
  void showTipView(ChangeTip tip);
  bool makesSense(const ChangeTip& tip) const;
  void accept(const ChangeTip& tip);
  void decline(const ChangeTip& tip);
  std::vector<Item> getOffered(const ChangeTip& tip) const;  // all that one press wears or uses, the best first
  i64 getGain(const ChangeTip& tip) const;                   // of power, by all that it wears
  /// An offer that is let pass rests for some minutes, with all others of its sort, unless one is worth much more.
  /// True: this one may be shown, and counts as offered from now on.
  bool takeTurn(const ChangeTip& tip);
  bool takeTurn(i64 sort, i64 item_id, i64 worth);
  static bool isWornByItself(const ChangeTip& tip);  // if nobody answers
  void letPass(const ChangeTip& tip);
  void lapse(const ChangeTip& tip);  // it makes no sense any more: what else is better is offered anew
  void letPass(i64 sort) {
    if (const auto last = offered.find(sort); last != offered.end()) last->second.isLetPass = true;
  }
  void answered(i64 sort) { offered.erase(sort); }
  void remind(i64 sort = toWear);                                         // of better pieces that he has declined
  static bool canBeOpened(i64 item_type);                                 // beyond what one keeps for later, so much that it is offered
  static bool isUsedUpAtOnce(i64 item_type);                              // a heap of it, at one press
  static constexpr i64 toWear = ITEM_SORT_NORMAL_EQUIPMENT, toCarry = 0;  // sorts; what is to be used is one by its type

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
  struct Fitting {
    Item item;
    BagController::Use where;
  };
  static std::vector<Fitting> fit(const std::vector<Item>& pieces);  // the best for each place where one is better, the strongest first
  std::vector<Fitting> getOutfit(const Item& offered) const;         // put on with it: of its sort
  std::vector<Item> getToOpen() const;
  void offerPieces();
  void offerToOpen(const Item& item);
  void openAll();
  struct Offered {
    i64 item_id, worth;
    double restsUntil;
    bool isLetPass = false;  // else something larger has come between, and it comes back
  };
  std::map<i64, Offered> offered;  // by sort
  std::array<i64, 2> reached{};    // the level of the player and of the hero, with their turns
  std::map<i64, i64> openable;     // how many there were: more of them are offered anew, together with those that were left
  List toOpen;                     // types that were offered, and neither used nor declined
  std::set<i64> justUsed;          // types: what comes of them gathers for a while
  Timer gathering;
};
