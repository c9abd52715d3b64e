/*
 * Keeps the offered functions in a vector where an entry is replaced in place but not removed, so
 * a handle, being its position plus one, stays valid. callBack() looks the entry up by name.
 */
#include "core/sdk/bridge.h"

#include "base/parts.h"

static const Service<Bridge> service{Life::Process, 40};

i64 Bridge::offer(std::string_view name, Callback callback) {
  auto at = std::ranges::find(offers, name, &Offer::name);
  if (at == offers.end()) at = offers.insert(at, {std::string(name), {}});
  at->callback = std::move(callback);
  const i64 handle = at - offers.begin() + 1;  // counted from 1
  return handle;
}
void Bridge::callBack(std::string_view name, const Json& data) const {
  const auto at = std::ranges::find(offers, name, &Offer::name);
  if (at == offers.end()) throw Error(text("the platform called %s, but no code has offered that by Bridge::offer()", name));
  const auto callback = at->callback;  // a copy, as the call may add callbacks
  protect(name, [&] { callback(data); });
}
