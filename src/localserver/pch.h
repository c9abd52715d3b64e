#pragma once
// The same for the server's side.
#include "qngame/shared/pch.h"

#include "localserver/belongings.h"
#include "localserver/modules.h"
