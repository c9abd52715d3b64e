#include "core/ui/tabs.h"
#include "platform/draw/pictures.h"
#include "qngame/growth/Pet/view/lines.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/Cells.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/StripDots.h"
#include "qngame/shared/growth/TierPicture.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
const TabWindow window{{.name = "SpritePetBaseView", .sys_id = {SYS_SPRITE_PET}},
                       Frame::Window,
                       "灵    宠",
                       {{.title = "灵宠", .view = "SpritePetView", .red_dot = 100079110, .titlePath = "ui/title/spritepetTitle.png"}}};

/// The page of the spirit pets: a strip of all of them, and the chosen one with its talent, its attributes and the price of its next level.
class SpritePetView : public GrowthPage<SpiritPets> {
  struct Pet {
    W self, plate, frame, icon, color, txt_lv, img_hhz, select;
  };
  struct {
    W mode_name, nameJie, spa_imag, s_showImg, btn_skin, node_skill, icon_skill, skill_name, skill_des, fight_bg, btn_uplevel, item_num_bg,
        s_jjd_num, s_full_level, img_access, nextAttr;
    AttributeRows curAtrrList, nextAtrrList;
    RowList<Pet, PetSkin> pgv_select;
  } ui = bound();

 public:
  SpritePetView() {
    raisesBy(ui.btn_uplevel);
    onClick<&SpritePetView::follow>(ui.btn_skin);
    constexpr i64 usualWays = 10244;
    ui.img_access->clicked = [this] { showSourcesOf(ui.img_access, getStep().cost().itemtype, usualWays); };
    ui.pgv_select.onClick([this](const PetSkin& pet) { choose(pet.place); });
    ui.pgv_select.onDraw([this](Pet& row, const PetSkin& pet) { draw(row, pet); });
    ui.pgv_select.onScroll([this] { showArrowDots(ui.pgv_select); });
  }

 private:
  void draw(Pet& row, const PetSkin& pet) {
    const auto type = getPetType(pet.type);
    const std::string frame = text("jinjie_pic_%s.png", type->name_color);  // in the colour of the pet's quality
    row.icon->setPictureName(std::string(type->pet_icon));
    row.frame->setPictureName(frame);
    row.color->setText(std::string(qualityOf(*type)));
    row.frame->setVisible(type->name_color);
    row.color->setVisible(type->name_color && !the<Pictures>().has(frame));
    for (const W part : {row.plate, row.frame}) part->grey = !pet.level;
    SkinCell{row.self, row.icon, row.color, row.txt_lv, row.img_hhz, row.select}.show(pet, pet.shown, pet.place == getStep().place);
  }
  void show(const SpiritPets& now, const PetSkin& pet) override {
    if (!pet.type) return;  // an owner's table may have no pets of this sort
    const auto type = getPetType(pet.type);
    ui.pgv_select.show(now.steps);
    bringIntoSight(ui.pgv_select);
    showArrowDots(ui.pgv_select);
    // The text only shows in place of a missing picture. So even a pet without a picture for its name needs a file name here.
    ui.mode_name->setPictureName(type->img_name.empty() ? "pet_name.png" : std::string(type->img_name));
    ui.mode_name->setText(std::string(type->name));
    showSkinLevel(ui.nameJie, pet.level);
    ui.spa_imag->setVisible(type->name_color);
    ui.spa_imag->setPictureName(text("common_icontag_s%s.png", type->name_color));
    ui.spa_imag->setText(std::string(qualityOf(*type)));
    addModelInWidget(ui.s_showImg, pet.look);
    ui.btn_skin->setVisible(pet.level > 0);
    ui.btn_skin->setText(pet.shown ? "取消跟随" : "跟随");
    showTalent(*type, pet.level > 0);
    showGains(pet);
    showCost(pet);
  }
  void showTalent(const PetTypeData& type, bool active) {
    ui.node_skill->setVisible(!type.tf_name.empty());
    ui.icon_skill->setPictureName(std::string(type.tf_icon));
    ui.icon_skill->setText(std::string(type.tf_name));
    ui.skill_name->setText(text("<font color=#d17f2f>%s</font><font color=%s>%s</font>", type.tf_name, active ? "#00ff00" : "#ff0000",
                                active ? "" : "（未激活）"));
    ui.skill_des->setText(text("<font color=%s>%s</font>", active ? "#1ccd39" : "#6C6C6C", type.tf_desc));
  }
  /// Shows the pet's attributes, and beside them how much the next level adds.
  void showGains(const PetSkin& pet) {
    const int job = int(the<MainPlayData>().job);
    ui.fight_bg->own<widgetFightValue>().updateFight({.attrIds = {pet.attrId}});
    const double times = pet.level ? 1 : 0;  // a pet that the player doesn't have yet gives 0 of each attribute
    ui.curAtrrList.show(pet.attrId, job, times);
    ui.nextAttr->setVisible(!pet.top);
    List rise;  // the attributes of the next level, from which those of this level are subtracted
    if (!pet.top) rise.push_back(pet.nextAttrId);
    if (!pet.top && pet.level) rise.push_back(pet.attrId);
    ui.nextAtrrList.show(getTheAttrFormatTableByKeys(rise, {.job = job, .isSub = true}), {.job = job});
  }
  void showCost(const PetSkin& pet) {
    ui.btn_uplevel->setText(pet.top ? "已满级" : pet.level ? "升级" : "激活");
    ui.btn_uplevel->setEnabled(!pet.top);
    ui.s_full_level->setVisible(pet.top);
    ui.item_num_bg->setVisible(!pet.top);
    ui.s_jjd_num->setVisible(!pet.top);
    addGloabItemToNode(ui.item_num_bg, {.item_type = pet.cost().itemtype});
    ui.s_jjd_num->setText(pet.cost().text());
  }
  void raise(const PetSkin& pet) override { send<c2s::up_pet_skin_level>(pet.type); }
  void follow() { send<c2s::set_cur_pet>(getStep().shown ? 0 : getStep().type); }
};
const GrowthPages<SpritePetView> pages;
}  // namespace
