#include "base/log.h"

#include "base/trace.h"

void Log::write(Level level, std::string_view line) {
  if (also) also(level, line);  // another reader, such as a test, gets every line
  if (level >= lowest) std::fprintf(stderr, "%.*s\n", int(line.size()), line.data());
}
void log(Log::Level level, std::string_view line) {
  if (auto* out = maybe<Log>()) out->write(level, line);
}

void report(std::string_view where, const std::exception& e) {
  if (auto* errors = maybe<ErrorLog>())
    errors->add(where, e.what(), errorTrace());
  else
    log_error(text("%s: %s\n%s", where, e.what(), errorTrace()));
}
/// Writes the stack of an error only the first time: a faulty server may cause the same error with each message.
void ErrorLog::add(std::string_view where, std::string_view what, const std::string& trace) {
  constexpr size_t headBytes = 100, mostReports = 10000;  // mostReports: a limit, since an error may come in every frame of a long evening
  if (reports.size() == mostReports) reports.erase(reports.begin(), reports.begin() + mostReports / 2);
  reports.push_back(text("%s: %s", where, what));
  const std::string whole = text("\n\t%s\n%s", reports.back(), trace);
  const bool isFirst = traced.insert(std::hash<std::string>()(whole)).second;
  log_error(isFirst ? whole : reports.back());
  const std::string head = whole.substr(0, headBytes);
  if (std::ranges::find(uploadedHeads, head) != uploadedHeads.end()) return;
  uploadedHeads.push_back(head);
  if (upload) protect("error report", [&] { upload(whole); });
}
