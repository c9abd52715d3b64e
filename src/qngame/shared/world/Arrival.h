#pragma once

/// For a press that leads onto another map: the server may refuse it, so the open windows close only once the player is there.
/// On the map where he already is nothing closes them: getWindow().close().
void closeOnArrival();
bool isSettingOut();  // the server has still to answer such a press
