#include "qngame/shared/character/LookChoice.h"

#include "platform/draw/pictures.h"
#include "qngame/shared/character/Figures.h"

LookChoice::LookChoice(Widget& page) : WidgetOwner(page) {
  onClick<&LookChoice::chooseSex>(ui.btnSex_1.self, i64(Male));
  onClick<&LookChoice::chooseSex>(ui.btnSex_2.self, i64(Female));
  ui.jobBtnList.onDraw([this](JobRow& row, i64 rowJob) {
    showFigure(*row.self, row.icon, rowJob);
    row.job->setPictureName(text("hero_flag_%s.png", jobIndex(rowJob)));
    row.job->setText(std::string(JOB_NAME(rowJob)));
    row.jobFlag->setText(noteOf ? noteOf(rowJob) : "");
  });
  ui.jobBtnList.onSelect([this](i64 wanted) {
    job = wanted;
    addModelInWidget(ui.bust, plainBody(getLook()));
    if (changed) changed();
  });
  ui.jobBtnList.show({Warrior, Mage, Taoist});
}
/// Shows the owner's picture of the job if the page has a widget `photo` for it, and else a drawn figure.
void LookChoice::showFigure(Widget& row, W icon, i64 rowJob) const {
  const std::string file = text("hero_role_%s_%s.png", jobIndex(rowJob), sex);
  Widget* const photo = row.find("photo");
  if (photo) photo->setPictureName(file);
  const bool hasPhoto = photo && the<Pictures>().has(file);
  addModelInWidget(icon, hasPhoto ? 0 : plainBody(rowJob * 10 + sex));
}
void LookChoice::choose(i64 wantedJob, i64 wantedSex) {
  sex = wantedSex;
  ui.btnSex_1.select->setVisible(sex == Male);
  ui.btnSex_2.select->setVisible(sex == Female);
  ui.jobBtnList.redraw();  // the pictures of the jobs show that sex, too
  ui.jobBtnList.select(wantedJob);
}
