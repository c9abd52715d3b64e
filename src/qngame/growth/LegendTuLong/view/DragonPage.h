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
  void choosesFrom(Pieces& list) {
    list.onClick([this](const DragonPiece& piece) { this->choose(piece.place); });
    list.onDraw([this](Cell& cell, const DragonPiece& piece) {
      addGloabItemToNode(cell.icon, {.item_type = piece.made}, {.noEnable = true});
      cell.self->redDot = piece.calls;
      cell.select->setVisible(piece.place == this->getStep().place);
    });
  }
  void leadsToMaterial(W button, i64 usual) {
    button->clicked = [this, button, usual] { this->showSourcesOf(button, this->getStep().cost().itemtype, usual); };
  }
  bool calls(const DragonPiece& piece) const override { return piece.calls; }
  void raise(const DragonPiece& piece) override { sendPieceStep(piece, this->kind.hero); }
};
