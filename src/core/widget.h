#pragma once
#include "base/reflect.h"
#include "platform/layout.h"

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

/// A list of which only the rows in sight exist, however long it is. The layout gives it one row to copy.
class RowsBase {
 public:
  RowsBase();
  RowsBase(RowsBase&&);
  ~RowsBase();
  void attach(Widget& list);
  void redraw();
  void scrollTo(size_t row);

 protected:
  std::function<void(Widget&, size_t)> drawRow;
  std::function<void(size_t)> clickRow;
  void build();
  Widget* liveRow(size_t index);
  size_t count = 0;

 private:
  void follow();
  void place(Widget& row, size_t index);
  float step() const;
  size_t lines() const;
  struct Live {
    size_t index;
    Widget* widget;
  };
  Widget* list = nullptr;
  std::unique_ptr<Widget> sample;
  std::vector<Live> live;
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
