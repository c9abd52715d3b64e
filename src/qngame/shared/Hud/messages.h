#pragma once
#include "base/parts.h"
#include "core/ask/ask.h"

class Widget;
namespace Ask {
/// The main screen's button for a system: guides point to it, and things fly to it. While the menu is folded, this is the button that
/// unfolds the menu.
struct getBtnNodeById {
  using Answer = Widget*;
  i64 system = 0;
};
/// The button of an offer or event along the top, by its HudButton; null while it isn't there.
struct getRSystemBtn {
  using Answer = Widget*;
  i64 button = 0;
};
struct getSkillBtnPos {  // the button of the skill with that number on the main screen, from 1
  using Answer = Widget*;
  i64 index = 0;
};
}  // namespace Ask

/// A button along the top of the main screen for an offer or event. Its number is its place in the row: free prizes come first, those with
/// a deadline before all others, then what one plays or makes, and last what is for sale. The first two with something new have a bright
/// badge. The feature names the button in its messages.h, and announces it beside its code: with the system whose window it opens, and with
/// a condition if it isn't enough that this system is open:
///   constexpr HudButton BUTTON_SC{5};
///   const HudOffer offer{BUTTON_SC, SYS_FIRST_CHARGE, "首充", [] { return !ask(Ask::IsgetSCAwardByType{1}); }};
enum HudButton : int {};
struct HudOffer : Registered<HudOffer> {
  using Condition = bool (*)();
  HudOffer(
      HudButton button, int system, std::string_view name, Condition condition = [] { return true; })
      : Registered(button), button(button), system(system), name(name), condition(condition) {}
  HudButton button;
  int system;
  std::string_view name;
  Condition condition;
};

/// Seconds in sight after which a popup that offers something for sale steps aside; the button for it stays.
constexpr double offerStays = 20;

/// A bubble beside a button of the main screen. It comes at the login and by ask(Ask::openADView{BUTTON_VIPZC}). Its view is as large as
/// the screen and has .order = UI_ORDER_MAIN + 1, .style = Style::None, .comes = Comes::Beside, .stays = offerStays, and a widget tipNode,
/// which is moved to the button. Bubbles that would lie over one another come in turn.
///   const Promotion gift{BUTTON_VIPZC, "guide_vipzc_view", 4, [] { return the<VipActiveController>().getVipActiveStage() > 0; }};
/// Of promotions with a rank, only the one with the smallest rank shows. A promotion that comes only at the login needs a smaller rank than
/// one that a defeat or a new level brings as well: otherwise it would never be seen.
struct Promotion : Registered<Promotion> {
  Promotion(
      HudButton button, std::string_view view, std::optional<i64> rank = {}, bool (*check)() = [] { return true; })
      : Registered(button), button(button), view(view), rank(rank), check(check) {}
  HudButton button;
  std::string_view view;
  std::optional<i64> rank;
  bool (*check)();
};

/// A small icon over the chat area: something waits for the player, and a touch opens its window.
///   namespace ChatViewTips { constexpr HudIcon pet{7}; }
///   const HudNotice unread{ChatViewTips::mail, "新邮件", "@use,3,30,2", isMailWaiting};
/// Without such a condition, the feature shows it by the<HudController>().addMainTipIcon(), and hides it by removeMainTipIcon().
enum HudIcon : int {};
struct HudNotice : Registered<HudNotice> {
  using Way = std::string_view (*)();
  using Condition = bool (*)();
  HudNotice(HudIcon icon, std::string_view name, std::string_view opens, Condition waits = nullptr, bool isUrgent = false)
      : Registered(icon), icon(icon), name(name), opens(opens), waits(waits), isUrgent(isUrgent) {}
  HudNotice(HudIcon icon, std::string_view name, Way way, Condition waits)
      : Registered(icon), icon(icon), name(name), way(way), waits(waits) {}
  std::string_view getWay() const { return way ? way() : opens; }
  HudIcon icon;
  std::string_view name, opens{};  // opens: the view that a touch opens, or a jump command to it: "@use,3,5,1,1,4"
  Way way = nullptr;               // returns what to open, if that depends on what waits
  Condition waits = nullptr;       // judged after each change of facts
  bool isUrgent = false;           // the icon glows, since the player loses something until they answer
};
