#include "qngame/shared/item/ItemCell.h"

#include "base/texts.h"
#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/ui/format.h"
#include "core/ui/stars.h"
#include "platform/draw/pictures.h"
#include "platform/widget/brush.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Looks.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/StandIn.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/RefinedIcon.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// The glows of items, by the icon_effect or the color_effect of their row.
constexpr int specialItemEffect[] = {0,     79322, 79321, 79320, 79319, 79318, 79317, 79316, 79315, 79314, 79313,
                                     79312, 79311, 79306, 79305, 79333, 79332, 79331, 79330, 79243, 79107, 78968};

/// Two letters of an item's name that set it apart from its neighbours. For a piece of a set, the last ones say what the piece is.
std::string lettersOf(const ItemTypeData& item) {
  const auto letters = StringToTable(item.name.substr(0, item.name.find("·")));
  const size_t first = judge_is_equip(item.id) && letters.size() >= 4 ? letters.size() - 2 : 0;
  std::string two;
  for (size_t i = first; i < std::min(first + 2, letters.size()); ++i) two += letters[i];
  return two;
}
/// What stands on the icons of items and skills while their pictures are missing.
struct KnownIcons {
  struct Icon {
    Emblem emblem;
    std::string_view kind, name;  // for standIn()
    i64 variant;                  // for standIn(), too: chooses one of the paintings that fit
    bool isPainted = false;       // whether its painting has been looked for
  };
  std::map<std::string_view, Icon> icons;
  std::unordered_map<std::string, std::optional<Emblem>> others;
  static constexpr i64 levels = 64, looks = 10;  // levels: how many levels equipment has; looks: how many paintings show them
  KnownIcons() {
    for (auto& item : table<ItemTypeData>().all()) {
      if (icons.contains(item.icon)) continue;
      const Emblem emblem{.letters = lettersOf(item), .quality = Color::COLOR_ITEM[item.name_color]};
      // The higher the level of a piece, the later its painting stands in the list of those that fit.
      const i64 variant = judge_is_equip(item.id) ? getEquipLevelByItemType(item.id) * looks / levels : i64(hashOf(item.icon));
      icons[item.icon] = {.emblem = emblem, .kind = "item", .name = item.name, .variant = variant};
    }
    for (auto& skill : table<MagicTypeData>().all())
      icons.try_emplace(
          skill.icon,
          Icon{.emblem = {.letters = GetMaxLenString(skill.name, 2)}, .kind = "skill", .name = skill.name, .variant = skill.type});
  }
};
/// For pictures of neither items nor skills: what StandIn.tsv has for the name of the file, or a portrait.
std::optional<Emblem> emblemByWords(const std::string& picture) {
  Painting painting = standIn("picture", picture, 0);
  painting.head = painting.name.starts_with("portraits/");
  return painting ? std::optional(Emblem{.painting = painting}) : portraitOf(picture);
}
std::optional<Emblem> emblemOf(const std::string& picture) {
  auto& [known, others] = derived<KnownIcons>();
  constexpr std::string_view small = "_s.png";  // the ending of the same picture in a small size
  const std::string fullSize = picture.ends_with(small) ? picture.substr(0, picture.size() - small.size()) + ".png" : picture;
  const auto found = known.find(fullSize);
  if (found == known.end()) {
    const auto [other, isNew] = others.try_emplace(picture);
    if (isNew) other->second = emblemByWords(picture);
    return other->second;
  }
  KnownIcons::Icon& icon = found->second;
  if (!icon.isPainted) {
    icon.isPainted = true;
    icon.emblem.painting = standIn(icon.kind, icon.name, icon.variant);
  }
  return icon.emblem;
}
const Service<Emblems> emblems{Life::Game, 30, [](Run& run) {
                                 auto& all = run.add<Emblems>();
                                 all.find = emblemOf;
                                 all.effect = drawEffect;
                                 all.scenery = [](const std::string& picture) { return standIn("scenery", picture, hashOf(picture)); };
                               }};

/// "5阶" for equipment; nothing for other items, and for dragon-slayer pieces of the first level.
std::string levelTag(const Item& item) {
  const i64 level = judge_is_equip(item) ? getEquipLevelByItemType(item.item_type) : 0;
  const bool isFirstSlayer = checkTheEquipIsFitByType(item.item_type, ITEM_SORT_DRAGON_SLAYER) && level == 1;
  return level && !isFirstSlayer ? text("%s阶", level) : "";
}
/// Whether cells show for which job such equipment is made.
bool showsJob(ItemSort sort) {
  static constexpr ItemSort sorts[] = {ITEM_SORT_NORMAL_EQUIPMENT,
                                       ITEM_SORT_NORMAL_EQUIPMENT_KZ,
                                       ITEM_SORT_ZZZB,
                                       ITEM_SORT_CSSZ,
                                       ITEM_SORT_SPECIAL_RING,
                                       ITEM_SORT_HORSE,
                                       ITEM_SORT_HORSE_ZS,
                                       ITEM_SORT_HORSE_HS,
                                       ITEM_SORT_WINGS,
                                       ITEM_SORT_WINGS_ZS,
                                       ITEM_SORT_WINGS_HS,
                                       ITEM_SORT_SXZB,
                                       ITEM_SORT_BONE};
  return std::ranges::find(sorts, sort) != std::end(sorts);
}
bool carriesSkill(i64 item_type) { return bool(getConfig("EquipMagicData", item_type)); }
/// Whether cells mark the piece as invincible: the hot-blood pieces at positions 11, 12, 14 and 15.
bool isInvincible(i64 item_type) {
  const i64 position = getEquipPosByItemType(item_type);
  return getNewItemType(item_type) == ITEM_SORT_RXSZ && (position == 11 || position == 12 || position == 14 || position == 15);
}
}  // namespace

int glowOf(i64 code) { return code > 0 && code < std::ssize(specialItemEffect) ? specialItemEffect[code] : 0; }
int getShowEffectID(i64 item_type) {
  const auto row = getItemData(item_type);
  return row ? glowOf(row->icon_effect) : 0;
}
int getColorEffectID(i64 item_type) {
  const auto row = getItemData(item_type);
  return row ? glowOf(row->color_effect) : 0;
}

/// The effect that glows over an item in a round cell; 0: none.
int getShowCircleEffectID(i64 item_type) {
  const auto row = getItemData(item_type);
  switch (row ? row->icon_effect : 0) {
    case 1: return 79861;
    case 2: return 79860;
    case 3: return 79864;
    case 95: return 79858;
    case 96: return 79863;
    case 97: return 79862;
    case 99: return 79859;
    default: return 0;
  }
}

ItemCell::ItemCell(Widget& holder) : Composite(holder, "gloabItem") {
  const float fit = std::min(holder.width, holder.height) / root().width;
  root().scale = fit;
  root().setPosition((holder.width - root().width) / 2, (holder.height - root().height) / 2);
}
void ItemCell::show(const Item& shown, const CellOptions& options) {
  item = shown;
  const auto row = getItemData(item.item_type);
  showIcon(options);
  ui.count->setText(item.item_num > 1 ? getFormatNum(item.item_num) : "");
  ui.name->setText(options.showName && row ? Color::getItemNameTxt(row->name, row->name_color) : "");
  showTags(options);
  showStars(options);
  ui.taken->setVisible(options.taken);
  ui.taken->setText(options.taken ? "已领取" : "");
  showState("");
  if (options.noEnable || !row)
    root().clicked = nullptr;
  else
    root().clicked = options.onClickFunc ? options.onClickFunc : [this] { the<TipController>().showItemCommTips(item); };
}
static std::string backgroundFor(const Item& item, const CellOptions& options) {
  const bool isHighZodiac = checkTheEquipIsFitByType(item.item_type, ITEM_SORT_SXZB) && getEquipLevelByItemType(item.item_type) >= 5;
  if (isHighZodiac) return "common_sx_bg.png";
  const std::string usual = "common_item_high_bg_1.png", wanted = options.bgPath.value_or(usual);
  auto& pictures = the<Pictures>();
  if (!wanted.empty() && pictures.has(wanted)) return wanted;
  if (pictures.has(usual)) return wanted.empty() ? "" : usual;
  return getItemData(item.item_type) ? usual : "item_slot.png";
}
struct ItemIcon {
  std::string picture{};
  int effect = 0;  // shown instead of a picture
};
static ItemIcon asIcon(std::string pictureOrEffect) {
  const bool isEffect = !pictureOrEffect.empty() && pictureOrEffect.find_first_not_of("0123456789") == pictureOrEffect.npos;
  return isEffect ? ItemIcon{.effect = std::atoi(pictureOrEffect.c_str())} : ItemIcon{.picture = std::move(pictureOrEffect)};
}
static ItemIcon iconFor(const Item& item, const std::string& other) {
  if (!other.empty()) return asIcon(other);
  if (judge_is_ondress_equip(item))
    if (std::string refined = ask(Ask::refinedIcon{item}); !refined.empty()) return asIcon(std::move(refined));
  const auto row = getItemData(item.item_type);
  return row && !row->icon.empty() ? asIcon(getItemIcon(item.item_type)) : ItemIcon();
}
void showItemIcon(W node, const Item& item, const std::string& other) {
  const auto [picture, effect] = iconFor(item, other);
  node->setPictureName(picture);
  node->loop(effect);
}
/// The effect that plays over the item's picture; 0: none.
static int glowFor(const Item& item, const CellOptions& options) {
  if (options.hidItemEffect) return 0;
  if (options.icon_effect) return options.icon_effect;
  return options.isCircleBg ? getShowCircleEffectID(item.item_type) : getShowEffectID(item.item_type);
}
/// Moves a glow that loops on a widget to where its pictures need it. The drawn stand-in stays in the middle.
static void moveGlow(W node, int glow) {
  struct Offset {
    int glow;
    float x, y;
  };
  constexpr Offset round[] = {{79861, -2, 1}, {79860, 0, 0}, {79864, 2, -2}, {79858, 0, 1}, {79863, 0, -1}, {79862, 1, -3}, {79859, 8, -1}};
  constexpr Offset square{0, 2, 1};
  constexpr float side = 68;  // of the icon for which the glows are painted
  Widget* const mark = node->findMark(text("loop%s", glow));
  if (!mark || !hasPictures(glow)) return;
  const auto found = std::ranges::find(round, glow, &Offset::glow);
  const Offset& by = found == std::end(round) ? square : *found;
  mark->setPosition(by.x * node->width / side, by.y * node->width / side);
}
/// Puts a frame in the colour of the item's quality around its picture. The drawn stand-in for a missing picture has such a frame already.
void ItemCell::showIcon(const CellOptions& options) {
  const auto row = getItemData(item.item_type);
  const auto [picture, effectInstead] = iconFor(item, options.icon);
  const bool framed = row && the<Pictures>().has(picture);
  const float frame = framed ? 5 : 0;
  const float side = root().width - 2 * frame;
  ui.item_bg2->setPictureName(backgroundFor(item, options));
  ui.item_bg2->setIntParam("quality", framed ? row->name_color : 0);
  ui.icon->setPosition(frame, frame);
  ui.icon->setSize(side, side);
  ui.icon->setPictureName(picture);
  ui.icon->setIntParam("item_type", item.item_type);
  const int glow = glowFor(item, options);
  ui.icon->loop(effectInstead ? effectInstead : glow);
  ui.item_bg2->loop(effectInstead ? glow : 0);  // behind the icon's own effect
  moveGlow(effectInstead ? ui.item_bg2 : ui.icon, glow);
}
/// Marks the item with the job that it is for. Dragon-slayer pieces have a mark of their own.
void ItemCell::showJob(const CellOptions& options) {
  const bool isSlayer = checkTheEquipIsFitByType(item.item_type, ITEM_SORT_DRAGON_SLAYER);
  const bool showsAnyJob = getItemData(item.item_type) && !options.not_showJob && !options.isCircleBg;
  const i64 job = showsAnyJob && showsJob(getNewItemType(item.item_type)) ? getJobByItemType(item.item_type) : 0;
  ui.job_icon->setText(isSlayer ? "屠" : job ? GetMaxLenString(JOB_NAME(job), 1) : "");
  ui.job_icon->lettering = isSlayer ? "tulong_job_tit.png" : job ? text("common_item_job_%s.png", job) : "";
  constexpr int slayerMark = 79241;
  ui.job_icon->loop(isSlayer ? ifPictured(slayerMark) : 0);
}
/// Says that the item has expired or will expire.
static std::string expiryOf(const Item& item) {
  const i64 until = item.exdata[ITEM_FIELD_DATA_EXPIRE_TIME];
  if (!until) return "";
  const bool hasExpired = double(until) <= the<GameData>().getCurServerTime();
  return hasExpired ? "<font color=#ff0000>已过期</font>" : "<font color=#1aba00>限时</font>";
}
/// The owner's picture for the level of a special ring or a hot-blood piece. The level stands on it in digits of the given font.
struct LevelPicture {
  std::string_view name{};
  PictureFont font{};
};
static LevelPicture levelPictureOf(i64 item_type) {
  const ItemSort sort = getNewItemType(item_type);
  const i64 position = getEquipPosByItemType(item_type);
  const bool isInMiddle = position >= 3 && position <= 6;
  if (sort == ITEM_SORT_SPECIAL_RING && isInMiddle) return {"ui/item_lv/sj_item_lv_.png", PictureFont::ItemRx};
  if (sort != ITEM_SORT_RXSZ) return {};
  switch (position) {
    case POSITION_WEAPON:
    case POSITION_ARMOR: return {"ui/item_lv/rxsz_xx_lv_.png", PictureFont::ItemTj};
    case POSITION_HELMET:
    case POSITION_SHOES:
    case POSITION_HAND_L: return {"ui/item_lv/sz_ms_lv_.png", PictureFont::ItemSz};
    case POSITION_RING_L:
    case POSITION_GIRDLE:
    case POSITION_NECKLACE: return {"ui/item_lv/sz_xx_lv_.png", PictureFont::ItemSz};
    default: break;
  }
  const bool isBeyondGear = position > POSITION_RING_R;
  return isBeyondGear ? LevelPicture{"ui/item_lv/rx_item_lv_.png", PictureFont::ItemRx}
                      : LevelPicture{"ui/item_lv/sz_item_lv_.png", PictureFont::ItemSz};
}
/// Shows the item's level, or the picture that its row has for this corner.
void ItemCell::showLevel(bool isWanted) {
  const auto row = getItemData(item.item_type);
  const std::string words = isWanted ? levelTag(item) : "";
  const LevelPicture picture = words.empty() ? LevelPicture() : levelPictureOf(item.item_type);
  ui.icontag->setText(words);
  ui.icontag->lettering = std::string(words.empty() && isWanted ? row->icontag : picture.name);
  const bool standsOnPicture = !picture.name.empty() && ui.icontag->isLettered();
  ui.icontagValue->setVisible(standsOnPicture);
  if (!standsOnPicture) return;
  ui.icontagValue->setFont(picture.font);
  ui.icontagValue->setText(std::to_string(getEquipLevelByItemType(item.item_type)));
}
void ItemCell::showTags(const CellOptions& options) {
  const auto row = getItemData(item.item_type);
  showJob(options);
  ui.ttTag->setText(judge_is_totem(item.item_type) ? "图鉴" : "");
  const bool tagged = row && !options.hideLv;
  showLevel(tagged);
  ui.icontag3->setVisible(tagged && carriesSkill(item.item_type));
  ui.icontagWD->setVisible(tagged && isInvincible(item.item_type));
  ui.leftBottomPic->setPictureName(tagged ? std::string(row->icontagdown) : "");
  const std::string expiry = expiryOf(item);
  ui.topLabel->setText(expiry);
  ui.topLabelBg->setVisible(!expiry.empty());
  ui.useless->setVisible(expiry.empty() && !options.isCollected && isOfNoUse(myself(), item.item_type));
}
void ItemCell::showStars(const CellOptions& options) {
  constexpr i64 most = 7;  // how many fit side by side
  i64 stars = std::max(item.exdata[ITEM_FIELD_DATA_GOD_STAR_LEVEL], item.exdata[ITEM_FIELD_DATA_SAMSARA_EQUIP_STAR_LEVEL]);
  if (options.starLv) stars = options.starLv;
  if (options.not_show_star) stars = 0;
  stars = std::min(stars, most);
  // What the client draws for a star without a picture can hardly be seen on an icon in that size, but letters have an edge.
  const std::string picture = "common_xingxing_small_1.png";
  const i64 pictures = the<Pictures>().has(picture) ? stars : 0;
  updataXingXing(ui.star, {.lit = pictures, .count = pictures, .litPicture = picture, .side = 14});
  std::string words;
  for (i64 n = pictures; n < stars; ++n) words += "★";
  ui.starWords->setText(std::move(words));
}

void showInPlaces(std::span<const W> places, std::span<const Item> items, const CellOptions& options) {
  for (size_t i = 0; i < places.size(); ++i) {
    places[i]->setVisible(i < items.size());
    if (i < items.size()) addGloabItemToNode(places[i], items[i], options);
  }
}
void AwardList::show(std::vector<Item> awards, const CellOptions& options, size_t leastPlaces) {
  awards.resize(std::max(awards.size(), leastPlaces));
  onDraw([options](AwardRow& row, const Item& item, size_t place) {
    CellOptions own = options;
    if (const int glow = glowOf(valueAt(options.glows, place))) own.icon_effect = glow;
    addGloabItemToNode(row.self, item, own);
  });
  RowList::show(std::move(awards));
}
bool showByEffect(W node, const Item& item, i64 effect, const EffectHow& how) {
  const bool hasOwnPictures = hasPictures(effect);
  addGloabItemToNode(node, item, {.noEnable = true, .hidItemEffect = true}).root().setVisible(!hasOwnPictures);
  node->loop(0);  // ends the effect of the item that was shown before
  if (hasOwnPictures) addEffect(node, effect, how);
  return hasOwnPictures;
}
