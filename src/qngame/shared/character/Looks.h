#pragma once
#include "platform/widget/brush.h"

/// A look is the number by which tables and messages name an appearance. These functions tell whose or what it is, and which painting shows
/// it.
namespace Looks {
struct Person {
  i64 job = 0, sex = 1, level = 0;  // level: of the clothes
};
std::optional<Person> personOf(i64 look);  // nothing if it is a beast or a thing
/// What is drawn for a look without a painting: a figure, or a sign for something to wear.
using StandIn = std::variant<std::monostate, Figure, Skin::Sign>;
StandIn standInOf(i64 look);
Figure figureOf(i64 look);
Colour clothOf(i64 number);
Colour colourOfWings(i64 look);        // each grade of wings has its own colour, a skin the colour in its name
const Painting& paintingOf(i64 look);  // a painting without a name if there is none
bool showsBeing(i64 effect);           // whether that effect shows a person or a beast
}  // namespace Looks

constexpr i64 lookOfCart(i64 grade) { return 7100 + grade; }  // a cart of the escort
std::string_view nameOfSkin(i64 look);                        // of a mount, wings or a skin of the hero; empty if the skin has no name

/// What shows in place of a missing portrait of a player, a monster or a pet.
std::optional<Emblem> portraitOf(const std::string& picture);
