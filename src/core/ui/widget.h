#pragma once
#include "base/reflect.h"
#include "platform/widget/widget.h"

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

/// A list that makes widgets only for the rows in sight, however long it is. The layout gives it one row to copy. It also works with a
/// `row` or `column` of the layout, which shows all rows. Rows are drawn once a frame, however often the list gets new data. An entry that
/// is still in the new data keeps its widgets, so that a finger on a button, a glow or the place of an inner list isn't lost.
class RowsBase {
 public:
  static constexpr size_t none = size_t(-1);
  RowsBase();
  RowsBase(RowsBase&&);
  ~RowsBase();
  void attach(Widget& list);
  Widget& operator*() const { return *list; }  // the list itself
  Widget* operator->() const { return list; }
  const std::vector<std::unique_ptr<Widget>>& cells();  // the widgets of the rows in sight
  void onScroll(std::function<void()> fn) { scrolled = std::move(fn); }
  void redraw();
  void scrollTo(size_t row);    // scrolls the row to the top, or as far up as the list goes on below it
  void scrollInto(size_t row);  // scrolls just far enough to show the whole row
  void scrollToEnd();

 protected:
  std::function<void(Widget&, size_t)> drawRow;
  std::function<void(size_t)> clickRow;
  std::function<float(size_t)> heightOf;
  std::function<void()> scrolled;
  using Same = std::function<bool(size_t before, size_t now)>;
  void keep(size_t newCount, const Same& same);  // same: whether the old entry at `before` equals the new one at `now`
  void build();
  Widget* rowAt(size_t index);
  void choose(size_t index);
  Widget& getSample() { return *sample; }
  size_t count = 0, chosen = none;
  bool marksChoice = false;

 private:
  Widget* liveRow(size_t index);
  void becomeListIfNeeded();
  void follow();  // makes and removes widgets, as rows come into sight and leave it
  void put(Widget& row, size_t index);
  void draw(Widget& row, size_t index);
  void measure();
  Rect placeOf(size_t index) const;
  std::pair<size_t, size_t> inSight() const;
  struct Live {
    size_t index;
    Widget* widget;
    bool isDrawn = false;  // whether it was drawn since the list got its data
  };
  Widget* list = nullptr;
  std::unique_ptr<Widget> sample;
  std::vector<Live> live;
  std::vector<float> tops;          // where rows of unequal height begin, and where the last one ends
  size_t perLine = 1, perPage = 0;  // how many cells a line has, and a page; perPage is 0 unless the list turns pages
  float wide = 0, high = 0;         // from one cell to the next, to the right and down
};
/// Whether two rows show the same entry. A struct whose numbers may change has a method isSame() for that.
template <class T> bool isSameEntry(const T& a, const T& b) {
  if constexpr (requires { a.isSame(b); })
    return a.isSame(b);
  else
    return a == b;
}
/// A list whose rows show data:
///   RowList<PartRow, i64> partList;                                     a field of ui, beside the W
///   ui.partList.onDraw([this](PartRow& row, i64 part) { ... });         how a row looks
///   ui.partList.onSelect([this](i64 part) { ... });                     a click chooses a row, and its widget `select` marks it
///   ui.partList.show(parts);
/// A list inside a row is a RowList in the row's struct.
template <class Ui, class T> class RowList : public RowsBase {
 public:
  template <class F> void onDraw(F draw) {
    drawRow = [this, draw](Widget& w, size_t i) {
      Ui& ui = w.own<Bound>().ui;
      if constexpr (std::is_invocable_v<F, Ui&, const T&, size_t>)
        draw(ui, rows[i], i);
      else
        draw(ui, rows[i]);
    };
  }
  template <class F> void onClick(F click) {
    clickRow = [this, click](size_t i) {
      const T row = rows[i];  // a copy: the click may show others
      click(row);
    };
  }
  template <class F> void onSelect(F selected) {
    onChoice = selected;
    marksChoice = true;
    clickRow = [this](size_t i) { selectAt(i); };
  }
  /// Gives rows different heights: `height` returns that of a row.
  void onHeight(std::function<float(const T&)> height) {
    heightOf = [this, height](size_t i) { return height(rows[i]); };
  }
  void show(std::vector<T> data) {
    keep(data.size(), [&](size_t before, size_t now) { return isSameEntry(rows[before], data[now]); });
    rows = std::move(data);
    build();
  }
  /// Marks a row, and calls the function of onSelect().
  void selectAt(size_t index) {
    if (index >= rows.size()) return;
    choose(index);
    const T row = rows[index];
    if (const auto fn = onChoice) fn(row);
  }
  void select(const T& value) { selectAt(indexOf(value)); }
  /// Selects the first row for which `has` is true, such as one with a red dot, or the very first row if there is none.
  template <class F> void selectFirst(F has) {
    const auto at = std::ranges::find_if(rows, has);
    selectAt(at == rows.end() ? 0 : size_t(at - rows.begin()));
  }
  Found<T> selected() const { return chosen < rows.size() ? &rows[chosen] : nullptr; }
  size_t indexOf(const T& value) const { return size_t(std::ranges::find(rows, value) - rows.begin()); }
  Widget* rowOf(const T& value) { return rowAt(indexOf(value)); }  // the widget of that row; null unless it is in sight
  const std::vector<T>& data() const { return rows; }

 private:
  struct Bound {
    explicit Bound(Widget& w) { bindWidgets(&ui, reflect::fields<Ui>, w); }
    Ui ui;
  };
  std::vector<T> rows;
  std::function<void(const T&)> onChoice;
};
template <class Ui, class T> inline constexpr reflect::Kind reflect::kindOf<RowList<Ui, T>> = reflect::Kind::Rows;
