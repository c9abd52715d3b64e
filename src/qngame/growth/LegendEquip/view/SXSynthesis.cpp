/*
 * Draws the page where zodiac pieces are made, in one view for the player and another for the
 * hero. workOut() builds the record of all levels, and show() draws it together with `chosen`, the
 * level picked at the left. Because `chosen` is no part of that record, code that changes it must
 * call refresh(anew) afterwards. A press on a piece's button runs make(), which passes its checks
 * in order before it sends the request.
 */
#include "core/ui/format.h"
#include "qngame/growth/LegendEquip/ZodiacLevels.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/bagMessages.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
constexpr bool anew = true;  // refresh(anew) draws the page even if its record is still the same

/// The levels of zodiac pieces at the left, and the twelve pieces of the chosen level at the right.
class SXSynthesis : public FactsView<ZodiacLevels> {
  using Level = ZodiacLevels::Level;
  using Piece = ZodiacLevels::Piece;
  struct LevelRow {
    W labname, select;
  };
  struct PieceRow {
    W itemnode, lab_name, req1, req2, btn, up;
  };
  struct {
    W btnGo, lab_open, nextItembg, lab_ybnum;
    RowList<LevelRow, Level> equipList;
    RowList<PieceRow, Piece> itemlist;
  } ui = bound();
  // Decides whose record is worked out, which arrow marks a better piece, and for whom the request
  // is sent.
  const bool hero;
  // A level's own number, not its index in the list; getLevel() looks it up.
  i64 chosen = ZodiacLevels::first;

 public:
  explicit SXSynthesis(bool hero) : hero(hero) {
    ui.btnGo->clicked = [] { TransportUtil::go(SYS_JIZHANBOSS, 2, 2); };  // to the bosses that drop pieces of the fifth level
    ui.equipList.onDraw([this](LevelRow& row, const Level& level) {
      row.labname->setText(text("%s阶生肖", level.level));
      // invites() alone doesn't light the dot: the level must be open too, just as for the
      // flashing button in draw().
      row.labname->redDot = level.isOpen() && level.invites();
      row.select->setVisible(level.level == chosen);
    });
    ui.equipList.onClick([this](const Level& level) {
      // A second press on the same level leaves the list of pieces where the player has scrolled
      // it.
      if (level.level == chosen) return;
      chosen = level.level;
      // Must come before the scrolling, which works on the pieces of the newly chosen level.
      refresh(anew);
      scrollToFirstMakeable();
    });
    ui.itemlist.onDraw([this](PieceRow& row, const Piece& piece) { draw(row, piece); });
  }
  void updateView() {
    const auto levels = workOut().levels;
    const auto inviting = std::ranges::find_if(levels, &Level::invites);
    // Without an inviting level, the page starts at the first one. This is dereferenced below, so
    // the record must hold at least one level.
    const auto toShow = inviting == levels.end() ? levels.begin() : inviting;
    chosen = toShow->level;
    refresh(anew);
    ui.equipList.scrollInto(size_t(toShow - levels.begin()));
    scrollToFirstMakeable();
  }

 private:
  ZodiacLevels workOut() const override { return ZodiacLevels({myself(), hero}); }
  const Level& getLevel() const {
    // If the record has no level with the chosen number, the first level stands in. The result
    // refers into the shown record, so don't keep it across a refresh.
    const auto at = std::ranges::find(shown().levels, chosen, &Level::level);
    return at == shown().levels.end() ? shown().levels.front() : *at;
  }
  /// Scrolls to the half of the list with the first piece that the player should make.
  void scrollToFirstMakeable() {
    const auto& pieces = getLevel().pieces;
    const auto inviting = std::ranges::find_if(pieces, &Piece::invites);
    if (inviting == pieces.end()) return;
    // With twelve pieces, index 5 is below 6 and scrolls to the top, while index 6 scrolls to the
    // last piece, index 11.
    const bool isInFirstHalf = inviting - pieces.begin() < std::ssize(pieces) / 2;
    ui.itemlist.scrollInto(isInFirstHalf ? 0 : pieces.size() - 1);
  }
  void show(const ZodiacLevels& now) override {
    // getLevel() reads shown() and not `now`, so the new record must already be the shown one when
    // this runs.
    const Level& level = getLevel();
    ui.equipList.show(now.levels);
    ui.itemlist.show(level.pieces);
    // For level 7 with three pieces worn, the text asks for the whole set of level 6 and shows
    // 3/12. The total is the number of pieces of this level, which relies on the level below
    // having as many.
    const auto worn = text("%s/%s", level.wornBelow, std::ssize(level.pieces));
    const auto condition = text("穿戴整套%s阶生肖后解锁<br/>%s", level.level - 1, setTextColorExp(worn, level.isOpen()));
    ui.lab_open->setText(level.isOpen() ? "" : condition);
    ui.nextItembg->setVisible(!level.isOpen());
    const bool opensWithPiecesFromBosses = level.level == ZodiacLevels::first;  // later ones open with pieces that are made here
    ui.btnGo->setVisible(!level.isOpen() && opensWithPiecesFromBosses);
    ui.lab_ybnum->setText("拥有：" + coinOf(YuanBao) + Color::getColorTxt("#a9a9a9", getFormatNum(myself().owned(YuanBao))));
  }
  void draw(PieceRow& row, const Piece& piece) {
    addGloabItemToNode(row.itemnode, {.item_type = piece.item_type});
    row.lab_name->setText(getItemNameTxt(piece.item_type));
    constexpr std::string_view enough = "#43e428", lacking = "#d10101";
    const Demand& material = piece.cost();
    const Demand& price = piece.price();
    row.req1->setText(material.text({.enough = enough, .lacking = lacking, .name = getItemName(material.itemtype)}));
    // A price of 0 empties the label, so that no zero is shown.
    row.req2->setText(price.need ? coinOf(YuanBao) + setTextColorExp(getFormatNum(price.need), price.met(), enough, lacking) : "");
    row.up->setVisible(piece.isBetter);
    row.up->setPictureName(hero ? "common_up_hero.png" : "common_up.png");
    row.btn->setEnabled(!piece.top);
    row.btn->flash(piece.invites() && getLevel().isOpen());
    // The row and the piece are captured as copies, since the press comes long after this call and
    // the record may have been replaced by then.
    row.btn->clicked = [this, row, piece] { make(row, piece); };
  }
  void make(const PieceRow& row, const Piece& piece) {
    // A lack of material or coins comes first, because its tip names the item to get. Other
    // obstacles are left to refuse().
    if (!piece.cost().met()) return the<TipController>().showTipsGetItem(piece.cost().itemtype);
    if (!piece.price().met()) return the<TipController>().showTipsGetItem(YuanBao);
    if (!piece.isReady()) return refuse(piece);
    // Captures copies as well: the confirmation may call it after make() has returned.
    const auto proceed = [this, row, piece] {
      constexpr i64 times = 1;
      send<c2s::item_formula>(piece.item_type, materialsOf(piece), times, hero);
      celebrateAnswer(row.btn, row.itemnode, Success::Burst);
    };
    // Only a piece that is no better than the worn one needs the player's consent.
    if (piece.isBetter) return proceed();
    the<TipController>().showConfirm(
        this, {.text = "合成装备比已穿戴装备<font color='#ff0000'>战力低或相同</font>，<br/>确定要合成吗？", .onFirst = proceed});
  }
};
const View<SXSynthesis, OfPlayer> player{{.layout = "SxHcView"}};
// Shares class and layout with the player's page, and has a name of its own to tell the two apart.
const View<SXSynthesis, OfHero> heroPage{{.name = "SXSynthesis2", .layout = "SxHcView"}};
}  // namespace
