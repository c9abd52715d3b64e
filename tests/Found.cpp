#include <gtest/gtest.h>
#include "give.h"
#include "localserver/testclient.h"
#include "qngame/shared/common/Events.h"

/// Reads an item that the player doesn't have.
struct Careless : Owner {
  Careless() { listen<&Careless::on>(); }
  void on(const Event::OPTION_SUC&) { seen = the<BagController>().getHasWearEquipByPos(3, PACKAGE_TYPE_NORMAL)->item_type; }
  i64 seen = -1;
};
struct Careful : Owner {
  Careful() { listen<&Careful::on>(); }
  void on(const Event::OPTION_SUC&) { ++seen; }
  int seen = 0;
};
/// A handler that reads something missing must be reported, and not called again. The client and the other handlers must go on.
TEST(Run, continuesAfterAnErrorInAHandler) {
  TestClient client;
  Careless careless;
  Careful careful;
  for (int i = 0; i < 2; ++i) dispatch(Event::OPTION_SUC{OP_HC_SUC});
  EXPECT_EQ(careful.seen, 2);
  EXPECT_EQ(client.errors(), std::vector<std::string>{"OPTION_SUC: no such Item"});
  client.errors().clear();
}
#include "core/ui/view.h"
namespace {
/// A click on a row fills the list anew, and replaces the handler that is running. The next click closes the view.
struct SelfRebuild : BaseView {
  struct Row {
    W stage;
  };
  struct {
    RowList<Row, i64> stageList;
  } ui = bound();
  SelfRebuild() {
    ui.stageList.onDraw([](Row& r, i64 n) { r.stage->setText(std::to_string(n)); });
    // A text of this length has memory of its own, so the sanitizer would notice if the handler were destroyed too early.
    ui.stageList.onClick([this, text = std::string(40, 'x')](i64 n) {
      ui.stageList.show({n + 1, n + 2});
      ui.stageList.onClick([this](i64) { close(); });
      last = text;  // the running handler must still exist
    });
    ui.stageList.show({1, 2});
  }
  std::string last;
};
const View<SelfRebuild> selfRebuild{{.layout = "JingJiePreview"}};
}  // namespace
TEST(Rows, aClickMayRebuildItsRowAndCloseItsView) {
  TestClient c;
  the<ViewManager>().open("SelfRebuild");
  c.click("SelfRebuild", "stageList.1");
  EXPECT_EQ(c.text("SelfRebuild", "stageList.0.stage"), "3");
  c.click("SelfRebuild", "stageList.0");
  EXPECT_FALSE(the<ViewManager>().getOpenedUI("SelfRebuild"));
  c.step(0.2);
}
namespace {
int fired, heard;
struct Busy : BaseView {
  Timer tick = every(0.01, [] { ++fired; });
  Busy() { listen<&Busy::on>(); }
  void on(const Event::OPTION_SUC&) { ++heard; }
};
const View<Busy> busy{{.layout = "JingJiePreview"}};
}  // namespace
TEST(Views, aClosedViewReceivesNothing) {
  TestClient c;
  fired = heard = 0;
  the<ViewManager>().open("Busy");
  the<ViewManager>().close("Busy");
  dispatch(Event::OPTION_SUC{OP_HC_SUC});
  c.step(0.3);
  EXPECT_EQ(fired, 0);
  EXPECT_EQ(heard, 0);
}
namespace {
/// Its layout, Numbered.ui, has the labels item_1 to item_3 with the texts a, b and c. Within `box`, another item_1 has the text d.
struct Numbered : BaseView {
  struct Box {
    W self, item_1;
  };
  struct {
    std::array<W, 3> item_;
    W item_2;
    Box box;
  } ui = bound();
  std::string all() { return *ui.item_[0]->text + *ui.item_[1]->text + *ui.item_[2]->text + *ui.item_2->text + *ui.box.item_1->text; }
};
const View<Numbered> numbered;
}  // namespace
TEST(Views, numberedWidgetsBecomeAnArray) {
  TestClient c;
  the<ViewManager>().open("Numbered");
  EXPECT_EQ(static_cast<Numbered*>(the<ViewManager>().getOpenedUI("Numbered"))->all(),
            "abcbd");  // the array of three, item_2 alone, and the one in the box
}
