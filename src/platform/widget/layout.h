#pragma once
#include "platform/widget/widget.h"

/// Reads a layout file. One widget a line, indented by two blanks below its parent: its kind, its name ("-" for none), and what it has,
/// each known by its shape and in any order:
///
///   view 900x560 "境界"                  a place is 40,60 and a size 360x400, in pixels of a screen of 1280x720
///     panel leftBG 40,60 360x380 framed "当前属性"       a framed panel has its text as heading
///       row middleTitle 30,80 gap=4       places what it holds side by side, a column below each other
///         label stage 24px #ffcc00        no size: that of its text; 300x0 wraps at 300 and is as high as it needs
///         picture next title_2.png 80x30 "下一级"        the text stands in while the file is missing
///     button btnUp 370,505 160x50 "突 破"
///     row awards 40,460 600x70 gap=8 center
///       holder item_1..6 70x70            six of them, item_1 to item_6; where no row places them: step=80,0
///     edit amount 600,460 120x40 "数量" digits limit=4
///     list partList 20,50 220x480 gap=4 columns=2
///       part 220x90                       the row of a list: shown as often as there is data
///         label level 95,10
///     panel rightBG 500,60 like=leftBG    a copy of what leftBG holds
///
/// Kinds: view panel row column picture label button tab check progress edit list scroll holder.
/// A progress bar that is higher than wide fills from above.
/// Marks: left center right middle art outlined gold dim white green blue purple orange red; hidden disabled grey checked flipped;
/// framed swallow clip repeats; across paged arrows of lists (arrows point to where there is more); digits secret limit= of edit boxes;
/// gap= columns= value= maximum= rotation= order= step= like=. A button with help=348 shows that text of the language
/// table; enter=1 and escape=1 are pressed by these keys, and a label with enter=1 says that any touch closes the window. The largest
/// button, or the two largest, stand out as what a window is there for; main=1 and main=0 say it otherwise. A panel with window=1 has the
/// frame of a window, with stage=1 the disc that stands behind figures, and with cover=1 it hides what stands below it; a label with
/// empty=1 says below a picture why a page is empty; a picture or holder with scene=1 shows a landscape that melts into its window; a
/// window with glory=1 tells of a success, before rays of light. Other words with "=" are parameters that code reads.
///
/// What pays, or does all there is to do, at one press has once=1: a double click does it once. So has the holder of a prize that a touch
/// takes. A finger often comes down once more where it has just pressed another button: what would do harm there has aimed=1, and doesn't
/// hear that touch. Where the next thing stands under the same word, as the next gift for sale, code tells them apart:
/// ui.btnBuy->setIntParam("about", index). Without enter=1 the Enter key means the only main=1, unless that has once=1; without escape=1
/// Escape means the cross.
std::unique_ptr<Widget> parseLayout(const std::string& name, std::string_view text);
