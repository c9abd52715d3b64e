#pragma once
#include "localserver/testclient.h"

/// Enters the game as somebody in the middle of it: with a hero and a pet, something worn at every place, and each page some levels up.
void loginVeteran(TestClient& client, i64 job = Warrior);
void emptyBag(Session& session);
