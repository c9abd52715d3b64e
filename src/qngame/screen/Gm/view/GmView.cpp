#include "core/data/config.h"
#include "core/run/game.h"
#include "core/ui/keyboard.h"
#include "core/ui/view.h"
#include "platform/widget/screen.h"
#include "qngame/shared/character/globalMessages.h"

namespace {
void sendCommand(const std::string& text) {
  constexpr i64 toServer = 1000;
  send<c2s::talk>(toServer, std::string(), text, i64(0));
}

/// A window for developers. It changes the character by named sets of commands, and has a line to type others.
class GmView : public BaseView {
  struct Row {
    W name;
  };
  struct Preset {
    std::string name;
    std::vector<std::string> commands{};
    bool operator==(const Preset&) const = default;
  };
  struct {
    W command, btnSend;
    RowList<Row, Preset> presets;
  } ui = bound();

 public:
  GmView() {
    onClick<&GmView::run>(ui.btnSend);
    ui.presets.onDraw([](Row& row, const Preset& preset) { row.name->setText(preset.name); });
    ui.presets.onClick([](const Preset& preset) {
      for (auto& line : preset.commands) sendCommand(line);
    });
  }
  void updateView() {
    std::vector<Preset> all;
    const Value file = the<ConfigManager>().readAfresh("GM");
    for (auto& written : file.list()) {
      Preset& preset = all.emplace_back(Preset{written["name"].text()});
      for (auto& line : written["gmList"].list()) preset.commands.push_back(line.text());
    }
    ui.presets.show(std::move(all));
  }

 private:
  void run() { sendCommand(ui.command->text); }
};
const View<GmView> view{{.order = UI_ORDER_TIP}};

struct GmKeys : Owner {
  GmKeys() { listen<&GmKeys::onKey>(); }
  void onKey(const Event::DeveloperKey& e) {
    if (e.key == functionKey(2) || e.key == functionKey(3) || e.key == pageUpKey) the<ViewManager>().open("GmView");
    if (e.key == functionKey(4)) sendCommand("@reloadscript");
  }
};
const Service<GmKeys> keys{Life::Game, 91};
}  // namespace
