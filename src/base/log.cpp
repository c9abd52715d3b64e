#include "base/log.h"

#include "base/trace.h"

void Log::write(Level level, std::string_view line) {
  if (also) also(level, line);  // another reader, such as a test, gets every line
  if (level >= lowest) std::fprintf(stderr, "%.*s\n", int(line.size()), line.data());
}
void log(Log::Level level, std::string_view line) {
  if (auto* out = maybe<Log>()) out->write(level, line);
}

/// Of all errors with the same key, only the first is reported. An error without a key is reported each time.
static std::string keyOf(const std::exception& e, const std::string& withTrace) {
  if (dynamic_cast<const TableError*>(&e)) return e.what();  // one fault of a table is met at many places
  if (dynamic_cast<const MissingError*>(&e)) return withTrace;
  return "";
}
void report(std::string_view where, const std::exception& e) {
  const std::string trace = errorTrace();
  const std::string withTrace = text("%s: %s\n%s", where, e.what(), trace);
  auto* errors = maybe<ErrorLog>();
  if (!errors) return log_error(withTrace);
  const std::string key = keyOf(e, withTrace);
  if (key.empty() || errors->isNew(key)) errors->add(where, e.what(), trace);
}
void ErrorLog::note(std::string report) {
  constexpr size_t mostReports = 10000;  // a limit, since an error may come in every frame of a long evening
  if (reports.size() == mostReports) reports.erase(reports.begin(), reports.begin() + mostReports / 2);
  reports.push_back(std::move(report));
}
void ErrorLog::add(std::string_view where, std::string_view what, const std::string& trace) {
  const std::string report = text("%s: %s", where, what);
  const std::string withTrace = text("\n\t%s\n%s", report, trace);
  note(report);

  // The log gets the trace only once: a faulty server may cause the same error with each message.
  const bool isNew = traced.insert(std::hash<std::string>()(withTrace)).second;
  log_error(isNew ? withTrace : report);

  // Of all errors that begin alike, only the first is uploaded.
  constexpr size_t headBytes = 100;
  const std::string head = withTrace.substr(0, headBytes);
  if (std::ranges::find(uploadedHeads, head) != uploadedHeads.end()) return;
  uploadedHeads.push_back(head);
  if (upload) protect("error report", [&] { upload(withTrace); });
}
