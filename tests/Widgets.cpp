#include <gtest/gtest.h>

#include "core/ui/menu.h"
#include "core/ui/widget.h"
#include "localserver/testclient.h"
#include "platform/draw/canvas.h"
#include "platform/draw/font.h"
#include "platform/os/files.h"
#include "platform/widget/layout.h"
#include "platform/widget/screen.h"

struct Widgets : testing::Test, TestClient {
  Widget& put(std::string_view layout) {
    Widget& w = the<Screen>().getRoot().add(parseLayout("test.ui", layout));
    arrange(w);
    return w;
  }
  void touch(float x, float y) {
    the<Screen>().touchBegan(x, y);
    the<Screen>().touchEnded(x, y);
  }
  void drag(float x, float fromY, float toY) {
    the<Screen>().touchBegan(x, fromY);
    for (int i = 1; i <= 10; ++i) {
      the<Screen>().touchMoved(x, fromY + (toY - fromY) * float(i) / 10);
      step(0.05);
    }
    the<Screen>().touchEnded(x, toY);
  }
};

static std::string errorOf(std::string_view layout) {
  try {
    parseLayout("a.ui", layout);
  } catch (const std::exception& e) { return e.what(); }
  return "none";
}
TEST_F(Widgets, layoutMistakesNameFileLineAndWord) {
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"view 10x10 framed", "a.ui:1: a view has no name in its layout: write - instead of framed: "},
      {"view 10x10\n  buton a", "a.ui:2: buton is not a kind of widget. The kinds are view panel "},
      {"view 10x10\n\n    label a", "a.ui:3: a widget must be indented by two spaces more than the one that holds it: "},
      {"view 10x10\n  label a bold", "a.ui:2: unknown word bold: "},
      {"view 10x10\n  label 5,5 9x9 center",
       "a.ui:2: center would be taken for the name. Write the name right after the kind, or - for none: "},
      {"view 10x10\n  label a 5,5 20,20", "a.ui:2: 20,20 is a second position. If it is the size, write it like 40x40: "},
      {"view 10x10\n  button a\n  button a", "a.ui:3: a widget beside it is already called a: "},
      {"view 10x10\n  label a gap=x", "a.ui:2: x is not a number: "},
      {"view 10x10\n  label a #12345g", "a.ui:2: #12345g is not a colour such as #ff8000: "},
      {"view 10x10\n  label a \"open", "a.ui:2: the closing quote is missing: "},
      {"view 10x10\n  panel a like=b", "a.ui:2: like=b needs a widget of that name further up: "},
      {"view 10x10\nview 10x10", "a.ui:2: a layout can have only one widget that isn't indented: "},
      {"# nothing", "a.ui is empty"},
  };
  for (auto [layout, error] : cases) EXPECT_TRUE(errorOf(layout).starts_with(error)) << errorOf(layout);
}
TEST_F(Widgets, layoutsPlaceWidgetsInRowsAndColumns) {
  Widget& v = put(R"(view 400x300
  row cells 20,10 360x50 gap=10 center
    holder item_1..3 50x50
      label count
  column lines 0,100 gap=4
    label a "一行"
    label b 60x0 "很长的一行文字会换行"
  holder box_1..3 5,200 20x20 step=30,0
)");
  EXPECT_EQ(v.child("item_1").x, 95);  // 3 * 50 + 2 * 10 in the middle of 360
  EXPECT_EQ(v.child("item_3").x, 215);
  EXPECT_TRUE(v.child("item_3").find("count"));
  EXPECT_EQ(v.child("b").y, v.child("a").height + 4);
  EXPECT_GT(v.child("b").height, v.child("a").height * 2);
  EXPECT_EQ(v.child("box_3").x, 65);
}
/// The main button of a window must be the largest button with a word, and not an arrow.
TEST_F(Widgets, theLargestButtonWithAWordIsTheMainOne) {
  Widget& v = put("view 400x300\n  button back 0,0 60x60 \"<\"\n  button next 340,0 60x60 \">\"\n  button take 100,200 160x52 \"领 取\"");
  EXPECT_TRUE(v.child("take").getIntParam("main"));
  EXPECT_FALSE(v.child("next").getIntParam("main"));
}
TEST_F(Widgets, textsShrinkUntilTheyFit) {
  Widget& v = put("view 400x300\n  label a 0,0 100x25 \"一二三四五六七\"\n  button b 0,40 90x40 \"领取全部\"");
  for (const char* name : {"a", "b"}) {
    const auto& block = v.child(name).getTextBlock();
    EXPECT_EQ(block.lines, 1) << name;
    EXPECT_LE(block.width, v.child(name).width) << name;
  }
}

TEST_F(Widgets, wordsOfTwoCharactersLookTheSameOnAllButtons) {
  Widget& v =
      put("view 400x300\n  button a 0,0 150x40 \"领取\"\n  button b 0,40 150x40 \"领 取\"\n  button c 0,80 150x40 \"领  取\"\n"
          "  label e 0,160 150x40 \"领取\"");
  const auto width = [&](const char* name) { return v.child(name).getTextBlock().width; };
  EXPECT_EQ(width("a"), width("b"));
  EXPECT_EQ(width("a"), width("c"));
  EXPECT_GT(width("a"), width("e"));
  EXPECT_EQ(*v.child("a").text, "领取");  // the text itself isn't changed
}

TEST_F(Widgets, markupIsReadAsAuthorsWriteIt) {
  struct Case {
    std::string_view markup, letters;
    unsigned colour;  // the colour of the last letters
  };
  const unsigned plain = 0xe8dcc0;
  const Case cases[] = {
      {"<font color = #ff0000>a", "a", 0xff0000},  // the tag is never closed
      {"<font color='#ff0000'>a<font color=#00ff00>b</font>c</font>d", "abcd", plain},
      {"<font color='#ff0000'>a<font color=#00ff00>b</font>c", "abc", 0xff0000},
      {"</font>a", "a", plain},
      {"a < b > c", "a < b > c", plain},
      {"a<br/>b<BR>", "a\nb<BR>", plain},
      {"<img src ='gold.png'  valign = center></img>7", "7", plain},
      {"<font color=>a</font>", "a", plain},
  };
  for (auto& c : cases) {
    const TextBlock b = layoutText(the<Fonts>(), c.markup, {});
    EXPECT_EQ(plainText(c.markup), c.letters);
    ASSERT_FALSE(b.runs.empty()) << c.markup;
    EXPECT_EQ(b.runs.back().look.colour, rgb(c.colour)) << c.markup;
  }
  const std::string hostile = "<font size=96>我<lt>&lt;<br>";
  EXPECT_EQ(plainText("a" + escapeMarkup(hostile) + "b"), "a" + hostile + "b");
  const TextBlock right = layoutText(the<Fonts>(), "<font align = right>ab</font>", {}, 200);
  EXPECT_FLOAT_EQ(right.runs[0].x + right.runs[0].width, 200);
}
TEST_F(Widgets, noLineBeginsWithAComma) {
  const float width = the<Fonts>().width("一二三四", 20);
  for (auto& run : layoutText(the<Fonts>(), "一二三四，五六七八。九", {}, width).runs) {
    EXPECT_FALSE(run.letters.starts_with("，") || run.letters.starts_with("。")) << run.letters;
    EXPECT_LE(run.width, width);
  }
}
TEST_F(Widgets, centredLinesAreAboutEquallyLong) {
  constexpr float letter = 20;
  const auto lettersPerLine = [](const char* markup) {
    std::map<float, float> lines;  // the width of each line, by its y
    for (auto& run : layoutText(the<Fonts>(), markup, {.size = int(letter)}, 10 * letter).runs) lines[run.y] += run.width;
    std::vector<float> letters;
    for (auto& [y, width] : lines) letters.push_back(std::round(width / letter));
    return letters;
  };
  EXPECT_EQ(lettersPerLine("<font align=center>一二三四五六七八九十一</font>"), (std::vector<float>{6, 5}));
  EXPECT_EQ(lettersPerLine("一二三四五六七八九十一"), (std::vector<float>{10, 1}));
  // not centred, but a short name in a colour of its own isn't broken in two
  EXPECT_EQ(lettersPerLine("一二三四五六七八<font color=red>寻龙令</font>九"), (std::vector<float>{8, 4}));
}

TEST_F(Widgets, theFrontWidgetTakesTheTouch) {
  Widget& v = put(R"(view 400x300
  button below 0,0 100x100
  panel cover 0,0 60x60
  panel wall 60,0 40x100 swallow
  scroll area 200,0 100x100
    button inside 0,50 100x100
)");
  std::string hits;
  for (const char* name : {"below", "inside"}) v.child(name).clicked = [&hits, name] { hits += name[0]; };
  touch(10, 10);    // through a panel that lets touches pass
  touch(80, 10);    // on the wall, which takes the touch
  touch(250, 80);   // on the visible part of the button in the scroll view
  touch(250, 120);  // on the part that the scroll view cuts off
  EXPECT_EQ(hits, "bi");
  v.child("below").enabled = false;
  touch(10, 10);
  EXPECT_EQ(hits, "bi");
}
TEST_F(Widgets, eachFingerHasItsOwnButton) {
  Widget& v = put("view 400x300\n  button more 0,0 50x50 repeats\n  button other 200,0 50x50");
  int more = 0, other = 0;
  v.child("more").clicked = [&] { ++more; };
  v.child("other").clicked = [&] { ++other; };
  the<Screen>().touchBegan(10, 10, 1);
  step(1);
  touch(210, 10);  // another finger presses meanwhile
  the<Screen>().touchEnded(10, 10, 1);
  EXPECT_GE(more, 4);
  EXPECT_EQ(other, 1);

  // A finger that has moved away from its button presses nothing.
  the<Screen>().touchBegan(210, 10);
  the<Screen>().touchMoved(390, 290);
  the<Screen>().touchEnded(390, 290);
  EXPECT_EQ(other, 1);
}
TEST_F(Widgets, aButtonIsDisabledUntilTheAnswer) {
  Widget& button = put("button 100x40");
  int requests = 0;
  button.clicked = [&] {
    ++requests;
    button.rest(3);
  };
  const auto pressAndCountRequests = [&] {
    touch(10, 10);
    return std::exchange(requests, 0);
  };
  EXPECT_EQ(pressAndCountRequests(), 1);
  EXPECT_EQ(pressAndCountRequests(), 0);
  button.wake();
  EXPECT_EQ(pressAndCountRequests(), 1);
  step(2.5);
  EXPECT_EQ(pressAndCountRequests(), 0);
  step(1);
  EXPECT_EQ(pressAndCountRequests(), 1);
  button.setEnabled(false);  // the answer says that nothing is left to request
  button.wake();
  step(4);
  EXPECT_EQ(pressAndCountRequests(), 0);
}
TEST_F(Widgets, aButtonTurnsGreyOnlyDuringALongWait) {
  Widget& button = put("button 100x40");
  button.rest(3);  // from now on, it ignores touches; `enabled` says whether it looks so, too
  step(0.25);      // the usual time for an answer
  EXPECT_TRUE(button.enabled);
  step(0.75);
  EXPECT_FALSE(button.enabled);
}
TEST_F(Widgets, aHelpButtonOpensItsText) {
  put("button 100x40 help=460");
  touch(10, 10);
  EXPECT_TRUE(the<ViewManager>().isOpened("TextTipsView"));
}
TEST_F(Widgets, aClickMayRemoveItsOwnWidget) {
  Widget& v = put("view 400x300\n  panel box 0,0 100x100\n    button a 0,0 50x50");
  Widget& a = v.child("a");
  a.clicked = [&v, text = std::string(100, 'x')] {
    v.destroyChildren();
    EXPECT_EQ(text.size(), 100u);
  };
  a.flash(true);  // the screen then also keeps it among the widgets that it animates
  touch(10, 10);
  step(0.2);
  EXPECT_TRUE(v.children.empty());
}

TEST_F(Widgets, editBoxesKeepTheirRules) {
  Widget& v = put("view 400x300\n  edit name 0,0 200x40 limit=4\n  edit amount 0,50 200x40 digits\n  edit words 0,100 200x40");
  Editor& editor = the<Screen>().editor;
  std::string done;
  v.child("name").entered = [&](const std::string& t) { done = t; };
  touch(10, 10);
  editor.type("风云天下第一");
  editor.press(Editor::Key::Left);
  editor.press(Editor::Key::Back);
  editor.type("a\n");
  EXPECT_EQ(v.child("name").text, "风云a下");
  touch(10, 60);
  EXPECT_EQ(done, "风云a下");
  editor.type("1x２-3");  // ２ is a digit as wide as a Chinese character
  editor.press(Editor::Key::Done);
  editor.type("4");
  EXPECT_EQ(v.child("amount").text, "123");
  touch(10, 110);
  editor.type(std::string(100'000, 'x'));  // a pasted text
  EXPECT_EQ(v.child("words").text->size(), 100u);
}
TEST_F(Widgets, aTouchBetweenLettersMovesTheCursor) {
  Widget& box = put("edit 200x40");
  auto& screen = the<Screen>();
  screen.touchBegan(190, 20);
  screen.editor.type("云天");
  screen.touchEnded(190, 20);
  step(1);
  const float letter = the<Fonts>().width("云", box.style->size);
  screen.touchBegan(Editor::margin + letter * 1.2f, 20);
  screen.editor.type("上");
  EXPECT_EQ(box.text, "云上天");
}
TEST_F(Widgets, aSecondQuickTouchSelectsTheWholeText) {
  Widget& box = put("edit 200x40");
  /// Touches the box that many times in quick succession, types a word, and returns the text that is in the box then.
  const auto touchAndType = [&](int touches, std::string_view word) {
    step(1);
    for (int i = 0; i < touches; ++i) {
      touch(190, 10);  // behind the last letter
      step(0.1);
    }
    the<Screen>().editor.type(word);
    return std::string(*box.text);
  };
  EXPECT_EQ(touchAndType(2, "云"), "云");
  EXPECT_EQ(touchAndType(1, "天"), "云天");
  EXPECT_EQ(touchAndType(2, "风"), "风");
  EXPECT_EQ(touchAndType(3, "雨"), "雨");
}
TEST_F(Widgets, onlySelectedTextIsCopiedAndNoPasswords) {
  put("view 400x300\n  edit name 0,0 200x40\n  edit password 0,50 200x40 secret");
  Editor& editor = the<Screen>().editor;
  for (const auto& [y, copied] : {std::pair(10, "abc"), {60, ""}}) {
    touch(10, float(y));
    editor.type("abc");
    EXPECT_EQ(editor.getChosen(), "");
    editor.press(Editor::Key::All);
    EXPECT_EQ(editor.getChosen(), copied);
  }
}

struct Lists : Widgets {
  struct Cell {
    W number;
  };
  struct Line {
    W self, select;
    RowList<Cell, i64> cells;
  };
  struct Ui {
    RowList<Line, i64> list;
  } ui;
  static constexpr int inSight = 6;  // how many rows of a long list the player sees
  int drawn = 0;                     // how many times a row was drawn
  /// Shows the list, with these words in its line of the layout. Each row is 50 points high, and 10 apart from the next one.
  void bind(std::string_view words) {
    Widget& v = put(::text(R"(view 400x300
  list list 0,0 200x300 gap=10 %s
    line 90x50
      panel select
      row cells
        panel cell 10x10
          label number
)",
                           words));
    bindWidgets(&ui, reflect::fields<Ui>, v);
    ui.list.onDraw([this](Line& line, i64 n) {
      ++drawn;
      line.cells.onDraw([](Cell& cell, i64 digit) { cell.number->setText(std::to_string(digit)); });
      line.cells.show(List(size_t(n % 4), n));  // up to three cells
    });
  }
  static List firstNumbers(i64 n) {
    List all(static_cast<size_t>(n));
    for (i64 i = 0; i < n; ++i) all[size_t(i)] = i;
    return all;
  }
};
/// A page may have a widget with the same name as one in the rows of its list. Its text must not go into the row that the list copies.
TEST_F(Lists, keepNamesInRowsApartFromThoseOfThePage) {
  struct Row {
    W name;
  };
  struct {
    W name;
    RowList<Row, i64> list;
  } page;
  constexpr std::string_view layout =
      "view 400x300\n  list list 0,0 200x300\n    line 90x50\n      label name\n  panel a 90x50\n    label name";
  Widget& v = put(layout);
  bindWidgets(&page, reflect::fields<decltype(page)>, v);
  EXPECT_EQ(page.name.widget, &v.child("a").child("name"));
  Widget& twice = put(std::string(layout) + "\n  panel b 90x50\n    label name");
  bindWidgets(&page, reflect::fields<decltype(page)>, twice);
  ASSERT_EQ(errors().size(), 1u);
  EXPECT_EQ(errors()[0],
            "view: test.ui: several widgets are called \"name\". Rename them, or bind each by its panel: struct { W name; } PANEL;");
  errors().clear();
}
TEST_F(Lists, onlyRowsInSightExist) {
  bind("");
  ui.list.show(firstNumbers(10000));
  EXPECT_LE(ui.list.cells().size(), 7u);
  EXPECT_EQ(ui.list.rowOf(3)->child("cells").children.size(), 3u);  // row n has n % 4 cells
  ui.list.scrollTo(9000);
  EXPECT_LE(ui.list.cells().size(), 7u);
  EXPECT_EQ(ui.list.rowOf(9001)->child("number").text, "9001");
  EXPECT_EQ(ui.list.rowOf(3), nullptr);
  ui.list.show(firstNumbers(2));  // the list is shorter now, so it can't stay scrolled that far
  EXPECT_TRUE(ui.list.rowOf(0));
}
TEST_F(Lists, areDrawnOnceAFrameOrWhenRead) {
  bind("");
  for (i64 n = 10; n < 300; ++n) ui.list.show(firstNumbers(n));
  EXPECT_EQ(drawn, 0);
  step(0.1);
  EXPECT_EQ(drawn, inSight);

  // Before the next frame, a new row can be found by its value, by a search through the whole page, or by a touch.
  ui.list.show({7});
  EXPECT_EQ(ui.list.rowOf(7)->child("number").text, "7");

  ui.list.show({5});
  Widget& page = *ui.list->parent;
  EXPECT_EQ(page.child("number").text, "5");

  ui.list.show({9, 10});
  i64 clicked = 0;
  ui.list.onClick([&](i64 n) { clicked = n; });
  touch(50, 70);
  EXPECT_EQ(clicked, 10);
}
TEST_F(Lists, areNotDrawnWhileTheirPageIsHidden) {
  bind("");
  ui.list.show({9, 10});
  step(0.1);
  const int before = drawn;
  Widget& page = *ui.list->parent;
  page.visible = false;
  ui.list.show(firstNumbers(100));
  step(0.1);
  EXPECT_EQ(drawn, before);
  page.visible = true;
  step(0.1);
  EXPECT_EQ(drawn, before + inSight);
}
TEST_F(Lists, aDragScrollsAndDoesNotClick) {
  bind("");
  i64 clicked = -1;
  ui.list.onClick([&](i64 n) { clicked = n; });
  ui.list.show(firstNumbers(100));
  drag(50, 250, 50);
  EXPECT_GE(ui.list->scrolling->offset, 180);
  EXPECT_EQ(clicked, -1);
  step(3);  // until the list has stopped
  const float stopped = ui.list->scrolling->offset;
  EXPECT_GT(stopped, 200);
  step(1);
  EXPECT_EQ(ui.list->scrolling->offset, stopped);
  touch(50, 30);
  constexpr float rowAndGap = 60;
  EXPECT_EQ(clicked, i64((stopped + 30) / rowAndGap));
}
/// A list with 100 rows, which counts their clicks.
struct RollingLists : Lists {
  int clicks = 0;
  RollingLists() {
    bind("");
    ui.list.onClick([this](i64) { ++clicks; });
    ui.list.show(firstNumbers(100));
    step(0.1);
  }
  void roll() { drag(50, 250, 50); }
  void touchFirstRow() { touch(50, 30); }
};
TEST_F(RollingLists, aFingerThatStopsTheListPressesNothing) {
  ui.list->parent->clicked = [this] { ++clicks; };
  for (const float x : {50.f, 150.f}) {  // on a row, and beside it, where the finger touches the window behind the list
    roll();
    step(0.1);
    touch(x, 30);
    const float stopped = ui.list->scrolling->offset;
    step(1);
    EXPECT_EQ(ui.list->scrolling->offset, stopped);
    EXPECT_EQ(clicks, 0);
  }
  touchFirstRow();
  EXPECT_EQ(clicks, 1);
}
TEST_F(RollingLists, aPressByKeyboardCounts) {
  roll();
  the<Screen>().click(**ui.list.cells().begin());
  EXPECT_EQ(clicks, 1);
}
TEST_F(RollingLists, aTouchCountsAsSoonAsTheEndIsReached) {
  ui.list.scrollToEnd();
  ui.list->scrollTo(ui.list->scrolling->offset - 20);
  roll();
  step(0.1);
  touchFirstRow();
  EXPECT_EQ(clicks, 1);
}
TEST_F(Lists, aClickSelectsAndMarksOneRow) {
  bind("columns=2");
  List chosen;
  ui.list.onSelect([&](i64 n) { chosen.push_back(n); });
  ui.list.show(firstNumbers(20));
  touch(150, 70);
  touch(10, 10);
  EXPECT_EQ(chosen, (List{3, 0}));
  EXPECT_TRUE(ui.list.rowOf(0)->child("select").visible);
  EXPECT_FALSE(ui.list.rowOf(3)->child("select").visible);
  ui.list.selectFirst([](i64 n) { return n > 100; });
  EXPECT_EQ(*ui.list.selected(), 0);
}
TEST_F(Lists, aPagedListStopsAtWholePages) {
  bind("columns=2 across paged");  // 2 x 5 cells on each page
  ui.list.show(firstNumbers(25));
  EXPECT_EQ(ui.list->scrolling->content, 600);
  ui.list.scrollTo(12);
  EXPECT_EQ(ui.list->getPageIndex(), 1);
  EXPECT_EQ(ui.list.rowOf(13)->getWorldRect().x, 100);
  the<Screen>().touchBegan(150, 10);
  for (float x : {120.f, 60.f, 20.f}) {
    the<Screen>().touchMoved(x, 10);
    step(0.05);
  }
  the<Screen>().touchEnded(20, 10);
  step(2);
  EXPECT_EQ(ui.list->scrolling->offset, 400);
  // A short, quick stroke also turns the page: to the right, back to the one before; to the left, on to the next one, if there is one.
  for (const auto [to, offset] : {std::pair(190.f, 200), {110.f, 400}, {140.f, 400}}) {
    the<Screen>().touchBegan(150, 10);
    for (int i = 1; i <= 2; ++i) {
      the<Screen>().touchMoved(150 + (to - 150) * float(i) / 2, 10);
      step(0.05);
    }
    the<Screen>().touchEnded(to, 10);
    step(2);
    EXPECT_EQ(ui.list->scrolling->offset, offset);
  }
}
TEST_F(Lists, shortLinesOfACentredListStandInItsMiddle) {
  bind("columns=2 center");
  constexpr float left = 5, middle = 55, right = 105;
  ui.list.show(firstNumbers(3));
  EXPECT_EQ(ui.list.rowOf(0)->getWorldRect().x, left);
  EXPECT_EQ(ui.list.rowOf(2)->getWorldRect().x, middle);
  ui.list.show(firstNumbers(20));  // now the last line is full, too
  ui.list.scrollTo(18);
  EXPECT_EQ(ui.list.rowOf(19)->getWorldRect().x, right);
}
/// A `row` of the layout has room for some entries. The owner's tables may have more, or none.
TEST_F(Lists, aRowWithTooManyEntriesCanBeDragged) {
  struct {
    RowList<Cell, i64> row;
  } page;
  Widget& v = put("view 400x300\n  panel prizes 0,0 200x100 framed \"奖励\"\n    row row 10,40 100x40 gap=10\n      panel cell 20x20");
  bindWidgets(&page, reflect::fields<decltype(page)>, v);
  page.row.show({});
  EXPECT_EQ(page.row->text, "暂无");  // otherwise the heading would stand above nothing
  page.row.show(firstNumbers(3));
  EXPECT_FALSE(page.row->scrolling);
  page.row.show(firstNumbers(9));
  const Rect room = page.row->getWorldRect();
  for (const i64 entry : {0, 8}) {
    page.row.scrollInto(size_t(entry));
    ASSERT_TRUE(page.row.rowOf(entry)) << entry;
    const Rect at = page.row.rowOf(entry)->getWorldRect();
    EXPECT_GE(at.x, room.x) << entry;
    EXPECT_LE(at.x + at.width, room.x + room.width) << entry;
  }
}
/// A list may be filled anew while a finger lies on it. The touch counts if the entry is still there.
TEST_F(Lists, aTouchIsForTheEntryOnWhichItBegan) {
  bind("");
  List chosen;
  ui.list.onSelect([&](i64 n) { chosen.push_back(n); });
  ui.list.show({1, 2, 3});
  constexpr float x = 50, y = 70;  // on the second row
  the<Screen>().touchBegan(x, y);
  for (i64 n = 10; n < 20; ++n) {
    ui.list.show({1, 2, 3, n});
    step(0.05);
  }
  the<Screen>().touchEnded(x, y);
  EXPECT_EQ(chosen, List{2});

  the<Screen>().touchBegan(x, y);
  ui.list.show({7, 3, 2});  // another entry stands in that place now
  the<Screen>().touchEnded(x, y);
  EXPECT_EQ(chosen, List{2});
}
TEST_F(Lists, anEntryKeepsItsWidgetWhenItMoves) {
  bind("");
  ui.list.show({1, 2, 3});
  ui.list.select(2);
  Widget* const two = ui.list.rowOf(2);
  two->child("select").rest(10);  // a button does this until the server answers
  step(0.5);                      // after a while, it becomes grey

  ui.list.show({7, 3, 2});
  EXPECT_EQ(ui.list.rowOf(2), two);
  EXPECT_EQ(ui.list.cells().back().get(), two);
  EXPECT_EQ(two->y, 120);
  EXPECT_EQ(*ui.list.selected(), 2);
  EXPECT_TRUE(two->child("select").visible);
  EXPECT_FALSE(two->child("select").enabled);

  ui.list.show({7, 3});
  EXPECT_EQ(ui.list.selected(), nullptr);
  EXPECT_EQ(ui.list.cells().size(), 2u);
}
TEST_F(Lists, rowsCanHaveDifferentHeights) {
  bind("");
  ui.list.onHeight([](i64 n) { return n % 2 ? 100.f : 20.f; });
  ui.list.show(firstNumbers(1001));
  ui.list.scrollToEnd();
  EXPECT_FLOAT_EQ(ui.list.rowOf(1000)->getWorldRect().bottom(), 300);
  EXPECT_FLOAT_EQ(ui.list.rowOf(999)->getWorldRect().height, 100);
}

TEST_F(Widgets, onlyChangedPartsAreDrawn) {
  Widget& v = put("view - 800x600 framed \"标题\"\n  button a 100,100 100x40 \"一\"\n  button b 400,400 100x40 \"二\"");
  const auto redrawnShare = [&] {
    the<Screen>().savePicture((the<Files>().getWritablePath() / "a.png").string());
    return the<Screen>().getCanvas().getRedrawnShare();
  };
  EXPECT_GT(redrawnShare(), 0.9);
  EXPECT_EQ(redrawnShare(), 0);
  v.child("b").text = "三";
  const double small = redrawnShare();
  EXPECT_GT(small, 0);
  EXPECT_LT(small, 0.01);
}

struct Menus : Widgets {
  struct Label {
    W self, name;
  };
  struct Ui {
    widgetMenu<Label, std::string, Label, i64> menu;
  } ui;
  List chosen;
  Menus() {
    Widget& v = put(R"(view 400x300
  list menu 0,0 200x120 gap=5
    line 200x30
      panel firstBase 200x30
        label name 0,0 100x20
        picture arrow 150,5 20x20
      panel secondBase 10,0 190x45
        label name 0,0 100x20
        picture select 190x45
)");
    bindWidgets(&ui, reflect::fields<Ui>, v);
    ui.menu.onDrawFirst([](Label& row, const std::string& title) { row.name->setText(title); });
    ui.menu.onDrawSecond([](Label& row, i64 n) { row.name->setText(std::to_string(n)); });
    ui.menu.onSelect([this](i64 n) { chosen.push_back(n); });
    ui.menu.show({{"a", {11, 12}}, {"b", {21, 22, 23}}, {"c", {}}});
  }
};
TEST_F(Menus, onlyOneGroupIsOpen) {
  // a group is 30 pixels high, an entry 45, and a gap 5
  touch(20, 50);  // opens group b
  EXPECT_EQ(ui.menu->scrolling->content, 3 * 30 + 3 * 45 + 5 * 5);
  EXPECT_EQ(ui.menu->scrolling->offset, 30 + 5) << "b should move to the top, as its entries don't all fit below it";
  touch(20, 70);  // the first entry of b
  ui.menu->scrollTo(0);
  touch(20, 10);  // opens group a, which closes b
  EXPECT_EQ(ui.menu.getOpenGroup(), 0u);
  EXPECT_EQ(ui.menu->scrolling->content, 3 * 30 + 2 * 45 + 4 * 5);
  touch(20, 10);
  EXPECT_EQ(ui.menu.getOpenGroup(), std::nullopt);
  EXPECT_EQ(chosen, List{21});
}
TEST_F(Menus, aSelectedEntryIsOpenedMarkedAndInSight) {
  ui.menu.selectFirst([](i64 n) { return n == 23; });
  EXPECT_EQ(chosen, List{23});
  const Widget* marked = nullptr;
  for (auto& row : ui.menu.cells())
    if (row->child("select").isShown()) marked = row.get();
  ASSERT_TRUE(marked);
  EXPECT_FLOAT_EQ(marked->getWorldRect().bottom(), ui.menu->getWorldRect().bottom()) << "the menu should scroll just far enough";
  ui.menu.selectFirst([](i64) { return false; });  // no entry suits, so the first one is selected
  EXPECT_EQ(*ui.menu.getSelected(), 11);
}
