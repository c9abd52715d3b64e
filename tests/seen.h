#pragma once
#include "localserver/belongings.h"
#include "localserver/testclient.h"

/// All that somebody reads in a window, a line each. Times run on, so they are left out.
std::vector<std::string> linesOf(Widget& widget);
std::vector<std::string> linesOf(std::string_view view);
std::string onlyIn(const std::vector<std::string>& lines, const std::vector<std::string>& others);

/// How much somebody has of everything, by item type or money.
using Wealth = std::map<i64, i64>;
Wealth wealthOf(Session& session);

/// What the player has been told since the last call: floating texts, oldest first, then what is lacking.
std::vector<std::string> tipsSeen(TestClient& client);
