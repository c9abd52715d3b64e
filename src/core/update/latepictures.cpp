#include "core/update/latepictures.h"

#include "core/run/controller.h"
#include "core/update/downloadextlogic.h"
#include "platform/draw/pictures.h"
#include "platform/widget/screen.h"

namespace {
/// Pictures that the client fetches while it runs are shown as soon as they have arrived.
struct Arrivals : Owner {
  Arrivals() {
    the<Screen>().reloadPictures();  // an update may have brought new pictures
    listen<&Arrivals::onFile>();
  }
  void onFile(const Event::DownloadEnd&) { the<Screen>().findNewPictures(); }
};
const Service<Arrivals> arrivals{Life::Run, 34};

class Awaited : public Owner {
 public:
  explicit Awaited(Widget& node) : node(node) {}
  void show(const std::string& path, std::function<void()> shown) {
    cancelCalls();  // the node no longer waits for an earlier picture
    if (the<Pictures>().has(path)) return set(path, shown);
    the<DownloadExtLogic>().downUIFile(path, guard([this, path, shown](bool arrived) {
                                         if (arrived) set(path, shown);
                                       }));
  }

 private:
  void set(const std::string& path, const std::function<void()>& shown) {
    const auto size = pictureSize(path);
    node.setPictureName(path);
    node.setSize(size.width, size.height);
    if (shown) shown();
  }
  Widget& node;
};
}  // namespace

void setRoleImgAsync(W node, const std::string& path, std::function<void()> shown) { node->own<Awaited>().show(path, std::move(shown)); }
