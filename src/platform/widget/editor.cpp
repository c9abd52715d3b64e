/*
 * Edits the text of one focused box at a time, held in `box`; without one, most calls do nothing.
 * Typed letters, keys and clicks change the box's text, its caret and its mark, and handlers hear
 * of text edits through callEdited() and of leaving the box through begin(). The caret is a byte
 * offset into UTF-8 text, so steps go through the oneLetter helpers to stay off the middle of a
 * letter. Text still being composed stays in `composed`, outside the box's text.
 */
#include "platform/widget/editor.h"

#include "platform/draw/font.h"
#include "platform/widget/screen.h"

// UTF-8 bytes after the first of a letter have the form 10xxxxxx. The end of the text counts as no
// such byte, which stops the loop in oneLetterRight().
static bool continues(const std::string& s, size_t at) { return at < s.size() && (std::uint8_t(s[at]) & 0xC0) == 0x80; }
static size_t oneLetterLeft(const std::string& s, size_t at) {
  if (at > 0) --at;
  while (at > 0 && continues(s, at)) --at;
  return at;
}
static size_t oneLetterRight(const std::string& s, size_t at) {
  if (at < s.size()) ++at;
  while (continues(s, at)) ++at;
  return at;
}

void Editor::begin(Widget* next) {
  if (next == box) return;
  composed = "";
  // `box` already points to the next box when the former one's handler runs.
  if (Widget* const former = std::exchange(box, next)) {
    former->editing->focused = former->editing->chosen = false;
    somethingChanged();
    if (const auto fn = former->entered) callWidget(*former, "Entered", [&] { fn(*former->text); });
  }
  if (!next) return;
  next->editing->focused = true;
  next->editing->chosen = next->editing->digits && !next->text->empty();  // what the player types replaces the whole number
  next->editing->caret = next->text->size();
  somethingChanged();
}
void Editor::placeCaret(float x) {
  if (!box) return;
  auto& e = *box->editing;
  const std::string t = box->text;
  const auto widthTo = [&](size_t end) {
    const std::string_view part = std::string_view(t).substr(0, end);
    return the<Fonts>().width(e.secret ? std::string(countLetters(part), '*') : std::string(part), box->style->size);
  };
  const float at = x - margin + pastEdge(*box, widthTo(e.caret));
  size_t letter = 0;
  // The caret goes to the nearer side of a letter: with letters 10 wide, a click at 14 passes the
  // first middle, 5, but not the second, 15, and lands after the first letter.
  const auto middleOfLetter = [&] { return (widthTo(letter) + widthTo(oneLetterRight(t, letter))) / 2; };
  while (letter < t.size() && middleOfLetter() < at) letter = oneLetterRight(t, letter);
  e.caret = letter;
  e.chosen = false;
  composed = "";
  somethingChanged();
}
/// What a box inserts when the player types a letter, which is `bytes` in UTF-8. Empty if the box refuses that letter.
static std::string insertedFor(char32_t letter, std::string_view bytes, bool onlyDigits) {
  if (letter < ' ') return "";
  const bool isWideDigit = letter >= U'０' && letter <= U'９';  // Chinese input methods may write such digits
  // Stored as a plain digit: '３' lies 3 after '０' and becomes "3".
  if (onlyDigits && isWideDigit) return std::string(1, char('0' + letter - U'０'));
  const bool isDigit = letter >= '0' && letter <= '9';
  return isDigit || !onlyDigits ? std::string(bytes) : "";
}
void Editor::type(std::string_view letters) {
  if (!box) return;
  composed = "";
  auto& e = *box->editing;
  std::string t = e.chosen ? "" : std::string(*box->text);  // a marked text is replaced, but only if the box takes any of the letters
  size_t caret = std::min(e.caret, t.size());
  const size_t length = t.size();
  // The limit counts letters, not bytes. The inner min keeps the unsigned difference from wrapping
  // when the text is already longer than the limit.
  size_t room = e.limit - std::min(e.limit, countLetters(t));
  while (!letters.empty() && room) {
    const auto rest = letters;
    const char32_t letter = takeLetter(letters);
    const auto inserted = insertedFor(letter, rest.substr(0, rest.size() - letters.size()), e.digits);
    if (inserted.empty()) continue;
    t.insert(caret, inserted);
    caret += inserted.size();
    --room;
  }
  somethingChanged();
  // Letters are only ever inserted, so an equal size means that none was taken; the mark and the
  // old text then stay.
  if (t.size() == length) return;
  e.chosen = false;
  e.caret = caret;
  box->text = t;
  callEdited();
}
void Editor::compose(std::string letters) {
  if (!box || box->editing->digits) return;
  // A marked text goes as soon as composing starts, not when the letters are finally typed.
  if (box->editing->chosen && !letters.empty()) press(Key::Delete);
  composed = std::move(letters);
  somethingChanged();
}
void Editor::press(Key key) {
  if (!box) return;
  if (key == Key::Done) return begin(nullptr);
  // Must come before `chosen` is reset below, as erase() depends on it.
  if (key == Key::Back || key == Key::Delete) return erase(key);
  auto& e = *box->editing;
  const std::string t = *box->text;
  const size_t caret = std::min(e.caret, t.size());
  e.chosen = key == Key::All && !t.empty();
  if (key == Key::Left) e.caret = oneLetterLeft(t, caret);
  if (key == Key::Right) e.caret = oneLetterRight(t, caret);
  if (key == Key::First) e.caret = 0;
  if (key == Key::Last || key == Key::All) e.caret = t.size();
  somethingChanged();
}
/// Erases the marked text, or else the letter on one side of the caret.
void Editor::erase(Key key) {
  if (box->editing->chosen) {
    dropChosen();
    return callEdited();
  }
  std::string t = *box->text;
  const size_t caret = std::min(box->editing->caret, t.size());
  const size_t from = key == Key::Back ? oneLetterLeft(t, caret) : caret;
  const size_t to = key == Key::Back ? caret : oneLetterRight(t, caret);
  box->editing->caret = from;
  somethingChanged();
  // At either end of the text there is nothing to erase, and the handler isn't called.
  if (from == to) return;
  t.erase(from, to - from);
  box->text = t;
  callEdited();
}
// Text of a secret box is never handed out, even when marked.
std::string Editor::getChosen() const { return box && box->editing->chosen && !box->editing->secret ? std::string(*box->text) : ""; }
/// Empties the box if its text is marked: only the whole text can be.
void Editor::dropChosen() {
  if (!std::exchange(box->editing->chosen, false)) return;
  box->text = "";
  box->editing->caret = 0;
}
void Editor::callEdited() {
  // The handler is copied first, so it may replace `edited` while it runs.
  if (const auto fn = box->edited) callWidget(*box, "Edited", [&] { fn(*box->text); });
}
