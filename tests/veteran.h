#pragma once
#include "localserver/testclient.h"

/// Enters the game as somebody in the middle of it: with a hero and a pet, gear at every place, and some levels on each growth page.
void loginVeteran(TestClient& client, i64 job = Warrior);
void emptyBag(Session& session);
void giveWhatItTakes(Session& session, const struct GrowthRules& rules, const struct GrowthKind& kind);  // for the page's next level
/// Presses a growth page's button `levels` times, after giving the player what that takes. The bag is empty afterwards.
void raisePage(TestClient& client, const struct GrowthRules& rules, const struct GrowthKind& kind, int levels);
