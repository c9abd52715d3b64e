#include "qngame/world/NpcView/view/NpcBaseView.h"

#include "core/data/config.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/WorldData.h"

void NpcBaseView::begin(i64 npc, std::string_view title, std::string_view picture) {
  if (getNpc(npc)) addModelInWidget(ui.figure, lookOfNpc(npc));
  ui.items->destroyChildren();
  ui.title->setPictureName(text("ui/title/%s.png", picture));
  ui.title->setText(std::string(title));
}
void NpcBaseView::beginTalk(i64 npc, std::string_view title) {
  begin(npc, title);
  ui.background->setPictureName("ui/jpg/commonBG/st_common_npc_bg.png");
}
Widget& NpcBaseView::add(std::string_view part) { return ui.items->add(ui.parts->child(part).clone()); }

void NpcBaseView::addATitleItem(std::string_view heading) { add("titleItem").child("title_text").setText(std::string(heading)); }
Widget& NpcBaseView::addNameItem(std::string_view name) {
  Widget& plate = add("img_npc_name");
  plate.child("rlab_desc").setText(text("<font align='center'>%s</font>", name));
  return plate;
}
void NpcBaseView::addALabItem(std::string text) { add("desItem").setText(std::move(text)); }
/// Adds a text in a frame, which is as high as the text needs.
void NpcBaseView::addNewAlable(std::string text) {
  constexpr float margin = 14;
  Widget& frame = add("img_dk");
  Widget& words = frame.child("rlab_desc");
  words.setText(std::move(text));
  arrange(frame);
  frame.height = words.height + 2 * margin;
}
namespace {
/// The list of awards in a panel of the dialog. The panel owns this object.
struct AwardsInDialog {
  struct Ui {
    AwardList list;
  } ui;
  explicit AwardsInDialog(Widget& panel) { bindWidgets(&ui, reflect::fields<Ui>, panel); }
};
}  // namespace
/// Adds a row of awards with their amounts. If there are too many for it, players can drag it.
void NpcBaseView::addAwards(std::span<const Item> awards) {
  add("itemParent").own<AwardsInDialog>().ui.list.show({awards.begin(), awards.end()});
}
void NpcBaseView::addAwardItem(std::span<const i64> types, std::span<const i64> amounts) {
  auto awards = asWorn(asListed(types, amounts));
  for (auto& award : awards)
    if (const auto money = moneyOfCode(award.item_type)) award.item_type = *money;  // announcements name money by its codes
  addAwards(awards);
}
void NpcBaseView::addNullItem(float height) { add("gap").height = height; }
NpcBaseView::EnterButton NpcBaseView::addDefualBtn(std::string label, std::function<void()> fn, std::string condition) {
  EnterButton b;
  bindWidgets(&b, reflect::fields<EnterButton>, add("btnBase1"));
  b.condition->setText(std::move(condition));
  b.lab_state->setVisible(false);
  b.lab->setText(std::move(label));
  b.btnEnter->clicked = std::move(fn);
  return b;
}
void NpcBaseView::addHealing(std::string price, std::function<void()> fn) {
  Widget& offer = add("SYItemBase");  // the price, and the button that heals
  offer.child("desc").setText(std::move(price));
  offer.child("s_btn2").clicked = std::move(fn);
}
/// Arranges the buttons: those without a condition move up into its place. A single button has the colour of main buttons.
static void arrangeWays(const Widget& items) {
  constexpr float conditions = 46;
  std::vector<Widget*> ways;
  for (auto& item : items.children) {
    Widget* way = item->find("btnEnter");
    if (!way) continue;
    ways.push_back(way);
    if (!item->child("condition").text->empty() || !item->child("refreshTime").text->empty()) continue;
    for (Widget* w : {way, &item->child("lab_state")}) w->y = w->y - conditions;
    item->height = item->height - conditions;
  }
  if (ways.size() == 1) ways[0]->setIntParam("main", 1);
}
void NpcBaseView::updateUI() {
  arrangeWays(*ui.items);
  constexpr float lowest = 270, highest = 600, edges = 96, glow = 8;  // glow: the space for the glow of the last button
  arrange(*ui.showList);
  const float height = within(ui.items->height + edges, lowest, highest);
  root().y = root().y + (root().height - height) / 2;
  root().height = ui.background->height = height;
  ui.showList->height = height - edges + glow;
}
