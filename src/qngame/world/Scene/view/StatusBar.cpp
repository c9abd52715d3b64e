/*
 * Lists an actor's current statuses in a small panel beside the place that asked for it. Opening
 * it stores the request, and show() then rebuilds the whole panel from the actor's present state.
 * Status events for that same actor run show() again, so the list follows changes while events for
 * others are ignored.
 */
#include "qngame/world/Scene/StatusBar.h"

#include "core/data/config.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/tips/view/FittedArea.h"
#include "qngame/shared/tips/view/beside.h"
#include "qngame/world/Scene/SceneController.h"

namespace {
struct StatusWords {
  static constexpr std::string_view mayLack[] = {"name", "desc"};
  std::string_view name, desc;
};
/// Explains the statuses of an actor on the map, such as poison.
class StatusBar : public BaseView {
  struct Line {
    W icon, name, desc;
  };
  struct {
    RowList<Line, i64> statuses;
    W none;
  } ui = bound();
  // Must stay below `ui`, since members are initialised in order and this one uses the list.
  FittedArea fitted{root(), *ui.statuses};
  Open::StatusBar shown;

 public:
  StatusBar() {
    listen<&StatusBar::onStatus, &StatusBar::onStatusEnd>();
    ui.statuses.onDraw([](Line& line, i64 status) {
      // A status needs at least one row in the table, as the first is taken unchecked.
      const auto& words = table<StatusWords>("StatusData").group(status).front();
      line.icon->setPictureName(std::string(getStatusData(status)->icon));
      line.name->setText(std::string(words.name));
      line.desc->setText(std::string(words.desc));
    });
  }
  void updateView(const Open::StatusBar& how) {
    shown = how;
    show();
  }

 private:
  void onStatus(const Event::AddStatus& e) {
    if (e.role_id == shown.role_id) show();
  }
  void onStatusEnd(const Event::RemoveStatus& e) {
    if (e.role_id == shown.role_id) show();
  }
  void show() {
    constexpr float row = 56, offset = 56;
    const auto actor = the<SceneController>().getActorVo(shown.role_id);
    List statuses = actor ? actor->getShownStatuses() : List();
    ui.none->setVisible(statuses.empty());
    // The size is read before the list is moved away below. An empty list still gets one row for
    // the `none` text: 0 statuses give 56, 3 give 168.
    fitted.fit(row * float(std::max<size_t>(1, statuses.size())));
    ui.statuses.show(std::move(statuses));
    standBeside(root(), shown.beside, 0, offset);
  }
};
const View<StatusBar> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
}  // namespace
