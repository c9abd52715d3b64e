#pragma once
#include "core/data/json.h"

/// The client's only road to the phone platform: static methods of its native classes, by name.
/// Android takes its arguments in their order, structured ones as JSON text, and answers likewise; iOS takes one table and answers in plain
/// values. To pass a function, pass its handle from offer().
class Bridge {
 public:
  struct Answer {
    bool ok = true;
    Json result;
    std::string error;
  };
  using Platform = std::function<Answer(std::string_view className, std::string_view method, const Json& arguments)>;
  Platform platform = [](auto, auto, auto&) { return Answer{}; };  // does nothing on a desktop
  /// Only on iOS: takes the payments while the setting isShowGZH is on. Goods with attr1 9 are still paid through the platform.
  Platform reqReChargeBySdk;

  /// Lets the platform call a function, by this name or by the returned handle. A later function of the same name replaces the earlier one.
  using Callback = std::function<void(const Json& data)>;
  i64 offer(std::string_view name, Callback callback);
  void callBack(std::string_view name, const Json& data) const;  // to be called on the main thread
  void callBack(i64 handle, const Json& data) const { callBack(offers.at(size_t(handle - 1)).name, data); }

 private:
  struct Offer {
    std::string name;
    Callback callback;
  };
  std::vector<Offer> offers;
};
