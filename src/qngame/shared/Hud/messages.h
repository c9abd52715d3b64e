#pragma once
#include "base/parts.h"
#include "core/ask/ask.h"

class Widget;
namespace Ask {
/// The button of a system on the main screen, for guides and for what flies there: the one that unfolds them all while they are folded.
struct getBtnNodeById {
  using Answer = Widget*;
  i64 system = 0;
};
/// That of an offer or event along the top, as HudButton numbers them; nothing while it does not show.
struct getRSystemBtn {
  using Answer = Widget*;
  i64 button = 0;
};
struct getSkillBtnPos {  // from 1
  using Answer = Widget*;
  i64 index = 0;
};
}  // namespace Ask

/// A button of the main screen that stands for an offer or an event, and its place among them. The feature names it in its messages.h and
/// announces it beside its code, with what must hold besides the open system whose window it leads to:
///   constexpr HudButton BUTTON_SC{5};
///   const HudOffer offer{BUTTON_SC, SYS_FIRST_CHARGE, "首充", [] { return !ask(Ask::IsgetSCAwardByType{1}); }};
enum HudButton : int {};
struct HudOffer : Registered<HudOffer> {
  using Wanted = bool (*)();
  HudOffer(
      HudButton button, int system, std::string_view name, Wanted wanted = [] { return true; })
      : Registered(button), button(button), system(system), name(name), wanted(wanted) {}
  HudButton button;
  int system;
  std::string_view name;
  Wanted wanted;
};

/// What sells something steps aside after so many seconds in sight; its button stays.
constexpr double offerStays = 20;

/// A bubble beside a button of the main screen, at the login or by ask(Ask::openADView{BUTTON_VIPZC}). Its view is as large as the screen,
/// .order = UI_ORDER_MAIN + 1, .style = Style::None, .comes = Comes::Beside, .stays = offerStays, and has a widget tipNode, which is put
/// there; bubbles that would lie over one another come in turn.
///   const Promotion gift{BUTTON_VIPZC, "guide_vipzc_view", 4, [] { return the<VipActiveController>().getVipActiveStage() > 0; }};
/// Of those with a rank only the first one shows, the smaller rank before the larger. What only the login brings goes before what a defeat
/// or a new level brings, too: behind these it would never come.
struct Promotion : Registered<Promotion> {
  Promotion(
      HudButton button, std::string_view view, std::optional<i64> rank = {}, bool (*check)() = [] { return true; })
      : Registered(button), button(button), view(view), rank(rank), check(check) {}
  HudButton button;
  std::string_view view;
  std::optional<i64> rank;
  bool (*check)();
};

/// A small icon over the chat area: something waits for the player, and a touch opens the window that tells more.
///   namespace ChatViewTips { constexpr HudIcon pet{7}; }
///   const HudNotice canFight{ChatViewTips::pet, "宠物出战", "PetBaseView"};
/// It shows while the feature's controller says so: the<HudController>().addMainTipIcon(canFight.icon), and removeMainTipIcon.
enum HudIcon : int {};
struct HudNotice : Registered<HudNotice> {
  using Way = std::string_view (*)();
  HudNotice(HudIcon icon, std::string_view name, std::string_view opens, bool isUrgent = false)
      : Registered(icon), icon(icon), name(name), opens(opens), isUrgent(isUrgent) {}
  HudNotice(HudIcon icon, std::string_view name, Way way) : Registered(icon), icon(icon), name(name), way(way) {}
  std::string_view getWay() const { return way ? way() : opens; }
  HudIcon icon;
  std::string_view name, opens{};  // a window, or a page by its jump: "@use,3,5,1,1,4"
  Way way = nullptr;               // where it depends on what waits
  bool isUrgent = false;           // something is lost until the player answers: it glows
};
