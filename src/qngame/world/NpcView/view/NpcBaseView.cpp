#include "qngame/world/NpcView/view/NpcBaseView.h"

#include "qngame/shared/item/ItemCell.h"

void NpcBaseView::begin(std::string_view title, std::string_view picture) {
  ui.items->destroyChildren();
  ui.title->setPictureName(text("ui/title/%s.png", picture));
  ui.title->setText(std::string(title));
}
Widget& NpcBaseView::add(std::string_view part) { return ui.items->add(ui.parts->child(part).clone()); }

void NpcBaseView::addATitleItem(std::string_view heading) { add("titleItem").child("title_text").setText(std::string(heading)); }
void NpcBaseView::addNameItem(std::string_view name) {
  add("img_npc_name").child("rlab_desc").setText(text("<font align='center'>%s</font>", name));
}
void NpcBaseView::addALabItem(std::string text) { add("desItem").setText(std::move(text)); }
void NpcBaseView::addNewAlable(std::string text) {
  constexpr float margin = 14;
  Widget& frame = add("img_dk");
  Widget& words = frame.child("rlab_desc");
  words.setText(std::move(text));
  arrange(frame);
  frame.height = words.height + 2 * margin;
}
void NpcBaseView::addAwardItem(std::span<const i64> types, std::span<const i64> amounts) {
  Widget& row = add("itemParent");
  for (size_t i = 0; i < types.size(); ++i) {
    Widget& cell = row.add(ui.parts->child("cell").clone());
    const auto money = moneyOfCode(types[i]);
    addGloabItemToNode({&cell}, {.item_type = money ? i64(*money) : getMainPlayerEquip(types[i]), .item_num = valueAt(amounts, i, 1)});
  }
}
void NpcBaseView::addNullItem(float height) { add("gap").height = height; }
NpcBaseView::EnterButton NpcBaseView::addDefualBtn(std::string label, std::function<void()> fn, std::string condition) {
  EnterButton b;
  bindWidgets(&b, reflect::fields<EnterButton>, add("btnBase1"));
  b.condition->setText(std::move(condition));
  b.lab_state->setVisible(false);
  b.lab->setText(std::move(label));
  b.btnEnter->clicked = guard(std::move(fn));
  return b;
}
void NpcBaseView::addHealing(std::string price, std::function<void()> fn) {
  Widget& offer = add("SYItemBase");
  offer.child("desc").setText(std::move(price));
  offer.child("s_btn2").clicked = guard(std::move(fn));
}
/// A dialog with one way on has it in the colour of what a window is there for.
static void markOnlyWay(const Widget& items) {
  std::vector<Widget*> ways;
  for (auto& item : items.children)
    if (Widget* way = item->find("btnEnter")) ways.push_back(way);
  if (ways.size() == 1) ways[0]->params["main"] = 1;
}
void NpcBaseView::updateUI() {
  markOnlyWay(*ui.items);
  constexpr float highest = 600, edges = 96;
  arrange(*ui.showList);
  const float height = std::min(highest, ui.items->height + edges);
  root().y = root().y + (root().height - height) / 2;
  root().height = height;
  ui.showList->height = height - edges;
}
