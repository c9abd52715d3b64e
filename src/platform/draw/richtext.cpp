#include "platform/draw/richtext.h"

#include "platform/draw/font.h"

#include <charconv>

namespace {
struct Tag {
  std::string_view name;
  bool closes = false;
  std::map<std::string_view, std::string_view> values;
  std::string_view operator[](std::string_view key) const {
    const auto at = values.find(key);
    return at == values.end() ? "" : at->second;
  }
};
bool isBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }
void skipBlanks(std::string_view& s) {
  while (!s.empty() && isBlank(s[0])) s.remove_prefix(1);
}
/// Takes the front of a text, up to the first character for which `ends` is true.
std::string_view takeUntil(std::string_view& s, auto ends) {
  const size_t n = size_t(std::ranges::find_if(s, ends) - s.begin());
  const auto taken = s.substr(0, n);
  s.remove_prefix(n);
  return taken;
}
std::string_view takeValue(std::string_view& s) {
  skipBlanks(s);
  if (!s.empty() && (s[0] == '\'' || s[0] == '"')) {
    const char quote = s[0];
    s.remove_prefix(1);
    const auto value = takeUntil(s, [quote](char c) { return c == quote; });
    if (!s.empty()) s.remove_prefix(1);
    return value;
  }
  return takeUntil(s, isBlank);
}
/// Reads what stands between "<" and ">"; nothing when it is none of the known tags.
std::optional<Tag> readTag(std::string_view s) {
  Tag tag;
  if (s.starts_with('/')) {
    tag.closes = true;
    s.remove_prefix(1);
  }
  if (s.ends_with('/')) s.remove_suffix(1);
  skipBlanks(s);
  tag.name = takeUntil(s, isBlank);
  if (tag.name != "font" && tag.name != "br" && tag.name != "img" && tag.name != "lt") return {};
  for (skipBlanks(s); !s.empty(); skipBlanks(s)) {
    const auto key = takeUntil(s, [](char c) { return c == '=' || isBlank(c); });
    skipBlanks(s);
    if (!s.starts_with('=')) continue;  // a key without a value
    s.remove_prefix(1);
    tag.values[key] = takeValue(s);
  }
  return tag;
}
float number(std::string_view s, float otherwise) {
  float n = otherwise;
  std::from_chars(s.data(), s.data() + s.size(), n);
  return n;
}

/// Cuts a markup text into stretches of letters and tags.
template <class Letters, class OnTag> void walk(std::string_view s, Letters letters, OnTag onTag) {
  while (!s.empty()) {
    const size_t open = s.find('<');
    const size_t close = open == s.npos ? s.npos : s.find('>', open);
    const auto tag = close == s.npos ? std::nullopt : readTag(s.substr(open + 1, close - open - 1));
    if (tag) {
      letters(s.substr(0, open));
      if (tag->name == "lt")
        letters("<");
      else
        onTag(*tag);
      s.remove_prefix(close + 1);
    } else {  // a "<" that is just a letter
      const size_t n = open == s.npos ? s.size() : open + 1;
      letters(s.substr(0, n));
      s.remove_prefix(n);
    }
  }
}

struct Look {
  LetterLook letters;
  Align align;
  bool underline = false, touch = false;
  std::string_view value{};
};
bool mayNotBeginLine(char32_t c) { return std::u32string_view(U"，。！？；：、）》】”’…%").find(c) != std::u32string_view::npos; }
bool mayNotEndLine(char32_t c) { return std::u32string_view(U"（《【“‘").find(c) != std::u32string_view::npos; }
Align alignNamed(std::string_view name) {
  if (name == "center") return Align::Center;
  return name == "right" ? Align::Right : Align::Left;
}

class Layout {
 public:
  Layout(Fonts& fonts, const TextStyle& style, float width, double scale) : fonts(fonts), limit(width), scale(scale) {
    const bool isPictures = style.font != PictureFont::None;  // such letters may be small by themselves
    const int size = isPictures ? int(style.size * scale + 0.5) : scaled(style.size);
    const LetterLook letters{.size = size, .colour = style.colour, .face = style.face, .edge = style.edge, .font = style.font};
    looks.push_back({.letters = letters, .align = style.align});
    lineAlign = style.align;
  }

  void letters(std::string_view s) {
    while (!s.empty()) {
      const size_t end = std::min(s.find('\n'), s.size());
      line(s.substr(0, end));
      if (end == s.size()) return;
      breakLine();
      s.remove_prefix(end + 1);
    }
  }
  void tag(const Tag& t) {
    if (t.name == "br") return breakLine();
    if (t.name == "img") return picture(t);
    if (!t.closes) return looks.push_back(changed(looks.back(), t));
    if (looks.size() > 1) looks.pop_back();
  }
  TextBlock finish() {
    if (first < block.runs.size() || block.runs.empty()) breakLine();  // ends the last line
    for (auto& [from, to, width, align] : lines) {
      const float room = std::max(limit, block.width) - width;
      float shift = 0;
      if (align == Align::Center) shift = room / 2;
      if (align == Align::Right) shift = room;
      for (size_t i = from; i < to; ++i) block.runs[i].x += shift;
    }
    block.lines = int(lines.size());
    return std::move(block);
  }
  /// Whether the text has several lines only because it was wrapped, all of them centred: then they can be made equally long.
  bool canBalance() const {
    return wrapped && std::ranges::all_of(lines, [](auto& l) { return l.align == Align::Center; });
  }

 private:
  int scaled(int size) const { return std::max(smallest, int(size * scale + 0.5)); }
  Look changed(Look look, const Tag& t) {
    if (auto c = findColour(t["color"])) look.letters.colour = *c;
    if (!t["size"].empty()) look.letters.size = scaled(int(std::clamp(number(t["size"], 20), 8.f, 96.f)));
    if (!t["align"].empty()) look.align = alignNamed(t["align"]);
    if (!t["underline"].empty()) look.underline = t["underline"] != "0" && t["underline"] != "false";
    if (!t["touch"].empty()) {
      look.touch = t["touch"] == "true" || t["touch"] == "1";
      look.value = t["value"];
    }
    return look;
  }
  /// Adds letters that contain no line break. Where a line is full, they go on in the next one.
  void line(std::string_view s) {
    lineAlign = looks.back().align;
    if (needsNewLine(s)) wrap();
    while (!s.empty()) {
      const size_t fits = fitting(s);
      if (fits) add(s.substr(0, fits));
      s.remove_prefix(fits);
      if (s.empty()) return;
      wrap();
      if (fits && s[0] == ' ') s.remove_prefix(1);  // no line begins with the blank at which the text was wrapped
    }
  }
  void wrap() {
    wrapped = true;
    breakLine();
  }
  /// Whether a stretch of text has to begin on a new line. Short ones, such as a name in a colour of its own, aren't broken in two.
  bool needsNewLine(std::string_view s) {
    if (limit <= 0 || x < limit / 2 || s.empty()) return false;
    const float wide = fonts.width(s, looks.back().letters);
    const bool fits = x + wide <= limit + 0.5f;
    const bool isShort = wide < limit / 2;
    if (fits || !isShort) return false;
    auto rest = s;
    return !mayNotBeginLine(takeLetter(rest));
  }
  /// How many bytes still fit into this line: at its beginning, at least one letter. Latin words and numbers stay whole where they can, and
  /// no line begins with a comma or ends with an opening bracket.
  size_t fitting(std::string_view s) {
    if (limit <= 0) return s.size();
    float right = x;       // where the last letter ends
    size_t lastBreak = 0;  // the last place until now where the line may be broken
    char32_t former = 0;
    for (size_t begin = 0, end = 0; begin < s.size(); begin = end) {
      auto rest = s.substr(begin);
      const auto letter = takeLetter(rest);
      end = s.size() - rest.size();
      if (mayBreakBetween(former, letter)) lastBreak = begin;
      former = letter;
      right += fonts.width(s.substr(begin, end - begin), looks.back().letters);
      const bool fits = right <= limit + 0.5f;
      if (fits) continue;
      if (lastBreak) return lastBreak;
      if (x > 0) return 0;         // the next line has more room
      return begin ? begin : end;  // a word that is longer than a whole line is broken anywhere
    }
    return s.size();
  }
  static bool mayBreakBetween(char32_t former, char32_t letter) {
    const auto isLatin = [](char32_t c) { return c > ' ' && c < 0x80; };
    const bool isInWord = isLatin(former) && isLatin(letter);
    return !isInWord && !mayNotBeginLine(letter) && !mayNotEndLine(former);
  }
  void add(std::string_view s) {
    const Look& l = looks.back();
    put({.width = fonts.width(s, l.letters),
         .height = float(fonts.lineHeight(l.letters.size)),
         .letters = std::string(s),
         .value = std::string(l.value),
         .look = l.letters,
         .underline = l.underline,
         .touch = l.touch});
  }
  void picture(const Tag& t) {
    if (t.closes || t["src"].empty()) return;
    const float side = float(fonts.lineHeight(looks.back().letters.size));
    TextRun run{.width = std::clamp(number(t["width"], side), 1.f, 1280.f),
                .height = std::clamp(number(t["height"], side), 1.f, 720.f),
                .picture = std::string(t["src"]),
                .look = {.colour = findColour(t["color"]).value_or(Color::WHITE)}};
    if (limit > 0 && x > 0 && x + run.width > limit) breakLine();
    lineAlign = looks.back().align;
    put(std::move(run));
  }
  void put(TextRun run) {
    run.x = x;
    x += run.width;
    block.runs.push_back(std::move(run));
  }
  void breakLine() {
    const bool isEmpty = first == block.runs.size();  // an empty line is as high as one with letters
    float height = isEmpty ? float(fonts.lineHeight(looks.back().letters.size)) : 0;
    for (size_t i = first; i < block.runs.size(); ++i) height = std::max(height, block.runs[i].height);
    for (size_t i = first; i < block.runs.size(); ++i) block.runs[i].y = block.height + (height - block.runs[i].height) / 2;
    lines.push_back({first, block.runs.size(), x, lineAlign});
    block.width = std::max(block.width, x);
    block.height += height;
    first = block.runs.size();
    x = 0;
  }

  static constexpr int smallest = 11;
  Fonts& fonts;
  const float limit;  // the width at which lines are wrapped; 0: they never are
  const double scale;
  std::vector<Look> looks;
  TextBlock block;
  struct Line {
    size_t from, to;
    float width;
    Align align;
  };
  std::vector<Line> lines;
  size_t first = 0;  // the first run of the line that is being filled
  float x = 0;       // where that line ends until now
  bool wrapped = false;
  Align lineAlign{};  // of the line that is being filled
};
}  // namespace

static TextBlock layoutText(Fonts& fonts, std::string_view markup, const TextStyle& style, float width, double scale) {
  const auto lay = [&](float limit) {
    Layout layout(fonts, style, limit, scale);
    walk(markup, [&](std::string_view s) { layout.letters(s); }, [&](const Tag& t) { layout.tag(t); });
    return layout;
  };
  Layout layout = lay(width);
  TextBlock block = layout.finish();
  if (!layout.canBalance()) return block;
  // Finds the narrowest width that needs no more lines: otherwise a word may stand alone in the last one.
  constexpr float close = 4;  // pixels
  for (float enough = width, tooNarrow = width / 2; enough - tooNarrow > close;) {
    const float between = (enough + tooNarrow) / 2;
    TextBlock narrower = lay(between).finish();
    const bool fits = narrower.lines <= block.lines && narrower.width <= between + 1;
    if (!fits) {
      tooNarrow = between;
      continue;
    }
    enough = between;
    for (auto& run : narrower.runs) run.x += (width - between) / 2;
    block = std::move(narrower);
  }
  return block;
}
/// The style with the size of its font, if that is made of pictures, or without this font if it can't write the text.
static TextStyle writableStyle(Fonts& fonts, std::string_view markup, const TextStyle& style) {
  if (style.font == PictureFont::None) return style;
  TextStyle writable = style;
  const int size = fonts.sizeOf(style.font, plainText(markup));
  if (size)
    writable.size = size;
  else
    writable.font = PictureFont::None;
  return writable;
}
TextBlock layoutText(Fonts& fonts, std::string_view markup, const TextStyle& style, float width) {
  constexpr double usualSize = 1;
  return layoutText(fonts, markup, writableStyle(fonts, markup, style), width, usualSize);
}
TextBlock fitText(Fonts& fonts, std::string_view markup, const TextStyle& wanted, float width, float height) {
  const TextStyle style = writableStyle(fonts, markup, wanted);
  constexpr double step = 0.06, least = 0.55;  // shares of the usual size
  const float slack = float(style.size) / 3;   // a line is higher than its letters: the last one may reach beyond the place
  const auto fits = [&](const TextBlock& b) {
    const bool isTooWide = width > 0 && b.width > width + 1;
    const bool isTooHigh = height > 0 && b.height > height + slack;
    return !isTooWide && !isTooHigh;
  };
  TextBlock block = layoutText(fonts, markup, style, width);
  for (double scale = 1 - step; scale > least && !fits(block); scale -= step) block = layoutText(fonts, markup, style, width, scale);
  return block;
}
std::string plainText(std::string_view markup) {
  std::string out;
  walk(
      markup, [&](std::string_view s) { out += s; },
      [&](const Tag& t) {
        if (t.name == "br") out += '\n';
      });
  return out;
}
