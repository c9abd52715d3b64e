#include <fstream>

#include "base/chance.h"
#include "closeall.h"
#include "core/net/messagejson.h"
#include "core/ui/sample.h"
#include "playing.h"
#include "presses.h"
#include "seen.h"
#include "veteran.h"

namespace {
/// Presses each button of a window twice and writes down the effects: messages, texts, new windows, gains and changes on the page. Two
/// builds that behave the same write the same.
class Tracer : TestClient {
 public:
  Tracer(std::string_view view, std::ostream& out) : view(view), out(out) {
    dice().seed(1);
    loginVeteran(*this);
    step(0.5);
  }
  void run() {
    constexpr int most = 100;
    Presses presses(eachTwice);
    for (int n = 0; n < most && openAlone(); ++n) {
      const auto press = presses.next(the<ViewManager>().getOpenedUI(view)->root());
      if (!press) break;
      out << "> " << press->place << "\n";
      trace(press->run);
    }
    for (auto& error : std::exchange(errors(), {})) out << "error " << error << "\n";
  }

 private:
  bool isInGame() { return !getServer().getSessions().empty() && session().inGame; }  // a press may have led back to the login
  /// Opens the view again if it has closed, and closes all others. Returns false if that isn't possible.
  bool openAlone() {
    auto& views = the<ViewManager>();
    if (!isInGame()) return false;
    closeAllBut(view);
    if (!views.isOpened(view) && !openSample(view)) return false;
    step(0.1);
    return views.isOpened(view);
  }
  void trace(const std::function<void()>& press) {
    const auto shown = linesOf(view);
    const Wealth before = wealthOf(session());
    dropTips(*this);  // forgets earlier tips and messages
    takeSent();
    protect("a press", press);  // errors are written at the end
    step(0.4);
    for (auto& [info, bytes] : takeSent()) out << "  sends " << info->name << " " << toJson(codec::toJson(*info, bytes)) << "\n";
    for (auto& tip : tipsSeen(*this)) out << "  tells " << tip << "\n";
    for (auto* top : the<ViewManager>().getTopViews())
      if (!top->getRow().onMain && top->getName() != view) out << "  opens " << top->getName() << "\n";
    if (!isInGame()) return;
    Wealth gained = wealthOf(session());
    for (auto [type, amount] : before) gained[type] -= amount;
    for (auto [type, amount] : gained)
      if (amount) out << "  gains " << type << " x" << amount << "\n";
    out << "  shows" << onlyIn(linesOf(view), shown) << "\n";
  }
  std::string_view view;
  std::ostream& out;
};
constexpr int parts = 8;
struct Trace : testing::TestWithParam<int> {};
}  // namespace
INSTANTIATE_TEST_SUITE_P(Parts, Trace, testing::Range(0, parts));

TEST_P(Trace, eachPressIsRecorded) {
  const char* folder = std::getenv("TRACE");
  if (!folder) GTEST_SKIP() << "no test, but a tool: TRACE=FOLDER writes there what each press brings";
  std::filesystem::create_directories(folder);
  std::vector<std::string> names;
  {
    TestClient client;
    for (auto& [name, row] : the<ViewManager>().all()) names.emplace_back(name);
  }
  for (size_t i = size_t(GetParam()); i < names.size(); i += parts) {
    std::ofstream out(std::filesystem::path(folder) / names[i]);
    Tracer(names[i], out).run();
  }
}
