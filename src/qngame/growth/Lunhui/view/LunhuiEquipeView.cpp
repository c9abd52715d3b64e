#include "core/ui/format.h"
#include "core/ui/stars.h"
#include "qngame/growth/Lunhui/Samsara.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

namespace {
using namespace LunhuiConst;
/// The page that recasts worn pieces. The last gains stay visible until the next recasting, or until the player chooses another piece.
class LunhuiEquipeView : public GrowthPage<SamsaraRecast> {
  using Piece = SamsaraRecast::Piece;
  using Lines = std::vector<SamsaraRecast::Line>;
  struct Entry {
    W self, itemicon, itemname, select;
  };
  struct Line {
    W attrNmae, attrbar, attrValue;
  };
  struct {
    W reqbg, img_equip_icon, starbg, lab_fightValue, rlab_zls, rlab_coin_1, btn_spirte_injection, rb_access, nothing, btnFirst;
    RowList<Entry, Piece> lv1;
    RowList<Line, SamsaraRecast::Line> attributeList;
  } ui = bound();

 public:
  LunhuiEquipeView() {
    raisesBy(ui.btn_spirte_injection);
    constexpr i64 sources = 10542;
    for (W way : {ui.rb_access, ui.btnFirst}) way->clicked = [this, way] { showSources(way, sources); };
    ui.lv1.onDraw([this](Entry& row, const Piece& piece) {
      addGloabItemToNode(row.itemicon, piece.worn, {.noEnable = true});
      row.itemname->setText(getItemNameTxt(piece.worn.item_type));
      row.select->setVisible(piece.place == getStep().place);
      row.self->redDot = piece.isReady();
    });
    ui.lv1.onClick([this](const Piece& piece) { choose(piece.place); });
    ui.attributeList.onDraw([this](Line& row, const SamsaraRecast::Line& line) { drawLine(row, line); });
  }

 private:
  void show(const SamsaraRecast& now, const Piece& piece) override {
    const bool hasPiece = piece.worn.item_type;
    ui.nothing->setVisible(!hasPiece);
    for (W only : {ui.reqbg, ui.btn_spirte_injection, ui.rb_access, ui.img_equip_icon, ui.lab_fightValue}) only->setVisible(hasPiece);
    ui.lv1.show(hasPiece ? now.steps : std::vector<Piece>());
    bringIntoSight(ui.lv1);
    if (piece.place != placeOfLines)
      linesBefore = piece.lines;  // another piece was chosen, so there are no gains to show
    else if (piece.lines != lines)
      linesBefore = lines;
    placeOfLines = piece.place;
    lines = piece.lines;
    ui.attributeList.show(lines);
    if (hasPiece) showChosen(piece);
  }
  void showChosen(const Piece& piece) {
    addGloabItemToNode(ui.img_equip_icon, piece.worn, {.hideLv = true, .not_show_star = true, .icon_effect = Equipe_Effect});
    const i64 stars = piece.worn.exdata[ITEM_FIELD_DATA_SAMSARA_EQUIP_STAR_LEVEL];
    updataXingXing(ui.starbg, {.lit = stars, .count = stars, .litPicture = "common_xingxing_small_1.png", .side = 20});
    const Grower who{myself(), kind.hero};
    ui.lab_fightValue->own<widgetFightValue>().updateFight(
        {.showFightValue = fightCapacity(getRecastGains(who), int(who.data().job)), .hideBg = true});
    ui.rlab_zls->setText(piece.top ? "" : text("%s:%s", getItemName(piece.cost().itemtype), piece.cost().text()));
    const auto& price = piece.price();
    ui.rlab_coin_1->setText(
        price.need ? text("消耗%s：%s", Money_Name(Money(price.itemtype)), setTextColorExp(getFormatNum(price.need), price.met())) : "");
    ui.btn_spirte_injection->setText(piece.top ? "已满级" : "重 铸");
    if (piece.top) ui.btn_spirte_injection->setEnabled(false);
  }
  void drawLine(Line& row, const SamsaraRecast::Line& line) const {
    const auto pair = [&line](i64 low, i64 high) { return line.most2 ? text("%s-%s", low, high) : std::to_string(low); };
    row.attrNmae->setText(line.name);
    row.attrbar->setProgress(double(std::min(line.value, line.most)), double(std::max<i64>(1, line.most)));
    std::string words = text("<font color=%s>%s</font>", line.value ? "#e1e1e1" : "#737374",
                             pair(line.value ? line.value : line.first, line.value2 ? line.value2 : line.first2));
    const auto old = std::ranges::find(linesBefore, line.name, &SamsaraRecast::Line::name);
    if (line.value >= line.most)
      words += "  <font color='#43e428'>MAX</font>";
    else if (old != linesBefore.end() && old->value != line.value)
      words += text("  <font color='#43e428'>+%s</font>", pair(line.value - old->value, line.value2 - old->value2));
    row.attrValue->setText(words);
  }
  void raise(const Piece& piece) override { samsaraSides[kind.hero].recast(piece.place); }
  Lines lines;           // of the chosen piece
  Lines linesBefore;     // the lines of that piece before its last recasting
  i64 placeOfLines = 0;  // the place of that piece
};
const GrowthPages<LunhuiEquipeView> pages;
}  // namespace
