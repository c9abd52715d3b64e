/*
 * Fills a popup for a newly reached title from the request that opens it: pictures, words,
 * attributes and the button's caption. The job comes with the request as well, so the same popup
 * serves the player and the hero.
 */
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/tips/view/FittedArea.h"

namespace {
class GetTitleView : public BaseView {
  struct {
    W banner, title, area, attributes, btnOk;
  } ui = bound();
  FittedArea fitted{root(), *ui.area};

 public:
  GetTitleView() { onClick<&GetTitleView::close>(ui.btnOk); }
  void updateView(const Open::GetTitleView& how) {
    ui.banner->setPictureName(how.title.getPicPath);
    ui.title->setPictureName(how.title.img_title_path);
    ui.title->setText(how.title.words);
    ui.attributes->setText(
        text("<font align = center>%s</font>", getTheAttrFormatStr(how.title.attr_id, {.job = int(how.title.job)}).text));
    // The text must be set first, because the area is fitted to the height of these attribute
    // lines. Fitted earlier, it would follow the text that was there before.
    fitted.fit(ui.attributes->getTextBlock().height);
    ui.btnOk->setText(how.title.btnText);
  }
};
const View<GetTitleView> view{{.style = Style::Prop}};
const Sample sample{Open::GetTitleView{{.img_title_path = "scene_jingjie_1.png",
                                        .getPicPath = "ui/jpg/jingjie/st_jj_up_title.png",
                                        .btnText = "角色穿戴",
                                        .words = "境界一重",
                                        .attr_id = 1001011001}}};
}  // namespace
