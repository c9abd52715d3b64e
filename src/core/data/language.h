#pragma once
#include "base/texts.h"

std::string languageText(i64 id);
/// The text of the language table, with {0}, {1}, ... filled from the values. Empty where the table has none.
template <class... A> std::string lang(i64 id, const A&... values) { return strArgSub(languageText(id), values...); }
