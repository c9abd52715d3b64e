/*
 * Holds what the rest of the game runs on: text formatting, error reports, timers, events, the
 * encoding of messages, and the tables of game data. TimerManager::update() moves time and the
 * frame number on, and EventBus uses that number to decide from when a new listener hears an
 * event. A timer or listener whose callback fails is dropped, and the others go on. Descriptions
 * of a struct's fields drive both the codec, which turns messages into bytes and back, and
 * Records, which copies the cells of a Sheet into structs.
 */
#include <algorithm>
#include <charconv>
#include <cmath>
#include <fstream>
#include <set>
#include <sstream>
#include "core/config.h"
#include "core/controller.h"

std::string TextArg::number(double d, i64 n, bool whole) {
  if (whole) return std::to_string(n);
  char buffer[32];
  return {buffer, size_t(std::snprintf(buffer, sizeof buffer, "%.14g", d))};
}

// The one character after % only marks a place: %s and %d both take the next value as text, while
// %% or a % at the end gives a percent sign. Widths aren't known: %5d would print the value and
// then a d.
std::string text(std::string_view format, std::initializer_list<TextArg> args) {
  std::string out;
  auto arg = args.begin();
  for (size_t i = 0; i < format.size(); ++i) {
    if (format[i] != '%') {
      out += format[i];
      continue;
    }
    const char kind = i + 1 < format.size() ? format[++i] : '%';
    if (kind == '%')
      out += '%';
    else if (arg == args.end())
      throw Error("too few values for the text \"" + std::string(format) + '"');
    else
      out += (arg++)->str();
  }
  if (arg != args.end()) throw Error("too many values for the text \"" + std::string(format) + '"');
  return out;
}

void report(std::string_view where, const std::exception& e) {
  if (auto* log = maybe<ErrorLog>()) log->reports.push_back(text("%s: %s", where, e.what()));
}

// timers

static i64 nanoseconds(double s) { return std::llround(s * 1e9); }

void TimerManager::push(Due due) {
  heap.push_back(due);
  std::push_heap(heap.begin(), heap.end());
}

TimerManager::Id TimerManager::addTimer(std::function<void()> fn, double interval, int count) {
  if (spare.empty()) {
    spare.push_back(records.size());
    records.emplace_back();
  }
  const size_t slot = spare.back();
  spare.pop_back();
  // The serial above the slot's 24 bits tells a new timer from an old one in the same slot: serial
  // 5 in slot 3 gives 83886083. An id kept after its timer has ended thus can't hit the slot's
  // next user.
  const Id id = ++serial << 24 | slot;
  records[slot] = {std::move(fn), nanoseconds(interval), count, id};
  // Functions that update() runs before its timers find now already moved on, so their timers
  // count from the start of the step: if now went from 100 to 116 ms, an interval of 10 ms ends at
  // 110 and still runs in this update.
  push({(beforePass ? now - delta : now) + records[slot].interval, id});
  return id;
}

void TimerManager::removeTimer(Id id) {
  if (auto* r = find(id)) {
    r->id = 0;
    r->fn = nullptr;
    spare.push_back(id & 0xffffff);
  }
  if (heap.size() > 64 && heap.size() > 4 * (records.size() - spare.size())) {  // mostly cancelled ones: drop them
    std::erase_if(heap, [this](Due d) { return !find(d.id); });
    std::make_heap(heap.begin(), heap.end());
  }
}

void TimerManager::delayToNextFrame(std::function<void()> fn) { nextFrame[frame % 2].push_back(std::move(fn)); }

void TimerManager::update(double seconds) {
  delta = nanoseconds(seconds);
  now += delta;
  ++frame;
  beforePass = true;
  for (auto& fn : std::exchange(nextFrame[frame % 2], {})) protect("next frame", fn);
  beforePass = false;
  std::vector<Due> again;
  // Strictly less: a timer added in this loop with interval 0 is due at now and waits for the next
  // update. Otherwise one that adds itself anew would never let the loop end.
  while (!heap.empty() && heap.front().time < now) {
    const Due due = heap.front();
    std::pop_heap(heap.begin(), heap.end());
    heap.pop_back();
    Record* r = find(due.id);
    if (!r) continue;
    const auto fn = r->fn;  // the call may add timers and so move the record
    const bool went = protect("timer", fn);
    r = find(due.id);
    if (!r) continue;
    // A count of 0 repeats without end. The next time counts from when the timer was due, not from
    // now, and is pushed only after the loop: a one-second timer due at 1 runs once in an update
    // at 3.5, and once in each of the next two until it has caught up.
    if (!went || (r->left && --r->left == 0))
      removeTimer(due.id);
    else
      again.push_back({due.time + r->interval, due.id});
  }
  for (Due d : again) push(d);
}

// events

EventBus::Subscription EventBus::listen(int event, void* self, Call call) {
  auto& c = channels[event];
  // added while the event is delivered: hears it from the next frame on
  return Subscription(
      c.listeners.emplace_back(std::make_shared<Listener>(Listener{self, call, c.depth ? the<TimerManager>().getCurrentFrame() + 1 : 0})));
}
void EventBus::dispatch(int event, std::string_view name, const void* payload) {
  auto& c = channels[event];
  // Only while no delivery of this event runs: erasing would shift the indices of an outer
  // dispatch.
  if (!c.depth) std::erase_if(c.listeners, [](auto& l) { return !l->call; });
  ++c.depth;
  const i64 frame = the<TimerManager>().getCurrentFrame();
  // n leaves out those who join during this pass; from keeps them out of a nested dispatch of the
  // same event in this frame as well.
  for (size_t i = 0, n = c.listeners.size(); i < n; ++i) {
    Listener* l = c.listeners[i].get();  // stays: listeners are only erased between passes
    if (l->call && l->from <= frame && !protect(name, [&] { l->call(l->self, payload); })) l->call = nullptr;
  }
  --c.depth;
}

// messages

namespace {
// Small numbers of either sign stay short: -1 becomes 1 and 1 becomes 2, one byte each, while 300
// becomes 600 and takes the two bytes D8 04.
void put(Bytes& out, i64 v) {  // zigzag, seven bits a byte
  std::uint64_t u = (std::uint64_t(v) << 1) ^ std::uint64_t(v >> 63);
  for (; u > 127; u >>= 7) out += char(u | 128);
  out += char(u);
}
void put(Bytes& out, const std::string& v) {
  put(out, i64(v.size()));
  out += v;
}
template <class T> void put(Bytes& out, const std::vector<T>& v) {
  put(out, i64(v.size()));
  for (auto& e : v) put(out, e);
}

struct Reader {
  std::string_view in;
  // A bool is written by put(i64), so true arrives as the byte 2; any byte but 0 counts as true.
  void get(bool& v) {
    if (in.empty()) throw Error("cut short");
    v = in[0];
    in.remove_prefix(1);
  }
  void get(i64& v) {
    std::uint64_t u = 0;
    for (int shift = 0;; shift += 7) {
      if (in.empty() || shift > 63) throw Error("cut short");
      const auto b = std::uint8_t(in[0]);
      in.remove_prefix(1);
      u |= std::uint64_t(b & 127) << shift;
      if (b < 128) break;
    }
    v = i64(u >> 1) ^ -i64(u & 1);
    if (v > i64(1) << 53 || v < -(i64(1) << 53)) throw Error("absurd number");  // leaves room to reckon with it
  }
  size_t count() {  // never more than bytes are left
    i64 n;
    get(n);
    // Every element takes at least one byte, so a larger count can't be right, and it is refused
    // before memory is set aside for it.
    if (n < 0 || std::uint64_t(n) > in.size()) throw Error("absurd length");
    return size_t(n);
  }
  void get(std::string& v) {
    const size_t n = count();
    v = in.substr(0, n);
    in.remove_prefix(n);
  }
  template <class T> void get(std::vector<T>& v) {
    v.resize(count());
    for (T& e : v) get(e);
  }
};

// Only the values travel, without names or numbers of fields, so sender and receiver must have the
// same fields in the same order.
template <class F> void each(auto* message, reflect::Fields fields, F&& f) {
  using namespace reflect;
  for (auto& field : fields) switch (field.kind) {
      case Kind::Bool: f(field, at<bool>(message, field)); break;
      case Kind::Int: f(field, at<i64>(message, field)); break;
      case Kind::Text: f(field, at<std::string>(message, field)); break;
      case Kind::Ints: f(field, at<List>(message, field)); break;
      case Kind::Texts: f(field, at<std::vector<std::string>>(message, field)); break;
      default: throw Error(text("%s cannot be sent", field.name));
    }
}
}  // namespace

Bytes codec::encode(const void* message, reflect::Fields fields) {
  Bytes out;
  each(message, fields, [&](auto&, const auto& v) { put(out, v); });
  return out;
}
// If a field fails, those before it have already been written to the message, so it is only half
// filled after a throw.
void codec::decode(void* message, reflect::Fields fields, std::string_view name, std::string_view bytes) {
  Reader r{bytes};
  each(message, fields, [&](auto& field, auto& v) {
    try {
      r.get(v);
    } catch (const Error& e) { throw Error(text("%s.%s: %s", name, field.name, e.what())); }
  });
  if (!r.in.empty()) throw Error(text("%s: %s bytes too many", name, r.in.size()));
}

void Network::receive(MsgId id, Handler handler) {
  auto [at, fresh] = handlers.try_emplace(id, handler);
  if (!fresh) throw Error(text("Repeat register packetId %s: %s and %s", id, at->second.name, handler.name));
}
void Network::arrived(MsgId id, std::string_view bytes) {
  if (auto h = handlers.find(id); h != handlers.end())
    protect(h->second.name, [&] { h->second.call(h->second.self, bytes); });
  else
    report("network", Error(text("消息id=%d 没有注册接受函数", id)));
}

std::vector<ModuleBase*> ModuleBase::inOrder() {
  std::vector<ModuleBase*> all;
  for (auto* m = first; m; m = m->next) all.push_back(m);
  std::sort(all.begin(), all.end(), [](auto* a, auto* b) { return a->id < b->id; });
  for (size_t i = 1; i < all.size(); ++i)
    if (all[i]->id == all[i - 1]->id) throw Error(text("module %s is both %s and %s", all[i]->id, all[i - 1]->name, all[i]->name));
  return all;
}

// sheets

void Field::wrong(char wanted) const {
  throw Error(text("column %s holds %s, not %s", name, std::string(1, type), std::string(1, wanted)));
}
void Sheet::unknown(std::string_view column) const { throw Error(text("%s has no column %s", name, column)); }

// Keeps empty parts, so there is at least one: "a,,b" gives three, an empty text one. The parts
// are views into s, which must outlive them.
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
        // The heading price:i? makes an optional column price of type i.
        columns.push_back({std::string(p.substr(0, colon)), p[colon + 1], p.ends_with('?')});
      }
      continue;
    }
    parts.resize(columns.size());
    try {
      for (auto keyPart : split(parts[0], ' ')) {
        // A key cell of "1-3 7" makes rows for 1, 2, 3 and 7 with the same contents. The search
        // starts at the second character, so that the sign of -5 isn't taken for a range.
        const size_t dash = keyPart.find('-', 1);
        const i64 from = integer(keyPart.substr(0, dash)), to = dash == keyPart.npos ? from : integer(keyPart.substr(dash + 1));
        for (i64 k = from; k <= to; ++k) lines.push_back({k, parts});
      }
    } catch (const Error& e) { throw Error(text("%s:%s: %s", name, number, e.what())); }
  }
  hashColumns();
  // Brings the rows of one key together, so that a first row and a count describe them; stable
  // keeps their order in the file.
  std::stable_sort(lines.begin(), lines.end(), [](auto& a, auto& b) { return a.key < b.key; });
  present = std::make_unique<bool[]>(lines.size() * columns.size() + 1);
  for (auto& [key, parts] : lines) {
    auto [at, fresh] = keys.try_emplace(key, cells.size() / columns.size(), 0);
    ++at->second.second;
    for (size_t i = 0; i < columns.size(); ++i) {
      Cell c{};
      const auto p = parts[i];
      try {
        // Cells point into texts and lists, so both must keep their elements in place while they
        // grow. A numeric first column takes the key itself, since its text may be a range. Other
        // numbers may be empty only in an optional column.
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
      // Set before push_back, while cells.size() is still the index of this cell. It tells an
      // empty optional number from a real 0.
      present[cells.size()] = !p.empty();
      cells.push_back(c);
    }
  }
}

void Sheet::hashColumns() {  // a table without collisions: one look a read
  // Tries 200 multipliers for each size from 4 to 8192 slots until no two columns meet. Five
  // columns can't fit into 4 slots, so they get at least 8, where a shift of 29 leaves the top
  // three bits to choose the slot.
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

const Sheet& ConfigManager::sheet(const std::string& name) {
  auto& s = sheets[name];
  if (!s) {
    std::ifstream file(folder + "/" + name + ".tsv");
    if (!file) throw Error("no table " + name);
    std::stringstream content;
    content << file.rdbuf();
    s = std::make_unique<Sheet>(name, content.str());
  }
  return *s;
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
    // Cells lie row by row: with 4 columns, column 2 of row 3, both counted from 0, is cell 14.
    for (size_t r = 0, at = size_t(column - s.columns.begin()); r < count; ++r, at += width) {
      char* row = &bytes[r * size];
      const Cell& c = s.cells[at];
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
const Records& ConfigManager::records(std::string_view name, reflect::Fields fields, size_t size) {
  // The address of the field list stands for the struct, so two structs that read the same table
  // get records of their own.
  auto& t = tables[fields.data()];
  if (!t) t = std::make_unique<Records>(sheet(std::string(name)), fields, size, name);
  return *t;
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
// Counts keys, not rows: a key with three rows counts once.
size_t Records::count() const { return sheet.keys.size(); }
ConfigManager::ConfigManager(std::string folder) : folder(std::move(folder)) {}
ConfigManager::~ConfigManager() = default;
void ConfigManager::replace(const std::string& name, std::string_view text) {
  // References to records that were handed out before are invalid from here on, for other tables
  // too.
  tables.clear();
  sheets[name] = std::make_unique<Sheet>(name, text);
}
