#include "core/run/async.h"

Async::Record* Async::find(Id id) {
  const auto at = std::ranges::find(records, id, [](auto& r) { return r->id; });
  return at == records.end() ? nullptr : at->get();
}
Async::Id Async::run(std::function<Task()> work) {
  const Id id = ++last;
  auto& record = *records.emplace_back(std::make_unique<Record>(Record{id, std::move(work), Task({})}));
  record.task = record.work();  // only now: the task refers to the function that the record keeps
  resume(id);
  return id;
}
void Async::stop(Id id) {
  if (auto* r = find(id)) r->id = 0;  // the task may end itself while it runs, so the next update frees it
}
void Async::resume(Id id) {
  auto& handle = find(id)->task.handle;
  handle.promise().rest = nullptr;  // the task waits for nothing now; its next pause sets `rest` again
  handle.resume();
  const auto error = std::exchange(handle.promise().error, nullptr);
  if (error) std::rethrow_exception(error);
}
void Async::update(double delta) {
  std::erase_if(records, [](auto& r) { return !r->id || r->task.handle.done(); });
  for (size_t i = 0; i < records.size(); ++i) {
    Record& r = *records[i];
    if (!r.id || r.task.handle.done()) continue;
    if (Rest* rest = r.task.handle.promise().rest) {
      if (rest->seconds > 0) rest->seconds -= delta;
      if (rest->seconds > 0) continue;
      if (rest->condition && !rest->condition()) continue;
    }
    protect("coroutine", [&] { resume(r.id); });
  }
}
