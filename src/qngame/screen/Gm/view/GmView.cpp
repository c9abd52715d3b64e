/*
 * Gives developers a window and shortcut keys for sending commands to the server as chat text.
 * Opening a page fills entries, showFound() passes those that match the search to the list, and a
 * touch on a row either sends its commands at once or puts its draft into the command line. The
 * keys are handled by GmKeys, a service separate from the window.
 */
#include "core/data/config.h"
#include "core/run/game.h"
#include "core/ui/keyboard.h"
#include "core/ui/view.h"
#include "platform/widget/screen.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"

namespace Open {
struct GmView {
  enum Page : int { Presets, Items, Numbers } page = Presets;
};
}  // namespace Open

namespace {
void sendCommand(const std::string& text) {
  // Must equal the channel that the talk handler in server.cpp accepts, or the commands are
  // ignored there.
  constexpr i64 toServer = 1000;
  send<c2s::talk>(toServer, std::string(), text, i64(0));
}

/// A window for developers, with a line for commands. Below it, one page has named sets of commands, one has all items, and one the numbers
/// that the server keeps for the player.
class GmView : public BaseView {
  using Page = Open::GmView::Page;
  struct Row {
    W name;
  };
  struct Entry {
    std::string name;
    std::vector<std::string> commands{};  // sent when the entry is touched
    std::string draft{};                  // written into the line instead, so that the developer can change it
    bool operator==(const Entry&) const = default;
  };
  struct {
    W command, btnSend, search;
    std::array<W, 3> page_;
    RowList<Row, Entry> list;
  } ui = bound();

 public:
  GmView() {
    onClick<&GmView::run>(ui.btnSend);
    ui.list.onDraw([](Row& row, const Entry& entry) { row.name->setText(escapeMarkup(entry.name)); });
    ui.list.onClick([this](const Entry& entry) {
      for (auto& line : entry.commands) sendCommand(line);
      if (!entry.draft.empty()) ui.command->setText(entry.draft);
    });
    // The position in page_ is used as the Page value, so the widgets and the enum must keep the
    // same order.
    for (int page = 0; page < int(ui.page_.size()); ++page)
      ui.page_[size_t(page)]->clicked = [this, page] { updateView({.page = Page(page)}); };
    ui.search->edited = [this](const std::string&) { showFound(); };
  }
  // Entries are collected only here, so a number changed on the server shows its old value until
  // the page is opened again.
  void updateView(const Open::GmView& how) {
    entries = entriesOf(how.page);
    for (size_t i = 0; i < ui.page_.size(); ++i) ui.page_[i]->checked = int(i) == how.page;
    showFound();
  }

 private:
  void run() { sendCommand(ui.command->text); }
  // The search covers all entries and only the result is limited, so a narrower search still
  // reaches items far down the table. An empty search matches everything and shows the first 200.
  void showFound() {
    constexpr size_t most = 200;
    std::vector<Entry> found;
    for (auto& entry : entries)
      if (found.size() < most && entry.name.find(*ui.search->text) != std::string::npos) found.push_back(entry);
    ui.list.show(std::move(found));
  }
  static std::vector<Entry> entriesOf(Page page) {
    switch (page) {
      case Page::Items: return items();
      case Page::Numbers: return numbers();
      default: return presets();
    }
  }
  static std::vector<Entry> presets() {
    std::vector<Entry> all;
    const Value file = the<ConfigManager>().readAfresh("GM");
    for (auto& written : file.list()) {
      // This reference is valid only until the next emplace_back, so the commands are added before
      // the loop goes on.
      Entry& preset = all.emplace_back(Entry{written["name"].text()});
      for (auto& line : written["gmList"].list()) preset.commands.push_back(line.text());
    }
    return all;
  }
  // The id is part of the name so that the search finds items by id too.
  static std::vector<Entry> items() {
    std::vector<Entry> all;
    for (auto& item : table<ItemTypeData>().all())
      all.push_back({.name = text("%s %s", item.name, item.id), .commands = {text("@awarditem %s 1 0", item.id)}});
    return all;
  }
  // For type 5, key 12 and value 3 the row reads "5 · 12 = 3" and the draft "@setmoduledata 5 12
  // 3". Nothing is sent until the developer presses btnSend.
  static std::vector<Entry> numbers() {
    std::vector<Entry> all;
    for (auto& [type, kept] : the<MainPlayData>().getModules())
      for (auto [key, value] : kept)
        all.push_back(
            {.name = text("%s · %s = %s", int(type), key, value), .draft = text("@setmoduledata %s %s %s", int(type), key, value)});
    return all;
  }
  std::vector<Entry> entries;  // those of the open page
};
const View<GmView> view{{.order = UI_ORDER_TIP}};

struct GmKeys : Owner {
  GmKeys() { listen<&GmKeys::onKey>(); }
  void onKey(const Event::DeveloperKey& e) {
    using Page = Open::GmView::Page;
    if (e.key == functionKey(2)) open(Open::GmView{Page::Presets});
    if (e.key == functionKey(3)) open(Open::GmView{Page::Items});
    if (e.key == pageUpKey) open(Open::GmView{Page::Numbers});
    if (e.key == functionKey(4)) sendCommand("@reloadscript");
  }
};
const Service<GmKeys> keys{Life::Game, 91};
}  // namespace
