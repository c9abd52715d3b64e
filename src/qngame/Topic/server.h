#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/item/Can.h"

Can answerQuestion(Session& session, i64 place);  // of the quiz; another answer replaces it until the right one is told
