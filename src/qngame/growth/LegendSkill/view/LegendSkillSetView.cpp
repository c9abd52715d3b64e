#include <cmath>

#include "core/ui/view.h"
#include "qngame/growth/LegendSkill/LegendSkillController.h"
#include "qngame/growth/LegendSkill/view/ListedSkill.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/world/Skill/SkillConsts.h"

namespace {
struct ShortCutData {
  i64 id;
  std::span<const i64> item;
};
struct Drawn {
  W icon, name, tag;
};
void draw(const Drawn& cell, const SkillSlot& thing) {
  std::string picture = "main_skill_jia.png", name;  // of an empty place
  i64 advance = 0;
  if (thing.id && thing.type == SKILL_BOX) {
    const auto skill = getMagicByLv(thing.id);
    picture = skill->icon;
    advance = the<LegendSkillController>().getAdvenceLevel(thing.id);
    name = LegendSkillConst::nameAt(thing.id, advance);
  } else if (thing.id) {
    picture = getItemIcon(thing.id);
    name = getItemName(thing.id);
  }
  cell.icon->setPictureName(picture);
  cell.icon->setText(thing.id ? "" : "+");
  cell.name->setText(name);
  showMark(cell.tag, LegendSkillConst::markOfAdvance(advance));
}

/// The bar of skills and items on the main screen. Players drag them from the lists onto the bar, along it, and off it.
class LegendSkillSetView : public BaseView {
  struct {
    RowList<Drawn, SkillSlot> skillPgv, itemPgv;
    RowList<Drawn, i64> slots;
    W resetKeyBtn;
    struct {
      W icon, name;
    } shiftBtnIcon1;
  } ui = bound();
  static constexpr i64 ROLE_SHORTCUST_NUM = 10;
  static constexpr float threshold = 24;  // in pixels; shorter movements don't count as dragging
  static constexpr i64 fromList = 0;
  struct Drag {
    SkillSlot thing;
    i64 from = 0;  // the place on the bar from which it is dragged, or fromList
    MapPoint began{};
    const Widget* held = nullptr;  // the icon that the finger has touched
    Widget* image = nullptr;       // its copy below the finger; null until the finger has moved far enough
  };
  std::optional<Drag> drag;

 public:
  LegendSkillSetView() {
    listen<&LegendSkillSetView::onBar, &LegendSkillSetView::onSkill>();
    ui.resetKeyBtn->clicked = [this] {
      the<SkillController>().resetShortCustSkill();
      restUntilAnswer({ui.resetKeyBtn});
    };
    for (auto* list : {&ui.skillPgv, &ui.itemPgv})
      list->onDraw([this](Drawn& cell, const SkillSlot& thing) {
        draw(cell, thing);
        cell.icon->touched = [this, icon = cell.icon, thing](const Touch& touch) { follow(icon, touch, thing, fromList); };
      });
    ui.slots.onDraw([this](Drawn& cell, i64 slot) {
      draw(cell, contentOf(slot));
      cell.icon->touched = [this, icon = cell.icon, slot](const Touch& touch) { follow(icon, touch, contentOf(slot), slot); };
    });
  }
  void updateView() {
    std::vector<SkillSlot> skills, items;
    for (i64 skill : the<SkillController>().getSetSkillList()) skills.push_back({SKILL_BOX, skill});
    for (i64 item : table<ShortCutData>().find(1)->item) items.push_back({BAG_BOX, item});
    ui.skillPgv.show(std::move(skills));
    ui.itemPgv.show(std::move(items));
    List slots;
    for (i64 slot = 1; slot <= ROLE_SHORTCUST_NUM; ++slot) slots.push_back(slot);
    ui.slots.show(std::move(slots));
    const i64 plainAttack = firstSkillOf(the<MainPlayData>().job);  // always on the bar
    const auto skill = getMagicByLv(plainAttack);
    ui.shiftBtnIcon1.icon->setPictureName(text("main_skill_icon_%s.png", plainAttack));
    ui.shiftBtnIcon1.icon->elsePicture = std::string(skill->icon);
    ui.shiftBtnIcon1.name->setText(std::string(skill->name));
    ui.shiftBtnIcon1.name->lettering = text("main_skill_name_%s.png", plainAttack);
  }

 private:
  static SkillSlot contentOf(i64 slot) {
    const auto& bar = the<SkillController>().getShrotCutList();
    const auto at = bar.find(slot);
    return at == bar.end() ? SkillSlot{NO_BOX, 0} : at->second;
  }
  void onBar(const Event::ShortCutsInfo&) { ui.slots.redraw(); }
  void onSkill(const Event::MainPlayerSkillUpdate&) { updateView(); }

  /// Follows a finger that drags something from a list or from a place on the bar. Ignores further touches meanwhile, as a thumb may rest
  /// on another icon.
  void follow(W icon, const Touch& touch, const SkillSlot& thing, i64 from) {
    const Rect at = icon->getWorldRect();
    const float scale = at.width / icon->width;
    const MapPoint finger{at.x + touch.x * scale, at.y + touch.y * scale};
    const bool isDragging = drag && drag->image;
    if (touch.phase == Touch::Began && !isDragging) {
      drag.reset();
      if (thing.id) drag = Drag{thing, from, finger, &*icon};
    }
    if (!drag || drag->held != &*icon) return;
    switch (touch.phase) {
      case Touch::Began: return;
      case Touch::Moved: return moveImage(icon, finger, scale);
      case Touch::Ended:
      case Touch::Leaved: return release(finger);
    }
  }
  void moveImage(W icon, MapPoint finger, float scale) {
    const Rect page = root().getWorldRect();
    const bool isFar = std::hypot(finger.x - drag->began.x, finger.y - drag->began.y) > threshold;
    if (!drag->image && isFar) drag->image = &root().add(icon->clone());
    if (!drag->image) return;
    drag->image->setPosition(float(finger.x - page.x) / scale - icon->width / 2, float(finger.y - page.y) / scale - icon->height / 2);
  }
  void release(MapPoint finger) {
    const Drag ended = *drag;
    drag.reset();
    if (!ended.image) return;
    ended.image->removeSelf();
    drop(ended, slotAt(finger));
  }
  i64 slotAt(MapPoint finger) {  // 0 if the finger isn't on the bar
    for (i64 slot : ui.slots.data())
      if (const Widget* cell = ui.slots.rowOf(slot); cell && cell->getWorldRect().has(float(finger.x), float(finger.y))) return slot;
    return 0;
  }
  void drop(const Drag& what, i64 slot) {
    auto& skills = the<SkillController>();
    if (slot == what.from) return;  // dropped in its old place, or dragged from a list and dropped beside the bar
    if (!slot) return skills.setOneShortCustSkill(what.from, NO_BOX, 0);  // empties the old place
    const auto replaced = contentOf(slot);
    if (what.from && replaced.type == SKILL_BOX && isForAutoBattle(replaced.id))
      skills.setStatus(replaced.id, true);  // auto-battle still casts a skill that has lost its place on the bar
    skills.setOneShortCustSkill(slot, SlotKind(what.thing.type), what.thing.id);
  }
};
const View<LegendSkillSetView> page;
}  // namespace
