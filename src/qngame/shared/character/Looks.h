#pragma once
#include "platform/widget/brush.h"

/// A look is the number by which tables and messages name an appearance. Here it is told whose or what it is, and which painting shows it.
namespace Looks {
struct Person {
  i64 job = 0, sex = 1, level = 0;  // level: of the clothes
};
std::optional<Person> personOf(i64 look);  // nothing: a beast or a thing
/// Somebody or a thing to wear, as it is drawn where no painting shows it.
using StandIn = std::variant<std::monostate, Figure, Skin::Sign>;
StandIn standInOf(i64 look);
Figure figureOf(i64 look);
Colour clothOf(i64 number);
Colour wingsOf(i64 look);              // each grade has its own; a skin has what its name says
const Painting& paintingOf(i64 look);  // without a name: none
bool isBeing(i64 effect);              // some effects are one
}  // namespace Looks

/// The face that a portrait of a monster or a pet shows while it is missing.
std::optional<Emblem> portraitOf(const std::string& picture);
