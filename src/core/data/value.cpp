/*
 * Reads hand-written table literals into unchanging Value trees and gives checked access to them.
 * readLiteral() hands the text to a Reader, whose whole() removes an optional name or return and
 * then descends through value(), product() and single(); table() calls back into value() for its
 * entries. These steps share one position, at, which moves forward except where a word has to be
 * read again. Tables lie behind shared pointers, so references and pointers from the accessors
 * stay good only while some Value still holds that table.
 */
#include "core/data/value.h"

#include <charconv>

#include "base/texts.h"

// Lookups return a reference to this for a missing entry, so they can be chained: if "a" is
// missing, v["a"]["b"] is missing too and nothing throws.
static const Value nothing;

Value::Value(Entries entries) : value(std::make_shared<const Entries>(std::move(entries))) {}
void Value::wrong(std::string_view wanted) const {
  // In the order of the variant's alternatives, since index() picks the word.
  static constexpr std::string_view kinds[] = {"nothing", "true or false", "a whole number", "a fraction", "a text", "a table"};
  throw Error(::text("expected %s, but found %s", wanted, kinds[value.index()]));
}
// A missing value has only missing entries, but indexing a number or a text throws in entries().
// Keys count from 1 and the vector from 0, so key 1 is e.list[0]; keys outside the list are looked
// up in the map.
const Value& Value::operator[](i64 key) const {
  if (!*this) return nothing;
  const auto& e = entries();
  if (hasPlace(e.list, key)) return e.list[size_t(key - 1)];
  const auto found = e.numbered.find(key);
  return found == e.numbered.end() ? nothing : found->second;
}
const Value& Value::operator[](std::string_view key) const {
  if (!*this) return nothing;
  const auto& e = entries();
  const auto found = e.named.find(key);
  return found == e.named.end() ? nothing : found->second;
}
// A fraction is refused even if it is 2.0; nothing is rounded here. A text that toNumber() can't
// read ends in the same error.
i64 Value::number() const {
  if (auto* n = std::get_if<i64>(&value)) return *n;
  if (auto* s = std::get_if<std::string>(&value))
    if (const auto n = toNumber(*s)) return *n;
  wrong("a whole number");
}
/// Any number, whole or not, as a double.
double Value::fraction() const {
  if (auto* n = std::get_if<double>(&value)) return *n;
  return double(number());
}
bool Value::truth() const {
  if (!*this) return false;
  if (auto* b = std::get_if<bool>(&value)) return *b;
  // Whole numbers other than 0 are true. Fractions and texts throw, even though they count as
  // present in operator bool.
  if (auto* n = std::get_if<i64>(&value)) return *n != 0;
  wrong("true or false");
}
const std::string& Value::text() const {
  if (auto* s = std::get_if<std::string>(&value)) return *s;
  wrong("a text");
}
const Value::Entries& Value::entries() const {
  if (auto* e = std::get_if<Shared>(&value)) return **e;
  wrong("a table");
}
const std::vector<Value>& Value::list() const {
  // Static, because a reference to it is returned.
  static const std::vector<Value> none;
  return *this ? entries().list : none;
}
// Joins three runs that are in order already, so no sorting is needed: keys below 1, the list,
// then the keys behind the list's first gap. {[-1] = 7, 5, 6, [9] = 8} gives -1, 1, 2, 9. The
// pointers lead into the table itself.
std::vector<std::pair<i64, const Value*>> Value::numbered() const {
  std::vector<std::pair<i64, const Value*>> all;
  if (!*this) return all;
  const auto& e = entries();
  const auto behindList = e.numbered.lower_bound(1);
  for (auto at = e.numbered.begin(); at != behindList; ++at) all.emplace_back(at->first, &at->second);
  for (auto& v : e.list) all.emplace_back(&v - e.list.data() + 1, &v);
  for (auto at = behindList; at != e.numbered.end(); ++at) all.emplace_back(at->first, &at->second);
  return all;
}
std::string Value::toText() const {
  switch (value.index()) {
    case 0: return "";
    case 1: return truth() ? "true" : "false";
    case 2: return std::to_string(number());
    case 3: return ::text("%s", fraction());
    case 4: return text();
  }
  const auto& e = entries();
  // An empty table counts as a list, too, and becomes [].
  const bool isList = e.numbered.empty() && e.named.empty();
  std::string all;
  // Texts inside a table get quotes, so that "12" and 12 differ, while a text on its own is
  // returned bare by case 4. {1, "a", x = 2} becomes {1,"a",x=2}.
  const auto add = [&all](std::string_view key, const Value& v) {
    if (!all.empty()) all += ',';
    all += key;
    if (!key.empty()) all += '=';
    all += v.isText() ? '"' + v.text() + '"' : v.toText();
  };
  for (auto& v : e.list) add("", v);
  for (auto& [key, v] : e.numbered) add(std::to_string(key), v);
  for (auto& [key, v] : e.named) add(key, v);
  return isList ? '[' + all + ']' : '{' + all + '}';
}

std::string_view withoutMark(std::string_view text) { return text.substr(text.starts_with("\xef\xbb\xbf") ? 3 : 0); }

namespace {
class Reader {
 public:
  // The mark is removed before anything is counted, so columns in errors begin behind it.
  Reader(std::string_view text, std::string_view source) : text(withoutMark(text)), source(source) {}
  /// Reads `local NAME = VALUE return NAME`, `local return = VALUE`, `return VALUE`, or VALUE alone.
  Value whole() {
    std::string name;
    const std::string first = word();
    if (first == "local") {
      name = word();
      if (name.empty()) fail("a name is missing after local");
      expect('=');
    } else if (first != "return") {
      at = 0;  // the word was the beginning of VALUE, such as true
    }
    Value v = value(0);
    // Only a real name must be returned at the end, as in local a = {1} return a. After local
    // return = VALUE nothing more may follow.
    const bool needsReturn = !name.empty() && name != "return";
    if (needsReturn && !takeReturnOf(name)) fail("\"return " + name + "\" is missing at the end");
    skipSpace();
    if (at < text.size()) fail("there is more text after the end of the value");
    return v;
  }

 private:
  // Bounds the recursion from table() through value() and back, so that deep nesting can't use up
  // the stack. The outermost table has depth 1, so 60 are allowed and the 61st fails.
  static constexpr int deepest = 60;
  // The cast is needed because isalnum() is undefined for negative chars, which bytes beyond ASCII
  // can be.
  static bool isNameChar(char c) { return std::isalnum(std::uint8_t(c)) || c == '_'; }
  [[noreturn]] void fail(std::string_view what) const {
    const auto before = text.substr(0, at);
    const auto line = std::ranges::count(before, '\n') + 1;
    throw Error(::text("%s:%s:%s: %s", source, line, at - (before.rfind('\n') + 1) + 1, what));
  }
  void skipSpace() {  // and comments
    while (at < text.size()) {
      const auto rest = text.substr(at);
      // Must be tested before the plain --, with which it also begins. If the closing ]] is
      // missing, npos is cut to size - 2, and the comment reaches to the end of the text.
      if (rest.starts_with("--[["))
        at = std::min(text.find("]]", at), text.size() - 2) + 2;
      else if (rest.starts_with("--"))
        at = std::min(text.find('\n', at), text.size());
      else if (std::isspace(std::uint8_t(text[at])))
        ++at;
      else
        return;
    }
  }
  // Space and comments are skipped even if the sign doesn't follow; table() relies on that when it
  // looks at text[at] afterwards.
  bool take(char c) {
    skipSpace();
    if (at >= text.size() || text[at] != c) return false;
    ++at;
    return true;
  }
  void expect(char c) {
    if (!take(c)) fail(std::string(1, c) + " is missing");
  }
  // Returns an empty word at a digit, a sign or the end, and then at has moved only over space.
  // Digits are thus left for number().
  std::string word() {
    skipSpace();
    const size_t from = at;
    if (at < text.size() && !std::isdigit(std::uint8_t(text[at])))
      while (at < text.size() && isNameChar(text[at])) ++at;
    return std::string(text.substr(from, at - from));
  }
  bool takeReturnOf(std::string_view name) { return word() == "return" && word() == name; }
  bool comes(char sign) {
    skipSpace();
    return at < text.size() && text[at] == sign;
  }
  /// Reads a value, or a sum of products of numbers, such as 100000000 + 2 * 29.
  Value value(int depth) {
    Value sum = product(depth);
    // Signs are applied from left to right: 10 - 2 - 3 is 5. product() has already taken each *,
    // so 100000000 + 2 * 29 adds 58.
    while (sum.isNumeric() && (comes('+') || comes('-'))) {
      const double sign = text[at++] == '+' ? 1 : -1;
      const Value next = product(depth);
      sum = result(sum.isNumber() && next.isNumber(), sum.fraction() + sign * next.fraction());
    }
    return sum;
  }
  Value product(int depth) {
    Value all = single(depth);
    while (all.isNumeric() && take('*')) {
      const Value next = single(depth);
      all = result(all.isNumber() && next.isNumber(), all.fraction() * next.fraction());
    }
    return all;
  }
  // The result is whole only if both operands were: 2 * 0.5 stays the fraction 1.0, which
  // Value::number() refuses.
  Value result(bool isWhole, double n) const {
    if (!isWhole) return n;
    if (std::abs(n) > double(greatestNumber)) fail(::text("too large a number: the limit is %s", greatestNumber));
    return i64(n);
  }
  Value single(int depth) {
    skipSpace();
    if (at == text.size()) fail("the text ends where a value is expected");
    const char c = text[at];
    if (c == '{') return table(depth + 1);
    if (c == '"' || c == '\'') return quoted();
    if (c == '-' || c == '.' || std::isdigit(std::uint8_t(c))) return number();
    const size_t from = at;
    const auto w = word();
    if (w == "true" || w == "false") return w == "true";
    if (w == "nil") return {};
    // Back to the start of the unknown word, so that the error points there.
    at = from;
    fail("expected a number, a quoted text, true, false or a table");
  }
  Value number() {
    const auto from = text.data() + at;
    const auto end = text.data() + text.size();
    // A number must not run on into a letter, digit, underscore or point. For 0.5 the whole-number
    // attempt stops at the point and for 1e5 at the e, so both are read again as fractions; 1.2.3
    // and 12abc fail both times.
    const auto isRead = [end](const std::from_chars_result& read) {
      const bool goesOn = read.ptr < end && (isNameChar(*read.ptr) || *read.ptr == '.');
      return read.ec == std::errc() && !goesOn;
    };
    i64 n = 0;
    double fraction = 0;
    auto read = std::from_chars(from, end, n);
    const bool whole = isRead(read);
    if (!whole) read = std::from_chars(from, end, fraction);
    if (!isRead(read)) fail("not a number");
    if (whole && (n > greatestNumber || n < -greatestNumber)) fail(::text("too large a number: the limit is %s", greatestNumber));
    // Moved only after success, so the errors above point to the number's first sign.
    at += size_t(read.ptr - from);
    return whole ? Value(n) : Value(fraction);
  }
  std::string quoted() {
    const char quote = text[at];
    for (std::string out;;) {
      // Steps over the opening quote at first, and later over the sign handled last. A line break
      // inside the quotes is an error; it has to be written as \n.
      ++at;
      if (at >= text.size() || text[at] == '\n') fail("the closing quote is missing");
      if (text[at] == quote) {
        ++at;
        return out;
      }
      if (text[at] != '\\') {
        out += text[at];
        continue;
      }
      ++at;
      if (at == text.size()) fail("the closing quote is missing");
      // Parallel strings: the place of a sign in the first is the place of its meaning in the
      // second.
      static constexpr std::string_view signs = "nrt\\\"'", meant = "\n\r\t\\\"'";
      const size_t sign = signs.find(text[at]);
      if (sign == signs.npos) fail("after a backslash only n, r, t, \\, \" and ' are known");
      out += meant[sign];
    }
  }
  [[noreturn]] void failAt(size_t place, std::string_view what) {
    at = place;
    fail(what);
  }
  /// Reads `name =`, `["name"] =` or `[number] =`. Returns nothing if an entry without a key follows.
  Value keyOfEntry(int depth) {
    const size_t from = at;
    if (take('[')) {
      Value key = value(depth);
      expect(']');
      expect('=');
      // Fractions, true and nil are refused as keys. ["5"] stays a text and is another key than
      // [5].
      if (!key.isText() && !key.isNumber()) failAt(from, "a key must be a number or a text");
      return key;
    }
    auto name = word();
    if (!name.empty() && take('=')) return name;
    at = from;  // the word was no name, but perhaps the beginning of a value, such as true
    return {};
  }
  Value table(int depth) {
    if (depth > deepest) fail(::text("more than %s tables are inside one another", deepest));
    Value::Entries e;
    // Collects all numbered entries first, since explicit keys may come in any order.
    std::map<i64, Value> numbered;
    i64 next = 1;  // the number of the next entry without a key
    expect('{');
    while (!take('}')) {
      const size_t from = at;
      const Value key = keyOfEntry(depth);
      Value entry = value(depth);
      // Explicit keys don't move the count: in {[5] = "a", "b"} the "b" gets 1, while {[1] = "a",
      // "b"} fails because 1 is taken twice.
      const i64 number = key.isNumber() ? key.number() : next;
      if (!key) ++next;
      bool isNew = true;  // nil takes a place, but nothing is kept there
      if (entry && key.isText())
        isNew = e.named.try_emplace(key.text(), std::move(entry)).second;
      else if (entry)
        isNew = numbered.try_emplace(number, std::move(entry)).second;
      if (!isNew) failAt(from, "the table has this key already");
      // A separator may also stand before the closing brace, as in {1, 2,}.
      const bool goesOn = take(',') || take(';');
      const bool ends = at < text.size() && text[at] == '}';
      if (!goesOn && !ends) fail("a comma or } is missing");
    }
    // the entries up to the first gap are the list
    for (i64 number = 1; auto entry = numbered.extract(number); ++number) e.list.push_back(std::move(entry.mapped()));
    // What remains has keys below 1 or behind a gap: {1, nil, 3} leaves 1 in the list and 3 here.
    // numbered() needs this split for its order.
    e.numbered = std::move(numbered);
    return Value(std::move(e));
  }

  std::string_view text, source;
  size_t at = 0;
};
}  // namespace

// The Reader only views the text, but the Value has its own copies, so the text may go afterwards.
Value readLiteral(std::string_view text, std::string_view source) { return Reader(text, source).whole(); }
