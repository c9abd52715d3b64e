#include "platform/draw/pictures.h"
#include "qngame/growth/Lunhui/view/Piece.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/growth/GrowthPage.h"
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
    // Both buttons show where to get pieces. btnFirst is there while the player wears none.
    for (W button : {ui.rb_access, ui.btnFirst}) button->clicked = [this, button] { showSources(button, sources); };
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
    bringIntoSight(ui.lv1, firstFour);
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
    showPiece(ui.img_equip_icon, ui.starbg, piece.worn);
    const Grower who{myself(), kind.hero};
    const i64 powerOfAllPieces = fightCapacity(getRecastGains(who), int(who.data().job));
    ui.lab_fightValue->own<widgetFightValue>().updateFight({.showFightValue = powerOfAllPieces, .hideBg = true});
    showCosts(piece);
  }
  void showCosts(const Piece& piece) {
    if (piece.top) {  // all attributes are at their highest, so the piece can't be recast
      for (W cost : {ui.rlab_zls, ui.rlab_coin_1}) cost->setText("");
      ui.btn_spirte_injection->setText("已满级");
      ui.btn_spirte_injection->setEnabled(false);
      return;
    }
    const DemandLook look{.enough = "#43e428", .lacking = "#d10101"};
    ui.rlab_zls->setText(text("%s:%s", getItemName(piece.cost().itemtype), piece.cost().text(look)));
    ui.rlab_coin_1->setText(priceText(piece.price(), look));
    ui.btn_spirte_injection->setText("重 铸");
  }
  void drawLine(Line& row, const SamsaraRecast::Line& line) const {
    row.attrNmae->setText(line.name);
    row.attrbar->setProgress(double(std::min(line.value, line.most)), double(std::max<i64>(1, line.most)));

    const bool isPair = line.most2;  // such as the least and the greatest attack
    const auto numbers = [isPair](i64 least, i64 greatest) { return isPair ? text("%s-%s", least, greatest) : std::to_string(least); };
    // Before the first recasting, the page shows the table's initial values in grey.
    const i64 least = line.value ? line.value : line.initial;
    const i64 greatest = line.value2 ? line.value2 : line.initial2;
    std::string words = text("<font color=%s>%s</font>", line.value ? "#e1e1e1" : "#737374", numbers(least, greatest));

    const auto before = std::ranges::find(linesBefore, line.name, &SamsaraRecast::Line::name);
    const bool hasRisen = before != linesBefore.end() && before->value != line.value;
    if (line.value >= line.most)
      words += "  " + markOfLimit();
    else if (hasRisen)
      words += text("  %s<font color='#43e428'>%s</font>", inText("common_item_up.png", 22, 24),
                    numbers(line.value - before->value, line.value2 - before->value2));
    row.attrValue->setText(words);
  }
  static std::string markOfLimit() {
    const std::string picture = "lunhui_max.png";
    return the<Pictures>().has(picture) ? inText(picture, 66, 24) : "<font color='#43e428'>MAX</font>";
  }
  void raise(const Piece& piece) override { samsaraSides[kind.hero].recast(piece.place); }
  Lines lines;           // of the chosen piece
  Lines linesBefore;     // the lines of that piece before its last recasting
  i64 placeOfLines = 0;  // the place of that piece
};
const GrowthPages<LunhuiEquipeView> pages;
}  // namespace
