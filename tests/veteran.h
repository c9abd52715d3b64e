#pragma once
#include "localserver/testclient.h"

/// Enters the game as somebody in the middle of it: with a hero and a pet, something worn at every place, and each page some levels up.
void loginVeteran(TestClient& client, i64 job = Warrior);
void emptyBag(Session& session);
void giveWhatItTakes(Session& session, const struct GrowthRules& rules, const struct GrowthKind& kind);  // to raise it by one
/// So many presses of a growth page's button, with all that they take. The bag is empty afterwards.
void raisePage(TestClient& client, const struct GrowthRules& rules, const struct GrowthKind& kind, int levels);
