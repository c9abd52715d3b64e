/*
 * Makes the texts and titles of a stage for the pages and popups of the class change. Both text
 * functions end their non-empty parts with a line break, so callers can simply join the results.
 */
#include "qngame/growth/ChangeJob/view/StageWords.h"

#include "qngame/growth/ChangeJob/ChangeJobController.h"
#include "qngame/shared/character/AttributeText.h"

std::string attributesOf(i64 id, i64 job) {
  const auto lines = [&](AttrGroup group, std::string_view name, std::string_view value) {
    const std::string all = getTheAttrFormatStr(id, {.job = int(job), .group = group, .colorName = name, .colorValue = value});
    // An empty group stays empty, so it leaves no blank line.
    return all.empty() || all.ends_with("<br/>") ? all : all + "<br/>";
  };
  return lines(AttrGroup::Normal, "#aeaa8a", "#c8c6ba") + lines(AttrGroup::Special, "#cf44e8", "#1ccd39");
}
std::string gainsOf(const TurnPostData& stage, i64 stamina, i64 recovery) {
  std::string words;
  // Named as a whole, unlike the two gains below.
  if (stage.drop_inc > 0)
    words += text("<font color='#cf44e8'>打怪爆率：</font><font color='#1ccd39'>%.2f%%</font><br/>", dropBonus(stage));
  // A limit of 120 after 100 gives +20; an equal or lower one adds no line.
  if (stage.phy_limit > stamina) words += text("<font color='#e8da05'>体力上限：+%s</font><br/>", stage.phy_limit - stamina);
  if (stage.phy_cd_reduce > recovery) words += text("<font color='#e8da05'>体力恢复：+%s%%</font><br/>", stage.phy_cd_reduce - recovery);
  return words;
}
void showTitle(W title, i64 job, i64 stage) {
  const auto [picture, effect] = ChangeJobController::getTitleImgByType(job, stage);
  // A title with an effect gets no picture, so the two never overlap.
  title->lettering = effect ? "" : picture;
  title->setText(stage ? text("转职·%s阶", stage) : "尚未转职");
  title->loop(int(effect));
}
