#pragma once
// What most files of the server's side include anyway.
#include "qngame/shared/pch.h"

#include "localserver/belongings.h"
#include "localserver/modules.h"
