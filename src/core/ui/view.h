#pragma once
#include "core/ui/composite.h"

/// What a view does to all that lies behind it.
enum class Style {
  Plain,  // takes all touches within its own area
  None,   // lets touches through that none of its widgets takes
  Modal,  // darkens all below it and takes every touch
  Prop,   // like Modal, but a touch beside the view closes it
};
/// Views with the larger number stand in front. Most have 0, and the one shown last is in front of its equals. Pages stand in their window.
enum : int {
  UI_ORDER_MAIN = -100,
  UI_ORDER_OFFER = -99,  // three sorts of popups that wait for their turn: offers, useful things and news. News comes first
  UI_ORDER_USE = -98,
  UI_ORDER_NEWS = -97,
  UI_ORDER_FULLSCREEN = 100,
  UI_ORDER_FRAME_CHILD = 200,
  UI_ORDER_TIP = 300,
  UI_ORDER_HIGHT_FRAME_CHILD = 400,
  UI_ORDER_LOADING = 401  // covers all while something loads
};
/// How a view opens that the player hasn't asked for. Code never shows or hides such a view directly. The only exception is a list beside a
/// fight, which popups must not hide: its controller opens it on the map and closes it when the player leaves (mainSDPublicBossPanel).
/// Parts of the main screen have onMain; those that make room for such lists and popups have Beside, too.
enum class Comes {
  AtOnce,  // for a view that can't wait, or that answers the player
  InTurn,  // a popup: one at a time, while the player looks at the main screen and fights neither a boss nor other people
  Beside,  // between the parts of the main screen: out of sight while something else stands there
};
using SysId = std::vector<int>;

Widget* closeButton(Widget& root);  // the view's `closeBtn` or `btnClose`, which works without code; null if there is neither

class BaseView;
/// What the view manager knows about a view before it is opened. Features write the fields up to `onMain` where they register the view.
struct ViewRow {
  std::string_view name{};    // the name of the class, unless another is given
  std::string_view layout{};  // the layout with the view's name, unless another is given
  int order = 0;
  Style style = Style::Plain;
  Comes comes = Comes::AtOnce;
  double stays = 0;              // seconds in sight after which it steps aside, a window only if nobody touches it; 0: it stays
  SysId sys_id{};                // opens only while this system is open
  bool allwayAlive = false;      // stays open when others are closed to make room
  bool closeOther = false;       // closes the others when it opens
  bool fullscreen = false;       // only one such view is open at a time: the next one closes it
  bool (*isSilent)() = nullptr;  // whether it opens and closes without a sound
  i64 sound = 0;                 // an effect of the table `new` that sounds when it opens; 0: none
  i64 red_dot = 0;               // the badge of the main screen's button for it: a row of RedDotConfig
  bool onMain = false;           // a part of the main screen: comes and goes with it

  std::unique_ptr<BaseView> (*make)() = nullptr;
  void (*fill)(BaseView&, const void* how) = nullptr;              // calls updateView; a null `how` stands for its defaults
  std::shared_ptr<const void> (*keep)(const void* how) = nullptr;  // copies `how` for a popup that waits for its turn
  /// Whether two openings would show the same thing. Null if they can't be compared: then each opening makes another popup.
  bool (*same)(const void* how, const void* other) = nullptr;
  const struct TabWindow* tabs = nullptr;
  const ViewRow* next = nullptr;
  bool isModal() const { return style == Style::Modal || style == Style::Prop; }
  bool isPopup() const { return comes == Comes::InTurn; }
  /// Whether it is a window or a page of one.
  bool isWindow() const { return comes == Comes::AtOnce && !onMain && order >= 0 && (!allwayAlive || isModal()); }
  bool isFullScreen() const { return fullscreen || order == UI_ORDER_FULLSCREEN || order == UI_ORDER_HIGHT_FRAME_CHILD; }
};

/// The base of all events about views.
struct ViewEvent {
  BaseView* ui;  // valid until UICloseEnd
  const ViewRow& row;
  std::string_view name = row.name;
};
namespace Event {
struct UIOpen : ViewEvent {};
struct UIOpenEnd : ViewEvent {};
struct UIClose : ViewEvent {};
struct UICloseEnd : ViewEvent {};
struct UIShow : ViewEvent {};
struct UIHide : ViewEvent {};
struct UIHideEnd : ViewEvent {};
struct UIWaits {};  // a popup waits for its turn
}  // namespace Event

/// A window, a page or a popup: one class over one layout.
///   class RankView : public BaseView {
///     struct { W btnUp, labUp; } ui = bound();
///    public:
///     RankView() { onClick<&RankView::raise>(ui.btnUp); }
///     void updateView(const Open::RankView& how);          // called at each opening; without a parameter if there is nothing to say
///     ...
///   };
///   const View<RankView> view{{.style = Style::Modal}};
/// When the view closes, its subscriptions and timers end.
class BaseView : public WidgetOwner {
 public:
  BaseView();  // only the view manager builds views
  virtual ~BaseView();
  virtual void onShow() {}  // called when the view opens, after updateView, and each time that it is shown again
  virtual void onHide() {}  // called when the view is hidden or closes
  virtual void onClose() {}
  virtual void jump(std::span<const i64>) {}  // "@use,3,39,1,2,300" opens the window of system 39 and hands it {1, 2, 300}
  virtual void changPageIndex(i64) {}         // called for a page that several tabs share, with the number of the tab that shows it, from 1
  virtual Widget* getIcon() { return nullptr; }  // the button by which the player finds the view again once it has stepped aside
  virtual void onStepAside() {}                  // called when nobody has answered the view in its time
  virtual void onBeside() {                      // called for a touch beside a modal view
    if (row.style == Style::Prop) close();
  }

  const ViewRow& getRow() const { return row; }
  std::string_view getName() const { return row.name; }
  BaseView* getParent() const { return parent; }
  BaseView& getWindow() { return parent ? parent->getWindow() : *this; }
  bool isShow() const { return shown; }
  void close();
  void hide();

 protected:
  void keepReadable();  // to be called when the view's words have changed: it stays long enough to be read
  /// Calls fn once a second, but only while the view is shown.
  [[nodiscard]] Timer everySecondShown(std::function<void()> fn);

 private:
  friend class ViewManager;
  friend class PopupTurns;
  const ViewRow& row;
  BaseView* parent = nullptr;
  std::unique_ptr<Widget> offScreen;  // keeps the widgets once the view has closed
  std::vector<BaseView*> children;
  bool wanted = false;  // false once hide() was called
  bool shown = false;   // whether the player can see it
  bool closed = false;
  bool crowded = false;  // whether something else stands in its place
  double seen = 0;       // for how many seconds it has been shown
};

/// Opens views by name and knows the open ones. A view exists once, from its opening to its close; hidden, it keeps its state.
class ViewManager {
 public:
  ViewManager();
  ~ViewManager();
  /// Opens a view. If it is open already, it comes to the front, and is filled anew if `how` is given. A popup waits for its turn; if one
  /// that shows the same waits already or is open, nothing happens. Returns nothing if there is no such view, its system is closed for the
  /// player, it still waits, or it fails.
  BaseView* open(std::string_view name, BaseView* parent = nullptr, const void* how = nullptr);
  /// Like open(), but a popup doesn't wait for its turn: the player has asked for it.
  BaseView* openNow(std::string_view name, BaseView* parent = nullptr, const void* how = nullptr);
  void close(std::string_view name);
  void show(std::string_view name);
  void hide(std::string_view name);
  void closeOtherView(std::span<const std::string_view> spared = {});
  void closeAllTopUI();
  void forgetWaiting() { waiting.clear(); }  // drops the popups whose turn has not come
  BaseView* getOpenedUI(std::string_view name) const;
  bool isOpened(std::string_view name) const;  // whether the view is open and not hidden
  bool isFullScreenOpened() const;
  bool isWindowOpen(const Rect& where = {0, 0, 1280, 720}) const;
  bool isShowingResult() const;      // whether a result or a question stands in front of all windows and darkens them
  BaseView* getFrontWindow() const;  // what the player would leave first: a window, or a popup that has a cross or darkens all else
  bool isMainHidden() const;         // whether the main screen is there, but hidden, as in an arena
  const ViewRow* rowOf(std::string_view name) const;
  const std::map<std::string_view, const ViewRow*>& all() const { return rows; }
  const std::vector<BaseView*>& getTopViews() const { return tops; }  // in the order in which they were opened

 private:
  friend BaseView;
  friend class PopupTurns;
  void checkSystems() const;
  BaseView* build(const ViewRow& row, BaseView* parent);
  Widget& makeWidgets();
  void raise(BaseView& view);
  void showOrHide(BaseView& view);  // as `wanted`, `crowded` and its parent say
  void darken();
  BaseView* modalViewOf(const Widget& root) const;
  void end();
  /// A popup that waits or is shown, with what it shows.
  struct Popup {
    const ViewRow* row = nullptr;
    std::shared_ptr<const void> how{};
    double seen = 0;                                                // for how many seconds it was shown before it had to give way
    bool isSame(const ViewRow& other, const void* otherHow) const;  // whether opening that view would show the same thing
  };
  void addWaiting(const ViewRow& row, const void* how);
  std::vector<Popup> waiting;
  Popup current;  // the popup whose turn it is
  BaseView* getCurrentPopup() const { return current.row ? getOpenedUI(current.row->name) : nullptr; }
  struct Building {
    const ViewRow* row = nullptr;
    BaseView* parent = nullptr;
  } building;  // the view that is being made: its constructor takes its row and parent from here
  Widget& mask;
  EventBus::Subscription runEnds;
  std::map<std::string_view, const ViewRow*> rows;
  std::map<std::string_view, std::unique_ptr<BaseView>> views;
  std::vector<BaseView*> tops;                    // the open views that have no parent
  std::vector<std::unique_ptr<BaseView>> closed;  // views that were closed in this frame
  std::string_view fullscreen;                    // the full-screen view opened last; empty once a UI_ORDER_FRAME_CHILD view has closed
};

struct ViewRegistry {
  inline static constinit const ViewRow* first = nullptr;
};
template <class V, auto... which> std::unique_ptr<BaseView> madeOf() { return std::make_unique<V>(which...); }
/// Whether V has an updateView, and whether the view manager can call it: one that is private or overloaded would never run.
template <class V> struct Updated {
  struct Other {
    int updateView;
  };
  struct Both : V, Other {};
  static constexpr bool isThere = !requires { &Both::updateView; };
  static constexpr bool isCallable = requires { &V::updateView; };
};
/// If a class is registered under several names, its constructor gets what makes the difference: View<SkillView, OfHero> hands it OfHero.
template <class V, auto... which> struct View : ViewRow {
  View(ViewRow given = {}) : ViewRow(given) {
    if (name.empty()) name = reflect::typeName<V>();
    make = madeOf<V, which...>;
    static_assert(Updated<V>::isThere == Updated<V>::isCallable, "a view can have only one updateView(), and it must be public");
    if constexpr (!Updated<V>::isCallable) {
      fill = nullptr;
    } else if constexpr (std::is_invocable_v<decltype(&V::updateView), V&>) {
      fill = [](BaseView& v, const void*) { static_cast<V&>(v).updateView(); };
    } else {
      using How = typename reflect::Bound<&V::updateView>::Param;
      static_assert(reflect::typeName<How>() == reflect::typeName<V>(),
                    "updateView() must take the struct of namespace Open that is called like the view");
      fill = [](BaseView& v, const void* how) {
        static const How defaults{};
        reflect::Bound<&V::updateView>::call(static_cast<V*>(&v), how ? how : &defaults);
      };
      keep = [](const void* how) -> std::shared_ptr<const void> { return std::make_shared<How>(*static_cast<const How*>(how)); };
      // Where equal structs have equal bytes, these are compared: such a struct needs no operator ==.
      if constexpr (std::has_unique_object_representations_v<How>) {
        same = [](const void* how, const void* other) { return !std::memcmp(how, other, sizeof(How)); };
      } else if constexpr (std::equality_comparable<How>) {
        same = [](const void* how, const void* other) { return *static_cast<const How*>(how) == *static_cast<const How*>(other); };
      }
    }
    next = std::exchange(ViewRegistry::first, this);
  }
  View(const View&) = delete;
};

/// The open view of that class, or null: openView<HudTopView>(). Only the file that defines the class can name it.
template <class V> V* openView() { return static_cast<V*>(the<ViewManager>().getOpenedUI(reflect::typeName<V>())); }
/// open(Open::AchievementTarget{chapter}): opens the view of that name, or shows the open one, and fills it.
/// If the view has a parent, it is hidden and closed together with the parent.
template <class How> void open(const How& how, BaseView* parent = nullptr) {
  the<ViewManager>().open(reflect::typeName<How>(), parent, &how);
}
