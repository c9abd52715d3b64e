#pragma once
#include "qngame/growth/LegendTuLong/view/DragonPanel.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

/// The common part of all pages of dragon-slayer pieces: the pieces at the left, the chosen one in the middle, and its price at the right.
template <class R> class DragonPage : public GrowthPage<R> {
 protected:
  struct Cell {
    W self, icon, select;
  };
  using Pieces = RowList<Cell, DragonPiece>;
  struct PiecesLook {
    float chosen = 1;                     // the size of the chosen piece, compared with the others
    std::optional<std::string> bgPath{};  // as in CellOptions
  };
  void setUpPieces(Pieces& list, const PiecesLook& look) {
    list.onClick([this](const DragonPiece& piece) { this->choose(piece.place); });
    list.onDraw([this, look](Cell& cell, const DragonPiece& piece) {
      addGloabItemToNode(cell.icon, {.item_type = piece.made}, {.noEnable = true, .bgPath = look.bgPath});
      cell.self->redDot = piece.flashes;
      const bool isChosen = piece.place == this->getStep().place;
      cell.select->setVisible(isChosen);
      cell.icon->scale = isChosen ? look.chosen : 1;
    });
  }
  /// Lets a press on the button show where to find the material, even if the chosen piece takes none.
  void leadsToMaterial(W button) {
    button->clicked = [this, button] { this->showSourcesOf(button, this->getStep().cost().itemtype, LegendTuLongConst::TL_ACCESS_ID); };
  }
  bool flashesFor(const DragonPiece& piece) const override { return piece.flashes; }
  void raise(const DragonPiece& piece) override { sendPieceStep(piece, this->kind.hero); }
};
