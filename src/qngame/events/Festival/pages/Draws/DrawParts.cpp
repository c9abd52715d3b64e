/*
 * Runs the prize list, the winners' log, the help button and the animation box for pages with
 * draws. The constructor requests the log, and a change event of the matching type redraws it from
 * the chosen tab. While the page has set holdsBack, that redraw waits three seconds; the page can
 * call showLog itself once the prize is out.
 */
#include "qngame/events/Festival/pages/Draws/DrawParts.h"

#include "qngame/shared/common/setController.h"
#include "qngame/shared/tips/TipController.h"

DrawParts::DrawParts(Widget& holder, const Log& log) : Composite(holder, "DrawParts"), log(log) {
  listen<&DrawParts::onLog>();
  // Cleared before the query, so that the entries it brings aren't wiped.
  the<RecordController>().clearRecordByType(log.type);
  the<RecordController>().queryRecordInfo(log.type);
  ui.Reward_show.onDraw([](Prize& row, const DrawPrize& prize) { showDrawPrize(row.icon, row.img3, prize); });
  // Plain log would name the constructor's parameter here, which the lambda doesn't capture.
  ui.list_record.onDraw(
      [this](Line& line, const s2c::record_info& entry) { showWinner(line.txt_item, entry, "许愿获得", this->log.showsCounts); });
  ui.btn2->setText(std::string(log.secondTab));
  onClick<&DrawParts::chooseTab>(ui.btn1, 1);
  onClick<&DrawParts::chooseTab>(ui.btn2, 2);
  // the box for skipping the animation of a draw
  ui.btn_auto->clicked = [this] { the<setController>().setSetValue(SET_TYPE_SDXY_TGDH, *ui.btn_auto->checked); };
}
void DrawParts::show(const Act& act) {
  ui.Reward_show.show(literal<std::vector<DrawPrize>>((*act.conf)[act.stage]));
  // The number is copied into the handler, because act is only a reference and the click comes
  // later.
  ui.btn_help->clicked = [help = act["lang_id"].number()] { the<TipController>().showTextTips(lang(help)); };
}
void DrawParts::onShow() { ui.btn_auto->checked = isSkipping(); }
bool DrawParts::isSkipping() { return the<setController>().getValueByKey(SET_TYPE_SDXY_TGDH) == 1; }

void DrawParts::onLog(const Event::Record_Data_Change& e) {
  constexpr double patience = 3;  // seconds, longer than a lamp shakes for a wish; otherwise the log would give the prize away
  if (e.type != log.type) return;
  if (holdsBack)
    later = after(patience, [this] { showLog(); });
  else
    showLog();
}
void DrawParts::chooseTab(int number) {
  tab = number;
  ui.btn1->checked = tab == 1;
  ui.btn2->checked = tab == 2;
  showLog();
}
void DrawParts::showLog() {
  auto entries = tab == 2 ? log.ofSecondTab() : the<RecordController>().getRecordInfo(log.type);
  ui.list_record.show(newestOf(std::move(entries), log.maxLines));
}
