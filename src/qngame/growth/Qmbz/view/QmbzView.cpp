#include "core/ui/tabs.h"
#include "qngame/growth/Qmbz/QmbzController.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
constexpr bool anew = true;  // refresh(anew) draws the page even if its record is still the same

// clang-format off
const TabWindow ownWindow{{.name = "QmbzPageView", .sys_id = {SYS_QMBZ}, .red_dot = 100230000}, Frame::Window, "全民宝藏", {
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
    W self, name, spPic;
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
  List withPrizes;  // the collections that had something to claim when the page was last shown

 public:
  QmbzView() {
    listen<&QmbzView::onCollectors>();
    onClick<&QmbzView::takeAll>(ui.btnGetAll);
    ui.menuList.onSelect([this](const Entry& entry) { select(entry.id); });
    ui.menuList.onDraw([](MenuRow& row, const Entry& entry) {
      row.name->setText(std::string(getCollection(entry.id)->name));
      row.spPic->setVisible(entry.id == QmbzConst::XYSZ);
      row.self->redDot = entry.isRed();
    });
    ui.equipList.onDraw([this](PieceRow& row, const CollectionPiece& piece) { draw(row, piece); });
  }
  void updateView() {  // in a window, changPageIndex() follows, which shows the pieces of its tab
    if (!getParent()) refresh(anew);
  }
  void changPageIndex(i64 index) override {
    const bool isAtWantedBosses = getWindow().getRow().tabs != &ownWindow;  // their window has this page as a tab, too
    if (isAtWantedBosses)
      type = QmbzConst::ALL;
    else
      type = index == 1 ? QmbzConst::DIAMOND : QmbzConst::YUANBAO;
    chosen = 0;
    refresh(anew);
  }

 private:
  CollectionPage workOut() const override {
    CollectionPage page;
    for (auto* collection : collectionsOf(type)) page.entries.push_back({collection->id, piecesOf(myself(), *collection, type)});
    return page;
  }
  void show(const CollectionPage& now) override {
    ui.menuList.show(now.entries);
    List red;
    for (auto& entry : now.entries)
      if (entry.isRed()) red.push_back(entry.id);
    const bool havePrizesChanged = red != withPrizes;
    withPrizes = red;
    const size_t wanted = indexToSelect(now.entries, havePrizesChanged);
    if (now.entries[wanted].id != chosen) ui.menuList.scrollInto(wanted);
    ui.menuList.selectAt(wanted);
  }
  /// Returns the place of the collection to select. The chosen one stays until prizes have come or been claimed, and even then if it still
  /// has a prize. Otherwise, the first one with a prize is selected.
  size_t indexToSelect(const std::vector<Entry>& entries, bool havePrizesChanged) const {
    const auto current = std::ranges::find(entries, chosen, &Entry::id);
    const bool isShown = current != entries.end();
    const bool stays = isShown && (!havePrizesChanged || current->isRed());
    const auto red = std::ranges::find_if(entries, &Entry::isRed);
    if (!stays && red != entries.end()) return size_t(red - entries.begin());
    return isShown ? size_t(current - entries.begin()) : 0;
  }
  void select(i64 id) {
    const bool isNew = id != chosen;
    chosen = id;
    const auto& pieces = std::ranges::find(shown().entries, id, &Entry::id)->pieces;
    ui.equipList.show(pieces);
    ui.btnGetAll->grey = !std::ranges::count(pieces, Claim::Ready, &CollectionPiece::claim);
    if (!isNew) return;
    ui.equipList.scrollTo(0);
    const auto [key, extended] = CollectionKey::of(id);
    constexpr bool forYuanbao = false, forDiamonds = true;  // which pieces: by their prize
    if (type != QmbzConst::DIAMOND) send<c2s::query_equip_collection_user>(key, forYuanbao, extended);
    if (type != QmbzConst::YUANBAO) send<c2s::query_equip_collection_user>(key, forDiamonds, extended);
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
    row.award->setText(text("%s*%s", coinOf(award.id), award.num));
    row.flag->setVisible(piece.claim == Claim::Taken);
    row.btnGet->setVisible(piece.claim != Claim::Taken);
    row.btnGet->setText(piece.claim == Claim::Ready ? "领取" : "前往");
    row.btnGet->flash(piece.claim == Claim::Ready);
    showWay(row.btnGet, wayToPieces());
    if (piece.claim == Claim::Ready) row.btnGet->grey = false;
    row.btnGet->clicked = [this, piece] { press(piece); };
    const auto* collector = the<QmbzController>().getCollector(chosen, piece.bit());
    row.collector->setText(!collector ? "" : collector->empty() ? "虚位以待" : *collector);
  }
  void press(const CollectionPiece& piece) {
    if (piece.claim == Claim::Ready) return take({piece.job}, {piece.sentPart()});
    if (getCollection(chosen)->hasJobs) QmbzController::showNeededHero({piece.job, piece.sex});
    TransportUtil::leave(getWindow(), wayToPieces());
  }
  /// Bosses of level 300 leave pieces of all turns. Dragon-slayer pieces are forged from stones, which only the bosses of the continents
  /// leave.
  std::string wayToPieces() const {
    const bool isForged = !getCollection(chosen)->hasJobs;
    return isForged ? TransportUtil::wayTo(SYS_JIZHANBOSS, 2, 5) : TransportUtil::wayTo(SYS_JIZHANBOSS, 1, 1, 300);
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
