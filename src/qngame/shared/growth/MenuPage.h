#pragma once
#include "core/ui/menu.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

/// A growth page whose steps stand in a menu: the places, and below the open one the pieces that can be made for it. Its record is Chained.
/// In the layout, the group may have a mark `tag` for places where something can be made, and the entry a holder `item` for its piece.
template <class R> class MenuPage : public GrowthPage<R> {
 public:
  void updateView() {
    menuTypes.clear();  // so that the menu is built again
    GrowthPage<R>::updateView();
  }
  void jump(std::span<const i64> path) override {
    if (path.empty() || !hasPlace(menu.listNode.data(), path[0])) return;
    const i64 chain = nth(menu.listNode.data(), path[0]).first;
    menu.listNode.select(path.size() > 1 ? R::entryOf(chain, path[1]) : entryToOffer(chain));
  }

 protected:
  MenuPage() {
    menu.listNode.onDrawFirst([this](GroupRow& row, i64 chain) {
      row.desc->setText(nameOf(chain));
      row.self->redDot = std::ranges::any_of(stepsOf(chain), [](auto* step) { return step->isReady(); });
      if (Widget* tag = row.self->find("tag")) tag->visible = row.self->redDot;
    });
    menu.listNode.onDrawSecond([this](EntryRow& row, i64 place) {
      const auto& step = *std::ranges::find(this->shown().steps, place, &PieceStep::place);
      row.name->setText(getItemNameTxt(step.made));
      row.self->redDot = step.isReady();
      if (Widget* item = row.self->find("item")) addGloabItemToNode({item}, {.item_type = step.made}, {.noEnable = true});
    });
    menu.listNode.onOpen([this](i64 chain) {
      if (chain != R::chainOf(this->getStep().place)) menu.listNode.select(entryToOffer(chain));
    });
    menu.listNode.onSelect([this](i64 place) {
      if (place == this->getStep().place) return;
      isLeaving();
      this->choose(place);
    });
  }
  virtual i64 entryToOffer(i64 chain) const = 0;  // which entry to choose when a place is opened
  virtual std::string nameOf(i64 chain) const {   // the name of a place in the menu
    const std::string name = getItemName(stepsOf(chain).front()->made);
    return name.substr(0, name.find("·"));  // without the level behind the dot
  }
  virtual void isLeaving() {}  // called when the player chooses another entry
  i64 firstPlace(const R& now) const override { return entryToOffer(R::chainOf(GrowthPage<R>::firstPlace(now))); }
  std::vector<const PieceStep*> stepsOf(i64 chain) const {
    std::vector<const PieceStep*> all;
    for (auto& step : this->shown().steps)
      if (R::chainOf(step.place) == chain) all.push_back(&step);
    return all;
  }
  /// Marks the chosen entry. Builds the menu again only if its entries have changed, since that closes it.
  void showMenu() {
    List types;
    std::vector<typename Menu::Group> groups;
    for (auto& step : this->shown().steps) {
      const i64 chain = R::chainOf(step.place);
      if (groups.empty() || groups.back().first != chain) groups.push_back({chain, {}});
      groups.back().entries.push_back(step.place);
      types.push_back(step.made);
    }
    if (types != menuTypes) {
      menuTypes = types;
      menu.listNode.show(std::move(groups));
    }
    const i64 place = this->getStep().place;
    const i64* selected = menu.listNode.getSelected();
    if (!selected || *selected != place) menu.listNode.select(place);
    menu.listNode.redraw();
  }

 private:
  struct GroupRow {
    W self, desc;
  };
  struct EntryRow {
    W self, name;
  };
  using Menu = widgetMenu<GroupRow, i64, EntryRow, i64>;  // chains, and in each the places of its steps
  struct {
    Menu listNode;
  } menu = this->bound();
  List menuTypes;  // item types of the menu's entries
};
