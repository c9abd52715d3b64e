#pragma once
#include "base/texts.h"

std::string languageText(i64 id);
/// A text of the language table, with {0}, {1}, ... filled from the values. Empty if the table has no text of that number.
template <class... A> std::string lang(i64 id, const A&... values) { return strArgSub(languageText(id), values...); }
