#pragma once

/// For a press that leads onto another map: the server may refuse it, so the open windows close only once the player is there.
void closeOnArrival();
bool isSettingOut();  // the server has still to answer such a press
