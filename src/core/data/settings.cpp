/*
 * Fills a Config by name, from lines of text or from environment variables, and finds in it the
 * server forced on a build. Both readers get the field through reflection and end in the same
 * assign(), which picks the parser by the field's kind. A call changes only the fields that its
 * source names, so the order of the calls decides which source wins.
 */
#include "core/data/settings.h"

#include "base/texts.h"

static i64 whole(std::string_view s) {
  const auto n = toNumber(s);
  if (!n) throw Error("not a number");
  return *n;
}
static bool truth(std::string_view s) {
  if (s == "true" || s == "1") return true;
  // An empty value turns a switch off: "Debug =" gives false.
  if (s == "false" || s == "0" || s.empty()) return false;
  throw Error("must be true or false");
}

static void assign(void* object, const reflect::Field& field, std::string_view value) {
  using reflect::at, reflect::Kind;
  switch (field.kind) {
    case Kind::Bool: at<bool>(object, field) = truth(value); break;
    case Kind::Int: at<i64>(object, field) = whole(value); break;
    case Kind::Text: at<std::string>(object, field) = value; break;
    case Kind::OptionalInt: at<std::optional<i64>>(object, field) = value.empty() ? std::nullopt : std::optional(whole(value)); break;
    case Kind::Ints: {
      List all;
      for (auto part : split(value, ",")) all.push_back(whole(part));
      // Replaces the whole list, defaults included, and only once each part is read: "1,x" throws
      // and leaves the old list.
      at<List>(object, field) = std::move(all);
      break;
    }
    case Kind::Texts: {
      const auto parts = split(value, ",");
      at<std::vector<std::string>>(object, field).assign(parts.begin(), parts.end());
      break;
    }
    default: throw Error("the code can't read settings of this type");
  }
}
static void assign(Config& config, std::string_view name, std::string_view value) {
  constexpr std::array<std::string_view, 4> retired{"glViewSize", "designSize", "resolutionPolicy", "UIEDITOR_RES_PATH"};
  if (std::ranges::count(retired, name)) return;  // settings files of players may still have these names
  for (auto& field : reflect::fields<Config>)
    if (field.name == name) return assign(&config, field, value);
  throw Error("no such setting");
}

static std::string_view trim(std::string_view s) {
  const size_t from = s.find_first_not_of(" \t\r");
  return from == s.npos ? "" : s.substr(from, s.find_last_not_of(" \t\r") - from + 1);
}
// Stops at the first faulty line; settings from the lines above it stay in config.
void readSettings(Config& config, std::string_view lines) {
  i64 lineNumber = 0;
  for (auto untrimmed : split2(lines, "\n")) {
    const auto line = trim(untrimmed);
    ++lineNumber;
    if (line.empty() || line[0] == '#') continue;
    // Only the first = divides the line, so a value may contain more: A=b=c gives A the value b=c.
    const size_t equal = line.find('=');
    const auto name = trim(line.substr(0, equal));
    try {
      if (equal == line.npos) throw Error("a setting is written NAME = VALUE");
      assign(config, name, trim(line.substr(equal + 1)));
    } catch (const Error& e) { throw Error(text("settings, line %s, %s: %s", lineNumber, name, e.what())); }
  }
}
void readEnvironment(Config& config) {
  for (auto& field : reflect::fields<Config>) {
    const std::string name = text("CLIENT_%s", field.name);
    if (const char* value = std::getenv(name.c_str())) try {
        // Unlike in settings lines, the value isn't trimmed: a space before true makes it an
        // error.
        assign(&config, field, value);
      } catch (const Error& e) { throw Error(text("%s: %s", name, e.what())); }
  }
}

std::optional<ForcedServer> forcedServer(const Config& config) {
  const auto& rows = config.HIDE_SERVER_TAB;
  constexpr i64 usualPackage = 10;  // that of a build that doesn't state its clientVersion
  const i64 package = config.clientVersion.value_or(usualPackage);
  const auto platform = toNumber(config.channel);  // rows have numbers: a channel with a name matches none
  constexpr size_t perEntry = 5;
  // The first match wins. With the default rows, channel 8 and clientVersion 1700 fail at i = 0
  // and match at i = 5: server 800002, indexes 2 to 2.
  for (size_t i = 0; i + perEntry <= rows.size(); i += perEntry)
    if (rows[i] == platform && rows[i + 1] == package)
      return ForcedServer{.server = rows[i + 2], .lowest = rows[i + 3], .highest = rows[i + 4]};
  return {};
}
