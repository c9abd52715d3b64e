#pragma once
#include "localserver/testclient.h"

/// Enters the game as an experienced player: with a hero and a pet, gear at every place, and some levels on each growth page.
void loginVeteran(TestClient& client, i64 job = Warrior);
void emptyBag(Session& session);
/// Brings the player right before the steps that ask for levels and tasks, which no item pays for: those of samsara, the class change, the
/// combined skill, and the suits of enhancement and infusion.
void earnNextSteps(Session& session);
/// Gives the player what the page's next level costs.
void giveWhatItTakes(Session& session, const struct GrowthRules& rules, const struct GrowthKind& kind);
/// Presses a growth page's button `levels` times, after giving the player the price. The bag is empty afterwards.
void raisePage(TestClient& client, const struct GrowthRules& rules, const struct GrowthKind& kind, int levels);
