#pragma once
#include "core/ui/view.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/WorldData.h"

/// Presents a map that has opened: what it looks like, whom it lets in, what drops there, and a button that leads on.
class MapPopup : public BaseView {
 protected:
  struct {
    W mapImg, mapName, condition, btnGoto;
    AwardList dropList;
  } ui = bound();

  MapPopup() { onClick<&MapPopup::go>(ui.btnGoto); }
  void showMap(i64 map, std::string picture, const std::string& condition, std::vector<Item> drops) {
    const auto scene = getScene(map);
    ui.mapImg->setPictureName(std::move(picture));
    ui.mapName->setText(text("地图：<font color = #ffe87f>%s</font>", scene ? scene->name : ""));
    ui.condition->setText(condition.empty() ? "" : text("开放条件：<font color = #4ced0d>%s</font>", condition));
    ui.dropList.show(std::move(drops));
  }

 private:
  virtual void go() = 0;
};
