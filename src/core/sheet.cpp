/*
 * Parses a tab-separated text into typed cells and serves them by key. The constructor reads the
 * header, expands each line into one entry per key, sorts the entries and appends their cells to
 * one flat vector, so cell i of row r is at r * width + i. hashColumns() prepares the lookup of
 * columns by name, and keys maps a key to its run of rows. Records copies the cells into structs
 * in the same row order, so both share the row numbers.
 */
#include "core/sheet.h"

#include <charconv>

void Field::wrong(char wanted) const {
  throw Error(text("column %s holds %s, not %s", name, std::string(1, type), std::string(1, wanted)));
}
void Sheet::unknown(std::string_view column) const { throw Error(text("%s has no column %s", name, column)); }

static std::vector<std::string_view> split(std::string_view s, char by) {
  std::vector<std::string_view> parts;
  for (size_t at = 0;;) {
    const size_t end = std::min(s.find(by, at), s.size());
    parts.push_back(s.substr(at, end - at));
    if (end == s.size()) return parts;
    at = end + 1;
  }
}
static i64 integer(std::string_view s) {
  i64 n = 0;
  auto [end, error] = std::from_chars(s.data(), s.data() + s.size(), n);
  if (error != std::errc() || end != s.data() + s.size()) throw Error("not a number: \"" + std::string(s) + '"');
  return n;
}

Sheet::Sheet(std::string sheetName, std::string_view content) : name(std::move(sheetName)) {
  struct Line {
    i64 key;
    std::vector<std::string_view> parts;
  };
  // The parts are views into content; the cells copy what they keep, so content need not outlive
  // the constructor.
  std::vector<Line> lines;
  size_t number = 0;
  for (std::string_view line : split(content, '\n')) {
    ++number;
    if (line.empty() || line[0] == '#') continue;
    auto parts = split(line, '\t');
    if (columns.empty()) {
      for (auto p : parts) {
        const size_t colon = p.find(':');
        if (colon == p.npos) throw Error(text("%s:%s: column \"%s\" has no type", name, number, p));
        // "level:i?" gives the name level, the type i, and optional.
        columns.push_back({std::string(p.substr(0, colon)), p[colon + 1], p.ends_with('?')});
      }
      continue;
    }
    // A short line gets empty cells at its end, and cells beyond the header are dropped.
    parts.resize(columns.size());
    try {
      for (auto keyPart : split(parts[0], ' ')) {
        // The search starts at 1 so that a leading minus stays a sign: "-5--3" runs from -5 to -3,
        // and "1-3 7" gives the keys 1, 2, 3 and 7.
        const size_t dash = keyPart.find('-', 1);
        const i64 from = integer(keyPart.substr(0, dash)), to = dash == keyPart.npos ? from : integer(keyPart.substr(dash + 1));
        for (i64 k = from; k <= to; ++k) lines.push_back({k, parts});
      }
    } catch (const Error& e) { throw Error(text("%s:%s: %s", name, number, e.what())); }
  }
  hashColumns();
  // Rows of one key must lie side by side, as keys stores just the first and the number; a stable
  // sort keeps them in the order of the text.
  std::stable_sort(lines.begin(), lines.end(), [](auto& a, auto& b) { return a.key < b.key; });
  present = std::make_unique<bool[]>(lines.size() * columns.size() + 1);
  for (auto& [key, parts] : lines) {
    // For a new key this is the number of the row about to be added: with 3 columns and 6 cells so
    // far, row 2. A known key keeps its first row.
    auto [at, fresh] = keys.try_emplace(key, cells.size() / columns.size(), 0);
    ++at->second.second;
    for (size_t i = 0; i < columns.size(); ++i) {
      // An integer first column takes the expanded key, as its text may be a range. An empty
      // optional number stays 0, and only present tells it from a written 0.
      Cell c{};
      const auto p = parts[i];
      try {
        if (columns[i].type == 's')
          c.text = &texts.emplace_back(p);
        else if (columns[i].type == 'l') {
          auto& l = lists.emplace_back();
          if (!p.empty())
            for (auto n : split(p, ',')) l.push_back(integer(n));
          c.list = &l;
        } else if (i == 0)
          c.number = key;
        else if (!p.empty())
          c.number = integer(p);
        else if (!columns[i].optional)
          throw Error("empty");
      } catch (const Error& e) { throw Error(text("%s, key %s, %s: %s", name, key, columns[i].name, e.what())); }
      // Must come before push_back(), while cells.size() is still the index of this cell.
      present[cells.size()] = !p.empty();
      cells.push_back(c);
    }
  }
}

void Sheet::hashColumns() {  // a table without collisions: one look a read
  // Tries 200 multipliers for each size from 4 to 8192 slots. The top bits of the product choose
  // the slot, so 8 slots take a shift of 29. Equal hashes clash under every multiplier and end in
  // the error below.
  for (int bits = 2; bits < 14; ++bits)
    for (std::uint32_t m = 0x9e3779b1u, tries = 0; tries < 200; ++tries, m += 0x3c6ef372u) {
      slots.assign(size_t(1) << bits, {});
      shift = 32 - bits;
      multiplier = m | 1;
      bool clash = false;
      for (size_t i = 0; i < columns.size() && !clash; ++i) {
        const auto h = Column::of(columns[i].name);
        auto& s = slots[(h * multiplier) >> shift];
        clash = s.hash;
        s = {h, std::uint16_t(i), columns[i].type};
      }
      if (!clash) return;
    }
  throw Error(name + ": two columns share a name");
}

std::vector<Row> Sheet::rows(i64 key) const {
  std::vector<Row> out;
  if (auto k = keys.find(key); k != keys.end())
    for (size_t i = 0; i < k->second.second; ++i) out.emplace_back(*this, k->second.first + i);
  return out;
}

Records::Records(const Sheet& s, reflect::Fields fields, size_t size, std::string_view type) : sheet(s), size(size) {
  using namespace reflect;
  const size_t width = s.columns.size(), count = s.cells.size() / width;
  bytes = std::make_unique<char[]>(count * size);
  for (auto& f : fields) {
    const auto column = std::ranges::find(s.columns, f.name, &Sheet::Info::name);
    if (column == s.columns.end()) throw Error(text("%s has no column %s", s.getName(), f.name));
    const char wanted = f.kind == Kind::TextView ? 's' : f.kind == Kind::IntsView ? 'l' : 'i';
    if (column->type != wanted) throw Error(text("%s.%s is not what %s makes of it", s.getName(), f.name, type));
    // Walks down one column: with 5 columns and the field in column 2, at is 2, 7, 12.
    for (size_t r = 0, at = size_t(column - s.columns.begin()); r < count; ++r, at += width) {
      char* row = &bytes[r * size];
      const Cell& c = s.cells[at];
      // A plain Int field reads an empty optional cell as 0; OptionalInt keeps the difference.
      if (f.kind == Kind::Int)
        reflect::at<i64>(row, f) = c.number;
      else if (f.kind == Kind::OptionalInt)
        reflect::at<std::optional<i64>>(row, f) = s.present[at] ? std::optional(c.number) : std::nullopt;
      else if (f.kind == Kind::TextView)
        reflect::at<std::string_view>(row, f) = *c.text;
      else if (f.kind == Kind::IntsView)
        reflect::at<std::span<const i64>>(row, f) = *c.list;
      else
        throw Error(text("%s.%s: no cell holds this type", type, f.name));
    }
  }
}
Sheet::~Sheet() = default;
Row Sheet::find(i64 key) const {
  auto all = keys.find(key);
  return all == keys.end() ? Row() : Row(*this, all->second.first);
}
size_t Sheet::size() const { return keys.size(); }
Records::~Records() = default;
Records::Group Records::group(i64 key) const {
  auto k = sheet.keys.find(key);
  return k == sheet.keys.end() ? Group{} : Group{&bytes[k->second.first * size], k->second.second};
}
size_t Records::count() const { return sheet.keys.size(); }
