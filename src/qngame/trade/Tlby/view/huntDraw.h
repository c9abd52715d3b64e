#pragma once
#include "qngame/trade/Tlby/TreasureHunt.h"
#include "qngame/trade/Tlby/view/finds.h"

/// What the pages of the hunt share.
TreasureHunt hunt();                                   // the hunt of this player
std::string huntTimeLeft();                            // how long the open stage still lasts
std::vector<Finding> ownFinds();                       // the player's newest finds since the login
std::string drawLabel(i64 draws);                      // what that many draws cost
std::string certainLabel();                            // how many draws until something special is certain
void drawHunt(i64 draws, std::function<void()> sent);  // asks first where tokens are lacking
void restWhileDrawing(const std::vector<W>& buttons);  // until the finds have arrived: another press would pay for more
constexpr const char* autoBuyTokens = "xunbao";        // the name of a tick: while it is set, missing tokens are bought without a question
Item wishOf(i64 prize);      // a wish of the open stage, by its number from 1; empty while a lost connection comes back
i64 divinePieceAt(i64 pos);  // the one that the player wears there, or else the first one
