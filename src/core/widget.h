#pragma once
#include "base/run.h"

/// A node of a layout. Looks are left out of this sketch.
class Widget {
 public:
  Widget();
  ~Widget();
  std::string kind, name, text, picture, layout;
  int x = 0, y = 0, width = 0, height = 0;
  bool visible = true, enabled = true, flashing = false, placed = false;
  std::map<std::string, i64, std::less<>> params;
  std::vector<std::unique_ptr<Widget>> children;
  Widget* parent = nullptr;
  std::function<void()> clicked;
  std::vector<int> effects;

  Widget* find(std::string_view wanted);   // anywhere below, nearest first
  Widget& child(std::string_view wanted);  // throws naming layout and widget
  void setText(std::string t) { text = std::move(t); }
  void setPictureName(std::string p) { picture = std::move(p); }
  void setVisible(bool v) { visible = v; }
  void setEnabled(bool e) { enabled = e; }
  void flash(bool on) { flashing = on; }
  void effect(int id);
  void loop(int id);
  std::unique_ptr<Widget> clone() const;
};
std::unique_ptr<Widget> parseLayout(const std::string& name, std::string_view text);

/// A widget of a view's layout, found by the name of the field that holds it.
struct W {
  Widget* widget = nullptr;
  Widget* operator->() const { return widget; }
  Widget& operator*() const { return *widget; }
};
template <> inline constexpr reflect::Kind reflect::kindOf<W> = reflect::Kind::Widget;
template <size_t N>
inline constexpr reflect::Kind reflect::kindOf<std::array<W, N>> = reflect::Kind::Numbered;  // awardItem_1, awardItem_2, ...

/// Fills a struct of widgets: each field takes the widget of its name, a struct inside stands for a panel and its children, `self` for the
/// panel.
void bindWidgets(void* ui, reflect::Fields fields, Widget& root);

/// A list of which only the rows in sight exist.
class RowsBase {
 public:
  void attach(Widget& list);
  RowsBase();
  RowsBase(RowsBase&&) = default;
  ~RowsBase();
  void redraw();
  void scrollTo(size_t row) {
    first = row;
    build();
  }

 protected:
  std::function<void(Widget&, size_t)> drawRow;
  std::function<void(size_t)> clickRow;
  void build();
  Widget* liveRow(size_t index);
  size_t count = 0;

 private:
  struct Live {
    size_t index;
    Widget* widget;
  };
  Widget* list = nullptr;
  std::shared_ptr<Widget> sample;
  std::vector<Live> live;
  size_t first = 0;
};
/// The same with data: rows.onDraw([this](PartRow& row, i64 part) {...}); rows.show(parts);
template <class Ui, class T> class RowList : public RowsBase {
 public:
  template <class F> void onDraw(F draw) {
    drawRow = [this, draw](Widget& w, size_t i) {
      Ui ui;
      bindWidgets(&ui, reflect::fields<Ui>, w);
      draw(ui, rows[i]);
    };
  }
  template <class F> void onClick(F click) {
    clickRow = [this, click](size_t i) { click(rows[i]); };
  }
  void show(std::vector<T> data) {
    rows = std::move(data);
    count = rows.size();
    build();
  }
  Widget* rowOf(const T& value) { return liveRow(size_t(std::ranges::find(rows, value) - rows.begin())); }
  const std::vector<T>& data() const { return rows; }

 private:
  std::vector<T> rows;
};
template <class Ui, class T> inline constexpr reflect::Kind reflect::kindOf<RowList<Ui, T>> = reflect::Kind::Rows;
