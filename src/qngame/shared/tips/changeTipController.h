#pragma once
#include "core/ask/ask.h"
#include "core/run/controller.h"
#include "qngame/shared/common/Events.h"

/// An offer to wear or use what has just come, or the popup of something that is better now.
struct ChangeTip {
  enum Kind { Wear, Use, Raised, Skill } kind = Wear;
  Item item{};                       // to use: all of its type
  std::string btnTxt{};              // "穿  戴" and the like without one
  std::function<void()> callFunc{};  // instead of wearing or using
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
  }
  void dealOneTypeEquipData(const Item& item);  // offered if it suits somebody and is better
  void showTipView(ChangeTip tip);
  bool makesSense(const ChangeTip& tip) const;
  void noteOffered(const ChangeTip& tip);  // with all that one press wears
  bool wasOfferedWithAnother(const ChangeTip& tip) const;
  void accept(const ChangeTip& tip);
  std::vector<Item> getOutfit(const Item& offered) const;  // put on with it: the best ordinary piece for each place where one is better

 private:
  void onEntry(const Event::FirstEnterGameEnd&);
  void onItems(const Event::UpdateItemEnd& e);
  void onPlayer(const Event::PlayerDataUpdate& e) { onTurn(e.key); }
  void onHero(const Event::HeroDataUpdate& e) { onTurn(e.key); }
  void onTurn(RoleAttribute changed);
  void offerPieces();
  std::map<i64, i64> offeredWith;  // by item, whose offer it belonged to: whoever lets that pass isn't asked again for each piece
  std::map<i64, i64> openable;     // how many there were: more of them are offered anew, together with those that were left
};
