#include "platform/widget/layout.h"

#include "base/texts.h"
#include "platform/art/skin.h"
#include "platform/draw/font.h"

using Kind = Widget::Kind;

namespace {
struct KindWord {
  std::string_view word;
  Kind kind;
};
constexpr KindWord kinds[] = {
    {"view", Kind::View},   {"panel", Kind::Panel},   {"row", Kind::Row},       {"column", Kind::Column},     {"picture", Kind::Picture},
    {"label", Kind::Label}, {"button", Kind::Button}, {"tab", Kind::Button},    {"check", Kind::Check},       {"edit", Kind::Edit},
    {"list", Kind::List},   {"scroll", Kind::Scroll}, {"holder", Kind::Holder}, {"progress", Kind::Progress},
};
std::string allKinds() {
  std::string all;
  for (auto& kind : kinds) {
    if (!all.empty()) all += ' ';
    all += kind.word;
  }
  return all;
}
void outline(Widget& w) {
  w.restyle([](TextStyle& s) { s.edge = rgb(0x140c06); });
}
struct Mark {
  std::string_view word;
  void (*set)(Widget&);
};
// clang-format off
constexpr Mark marks[] = {
    {"left", [](Widget& w) { w.setAlign(Align::Left); }},
    {"center", [](Widget& w) { w.setAlign(Align::Center); }},
    {"right", [](Widget& w) { w.setAlign(Align::Right); }},
    {"middle", [](Widget& w) { w.restyle([](TextStyle& s) { s.middle = true; }); }},
    {"art", [](Widget& w) { w.restyle([](TextStyle& s) { s.face = Face::Art; }); }},
    {"outlined", outline},
    {"hidden", [](Widget& w) { w.visible = false; }},
    {"disabled", [](Widget& w) { w.enabled = false; }},
    {"grey", [](Widget& w) { w.grey = true; }},
    {"checked", [](Widget& w) { w.checked = true; }},
    {"flipped", [](Widget& w) { w.flipped = true; }},
    {"framed", [](Widget& w) { w.framed = true; }},
    {"swallow", [](Widget& w) { w.swallows = true; }},
    {"clip", [](Widget& w) { w.clips = true; }},
    {"repeats", [](Widget& w) { w.repeats = true; }},
    {"scrolls", [](Widget& w) { w.scrolls = true; }},
    {"across",
     [](Widget& w) {
       if (w.scrolling) w.scrolling->across = true;
     }},
    {"paged",
     [](Widget& w) {
       if (w.scrolling) w.scrolling->paged = true;
     }},
    {"arrows",
     [](Widget& w) {
       if (w.scrolling) w.scrolling->arrows = true;
     }},
    {"digits",
     [](Widget& w) {
       if (w.editing) w.editing->digits = true;
     }},
    {"secret",
     [](Widget& w) {
       if (w.editing) w.editing->secret = true;
     }},
    {"gold", [](Widget& w) { w.setColour(Skin::gold); }},
    {"dim", [](Widget& w) { w.setColour(Skin::dim); }},
    {"white", [](Widget& w) { w.setColour(Color::WHITE); }},
    {"green", [](Widget& w) { w.setColour(Color::COLOR_ITEM[1]); }},
    {"blue", [](Widget& w) { w.setColour(Color::COLOR_ITEM[2]); }},
    {"purple", [](Widget& w) { w.setColour(Color::COLOR_ITEM[3]); }},
    {"orange", [](Widget& w) { w.setColour(Color::COLOR_ITEM[4]); }},
    {"red", [](Widget& w) { w.setColour(Color::COLOR_ITEM[5]); }},
};
// clang-format on

class LayoutReader {
 public:
  explicit LayoutReader(const std::string& file) : file(file) {}

  void readLine(std::string_view text, int number) {
    lineText = text;
    lineNumber = number;
    if (text.ends_with('\r')) text.remove_suffix(1);
    const size_t indent = text.find_first_not_of(' ');
    if (indent == text.npos || text[indent] == '#') return;
    if (indent % 2 || indent / 2 > path.size()) fail("a widget must be indented by two spaces more than the one that holds it");
    closeTo(indent / 2);
    if (path.empty() && root) fail("a layout can have only one widget that isn't indented");
    Open next;
    auto w = readWidget(text.substr(indent), next);
    next.widget = w.get();
    if (path.empty()) {
      root = std::move(w);
    } else {
      Widget& parent = *path.back().widget;
      // Code finds only the first widget of a name: a second one would do nothing.
      if (!w->name.empty() && std::ranges::any_of(parent.children, [&](auto& other) { return other->name == w->name; }))
        fail(::text("a widget beside it is already called %s", w->name));
      parent.add(std::move(w));
    }
    path.push_back(next);
  }
  std::unique_ptr<Widget> finish() {
    closeTo(0);
    if (!root) throw Error(file + " is empty");
    markMainButtons(*root);
    return std::move(root);
  }

 private:
  struct Open {  // a widget of the path, whose children may still follow
    Widget* widget = nullptr;
    int first = 1, last = 1;  // for item_1..6: 1 and 6, as the line and what is below it stand for six widgets
    int right = 0, down = 0;  // how many pixels each of them stands further to the right and further down than the last one
    std::string name{};
  };
  [[noreturn]] void fail(std::string_view why) const { throw Error(text("%s:%s: %s: %s", file, lineNumber, why, lineText)); }

  /// Ends widgets until the path has only so many left. item_1..6 is copied now, as all that it holds has been read.
  void closeTo(size_t depth) {
    for (; path.size() > depth; path.pop_back()) {
      const Open& o = path.back();
      for (int i = o.first + 1; i <= o.last; ++i) {
        auto copy = o.widget->clone();
        copy->name = text("%s%s", o.name, i);
        const float steps = float(i - o.first);
        copy->setPosition(copy->x + steps * float(o.right), copy->y + steps * float(o.down));
        o.widget->parent->add(std::move(copy));
      }
    }
  }
  std::unique_ptr<Widget> readWidget(std::string_view s, Open& open) {
    auto w = std::make_unique<Widget>();
    w->layout = file;
    named = sized = placed = false;
    setKind(*w, takeWord(s));
    s.remove_prefix(std::min(s.find_first_not_of(' '), s.size()));
    nameBegins = s.data();
    while (!s.empty()) {
      if (s[0] == ' ') {
        s.remove_prefix(1);
      } else if (s[0] == '"') {
        const std::string words = takeText(s);
        if (w->editing)
          w->editing->hint = words;
        else if (!words.empty())  // "" leaves the text that like= has copied
          w->text = words;
      } else {
        applyWord(*w, takeWord(s), open);
      }
    }
    if (!sized) setUsualSize(*w);
    return w;
  }
  std::string_view takeWord(std::string_view& s) {
    const auto word = s.substr(0, std::min(s.find(' '), s.size()));
    s.remove_prefix(word.size());
    return word;
  }
  std::string takeText(std::string_view& s) {  // "\n" is a line break, "\"" a quote
    std::string out;
    for (size_t i = 1; i < s.size(); ++i) {
      if (s[i] == '"') {
        s.remove_prefix(i + 1);
        return out;
      }
      const bool isEscaped = s[i] == '\\' && i + 1 < s.size();
      if (isEscaped) ++i;
      out += isEscaped && s[i] == 'n' ? '\n' : s[i];
    }
    fail("the closing quote is missing");
  }
  /// Sets what the first word of a line says: the widget's kind, or the name of a list's row, such as `part`.
  void setKind(Widget& w, std::string_view word) {
    const bool isInList = !path.empty() && path.back().widget->kind == Kind::List;
    const auto k = std::ranges::find(kinds, word, &KindWord::word);
    // In a list, `row` and `tab` are names as well: many rows are called so.
    const bool isRowsName = isInList && (k == std::end(kinds) || word == "row" || word == "tab");
    if (isRowsName) {
      w.name = word;
      named = true;
      return;
    }
    if (k == std::end(kinds)) fail(text("%s is not a kind of widget. The kinds are %s", word, allKinds()));
    w.kind = k->kind;
    if (word == "tab") w.params["tab"] = 1;
    if (w.kind == Kind::List || w.kind == Kind::Scroll) {
      w.scrolling.emplace();
      w.clips = true;
    }
    if (w.kind == Kind::Edit) w.editing.emplace();
    if (w.kind == Kind::Progress) outline(w);  // the bar's text stands half on it and half beside it
  }

  /// Two numbers with a sign between them and nothing else: "40,60", "360x400".
  static std::optional<std::pair<i64, i64>> pair(std::string_view s, char between) {
    const size_t at = s.find(between);
    if (at == s.npos) return {};
    const auto a = toNumber(s.substr(0, at));
    const auto b = toNumber(s.substr(at + 1));
    return a && b ? std::optional(std::pair(*a, *b)) : std::nullopt;
  }
  i64 number(std::string_view s) const {
    const auto n = toNumber(s);
    if (!n) fail(text("%s is not a number", s));
    return *n;
  }
  std::pair<i64, i64> numbers(std::string_view s, std::string_view wanted) const {  // two numbers with a comma between them
    const auto both = pair(s, ',');
    if (!both) fail(text("%s is not %s", s, wanted));
    return *both;
  }
  Colour colour(std::string_view s) const {
    const auto known = s.size() == 7 ? findColour(s) : std::nullopt;
    if (!known) fail(text("%s is not a colour such as #ff8000", s));
    return *known;
  }
  PictureFont fontNamed(std::string_view s) const {
    const auto at = std::ranges::find(pictureFontFiles, s, &PictureFontFile::name);
    if (at == std::end(pictureFontFiles)) fail(text("%s is none of the fonts in platform/draw/letters.h", s));
    return PictureFont(at - std::begin(pictureFontFiles));
  }
  static bool isPictureName(std::string_view s) { return s.ends_with(".png") || s.ends_with(".jpg"); }
  std::string pictureName(std::string_view s) const {
    if (!isPictureName(s)) fail(text("%s is not the name of a picture, which ends in .png or .jpg", s));
    return std::string(s);
  }
  void applyWord(Widget& w, std::string_view s, Open& open) {
    if (const auto place = pair(s, ',')) {
      if (placed) fail(text("%s is a second position. If it is the size, write it like 40x40", s));
      placed = true;
      return w.setPosition(float(place->first), float(place->second));
    }
    if (const auto size = pair(s, 'x')) {
      w.setSize(float(size->first), float(size->second));
      w.autoWidth = !size->first;
      w.autoHeight = !size->second;
      sized = true;
    } else if (const size_t equal = s.find('='); equal != s.npos) {
      applySetting(w, s.substr(0, equal), s.substr(equal + 1), open);
    } else if (isPictureName(s)) {
      w.setPictureName(std::string(s));
    } else if (s.ends_with("px") && s[0] >= '0' && s[0] <= '9') {
      w.setFontSize(int(number(s.substr(0, s.size() - 2))));
    } else if (s[0] == '#') {
      w.setColour(colour(s));
    } else if (!named) {
      named = true;
      setName(w, s, open);
    } else {
      const auto mark = std::ranges::find(marks, s, &Mark::word);
      if (mark == std::end(marks)) fail(text("unknown word %s", s));
      mark->set(w);
    }
  }
  void setName(Widget& w, std::string_view s, Open& open) {
    if (w.kind == Kind::View && s != "-") fail(text("a view has no name in its layout: write - instead of %s", s));
    if (s.data() != nameBegins) fail(text("%s would be taken for the name. Write the name right after the kind, or - for none", s));
    const size_t dots = s.find("..");
    if (dots == s.npos) {
      w.name = s == "-" ? "" : s;
      return;
    }
    if (path.empty()) fail("only a widget inside another one can be numbered, such as item_1..6");
    const size_t digits = s.find_last_not_of("0123456789", dots - 1) + 1;
    open.name = s.substr(0, digits);
    open.first = int(number(s.substr(digits, dots - digits)));
    open.last = int(number(s.substr(dots + 2)));
    constexpr int most = 200;
    if (open.last < open.first || open.last - open.first > most) fail(text("numbers such as 1..6 must rise, by %s at most", most));
    w.name = text("%s%s", open.name, open.first);
  }
  /// Sets what has a value other than a number. False: the key is none of these.
  bool applyWordSetting(Widget& w, std::string_view key, std::string_view value) const {
    if (key == "else") {
      w.elsePicture = value == "none" ? std::string() : pictureName(value);
    } else if (key == "lettering") {
      if (w.kind == Kind::Picture) fail("a picture needs no lettering=, since its own file replaces its text");
      w.lettering = pictureName(value);
    } else if (key == "flash") {
      w.flashPicture = pictureName(value);
    } else if (key == "chosen") {
      w.chosenColour = colour(value);
    } else if (key == "font") {
      w.setFont(fontNamed(value));
    } else if (key == "dot") {
      const auto [toTheLeft, down] = numbers(value, "a place such as 15,35");
      w.dotPlace = {float(toTheLeft), float(down)};
    } else {
      return false;
    }
    return true;
  }
  void applySetting(Widget& w, std::string_view key, std::string_view value, Open& open) {
    if (key == "like") return copyFrom(w, value);
    if (key == "step") {
      std::tie(open.right, open.down) = numbers(value, "a step such as 80,0");
      return;
    }
    if (applyWordSetting(w, key, value)) return;
    const i64 n = number(value);
    if (key == "gap")
      w.gap = int(n);
    else if (key == "columns")
      w.columns = int(std::max<i64>(1, n));
    else if (key == "value")
      w.value = float(n);
    else if (key == "maximum")
      w.maximum = float(n);
    else if (key == "rotation")
      w.rotation = float(n);
    else if (key == "order")
      w.order = int(n);
    else if (key == "limit" && w.editing)
      w.editing->limit = size_t(std::max<i64>(0, n));
    else
      w.params[std::string(key)] = n;
  }
  void copyFrom(Widget& w, std::string_view name) {
    Widget* other = nullptr;
    if (root) other = root->name == name ? root.get() : root->find(name);
    if (!other) fail(text("like=%s needs a widget of that name further up", name));
    for (auto& c : other->children) w.add(c->clone());
    if (!sized) {
      w.setSize(other->width, other->height);
      w.autoWidth = other->autoWidth;
      w.autoHeight = other->autoHeight;
      sized = true;
    }
    w.framed = w.framed || other->framed;
    if (w.text->empty()) w.text = *other->text;
  }
  static void setUsualSize(Widget& w) {
    if (w.kind == Kind::Button) return w.setSize(140, 46);
    if (w.kind == Kind::Check) return w.setSize(30, 30);
    if (w.kind == Kind::Edit) return w.setSize(200, 40);
    w.autoWidth = w.autoHeight = w.kind == Kind::Label || w.kind == Kind::Picture || w.kind == Kind::Row || w.kind == Kind::Column;
  }

  struct Size {
    float height, width;
    float area() const { return height * width; }
    auto operator<=>(const Size&) const = default;
  };
  struct Candidates {  // the buttons that may stand out
    std::map<Size, std::vector<Widget*>> bySize;
    bool isChosen = false;  // whether the layout itself has main=1
  };
  static void collect(Widget& w, Candidates& found) {
    if (w.getIntParam("main")) found.isChosen = true;
    if (w.kind == Kind::List) return;                // none of a list's buttons can stand out, since they come again in each row
    const bool hasWord = countLetters(*w.text) > 1;  // a button with "+" or "<" only helps with something
    const bool isPlain = w.picture->empty() && !w.params.contains("tab") && !w.params.contains("main");
    if (w.kind == Kind::Button && hasWord && isPlain) found.bySize[{w.height, w.width}].push_back(&w);
    for (auto& c : w.children) collect(*c, found);
  }
  /// Gives main=1 to the buttons that a window is there for, unless its layout does: to the largest one, or to two of the same size. Where
  /// there are more of a size, none of them stands out.
  static void markMainButtons(Widget& root) {
    Candidates found;
    collect(root, found);
    if (found.isChosen) return;
    constexpr float lowest = 42, near = 0.6f;  // near: a button with less than this share of the largest one's area is too small
    float largest = 0;
    for (auto& [size, buttons] : found.bySize) largest = std::max(largest, size.area());
    for (auto& [size, buttons] : found.bySize | std::views::reverse) {  // the highest first
      if (size.height < lowest) return;
      if (buttons.size() > 2 || size.area() < near * largest) continue;
      for (Widget* w : buttons) w->params["main"] = 1;
      return;
    }
  }

  const std::string& file;
  std::unique_ptr<Widget> root;
  std::vector<Open> path;  // from the root to the widget that was read last
  std::string_view lineText;
  int lineNumber = 0;
  // of the widget that is being read
  const char* nameBegins = nullptr;                   // the place in the line where the name has to begin
  bool named = false, sized = false, placed = false;  // whether the line has given its name, size and position
};
}  // namespace

std::unique_ptr<Widget> parseLayout(const std::string& name, std::string_view content) {
  LayoutReader reader(name);
  int number = 0;
  while (!content.empty()) {
    const size_t end = std::min(content.find('\n'), content.size());
    reader.readLine(content.substr(0, end), ++number);
    content.remove_prefix(std::min(end + 1, content.size()));
  }
  return reader.finish();
}
