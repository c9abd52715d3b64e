#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/ui/stars.h"
#include "core/ui/view.h"
#include "platform/draw/pictures.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// A way to a goal. Rows with the same id are the ways to one goal.
struct BaoDianData {
  i64 id, star;
  std::string_view title, title2, dest;  // title: the goal; title2: the way; dest: what it brings
  i64 link;
};
/// The player's handbook: advice for the first days, then the ways to each goal.
class dashenBaoDian : public BaseView {
  /// A page with advice, or with the ways to a goal.
  struct Page {
    i64 advice = 0;  // which advice, from 1; 0: the page is for a goal
    i64 goal = 0;    // the id of the goal; 0: the page is for advice
    bool operator==(const Page&) const = default;
  };
  struct PageRow {
    W name;
  };
  struct WayRow {
    W icon, stars, name, gain, btnGo;
  };
  struct {
    RowList<PageRow, Page> pages;
    RowList<WayRow, const BaoDianData*> ways;
    W title, area, advice;
  } ui = bound();

 public:
  dashenBaoDian() {
    listen<&dashenBaoDian::onDay>();
    ui.pages.onDraw([](PageRow& row, const Page& page) { row.name->setText(titleOf(page)); });
    ui.pages.onSelect([this](const Page& page) { show(page); });
    ui.ways.onDraw([this](WayRow& row, const BaoDianData* way) { draw(row, *way); });
  }
  void updateView() {
    showPages();
    ui.pages.selectAt(0);
  }

 private:
  void onDay(const Event::IsOtherDayChange&) {
    const Page read = *ui.pages.selected();
    showPages();
    // the page that the player was reading may have disappeared at midnight
    ui.pages.selectFirst([&](const Page& page) { return page == read; });
  }
  void showPages() {
    std::vector<Page> pages;
    const i64 day = the<GameData>().getServerStartDay();
    if (day >= book()["openDay"].number() && day <= book()["endDay"].number())
      for (i64 n = 1; n <= i64(book().list().size()); ++n) pages.push_back({.advice = n});
    for (auto& way : table<BaoDianData>().all()) {  // the ways to a goal stand together, and share a page
      const bool hasPage = !pages.empty() && pages.back().goal == way.id;
      if (!hasPage) pages.push_back({.goal = way.id});
    }
    ui.pages.show(std::move(pages));
  }
  static const Value& book() { return the<ConfigManager>().handWrittenTable("DaShenBaoDian"); }
  static std::string titleOf(const Page& page) {
    return page.advice ? book()[page.advice]["pageName"].text() : std::string(table<BaoDianData>().find(page.goal)->title);
  }
  /// The picture above a piece of advice; nothing if the owner hasn't brought that file.
  static std::string titleIn(std::string_view picture) {
    const auto size = the<Pictures>().fileSizeOf(std::string(picture));
    return size ? inText(picture, int(size->width), int(size->height)) + "<br/>" : "";
  }
  void show(const Page& page) {
    ui.title->setText(titleOf(page));
    std::string advice;
    if (page.advice)
      for (auto& entry : book()[page.advice].list()) advice += titleIn(entry["title"].text("")) + entry["des"].text() + "<br/><br/>";
    ui.advice->setText(advice);
    ui.area->scrollTo(0);
    std::vector<const BaoDianData*> ways;
    for (auto& way : table<BaoDianData>().group(page.goal))
      if (TransportUtil::leadsAnywhere(way.link)) ways.push_back(&way);
    ui.ways.show(std::move(ways));
  }
  void draw(WayRow& row, const BaoDianData& way) {
    updataXingXing(row.stars, {.lit = way.star, .count = 5, .side = 22});
    row.name->setText(std::string(way.title2));
    row.gain->setText(std::string(way.dest));
    const auto link = TransportUtil::linkOf(way.link);
    row.icon->setPictureName(link ? std::string(link->icon) : "");
    row.btnGo->setVisible(link && TransportUtil::checkCanShowGetWay(link->jump_id));
    row.btnGo->clicked = [this, id = way.link] { TransportUtil::leave(getWindow(), id); };
  }
};
const View<dashenBaoDian> view;
}  // namespace
