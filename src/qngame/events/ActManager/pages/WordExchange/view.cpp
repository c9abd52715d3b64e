/*
 * Lists the phrases with their characters, reward, remaining exchanges and a button. show() hands
 * them to the list, whose callback draws each line; a click either says why the exchange is
 * impossible or requests it by the phrase's operation.
 */
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/WordExchange/WordExchange.h"

namespace {
/// The page 集字兑换.
class ActSubType_27 : public ActPage<WordExchange> {
  using Phrase = WordExchange::Phrase;
  struct Line {
    std::array<W, 7> jzitem, owned;
    W award, left, btn;
  };
  struct {
    RowList<Line, Phrase> itemList;
  } ui = bound();

 public:
  ActSubType_27() {
    ui.itemList.onDraw([this](Line& line, const Phrase& phrase) { draw(line, phrase); });
  }

 private:
  void show(const WordExchange& now) override { ui.itemList.show(now.phrases); }
  void draw(Line& line, const Phrase& phrase) {
    // A phrase of four characters fills the first four places and hides the other three.
    for (size_t i = 0; i < line.jzitem.size(); ++i) {
      const bool used = i < phrase.cost.size();
      line.jzitem[i]->setVisible(used);
      line.owned[i]->setVisible(used);
      if (!used) continue;
      addGloabItemToNode(line.jzitem[i], {.item_type = phrase.cost[i].itemtype}, {.bgPath = ""});
      line.owned[i]->setText(setTextColorExp(text("%s/1", phrase.owned[i]), phrase.owned[i] > 0));
    }
    addGloabItemToNode(line.award, nth(itemsOf(phrase.goods), 1));
    line.left->setText(text("<font align='center'>还可兑换%s次</font>", setTextColorExp(text("%s", phrase.left), phrase.left > 0)));
    line.btn->grey = !phrase.left || !isReady(phrase);
    line.btn->flash(isReady(phrase));
    // Holds a copy of the phrase, since the click comes after the draw.
    line.btn->clicked = [this, btn = line.btn, phrase] {
      // Comes first because a used-up phrase isn't ready either, and would get the wrong reason.
      if (!phrase.left) return refuse("今日兑换次数不足");
      if (!isReady(phrase)) return refuse("条件不足");
      request(btn, phrase.operation);
    };
  }
};
const ActView<ActSubType_27> page;
}  // namespace
