/*
 * Builds a tree of widgets from indented text, one widget a line. parseLayout() feeds the lines in
 * order to a LayoutReader, which finds the parent by the indentation, reads the kind from the
 * first word and applies the other words one by one. Lines may refer to widgets above them, so the
 * order of lines matters. Any mistake throws an Error with the file and line number.
 */
#include "platform/layout.h"

#include <charconv>

using Kind = Widget::Kind;

static const std::map<std::string_view, Kind>& kinds() {
  static const std::map<std::string_view, Kind> all{
      {"view", Kind::View},   {"panel", Kind::Panel},   {"row", Kind::Row},       {"column", Kind::Column},     {"picture", Kind::Picture},
      {"label", Kind::Label}, {"button", Kind::Button}, {"tab", Kind::Button},    {"check", Kind::Check},       {"edit", Kind::Edit},
      {"list", Kind::List},   {"scroll", Kind::Scroll}, {"holder", Kind::Holder}, {"progress", Kind::Progress},
  };
  return all;
}

// Keeps a reference to the file name, which must outlive the reader. The pointers in path lead to
// widgets that the tree under root owns.
class LayoutReader {
 public:
  explicit LayoutReader(const std::string& file) : file(file) {}

  void line(std::string_view text, int number) {
    where = text, lineNumber = number;
    const size_t indent = text.find_first_not_of(' ');
    if (indent == text.npos || text[indent] == '#') return;
    // Two spaces make one level. A line may go at most one level deeper than the line before, and
    // the first widget can't be indented.
    if (indent % 2 || indent / 2 > path.size()) fail("indented wrongly");
    // What remains in path are the ancestors of the new widget, its parent last. After lines at
    // levels 0, 1 and 2, a line with two spaces cuts path to the root alone.
    path.resize(indent / 2);
    // The widget is read before it joins the tree: kindOf() needs the parent at the end of path,
    // and "like" must not find the widget itself.
    auto w = read(text.substr(indent));
    Widget* me = w.get();
    if (!path.empty())
      path.back()->add(std::move(w));
    else if (root)
      fail("a second root");
    else
      root = std::move(w);
    path.push_back(me);
  }
  std::unique_ptr<Widget> root;

 private:
  [[noreturn]] void fail(std::string_view why) const { throw Error(text("%s:%s: %s: %s", file, lineNumber, why, where)); }

  std::unique_ptr<Widget> read(std::string_view s) {
    auto w = std::make_unique<Widget>();
    w->layout = file;
    named = false;
    kindOf(*w, takeWord(s));
    while (!s.empty()) {
      if (s[0] == ' ')
        s.remove_prefix(1);
      else if (s[0] == '"')
        w->text = takeText(s);
      else
        word(*w, takeWord(s));
    }
    // Default sizes come last, since a size may stand anywhere in the line.
    complete(*w);
    return w;
  }
  std::string_view takeWord(std::string_view& s) {
    const auto word = s.substr(0, std::min(s.find(' '), s.size()));
    s.remove_prefix(word.size());
    return word;
  }
  std::string takeText(std::string_view& s) {  // "\n" is a line break, "\"" a quote
    std::string out;
    // Starts at 1 to skip the opening quote. A backslash before a character other than n yields
    // that character itself.
    for (size_t i = 1; i < s.size(); ++i) {
      if (s[i] == '"') return s.remove_prefix(i + 1), out;
      if (s[i] == '\\' && i + 1 < s.size())
        out += s[++i] == 'n' ? '\n' : s[i];
      else
        out += s[i];
    }
    fail("text without end");
  }
  void kindOf(Widget& w, std::string_view word) {
    // Directly in a list, a first word that is no kind names the row, and so do "row" and "tab";
    // the widget then keeps its default kind.
    const bool row = !path.empty() && path.back()->kind == Kind::List;
    const auto k = kinds().find(word);
    if (row && (k == kinds().end() || word == "row" || word == "tab")) {
      w.name = word;
      return;
    }
    if (k == kinds().end()) fail(text("no such kind of widget as %s", word));
    w.kind = k->second;
    if (word == "tab") w.params["tab"] = 1;
    // Made here, before the other words are read, because mark() accepts "across" only where
    // scrolling exists.
    if (w.kind == Kind::List || w.kind == Kind::Scroll) w.scrolling = std::make_unique<Widget::Scrolling>(), w.clips = true;
  }

  /// Two numbers with a sign between them and nothing else: "40,60", "360x400".
  static std::optional<std::pair<int, int>> pair(std::string_view s, char between) {
    int a = 0, b = 0;
    const char* const end = s.data() + s.size();
    const auto first = std::from_chars(s.data(), end, a);
    if (first.ec != std::errc() || first.ptr == end || *first.ptr != between) return {};
    const auto second = std::from_chars(first.ptr + 1, end, b);
    // Both numbers must use up the whole word, so "40,60px" is no pair.
    return second.ec == std::errc() && second.ptr == end ? std::optional(std::pair(a, b)) : std::nullopt;
  }
  // Fails on trailing characters and also on numbers too large for i64.
  i64 number(std::string_view s) const {
    i64 n = 0;
    const auto [end, error] = std::from_chars(s.data(), s.data() + s.size(), n);
    if (error != std::errc() || end != s.data() + s.size()) fail(text("%s is no number", s));
    return n;
  }
  // The first form that fits wins, so words with a special shape can't be names. The first plain
  // word is the name, even if it is "left" or "hidden"; "-" leaves the name empty, so "label -
  // left" aligns a nameless label. Style words change a copy, which is stored at the end.
  void word(Widget& w, std::string_view s) {
    TextStyle style = *w.style;
    if (const auto place = pair(s, ',')) return w.setPosition(float(place->first), float(place->second));
    if (const auto size = pair(s, 'x')) return w.setSize(float(size->first), float(size->second));
    if (s.ends_with(".png") || s.ends_with(".jpg")) return w.setPictureName(std::string(s));
    if (s.ends_with("px"))
      style.size = int(number(s.substr(0, s.size() - 2)));
    else if (s[0] == '#' && s.size() == 7)
      style.colour = findColour(s).value_or(style.colour);
    else if (const size_t equal = s.find('='); equal != s.npos)
      return setting(w, s.substr(0, equal), s.substr(equal + 1));
    else if (!std::exchange(named, true))
      return void(w.name = s == "-" ? "" : s);
    else if (s == "left")
      style.align = Align::Left;
    else if (s == "center")
      style.align = Align::Center;
    else if (s == "right")
      style.align = Align::Right;
    else
      return mark(w, s);
    w.style = style;
  }
  void mark(Widget& w, std::string_view s) {
    if (s == "hidden")
      w.visible = false;
    else if (s == "disabled")
      w.enabled = false;
    else if (s == "grey")
      w.grey = true;
    else if (s == "framed")
      w.framed = true;
    else if (s == "swallow")
      w.swallows = true;
    else if (s == "across" && w.scrolling)
      w.scrolling->across = true;
    else
      fail(text("unknown word %s", s));
  }
  void setting(Widget& w, std::string_view key, std::string_view value) {
    // Must come before number(), as the value here is a widget's name. Keys not listed below end
    // up in params.
    if (key == "like") return copy(w, value);
    const i64 n = number(value);
    if (key == "gap")
      w.gap = int(n);
    else if (key == "columns")
      w.columns = int(std::max<i64>(1, n));
    else if (key == "value")
      w.value = float(n);
    else if (key == "maximum")
      w.maximum = float(n);
    else
      w.params[std::string(key)] = n;
  }
  // Takes over copies of the children, the frame, and the size if none is set yet; a size later in
  // the line still replaces it. The new widget isn't in the tree yet, so adding to it can't
  // disturb the list of children being walked.
  void copy(Widget& w, std::string_view from) {
    Widget* other = root ? root->find(from) : nullptr;
    if (!other) fail(text("no widget %s above", from));
    for (auto& c : other->children) w.add(c->clone());
    if (w.width == 0) w.setSize(other->width, other->height);
    w.framed = w.framed || other->framed;
  }
  // A width of 0 counts as no size given: labels then follow their text, while buttons and
  // pictures get a fixed size.
  void complete(Widget& w) {
    if (w.kind == Kind::Label && w.width == 0) w.sizedByText = true;
    if (w.width > 0) return;
    if (w.kind == Kind::Button) w.setSize(140, 46);
    if (w.kind == Kind::Picture) w.setSize(40, 40);
  }

  const std::string& file;
  std::vector<Widget*> path;
  std::string_view where;
  int lineNumber = 0;
  bool named = false;
};

std::unique_ptr<Widget> parseLayout(const std::string& name, std::string_view content) {
  LayoutReader reader(name);
  int number = 0;
  while (!content.empty()) {
    const size_t end = std::min(content.find('\n'), content.size());
    // Blank lines are passed on and counted too, so that the numbers in error messages match the
    // file.
    reader.line(content.substr(0, end), ++number);
    // The last line may lack a line break; end + 1 would then go past the end of the content.
    content.remove_prefix(std::min(end + 1, content.size()));
  }
  // Content with only blank lines and "#" lines also ends here.
  if (!reader.root) throw Error(name + " is empty");
  return std::move(reader.root);
}
