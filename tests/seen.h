#pragma once
#include "localserver/belongings.h"
#include "localserver/testclient.h"

/// Everything that a player sees in a window: a line for each text, picture and bar, which also says whether it flashes, has a badge or is
/// disabled. Times are replaced by ~, since they change all the time.
std::vector<std::string> linesOf(Widget& widget);
std::vector<std::string> linesOf(std::string_view view);
/// The lines that `others` lacks, each after a line break.
std::string onlyIn(const std::vector<std::string>& lines, const std::vector<std::string>& others);

/// How much a player has of everything, by item type or money.
using Wealth = std::map<i64, i64>;
Wealth wealthOf(Session& session);

/// The messages that the player has read since the last call: floating texts, oldest first, then the title of the window for lacking items.
std::vector<std::string> tipsSeen(TestClient& client);
/// Forgets the messages so far, so that the next tipsSeen() returns only later ones.
void dropTips(TestClient& client);
