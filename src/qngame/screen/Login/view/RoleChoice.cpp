#include "qngame/screen/Login/view/RoleChoice.h"

#include "base/chance.h"
#include "core/data/config.h"
#include "platform/draw/font.h"
#include "platform/draw/pictures.h"
#include "platform/os/device.h"
#include "platform/widget/screen.h"
#include "qngame/screen/Login/NewRole.h"

namespace {
struct FristnameData {
  std::string_view fristname;
};
struct AdjectivenamelistManData {
  std::string_view adjectivenamelist_man;
};
struct AdjectivenamelistWomanData {
  std::string_view adjectivenamelist_woman;
};
std::string natureOf(i64 job) {
  switch (job) {
    case Warrior: return "近身搏斗，生命最高";
    case Mage: return "远处施法，冰火雷电";
    default: return "施毒，召唤灵兽";
  }
}
Can canUseName(const std::string& name) {
  if (const Can can = canBeNamed(name); !can) return can;
  return the<Fonts>().drawable(name) == name ? Can() : "名字里有无法显示的字，请换一个";
}

/// A random word from that table; "" if the table is empty.
template <class T> std::string_view drawWord(std::string_view T::* column) {
  const auto words = table<T>().all();
  return words.empty() ? "" : oneOf(words).*column;
}
std::string_view drawWord(i64 sex) {
  return sex == Female ? drawWord(&AdjectivenamelistWomanData::adjectivenamelist_woman)
                       : drawWord(&AdjectivenamelistManData::adjectivenamelist_man);
}
/// Whether the symbol is half of a pair of brackets, or a piece of a frame: it would look like a mistake between two words.
bool isFragment(std::string_view symbol) {
  constexpr std::string_view fragments = "─│┌┐└┘├┤┬┴┼═║╔╗「」『』【】〖〗《》";
  return !symbol.empty() && fragments.find(symbol) != fragments.npos;
}
/// A random name: two words that suit the sex, joined by a symbol. Empty if the tables have hardly any words that make a name.
std::string drawName(i64 sex) {
  constexpr int attempts = 100;
  for (int attempt = 0; attempt < attempts; ++attempt) {
    const std::string_view symbol = drawWord(&FristnameData::fristname);
    const std::string_view last = drawWord(sex);
    if (isFragment(symbol)) continue;
    const std::string name = text("%s%s%s", drawWord(sex), symbol, last);
    const bool isUnfinished = last.ends_with("的");  // as in 温柔的, which only describes the next word
    if (!isUnfinished && canUseName(name)) return name;
  }
  return "";
}
}  // namespace

RoleChoice::RoleChoice(Widget& panel) : WidgetOwner(panel), look(panel.own<LookChoice>()) {
  onClick<&RoleChoice::rollName>(ui.btnDice);
  ui.name->edited = [this](auto&) { nameChanged(); };
  look.onNote(natureOf);
  look.onChange([this] { showChoice(); });
  look.choose(jobOfIndex(upTo(3)), upTo(2));
}
void RoleChoice::showChoice() {
  const std::string portrait = text("ui/jpg/createRole/st_create_sex_%s.png", look.getLook());
  const bool hasPortrait = the<Pictures>().fileSizeOf(portrait).has_value();  // the file comes from the owner, and may be damaged
  ui.portrait->setPictureName(hasPortrait ? portrait : "");
  ui.portrait->setVisible(hasPortrait);
  ui.bust->setVisible(!hasPortrait);
  const bool isTyped = !ui.name->text->empty() && *ui.name->text != drawn;
  if (!isTyped && look.getSex() != sexOfName) rollName();
}
void RoleChoice::rollName() {
  sexOfName = look.getSex();
  drawn = drawName(sexOfName);
  ui.name->setText(drawn);
  nameChanged();
}
c2s::create_role RoleChoice::getRole() const {
  std::string name = ui.name->text;
  name.erase(name.find_last_not_of(' ') + 1);  // players don't see blanks at the ends of a name
  name.erase(0, name.find_first_not_of(' '));
  return {.job = look.getJob(), .sex = look.getSex(), .name = name};
}
Can RoleChoice::canBegin() const { return canUseName(getRole().name); }
void RoleChoice::typeName() {
  if (!the<Device>().isPhone()) the<Screen>().editor.begin(ui.name.widget);
}
