#pragma once
#include "base/color.h"

enum class Face : std::uint8_t {
  Plain,  // with a soft shadow
  Art     // titles and large numbers: bold, from light to dark, with a dark edge
};
/// Fonts that are made of pictures, and hold digits. Their files are below assets/fonts, in the text form of BMFont. Until the owner has
/// brought one, or if it lacks a letter of the text, the text has the usual letters.
enum class PictureFont : std::uint8_t { None, ItemRx, ItemTj, ItemSz, FightValue, FightRise };
struct PictureFontFile {
  std::string_view name;
  int spacing = 0;  // pixels between two letters; below 0 for fonts whose letters overlap
};
constexpr PictureFontFile pictureFontFiles[] = {
    {""}, {"itemRx"}, {"font_itemTj"}, {"font_itemSz"}, {"new_main_fight_value", -28}, {"font_fight_up", -15}};
/// How letters are drawn.
struct LetterLook {
  int size = 20;
  Colour colour{};
  Face face = Face::Plain;
  Colour edge = {0, 0, 0, 0};  // an outline, where it is not transparent
  int edgeWidth = 2;           // in pixels
  PictureFont font{};
  bool operator==(const LetterLook&) const = default;
  int margin() const { return face == Face::Art || edge.a ? edgeWidth : 0; }  // pixels that the picture has around the letters
};
