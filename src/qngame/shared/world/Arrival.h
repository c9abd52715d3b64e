#pragma once

/// For a press that leads to another map. The server may refuse it, so the open windows close only when the player has arrived. If the
/// player may already be on that map, call getWindow().close() instead: without an arrival, the windows would stay open.
void closeOnArrival();
bool isSettingOut();  // whether there was such a press within the last second, or any answer of the server is still awaited
