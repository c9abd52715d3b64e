#pragma once
#include "core/run/controller.h"
#include "core/ui/widget.h"

/// A copy of the layout of that name, in whatever folder below assets/ui it lies. Each file is read once.
std::unique_ptr<Widget> loadLayout(std::string_view name);

/// The base of views and composite widgets: code for a tree of widgets.
class WidgetOwner : public Owner {
 public:
  Widget& root() { return widgets; }

 protected:
  explicit WidgetOwner(Widget& widgets) : widgets(widgets) {}
  /// Fills a struct with the widgets of these names: struct { W btnUp, labUp; } ui = bound();
  struct Binder {
    Widget& root;
    template <class Ui> operator Ui() const {
      Ui ui;
      bindWidgets(&ui, reflect::fields<Ui>, root);
      return ui;
    }
  };
  Binder bound() { return {widgets}; }
  template <class C, class... A> static C* classOf(void (C::*)(A...));
  template <class M> using ClassOf = std::remove_pointer_t<decltype(classOf(M()))>;
  /// onClick<&Me::raise>(ui.btnUp); onClick<&Me::choose>(ui.btnDown, -1);
  /// In a list, where its rows are drawn: onClick<&Me::raise>(row.btnUp, row.btnUp, rank) calls raise(W button, i64 rank).
  template <auto Method, class... Value> void onClick(W w, Value... value) {
    w->clicked = [self = static_cast<ClassOf<decltype(Method)>*>(this), value...] { (self->*Method)(value...); };
  }
  Widget& widgets;
};

/// A widget made of others, which any view can have in any place: a class over a layout of its own.
///   class FightValue : public Composite {
///     struct { W number; } ui = bound();
///    public:
///     explicit FightValue(Widget& parent) : Composite(parent, "fightValue") {}
///     void show(i64 value);
///   };
///   ui.fightBG->own<FightValue>().show(value);
/// A widget has at most one object of each such class, which ends with the widget.
class Composite : public WidgetOwner {
 protected:
  Composite(Widget& parent, std::string_view layout) : WidgetOwner(parent.add(loadLayout(layout))) {}
};
