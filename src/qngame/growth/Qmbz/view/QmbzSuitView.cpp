/*
 * Shows one suit at a time: its pieces, progress, prize, remaining places and the players named
 * for it. A SuitPage is worked out from the player's facts and handed to show(). The first one
 * leads through the menu's selection to select(), which sets `id` and `job`; showJob() then draws
 * everything that depends on these two. Later records and clicks on a job go straight to
 * showJob(), so the choice survives updates. The players' names arrive apart from the record, by
 * an event, and a timer renews the countdown.
 */
#include "core/data/time.h"
#include "qngame/growth/Qmbz/QmbzController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// The order must agree with jobIndex(): SuitPage fills Entry::suits by position in this array,
// suitFor() reads it by jobIndex(), and select() turns a position back into a job.
constexpr i64 jobs[] = {Warrior, Mage, Taoist};

/// The suits of all collections.
struct SuitPage {
  struct Entry {
    i64 id;
    std::array<CollectionSuit, std::size(jobs)> suits;  // by job
    bool isRed() const { return std::ranges::count(suits, Claim::Ready, &CollectionSuit::claim) > 0; }
    // Equality includes the suits, so a new find or claim makes the record differ. isSame()
    // compares the id alone and still recognises the collection after such a change.
    bool operator==(const Entry&) const = default;
    bool isSame(const Entry& o) const { return id == o.id; }
  };
  std::vector<Entry> entries;
  explicit SuitPage(const PlayerFacts& who) {
    for (auto* collection : collectionsOf(QmbzConst::SUIT)) {
      Entry entry{collection->id, {}};
      for (size_t i = 0; i < std::size(jobs); ++i) entry.suits[i] = suitOf(who, *collection, jobs[i]);
      entries.push_back(entry);
    }
  }
  bool operator==(const SuitPage&) const = default;
};

/// The page of the suits. A complete suit for a job has its own prize, for the first players of the server.
class QmbzSuitView : public FactsView<SuitPage> {
  using Entry = SuitPage::Entry;
  struct MenuRow {
    W self, name;
  };
  struct JobRow {
    W self, name, select;
  };
  struct PieceRow {
    W icon, flag;
  };
  struct NameRow {
    W name;
  };
  struct {
    W endTime, figure, left, progress, btnGet, getFlag, btnJump;
    AwardList awards;
    RowList<MenuRow, Entry> menuList;
    RowList<JobRow, i64> jobList;
    RowList<PieceRow, CollectionPiece> equipList;
    RowList<NameRow, Written> nameList;
  } ui = bound();
  // An `id` of 0 means that no collection has been chosen yet, which show() uses to recognise the
  // first record.
  i64 id = 0, job = Warrior;
  Timer clock = every(1, [this] { showTime(); });

 public:
  QmbzSuitView() {
    listen<&QmbzSuitView::onCollectors>();
    onClick<&QmbzSuitView::take>(ui.btnGet);
    // The tip doesn't hold the player back: the window is left for the bosses in either case.
    ui.btnJump->clicked = [this] {
      QmbzController::showNeededHero({job});  // shows a tip if bosses drop no pieces for that job to this player
      TransportUtil::leave(getWindow(), TransportUtil::wayTo(SYS_JIZHANBOSS, 0));
    };
    ui.menuList.onSelect([this](const Entry& entry) { select(entry); });
    ui.menuList.onDraw([](MenuRow& row, const Entry& entry) {
      row.name->setText(std::string(getCollection(entry.id)->name));
      row.self->redDot = entry.isRed();
    });
    ui.jobList.onClick([this](i64 chosen) {
      job = chosen;
      showJob();
    });
    ui.jobList.onDraw([this](JobRow& row, i64 listed) {
      row.name->setText(std::string(JOB_NAME(listed)));
      row.name->lettering = text("qmbz_job%s_%s.png", listed, listed == job ? "s" : "n");
      row.self->redDot = suitFor(listed).claim == Claim::Ready;
      row.select->setVisible(listed == job);
    });
    ui.equipList.onDraw([this](PieceRow& row, const CollectionPiece& piece) {
      addGloabItemToNode(row.icon, {.item_type = itemOf(*getCollection(id), piece)});
      row.icon->grey = piece.claim == Claim::Locked;
      row.flag->setVisible(piece.claim != Claim::Locked);
    });
    ui.nameList.onDraw([](NameRow& row, const Written& name) { row.name->setText(name); });
    showTime();
  }
  void onShow() override { the<GlobalController>().querySystemInfo(SYSTEMDATA_TYPE_EQUIP_COLLECTION_LIMIT); }  // how many prizes are gone

 private:
  void showTime() { ui.endTime->setText(QmbzController::getTimeLeft()); }
  // Needs an `id` that is among the shown entries, so select() must have run before this,
  // suitFor() or showJob() is called.
  const Entry& entry() const { return *std::ranges::find(shown().entries, id, &Entry::id); }
  const CollectionSuit& suitFor(i64 wearersJob) const { return nth(entry().suits, jobIndex(wearersJob)); }
  void show(const SuitPage& now) override {
    ui.menuList.show(now.entries);
    const bool hasChosen = id != 0;
    if (hasChosen) return showJob();
    ui.menuList.selectFirst(&Entry::isRed);
  }
  void select(const Entry& chosen) {
    id = chosen.id;
    // Opens the first job whose prize can be claimed. If just the mage's suit is ready, the search
    // stops at position 1, and jobs[1] is Mage. With none ready, the choice falls back to Warrior,
    // whichever job was open before.
    const auto ready = std::ranges::find(chosen.suits, Claim::Ready, &CollectionSuit::claim);
    job = ready == chosen.suits.end() ? i64(Warrior) : jobs[ready - chosen.suits.begin()];
    // The prize depends on the collection and not on the job, so it is filled in here and not in
    // showJob().
    std::vector<Item> awards;
    for (auto& award : suitAwardOf(*getCollection(id))) awards.push_back({.item_type = award.id, .item_num = award.num});
    ui.awards.show(std::move(awards));
    showJob();
  }
  void showJob() {
    // The claim state decides the lower part of the page. Locked gives a grey button, Ready a
    // flashing one, and Taken replaces the button and the remaining places with the flag.
    const auto& now = suitFor(job);
    const i64 whole = std::size(QmbzConst::SUIT_CHECK_PART);
    // The three jobs stay the same, but their rows also depend on `job` and on the claims, which
    // may have changed.
    ui.jobList.show({std::begin(jobs), std::end(jobs)});
    ui.equipList.show(pieces());
    ui.progress->setProgress(double(now.found), double(whole));
    ui.progress->setText(text("%s/%s", now.found, whole));
    ui.left->setText(placesLeft(now));
    ui.left->setVisible(now.claim != Claim::Taken);
    ui.btnGet->setVisible(now.claim != Claim::Taken);
    ui.btnGet->setText(now.claim == Claim::Ready ? "领取奖励" : "未达成");
    ui.btnGet->flash(now.claim == Claim::Ready);
    ui.btnGet->grey = now.claim == Claim::Locked;
    ui.getFlag->setVisible(now.claim == Claim::Taken);
    showFigure();
    showCollectors();
  }
  /// The pieces of the suit, with clothes for the player's sex. Clothes count as found even if they were for the other sex.
  std::vector<CollectionPiece> pieces() const {
    std::vector<CollectionPiece> all;
    const auto found = piecesOf(myself(), *getCollection(id), QmbzConst::SUIT);
    for (i64 part : QmbzConst::SUIT_CHECK_PART) {
      // The sex is left out of the comparison. If a male player has found just the women's
      // clothes, his list gets the men's clothes marked as Ready.
      const bool has =
          std::ranges::any_of(found, [&](auto& piece) { return piece.job == job && piece.part == part && piece.claim != Claim::Locked; });
      const i64 sex = part == POSITION_ARMOR ? the<MainPlayData>().sex : 0;
      all.push_back({part, job, sex, has ? Claim::Ready : Claim::Locked});  // Ready only means found here
    }
    return all;
  }
  void showFigure() {
    const auto lookOf = [this](i64 part) {
      // Clothes are looked up by sex, any other part with sex 0. An item without data gives the
      // look 0.
      const auto row = getItemData(itemOf(*getCollection(id), {part, job, part == POSITION_ARMOR ? the<MainPlayData>().sex : 0}));
      return row ? row->animation : 0;
    };
    addRoleShowOnView(ui.figure, {.bodyId = lookOf(POSITION_ARMOR), .weaponId = lookOf(POSITION_WEAPON), .sex = the<MainPlayData>().sex});
  }
  static std::string placesLeft(const CollectionSuit& suit) {
    const i64 places = suit.places();
    // Zero is handled first, because "fewer than 0" would make no sense.
    if (!places) return "<font align = center>剩余名额：<font color = #f51e1e>0名</font></font>";
    // Without an exact count, the number is an upper limit. With 120 prizes left for a suit of the
    // first collection, the limit is 50 and the text says "少于50名".
    const bool isExact = suit.left.has_value();
    return text("<font align = center>剩余名额：%s%s名</font>", isExact ? "" : "少于", places);
  }
  void take() {
    constexpr bool extended = false;  // the extended collections form no suits
    // A parts list that holds nothing but wholeSuit asks for the suit of the first listed job. The
    // local server checks canTake() again before it gives the prize.
    request<c2s::take_equip_collection_prize>(ui.btnGet, suitFor(job).canTake(), id, List{job}, List{QmbzConst::wholeSuit}, extended);
  }
  void onCollectors(const Event::CollectorsChange&) { showCollectors(); }
  // For a suit whose names haven't arrived, the lookup creates an empty list, so this also works
  // before the server has sent them.
  void showCollectors() { ui.nameList.show(the<QmbzController>().getSuitCollectors(id, job)); }
};
const View<QmbzSuitView> view;
}  // namespace
