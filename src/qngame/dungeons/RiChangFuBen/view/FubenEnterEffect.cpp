#include "core/ui/view.h"
#include "platform/draw/pictures.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/dungeons/RiChangFuBen/constData/RiChangFuBenConst.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The maps that show their names at the entrance.
struct ShowEnterEffectMapId {
  i64 map_id;
  std::optional<std::string_view> picture;  // without a value, the map's own picture is shown
};

/// The curtain at the entrance of dungeons. Its two halves close, the client sends the request, and they open again inside the dungeon.
class FubenEnterEffect : public BaseView {
  struct {
    W topBG, bottomBG, nameBg, fb_name, levelFnt, lt;
  } ui = bound();
  struct Halves {
    float top, bottom;  // where each half hangs
  };
  const float height = ui.topBG->height;
  const Halves opened{-height, 2 * height}, closed{0, height};
  static constexpr double timeToMove = 0.5;  // seconds in which the curtain opens or closes
  static constexpr double patience = 2;      // seconds after which the window closes if the player hasn't arrived
  static constexpr double timeToRead = 1.5;  // seconds for which the name covers the closed curtain
  FubenEntry entry;
  Timer waitForArrival;  // runs from the request until the player arrives

 public:
  FubenEnterEffect() {
    listen<&FubenEnterEffect::onMap>();
    ui.topBG->y = opened.top;
    ui.bottomBG->y = opened.bottom;
  }
  void updateView(const Open::FubenEnterEffect& how) {
    entry = how.entry;
    waitForArrival.stop();
    ui.nameBg->setVisible(false);
    constexpr double atOnce = 0;
    moveCurtain(closed, atOnce, [this] { request(); });
  }

 private:
  void moveCurtain(Halves to, double delay, std::function<void()> then) {
    ui.topBG->stopAllActions();
    ui.bottomBG->stopAllActions();
    ui.topBG->runAction(
        Action::sequence({Action::delay(delay), Action::moveTo(timeToMove, 0, to.top), Action::call(guard(std::move(then)))}));
    ui.bottomBG->runAction(Action::sequence({Action::delay(delay), Action::moveTo(timeToMove, 0, to.bottom)}));
  }
  void request() {
    if (!entry.func) return close();
    waitForArrival = after(patience, [this] { close(); });
    const auto sendRequest = std::exchange(entry.func, {});
    sendRequest();
    showIfConnectionHangs();
  }
  void onMap(const Event::MapChange& e) {
    if (!waitForArrival) return;  // the player hasn't come to this map through this window
    const auto row = table<ShowEnterEffectMapId>().find(e.mapId);
    if (!row) return close();
    const auto& materials = RiChangFuBenConst::FB_MAP_ID;
    std::string picture = row->picture ? std::string(*row->picture) : text("ui/other/ab_fb_%s.png", e.mapId);
    i64 level = 0;  // a floor or a grade; 0: the map has none
    if (e.mapId == RiChangFuBenConst::expMap) {
      picture = "ui/other/ab_fblyfm_N.png";
      level = entry.level;
    }
    if (std::ranges::find(materials, e.mapId) != materials.end()) {
      picture = text("ui/other/cl_%s_N.png", e.mapId);
      level = entry.jie;
    }
    welcome(picture, std::string(getScene(e.mapId)->name), level);
  }
  /// The picture of a dungeon's name leaves room for the digits in its middle. Without that picture, they stand below the name.
  void showLevel(i64 level) {
    const bool hasPicture = the<Pictures>().has(ui.fb_name->picture);
    const float middle = ui.fb_name->y + (ui.fb_name->height - ui.levelFnt->height) / 2;
    const float below = ui.fb_name->y + ui.fb_name->height - 6;
    ui.levelFnt->y = hasPicture ? middle : below;
    const std::string digits = std::to_string(level);
    if (!level)
      ui.levelFnt->setText("");
    else
      ui.levelFnt->setText(hasPicture ? digits : text("第%s层", digits));
  }
  /// Shows the name of the dungeon for a while, and then opens the curtain.
  void welcome(const std::string& picture, std::string name, i64 level) {
    waitForArrival.stop();
    ui.nameBg->setVisible(true);
    ui.fb_name->setPictureName(picture);
    ui.fb_name->setText(std::move(name));
    showLevel(level);
    ui.nameBg->opacity = 1;
    ui.nameBg->runAction(Action::sequence({Action::scaleTo(0.25, 1.1), Action::scaleTo(0.25, 1)}));
    ui.nameBg->runAction(
        Action::sequence({Action::delay(timeToRead), Action::fadeOut(timeToMove / 2)}));  // the name must not cover the fight
    constexpr int greeting = 79247;
    addEffect(ui.lt, greeting);
    moveCurtain(opened, timeToRead, [this] { close(); });
  }
};
const View<FubenEnterEffect> view{{.order = UI_ORDER_TIP + 8}};
}  // namespace
