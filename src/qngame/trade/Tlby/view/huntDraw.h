#pragma once
#include "qngame/trade/Tlby/TreasureHunt.h"
#include "qngame/trade/Tlby/view/finds.h"

/// What the pages of the hunt share.
TreasureHunt hunt();                // the hunt of this player
std::string huntTimeLeft();         // how long the open stage still lasts
std::vector<Finding> ownFinds();    // the player's newest finds since the login
std::string priceLabel(i64 draws);  // what that many draws cost
std::string certainLabel();         // how many draws until a divine piece is certain
/// Calls sent() after the request. If tokens are missing, the view `of` asks the player first.
void requestDraws(const BaseView* of, i64 draws, std::function<void()> sent);
void restWhileDrawing(const std::vector<W>& buttons);  // disables them until the finds have come: another press would pay again
constexpr const char* autoBuyTokens = "xunbao";        // the key of a question: while it is silenced, missing tokens are simply bought
Item wishOf(i64 prize);                                // a wish of the open stage, by its number from 1; empty if it has no such wish
i64 divinePieceAt(i64 pos);                            // the piece that the player wears there, or else one as an example
