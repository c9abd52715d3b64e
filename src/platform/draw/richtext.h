#pragma once
#include "platform/draw/letters.h"

class Fonts;

enum class Align : std::uint8_t { Left, Center, Right };
struct TextStyle {
  bool operator==(const TextStyle&) const = default;
  Colour colour = rgb(0xe8dcc0);
  int size = 20;
  Align align = Align::Left;
  bool middle = false;  // whether it stands in the middle between top and bottom, not at the top
  Face face = Face::Plain;
  Colour edge = {0, 0, 0, 0};  // an outline, where it is not transparent
  PictureFont font{};
};

/// A stretch of a laid-out text that has one look: letters, or a picture if `picture` names one.
struct TextRun {
  float x = 0, y = 0, width = 0, height = 0;
  std::string letters{}, picture{};
  std::string value{};  // what a touch on it reports
  LetterLook look{};
  bool underline = false;
  bool touch = false;  // whether it can be touched
};
struct TextBlock {
  std::vector<TextRun> runs;
  float width = 0, height = 0;
  int lines = 0;
};

/// Lays out a text with its markup as authors write it: font tags that are nested or never closed, blanks around "=", values with or
/// without quotes. With a width, lines are wrapped at it and aligned within it. Unknown tags are shown as they stand.
TextBlock layoutText(Fonts& fonts, std::string_view markup, const TextStyle& style, float width = 0);
/// Like layoutText(), in smaller letters if the text would not fit into its place. A width or height of 0 sets no limit.
TextBlock fitText(Fonts& fonts, std::string_view markup, const TextStyle& style, float width, float height);
/// The text without its tags.
std::string plainText(std::string_view markup);
