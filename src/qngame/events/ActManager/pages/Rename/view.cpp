/*
 * Shows both ways to a new name: the page after a merge, with one block for the character and one
 * for the guild, and the popups that open when a card is used. Each cleans the typed text and
 * checks it before a request goes out, which saves a round trip; the server checks again and
 * decides. The page draws itself from the facts in Rename, while the popups watch for a changed
 * name to learn that the renaming has worked.
 */
#include "core/ui/format.h"
#include "platform/draw/font.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/Rename/Rename.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/gift.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// Returns the typed text without letters that the game can't draw, and removes those from the box, too.
std::string keepDrawable(W box) {
  // The box gets the same text that the caller goes on to check and send, so players see the name
  // they will really have.
  const std::string name = the<Fonts>().drawable(*box->text);
  box->setText(name);
  return name;
}

/// The page 合服改名.
class ActSubType_28 : public ActPage<Rename> {
  struct Block {
    W icon, name, price, btn_buy, Editbox1, btn_gm;
  };
  struct {
    Block itembase1, itembase2;
  } ui = bound();

 public:
  ActSubType_28() {
    for (const i64 n : {Rename::ForCharacter, Rename::ForGuild}) {
      Block& block = blockOf(n);
      // The handlers copy n, since the loop variable is gone by the time a button is touched.
      block.btn_buy->clicked = [this, n] { buy(n); };
      block.btn_gm->clicked = [this, n] { rename(n); };
    }
  }

 private:
  Block& blockOf(i64 n) { return n == Rename::ForCharacter ? ui.itembase1 : ui.itembase2; }
  void show(const Rename& now) override {
    for (const i64 n : {Rename::ForCharacter, Rename::ForGuild}) {
      const auto& offer = nth(now.offers, n);
      const i64 item = getAct()[nth(Rename::kinds, n).item].number();
      const i64 price = offer.cost.front().num;
      Block& block = blockOf(n);
      addGloabItemToNode(block.icon, {.item_type = item});
      block.name->setText(getItemNameTxt(item));
      // The price is green if the player has at least that many diamonds, and red otherwise.
      block.price->setText(
          text("价格：%s%s", coinOf(Diamond), setTextColorExp(text("%s", price), now.diamonds >= price, "#00bd16", "#ff0000")));
      block.btn_buy->setText(offer.bought ? "已购买" : "购买");
      block.btn_buy->setEnabled(!offer.bought);
      // Before the purchase this button stays enabled without flashing, and the server refuses a
      // touch on it. Once bought it flashes, and once used it is disabled.
      block.btn_gm->flash(offer.bought && !offer.used);
      block.btn_gm->setText(offer.used ? "已改名" : "改  名");
      block.btn_gm->setEnabled(!offer.used);
      // A grey button can still be touched, unlike a disabled one, so that its handler can tell
      // the player why it is refused.
      for (W button : {block.btn_buy, block.btn_gm}) button->grey = !now.mayRename(n);
    }
  }
  void buy(i64 n) {
    if (const Can can = shown().mayRename(n); !can) return refuse(can);
    // Tells the player at once that diamonds are lacking. The server still has to take them, and
    // may refuse there.
    if (shown().diamonds < nth(shown().offers, n).cost.front().num) return refuse(Diamond);
    request(blockOf(n).btn_buy, n, {.index = newName});
  }
  void rename(i64 n) {
    const std::string name = keepDrawable(blockOf(n).Editbox1);
    if (name.empty()) return refuse(std::string(nth(Rename::kinds, n).hint));
    if (const Can can = canBeNewName(name, lettersOfCharacter); !can) return refuse(can);  // this page has the same limits for guilds
    if (n == Rename::ForCharacter && name == the<MainPlayData>().playerName) return refuse("名字重复，请重新输入角色名字");
    if (n == Rename::ForGuild && name == ask(Ask::getGuildName{})) return refuse("名字重复，请重新输入行会名字");
    // The permission is looked at only here, after the name, so a player who doesn't lead the
    // guild hears of a bad name first. In buy() it comes first.
    request(blockOf(n).btn_gm, shown().mayRename(n), n, {.text = name});
  }
};
const ActView<ActSubType_28> page;

/// Changes the name of the character or the guild, and uses up a card from the bag.
class RenamePopup : public BaseView {
  struct {
    W s_input_name, btn_left, btn_right;
  } ui = bound();

 protected:
  RenamePopup(std::string_view title, const char* hint, std::span<const i64> cards, Letters letters) {
    root().setText(std::string(title));
    ui.btn_right->clicked = [this] { close(); };
    ui.s_input_name->editing->hint = hint;
    // The box can enforce only the upper limit while the player types. Names that are too short
    // are refused on confirming.
    ui.s_input_name->editing->limit = letters.most;
    ui.s_input_name->entered = [box = ui.s_input_name](const std::string&) { keepDrawable(box); };
    // The span only points to its list of cards, so the list must outlive the popup, as the
    // constants in Rename.h do.
    ui.btn_left->clicked = [this, cards, letters] {
      if (const Can can = mayRename(); !can) return refuse(can);
      const std::string name = keepDrawable(ui.s_input_name);
      if (name.empty()) return refuse("请输入新名字");
      if (const Can can = canBeNewName(name, letters); !can) return refuse(can);
      if (const Can can = mayTake(name); !can) return refuse(can);
      if (const Can can = hasCardOf(myself(), cards); !can) return refuse(can);
      sendName(name);
      // Keeps a second touch from sending another request while the first is still on its way.
      restUntilAnswer({ui.btn_left});
    };
  }
  virtual Can mayRename() const { return {}; }
  // These are called from the button's handler, when the derived popup is complete. The
  // constructor above must not call them, as the derived part doesn't exist yet at that point.
  virtual Can mayTake(const std::string& name) const = 0;
  virtual void sendName(const std::string& name) const = 0;
};
class roleRenameView : public RenamePopup {
 public:
  roleRenameView() : RenamePopup("角色改名", "点击输入你的新名字", characterCards, lettersOfCharacter) {
    listen<&roleRenameView::onFacts, &roleRenameView::onEntered>();
  }

 private:
  Written formerName = the<MainPlayData>().playerName;  // if the name is another one after a lost connection, the renaming has worked
  // Takes over a name that changes in normal play, so that onEntered() doesn't announce it again
  // after the server's own tip.
  void onFacts(const Event::FactsChange&) { formerName = the<MainPlayData>().playerName; }
  void onEntered(const Event::EnterGameEnd&) {  // after a lost connection, when the answer may have been lost, too
    if (the<MainPlayData>().playerName != formerName) the<TipController>().showTip("角色名字修改成功");
  }
  Can mayTake(const std::string& name) const override {
    return name == the<MainPlayData>().playerName ? Can("名字重复，请重新输入角色名字") : Can();
  }
  void sendName(const std::string& name) const override { send<c2s::change_name>(name); }
};
class GuildRenameView : public RenamePopup {
 public:
  GuildRenameView() : RenamePopup("行会改名", "点击输入新的行会名字", guildCards, lettersOfGuild) {
    root().lettering = "ui/title/hhgm.png";
    listen<&GuildRenameView::onGuildInfoChange>();
  }

 private:
  // Stays as it was when the popup opened, so any other name later on means that the guild was
  // renamed.
  const Written formerName = ask(Ask::getGuildName{});
  void onGuildInfoChange(const Event::FactsChange&) {
    // Other changes of the facts also lead here and must leave the popup open.
    if (!leadsGuild(myself()) || ask(Ask::getGuildName{}) == formerName) return;
    close();
    the<TipController>().showTip("行会名字修改成功");
  }
  Can mayRename() const override { return mayUseGuildCard(myself()); }
  Can mayTake(const std::string& name) const override { return name == formerName ? Can("与当前名字相同") : Can(); }
  void sendName(const std::string& name) const override { send<c2s::C2S_GUILD_CHNAGE_NAME>(name); }
};
const View<roleRenameView> character{{.order = UI_ORDER_TIP, .style = Style::Modal}};
// Borrows the layout of the character's popup, so a change to that layout affects both.
const View<GuildRenameView> guild{{.layout = "roleRenameView", .order = UI_ORDER_TIP, .style = Style::Modal}};

// Opens the popup that fits when a card is used from the bag. Old cards count as well, because
// both lists are searched in full; for an item in neither list the answer is false.
struct Cards {
  Cards() { replies<&Cards::useCard>(this); }
  bool useCard(const Ask::useCard& q) {
    const bool forCharacter = std::ranges::count(characterCards, q.item_type);
    if (!forCharacter && !std::ranges::count(guildCards, q.item_type)) return false;
    the<ViewManager>().open(forCharacter ? "roleRenameView" : "GuildRenameView");
    return true;
  }
};
const Service<Cards> cards{Life::Game, 210};
}  // namespace
