/*
 * Sets up the game's services for a test and lets it act as the player. Messages sent go to outbox
 * instead of a network, step() moves game time on, and widget() finds a part of an open window
 * that click() then presses.
 */
#include "core/testclient.h"
#include "core/tabs.h"
#include "platform/files.h"
#include "qngame/services/CharacterData.h"

TestClient::TestClient(const std::string& assets) {
  run.add<ErrorLog>();
  run.add<TimerManager>();
  run.add<EventBus>();
  run.add<Network>().transmit = [this](MsgId id, Bytes b) { outbox.emplace_back(id, std::move(b)); };
  run.add<Files>(assets, std::filesystem::temp_directory_path() / "client-tests");
  run.add<ConfigManager>();
  run.add<Gates>();
  run.add<MainPlayData>();
  run.add<MainHeroData>();
  std::vector<BaseController*> controllers;
  // The controllers and the views are made before the first init(), so that an init() can reach
  // them.
  for (auto* m : ModuleBase::inOrder()) controllers.push_back(&m->make(run));
  run.add<ViewManager>(assets);
  for (auto* c : controllers) c->init();
}
TestClient::~TestClient() {
  for (auto& e : errors()) std::fprintf(stderr, "unexpected: %s\n", e.c_str());
}
void TestClient::step(double seconds) {
  // Runs in frames of 0.05 seconds: 0.12 takes three. The 1e-9 keeps a rest from rounding from
  // adding a frame.
  for (; seconds > 1e-9; seconds -= 0.05) the<TimerManager>().update(0.05);
}

Widget& TestClient::widget(std::string_view view, std::string_view path) {
  auto* v = the<ViewManager>().getOpenedUI(view);
  if (!v) throw Error(::text("%s is not open", view));
  Widget* w = &v->root();
  // "list.0.name" goes to the child list, its child number 0, and that one's child name.
  while (!path.empty()) {
    const size_t dot = std::min(path.find('.'), path.size());
    const auto part = path.substr(0, dot);
    path.remove_prefix(std::min(dot + 1, path.size()));
    if (part[0] >= '0' && part[0] <= '9')
      w = w->children.at(std::stoul(std::string(part))).get();
    else
      w = &w->child(part);
  }
  return *w;
}
void TestClient::click(std::string_view view, std::string_view path) {
  Widget& w = widget(view, path);
  // A hidden or disabled parent blocks the click as well.
  for (auto* p = &w; p; p = p->parent)
    if (!p->visible || !p->enabled) throw Error(::text("%s.%s cannot be clicked", view, path));
  if (!w.clicked) throw Error(::text("%s.%s does nothing", view, path));
  protect(path, std::function(w.clicked));  // a copy: the click may rebuild the row it sits on
}
