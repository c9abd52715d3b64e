/*
 * Turns lists of fields into form text and back. makeData() joins the pairs after urlEncode() has
 * escaped them; makeURL() puts the result behind an address, and makeUrlData() wraps it in a
 * second, signed form. parseURL() goes the other way through urlDecode(). Escaping works byte by
 * byte, so a character of several bytes becomes several escapes.
 */
#include "core/web/url.h"

#include "platform/os/md5.h"

// Turns 'A' (65) into 'a' (97). Other characters may change too, such as '[' into '{', but none of
// them lands between a and z, so the range checks of the callers hold.
static char toLower(char letter) { return char(letter | 32); }
static bool needsNoEscape(char c) {
  const bool isLetter = toLower(c) >= 'a' && toLower(c) <= 'z';
  const bool isDigit = c >= '0' && c <= '9';
  return isLetter || isDigit || std::string_view("-_.~").find(c) != std::string_view::npos;
}

static void addEscaped(std::string& out, char c) {
  if (needsNoEscape(c)) {
    out += c;
    return;
  }
  // Unsigned, because a negative char would give a negative index below. The byte 0xE5 gives 14
  // and 5, hence %E5.
  const auto b = std::uint8_t(c);
  out += '%';
  out += "0123456789ABCDEF"[b >> 4];
  out += "0123456789ABCDEF"[b & 15];
}

std::string Url::toText(const Value& value) {
  if (auto* s = std::get_if<std::string>(&value)) return *s;
  if (auto* n = std::get_if<i64>(&value)) return std::to_string(*n);
  if (auto* d = std::get_if<double>(&value)) return text("%s", *d);
  return {};
}
std::string Url::urlEncode(const Value& value) {
  std::string out;
  const auto add = [&](char c) {
    if (c == ' ')
      out += '+';
    else
      addEscaped(out, c);
  };
  for (char c : toText(value)) {
    if (c == '\n') add('\r');  // forms end their lines by both characters
    add(c);
  }
  return out;
}
// A space becomes %20 here, because + stands for a space only in form text.
std::string Url::pathOf(std::string_view file) {
  std::string out;
  for (char c : file)
    if (c == '/')
      out += c;
    else
      addEscaped(out, c);
  return out;
}
/// The value of a hexadecimal digit; -1 for any other character.
static int hexValue(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  const char lower = toLower(c);
  return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}
std::string Url::urlDecode(std::string_view in) {
  std::string out;
  for (size_t i = 0; i < in.size(); ++i) {
    char c = in[i] == '+' ? ' ' : in[i];
    // Without two hexadecimal digits behind it, a percent sign is kept as it is: "100%" stays
    // "100%".
    const bool mayBeEscape = c == '%' && i + 2 < in.size();
    const int high = mayBeEscape ? hexValue(in[i + 1]) : -1;
    const int low = mayBeEscape ? hexValue(in[i + 2]) : -1;
    if (high >= 0 && low >= 0) {
      c = char(high << 4 | low);
      i += 2;
    }
    if (c == '\n' && out.ends_with('\r')) out.pop_back();  // forms end their lines by both characters
    out += c;
  }
  return out;
}
std::string Url::makeData(const Fields& fields) {
  std::string out;
  for (auto& [key, value] : fields)
    if (!std::holds_alternative<std::monostate>(value)) out += (out.empty() ? "" : "&") + urlEncode(key) + "=" + urlEncode(value);
  return out;
}
std::string Url::makeURL(std::string_view address, const Fields& fields) { return std::string(address) + "?" + makeData(fields); }
/// Returns the fields of an address, which stand behind its question mark. A text without one is read as fields from its beginning.
std::map<std::string, std::string> Url::parseURL(std::string_view address) {
  std::map<std::string, std::string> out;
  if (const size_t mark = address.find('?'); mark != address.npos) address.remove_prefix(mark + 1);
  address = address.substr(0, address.find('?'));  // a second question mark ends the fields, as a second equal sign ends a value
  while (!address.empty()) {
    const auto piece = address.substr(0, address.find('&'));
    // The last piece has no & behind it, so the step is capped at what is left.
    address.remove_prefix(std::min(piece.size() + 1, address.size()));
    if (const size_t equal = piece.find('='); equal != piece.npos) {
      const auto value = piece.substr(equal + 1);
      // The key isn't decoded, and the last of several equal keys wins.
      out[std::string(piece.substr(0, equal))] = urlDecode(value.substr(0, value.find('=')));
    }
  }
  return out;
}

std::string Url::makeUrlData(const Fields& fields, std::string_view key, i64 time) {
  if (key.empty()) throw Error("web calls can't be signed: the setting WEB_KEY is empty");
  const std::string data = makeData(fields);
  // The signature covers the form text, the time and the key, joined in this order. The outer
  // makeData() then escapes the form text again (= becomes %3D), so a receiver must undo that once
  // before comparing signatures.
  return makeData({{"data", data}, {"time", time}, {"sign", md5(text("%s%s%s", data, time, key))}});
}
