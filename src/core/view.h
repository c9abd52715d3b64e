/*
 * Defines what a view is and how it becomes known by name. A static View<V> completes its ViewRow
 * from the class and links itself into ViewRegistry; ViewManager reads that list once, in its
 * constructor, so a View must exist before then. Afterwards names lead to rows, and rows make
 * views, which the manager owns, one per name at most.
 */
#pragma once
#include "core/controller.h"
#include "core/widget.h"

enum class Style { Plain, None, Modal, Prop };
using SysId = std::vector<int>;

class BaseView;
/// What the view manager knows of a view before it exists.
struct ViewRow {
  std::string_view name{};    // the class's name unless given
  std::string_view layout{};  // "ui/<name>.ui" unless given
  int order = 0;
  Style style = Style::Plain;
  SysId sys_id{};
  std::unique_ptr<BaseView> (*make)() = nullptr;
  void (*fill)(BaseView&, const void* how) = nullptr;  // without `how` as its defaults say
  const struct TabWindow* tabs = nullptr;
  const ViewRow* next = nullptr;
};

class BaseView : public Owner {
 public:
  BaseView();  // only the view manager builds views
  virtual ~BaseView();
  virtual void onShow() {}
  virtual void onHide() {}
  virtual void onClose() {}
  virtual void jump(std::span<const i64>) {}  // "@use,3,39,1,2,300" opens the window of system 39 and hands it {1, 2, 300}
  const ViewRow& getRow() const { return row; }
  std::string_view getName() const { return row.name; }
  bool isShow() const { return shown; }
  void close();
  Widget& root() { return widgets; }
  void addIconEffect(W icon, i64 item_type) { icon->loop(int(item_type)); }  // quality glow, nothing for 0
 protected:
  /// struct {W btnUp, labUp;} ui = widgets();
  struct Binder {
    Widget& root;
    // Ui is deduced from the member that is being initialised, so even an unnamed struct can be
    // bound.
    template <class Ui> operator Ui() const {
      Ui ui;
      bindWidgets(&ui, reflect::fields<Ui>, root);
      return ui;
    }
  };
  Binder bound() { return {widgets}; }
  template <auto Method> void onClick(W w) {
    using B = reflect::Bound<Method>;
    // The cast isn't checked: Method must belong to the class of this view or to one of its bases.
    w->clicked = [self = static_cast<typename B::Class*>(this)] { B::call(self); };
  }

 private:
  friend class ViewManager;
  // Stands before widgets because members are initialised in this order, and the constructor loads
  // the layout through row.
  const ViewRow& row;
  BaseView* parent = nullptr;
  Widget& widgets;  // on the screen
  // Not owned: the manager's map holds them, and closing this view closes them first.
  std::vector<BaseView*> children;
  bool shown = false;
};

class ViewManager {
 public:
  ViewManager();
  ~ViewManager();
  BaseView* open(std::string_view name, BaseView* parent = nullptr, const void* how = nullptr);
  void close(std::string_view name);
  void show(std::string_view name);
  void hide(std::string_view name);
  BaseView* getOpenedUI(std::string_view name) const;
  bool isOpened(std::string_view name) const;
  const ViewRow* rowOf(std::string_view name) const;
  const std::map<std::string_view, const ViewRow*>& all() const { return rows; }

 private:
  friend BaseView;
  std::unique_ptr<Widget> load(const ViewRow& row);
  EventBus::Subscription runEnds;
  const ViewRow* building = nullptr;
  std::map<std::string_view, const ViewRow*> rows;
  std::map<std::string_view, std::unique_ptr<BaseView>> views;
  std::map<std::string, std::unique_ptr<Widget>, std::less<>> layouts;
};

struct ViewRegistry {
  // constinit makes it null before any View's constructor runs, whichever source file is
  // initialised first.
  inline static constinit const ViewRow* first = nullptr;
};
template <class V> struct View : ViewRow {
  View(ViewRow given = {}) : ViewRow(given) {
    if (name.empty()) name = reflect::typeName<V>();
    make = [] { return std::unique_ptr<BaseView>(new V); };
    // For a class without updateView(), fill stays as given, null by default, and open() skips it.
    if constexpr (requires(V & v) { v.updateView(); })
      fill = [](BaseView& v, const void*) { static_cast<V&>(v).updateView(); };
    else if constexpr (requires { &V::updateView; })
      fill = [](BaseView& v, const void* how) {
        using How = typename reflect::Bound<&V::updateView>::Param;
        // By now how has lost its type. The global open() finds the view by How's name, so equal
        // names justify the cast back.
        static_assert(reflect::typeName<How>() == reflect::typeName<V>(), "a view takes the opening of its own name");
        static const How defaults{};
        reflect::Bound<&V::updateView>::call(static_cast<V*>(&v), how ? how : &defaults);
      };
    next = std::exchange(ViewRegistry::first, this);
  }
  // The registry keeps this object's address; a copy would not be in its list.
  View(const View&) = delete;
};

/// open(Open::EnhancedSuitView{package}): opens the view of that name unless it is open, and fills it.
template <class How> void open(const How& how) { the<ViewManager>().open(reflect::typeName<How>(), nullptr, &how); }
