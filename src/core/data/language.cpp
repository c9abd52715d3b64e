/*
 * Finds a text by its number; an unknown number gives an empty text, and is logged only if Debug
 * is set.
 */
#include "core/data/language.h"

#include "base/log.h"
#include "core/data/config.h"
#include "core/data/settings.h"

namespace {
struct language {
  i64 id;
  std::string_view text;
};
}  // namespace

std::string languageText(i64 id) {
  if (const auto row = table<language>().find(id)) return std::string(row->text);
  if (the<Config>().Debug) log_error(text("error!nofound languageId=%d, in language config", id));
  return {};
}
