/*
 * Writes a struct to the log as an indented tree, guided by its reflected fields. dump() logs the
 * caller's place and starts Dump::fields(), which sorts the fields by name and passes each to
 * field(); that one prints a single value, a list, or a nested struct by calling fields() again.
 * The nesting is kept in indent, which open() and close() change, so they must be called in pairs.
 */
#include "core/devtools/dump.h"

#include "base/log.h"

namespace {
class Dump {
 public:
  void open(std::string_view label) {
    line(text("%s = {", label));
    indent += "    ";
  }
  void close() {
    // Shortened before the brace is written, so that it lines up with the line of open().
    indent.resize(indent.size() - 4);
    line("}");
  }
  void value(std::string_view label, size_t width, std::string_view value) {
    // The min() keeps the unsigned difference from wrapping if a label is longer than the width.
    line(text("%s%s = %s", label, std::string(width - std::min(width, label.size()), ' '), value));
  }
  template <class List> void list(std::string_view label, const List& all) {
    // The last number is the widest: with 12 entries, the labels 1 to 9 are padded to two places.
    const size_t widthOfNumbers = std::to_string(all.size()).size();
    open(label);
    for (size_t i = 0; i < all.size(); ++i) value(std::to_string(i + 1), widthOfNumbers, shown(all[i]));
    close();
  }
  void fields(std::string_view label, const void* object, reflect::Fields fields);

 private:
  static std::string shown(i64 n) { return std::to_string(n); }
  static std::string shown(std::string_view s) { return text("\"%s\"", s); }
  // Takes exactly Written, so no number or text is converted to it by an overload choice.
  static std::string shown(const std::same_as<Written> auto& w) { return shown(w.raw()); }
  void field(const void* object, const reflect::Field& f, std::string_view label, size_t width);
  void line(std::string_view s) { log_info(indent + std::string(s)); }
  std::string indent = "- ";
};

void Dump::fields(std::string_view label, const void* object, reflect::Fields fields) {
  size_t width = 0;
  // The 2 is for the quotes that shown() puts around the name.
  for (auto& f : fields) width = std::max(width, f.name.size() + 2);
  // Sorts a copy, since the reflected fields belong to the type and not to this dump.
  std::vector<reflect::Field> byName(fields.begin(), fields.end());
  std::ranges::sort(byName, {}, &reflect::Field::name);
  open(label);
  for (auto& f : byName) field(object, f, shown(f.name), width);
  close();
}
// The kind decides as what type the memory is read, so object must be the struct that the fields
// describe.
void Dump::field(const void* object, const reflect::Field& f, std::string_view label, size_t width) {
  using reflect::at, reflect::Kind;
  switch (f.kind) {
    case Kind::Bool: return value(label, width, at<bool>(object, f) ? "true" : "false");
    case Kind::Int: return value(label, width, shown(at<i64>(object, f)));
    case Kind::Text: return value(label, width, shown(at<std::string>(object, f)));
    case Kind::TextView: return value(label, width, shown(at<std::string_view>(object, f)));
    case Kind::OptionalInt: {
      const auto& n = at<std::optional<i64>>(object, f);
      // Without quotes, unlike a text with the same word.
      return value(label, width, n ? shown(*n) : "nothing");
    }
    case Kind::Ints: return list(label, at<List>(object, f));
    case Kind::IntsView: return list(label, at<std::span<const i64>>(object, f));
    case Kind::Texts: return list(label, at<std::vector<std::string>>(object, f));
    case Kind::Written: return value(label, width, shown(at<Written>(object, f)));
    case Kind::Writings: return list(label, at<std::vector<Written>>(object, f));
    // The offset counts bytes, hence the char pointer.
    case Kind::Struct: return fields(label, static_cast<const char*>(object) + f.offset, f.inner);
    default: return value(label, width, "?");
  }
}
}  // namespace

void dump(const void* value, reflect::Fields fields, std::string_view description, const std::source_location& from) {
  log_info(text("dump from: %s:%s", from.file_name(), from.line()));
  Dump().fields(text("\"%s\"", description), value, fields);
}
