#include "core/ui/tabs.h"

/// The window of the beast gods, whose pages are still empty.
namespace {
class BeastGodView : public BaseView {};
class BeastGodQHView : public BaseView {};
const View<BeastGodView> gods;
const View<BeastGodQHView> strength;
const TabWindow window{{.name = "BeastGodBaseView"},
                       Frame::Window,
                       "兽    神",
                       {{"兽  神", "BeastGodView", 1001, {153, 1}}, {"兽  神", "BeastGodQHView", 1003, {153, 2}}}};
}  // namespace
