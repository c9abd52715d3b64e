#pragma once
#include "qngame/Tlby/view/finds.h"

/// What the hunt page and the result of a draw share.
std::vector<Finding> ownFinds();   // the newest of this login
std::string drawLabel(i64 draws);  // what so many cost
std::string certainLabel();        // how many draws until something special is certain
void drawHunt(i64 draws);          // asks first where tokens are lacking
