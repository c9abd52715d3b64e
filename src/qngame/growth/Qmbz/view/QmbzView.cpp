#include "core/ui/tabs.h"
#include "qngame/growth/Qmbz/QmbzController.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// clang-format off
const TabWindow window{{.name = "QmbzPageView", .sys_id = {SYS_QMBZ}, .red_dot = 100230000}, Frame::Window, "全民宝藏", {
        {"钻石", "QmbzView", 100231000},
        {"元宝", "QmbzView", 100232000},
        {"套装", "QmbzSuitView", 100233000}}};
// clang-format on

struct CollectionPage {
  struct Entry {
    i64 id;
    std::vector<CollectionPiece> pieces;
    bool isRed() const { return !pieces.empty() && pieces.front().claim == Claim::Ready; }  // pieces with a prize to claim come first
    bool operator==(const Entry&) const = default;
    bool isSame(const Entry& o) const { return id == o.id; }
  };
  std::vector<Entry> entries;
  bool operator==(const CollectionPage&) const = default;
};

/// Lists the pieces of the collections. The window of wanted bosses shows all of them; that of the collection has a tab for each kind of
/// prize.
class QmbzView : public FactsView<CollectionPage> {
  using Entry = CollectionPage::Entry;
  struct MenuRow {
    W self, name;
  };
  struct PieceRow {
    W name, whose, award, flag, btnGet, collector;
  };
  struct {
    W btnGetAll;
    RowList<MenuRow, Entry> menuList;
    RowList<PieceRow, CollectionPiece> equipList;
  } ui = bound();
  QmbzConst::VIEW_TYPE type = QmbzConst::YUANBAO;
  i64 chosen = 0;
  List called;  // the collections that had something to claim when the page was last shown

 public:
  QmbzView() {
    listen<&QmbzView::onCollectors>();
    onClick<&QmbzView::takeAll>(ui.btnGetAll);
    ui.menuList.onSelect([this](const Entry& entry) { select(entry.id); });
    ui.menuList.onDraw([](MenuRow& row, const Entry& entry) {
      row.name->setText(std::string(getCollection(entry.id)->name));
      row.self->redDot = entry.isRed();
    });
    ui.equipList.onDraw([this](PieceRow& row, const CollectionPiece& piece) { draw(row, piece); });
  }
  void changPageIndex(i64 index) override {
    type = getWindow().getRow().tabs != &window ? QmbzConst::ALL : index == 1 ? QmbzConst::DIAMOND : QmbzConst::YUANBAO;
    chosen = 0;
    refresh(true);
  }

 private:
  CollectionPage workOut() const override {
    CollectionPage page;
    for (auto* collection : collectionsOf(type)) page.entries.push_back({collection->id, piecesOf(myself(), *collection, type)});
    return page;
  }
  /// Selects a collection with a new prize, unless the player is claiming prizes of another one.
  void show(const CollectionPage& now) override {
    ui.menuList.show(now.entries);
    const auto red = std::ranges::find_if(now.entries, &Entry::isRed);
    const auto known = std::ranges::find(now.entries, chosen, &Entry::id);
    List calls;
    for (auto& entry : now.entries)
      if (entry.isRed()) calls.push_back(entry.id);
    const bool isNews = std::exchange(called, calls) != calls;
    const bool isKnown = known != now.entries.end();
    const bool stays = isKnown && (!isNews || known->isRed());
    auto wanted = isKnown ? known : now.entries.begin();
    if (!stays && red != now.entries.end()) wanted = red;
    if (wanted->id != chosen) ui.menuList.scrollInto(size_t(wanted - now.entries.begin()));
    ui.menuList.selectAt(size_t(wanted - now.entries.begin()));
  }
  void select(i64 id) {
    const bool isNew = std::exchange(chosen, id) != id;
    const auto& pieces = std::ranges::find(shown().entries, id, &Entry::id)->pieces;
    ui.equipList.show(pieces);
    ui.btnGetAll->grey = !std::ranges::count(pieces, Claim::Ready, &CollectionPiece::claim);
    if (!isNew) return;
    ui.equipList.scrollTo(0);
    const auto [key, extended] = CollectionKey::of(id);
    if (type != QmbzConst::DIAMOND) send<c2s::query_equip_collection_user>(key, false, extended);
    if (type != QmbzConst::YUANBAO) send<c2s::query_equip_collection_user>(key, true, extended);
  }
  /// For whom the piece is: helmets and jewellery of all jobs have the same name, and so do clothes for men and women.
  static std::string whoseIs(const CollectionPiece& piece) {
    return text("%s%s", JOB_NAME(piece.job), piece.sex == Female ? "·女" : piece.sex == Male ? "·男" : "");
  }
  void draw(PieceRow& row, const CollectionPiece& piece) {
    const auto& collection = *getCollection(chosen);
    const i64 item = itemOf(collection, piece);
    const Award award = awardOf(collection, piece);
    row.name->setText(text("<font underline = 1.5 align = center color = %s>%s</font>", getItemTextColor(item), getItemName(item)));
    row.whose->setText(collection.hasJobs ? whoseIs(piece) : "");
    row.name->clicked = [item] { the<TipController>().showItemCommTips(item); };
    row.award->setText(text("<img src = %s  valign = center></img>*%s", getItemIcon(award.id), award.num));
    row.flag->setVisible(piece.claim == Claim::Taken);
    row.btnGet->setVisible(piece.claim != Claim::Taken);
    row.btnGet->setText(piece.claim == Claim::Ready ? "领取" : "前往");
    row.btnGet->flash(piece.claim == Claim::Ready);
    row.btnGet->clicked = [this, piece] { press(piece); };
    const auto* collector = the<QmbzController>().getCollector(chosen, piece.bit());
    row.collector->setText(!collector ? "" : collector->empty() ? "虚位以待" : *collector);
  }
  void press(const CollectionPiece& piece) {
    if (piece.claim == Claim::Ready) return take({piece.job}, {piece.sentPart()});
    if (getCollection(chosen)->hasJobs) QmbzController::tellWhoFinds({piece.job, piece.sex});
    TransportUtil::split_event_by_str("@use,3,39,1,1,300");
    the<ViewManager>().close("QmbzPageView");
  }
  void take(List jobs, List parts) {
    const auto [key, extended] = CollectionKey::of(chosen);
    send<c2s::take_equip_collection_prize>(key, std::move(jobs), std::move(parts), extended);
  }
  void takeAll() {
    List jobs, parts;
    for (auto& piece : ui.equipList.data())
      if (piece.claim == Claim::Ready) {
        jobs.push_back(piece.job);
        parts.push_back(piece.sentPart());
      }
    if (jobs.empty()) return the<TipController>().showTip("暂无奖励可领取");
    take(std::move(jobs), std::move(parts));
  }
  void onCollectors(const Event::CollectorsChange&) { ui.equipList.redraw(); }
};
const View<QmbzView> view;
}  // namespace
