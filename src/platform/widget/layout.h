#pragma once
#include "platform/widget/widget.h"

/// Reads a layout file. Each line is a widget, indented by two blanks more than its parent. It has a kind, a name ("-" for none), and then
/// whatever else belongs to the widget, in any order:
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
/// Kinds: view panel row column picture label button tab check progress edit list scroll holder. WidgetLook::Kind says what a new one
/// needs. A progress bar that is higher than wide fills from above. If the owner brings the file of its picture, that is only the bar,
/// which is cut off at the value: its ground is a picture of its own behind it, with else=none.
///
/// Marks: left center right middle art outlined gold dim white green blue purple orange red; hidden disabled grey checked flipped; framed
/// swallow clip repeats; scrolls (a text that is too wide moves to and fro, instead of shrinking); across paged arrows of lists (arrows
/// point to where there is more); digits secret limit= of edit boxes; gap= columns= value= maximum= rotation= order= step= like=.
///
/// Words for pictures that the owner may bring. Code sets the same by the fields of WidgetLook: ui.btnTake->lettering = "a.png".
///
///   else=row.png       what is shown while the file of the widget's own picture is missing; else=none: nothing. Without else=, the client
///                      draws something by the picture's name. Code that sets another picture doesn't change this
///   ownSize=1          the picture has its own size, not that of the widget: in the upper left corner, or in the middle by center and
///                      middle. The widget's size remains that of the stand-in
///   lettering=a.png    the picture replaces the text: that of a label, button, tab or check box, the title of a window, the heading of a
///                      panel. It has its own size, or a smaller one if it doesn't fit. A label without a text is empty until then
///   flash=a.png        the frame that flashes, in place of common_select_1.png. flashWide=110 flashHigh=130: the percentages to which it
///                      grows; these are the usual ones. flashUp=3: how many pixels higher it stands
///   font=itemRx        a font that is made of pictures, for digits: fonts/itemRx.fnt. letters.h lists them all
///
/// Words for other things that change:
///
///   chosen=#ffc889     the colour of the text while a widget `select` beside it is visible, as in tabs and menus
///   dot=15,35          the middle of the red dot is 15 pixels left of the right edge and 35 below the upper one
///
/// Other words with "=" are parameters that code reads. These are read for all windows:
///
///   help=348      a touch on the button shows text 348 of the language table
///   enter=1       the Enter key presses this button; on a label it says that any touch closes the window
///   escape=1      the Escape key presses this button
///   main=1        the button stands out, as what the window is there for; without it, the largest button does, or the two largest
///   main=0        it doesn't stand out, however large it is
///   window=1      the panel has the frame of a window
///   stage=1       the panel has the disc that stands behind figures
///   cover=1       the panel hides what lies behind it, by the window's own landscape
///   empty=1       the label says why a page is empty, below a picture
///   inCell=1      the picture of an item gets no frame, since its cell has one
///   around=10     what lies up to 10 pixels outside of the list can be seen, such as the light around its first cell
///   scene=1       the picture or holder shows a landscape that fades into its window
///   glory=1       the window celebrates a success, before rays of light
///   once=1        a double click presses the button only once: for those that pay, or do all there is to do, at one press, and for the
///                 holder of a prize that a touch takes
///   aimed=1       the button would do harm if it were pressed by mistake. A finger often comes down once more where it has just pressed
///                 another button: this one ignores such a touch. The buttons of other windows do so without a mark
///   harmless=1    the button of another window takes such a touch after all: it only closes its window, turns to another page, skips a
///                 scene, or begins a match that most players want next
///   pause=200     milliseconds between two clicks of a held button that repeats, and before the first one. Without it, the first one comes
///                 after half a second, and then eight a second
///   veil=1        a touch on the view closes it, and the buttons behind it are in sight all the time: the next touch may press them
///
/// If a button gets another meaning but keeps its text, as for the next gift for sale, code says that it is another one:
/// ui.btnBuy->setIntParam("about", index). If no button has enter=1, the Enter key presses the only one with main=1, unless that has
/// once=1; if none has escape=1, Escape presses the cross that closes the window.
std::unique_ptr<Widget> parseLayout(const std::string& name, std::string_view text);
