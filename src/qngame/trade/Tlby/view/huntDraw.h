#pragma once
#include "qngame/trade/Tlby/view/finds.h"

/// What the pages of the hunt share.
std::vector<Finding> ownFinds();   // the newest of this login
std::string drawLabel(i64 draws);  // what so many cost
std::string certainLabel();        // how many draws until something special is certain
void drawHunt(i64 draws);          // asks first where tokens are lacking
i64 divinePieceAt(i64 pos);        // the one worn there, else the one that would begin
