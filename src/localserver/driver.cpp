/*
 * Drives a client under test by lines of text, and gives back as text what each line has to print.
 * A line is split into words, its first word is looked up in a table of commands, and the method
 * found there gets the whole list of words. The client and its server are made when a command
 * first needs them and live on between lines, until another character or an account file takes
 * their place. Commands that act on the client mostly end by letting a moment pass, so that the
 * next line meets a screen that has caught up. Wrong input is reported by throwing Error.
 */
#include "localserver/driver.h"

#include <charconv>
#include <chrono>
#include <sstream>

#include "core/data/gamedata.h"
#include "core/net/messagejson.h"
#include "core/ui/gallery.h"
#include "core/ui/reddot.h"
#include "core/ui/sample.h"
#include "localserver/modules.h"
#include "localserver/today.h"
#include "localserver/world.h"
#include "platform/draw/canvas.h"
#include "platform/os/files.h"
#include "platform/os/md5.h"
#include "platform/widget/screen.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/TransportUtil.h"

// A row of the table. Two rows may share a method: `slide` and `drag` both run Driver::slide,
// `table` and `row` both run Driver::tables, and these go by the first word.
struct Driver::Command {
  std::string_view name;
  // The command's own name isn't counted: `least` 2 promises the method words[1] and words[2].
  size_t least, most;  // how many words may follow the command
  std::string_view usage;
  std::string (Driver::*run)(Words);
};
// clang-format off
std::span<const Driver::Command> Driver::commands() {
  // Static, because the span that is returned points into it. The methods read words[1] and so on
  // without looking whether they are there, so `least` must cover what a method reads
  // unconditionally. The order here is the order in which help prints. Commands that take free
  // text allow 1000 words, as their text is split like the rest of the line.
  static constexpr Command all[] = {
      {"login", 0, 2, "login [JOB LEVEL]        starts the client and enters the game; JOB: 1 warrior, 2 mage, 4 taoist", &Driver::login},
      {"account", 1, 1, "account FILE             plays a copy of this account file, from the hour when its player left", &Driver::account},
      {"step", 1, 1, "step SECONDS             lets time pass", &Driver::step},
      {"restart", 0, 0, "restart                  starts the client anew, as after an update", &Driver::restart},
      {"platform", 1, 1, "platform linux|windows|android|ios    runs the client as on this system; must be the first command", &Driver::platform},
      {"time", 1, 1, "time YYYYMMDDhhmmss      sets the server's clock", &Driver::time},
      {"openday", 1, 1, "openday N                sets the day since the server opened; its first day is 1", &Driver::openday},
      {"merge", 2, 2, "merge COUNT DAY          sets how often the server was merged, and the day since the last merge; its first day is 1", &Driver::merge},
      {"open", 1, 1, "open VIEW                opens a view, such as JingJieView", &Driver::open},
      {"close", 1, 1, "close VIEW               closes it", &Driver::close},
      {"jump", 1, 1, "jump @use,3,39,4         follows a jump command, such as those of links, items and tasks", &Driver::jump},
      {"views", 0, 0, "views                    lists the open views, the front one first", &Driver::views},
      {"tree", 1, 1, "tree VIEW                lists the widgets of a view: name, kind, position and size, text", &Driver::tree},
      {"read", 2, 2, "read VIEW WIDGET         prints text, picture and state of a widget. WIDGET: name, panel.name, list.0 for the first row in sight, or button.red_dot", &Driver::read},
      {"dots", 0, 0, "dots                     lists the lit badges, each followed by those above it: 2 is the menu, 3 the offers along the top", &Driver::dots},
      {"click", 2, 3, "click VIEW WIDGET [SECONDS]    touches a widget as a player would, then lets SECONDS pass, or 0.3", &Driver::click},
      {"type", 2, 1000, "type VIEW WIDGET [TEXT]  replaces the text in an edit box", &Driver::type},
      {"scroll", 3, 3, "scroll VIEW LIST PIXELS  scrolls on, or back if PIXELS is negative; prints how far the list is scrolled, and how far it can be", &Driver::scroll},
      {"touch", 2, 3, "touch X Y [SECONDS]      touches the screen, for SECONDS if given", &Driver::touch},
      {"slide", 4, 4, "slide X Y TO_X TO_Y      swipes quickly, so that a list rolls on afterwards", &Driver::slide},
      {"drag", 4, 4, "drag X Y TO_X TO_Y       drags slowly, so that a list stays where the finger leaves it", &Driver::slide},
      {"wheel", 3, 3, "wheel X Y STEPS          turns the mouse wheel up at this point, or down if STEPS is negative", &Driver::wheel},
      {"mouse", 3, 3, "mouse BUTTON X Y         clicks with a mouse button: left, middle or right", &Driver::mouse},
      {"key", 1, 1, "key K                    presses a key: a letter, a digit, space, enter or escape", &Driver::key},
      {"map", 1, 3, "map ID [X Y]             moves the player to this map", &Driver::map},
      {"send", 1, 1000, "send MESSAGE [VALUES]    sends the client a message from the server; VALUES: those of its fields in order, as JSON", &Driver::sendToClient},
      {"sent", 0, 0, "sent                     lists the messages that the client has sent since this was last asked", &Driver::sent},
      {"module", 3, 3, "module TYPE KEY VALUE    changes a number in the player's module data on the server", &Driver::module},
      {"gm", 1, 9, "gm COMMAND               runs a developer's command: awarditem ITEM NUM, recharge ID, setmoduledata TYPE KEY VALUE", &Driver::gm},
      {"table", 1, 1, "table NAME               prints how many keys and rows a table has", &Driver::tables},
      {"row", 2, 3, "row NAME KEY [FIELD]     prints the rows with this key, or one field of them", &Driver::tables},
      {"errors", 0, 0, "errors                   lists the errors that were reported", &Driver::errors},
      {"shot", 1, 1, "shot FILE.png            saves a picture of the screen", &Driver::shot},
      {"scale", 1, 1, "scale 1.5                draws as on a larger screen, with 1.5 pixels for each pixel of the layouts", &Driver::scale},
      {"gallery", 1, 2, "gallery DIR [PART]       saves a picture of each view (with PART in its name), and lists errors, texts that don't fit and widgets that overlap",
       &Driver::showAll},
  };
  return all;
}
// clang-format on
std::string Driver::help() {
  std::string out;
  for (auto& c : commands()) out += text("%s\n", c.usage);
  return out;
}

// Defined here, where TestClient and Accounts are complete types: a std::unique_ptr needs that to
// delete what it owns.
Driver::Driver() = default;
Driver::~Driver() = default;
// Makes the client at the first call, with `device` as it is at that moment; a later change of
// `device` wouldn't reach it. After endClient the next call makes a new one.
TestClient& Driver::client() {
  if (!running) {
    running = std::make_unique<TestClient>(device);
    running->bringArt();
  }
  return *running;
}
std::string Driver::run(std::string_view line) {
  // The words are views into `line`, not copies. restAfter depends on this to find the blanks
  // between them again.
  const Parts words = split(line, " \t\r");
  // A # starts a remark only at the head of a line. Further on it is a word like others and counts
  // against the limits below.
  if (words.empty() || words[0].starts_with('#')) return "";
  // Answered ahead of the search, since the table has no row for it.
  if (words[0] == "help") return help();
  const auto c = std::ranges::find(commands(), words[0], &Command::name);
  if (c == commands().end()) throw Error(text("no such command: %s\n%s", words[0], help()));
  // There is at least one word here, so the subtraction can't wrap around. `merge 2` has 1 word
  // after the command where 2 are needed, and gets the usage line.
  if (words.size() - 1 < c->least || words.size() - 1 > c->most) throw Error(text("usage: %s", c->usage));
  return (this->*c->run)(words);
}

// Reads the whole of `s` as a number from `least` to `most`, both included, or throws. As an i64,
// `12x` and `1.5` are refused because reading stops before the end; so are blanks, a leading + and
// numbers too big for the type.
template <class N> static N number(std::string_view s, N least = std::numeric_limits<N>::lowest(), N most = std::numeric_limits<N>::max()) {
  N n{};
  const auto [end, error] = std::from_chars(s.data(), s.data() + s.size(), n);
  if (error != std::errc() || end != s.data() + s.size()) throw Error(text("%s is not a number", s));
  // Written as a negation so that NaN, which from_chars accepts for floating types, fails as well:
  // its comparisons are false.
  if (!(n >= least && n <= most))
    throw Error(text("%s is too %s: the limit is %s", s, n < least ? "small" : "large", n < least ? least : most));
  return n;
}
// Checks a time and returns it as the same 14-digit number, not as seconds. 20261231235900 is cut
// into the date 20261231 and the time 235900, then into 2026, 12, 31 and 23, 59, 00.
static i64 moment(std::string_view s) {  // YYYYMMDDhhmmss
  using namespace std::chrono;
  const i64 n = number<i64>(s);
  const i64 date = n / 1'000'000;
  const i64 time = n % 1'000'000;
  // year_month_day takes impossible dates without complaint; only ok() below finds out that there
  // is no 30 February.
  const year_month_day on{year(int(date / 10000)), month(unsigned(date / 100 % 100)), day(unsigned(date % 100))};
  const bool isTime = time / 10000 <= 23 && time / 100 % 100 <= 59 && time % 100 <= 59;
  if (s.size() != 14 || !on.ok() || !isTime) throw Error(text("%s is not a time such as 20261231235900", s));
  return n;
}

// A client that runs but hasn't entered the game is kept, and with it a clock that `time` has set
// on its server beforehand.
std::string Driver::login(Words words) {
  const bool playsAccount = accounts != nullptr;                            // after the command `account FILE`
  if (playsAccount || (running && the<GameData>().isInScene)) endClient();  // another character will enter the game
  // Without words the character is a warrior of level 100; JOB may also stand alone, and the level
  // is then 100.
  const i64 job = words.size() > 1 ? number<i64>(words[1]) : i64(Warrior);
  const i64 level = words.size() > 2 ? number<i64>(words[2], 1, 999) : 100;
  if (job != Warrior && job != Mage && job != Taoist) throw Error(text("no such job: %s (1 warrior, 2 mage, 4 taoist)", job));
  client().login(job, level);
  return "";
}
// The accounts were made with the server of this client, so they go before it does.
void Driver::endClient() {
  accounts.reset();
  running.reset();
}
// The order matters: the file is read and parsed while the old client still runs, so a missing
// file leaves that one as it was. Then a new client is made, its clock is set, the account is
// loaded, and only then does the client log in.
std::string Driver::account(Words words) {
  const std::filesystem::path file = words[1];
  const auto written = Files::readAt(file);
  if (!written) throw Error(text("no such file: %s", words[1]));
  // 0 if the file holds no such time; the server's clock then stays as it is. Otherwise `ahead`
  // moves by the difference: with leftAt 1000 and a clock at 5000, by -4000.
  const double leftAt = Character::read(*written).part<LastSeen>().time;
  endClient();
  auto& server = client().getServer();
  // However old the file is, the game goes on at the moment when the player left it.
  if (leftAt) server.calendar.ahead += leftAt - server.calendar.now();
  // The game works on a copy in the writable folder, so playing doesn't change the file that was
  // named.
  const auto folder = the<Files>().getWritablePath() / "accounts";
  const std::string name = "player";
  Files::write(folder / md5(name), *written);
  accounts = std::make_unique<Accounts>(server, folder);
  accounts->load(name);  // throws if the account can't be played, and says why
  the<GameData>().account = name;
  // Read after load, so that they are the job and level of the account rather than those of a
  // fresh character.
  client().login(server.character.job, server.character.level);
  return "";
}
// Lets time pass and returns the empty output, so that a command with nothing to print can end in
// `return settle(...)`.
std::string Driver::settle(double seconds) {
  client().step(seconds);
  return "";
}
std::string Driver::step(Words words) { return settle(number<double>(words[1], 0)); }
std::string Driver::restart(Words) {
  client().restart();
  return "";
}
std::string Driver::platform(Words words) {
  // In the order of Device::Platform, because the position found is cast to it: `windows` is at 1.
  static constexpr std::string_view names[] = {"linux", "windows", "android", "ios"};
  const auto at = std::ranges::find(names, words[1]);
  if (at == std::end(names)) throw Error(text("there is no platform %s, only linux, windows, android and ios", words[1]));
  // Whatever has called client() before, even a command that only looks, has made the client with
  // the device of that time.
  if (running) throw Error("platform must be the first command: the client has started already");
  device = Device::Platform(at - names);
  return "";
}
std::string Driver::time(Words words) {
  auto& server = client().getServer();
  // This changes the server alone. sendCalendar passes it on, and the 0.1 seconds let the client
  // take it in.
  server.calendar.set(moment(words[1]));
  server.sendCalendar();
  return settle(0.1);
}
/// The server's calendar, for a command that changes it. From now on the account no longer sets the calendar: it would undo the change at
/// once.
static ServerCalendar& calendarToSet(GameServer& server) {
  server.passDays = nullptr;
  return server.calendar;
}
std::string Driver::openday(Words words) {
  // The right side of an assignment is evaluated first, so a wrong number throws before
  // calendarToSet parts the account from the calendar.
  calendarToSet(client().getServer()).openDay = number<i64>(words[1], 1, 36500);
  client().getServer().sendCalendar();
  return settle(0.1);
}
std::string Driver::merge(Words words) {
  auto& calendar = calendarToSet(client().getServer());
  // COUNT may be 0, for a server that was never merged; DAY may then be 0 too, unlike the day in
  // openday.
  calendar.mergeCount = number<i64>(words[1], 0);
  calendar.mergeDay = number<i64>(words[2], 0, 36500);
  client().getServer().sendCalendar();
  return settle(0.1);
}

std::string Driver::open(Words words) {
  boot();
  if (!openSample(words[1])) throw Error(text("%s doesn't open: there is no such view, or it is closed to this player", words[1]));
  return settle(0.3);
}
std::string Driver::dots(Words) {
  settle(0.5);  // badges are judged one after the other
  // One line for each lit badge, from itself upwards: a way of 7 and 3 prints `7 < 3`.
  std::string out;
  for (auto& way : the<RedDotManager>().getLitBadges())
    for (size_t i = 0; i < way.size(); ++i) out += text("%s%s", way[i], i + 1 < way.size() ? " < " : "\n");
  return out;
}
std::string Driver::close(Words words) {
  boot();
  if (!the<ViewManager>().getOpenedUI(words[1])) throw Error(text("%s is not open", words[1]));
  the<ViewManager>().close(words[1]);
  return settle(0.3);
}
std::string Driver::views(Words) {
  boot();
  std::string out;
  // Later children lie in front of earlier ones, so they are walked from the back of the list. A
  // layer is matched with its view by the address of the root widget; one that belongs to no open
  // view prints nothing.
  auto& layers = the<Screen>().getRoot().children;
  // Tests before it counts down: 3 layers give 2, 1, 0, and an empty list gives no round, though
  // size_t can't go below zero.
  for (size_t i = layers.size(); i-- > 0;)
    for (auto* view : the<ViewManager>().getTopViews())
      if (view->isShow() && &view->root() == layers[i].get()) out += text("%s\n", view->getName());
  return out;
}
// print writes these words and badgeOf recognises them, so what `tree` shows can be handed to
// `read` as it is.
static constexpr std::string_view nameOfBadge = "red_dot", nameOfPulsingFrame = "flashimg";  // as commands write them
// Adds a line for this widget and then, two blanks further in, those of its children and marks.
// Hidden widgets are listed with what is inside them, so a child without the word `hidden` may
// still be out of sight.
static void print(std::string& out, const Widget& w, size_t depth) {
  const Rect r = w.getWorldRect();
  // A dash stands for a missing name, so that the columns stay the same. Position and size are
  // those on the screen, cut to whole numbers.
  out += text("%s%s %s %s,%s %sx%s", std::string(2 * depth, ' '), w.name.empty() ? "-" : w.name, kindName(w.kind), int(r.x), int(r.y),
              int(r.width), int(r.height));
  if (!w.text->empty()) out += text(" \"%s\"", *w.text);
  if (!w.visible) out += " hidden";
  if (w.redDot) out += text(" %s", nameOfBadge);
  if (w.flashing) out += text(" %s", nameOfPulsingFrame);
  out += '\n';
  for (auto& c : w.children) print(out, *c, depth + 1);
  for (auto& m : w.getMarks()) print(out, *m, depth + 1);
}
std::string Driver::tree(Words words) {
  std::string out;
  // The empty path means the root widget of the view.
  print(out, client().widget(words[1], ""), 0);
  return out;
}
/// Badges and pulsing frames are drawn with their widget, but commands read them like pictures on it: button.red_dot
static Shown<bool> WidgetLook::* badgeOf(std::string_view name) {
  // The result is a pointer to a member, to be applied to whichever widget the path leads to; null
  // means that the name is no badge.
  if (name == nameOfBadge) return &WidgetLook::redDot;
  return name == nameOfPulsingFrame ? &WidgetLook::flashing : nullptr;
}
std::string Driver::read(Words words) {
  const auto yes = [](bool b) { return b ? "true" : "false"; };
  const std::string_view path = words[2];
  // Cut at the last dot: `panel.button.red_dot` gives the widget `panel.button` and the badge
  // `red_dot`. A path without a dot that is itself a badge's name asks for the badge of the view's
  // root.
  const size_t dot = path.rfind('.');
  const bool hasOuter = dot != path.npos;
  // the path may end in the name of a badge that the widget before it shows: button.red_dot
  if (const auto shownBadge = badgeOf(hasOuter ? path.substr(dot + 1) : path)) {
    const Widget& outer = client().widget(words[1], hasOuter ? path.substr(0, dot) : "");
    // The same fields as for a widget, so that a script reads both alike. A lit badge on a widget
    // out of sight counts as not visible.
    return text("text=\tpicture=\tvisible=%s\tenabled=true\n", yes(outer.isShown() && outer.*shownBadge));
  }
  const Widget& w = client().widget(words[1], path);
  // Written for check boxes only, as `lettering` is written only if there is some. Both come last,
  // so the four fields before them keep their places.
  const std::string tick = w.kind == Widget::Kind::Check ? text("\tchecked=%s", yes(w.checked)) : "";
  const std::string lettering = w.lettering->empty() ? "" : text("\tlettering=%s", *w.lettering);
  return text("text=%s\tpicture=%s\tvisible=%s\tenabled=%s%s%s\n", *w.text, *w.picture, yes(w.isShown()), yes(w.enabled), tick, lettering);
}
std::string Driver::click(Words words) {
  client().click(words[1], words[2]);
  return settle(words.size() > 3 ? number<double>(words[3]) : 0.3);
}
/// What follows a word up to the end of the line. The blanks between these words stay as they are.
static std::string_view restAfter(std::string_view word, Driver::Words words) {
  // Works only for words cut from one line, since it measures from the end of `word` to the end of
  // the last one in memory. In `type V box  a  b` the rest after `box` is `a  b`, with both blanks
  // inside it; blanks at the end of the line are lost.
  const char* const begin = word.data() + word.size();
  const std::string_view rest(begin, words.back().data() + words.back().size());
  // When `word` is the last one, nothing is found and npos is cut down to the size, which gives an
  // empty rest instead of an exception.
  return rest.substr(std::min(rest.find_first_not_of(" \t"), rest.size()));
}
std::string Driver::type(Words words) {
  Widget& box = client().widget(words[1], words[2]);
  if (box.kind != Widget::Kind::Edit) throw Error(text("%s is not an edit box", words[2]));
  // The click puts the box in the hands of the screen's editor, to which the keys below go.
  client().click(words[1], words[2]);
  auto& editor = the<Screen>().editor;
  // Back takes away what stands before the cursor, so the cursor has to be at the end for the loop
  // to empty the box.
  editor.press(Editor::Key::Last);
  while (!box.text->empty()) editor.press(Editor::Key::Back);
  // Without TEXT this types nothing, and the command just clears the box.
  editor.type(restAfter(words[2], words));
  editor.press(Editor::Key::Done);
  return settle(0.1);
}
std::string Driver::scroll(Words words) {
  Widget& list = client().widget(words[1], words[2]);
  if (!list.scrolling) throw Error(text("%s does not scroll", words[2]));
  // PIXELS counts from where the list is now, not from its top.
  list.scrollTo(list.scrolling->offset + number<float>(words[3]));
  settle(0.1);
  // Read after the pause, so it tells where the list really came to rest. The furthest offset is
  // the content less the room for it: 500 in a room of 300 gives 200, and content that fits gives
  // 0.
  return text("%s of %s\n", int(list.scrolling->offset), int(std::max(0.f, list.scrolling->content - list.getRoom())));
}
/// The values of a message, which may be written in three ways: [1, "x"] or 1, "x" or 1 "x".
static Json valuesOf(std::string_view written) {
  // Tried from the strictest form to the loosest. A single field that is itself a list needs
  // double brackets: [1, 2] is taken as two values, [[1, 2]] as one. No values at all become [] in
  // the second attempt.
  if (Json list = parseJson(written); list.is_array()) return list;
  if (Json list = parseJson(text("[%s]", written)); list.is_array()) return list;
  // For 1 "x", which is no valid list even in brackets: the values are read from a stream one
  // after the other. Skipping blanks first lets the loop notice the end before it tries to read
  // another value.
  Json values = Json::array();
  std::istringstream in{std::string(written)};
  try {
    while (in >> std::ws && !in.eof()) in >> values.emplace_back();
  } catch (const Json::exception&) { throw Error(text("this is not valid JSON: %s", written)); }
  return values;
}
/// Lets the client receive a message, as if the server had sent it.
std::string Driver::sendToClient(Words words) {
  boot();
  // The handlers are kept by the message's number, so a name has to be searched for. Only messages
  // that the client handles can be found.
  auto& known = the<Network>().all();
  const auto m = std::ranges::find(known, words[1], [](auto& handler) { return handler.second.info->name; });
  if (m == known.end()) throw Error(text("the client doesn't receive any message %s", words[1]));
  // The values are encoded by the message's own description and handed over as arrived, so the
  // client's usual handler deals with them.
  the<Network>().arrived(m->first, codec::fromJson(*m->second.info, valuesOf(restAfter(words[1], words))));
  return settle(0.1);
}
std::string Driver::sent(Words) {
  std::string out;
  for (auto& [info, bytes] : client().takeSent()) out += text("%s %s\n", info->name, toJson(codec::toJson(*info, bytes)));
  return out;
}
std::string Driver::module(Words words) {
  // Changes the server's data directly through the session, whereas gm goes through a chat message
  // of the client.
  setModule(client().session(), ModuleType(number<i64>(words[1])), number<i64>(words[2]), number<i64>(words[3]));
  return settle(0.1);
}
std::string Driver::gm(Words words) {
  constexpr i64 channel = 1000;
  std::string command = "@";
  // Leaves out the word `gm` and puts a blank after each of the others: `gm recharge 5` is sent as
  // `@recharge 5 ` in the chat.
  for (auto word : words.subspan(1)) command += std::string(word) + " ";
  boot();
  ::send<c2s::talk>(channel, std::string(), command, i64(0));
  return settle(0.1);
}
std::string Driver::tables(Words words) {
  boot();
  // Gets the command's name along with the rest, as `table` and `row` both end up here.
  return describeTable(words) + "\n";
}
std::string Driver::errors(Words) {
  std::string out;
  for (auto& e : client().errors()) out += e + "\n";
  return out;
}
std::string Driver::shot(Words words) {
  boot();
  if (!the<Screen>().savePicture(std::string(words[1]))) throw Error(text("%s can't be written", words[1]));
  return "";
}
std::string Driver::scale(Words words) {
  boot();
  the<Screen>().getCanvas().setScale(number<float>(words[1], 0.25f, 4));
  return "";
}
std::string Driver::touch(Words words) {
  boot();
  const float x = number<float>(words[1]);
  const float y = number<float>(words[2]);
  // With SECONDS the finger stays down for that time, as in a long press; without, it is lifted
  // with no time in between.
  the<Screen>().touchBegan(x, y);
  if (words.size() > 3) client().step(number<double>(words[3]));
  the<Screen>().touchEnded(x, y);
  return settle(0.3);
}
std::string Driver::slide(Words words) {
  boot();
  const bool rests = words[0] == "drag";  // before the finger leaves, so that a list doesn't roll on
  // The four numbers are read before the touch begins, so that a wrong one can't leave a finger on
  // the screen.
  const float x = number<float>(words[1]);
  const float y = number<float>(words[2]);
  const float toX = number<float>(words[3]);
  const float toY = number<float>(words[4]);
  auto& screen = the<Screen>();
  screen.touchBegan(x, y);
  // Four steps of 0.05 seconds make a swipe of 0.2 seconds. From y 300 to 100 the finger passes
  // 250, 200 and 150, and the last step, where `way` is 1, reaches the goal.
  constexpr int moves = 4;
  for (int i = 1; i <= moves; ++i) {
    const float way = float(i) / moves;
    client().step(0.05);
    screen.touchMoved(x + (toX - x) * way, y + (toY - y) * way);
  }
  if (rests) client().step(0.3);
  screen.touchEnded(toX, toY);
  return settle(0.3);
}
std::string Driver::wheel(Words words) {
  boot();
  the<Screen>().wheel(number<float>(words[1]), number<float>(words[2]), number<float>(words[3]));
  return settle(0.1);
}
std::string Driver::mouse(Words words) {
  static constexpr std::pair<std::string_view, MouseButton> buttons[] = {
      {"left", MouseButton::Left}, {"middle", MouseButton::Middle}, {"right", MouseButton::Right}};
  const auto button = std::ranges::find(buttons, words[1], [](auto& b) { return b.first; });
  if (button == std::end(buttons)) throw Error(text("there is no mouse button %s, only left, middle and right", words[1]));
  boot();
  const float x = number<float>(words[2]);
  const float y = number<float>(words[3]);
  // Pressed and released at the same point with no time in between, which makes it a click and not
  // a drag.
  for (bool down : {true, false}) the<Screen>().mouse(button->second, down, x, y);
  return settle(0.3);
}
std::string Driver::key(Words words) {
  // These go by name because they can't be typed as one letter or digit; a blank would even vanish
  // when the line is split.
  static constexpr std::pair<std::string_view, int> named[] = {{"space", ' '}, {"enter", enterKey}, {"escape", escapeKey}};
  const auto known = std::ranges::find(named, words[1], [](auto& k) { return k.first; });
  // The cast matters: isalnum is undefined for a negative char, which a byte beyond ASCII may be.
  const bool isOne = words[1].size() == 1 && std::isalnum(static_cast<unsigned char>(words[1][0]));
  if (known == std::end(named) && !isOne) throw Error(text("%s is not a key: give a letter, a digit, space, enter or escape", words[1]));
  // Capitals count as the same key: `A` presses a. `known` is followed only for a named key, which
  // the check above has made sure was found.
  const int key = isOne ? std::tolower(words[1][0]) : known->second;
  boot();
  for (bool down : {true, false}) the<Screen>().keyChanged(key, down);
  return settle(0.3);
}
std::string Driver::jump(Words words) {
  boot();
  const std::string_view jumpCommand = words[1];
  TransportUtil::split_event_by_str(jumpCommand);  // leads the player there
  return settle(0.1);
}
std::string Driver::map(Words words) {
  // The table can only say 1 to 3 words, so `map 5 10`, with X but no Y, has to be caught here.
  if (words.size() == 3) throw Error("map needs both X and Y, or neither");
  World world(client().session());
  if (words.size() == 4)
    world.enterMap(number<i64>(words[1]), {number<i64>(words[2]), number<i64>(words[3])});
  else
    world.enterMap(number<i64>(words[1]));
  return settle(0.3);
}
std::string Driver::showAll(Words words) {
  boot();
  // gallery takes the pictures and returns its findings, which describe turns into the printed
  // list. Without PART the filter is empty and leaves no view out.
  return describe(gallery(std::string(words[1]), words.size() > 2 ? words[2] : ""));
}
