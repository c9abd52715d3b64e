/*
 * Merges many stored gems with one request, limited by type and level. The two limits are kept in
 * types and filter: refresh() lists the gems that they admit, and merge() sends the limits
 * themselves, not the listed gems. Both use isWanted(), so they agree on which types count.
 * updateView() resets the limits each time it runs, before it draws.
 */
#include "core/ui/view.h"
#include "qngame/growth/ForgingSystem/Gems.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"

namespace {
constexpr i64 allTypes = 0;  // the first of these names
// Indexed by gem type, so the order has to follow the type numbers from 1 on.
constexpr std::string_view GEM_TYPE_NAME[] = {"全部", "红宝石", "紫水晶", "黄玉", "翡翠", "猫眼石", "蓝宝石"};
struct LevelFilter {
  std::string_view name;
  i64 level;
};
// The first entry is the default and admits gems up to the highest level.
constexpr LevelFilter filters[] = {{"所有魂石", GEM_MAX_LEVEL}, {"8级或以下魂石", 8}, {"5级或以下魂石", 5}};

/// Merges stored gems of the chosen types into better ones, up to the chosen level.
class ForgingGemSynth : public BaseView {
  struct TypeRow {
    W typeName, tick;
  };
  struct Cell {
    W icon;
  };
  struct {
    W level, imgFilter, selectBtn, btnSynth;
    RowList<TypeRow, i64> gemTypeList;
    RowList<Cell, Item> gemList;
  } ui = bound();

 public:
  ForgingGemSynth() {
    listen<&ForgingGemSynth::onChange>();
    onClick<&ForgingGemSynth::chooseLevel>(ui.imgFilter);
    onClick<&ForgingGemSynth::merge>(ui.btnSynth);
    ui.gemTypeList.onClick([this](i64 type) { toggle(type); });
    ui.gemTypeList.onDraw([this](TypeRow& row, i64 type) {
      row.typeName->setText(std::string(GEM_TYPE_NAME[type]));
      // The entry for all types has no place in the set. It is ticked when the set is empty.
      row.tick->setVisible(type == allTypes ? types.empty() : types.contains(type));
    });
    ui.gemList.onDraw([](Cell& cell, const Item& gem) { addGloabItemToNode(cell.icon, gem, {.bgPath = "common_item_bg_1.png"}); });
  }
  void updateView() {
    types.clear();
    filter = &filters[0];
    ui.gemTypeList.show({allTypes, 1, 2, 3, 4, 5, 6});
    refresh();
  }

 private:
  void onChange(const Event::FactsChange&) { refresh(); }
  bool isWanted(i64 type) const { return types.empty() || types.contains(type); }
  void refresh() {
    constexpr size_t cells = 100;
    std::vector<Item> shown;
    for (auto& [cell, gem] : myself().package(PACKAGE_TYPE_GEM_STORAGE))
      if (isWanted(getGemTypeByItemType(gem.item_type)) && getGemLvByItemType(gem.item_type) <= filter->level) shown.push_back(gem);
    // Brings the grid to 100 cells: 30 gems are followed by 70 empty items, and gems beyond the
    // hundredth are not drawn.
    shown.resize(cells);
    ui.gemList.show(std::move(shown));
    // The ticks come from types, so these rows need a redraw although their list stays the same.
    ui.gemTypeList.redraw();
    ui.level->setText(std::string(filter->name));
  }
  void toggle(i64 type) {  // if no type is ticked, all types count
    // erase() returns 0 if the type wasn't ticked, so one call both tests and unticks. Pressing 2
    // and then 5 gives {2, 5}. Pressing both again empties the set, and all types count once more.
    if (type == allTypes)
      types.clear();
    else if (!types.erase(type))
      types.insert(type);
    refresh();
  }
  void chooseLevel() {
    std::vector<std::string> names;
    // Keeps the order of filters, since the callback finds the filter by the number of the chosen
    // name.
    for (auto& f : filters) names.emplace_back(f.name);
    ui.selectBtn->rotation = 270;
    the<TipController>().showGlobalSelectTip({.parent = ui.imgFilter,
                                              .showTab = std::move(names),
                                              .callFunc = guard([this](i64 n) {
                                                filter = &nth(filters, n);
                                                refresh();
                                              }),
                                              .onClose = guard([this] { ui.selectBtn->rotation = 90; }),
                                              .offy = -220});  // above the filter, which stays in sight
  }
  void merge() {
    // Names each type even if none is ticked: the request then carries all numbers from 1 on, not
    // an empty list.
    List wanted;
    for (i64 type = 1; type <= EQUIP_POS_MAX_GEM_NUM; ++type)
      if (isWanted(type)) wanted.push_back(type);
    request<c2s::onekey_merge_gem>(ui.btnSynth, wanted, filter->level);
  }
  std::set<i64> types;  // the ticked types
  // Points into the constant table above and is never null.
  const LevelFilter* filter = &filters[0];
};
const View<ForgingGemSynth> view{{.style = Style::Modal}};
}  // namespace
